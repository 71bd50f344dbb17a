/*
 * Splits a score into typed finish points, penalty points and an untyped rest, and finds how much
 * of each finish type that rest could hide. The three parts add up to `pts`; finishes that
 * overshoot the score are dropped by a second call without them.
 */
import { FINISH_TYPES, noFinishes, PENALTY_POINTS, type FinishCounts } from '../model/event';
import type { FinishNumbers } from './statsModel';

export type PointSplit = {
  pts: number;
  typed: number;
  penalty: number;
  untyped: number;
  fin: FinishNumbers;
  finPts: FinishNumbers;
  cap: FinishNumbers;
};

export function sumFinishes(counts: FinishNumbers): number {
  return FINISH_TYPES.reduce((sum, type) => sum + counts[type], 0);
}

/** How much of one side's score its finishes and penalties explain. */
export function splitBattlePoints(
  pts: number,
  finishes: Partial<FinishCounts> | null | undefined,
  finishPoints: Readonly<FinishNumbers>,
): PointSplit {
  const fin = noFinishes();
  const finPts = noFinishes();
  for (const type of FINISH_TYPES) {
    fin[type] = wholeCount(finishes?.[type]);
    finPts[type] = fin[type] * finishPoints[type];
  }
  const typed = sumFinishes(finPts);
  const penalty = wholeCount(finishes?.penalty) * PENALTY_POINTS;
  // Finishes worth more than the score were counted for another score: they explain nothing.
  if (finishes && typed + penalty > pts) return splitBattlePoints(pts, null, finishPoints);

  const untyped = pts - typed - penalty;
  const cap = noFinishes();
  for (const type of FINISH_TYPES) {
    const worth = finishPoints[type];
    // Only whole finishes fit: 5 untyped points at 3 each give a cap of 3. A finish worth 0 keeps
    // a cap of 0, which avoids dividing by zero.
    if (worth > 0) cap[type] = worth * Math.floor(untyped / worth);
  }
  return { pts, typed, penalty, untyped, fin, finPts, cap };
}

/**
 * Missing and negative counts become 0, and fractions are cut off: 2.7 gives 2.
 */
function wholeCount(count = 0): number {
  return Math.max(0, Math.trunc(count));
}
