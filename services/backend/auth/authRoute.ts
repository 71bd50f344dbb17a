/*
 * Answers sign-in requests by method and path and joins the parts that do the work: accounts find
 * out who somebody is, sessions hand out and end tokens, and a brake holds up repeated password
 * tries. A sign-in goes from credentials to a user and from there to a session, whose tokens are
 * the reply. Requests about an existing account start from the caller's token instead. The brake
 * is made once with the route, so all requests share its state.
 */
import type { Database } from '../openDatabase';
import { ApiError } from '../http/ApiError';
import { readJson } from '../http/readBody';
import type { Caller } from '../rest/runAs';
import { createAccounts, type User } from './accounts';
import type { ReadGoogleToken } from './googleToken';
import { createSessions } from './sessions';
import { createSignInBrake } from './signInBrake';
import { CALLER_ADDRESS } from '../http/nodeBridge';

type Options = { database: Database; secret: string; loginDomain: string; readGoogleToken: ReadGoogleToken | null };

/** Sign-up, sign-in, refresh, sign-out and the user's own record, as the client library asks for them. */
export function createAuthRoute({ database, secret, loginDomain, readGoogleToken }: Options) {
  const accounts = createAccounts(database, loginDomain);
  const sessions = createSessions(database, secret, accounts.find);

  const brake = createSignInBrake();

  async function signIn(email: string, password: string, address: string) {
    // The same form that accounts.signIn compares, so capitals or spaces do not make another name
    // for the brake. The cut bounds what a very long name can take up.
    const name = email.trim().toLowerCase().slice(0, 200);
    const wait = brake.waitMs(address, name);
    if (wait > 0) {
      // Rounded up, so that 1,200 ms is told as 2 s and nobody is sent back too early.
      const seconds = Math.ceil(wait / 1000);
      throw new ApiError(429, 'too_many_tries', `Too many wrong passwords. Try again in ${seconds} s.`);
    }
    // Begun before the password is checked, so the brake knows of tries that run at the same time.
    // A wrong password throws in the next step, and wasRight is not reached.
    const tried = brake.begin(address, name);
    const user = await accounts.signIn(email, password);
    tried.wasRight();
    return user;
  }

  const grants: Record<string, (body: Record<string, unknown>, address: string) => Promise<unknown>> = {
    password: async (body, address) => sessions.start(await signIn(text(body.email), text(body.password), address)),
    refresh_token: async (body) => sessions.renew(text(body.refresh_token)),
    id_token: async (body) => {
      if (body.provider !== 'google' || !readGoogleToken) {
        throw new ApiError(400, 'provider_disabled', 'This server takes no sign-in of that kind.');
      }
      return sessions.start(await accounts.signInWithGoogle(await readGoogleToken(text(body.id_token))));
    },
  };

  return async (request: Request, url: URL, path: string, caller: Caller): Promise<Response> => {
    switch (`${request.method} ${path}`) {
      case 'POST signup': {
        const body = await readJson(request);
        const user = await accounts.signUp(text(body.email), text(body.password), body.data);
        return Response.json(await sessions.start(user));
      }
      case 'POST token': {
        const type = url.searchParams.get('grant_type') ?? '';
        // Own keys only: a type such as "constructor" would otherwise find what every object
        // inherits.
        const grant = Object.hasOwn(grants, type) ? grants[type] : undefined;
        if (!grant) throw new ApiError(400, 'validation_failed', `"${type}" is no way to sign in.`);
        return Response.json(await grant(await readJson(request), request.headers.get(CALLER_ADDRESS) ?? ''));
      }
      case 'GET user':
        return Response.json(await signedIn(caller));
      case 'PUT user': {
        const user = await signedIn(caller);
        const change = await readJson(request);
        // A new password or address needs a session that is still open; a change of data alone
        // does not.
        if (change.password !== undefined || change.email !== undefined) await sessions.needOpen(caller);
        const changed = await accounts.change(user.id, change);
        // Whoever knew the old password is out.
        if (change.password !== undefined) await sessions.end(caller, 'others');
        return Response.json(changed);
      }
      case 'POST logout':
        await signedIn(caller);
        // Without a scope every session of the user ends, not just this one.
        await sessions.end(caller, url.searchParams.get('scope') ?? 'global');
        return new Response(null, { status: 204 });
    }
    throw new ApiError(404, 'not_found', 'This server has no such way to sign in.');
  };

  async function signedIn(caller: Caller): Promise<User> {
    // Looked up on each request: the token of a deleted account can still be valid but finds no
    // user.
    const user = caller.sub && (await accounts.find(caller.sub));
    if (!user) throw new ApiError(403, 'session_not_found', 'not signed in');
    return user;
  }
}

/**
 * A field that is missing or no string becomes an empty text and meets the ordinary refusals,
 * instead of failing at trim.
 */
const text = (value: unknown) => (typeof value === 'string' ? value : '');
