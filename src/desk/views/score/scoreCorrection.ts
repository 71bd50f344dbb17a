import {
  FINISH_TYPES,
  noFinishes,
  PENALTY_POINTS,
  type EventState,
  type FinishCounts,
  type Match,
  type ScoringRules,
  type Side,
} from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import { matchResult } from '../../../engine/standings/matchResult';

/** The score and the finishes of a match as everybody sees them. */
export type Board = { a: number; b: number; finA: FinishCounts | null; finB: FinishCounts | null };

/** A score that is typed over at the desk and replaces the board's when it is saved. */
export type Correction = {
  matchId: string;
  /** A live match was switched to correcting; a final one always is. */
  correcting: boolean;
  /** Changed since it began. Until then it shows the board. */
  dirty: boolean;
  aScore: number;
  bScore: number;
  /** What was tapped in this correction, oldest first. */
  history: { side: Side; ft: TapKind }[];
  /** The board as it was when the correction began. */
  baseline: Board;
};

export const pointsOfTap = (kind: TapKind, { finishPoints }: ScoringRules) =>
  kind === 'penalty' ? PENALTY_POINTS : finishPoints[kind];

export function boardOf(match: Match, event: EventState): Board {
  const { aGamePoints: a, bGamePoints: b } = matchResult(match, event.config.scoring);
  return { a, b, finA: match.finishesA ?? null, finB: match.finishesB ?? null };
}

export function startCorrection(matchId: string, board: Board, correcting: boolean): Correction {
  return {
    matchId,
    correcting,
    dirty: false,
    aScore: board.a,
    bScore: board.b,
    history: [],
    baseline: board,
  };
}

export const scoreOfSide = (correction: Correction, side: Side) =>
  side === 'a' ? correction.aScore : correction.bScore;
export const tapsOfSide = ({ history }: Correction, side: Side) =>
  history.filter((tap) => tap.side === side).map((tap) => tap.ft);

function withScore(correction: Correction, side: Side, score: number, history: Correction['history']): Correction {
  const next = { ...correction, ...(side === 'a' ? { aScore: score } : { bScore: score }), history };
  const { a, b } = correction.baseline;
  // A tap that was taken back again leaves nothing to save.
  return { ...next, dirty: history.length > 0 || next.aScore !== a || next.bScore !== b };
}

export function addTap(correction: Correction, side: Side, kind: TapKind, scoring: ScoringRules): Correction {
  const score = scoreOfSide(correction, side) + pointsOfTap(kind, scoring);
  return withScore(correction, side, score, [...correction.history, { side, ft: kind }]);
}

/** The side's newest tap of this correction; without one, a single point. */
export function takeBack(correction: Correction, side: Side, scoring: ScoringRules): Correction {
  const newest = correction.history.findLast((tap) => tap.side === side);
  const score = scoreOfSide(correction, side) - (newest ? pointsOfTap(newest.ft, scoring) : 1);
  const history = correction.history.filter((tap) => tap !== newest);
  return withScore(correction, side, Math.max(0, score), history);
}

function addFinishes(before: FinishCounts, taps: readonly TapKind[]): FinishCounts {
  const counts = { ...before };
  for (const kind of taps) counts[kind] = (counts[kind] ?? 0) + 1;
  return counts;
}

/** The finishes behind a side's corrected score, or undefined when the taps don't explain it. */
export function finishesOfSide(correction: Correction, side: Side, scoring: ScoringRules): FinishCounts | undefined {
  const score = scoreOfSide(correction, side);
  const taps = tapsOfSide(correction, side);
  const tapped = pointsOfTaps(taps, scoring);
  if (tapped === score) return addFinishes(noFinishes(), taps);

  const { baseline } = correction;
  const [startScore, startFinishes] = side === 'a' ? [baseline.a, baseline.finA] : [baseline.b, baseline.finB];
  return startFinishes && startScore + tapped === score ? addFinishes(startFinishes, taps) : undefined;
}

/** The points of both sides that will reach no statistics. */
export function pointsWithoutFinish(correction: Correction, scoring: ScoringRules): number {
  const ofSide = (side: Side) =>
    finishesOfSide(correction, side, scoring)
      ? 0
      : Math.max(0, scoreOfSide(correction, side) - pointsOfTaps(tapsOfSide(correction, side), scoring));
  return ofSide('a') + ofSide('b');
}

const pointsOfTaps = (taps: readonly TapKind[], scoring: ScoringRules) =>
  taps.reduce((points, kind) => points + pointsOfTap(kind, scoring), 0);

/** Differs whenever the score or a finish count does. */
export function boardKey({ a, b, finA, finB }: Board): string {
  return [a, b, finishCountsKey(finA), finishCountsKey(finB)].join('-');
}

function finishCountsKey(counts: FinishCounts | null): string {
  return counts ? [...FINISH_TYPES.map((type) => counts[type]), counts.penalty ?? 0].join('.') : '-';
}
