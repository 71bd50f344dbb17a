import { randomInt } from 'node:crypto';
import { StartRefusal } from '../StartRefusal';
import type { Database } from './openDatabase';

const USERNAME = 'admin';
// Without letters and digits that look alike: the password is typed from a screen.
const ALPHABET = 'abcdefghjkmnpqrstuvwxyz23456789';

/** A password that was made at random. It counts once `keep` was called: whoever needs it has seen it then. */
export type NewPassword = { username: string; password: string; keep: () => Promise<unknown> };

/** A platform without an administrator gets one; null when there is one already. */
export async function firstAdministrator(database: Database, loginDomain: string): Promise<NewPassword | null> {
  const { rows } = await database.query("select from profiles where role = 'admin' limit 1");
  if (rows.length) return null;
  const password = randomPassword();
  const keep = () =>
    database.query(
      `with admin as (
       insert into auth.users (email, encrypted_password) values ($1, app.hash_password($2))
       on conflict (email) do update set encrypted_password = excluded.encrypted_password
       returning id
     )
     insert into profiles (user_id, role, username) select id, 'admin', $3 from admin
     on conflict (user_id) do update set role = 'admin', username = excluded.username`,
      [`${USERNAME}@${loginDomain}`, password, USERNAME],
    );
  return { username: USERNAME, password, keep };
}

/** What somebody signs in with, who types a username or an email. */
export function signInEmail(typed: string, loginDomain: string): string {
  const name = typed.trim().toLowerCase();
  return name.includes('@') ? name : `${name}@${loginDomain}`;
}

/** For whoever lost theirs: made at the laptop itself, by username or email. All sessions of the account end. */
export async function newPasswordFor(database: Database, username: string, loginDomain: string): Promise<NewPassword> {
  const { rows } = await database.query<{ id: string }>('select id from auth.users where email = $1', [
    signInEmail(username, loginDomain),
  ]);
  if (!rows[0]) throw new StartRefusal(`Nobody signs in here as "${username}".`);
  const password = randomPassword();
  const keep = () =>
    database.query(
      `with changed as (update auth.users set encrypted_password = app.hash_password($2) where id = $1)
       delete from auth.sessions where user_id = $1`,
      [rows[0]!.id, password],
    );
  return { username, password, keep };
}

export const randomPassword = () => Array.from({ length: 4 }, () => randomWord(4)).join('-');

function randomWord(length: number): string {
  return Array.from({ length }, () => ALPHABET[randomInt(ALPHABET.length)]).join('');
}
