/*
 * Checks what a desk believes about its user's role and organization while the backend is slow,
 * fails or answers out of order. Cloud calls are parked in a list until a test answers or fails
 * them by name, so the order of the answers is part of each test. The clock is moved by hand, and
 * the cache can be filled beforehand to play a laptop that has seen the user before.
 */
import { expect, test } from 'vitest';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import { createTestClock } from '../../../../tests/kit/testClock';
import { createDeskAccount } from './deskAccount';
import type { DeskCloud } from './deskCloud';
import type { DeskPage } from './deskPage';
import { readOrgCache, writeOrgCache, type OrgCacheRecord } from './orgCache';

type Organization = Awaited<ReturnType<DeskCloud['fetchOrganization']>>;

/** A laptop that knew something of "ana" and whose backend does not answer until the test says what. */
function laptop(cached: OrgCacheRecord | null = null) {
  const local = memoryTexts();
  // The function given to the clock resolves after a setImmediate, by which time promise callbacks
  // that were already queued have run.
  const { time, pass } = createTestClock(() => new Promise((resolve) => void setImmediate(resolve)));
  if (cached) writeOrgCache('ana', cached, local, 0);
  // Questions in the order they were asked. Answering one removes it, so the list shows what is
  // still open.
  const waiting: { call: string; resolve: (value: unknown) => void; reject: (error: Error) => void }[] = [];
  const ask = (call: string) => () => new Promise((resolve, reject) => void waiting.push({ call, resolve, reject }));
  const calls = ['fetchMyRole', 'fetchMyOrg', 'fetchOrganization', 'ensureMyWorkspace'];
  const cloud = Object.fromEntries(calls.map((call) => [call, ask(call)])) as unknown as DeskCloud;
  // Holds the account's page listener, so that a test can announce the network itself.
  let signal: Parameters<DeskPage['subscribe']>[0] = () => {};
  const page: DeskPage = {
    isOnline: () => true,
    isVisible: () => true,
    subscribe: (listener) => {
      signal = listener;
      return () => {};
    },
  };
  const account = createDeskAccount({ time, page, local, cloud, hasBackend: true });
  const take = (call: keyof DeskCloud) =>
    waiting.splice(
      waiting.findIndex((other) => other.call === call),
      1,
    )[0]!;
  return {
    account,
    pass,
    goOnline: () => signal('online'),
    cache: () => readOrgCache('ana', local),
    waiting: () => waiting.map(({ call }) => call),
    /** The oldest call of that name is answered. */
    async answer(call: keyof DeskCloud, value: unknown) {
      // Passing 0 ms moves no timer forward but lets the account react before the test goes on.
      take(call).resolve(value);
      await pass(0);
    },
    async fail(call: keyof DeskCloud, error = new TypeError('Failed to fetch')) {
      take(call).reject(error);
      await pass(0);
    },
  };
}

const NORTH = { name: 'North', verified: true, verificationRequestedAt: null } as Organization;

test('on a dead network this laptop says after 12 s what it last knew, and asks again once online', async () => {
  const known = { isAdmin: false, orgId: 'north', orgVerified: true, orgName: 'North' };
  const { account, pass, goOnline, answer, waiting, cache } = laptop(known);
  account.setUser('ana');
  // One millisecond before the limit the cached organization is still held back; at 12,000 ms it
  // is shown and counts as checked.
  await pass(11_999);
  expect(account.getState()).toMatchObject({ orgChecked: false, orgId: null });
  await pass(1);
  expect(account.getState()).toMatchObject({ ...known, orgChecked: true });
  goOnline();
  // The first two questions are still open, and coming online adds two new ones beside them.
  expect(waiting()).toEqual(['fetchMyRole', 'fetchMyOrg', 'fetchMyRole', 'fetchMyOrg']);
  // Answers the older of the two open questions. A real answer of null replaces the cached 'north'
  // both in the state and in the cache.
  await answer('fetchMyOrg', null);
  expect(account.getState()).toMatchObject({ orgId: null, orgVerified: false });
  expect(cache()).toMatchObject({ isAdmin: false, orgId: null, orgVerified: false, orgName: null });
});

test('a known administrator sees no other face while the role is read', async () => {
  const { account, answer } = laptop({ isAdmin: true });
  account.setUser('ana');
  await answer('fetchMyOrg', 'north');
  await answer('fetchOrganization', NORTH);
  // The organization is complete, but orgChecked stays false until the role has arrived too, so
  // nobody is shown a view that the role would change a moment later.
  expect(account.getState()).toMatchObject({ orgChecked: false, orgVerified: true, orgName: 'North' });
  await answer('fetchMyRole', 'admin');
  expect(account.getState()).toMatchObject({ orgChecked: true, isAdmin: true });
});

test('a workspace that was just made stays, and belongs to whom it was made for', async () => {
  const { account, answer, cache } = laptop();
  account.setUser('ana');
  const made = account.ensureOrg();
  await answer('ensureMyWorkspace', 'new');
  expect(await made).toBe('new');
  // This question was asked before the workspace existed. Its null is outdated and must not wipe
  // out 'new'.
  await answer('fetchMyOrg', null); // asked before it was there
  expect(account.getState().orgId).toBe('new');
  expect(cache()).toMatchObject({ orgId: 'new' });

  account.setUser('ben');
  const late = account.ensureOrg();
  // The user changes while ben's workspace is being made. The late answer must not become cem's
  // organization, so ben's call gets null and the state stays empty.
  account.setUser('cem');
  await answer('ensureMyWorkspace', 'of ben');
  expect(await late).toBeNull();
  expect(account.getState().orgId).toBeNull();
});

// A failed fetch and an error with a code from the backend look different, but neither says
// anything about the user.
test.each([
  { what: 'network', error: new TypeError('Failed to fetch') },
  { what: 'server', error: Object.assign(new Error('Korvanta is starting'), { code: 'starting' }) },
])('an organizer whose $what fails at sign-in is no player, and is asked for again', async ({ error }) => {
  const { account, pass, waiting, fail, answer } = laptop();
  account.setUser('ana');
  await fail('fetchMyRole', error);
  await fail('fetchMyOrg', error);
  // The check has ended without an answer. isKnown false keeps that apart from a user who really
  // has no organization.
  expect(account.getState()).toMatchObject({ orgChecked: true, isKnown: false });
  await pass(4000);
  // The failed questions have left the list, so these two are new ones, asked within 4 seconds
  // without any action by the user.
  expect(waiting()).toEqual(['fetchMyRole', 'fetchMyOrg']);
  await answer('fetchMyRole', null);
  await answer('fetchMyOrg', 'north');
  await answer('fetchOrganization', NORTH);
  expect(account.getState()).toMatchObject({ isKnown: true, orgVerified: true });
});
