/*
 * Runs sign-up, sign-in, session renewal and sign-out against a test backend through its client,
 * and checks which tokens it accepts. One backend serves all the tests here and keeps its accounts
 * between them, so the tests sign up under different names. Google is played by a key pair made
 * here: `googleToken` signs with it, and the backend is given its public half. Tables of bad input
 * change a good request or token in one respect each and expect a fixed error code. Time is moved
 * by dating rows or claims back, not by waiting.
 */
import { generateKeyPairSync, sign } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { signToken } from '../auth/accessToken';
import { createGoogleTokenReader, type GoogleKey } from '../auth/googleToken';
import { writeOnlyWithRoom } from '../../fullDisk';
import { LOGIN_DOMAIN, testBackend, type TestBackend } from './testBackend';

const AUDIENCE = 'korvanta.apps.google.test';
/**
 * Made while the file loads and not in `beforeAll`, because the table of refused Google tokens
 * below is built at load time and already signs with both pairs.
 */
const google = generateKeyPairSync('rsa', { modulusLength: 2048 });
const stranger = generateKeyPairSync('rsa', { modulusLength: 2048 });

let backend: TestBackend;

beforeAll(async () => {
  // `kid` must be the one in the default head of `googleToken`, since it is how a token names the
  // key that signed it.
  const key = { ...google.publicKey.export({ format: 'jwk' }), kid: 'k1' } as GoogleKey;
  // The second argument hands over the keys, so no request to Google is needed.
  backend = await testBackend({ readGoogleToken: createGoogleTokenReader(AUDIENCE, async () => [key]) });
});
afterAll(() => backend.close());

const PASSWORD = 'let it rip';
/**
 * Needs a name that no earlier test has used, since a taken address is refused. The session can be
 * read straight from the answer because no confirmation by mail stands between sign-up and
 * sign-in.
 */
const signedUp = async (name: string) => {
  const client = backend.visitor();
  const { data, error } = await client.auth.signUp({ email: `${name}@players.test`, password: PASSWORD });
  expect(error).toBeNull();
  return { client, session: data.session!, id: data.user!.id };
};
/**
 * Each renewal comes from a new visitor who holds nothing but the given token, so the client that
 * signed up keeps its own session as it was, and one token can be sent several times.
 */
const renew = (refresh_token: string) => backend.visitor().auth.refreshSession({ refresh_token });

test('a new account is signed in at once, and its requests carry its rights', async () => {
  const { client, id } = await signedUp('ana');
  expect((await client.auth.getUser()).data.user).toMatchObject({ id, email: 'ana@players.test' });
  expect((await client.auth.getClaims()).data!.claims).toMatchObject({ sub: id, role: 'authenticated' });
  // An empty list, not null, tells that the request was let through and simply found no rows.
  expect((await client.from('profiles').select()).data).toEqual([]);
  const [stored] = await backend.sql<{ encrypted_password: string }>('select * from auth.users where id = $1', [id]);
  // The prefix of a bcrypt hash with cost 10: the password itself is not what is stored.
  expect(stored!.encrypted_password).toMatch(/^\$2a\$10\$/);
});

test.each([
  ['a taken address, in other letters', ' Taken@players.test', PASSWORD, 'user_already_exists'],
  ['a short password', 'eve@players.test', '12345', 'weak_password'],
  ['what is no address', 'eve', PASSWORD, 'validation_failed'],
  ['an organizer’s future username', `eve@${LOGIN_DOMAIN}`, PASSWORD, 'email_address_not_authorized'],
  ['the same in capitals', `Eve@${LOGIN_DOMAIN.toUpperCase()}`, PASSWORD, 'email_address_not_authorized'],
])('sign-up with %s is refused', async (_what, email, password, code) => {
  // Runs before each row of the table, so from the second row on the address is there already and
  // the insert must pass over it.
  await backend.sql(`insert into auth.users (email) values ('taken@players.test') on conflict do nothing`);
  const { data, error } = await backend.visitor().auth.signUp({ email, password });
  expect([data.session, error!.code]).toEqual([null, code]);
});

