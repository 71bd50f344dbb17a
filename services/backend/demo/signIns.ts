/*
 * Makes two accounts that visitors can sign in as, and renews their passwords. `addSignIn` runs
 * while the data is seeded and sets no password; `newDemoPasswords` finds the same accounts again
 * by the email built from username and domain. Both therefore need the same `loginDomain`.
 */
import type { Transaction } from '@electric-sql/pglite';
import { randomPassword, signInEmail } from '../firstAdministrator';
import type { Database } from '../openDatabase';
import { insert, rowsOf } from './callAs';
import { DEMO_COMMUNITY } from './ids';

/** Somebody to sign in as, to see the product with their eyes. */
export type DemoAccount = { face: string; username: string; password: string };

/**
 * The key becomes the profile's role, the value its username.
 */
const SIGN_INS = { organizer: 'harbour', player: 'mika' };

export async function addOrganizer(tx: Transaction, loginDomain: string) {
  // The email stays null only until `addSignIn` fills it in.
  const [user] = await rowsOf<{ id: string }>(tx, 'insert into auth.users (email) values (null) returning id');
  await insert(tx, 'org_staff', { org_id: DEMO_COMMUNITY, user_id: user!.id });
  await addSignIn(tx, 'organizer', user!.id, loginDomain);
}

export async function addSignIn(tx: Transaction, face: keyof typeof SIGN_INS, userId: string, loginDomain: string) {
  const username = SIGN_INS[face];
  const email = signInEmail(username, loginDomain);
  await tx.query('update auth.users set email = $2 where id = $1', [userId, email]);
  await insert(tx, 'profiles', { user_id: userId, role: face, username });
}

/** New passwords at each start, since nobody writes them down. Who is signed in stays so. */
export async function newDemoPasswords(
  database: Database,
  loginDomain: string,
  /** This account has just got one. */
  except?: string,
): Promise<DemoAccount[]> {
  const accounts: DemoAccount[] = [];
  for (const [face, username] of Object.entries(SIGN_INS)) {
    const email = signInEmail(username, loginDomain);
    if (except && email === signInEmail(except, loginDomain)) continue;
    const password = randomPassword();
    const { rows } = await database.query(
      'update auth.users set encrypted_password = app.hash_password($2) where email = $1 returning id',
      [email, password],
    );
    // Without the demonstration data no row matches, and the list stays empty.
    if (rows.length > 0) accounts.push({ face, username, password });
  }
  return accounts;
}
