/*
 * Tests the sign-in client against a fake server, storage and clock. A test puts the server's
 * replies into `answers`, starts one or more pages, and then looks at the session, at what was
 * stored and at the calls listed in `asked`. Pages started in one test share the same storage, so
 * two of them behave like two tabs of a browser. Time moves when a test advances it, which is how
 * tokens run out. The state is made anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAuthClient } from './authClient';

const URL = 'http://192.168.1.20:7890';
/**
 * The entry in which the client keeps its session; the 192 is the host of URL up to its first dot.
 * Tests that look into storage depend on this exact name.
 */
const KEY = 'sb-192-auth-token';

type Answer = { status: number; body: unknown } | 'no network';

let stored: Map<string, string>;
let answers: Record<string, Answer>;
let asked: string[];

/**
 * Tokens are named after the user, "ana-1" with "refresh-ana-1", so an assertion shows which one
 * was used. They last 3600 seconds, so the two hours that tests let pass are well beyond the end.
 */
const sessionOf = (name: string, token = `${name}-1`) => ({
  access_token: token,
  refresh_token: `refresh-${token}`,
  expires_in: 3600,
  user: { id: name, email: `${name}@example.com` },
});
const startPage = () =>
  createAuthClient(URL, 'anon', {
    // Looks `stored` up at the time of the call, because beforeEach replaces the map.
    getItem: (key) => stored.get(key) ?? null,
    setItem: (key, value) => stored.set(key, value),
    removeItem: (key) => stored.delete(key),
  });
async function signedInPage() {
  answers['token?grant_type=password'] = { status: 200, body: sessionOf('ana') };
  const page = startPage();
  expect(await page.signIn('ana@example.com', 'secret')).toEqual({ error: null });
  return page;
}

beforeEach(() => {
  stored = new Map();
  answers = {};
  asked = [];
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 1) });
  vi.stubGlobal('fetch', async (address: string) => {
    // The query stays in the key, so a password sign-in and a renewal, both sent to "token", can
    // get different answers.
    const call = address.replace(`${URL}/auth/v1/`, '');
    asked.push(call);
    // A call that the test gave no answer for fails like a dead network, so a test without a
    // renewal answer is offline for renewals.
    const answer = answers[call] ?? 'no network';
    if (answer === 'no network') throw new TypeError('Failed to fetch');
    // The Response constructor throws when status 204 comes with a body, hence the null.
    return new Response(answer.status === 204 ? null : JSON.stringify(answer.body), { status: answer.status });
  });
});
afterEach(() => {
  vi.useRealTimers();
  // Also takes back the stubs that single tests add, such as location and sessionStorage.
  vi.unstubAllGlobals();
});

test('a new page knows who is signed in without asking anybody', async () => {
  await signedInPage();
  // Clears the sign-in's own call, so that the list below shows what the second page asked.
  asked = [];
  const page = startPage();
  expect(page.getSession()?.user.id).toBe('ana');
  expect(await page.freshToken()).toBe('ana-1');
  expect(asked).toEqual([]);
});

test.each([
  { password: 'her own', token: { status: 200, body: sessionOf('ana') }, error: null },
  { password: 'another', token: { status: 400, body: { code: 'invalid_credentials' } }, error: 'taken' },
])('whoever signs up for an account that exists gets in with $password password: $error', async ({ token, error }) => {
  // The refused sign-up is followed by a sign-in with the same password. If that fails too, the
  // message shown is the sign-up's "taken".
  answers.signup = { status: 422, body: { code: 'user_already_exists', message: 'taken' } };
  answers['token?grant_type=password'] = token;
  expect((await startPage().signUp('ana@example.com', 'secret')).error?.message ?? null).toBe(error);
});

test('whoever can’t sign in reads what the server says of it', async () => {
  answers['token?grant_type=password'] = { status: 507, body: { code: '53100', message: 'The disk is full.' } };
  expect((await startPage().signIn('ana@example.com', 'secret')).error?.message).toBe('The disk is full.');
});

test('offline past the token’s end: still ana, without a token; renewed once when the network is back', async () => {
  const page = await signedInPage();
  vi.advanceTimersByTime(2 * 3600 * 1000);
  expect(await page.freshToken()).toBeNull();
  expect(page.getSession()?.user.id).toBe('ana');

  asked = [];
  answers['token?grant_type=refresh_token'] = { status: 200, body: sessionOf('ana', 'ana-2') };
  // Two callers at the same moment must share one renewal: both get ana-2 from a single request.
  expect(await Promise.all([page.freshToken(), page.freshToken()])).toEqual(['ana-2', 'ana-2']);
  expect(asked).toHaveLength(1);
  expect(stored.get(KEY)).toContain('ana-2');
});

// Of these answers, just the server's clear refusal of the refresh token ends the session. The
// others leave the user signed in without a token, even the status 200 whose body is no session.
test.each([
  { answer: 'no network', stays: true, because: 'nobody answered' },
  { answer: { status: 503, body: {} }, stays: true, because: 'the server is starting' },
  { answer: { status: 200, body: { hello: 'Welcome to Hotel Wi-Fi' } }, stays: true, because: 'a hotspot answered' },
  { answer: { status: 429, body: { code: 'over_request_rate_limit' } }, stays: true, because: 'too many asked' },
  { answer: { status: 400, body: { code: 'refresh_token_not_found' } }, stays: false, because: 'the server ended it' },
] satisfies { answer: Answer; stays: boolean; because: string }[])(
  'signed in: $stays, as $because',
  async ({ answer, stays }) => {
    const page = await signedInPage();
    vi.advanceTimersByTime(2 * 3600 * 1000);
    answers['token?grant_type=refresh_token'] = answer;
    expect(await page.freshToken()).toBeNull();
    expect(page.getSession() !== null).toBe(stays);
    expect(stored.has(KEY)).toBe(stays);
  },
);

