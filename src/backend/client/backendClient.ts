import type { SupabaseClient } from '@supabase/supabase-js';
import { BACKEND_ANON_KEY, BACKEND_URL, HANDLE_LOGIN_DOMAIN } from '../../config';
import { isInApp } from '../../platform/isInApp';
import { authClient } from '../signIn/authClient';

/** The backend's tables, procedures, edge functions and channels. Who is signed in: `authClient`, not its `auth`. */
export type BackendClient = Omit<SupabaseClient, 'auth'>;

export const hasBackend = authClient !== null;

/** A connection that died without a word must not keep anybody waiting. */
export const REQUEST_TIMEOUT_MS = 60_000;

const heartbeatListeners = new Set<(status: string) => void>();

let client: Promise<BackendClient> | null = null;

/** One client a page; its library loads with the first call. Null in a page without a backend. */
export async function getBackend(): Promise<BackendClient | null> {
  if (!authClient) return null;
  client ??= createBackend();
  // A library that didn't arrive is asked for again by the next call.
  client.catch(() => (client = null));
  return client;
}

async function createBackend(): Promise<BackendClient> {
  const { createClient } = await import('@supabase/supabase-js');
  return createClient(BACKEND_URL, BACKEND_ANON_KEY, {
    accessToken: currentAccessToken,
    global: { fetch: fetchAsUser },
    // A read without network would try for seven seconds before it fails; each caller has its own next try.
    db: { retry: false },
    realtime: {
      // In a worker, heartbeats go on at full pace while the desk's tab is hidden.
      ...(canBeatInWorker() && { worker: true }),
      // Two missed beats are what tells a cut network from a quiet one.
      heartbeatIntervalMs: 15_000,
      heartbeatCallback: (status) => {
        for (const listener of heartbeatListeners) {
          try {
            listener(status);
          } catch {
            // The others still want to know.
          }
        }
      },
    },
  });
}

/**
 * The library would send a call whose user has no valid token at the moment with the anonymous key, and a desk would
 * read the refusal as "you have no right". Such a call fails here instead, as passing trouble.
 */
const fetchAsUser: typeof fetch = async (input, init) => {
  const token = new Headers(init?.headers).get('authorization')?.replace(/^Bearer /, '');
  if (token === BACKEND_ANON_KEY && authClient?.getSession()) {
    // Safari 16 has no Response.json.
    const refusal = { name: 'AuthSessionMissingError', message: 'Auth session missing!' };
    return new Response(JSON.stringify(refusal), { status: 401 });
  }
  const reply = await fetch(input, { ...init, signal: init?.signal ?? AbortSignal.timeout(REQUEST_TIMEOUT_MS) });
  if (reply.status === 401 && token) authClient?.rejectToken(token);
  return reply;
};

function canBeatInWorker(): boolean {
  try {
    const offered = 'Worker' in window && 'Blob' in window && 'createObjectURL' in URL;
    return offered && !isInApp && !new URLSearchParams(location.search).has('judge');
  } catch {
    return false;
  }
}

/** Hears the status of each heartbeat of the realtime connection, also while the page is hidden. */
export function subscribeRealtimeHeartbeat(listener: (status: string) => void): () => void {
  heartbeatListeners.add(listener);
  return () => void heartbeatListeners.delete(listener);
}

/** The bearer token for the product's HTTP API; null when nobody is signed in or the session can't be renewed now. */
export async function currentAccessToken(): Promise<string | null> {
  return authClient ? authClient.freshToken() : null;
}

/** Known without network, as soon as the page runs. */
export const currentUserId = (): string | null => authClient?.getSession()?.user.id ?? null;

/** Accounts made by an administrator have a username; sign-in itself knows only email addresses. */
export function loginEmailFor(typed: string): string {
  const value = typed.trim();
  return value.includes('@') ? value : `${value.toLowerCase()}@${HANDLE_LOGIN_DOMAIN}`;
}
