import { BACKEND_ANON_KEY, BACKEND_URL } from '../../config';
import { tabTexts } from '../../platform/pageStorage';
import { createListeners } from '../../shared/createListeners';
import { shareRequest } from '../client/shareRequest';
import { isProductDomain, sessionCookieStore, type SessionStore } from './sessionCookieStore';

/*
 * Who is signed in on this page. The published client library could keep the session too, but without a network it
 * takes 25 seconds to say who the user is, and up to a minute to notice that the network is back. So the session lives
 * here: read at once from the page's own storage, renewed when a call needs it. Its stored form is the library's, which
 * the product's other sites read.
 */

export type AuthUser = { id: string; email?: string; identities?: { provider: string }[] };
export type AuthSession = {
  access_token: string;
  refresh_token: string;
  /** Seconds since the epoch, by this device's clock. */
  expires_at: number;
  user: AuthUser;
};
export type AuthError = { message: string; name?: string; code?: string; status?: number };
export type AuthResult = { error: AuthError | null };
export type RedirectProvider = 'google' | 'facebook';

type Reply = { status: number; body: Record<string, unknown> };

const RENEW_BEFORE_S = 60;
const TIMEOUT_MS = 12_000;
/** For passwords: a whole hall signs up at once, and each takes the server a moment. */
const ENTRY_TIMEOUT_MS = 30_000;
/** In the tab: it has left for a provider's sign-in page and may take a session from the address. */
const REDIRECT_MARK = 'kvt_auth_redirect';

const UNREACHABLE: AuthError = {
  name: 'AuthRetryableFetchError',
  message: "Couldn't reach Korvanta. Check the connection and try again.",
};

export type AuthClient = ReturnType<typeof createAuthClient>;

export function createAuthClient(url: string, anonKey: string, store: SessionStore) {
  const key = `sb-${new URL(url).hostname.split('.')[0]}-auth-token`;
  const listeners = createListeners();
  const userListeners = createListeners();
  const signOutTasks = new Set<() => Promise<void>>();
  let session = readStored();
  /** Storage refused the newest session: what it holds is used up. */
  let storedIsOld = false;
  let rejectedToken: string | null = null;

  function readStored(): AuthSession | null {
    try {
      const stored: unknown = JSON.parse(store.getItem(key) ?? 'null');
      return isSession(stored) ? stored : null;
    } catch {
      return null;
    }
  }

  function hold(next: AuthSession | null): void {
    const before = session;
    if (before?.access_token === next?.access_token && before?.user.id === next?.user.id) return;
    session = next;
    if (before?.user.id !== next?.user.id) userListeners.notify();
    listeners.notify();
  }

  function keep(next: AuthSession | null): void {
    try {
      if (next) store.setItem(key, JSON.stringify(next));
      else store.removeItem(key);
      storedIsOld = false;
    } catch {
      // Storage that is full or refused: signed in until the page closes.
      storedIsOld = true;
    }
    hold(next);
  }

  /** Null when no readable answer came: no network, a time-out, or the sign-in page of a hotel's Wi-Fi. */
  async function ask(method: string, path: string, token: string, body?: object): Promise<Reply | null> {
    try {
      const reply = await fetch(`${url}/auth/v1${path}`, {
        method,
        headers: {
          apikey: anonKey,
          authorization: `Bearer ${token}`,
          'content-type': 'application/json',
          'x-supabase-api-version': '2024-01-01',
        },
        body: body && JSON.stringify(body),
        signal: AbortSignal.timeout(!body || 'refresh_token' in body ? TIMEOUT_MS : ENTRY_TIMEOUT_MS),
      });
      const data: unknown = reply.status === 204 ? {} : await reply.json();
      return typeof data === 'object' && data ? { status: reply.status, body: data as Reply['body'] } : null;
    } catch {
      return null;
    }
  }

  /** Asks for a session and keeps it. */
  async function enter(path: string, body: object): Promise<AuthResult> {
    const reply = await ask('POST', path, anonKey, body);
    if (reply && reply.status >= 400) return { error: errorOf(reply) };
    const next = { ...reply?.body, expires_at: expiryOf(reply?.body.expires_in) };
    if (!isSession(next)) return { error: UNREACHABLE };
    keep(next);
    return { error: null };
  }

  const renew = shareRequest(async () => {
    // Another tab may have renewed it already.
    const stored = storedIsOld ? null : readStored();
    if (stored) hold(stored);
    const current = session;
    if (!current || isFresh(current)) return;
    const { error } = await enter('/token?grant_type=refresh_token', { refresh_token: current.refresh_token });
    // Only a refusal ends the session; trouble on the way never signs anybody out in the middle of an event.
    const refused = [400, 401, 403].includes(error?.status ?? 0);
    if (refused && session?.refresh_token === current.refresh_token) keep(null);
  });

  const isFresh = (known: AuthSession, spareS = RENEW_BEFORE_S) =>
    known.access_token !== rejectedToken && known.expires_at - spareS > Date.now() / 1000;

  if (typeof window !== 'undefined') {
    window.addEventListener('storage', (event) => event.key === key && hold(readStored()));
    window.addEventListener('online', () => session && !isFresh(session) && void renew());
  }

  return {
    /** The session as this page knows it; its token may have run out. */
    getSession: () => session,

    subscribe: listeners.subscribe,

    /** For everything that is remembered for one user: called when another one, or nobody, is signed in. */
    onUserChange: userListeners.subscribe,

    /** For what needs the session once more before it goes. A failure doesn't stop the sign-out. */
    beforeSignOut(task: () => Promise<void>) {
      signOutTasks.add(task);
      return () => void signOutTasks.delete(task);
    },

    /** A token that the server takes; null when nobody is signed in, or when it can't be renewed at the moment. */
    async freshToken(): Promise<string | null> {
      if (session && !isFresh(session)) await renew();
      return session && isFresh(session, 0) ? session.access_token : null;
    },

    /** The server refused this token before its time, as after a change of its secret. */
    rejectToken(token: string) {
      rejectedToken = token;
    },

    signIn: (email: string, password: string) => enter('/token?grant_type=password', { email, password }),

    async signUp(email: string, password: string): Promise<AuthResult> {
      const result = await enter('/signup', { email, password });
      if (result.error?.code !== 'user_already_exists') return result;
      // Made a moment ago, when only the answer got lost: the same password opens it.
      const entry = await this.signIn(email, password);
      return entry.error ? result : entry;
    },

    signInWithIdToken: (provider: 'google', token: string) =>
      enter('/token?grant_type=id_token', { provider, id_token: token }),

    /** Ends the account's sessions on all other devices. */
    async changePassword(password: string): Promise<AuthResult> {
      const token = await this.freshToken();
      if (!token) return { error: session ? UNREACHABLE : { message: 'Sign in first.' } };
      const reply = await ask('PUT', '/user', token, { password });
      if (!reply) return { error: UNREACHABLE };
      return { error: reply.status === 200 ? null : errorOf(reply) };
    },

    /** Leaves the page for the provider's own sign-in; it comes back with the session in the address. */
    async redirectTo(provider: RedirectProvider): Promise<AuthResult> {
      leaveFor(`${url}/auth/v1/authorize?${redirectQuery(provider)}`);
      return { error: null };
    },

    /** The same, to add the provider to the signed-in user. */
    async linkIdentity(provider: RedirectProvider): Promise<AuthResult> {
      const token = await this.freshToken();
      if (!token) return { error: session ? UNREACHABLE : { message: 'Sign in first.' } };
      const query = `${redirectQuery(provider)}&skip_http_redirect=true`;
      const reply = await ask('GET', `/user/identities/authorize?${query}`, token);
      if (!reply) return { error: UNREACHABLE };
      if (typeof reply.body.url !== 'string') return { error: errorOf(reply) };
      leaveFor(reply.body.url);
      return { error: null };
    },

    /**
     * Takes the session that a provider's sign-in left in the address. Only in a tab that went there itself: a link
     * made by somebody else must not sign this device in to their account.
     */
    async takeSessionFromAddress(): Promise<void> {
      const answer = new URLSearchParams(location.hash.slice(1));
      const access_token = answer.get('access_token');
      const refresh_token = answer.get('refresh_token');
      if (!access_token || !refresh_token || !takeRedirectMark()) return;
      const reply = await ask('GET', '/user', access_token);
      const expires_at = expiryOf(answer.get('expires_in'));
      const next = { access_token, refresh_token, expires_at, user: reply?.body };
      if (reply?.status === 200 && isSession(next)) keep(next);
    },

    async signOut(): Promise<void> {
      await Promise.allSettled([...signOutTasks].map((task) => task()));
      const token = session?.access_token;
      keep(null);
      // "local": the organizer's other laptops go on working.
      if (token) await ask('POST', '/logout?scope=local', token);
    },
  };
}

