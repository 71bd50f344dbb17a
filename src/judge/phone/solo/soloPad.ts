import type { Side } from '../../../engine/model/event';
import { penaltyCount } from '../../../engine/ops/matchPoints';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { pendingPoints, standingTaps, tapsOf, type Taps } from '../pad/madeTaps';
import { makePad, type FinishPoints, type PadSide, type PadState } from '../pad/padState';

/** What the pad of a 1v1 match shows, whichever way the desk is told of it. */
export type SoloPad = PadState & {
  /** Points that no finish explains. */
  withoutFinish: number;
};

/** The desk's score, and on top of it the taps that are still on their way there. */
export function padOfTaps(match: JudgeMatch, finishPoints: FinishPoints, taps: Taps): SoloPad {
  const made = tapsOf(taps, match.id);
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
  const sides = { a: sideOf('a'), b: sideOf('b') };
  return {
    ...makePad(match.firstTo, finishPoints, { sides, last: standing.at(-1) ?? null }),
    withoutFinish: match.una ?? 0,
  };
}
