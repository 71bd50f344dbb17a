import { PENALTY_POINTS, type FinishType, type Side } from '../../../engine/model/event';
import { firstToWinner, isValidFinishPoints, penaltyCount } from '../../../engine/ops/matchPoints';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { pendingPoints, standingTaps, type MadeTap, type TapKind } from './madeTaps';

export type FinishPoints = Record<FinishType, number>;

export type PadSide = {
  points: number;
  penalties: number;
  /** What its undo button takes back; null: nothing, or a point whose finish nobody knows. */
  undo: { kind: TapKind; points: number } | null;
  canUndo: boolean;
};

/** What the pad of a 1v1 match shows, whichever way the desk is told of it. */
export type SoloPad = {
  sides: Record<Side, PadSide>;
  /** The newest tap that can be taken back. */
  last: { side: Side; kind: TapKind; points: number } | null;
  /** Points that no finish explains. */
  withoutFinish: number;
  winner: Side | null;
  canTap: (side: Side, kind: TapKind) => boolean;
};

export const otherSide = (side: Side): Side => (side === 'a' ? 'b' : 'a');
export const pointsOf = (kind: TapKind, finishPoints: FinishPoints) =>
  kind === 'penalty' ? PENALTY_POINTS : finishPoints[kind];

/** No side gets further than this: more is a slip of the thumb. */
export const sideCap = (firstTo: number) => Math.max(firstTo + 2, 9);

export function makePad(
  firstTo: number,
  finishPoints: FinishPoints,
  { sides, last, withoutFinish }: Pick<SoloPad, 'sides' | 'last' | 'withoutFinish'>,
): SoloPad {
  return {
    sides,
    last,
    withoutFinish,
    winner: firstToWinner(sides.a.points, sides.b.points, firstTo),
    canTap(side, kind) {
      const points = pointsOf(kind, finishPoints);
      return isValidFinishPoints(points) && sides[side].points + points <= sideCap(firstTo);
    },
  };
}

/** The desk's score, and on top of it the taps that are still on their way there. */
export function padOfTaps(match: JudgeMatch, finishPoints: FinishPoints, taps: readonly MadeTap[]): SoloPad {
  const made = taps.filter(({ matchId }) => matchId === match.id);
  const standing = standingTaps(made);
  const sideOf = (side: Side): PadSide => {
    const pending = pendingPoints(made, side);
    const undo = standing.findLast((tap) => tap.side === side) ?? null;
    const session = standing.filter((tap) => tap.side === side && tap.kind === 'penalty').length;
    return {
      points: Math.max(0, (side === 'a' ? match.aScore : match.bScore) + pending.points),
      penalties: penaltyCount({
        hub: side === 'a' ? match.penA : match.penB,
        pending: pending.penalties,
        session,
      }),
      undo,
      canUndo: undo !== null,
    };
  };
  return makePad(match.firstTo, finishPoints, {
    sides: { a: sideOf('a'), b: sideOf('b') },
    last: standing.at(-1) ?? null,
    withoutFinish: match.una ?? 0,
  });
}
