/*
 * Runs taps and take-backs through a correction and checks the score, the finishes behind it, the
 * points without a finish and the dirty flag. Each table row is one sequence on side a.
 */
import { expect, test } from 'vitest';
import type { FinishCounts, ScoringRules } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import { DEFAULT_SCORING } from '../../../engine/standings/scoring';
import { addTap, finishesOfSide, pointsWithoutFinish, startCorrection, takeBack } from './scoreCorrection';

const finishes = (counts: Partial<FinishCounts>) => ({ spin: 0, over: 0, burst: 0, xtreme: 0, ...counts });

type Case = {
  from: number;
  /**
   * Left out, the board's finishes are null, which differs from known finishes that are all 0.
   */
  known?: Partial<FinishCounts>;
  steps: (TapKind | 'back')[];
  score: number;
  /**
   * Undefined where the taps and the board's finishes don't add up to the score.
   */
  counts: Partial<FinishCounts> | undefined;
  lost?: number;
  dirty?: boolean;
  because: string;
};

// In the third row, two take-backs without a tap remove one point each, so 3 becomes 1. No taps
// make 0 points, and 3 + 0 isn't 1 either: the finishes are undefined and 1 point is lost.
test.each<Case>([
  {
    from: 0,
    steps: ['xtreme', 'spin'],
    score: 4,
    counts: { spin: 1, xtreme: 1 },
    because: 'all of it was tapped here',
  },
  { from: 2, known: { over: 1 }, steps: ['spin'], score: 3, counts: { over: 1, spin: 1 }, because: 'it adds up' },
  { from: 3, known: { xtreme: 1 }, steps: ['back', 'back'], score: 1, counts: undefined, lost: 1, because: 'which?' },
  {
    from: 2,
    known: { over: 1 },
    steps: ['burst', 'back'],
    score: 2,
    counts: { over: 1 },
    dirty: false,
    because: 'taken back again',
  },
  { from: 4, steps: ['penalty'], score: 5, counts: undefined, lost: 4, because: 'the board had no finishes' },
  { from: 1, known: { penalty: 1 }, steps: ['penalty'], score: 2, counts: { penalty: 2 }, because: 'penalties add up' },
  { from: 1, known: { spin: 1 }, steps: ['back', 'back'], score: 0, counts: {}, because: 'never below 0' },
])('$from, then $steps, is $score: $because', ({ from, known, steps, score, counts, lost = 0, dirty = true }) => {
  // Side b stays at 0 without taps, which counts as explained, so `lost` comes from side a alone.
  const board = { a: from, b: 0, finA: known ? finishes(known) : null, finB: null };
  const scoring: ScoringRules = DEFAULT_SCORING;
  let correction = startCorrection('m1', board, true);
  for (const step of steps) {
    correction = step === 'back' ? takeBack(correction, 'a', scoring) : addTap(correction, 'a', step, scoring);
  }
  expect(correction.aScore).toBe(score);
  expect(finishesOfSide(correction, 'a', scoring)).toEqual(counts && finishes(counts));
  expect(pointsWithoutFinish(correction, scoring)).toBe(lost);
  // Only what differs from the board has to be saved.
  expect(correction.dirty).toBe(dirty);
});