test('password sign-in takes the right password only, and a new one replaces the old', async () => {
  const { client } = await signedUp('ben');
  const signIn = (password: string) =>
    backend.visitor().auth.signInWithPassword({ email: 'BEN@players.test ', password });
  expect((await signIn(PASSWORD)).data.user!.email).toBe('ben@players.test');
  expect((await client.auth.updateUser({ password: 'a new one', data: { hall: 2 } })).error).toBeNull();
  // The empty password, the beginning of the old one, the whole old one and the new one.
  // `Promise.all` keeps this order, so the last answer belongs to the new password; having no
  // error, it gives undefined as its code.
  const answers = await Promise.all(['', 'let it', PASSWORD, 'a new one'].map(signIn));
  expect(answers.map(({ error }) => error?.code)).toEqual([...Array<string>(3).fill('invalid_credentials'), undefined]);
  expect(answers[3]!.data.user!.user_metadata).toEqual({ hall: 2 });
  // Each call adds 9000 characters under another key. The first fits and the second, just as long,
  // does not, so the limit counts all the metadata of the user together and not the single change.
  const tell = async (about: string) => (await client.auth.updateUser({ data: { [about]: 'x'.repeat(9000) } })).error;
  expect([await tell('one'), (await tell('another'))?.code]).toEqual([null, 'validation_failed']);
  const usurped = await client.auth.updateUser({ email: `ben@${LOGIN_DOMAIN}` });
  expect(usurped.error!.code).toBe('email_address_not_authorized');
});

test('a used refresh token is good for ten seconds more, and as long as its answer may have been lost', async () => {
  const { session } = await signedUp('cara');
  const first = session.refresh_token;
  // Dates every used token back instead of waiting. A `used_at` that is null stays null under the
  // subtraction.
  const later = (seconds: number) =>
    backend.sql('update auth.refresh_tokens set used_at = used_at - make_interval(secs => $1)', [seconds]);

  const lost = await renew(first);
  expect((await renew(first)).error).toBeNull(); // a second tab
  // Far beyond the ten seconds, yet the first token still works next: none of the tokens given for
  // it has been used, so its answers may never have arrived.
  await later(3600);
  const second = (await renew(first)).data.session!.refresh_token; // the first answers never came
  expect(lost.data.session!.refresh_token).not.toBe(second);

  // Eleven seconds put the first token past its ten, even if the renewal just before counted as a
  // new use.
  await later(11);
  // Must come before the next line: using the second token proves that an answer to the first one
  // arrived, and that is what ends the first.
  expect((await renew(second)).error).toBeNull();
  expect((await renew(first)).error!.code).toBe('refresh_token_not_found');
  expect((await renew('made up')).error!.code).toBe('refresh_token_not_found');
});

test('on a full disk a session goes on with the refresh token it has', async () => {
  const kept = (await signedUp('fay')).session.refresh_token;
  // Only after the sign-up, which has to write. The backend is shared, so the room is given back
  // further down before the test ends.
  await writeOnlyWithRoom(backend.database, true);
  // With no room to store a new token the old one is returned, and the session survives. An
  // unknown token is still refused, so this is no way around the check.
  expect((await renew(kept)).data.session!.refresh_token).toBe(kept);
  expect((await renew('made up')).error!.code).toBe('refresh_token_not_found');
  await writeOnlyWithRoom(backend.database, false);
  expect((await renew(kept)).data.session!.refresh_token).not.toBe(kept);
});

test('signing out ends the session, here or everywhere', async () => {
  const { client, session } = await signedUp('dan');
  const signIn = async () => {
    const other = backend.visitor();
    const { data } = await other.auth.signInWithPassword({ email: 'dan@players.test', password: PASSWORD });
    return { other, token: data.session!.refresh_token };
  };
  // With the client from the sign-up there are now three sessions of one account. The phone ends
  // its own, and the laptop can still renew.
  const [phone, laptop] = [await signIn(), await signIn()];
  await phone.other.auth.signOut({ scope: 'local' });
  expect((await renew(phone.token)).error).not.toBeNull();
  expect((await renew(laptop.token)).error).toBeNull();
  // Without a scope, signing out ends all sessions of the account, the laptop's included.
  expect((await client.auth.signOut()).error).toBeNull();
  expect((await renew(session.refresh_token)).error).not.toBeNull();
  // This token was used a moment ago and would still be within its ten seconds, so the refusal
  // comes from the ended session.
  expect((await renew(laptop.token)).error).not.toBeNull();
});