function isSession(value: unknown): value is AuthSession {
  const { access_token, refresh_token, expires_at, user } = (value ?? {}) as Partial<AuthSession>;
  return [access_token, refresh_token, user?.id].every((text) => typeof text === 'string') && Number(expires_at) > 0;
}

/** By this device's clock, which may be hours off: what counts is how long the token lives from now on. */
const expiryOf = (expiresIn: unknown) => Math.floor(Date.now() / 1000) + (Number(expiresIn) || 3600);

function errorOf({ status, body }: Reply): AuthError {
  const message = body.message ?? body.msg ?? body.error_description;
  return {
    name: 'AuthApiError',
    status,
    code: typeof body.code === 'string' ? body.code : undefined,
    message: typeof message === 'string' && message ? message : `Sign-in failed (${status}).`,
  };
}

const redirectQuery = (provider: RedirectProvider) =>
  new URLSearchParams({ provider, redirect_to: location.origin }).toString();

function leaveFor(address: string): void {
  tabTexts.set(REDIRECT_MARK, '1');
  location.assign(address);
}

function takeRedirectMark(): boolean {
  const marked = tabTexts.get(REDIRECT_MARK) === '1';
  tabTexts.set(REDIRECT_MARK, null);
  return marked;
}

/** Storage that a browser refuses throws on every touch, also when it is only named. */
const localStore: SessionStore = {
  getItem: (key) => localStorage.getItem(key),
  setItem: (key, value) => localStorage.setItem(key, value),
  removeItem: (key) => localStorage.removeItem(key),
};

/** Null in a page without a backend. */
export const authClient =
  BACKEND_URL && BACKEND_ANON_KEY
    ? createAuthClient(BACKEND_URL, BACKEND_ANON_KEY, isProductDomain() ? sessionCookieStore : localStore)
    : null;