test('a token that the server refuses before its time is renewed', async () => {
  const page = await signedInPage();
  answers['token?grant_type=refresh_token'] = { status: 200, body: sessionOf('ana', 'ana-2') };
  // The clock has not moved, so by its time ana-1 would still be good; the rejection alone must
  // cause the renewal.
  page.rejectToken('ana-1');
  expect(await page.freshToken()).toBe('ana-2');
});

test('a session that another tab renewed is taken over, not renewed again', async () => {
  // The order matters: the first page has to store its session before the second one starts and
  // reads it.
  const [page, otherTab] = [await signedInPage(), startPage()];
  vi.advanceTimersByTime(2 * 3600 * 1000);
  answers['token?grant_type=refresh_token'] = { status: 200, body: sessionOf('ana', 'ana-2') };
  await otherTab.freshToken();
  asked = [];
  expect(await page.freshToken()).toBe('ana-2');
  expect(asked).toEqual([]);
});

test('a session that full storage refused is renewed with its own token, not with the used one that storage holds', async () => {
  const page = await signedInPage();
  const sent: unknown[] = [];
  // Keeps the fake fetch from beforeEach; calling the global inside the new stub would make the
  // stub call itself without end.
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => {
    sent.push(JSON.parse(init.body as string));
    return fetch(address, init);
  });
  // Storage goes on holding the session of ana-1 while the page has newer ones in memory.
  vi.spyOn(stored, 'set').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  for (const token of ['ana-2', 'ana-3']) {
    vi.advanceTimersByTime(2 * 3600 * 1000);
    answers['token?grant_type=refresh_token'] = { status: 200, body: sessionOf('ana', token) };
    expect(await page.freshToken()).toBe(token);
  }
  // The second renewal has to send refresh-ana-2 from memory. Taking storage's word would send
  // refresh-ana-1 again, which is already used.
  expect(sent).toEqual([{ refresh_token: 'refresh-ana-1' }, { refresh_token: 'refresh-ana-2' }]);
});

test('a session that another page renewed and the server then ended is over here too', async () => {
  const [page, otherPage] = [await signedInPage(), startPage()];
  answers['token?grant_type=refresh_token'] = { status: 200, body: sessionOf('ana', 'ana-2') };
  vi.advanceTimersByTime(2 * 3600 * 1000);
  await otherPage.freshToken();
  // After these further two hours the stored ana-2 has run out as well, so the page can't simply
  // take it over and must ask the server, which refuses.
  vi.advanceTimersByTime(2 * 3600 * 1000);
  answers['token?grant_type=refresh_token'] = { status: 400, body: { code: 'refresh_token_not_found' } };
  expect(await page.freshToken()).toBeNull();
  expect(page.getSession()).toBeNull();
});

test('a refusal shows its sentence and leaves nobody signed in', async () => {
  answers['token?grant_type=password'] = {
    status: 400,
    body: { code: 'invalid_credentials', message: 'Invalid login credentials' },
  };
  const page = startPage();
  expect((await page.signIn('ana@example.com', 'wrong')).error?.message).toBe('Invalid login credentials');
  expect(page.getSession()).toBeNull();
});

test('what belongs to one user hears of every change of user, and of nothing else', async () => {
  const page = await signedInPage();
  const changed = vi.fn();
  page.onUserChange(changed);
  answers['token?grant_type=refresh_token'] = { status: 200, body: sessionOf('ana', 'ana-2') };
  page.rejectToken('ana-1');
  await page.freshToken();
  // A renewal changes the token but not the user, so the listener stays silent until ben signs in.
  expect(changed).toHaveBeenCalledTimes(0);
  answers['token?grant_type=password'] = { status: 200, body: sessionOf('ben') };
  await page.signIn('ben@example.com', 'secret');
  expect(changed).toHaveBeenCalledTimes(1);
});

test('signing out: what needs the session comes first, then it is gone, even without network', async () => {
  const page = await signedInPage();
  const seen: unknown[] = [];
  page.beforeSignOut(async () => void seen.push(page.getSession()?.user.id));
  // A step that fails must not keep the user signed in.
  page.beforeSignOut(() => Promise.reject(new Error('push is down')));
  await page.signOut();
  expect(seen).toEqual(['ana']);
  expect([page.getSession(), stored.size]).toEqual([null, 0]);
  // The logout call has no answer here and so fails, yet the session and its stored copy are gone.
  expect(asked.at(-1)).toBe('logout?scope=local');
});

test('a session in the address counts only in the tab that went to the provider', async () => {
  const tab = new Map<string, string>();
  // Kept apart from `stored`, as session storage belongs to one tab.
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => tab.get(key) ?? null,
    setItem: (key: string, value: string) => tab.set(key, value),
    removeItem: (key: string) => tab.delete(key),
  });
  const assign = vi.fn();
  vi.stubGlobal('location', { origin: URL, hash: '#access_token=t&refresh_token=r&expires_in=3600', assign });
  // The address carries tokens but no user, so the client asks the server whose they are.
  answers.user = { status: 200, body: { id: 'eve' } };
  const page = startPage();

  await page.takeSessionFromAddress();
  expect(page.getSession()).toBeNull();

  // The address is the same before and after this call. What changes is that this tab has now set
  // out for the provider, and that makes the second attempt count.
  await page.redirectTo('google');
  expect(assign.mock.calls[0]![0]).toContain('/auth/v1/authorize?provider=google&redirect_to=http');
  await page.takeSessionFromAddress();
  expect(page.getSession()?.user.id).toBe('eve');
});
