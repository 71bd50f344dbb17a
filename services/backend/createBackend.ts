import { callerOf } from './auth/accessToken';
import { createAuthRoute } from './auth/authRoute';
import { createOrganizerRoute } from './auth/createOrganizerRoute';
import type { ReadGoogleToken } from './auth/googleToken';
import { createProductApi, type ProductApiOptions } from './api/productApi';
import { ApiError } from './http/ApiError';
import { answerPreflight, answerRefusal, withCrossOrigin } from './http/answers';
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
} & ProductApiOptions;

type Route = (request: Request, url: URL, path: string, caller: Caller) => Promise<Response>;

/** Everything the page asks of the database, as a function from request to answer. */
export function createBackend(options: BackendOptions) {
  const { database, secret, loginDomain, readGoogleToken = null, freeBytes } = options;
  const productApi = createProductApi(options);
  const routes: Record<string, Route> = {
    '/rest/v1/': createRestRoute(database, freeBytes),
    '/auth/v1/': createAuthRoute({ database, secret, loginDomain, readGoogleToken }),
    '/functions/v1/': createOrganizerRoute(database, loginDomain),
  };

  return {
    /** To be called now and then. */
    purgeReceipts: productApi.purgeReceipts,

    async handle(request: Request): Promise<Response> {
      if (request.method === 'OPTIONS') return answerPreflight(request);
      return withCrossOrigin(await answer(request, new URL(request.url)));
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

/** For the log: what happened, never what the request carried. */
function unforeseen(error: unknown, request: Request): ApiError {
  console.error(`${request.method} ${new URL(request.url).pathname}:`, error instanceof Error ? error.stack : error);
  return new ApiError(500, 'internal', 'The server could not answer this request.');
}
