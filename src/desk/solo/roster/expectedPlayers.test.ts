/*
 * Runs the list of expected players against mocked server calls and a clock that the tests move by
 * hand. Each test of the list starts it with `open`, changes `server` as phones or another laptop
 * would, lets time pass, and then checks both the state and how often the server was asked. The
 * counts matter as much as the rows, since the list is meant to be pulled only when the small
 * status shows a need. Two tables at the end check the wording of the status card and when a desk
 * number is final.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createTestClock } from '../../../../tests/kit/testClock';
import { dataOf } from '../../../backend/client/request';
import type { EventRegistration, PreregDeskStatus } from '../../../backend/events/registrations';
import { createExpectedPlayers } from './expectedPlayers';
import { isNumberFinal } from './finalNumbers';
import { describePrereg } from './PreregStatusCard';

/**
 * `setImmediate` fires after the promise callbacks that are already queued, so a chain of mocked
 * answers gets through before the test goes on.
 */
const settle = () => new Promise<void>((resolve) => void setImmediate(resolve));
/**
 * Agrees with the starting list: one row that isn't dropped, and `going: 1`. While `accepting` is
 * true the status is asked for every 30 seconds, which the times in the tests count on.
 */
const status: PreregDeskStatus = {
  eventId: 'post',
  status: 'upcoming',
  tournamentId: null,
  lockedAt: null,
  open: true,
  opensAt: null,
  closesAt: null,
  accepting: true,
  going: 1,
  rsvpSig: 'one',
};
const row = (handle: string) => ({ handle, droppedAt: null, checkedInAt: null }) as EventRegistration;

describe('the list of expected players', () => {
  const { time, pass } = createTestClock(settle);
  // The mocks read this when they are called, so a test can replace rows or status midway and the
  // next request sees it.
  let server: { rows: EventRegistration[]; status: PreregDeskStatus; isVisible: boolean };
  const calls = {
    listExpected: vi.fn(async () => server.rows),
    preregStatus: vi.fn(async () => server.status),
    setPreregLock: vi.fn(async (locked: boolean) => ({ ...server.status, lockedAt: locked ? 'now' : null })),
  };
  // The list and the status are both asked for at the start; `pass(0)` lets their answers arrive
  // before a test goes on.
  const open = async () => {
    const expected = createExpectedPlayers(calls, time, () => server.isVisible);
    const stop = expected.start();
    await pass(0);
    return { expected, stop };
  };
  // Moves both signs of a change, the number going and the signature. Either one alone would do.
  const signUp = (handle: string) => {
    server.rows = [...server.rows, row(handle)];
    server.status = { ...server.status, going: server.rows.length, rsvpSig: handle };
  };

  beforeEach(() => {
    server = { rows: [row('ana')], status, isVisible: true };
    vi.clearAllMocks();
  });

  test('is pulled again when the small status shows a change, and not otherwise', async () => {
    const { expected, stop } = await open();
    // The status is asked for at 0, 30 and 60 seconds, hence 3; the list only at 0, since nothing
    // changed and its own five minutes aren't over.
    await pass(65_000);
    expect([calls.preregStatus, calls.listExpected].map((call) => call.mock.calls.length)).toEqual([3, 1]);
    signUp('ben');
    // At 90 seconds the status tells of Ben, and the list is older than the 30 seconds a short one
    // must reach, so it is pulled.
    await pass(30_000);
    expect(calls.listExpected).toHaveBeenCalledTimes(2);
    expect(expected.getState()).toMatchObject({ newCount: 0, rows: [{ handle: 'ana' }, { handle: 'ben' }] });
    stop();
    await pass(600_000);
    expect(calls.listExpected).toHaveBeenCalledTimes(2);
  });

  test('tells how many are new while it is too young to be pulled again', async () => {
    const { expected, stop } = await open();
    // The refresh makes the list 20 seconds younger than the status rhythm. When the status comes
    // at 30 seconds, the list is only 10 seconds old and stays, so 2 going less 1 row leaves 1
    // new.
    await pass(20_000);
    expected.refresh();
    await pass(0);
    signUp('ben');
    await pass(10_000);
    expect(expected.getState().newCount).toBe(1);
    // The answer to a lock is taken as forced: it pulls the list whatever its age, and the count
    // falls back to 0.
    await expected.setLock(true);
    await pass(0);
    expect(expected.getState()).toMatchObject({ newCount: 0, busy: false, status: { lockedAt: 'now' } });
    stop();
  });

  test('finds who signed up or chose another deck on the way to the desk, and whom it knows also when nobody answers', async () => {
    const { expected, stop } = await open();
    const find = (name: string) => expected.find(({ handle }) => handle === name);
    expect(await find('ben')).toBeUndefined();
    expect(calls.listExpected).toHaveBeenCalledOnce();
    signUp('ben');
    expect(await find('ben')).toMatchObject({ handle: 'ben' });
    // Still two players going: only the signature tells that Ana changed her deck.
    server.rows = [{ ...row('ana'), decks: ['Spare'] }, row('ben')];
    server.status = { ...server.status, rsvpSig: 'spare' };
    expect(await find('ana')).toMatchObject({ decks: ['Spare'] });

    // A promise that never settles stands for a dead connection. The first `find` gives up within
    // the 5 seconds and remembers the failure, so the second answers without the clock moving.
    calls.preregStatus.mockReturnValue(new Promise(() => {}));
    const first = find('ben');
    await pass(5000);
    expect(await first).toMatchObject({ handle: 'ben' });
    // The next in the queue doesn't wait again.
    expect(await find('ana')).toMatchObject({ handle: 'ana' });
    // `clearAllMocks` forgets calls but keeps implementations, so without this the next test would
    // wait for an answer that never comes.
    calls.preregStatus.mockReset().mockImplementation(async () => server.status);
    stop();
  });

  test('rests on a hidden page and catches up when it is looked at', async () => {
    const { expected, stop } = await open();
    server.isVisible = false;
    await pass(600_000);
    expect(calls.preregStatus).toHaveBeenCalledTimes(1);
    server.isVisible = true;
    // Both requests go out before anything is awaited, so the counts are right without passing
    // time.
    expected.lookAgain();
    expect([calls.preregStatus, calls.listExpected].map((call) => call.mock.calls.length)).toEqual([2, 2]);
    stop();
  });

  test('a lock that fails says why; the list survives a lost connection', async () => {
    const { expected, stop } = await open();
    calls.setPreregLock.mockRejectedValueOnce(new Error('Sign in first.'));
    // A failed lock takes no status and so pulls no list; it is the `refresh` below that meets
    // this failure.
    calls.listExpected.mockRejectedValueOnce(new TypeError('Failed to fetch'));
    await expected.setLock(true);
    expected.refresh();
    await pass(0);
    expect(expected.getState()).toMatchObject({ error: 'Sign in first.', busy: false, rows: [{ handle: 'ana' }] });

    // Goes through the real `dataOf`, so the test covers the path from an unanswered request to
    // the text the organizer reads.
    const unanswered = { data: null, error: { message: 'TypeError: Failed to fetch' }, status: 0 };
    calls.setPreregLock.mockImplementationOnce(() => dataOf(Promise.resolve(unanswered)) as never);
    await expected.setLock(true);
    expect(expected.getState().error).toContain('check your connection');
    stop();
  });
});

