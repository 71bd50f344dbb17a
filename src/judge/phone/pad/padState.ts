import { PENALTY_POINTS, type FinishType, type Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import { firstToWinner, isValidFinishPoints } from '../../../engine/ops/matchPoints';

export type FinishPoints = Record<FinishType, number>;

export type PadSide = {
  points: number;
  penalties: number;
  /** What its undo button takes back; null: nothing, or a point whose finish nobody knows. */
  undo: { kind: TapKind; points: number } | null;
  canUndo: boolean;
};

/** What the pad shows: of a 1v1 match, or of one board of a team match. */
export type PadState = {
  sides: Record<Side, PadSide>;
  /** The newest tap that can be taken back. */
  last: { side: Side; kind: TapKind; points: number } | null;
  winner: Side | null;
  canTap: (side: Side, kind: TapKind) => boolean;
};

export const SIDES = ['a', 'b'] as const;
export const otherSide = (side: Side): Side => (side === 'a' ? 'b' : 'a');
export const pointsOf = (kind: TapKind, finishPoints: FinishPoints) =>
  kind === 'penalty' ? PENALTY_POINTS : finishPoints[kind];

/** No side gets further than this: more is a slip of the thumb. */
export const sideCap = (firstTo: number) => Math.max(firstTo + 2, 9);

export function makePad(
  firstTo: number,
  finishPoints: FinishPoints,
  { sides, last }: Pick<PadState, 'sides' | 'last'>,
): PadState {
  return {
    sides,
    last,
    winner: firstToWinner(sides.a.points, sides.b.points, firstTo),
    canTap(side, kind) {
      const points = pointsOf(kind, finishPoints);
      return isValidFinishPoints(points) && sides[side].points + points <= sideCap(firstTo);
    },
  };
}
