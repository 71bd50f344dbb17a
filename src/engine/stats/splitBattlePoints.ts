import { FINISH_TYPES, PENALTY_POINTS, type FinishCounts, type Match, type Side } from '../model/event';
import { wonGamePoints } from '../standings/matchResult';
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

export function noFinishes(): FinishNumbers {
  return { spin: 0, over: 0, burst: 0, xtreme: 0 };
}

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
    if (worth > 0) cap[type] = worth * Math.floor(untyped / worth);
  }
  return { pts, typed, penalty, untyped, fin, finPts, cap };
}

function wholeCount(count = 0): number {
  return Math.max(0, Math.trunc(count));
}

/** The finishes of one side of a 1v1 match; null when nothing explains its score. */
export function matchFinishCounts(match: Match, side: Side, entryId: string): FinishCounts | null {
  const stored = side === 'a' ? match.finishesA : match.finishesB;
  if (stored) return stored;
  if (match.games.length === 0) return null;
  const points = side === 'a' ? match.pointsA : match.pointsB;
  // A score corrected by hand is no longer explained by the games under it.
  if (points != null && points !== wonGamePoints(match.games, entryId)) return null;
  const counts = noFinishes();
  for (const game of match.games) if (game.winnerId === entryId) counts[game.finishType]++;
  return counts;
}
