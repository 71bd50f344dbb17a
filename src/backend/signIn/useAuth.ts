import { useEffect, useState, useSyncExternalStore } from 'react';
import { BACKEND_IS_LOCAL, GOOGLE_WEB_CLIENT_ID } from '../../config';
import { bridge, isAndroidApp } from '../../platform/nativeBridge';
import { loginEmailFor } from '../client/backendClient';
import { authClient, type AuthClient, type AuthResult, type AuthSession, type AuthUser } from './authClient';
import { writeAuthCookie } from './sessionCookieStore';

export type AuthApi = {
  /** False in a page without a backend: nobody can sign in. */
  authEnabled: boolean;
  /** True only while a session that came in the address is being read. */
  loading: boolean;
  session: AuthSession | null;
  user: AuthUser | null;
} & typeof operations;

/** Runs an operation of the auth client; without a backend there is nothing to sign in to. */
const ask = async (operation: (client: AuthClient) => Promise<AuthResult>): Promise<AuthResult> =>
  authClient ? operation(authClient) : { error: { message: 'offline' } };

const operations = {
  signIn: (typed: string, password: string) => ask((client) => client.signIn(loginEmailFor(typed), password)),
  signUp: (email: string, password: string) => ask((client) => client.signUp(email, password)),
  changePassword: (password: string) => ask((client) => client.changePassword(password)),
  signInWithGoogle: () => (isAndroidApp() ? signInWithGoogleNative() : ask((client) => client.redirectTo('google'))),
  signInWithGoogleToken: (token: string) => ask((client) => client.signInWithIdToken('google', token)),
  signInWithFacebook: () => ask((client) => client.redirectTo('facebook')),
  linkGoogle: () => ask((client) => client.linkIdentity('google')),
  signOut: async () => authClient?.signOut(),
};

/** Providers' own sign-in pages need a hosted backend to come back to. */
export const canRedirectToProvider = !BACKEND_IS_LOCAL;

let googleReady = false;

async function signInWithGoogleNative(): Promise<AuthResult> {
  try {
    if (!googleReady) {
      await bridge.socialLogin.initialize({ google: { webClientId: GOOGLE_WEB_CLIENT_ID } });
      googleReady = true;
    }
    const { result } = await bridge.socialLogin.login({ provider: 'google', options: {} });
    const token = result?.idToken;
    return token
      ? await operations.signInWithGoogleToken(token)
      : { error: { message: 'Google returned no ID token' } };
  } catch (error) {
    return { error: { message: error instanceof Error ? error.message : 'Google sign-in failed' } };
  }
}

const subscribe = (listener: () => void) => authClient?.subscribe(listener) ?? (() => {});
const currentSession = () => authClient?.getSession() ?? null;

let arrival: Promise<void> | null = null;
/** What the product's other sites were told last. */
let toldEmail: string | null | undefined;

/** Who is signed in, and the ways to change it. */
export function useAuth(): AuthApi {
  const session = useSyncExternalStore(subscribe, currentSession);
  const [loading, setLoading] = useState(() => authClient !== null && /access_token=/.test(location.hash));
  const email = session?.user.email ?? null;

  useEffect(() => {
    if (!loading || !authClient) return;
    arrival ??= authClient.takeSessionFromAddress();
    void arrival.then(() => setLoading(false));
  }, [loading]);

  useEffect(() => {
    if (loading || !authClient) return;
    // Several screens ask who is signed in; a later one must not write over the handle that was read meanwhile.
    if (email !== toldEmail) writeAuthCookie(email);
    toldEmail = email;
    stripAuthParamsFromUrl();
  }, [loading, email]);

  return { authEnabled: authClient !== null, loading, session, user: session?.user ?? null, ...operations };
}

/** A redirect sign-in leaves its tokens in the address, from where they would be copied with the link. */
export function stripAuthParamsFromUrl(): void {
  const { hash, search, pathname } = location;
  const leftover = /access_token|refresh_token|provider_token|[?&]code=|error_description/.test(hash + search);
  if (leftover || hash === '#_=_') history.replaceState(null, document.title, pathname);
}