// The moment is fixed at 7 March, 10:00: an opening on the 8th is still ahead and can be locked
// beforehand, one on the 1st is past, and then no action is offered.
test.each([
  [{ lockedAt: 'x' }, '🔒 Pre-registration LOCKED', 'unlock'],
  [{ open: false }, '🔒 Pre-registration closed', 'unlock'],
  [{}, 'Pre-registration OPEN', 'lock'],
  [{ accepting: false, opensAt: '2026-03-08T10:00:00Z' }, 'Pre-registration not open yet', 'lock'],
  [{ accepting: false, opensAt: '2026-03-01T10:00:00Z' }, '🔒 Pre-registration closed', undefined],
])('pre-registration with %o reads "%s"', (change, badge, action) => {
  const text = describePrereg({ ...status, ...change }, Date.parse('2026-03-07T10:00:00Z'));
  expect([text.badge, text.action]).toEqual([badge, action]);
});

// With `seenAt` 0, a sole registrar waits 2000 ms. Otherwise both 15,000 ms must have passed and a
// sync must have succeeded at 2000 or later: a minute's wait with the last sync at 1999 isn't
// enough.
test.each([
  { soloRegistrar: true, now: 1999, lastSyncOkAt: 0, final: false },
  { soloRegistrar: true, now: 2000, lastSyncOkAt: 0, final: true },
  { soloRegistrar: false, now: 14_999, lastSyncOkAt: 14_000, final: false },
  { soloRegistrar: false, now: 60_000, lastSyncOkAt: 1999, final: false },
  { soloRegistrar: false, now: 15_000, lastSyncOkAt: 2000, final: true },
])('a desk number is final: %o', ({ final, ...wait }) => {
  expect(isNumberFinal({ seenAt: 0, ...wait })).toBe(final);
});
