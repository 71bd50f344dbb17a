/** What the product's own pages and people's links ask for, apart from tables, sign-in and channels. */
export const PRODUCT_ROUTES = [
  'POST /img',
  'GET /images/',
  'POST /receipt',
  'GET /receipt/',
  'GET /auth/google',
  'POST /auth/google',
  'GET /events',
  'GET /players',
  'GET /organizations',
  'GET /communities',
  'GET /c/',
  'GET /p/',
  'GET /leaderboard',
  'GET /recent',
  'GET /qualifiers',
  'GET /rivalries',
  'GET /e/',
  'GET /u/',
] as const;

const ADDRESSES = new Set<string>(PRODUCT_ROUTES.map((route) => route.split(' ')[1]!));
const INTERFACES = ['/rest/v1/', '/auth/v1/', '/realtime/v1/', '/functions/v1/'];

/** The address that a route is listed under: what follows the last "/" of one that ends with it is its part. */
export const productAddressOf = (path: string) => /^\/(?:images|receipt|c|p|e|u)\//.exec(path)?.[0] ?? path;

export const isBackendPath = (path: string): boolean =>
  INTERFACES.some((start) => path.startsWith(start)) || ADDRESSES.has(productAddressOf(path));
