/*
 * Checks how long a claim write lasts, what a reload brings back and which pair goes above the
 * cap. Times are passed in as plain numbers, so nothing waits and no clock is faked.
 */
import { expect, test } from 'vitest';
import { createClaimTracker, isClaimWriteExpired } from './claimTracker';

const SECOND = 1000;
const NOW = 1_000_000;

test('a write keeps its judge on the match for two minutes', () => {
  const tracker = createClaimTracker();
  tracker.note('m1', 'ann', NOW);
  expect(tracker.left('m1', 'ann', NOW + 30 * SECOND)).toBe(90 * SECOND);
  expect(tracker.left('m1', 'ben', NOW)).toBe(0);
  const expired = (isPresent: boolean, after: number) =>
    isClaimWriteExpired(isPresent, tracker, 'm1', 'ann', NOW + after * SECOND);
  // After 119 s one second is left; at exactly 120 s nothing is, so the write has expired. A judge
  // who is present doesn't count as expired even then.
  expect([expired(false, 119), expired(false, 120), expired(true, 120)]).toEqual([false, true, false]);
  expect(tracker.dump(NOW + 120 * SECOND)).toEqual([]);
});

test('a reload keeps what is left, the newer write of a pair, and nothing broken', () => {
  const tracker = createClaimTracker();
  // Noted before the load, so the saved write for the same pair, 40 s older, has to lose.
  tracker.note('held', 'ann', NOW - 10 * SECOND);
  // A time ahead of the clock is cut back to NOW, and one exactly 120 s old is dropped.
  const saved = [
    ['ahead', 'ann', NOW + 3600 * SECOND],
    ['held', 'ann', NOW - 50 * SECOND],
    ['old', 'ann', NOW - 90 * SECOND],
    ['over', 'ann', NOW - 120 * SECOND],
    ['', 'ann', NOW],
    ['no time', 'ann', null],
    null,
  ];
  tracker.load(saved, NOW);
  // Has a length but is no array, so it is ignored and the first load stays as it was.
  tracker.load({ length: 1 }, NOW);
  expect(tracker.dump(NOW)).toEqual([
    ['old', 'ann', NOW - 90 * SECOND],
    ['held', 'ann', NOW - 10 * SECOND],
    ['ahead', 'ann', NOW],
  ]);
});

test('above the cap the pair that wrote longest ago goes', () => {
  const tracker = createClaimTracker(120 * SECOND, 2);
  const held = (now: number) => ['m1', 'm2', 'm3'].filter((id) => tracker.left(id, 'ann', now) > 0);
  tracker.note('m1', 'ann', NOW);
  tracker.note('m2', 'ann', NOW + 1);
  // Writing again moves m1 behind m2, so the third pair pushes out m2 although its two minutes
  // have hardly begun.
  tracker.note('m1', 'ann', NOW + 2);
  tracker.note('m3', 'ann', NOW + 3);
  expect(held(NOW + 3)).toEqual(['m1', 'm3']);
});
