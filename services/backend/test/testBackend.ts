import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import ws from 'ws';
import { makeAnonKey, signToken } from '../auth/accessToken';
import { createFront } from '../createFront';
import { createBackend, type BackendOptions } from '../createBackend';
import { freshDatabase } from './freshDatabase';

const SECRET = 'a secret of the tests';

export const LOGIN_DOMAIN = 'login.test';

/** Somebody signed in, speaking through the client library that the page uses. */
export type Person = SupabaseClient & { userId: string; token: string };

/**
 * A backend with an empty database of its own. Clients hand their requests straight to it, without a port. Close it at
 * the end of the test file.
 */
export async function testBackend(options: Partial<BackendOptions> = {}) {
  const database = await freshDatabase();
  const uploads = mkdtempSync(join(tmpdir(), 'korvanta-uploads-'));
  const backend = createBackend({
    database,
    uploads,
    freeBytes: () => Infinity,
    secret: SECRET,
    loginDomain: LOGIN_DOMAIN,
    googleClient: null,
    sites: { live: '', community: '' },
    ...options,
  });
  const anonKey = makeAnonKey(SECRET);
  // Both threads of the server in one.
  const front = createFront(backend.handle, SECRET);

  const fetch = (input: RequestInfo | URL, init?: RequestInit) => front.handle(new Request(input, init));

  const connect = (accessToken?: () => Promise<string>) =>
    createClient('http://backend.test', anonKey, {
      accessToken,
      auth: { persistSession: false, autoRefreshToken: false },
      global: { fetch },
      realtime: { transport: ws as never },
    });

  return {
    backend,
    front,
    database,
    anonKey,
    fetch,

    /** Nobody signed in, able to sign up and in. */
    visitor: (): SupabaseClient => connect(),

    /** A new user with the address <name>@players.test. Sign-in itself is left out, so `auth` is not there. */
    async signedUp(name: string): Promise<Person> {
      const email = `${name}@players.test`;
      const { rows } = await database.query<{ id: string }>('insert into auth.users (email) values ($1) returning id', [
        email,
      ]);
      const userId = rows[0]!.id;
      const token = signToken({ sub: userId, role: 'authenticated', email }, SECRET);
      return Object.assign(
        connect(async () => token),
        { userId, token },
      );
    },

    /** Arranges or reads rows past all rights. */
    async sql<Row = Record<string, unknown>>(text: string, values: unknown[] = []): Promise<Row[]> {
      return (await database.query<Row>(text, values)).rows;
    },

    async close() {
      front.close();
      rmSync(uploads, { recursive: true });
      await database.close();
    },
  };
}

export type TestBackend = Awaited<ReturnType<typeof testBackend>>;
