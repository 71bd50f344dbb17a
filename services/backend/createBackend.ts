import { callerOf } from './auth/accessToken';
import { createAuthRoute } from './auth/authRoute';
import type { ReadGoogleToken } from './auth/googleToken';
import { ApiError } from './http/ApiError';
import type { Database } from './openDatabase';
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
};

export type Backend = ReturnType<typeof createBackend>;

export type Route = (request: Request, url: URL, path: string, caller: Caller) => Promise<Response>;

// The page may lie on another address than its backend. Nothing here goes by cookies, so any page may ask.
const CROSS_ORIGIN = {
  'access-control-allow-origin': '*',
  'access-control-expose-headers': 'content-range, x-supabase-api-version',
  'access-control-allow-methods': 'GET, HEAD, POST, PATCH, PUT, DELETE, OPTIONS',
  'access-control-allow-private-network': 'true',
  'access-control-max-age': '7200',
};

/** Everything the page asks of its backend, as a function from request to answer. */
export function createBackend({ database, secret, loginDomain, readGoogleToken = null }: BackendOptions) {
  const routes: Record<string, Route> = {
    '/rest/v1/': createRestRoute(database),
    '/auth/v1/': createAuthRoute({ database, secret, loginDomain, readGoogleToken }),
  };

  return {
    /** Null when the address is not the backend's. */
    async handle(request: Request): Promise<Response | null> {
      const url = new URL(request.url);
      const prefix = Object.keys(routes).find((start) => url.pathname.startsWith(start));
      if (!prefix) return null;
      const response = request.method === 'OPTIONS' ? preflight(request) : await answer(routes[prefix]!, prefix);
      for (const [name, value] of Object.entries(CROSS_ORIGIN)) response.headers.set(name, value);
      return response;

      async function answer(route: Route, start: string): Promise<Response> {
        let caller: Caller = { role: 'anon' };
        try {
          caller = callerOf(request, secret);
          return await route(request, url, decodeURIComponent(url.pathname.slice(start.length)), caller);
        } catch (error) {
          return answerRefusal(refusalOf(error, caller) ?? unforeseen(error, request));
        }
      }
    },
  };
}

function answerRefusal({ status, code, message, details, hint }: ApiError): Response {
  // The client reads the code of a refused sign-in only in answers that name this version.
  return Response.json(
    { code, message, details, hint },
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
