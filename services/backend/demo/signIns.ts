import type { Transaction } from '@electric-sql/pglite';
import { randomPassword } from '../firstAdministrator';
import { insert, rowsOf } from './callAs';
import { DEMO_COMMUNITY } from './ids';

/** Somebody to sign in as, to see the product with their eyes. */
export type DemoAccount = { face: string; username: string; password: string };

export async function addOrganizer(tx: Transaction, loginDomain: string) {
  const [user] = await rowsOf<{ id: string }>(tx, 'insert into auth.users (email) values (null) returning id');
  await insert(tx, 'org_staff', { org_id: DEMO_COMMUNITY, user_id: user!.id });
  return giveSignIn(tx, 'organizer', { userId: user!.id, handle: 'harbour' }, loginDomain);
}

export async function giveSignIn(
  tx: Transaction,
  face: string,
  { userId, handle: username }: { userId: string; handle: string },
  loginDomain: string,
): Promise<DemoAccount> {
  const password = randomPassword();
  const values = [userId, `${username}@${loginDomain}`, password];
  await tx.query('update auth.users set email = $2, encrypted_password = app.hash_password($3) where id = $1', values);
  await insert(tx, 'profiles', { user_id: userId, role: face, username });
  return { face, username, password };
}
