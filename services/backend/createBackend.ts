import { callerOf } from './auth/accessToken';
import { createAuthRoute } from './auth/authRoute';
import { createOrganizerRoute } from './auth/createOrganizerRoute';
import type { ReadGoogleToken } from './auth/googleToken';
import { createProductApi, type ProductApiOptions } from './api/productApi';
import { ApiError } from './http/ApiError';
import type { Database } from './openDatabase';
import { createBroadcastRoute } from './realtime/broadcastRoute';
import { createChannels } from './realtime/channels';
import { createSockets } from './realtime/sockets';
import { refusalOf } from './rest/refusalOf';
import { createRestRoute } from './rest/restRoute';
import type { Caller } from './rest/runAs';

export type BackendOptions = {
  database: Database;
  /** Signs access tokens and the anonymous key. */
  secret: string;
  /** Addresses there are organizers' usernames: nobody signs up with one. */
  loginDomain: string;
  /** Null when Google sign-in is not set up. */
  readGoogleToken?: ReadGoogleToken | null;
} & ProductApiOptions;

type Route = (request: Request, url: URL, path: string, caller: Caller) => Promise<Response>;

// The page may lie on another address than its backend. Nothing here goes by cookies, so any page may ask.
const CROSS_ORIGIN = {
  'access-control-allow-origin': '*',
  'access-control-expose-headers': 'content-range, x-supabase-api-version',
  'access-control-allow-methods': 'GET, HEAD, POST, PATCH, PUT, DELETE, OPTIONS',
  'access-control-allow-private-network': 'true',
  'access-control-max-age': '7200',
};

/** Everything the page asks of its backend, as a function from request to answer. */
export function createBackend(options: BackendOptions) {
  const { database, secret, loginDomain, readGoogleToken = null } = options;
  const channels = createChannels();
  const sockets = createSockets(channels);
  const productApi = createProductApi(options);
  const routes: Record<string, Route> = {
    '/rest/v1/': createRestRoute(database),
    '/auth/v1/': createAuthRoute({ database, secret, loginDomain, readGoogleToken }),
    '/realtime/v1/': createBroadcastRoute(channels),
    '/functions/v1/': createOrganizerRoute(database, loginDomain),
  };

  return {
    upgrade: sockets.upgrade,

    /** Ends the sockets; the database stays open. */
    close: sockets.close,

    /** To be called now and then. */
    purgeReceipts: productApi.purgeReceipts,

    takes: (path: string): boolean => routeOf(path) !== undefined || productApi.takes(path),

    async handle(request: Request): Promise<Response> {
      const url = new URL(request.url);
      const response = request.method === 'OPTIONS' ? preflight(request) : await answer(request, url);
      for (const [name, value] of Object.entries(CROSS_ORIGIN)) response.headers.set(name, value);
      return response;
    },
  };

  function routeOf(path: string) {
    return Object.keys(routes).find((start) => path.startsWith(start));
  }

  async function answer(request: Request, url: URL): Promise<Response> {
    let caller: Caller = { role: 'anon' };
    try {
      caller = callerOf(request, secret);
      const start = routeOf(url.pathname);
      if (start) return await routes[start]!(request, url, url.pathname.slice(start.length), caller);
      return await productApi.handle(request, url, caller);
    } catch (error) {
      return answerRefusal(refusalOf(error, caller) ?? unforeseen(error, request));
    }
  }
}

function answerRefusal({ status, code, message, details, hint }: ApiError): Response {
  // Uploads, functions and Google's pop-up look for the sentence under "error". The client reads the code of a refused
  // sign-in only in answers that name this version.
  return Response.json(
    { code, message, details, hint, error: message },
    { status, headers: { 'x-supabase-api-version': '2024-01-01' } },
  );
}

/** For the log: what happened, never what the request carried. */
function unforeseen(error: unknown, request: Request): ApiError {
  console.error(`${request.method} ${new URL(request.url).pathname}:`, error instanceof Error ? error.stack : error);
  return new ApiError(500, 'internal', 'The server could not answer this request.');
}

function preflight(request: Request): Response {
  const headers = { 'access-control-allow-headers': request.headers.get('access-control-request-headers') ?? '*' };
  return new Response(null, { status: 204, headers });
}
