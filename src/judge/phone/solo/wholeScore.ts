/*
 * Keeps a match score on the phone as totals plus the finishes behind them, for sending as a
 * whole. Taps and undos return new states that wait for the desk's echo, and afterList settles
 * them against each arriving score. The finish counts and the pad are derived from that state.
 */
import { noFinishes, type FinishCounts, type FinishType, type Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { makePad, type FinishPoints } from '../pad/padState';
import type { SoloPad } from './soloPad';

/** The score that a phone keeps itself, for desks that know no single taps. */
export type WholeScoreState = {
  a: number;
  b: number;
  taps: { side: Side; kind: FinishType }[];
  /** Only then do the finishes explain every point. */
  startedAtZero: boolean;
  /** The desk has not shown yet what this phone sent. */
  awaitsEcho: boolean;
};

type Listed = Pick<JudgeMatch, 'aScore' | 'bScore'>;

export const startWholeScore = ({ aScore, bScore }: Listed): WholeScoreState => ({
  a: aScore,
  b: bScore,
  taps: [],
  startedAtZero: aScore + bScore === 0,
  awaitsEcho: false,
});

/**
 * An equal score ends the waiting and keeps the taps. A different one is ignored while waiting,
 * else it wins and the taps are dropped, as they no longer add up to it.
 */
export function afterList(score: WholeScoreState, { aScore, bScore }: Listed): WholeScoreState {
  if (score.a === aScore && score.b === bScore) return score.awaitsEcho ? { ...score, awaitsEcho: false } : score;
  if (score.awaitsEcho) return score;
  const startedAtZero = score.startedAtZero && aScore + bScore === 0;
  return { a: aScore, b: bScore, taps: [], startedAtZero, awaitsEcho: false };
}

export function withFinish(score: WholeScoreState, side: Side, kind: FinishType, points: number): WholeScoreState {
  return { ...score, [side]: score[side] + points, taps: [...score.taps, { side, kind }], awaitsEcho: true };
}

/**
 * Takes back this side's newest finish, even if the other side tapped later. With none known, at
 * is -1: one point goes and the filter removes nothing.
 */
export function withoutLast(score: WholeScoreState, side: Side, finishPoints: FinishPoints): WholeScoreState {
  const at = score.taps.findLastIndex((tap) => tap.side === side);
  const points = at < 0 ? 1 : finishPoints[score.taps[at]!.kind];
  return {
    ...score,
    [side]: Math.max(0, score[side] - points),
    taps: score.taps.filter((_, place) => place !== at),
    awaitsEcho: true,
  };
}

/**
 * An empty object adds no fields when spread into the message. The two counts must be separate
 * objects, as the loop changes them in place.
 */
export function finishesOf({ taps, startedAtZero }: WholeScoreState): { finA?: FinishCounts; finB?: FinishCounts } {
  if (!startedAtZero) return {};
  const [finA, finB] = [noFinishes(), noFinishes()];
  for (const { side, kind } of taps) (side === 'a' ? finA : finB)[kind]++;
  return { finA, finB };
}

export function padOfWholeScore(match: JudgeMatch, finishPoints: FinishPoints, score: WholeScoreState): SoloPad {
  const withPoints = (tap: { side: Side; kind: TapKind } | undefined) =>
    tap ? { ...tap, points: finishPoints[tap.kind as FinishType] } : null;
  const sideOf = (side: Side) => ({
    points: score[side],
    penalties: 0,
    undo: withPoints(score.taps.findLast((tap) => tap.side === side)),
    canUndo: score[side] > 0,
  });
  const sides = { a: sideOf('a'), b: sideOf('b') };
  return {
    ...makePad(match.firstTo, finishPoints, { sides, last: withPoints(score.taps.at(-1)) }),
    withoutFinish: score.startedAtZero ? 0 : score.a + score.b,
  };
}
