/*
 * Keeps the user accounts: signing up, checking a password, signing in with Google and changing a
 * user's own record. Every path that succeeds ends in the same read, so callers get one shape of
 * user, without the password hash. Addresses are trimmed and lower-cased before they are stored or
 * compared, and one address belongs to one account. No session is opened here, but the first
 * Google sign-in for an address ends those its account had.
 */
import type { Transaction } from '@electric-sql/pglite';
import { ApiError } from '../http/ApiError';
import type { Database } from '../openDatabase';
import type { GoogleAccount } from './googleToken';

const MIN_PASSWORD_LENGTH = 6;
/** As much as a sign-up can bring along. Changes add to it, and every answer about the account carries it. */
const MAX_DATA_LENGTH = 16_000;

type UserRow = {
  id: string;
  email: string | null;
  data: object;
  created_at: Date;
  updated_at: Date;
  providers: string[];
};

/**
 * Follows userFrom, so a field added there also reaches the replies that carry the user.
 */
export type User = ReturnType<typeof userFrom>;

/**
 * An account without identities gets an empty list instead of null; userFrom then reports its
 * provider as "email".
 */
const USER = `select u.id, u.email, u.raw_user_meta_data as data, u.created_at, u.updated_at,
    (select coalesce(json_agg(provider), '[]') from auth.identities where user_id = u.id) as providers
  from auth.users u`;

export function createAccounts(database: Database, loginDomain: string) {
  return {
    find: (id: string): Promise<User | null> => oneUser(database, 'u.id = $1', [id]),

    async signUp(typedEmail: string, password: string, data: unknown): Promise<User> {
      const email = ownEmail(typedEmail);
      checkPassword(password);
      // The insert itself decides whether the address is free. Of two sign-ups for it at the same
      // moment, the later gets no row back and is refused, and the account that exists stays as it
      // was.
      const made = await database.query<{ id: string }>(
        `insert into auth.users (email, encrypted_password, raw_user_meta_data)
         values ($1, app.hash_password($2), $3) on conflict (email) do nothing returning id`,
        [email, password, isObject(data) ? data : {}],
      );
      if (!made.rows[0]) throw emailTaken();
      return (await oneUser(database, 'u.id = $1', [made.rows[0].id]))!;
    },

    async signIn(email: string, password: string): Promise<User> {
      // An unknown name takes as long as a known one.
      const { rows } = await database.query<{ id: string | null; matches: boolean }>(
        `select u.id, app.password_matches($2, u.encrypted_password) as matches
         from (values ($1)) asked (email) left join auth.users u on u.email = asked.email`,
        [email.trim().toLowerCase(), password],
      );
      // The left join gives a row even for an unknown name, with a null id, so rows[0] exists.
      // Unknown name and wrong password end in the same error.
      const { id, matches } = rows[0]!;
      const user = id && matches ? await oneUser(database, 'u.id = $1', [id]) : null;
      if (!user) throw new ApiError(400, 'invalid_credentials', 'Invalid login credentials');
      return user;
    },

    /** Google's word that the address is theirs makes the account with that address theirs. */
    async signInWithGoogle({ sub, email }: GoogleAccount): Promise<User> {
      // Google's id for the person comes before the address: somebody whose Google address has
      // changed since still reaches the same account.
      const known = await oneUser(database, `u.id = (${GOOGLE_USER})`, [sub]);
      if (known) return known;
      const address = ownEmail(email);
      // All steps or none: stopping half-way could leave the old password working beside ended
      // sessions. The old identities go before the new one is written, or it would be deleted with
      // them.
      return database.transaction(async (transaction) => {
        // Whoever had the address before never showed that it is theirs: all their ways in end here.
        for (const table of ['auth.sessions', 'auth.identities']) {
          await transaction.query(`delete from ${table} where user_id = (select id from auth.users where email = $1)`, [
            address,
          ]);
        }
        await transaction.query(
          `insert into auth.users (email) values ($1) on conflict (email) do update set encrypted_password = null`,
          [address],
        );
        await transaction.query(
          `insert into auth.identities (provider, provider_id, user_id)
           select 'google', $1, id from auth.users where email = $2`,
          [sub, address],
        );
        // Read through the transaction, which sees its own rows before they are committed.
        return (await oneUser(transaction, 'u.email = $1', [address]))!;
      });
    },

    async change(id: string, { email, password, data }: Record<string, unknown>): Promise<User> {
      if (password !== undefined) checkPassword(password);
      const known = isObject(data) && (await oneUser(database, 'u.id = $1', [id]));
      // Merged as the update below merges: top-level keys are replaced, nested objects are not
      // combined. The limit holds for the result, so 15,900 stored characters and a new key of 200
      // are refused together.
      if (known && JSON.stringify({ ...known.user_metadata, ...data }).length > MAX_DATA_LENGTH) {
        throw new ApiError(422, 'validation_failed', 'An account keeps no more than that about its user.');
      }
      const address = typeof email === 'string' ? ownEmail(email) : null;
      // The user's own row is left out, so sending the present address again is no conflict.
      if (address && (await oneUser(database, 'u.email = $1 and u.id <> $2', [address, id]))) throw emailTaken();
      // Null stands for "leave as it is": a body with only data keeps both address and password.
      await database.query(
        `update auth.users set
           email = coalesce($2, email),
           encrypted_password = case when $3::text is null then encrypted_password else app.hash_password($3) end,
           raw_user_meta_data = raw_user_meta_data || $4,
           updated_at = now()
         where id = $1`,
        [id, address, password ?? null, isObject(data) ? data : {}],
      );
      return (await oneUser(database, 'u.id = $1', [id]))!;
    },
  };

  function ownEmail(typed: string): string {
    const email = typed.trim().toLowerCase();
    if (!/^[^\s@]+@[^\s@]+$/.test(email)) {
      throw new ApiError(400, 'validation_failed', 'That is not an email address.');
    }
    // Organizers sign in by username: their address there is given out by an administrator only.
    if (email.endsWith(`@${loginDomain}`)) {
      throw new ApiError(422, 'email_address_not_authorized', 'Sign up with your own email address.');
    }
    return email;
  }
}

