import { randomInt } from 'node:crypto';
import type { Database } from './openDatabase';

const USERNAME = 'admin';
// Without letters and digits that look alike: the password is typed from a screen.
const ALPHABET = 'abcdefghjkmnpqrstuvwxyz23456789';

/**
 * A platform without an administrator gets one. The password is made at random and known only from this answer; null
 * when there is an administrator already.
 */
export async function firstAdministrator(database: Database, loginDomain: string) {
  const { rows } = await database.query("select from profiles where role = 'admin' limit 1");
  if (rows.length) return null;
  const password = Array.from({ length: 4 }, () => randomWord(4)).join('-');
  await database.query(
    `with admin as (
       insert into auth.users (email, encrypted_password) values ($1, app.hash_password($2))
       on conflict (email) do update set encrypted_password = excluded.encrypted_password
       returning id
     )
     insert into profiles (user_id, role, username) select id, 'admin', $3 from admin
     on conflict (user_id) do update set role = 'admin', username = excluded.username`,
    [`${USERNAME}@${loginDomain}`, password, USERNAME],
  );
  return { username: USERNAME, password };
}

function randomWord(length: number): string {
  return Array.from({ length }, () => ALPHABET[randomInt(ALPHABET.length)]).join('');
}
