import {
  FINISH_TYPES,
  PENALTY_POINTS,
  type EventState,
  type FinishCounts,
  type Match,
  type ScoringRules,
  type Side,
} from '../../engine/model/event';
import type { TapKind } from '../../engine/ops/liveTaps';
import { matchResult } from '../../engine/standings/matchResult';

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
  /** What was tapped for each side in this correction, oldest first. */
  stackA: TapKind[];
  stackB: TapKind[];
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
    stackA: [],
    stackB: [],
    history: [],
    baseline: board,
  };
}

export const scoreOfSide = (correction: Correction, side: Side) =>
  side === 'a' ? correction.aScore : correction.bScore;
export const stackOfSide = (correction: Correction, side: Side) =>
  side === 'a' ? correction.stackA : correction.stackB;

function withSide(correction: Correction, side: Side, score: number, stack: TapKind[]): Correction {
  const changed = side === 'a' ? { aScore: score, stackA: stack } : { bScore: score, stackB: stack };
  return { ...correction, ...changed, dirty: true };
}

export function addTap(correction: Correction, side: Side, kind: TapKind, scoring: ScoringRules): Correction {
  const score = scoreOfSide(correction, side) + pointsOfTap(kind, scoring);
  const next = withSide(correction, side, score, [...stackOfSide(correction, side), kind]);
  return { ...next, history: [...correction.history, { side, ft: kind }] };
}

/** The side's newest tap of this correction; without one, a single point. */
export function takeBack(correction: Correction, side: Side, scoring: ScoringRules): Correction {
  const stack = stackOfSide(correction, side);
  const newest = stack.at(-1);
  const points = newest ? pointsOfTap(newest, scoring) : 1;
  const next = withSide(correction, side, Math.max(0, scoreOfSide(correction, side) - points), stack.slice(0, -1));
  const index = correction.history.findLastIndex((tap) => tap.side === side);
  return { ...next, history: correction.history.filter((_tap, at) => at !== index) };
}

function countFinishes(kinds: readonly TapKind[]): FinishCounts {
  const count = (kind: TapKind) => kinds.filter((other) => other === kind).length;
  const counts: FinishCounts = {
    spin: count('spin'),
    over: count('over'),
    burst: count('burst'),
    xtreme: count('xtreme'),
  };
  const penalty = count('penalty');
  return penalty > 0 ? { ...counts, penalty } : counts;
}

/** The finishes behind a side's corrected score, or undefined when the taps don't explain it. */
export function finishesOfSide(correction: Correction, side: Side, scoring: ScoringRules): FinishCounts | undefined {
  const score = scoreOfSide(correction, side);
  const stack = stackOfSide(correction, side);
  const tapped = stackPoints(stack, scoring);
  if (tapped === score) return countFinishes(stack);

  const { baseline } = correction;
  const [startScore, startFinishes] = side === 'a' ? [baseline.a, baseline.finA] : [baseline.b, baseline.finB];
  if (!startFinishes || startScore + tapped !== score) return undefined;
  const added = countFinishes(stack);
  const sum = { ...startFinishes };
  for (const type of FINISH_TYPES) sum[type] += added[type];
  const penalty = (startFinishes.penalty ?? 0) + (added.penalty ?? 0);
  const { penalty: _absentWhenZero, ...finishes } = sum;
  return penalty > 0 ? { ...finishes, penalty } : finishes;
}

/** The points of both sides that will reach no statistics. */
export function pointsWithoutFinish(correction: Correction, scoring: ScoringRules): number {
  const ofSide = (side: Side) =>
    finishesOfSide(correction, side, scoring)
      ? 0
      : Math.max(0, scoreOfSide(correction, side) - stackPoints(stackOfSide(correction, side), scoring));
  return ofSide('a') + ofSide('b');
}

const stackPoints = (stack: readonly TapKind[], scoring: ScoringRules) =>
  stack.reduce((points, kind) => points + pointsOfTap(kind, scoring), 0);

/** Differs whenever the score or a finish count does. */
export function boardKey({ a, b, finA, finB }: Board): string {
  return [a, b, finishCountsKey(finA), finishCountsKey(finB)].join('-');
}

function finishCountsKey(counts: FinishCounts | null): string {
  return counts ? [...FINISH_TYPES.map((type) => counts[type]), counts.penalty ?? 0].join('.') : '-';
}