/**
 * Stands inside the condition given to oneUser, so its $1 is the first of that call's values.
 */
const GOOGLE_USER = `select user_id from auth.identities where provider = 'google' and provider_id = $1`;

/**
 * The condition goes into the SQL as text: it has to be fixed text from this code, with everything
 * typed by users in the values.
 */
async function oneUser(connection: Database | Transaction, where: string, values: unknown[]): Promise<User | null> {
  const { rows } = await connection.query<UserRow>(`${USER} where ${where}`, values);
  return rows[0] ? userFrom(rows[0]) : null;
}

function userFrom({ id, email, data, created_at, updated_at, providers }: UserRow) {
  return {
    id,
    aud: 'authenticated',
    role: 'authenticated',
    email,
    user_metadata: data,
    app_metadata: { provider: providers[0] ?? 'email', providers: providers.length ? providers : ['email'] },
    identities: providers.map((provider) => ({ provider, user_id: id })),
    created_at,
    updated_at,
  };
}

/**
 * Returning normally tells the compiler that the password is a string. Null is refused like a
 * short one; only undefined means no change, and the caller tests for that first.
 */
function checkPassword(password: unknown): asserts password is string {
  if (typeof password === 'string' && password.length >= MIN_PASSWORD_LENGTH) return;
  throw new ApiError(
    422,
    'weak_password',
    `The password needs at least ${MIN_PASSWORD_LENGTH} characters.`,
    null,
    null,
  );
}

const emailTaken = () => new ApiError(422, 'user_already_exists', 'An account with this email address exists already.');

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;
