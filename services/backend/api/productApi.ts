/*
 * Answers the product's own addresses: picture and receipt uploads, Google sign-in by code, public
 * JSON documents and short links that redirect. A request is reduced to its method and address and
 * looked up in one route table; what follows the address in the path goes to the handler as its
 * part. Handlers pass on to the picture and receipt stores, which lie side by side in the uploads
 * folder, or run a database procedure as an anonymous visitor. Refusals are thrown as ApiError.
 */
import { exchangeGoogleCode, type GoogleClient } from '../auth/exchangeGoogleCode';
import { ApiError } from '../http/ApiError';
import { readJson } from '../http/readBody';
import type { FreeBytes } from '../dailyShare';
import type { Database } from '../openDatabase';
import { runAs, type Caller } from '../rest/runAs';
import { quoteText } from '../rest/sqlText';
import { productAddressOf, PRODUCT_ROUTES } from '../paths';
import { createImages } from './images';
import { createReceipts } from './receipts';

export type ProductApiOptions = {
  database: Database;
  /** Where uploaded pictures lie. */
  uploads: string;
  /** On the disk of the uploads and the database. */
  freeBytes: FreeBytes;
  /** Null when no pop-up sign-in is set up. */
  googleClient: GoogleClient | null;
  /** Sites that show an event and a player to everybody; empty when there is none. */
  sites: { live: string; community: string };
};

/**
 * The part is already decoded, and empty when the address is the whole path.
 */
type Asked = { request: Request; url: URL; caller: Caller; part: string };
type Handler = (asked: Asked) => Promise<Response> | Response;

/** Uploads, public documents and the links that people share. */
export function createProductApi({ database, uploads, googleClient, sites, freeBytes }: ProductApiOptions) {
  const images = createImages(database, `${uploads}/images`, freeBytes);
  const receipts = createReceipts(database, `${uploads}/receipts`, freeBytes);

  /** The procedure's answer as it is; every visitor gets the same. */
  const document = (procedure: string, argument?: (asked: Asked) => string | null): Handler => {
    return async (asked) => {
      // A missing search parameter becomes an empty text, so the procedure still gets its one
      // argument. Without an argument function the parentheses stay empty, as in public_events().
      const value = argument ? quoteText(argument(asked) ?? '') : '';
      // The cast to text lets the JSON go out as the database wrote it, without being parsed and
      // built again here.
      const { row } = await runAs(database, { role: 'anon' }, `select ${procedure}(${value})::text as body`);
      if (row.body === null) throw new ApiError(404, 'not_found', 'There is no such page.');
      return new Response(row.body as string, { headers: { 'content-type': 'application/json' } });
    };
  };
  const part = (asked: Asked) => asked.part;
  const search = (name: string) => (asked: Asked) => asked.url.searchParams.get(name);

  // Typed by PRODUCT_ROUTES, so a route added there does not compile until it has a handler here.
  const routes: Record<(typeof PRODUCT_ROUTES)[number], Handler> = {
    'POST /img': ({ request, url, caller }) => images.add(request, url, caller),
    'GET /images/': (asked) => images.show(asked.part),
    'POST /receipt': ({ request, url, caller }) => receipts.add(request, url, caller),
    'GET /receipt/': (asked) => {
      // A missing half becomes an empty text, and whatever follows a second slash is dropped.
      const [event = '', key = ''] = asked.part.split('/');
      return receipts.show(event, key, asked.caller);
    },
    'GET /auth/google': () => Response.json({ ready: googleClient !== null }),
    'POST /auth/google': async ({ request }) => {
      if (!googleClient) throw new ApiError(404, 'not_found', 'This server has no Google sign-in.');
      const { code } = await readJson(request);
      return Response.json({ id_token: await exchangeGoogleCode(googleClient, String(code as string)) });
    },
    'GET /events': document('public_events'),
    'GET /players': document('public_players', search('q')),
    'GET /organizations': document('public_organizations', search('q')),
    'GET /communities': document('public_communities'),
    'GET /c/': document('public_community', part),
    'GET /p/': document('public_profile', part),
    'GET /leaderboard': document('public_leaderboard', search('metric')),
    'GET /recent': document('public_recent'),
    'GET /qualifiers': document('public_qualifiers'),
    'GET /rivalries': document('public_rivalries'),
    'GET /e/': (asked) => lead(sites.live && `${sites.live}/?t=${encodeURIComponent(asked.part)}`),
    'GET /u/': (asked) => lead(sites.community && `${sites.community}/@${encodeURIComponent(asked.part)}`),
  };

  return {
    async handle(request: Request, url: URL, caller: Caller): Promise<Response> {
      const address = productAddressOf(url.pathname);
      // HEAD has no entries of its own and takes the route of GET.
      const asked = `${request.method === 'HEAD' ? 'GET' : request.method} ${address}`;
      const route = Object.hasOwn(routes, asked) ? routes[asked as keyof typeof routes] : undefined;
      if (!route) throw new ApiError(405, 'wrong_method', `${address} does not take ${request.method}.`);
      // For /e/spring%20cup the address /e/ is cut off first and the rest decoded to "spring cup".
      // Handlers that build a link from the part therefore encode it again.
      return route({ request, url, caller, part: decodeURIComponent(url.pathname.slice(address.length)) });
    },

    purgeReceipts: receipts.purge,
  };
}

/** Without a site of its own the link opens this page. */
function lead(address: string): Response {
  // A temporary redirect, so browsers ask again and follow a site that is set up later. When the
  // site's setting is empty, the && in the route yields that empty text, and the link leads to
  // "/".
  return new Response(null, { status: 302, headers: { location: address || '/' } });
}