/**
 * Token times are in seconds, `Date.now()` in milliseconds. Taking off 7200 gives an hour ago, and
 * 3601 one second before this file was loaded.
 */
const inAnHour = Math.floor(Date.now() / 1000) + 3600;

// The expired token has a valid signature, which is why its code differs from the other three:
// those fail before their claims count. The unsigned one ends in a dot, with nothing in the place
// of the signature.
test.each([
  ['expired', signToken({ role: 'authenticated', exp: inAnHour - 7200 }, 'a secret of the tests'), 'PGRST303'],
  ['signed by somebody else', signToken({ role: 'authenticated', exp: inAnHour }, 'a guess'), 'PGRST301'],
  ['no token', 'sesame', 'PGRST301'],
  ['not signed', `${btoa('{"alg":"none"}')}.${btoa('{"role":"authenticated"}')}.`, 'PGRST301'],
])('a token that is %s is refused', async (_what, token, code) => {
  const headers = { authorization: `Bearer ${token}` };
  const reply = await backend.fetch('http://backend.test/rest/v1/seasons', { headers });
  expect([reply.status, ((await reply.json()) as { code: string }).code]).toEqual([401, code]);
});

const CLAIMS = {
  iss: 'https://accounts.google.com',
  aud: AUDIENCE,
  exp: inAnHour,
  sub: 'g-1',
  email: 'Gina@players.test',
  email_verified: true,
};

function googleToken(change: object = {}, { privateKey } = google, head: object = { alg: 'RS256', kid: 'k1' }): string {
  const text = [head, { ...CLAIMS, ...change }].map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'));
  // The signature is RSA over head and claims whatever `alg` the head names, so the `HS256` row
  // differs from a good token in its head alone.
  return `${text.join('.')}.${sign('RSA-SHA256', Buffer.from(text.join('.')), privateKey).toString('base64url')}`;
}
const signInWithGoogle = (token: string) => backend.visitor().auth.signInWithIdToken({ provider: 'google', token });

test('Google’s word makes the address’s account theirs: who signed up with it before is out', async () => {
  const before = await signedUp('gina');
  const first = await signInWithGoogle(googleToken());
  expect(first.data.user).toMatchObject({ id: before.id, app_metadata: { providers: ['google'] } });
  expect((await renew(before.session.refresh_token)).error).not.toBeNull();
  const password = await backend.visitor().auth.signInWithPassword({ email: 'gina@players.test', password: PASSWORD });
  expect(password.error!.code).toBe('invalid_credentials');
  // The same person, whatever address Google knows them by now.
  const again = await signInWithGoogle(googleToken({ email: 'new@players.test' }));
  // `sub` is still `g-1`, and that decides; the new address in the token does not lead to another
  // account.
  expect(again.data.user!.id).toBe(before.id);
});

test('who moved to an address with a Google account of their own loses it to its owner too', async () => {
  const squatter = googleToken({ sub: 'g-2', email: 'squatter@players.test' });
  const before = await signInWithGoogle(squatter);
  // Moves the account by SQL to an address that its Google user never proved to own. The owner
  // then arrives with another `sub`, and the first user's next sign-in must not end in the owner's
  // account.
  await backend.sql(`update auth.users set email = 'owner@players.test' where id = $1`, [before.data.user!.id]);
  const owner = await signInWithGoogle(googleToken({ sub: 'g-3', email: 'owner@players.test' }));
  expect((await signInWithGoogle(squatter)).data.user!.id).not.toBe(owner.data.user!.id);
});

test.each([
  ['for another product', googleToken({ aud: 'other.apps.google.test' })],
  ['expired', googleToken({ exp: inAnHour - 3601 })],
  ['from another issuer', googleToken({ iss: 'https://accounts.example' })],
  ['for an address nobody checked', googleToken({ email_verified: false })],
  ['signed by a stranger', googleToken({}, stranger)],
  ['signed with the public key as a secret', googleToken({}, google, { alg: 'HS256', kid: 'k1' })],
  ['no token at all', 'x.y.z'],
])('a Google token %s is refused', async (_what, token) => {
  expect((await signInWithGoogle(token)).error!.code).toBe('bad_id_token');
});
