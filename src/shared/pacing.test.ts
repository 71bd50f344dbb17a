/*
 * Drives the pacing helpers on a fake clock, so that minutes of waiting pass at once and each
 * delivery has an exact time. Tests move the clock to a moment counted from their start, act, and
 * compare what came out when. The clock's start is shared by the setup and the two small helpers
 * below.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createBatchedWriter } from './createBatchedWriter';
import { createCatchUpPuller } from './createCatchUpPuller';
import { createPublishPacer } from './createPublishPacer';
import { createThrottle } from './createThrottle';
import { steadyNow } from './timers';

// `steadyNow` keeps its state from test to test. Setting the clock back here only raises its
// offset, so differences between its readings stay right.
beforeEach(() => vi.useFakeTimers({ now: 100_000 }));
afterEach(() => vi.useRealTimers());
/**
 * Takes a moment after the start, not a duration, so the moments in one test must not go
 * backwards. The async form also lets promise callbacks run between timers.
 */
const at = (ms: number) => vi.advanceTimersByTimeAsync(100_000 + ms - Date.now());
const elapsed = () => Date.now() - 100_000;

type Request = { at: number; delayMs?: number; local?: boolean };
test.each<{ requests: Request[]; published: number[]; because: string }>([
  { requests: [{ at: 0 }], published: [300], because: 'one change, one publish' },
  { requests: [{ at: 0 }, { at: 100 }], published: [300, 2300], because: 'the second came too late to be sure' },
  { requests: [{ at: 0 }, { at: 400 }], published: [300, 2300], because: 'publishes keep their gap' },
  { requests: [{ at: 0, delayMs: 0 }], published: [0, 2000], because: 'no delay was asked for; one more look follows' },
  { requests: [{ at: 6000 }], published: [], because: 'the last pull is too old' },
  { requests: [{ at: 6000, local: true }], published: [6300], because: 'this desk changed something itself' },
])('$because: $requests are published at $published', async ({ requests, published }) => {
  const seen: number[] = [];
  const stale = vi.fn();
  // Read once, so the last pull ages as the test goes on: a request at 6000 finds it six seconds
  // old.
  const pulledAt = steadyNow();
  const pacer = createPublishPacer({ publish: () => seen.push(elapsed()), lastPullAt: () => pulledAt, onStale: stale });
  for (const request of requests) {
    await at(request.at);
    pacer.request(request);
  }
  await at(9000);
  expect(seen).toEqual(published);
  // Only the row that publishes nothing expects a stale report, and exactly one.
  expect(stale).toHaveBeenCalledTimes(published.length === 0 ? 1 : 0);
});

test('a clock that is set right by an hour in the middle of an event holds nothing up', async () => {
  const publish = vi.fn();
  const pacer = createPublishPacer({ publish, lastPullAt: steadyNow });
  pacer.request();
  await vi.advanceTimersByTimeAsync(5000);
  // Forgets the publishes from before the clock change, so that only a later one can satisfy the
  // last line.
  publish.mockClear();
  // Moves the date back without running or shifting timers. `steadyNow` makes up for the hour with
  // its offset.
  vi.setSystemTime(Date.now() - 3_600_000);
  pacer.request();
  await vi.advanceTimersByTimeAsync(5000);
  expect(publish).toHaveBeenCalled();
});

test('a throttle delivers the first value at once and then only the newest', async () => {
  const seen: [number, string][] = [];
  // "a" goes out at 0. "b" at 100 sets a timer for the remaining 1400 ms, and "c" only replaces
  // the waiting value, so the timer delivers "c" at 1500.
  const throttle = createThrottle((value: string) => seen.push([elapsed(), value]));
  for (const [ms, value] of [
    [0, 'a'],
    [100, 'b'],
    [900, 'c'],
  ] as const) {
    await at(ms);
    throttle.offer(value);
  }
  await at(5000);
  expect(seen).toEqual([
    [0, 'a'],
    [1500, 'c'],
  ]);
});

test('a catch-up pulls until it knows what was announced, and gives up after ten tries', async () => {
  const known = new Set<string>();
  const pulls: number[] = [];
  const puller = createCatchUpPuller({
    tip: () => 5,
    knows: (id) => known.has(id),
    pull: async (tryNumber) => {
      pulls.push(elapsed());
      if (tryNumber === 2) known.add('m1');
    },
  });
  puller.behind(5, ['m1']); // not ahead of this desk
  puller.behind(9, []); // nothing unknown
  expect(puller.active()).toBe(false);
  puller.behind(6, ['m1']);
  // The tip never rises here, so only the ids could end it: all ten tries are used.
  await at(60_000);
  expect(pulls).toEqual([0, 2000, 4000, 6000, 8000, 10_000, 12_000, 14_000, 16_000, 18_000]);
  puller.behind(7, ['m2']);
  expect(puller.active()).toBe(false); // cooling down
  // The same announcement that was refused at 60 000 is taken now, so the cooling down has ended
  // in between.
  await at(81_000);
  puller.behind(7, ['m2']);
  expect(puller.active()).toBe(true);
  puller.stop();
});

test('a burst of changes is one write a second, and a full disk loses nothing', async () => {
  let full = false;
  const disk: [number, string][] = [];
  const journal: string[] = [];
  const writer = createBatchedWriter<string>({
    write: async (_key, value) => {
      if (full) throw new Error('disk full');
      disk.push([elapsed(), value]);
    },
    journal: (_key, value, stored) => {
      // With nothing stored yet there is no earlier value to note a change against.
      if (stored === null) return false;
      journal.push(`${stored}→${value}`);
      return true;
    },
  });
  for (const [ms, value] of [
    [0, 'a'],
    [200, 'b'],
    [400, 'c'],
  ] as const) {
    await at(ms);
    writer.put('event', value);
  }
  await at(1500);
  expect(disk).toEqual([
    [0, 'a'],
    [1000, 'c'],
  ]);
  // Both entries start from "a", because "b" never reached the disk.
  expect(journal).toEqual(['a→b', 'a→c']);

  full = true;
  await at(3000);
  writer.put('event', 'd');
  await at(3500);
  writer.put('event', 'e'); // journalled against what is really stored
  await at(8000);
  // "d" failed to be written, so "c" is still the stored value that "e" is measured against.
  expect(journal.at(-1)).toBe('c→e');
  full = false;
  await at(12_000);
  // No new `put` came after the disk had room again: the writer tried "e" once more by itself.
  expect(disk.at(-1)?.[1]).toBe('e');
  expect(writer.unsaved('event')).toBeUndefined();
});

test('a write that fails while a newer one is under way never comes back over it', async () => {
  const disk: string[] = [];
  // Holds one function per write, in the order they began, so the test decides when and how each
  // one ends.
  const answers: ((isWritten: boolean) => void)[] = [];
  const writer = createBatchedWriter<string>({
    write: (_key, value) =>
      new Promise<void>((resolve, reject) =>
        answers.push((isWritten) => {
          if (!isWritten) return reject(new Error('disk full'));
          disk.push(value);
          resolve();
        }),
      ),
  });
  void writer.putNow('event', 'older');
  void writer.putNow('event', 'newer');
  answers[0]!(false);
  await at(10);
  expect(writer.unsaved('event')).toBe('newer');
  answers[1]!(true);
  await at(10_000);
  expect(disk).toEqual(['newer']);
  // Two writes in all: the failed "older" was not tried again in the ten seconds that followed.
  expect(answers).toHaveLength(2);
});
