import { FINISH_TYPES, type Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import type { JudgeWrite, Pending } from '../link/outbox';
import type { TapWrite } from '../link/startJudgeLink';

type Made = {
  id: string;
  matchId: string;
  side: Side;
  points: number;
  undoOf?: string;
  /** The desk's list has it in its score. */
  isListed?: true;
};
/** A tap of this phone, or the undo of one. Points of an undo are those it takes away. */
export type MadeTap = Made & { kind: TapKind };
/** In a team match a tap gives a whole board. */
export type MadeBoard = Made & { board: number };
export type Taps = readonly (MadeTap | MadeBoard)[];

export const tapsOf = (taps: Taps, matchId: string) =>
  taps.filter((tap): tap is MadeTap => tap.matchId === matchId && 'kind' in tap);
export const boardsOf = (taps: Taps, matchId: string) =>
  taps.filter((tap): tap is MadeBoard => tap.matchId === matchId && 'board' in tap);

const MAX_KEPT = 300;

/** Once a list holds a tap, or was made after it was answered, the desk's score speaks for it. */
export function tapsAfterList(
  taps: Taps,
  recentTaps: (matchId: string) => readonly string[] | undefined,
  /** The desk had answered the tap before it made the list. */
  isKnown: (id: string) => boolean,
): Taps {
  if (taps.every(({ isListed }) => isListed)) return taps;
  const next = taps.map((tap) => {
    if (tap.isListed) return tap;
    return isKnown(tap.id) || recentTaps(tap.matchId)?.includes(tap.id) ? { ...tap, isListed: true as const } : tap;
  });
  const spare = Math.max(0, next.length - MAX_KEPT);
  return next.filter((tap, place) => place >= spare || !tap.isListed);
}

/** A refused tap never was; the undo of one neither. */
export const withoutTap = (taps: Taps, id: string) => taps.filter((tap) => tap.id !== id && tap.undoOf !== id);

/** What the undo of a tap keeps of it, in the form in which the tap itself was sent. */
export function asSent(tap: MadeTap | MadeBoard): Omit<TapWrite, 'matchId'> {
  const { side, points: pts } = tap;
  if ('board' in tap) return { side, pts, bn: tap.board };
  return tap.kind === 'penalty' ? { side, pts, penalty: true } : { side, pts, finish: tap.kind };
}

/** What an earlier page of this phone left unanswered. */
export function tapsLeft(writes: readonly (Pending & { id: string })[]): Taps {
  return writes.flatMap(({ id, list, write }): Taps => {
    if (list !== 'tap') return [];
    const { matchId, undoOf, was, ...tap } = write;
    const { side, pts, finish, penalty, bn } = (was ?? tap) as JudgeWrite;
    if (typeof matchId !== 'string' || (side !== 'a' && side !== 'b') || typeof pts !== 'number') return [];
    const made = { id, matchId, side, points: pts, ...(typeof undoOf === 'string' && { undoOf }) } satisfies Made;
    if (typeof bn === 'number') return [{ ...made, board: bn }];
    const kind = penalty ? 'penalty' : FINISH_TYPES.find((type) => type === finish);
    return kind ? [{ ...made, kind }] : [];
  });
}

export const pendingCount = (taps: Taps) => taps.filter(({ isListed }) => !isListed).length;

/** What the desk's score doesn't show yet. */
export function pendingPoints(taps: Taps, side: Side): { points: number; penalties: number } {
  let [points, penalties] = [0, 0];
  // An undo that came to the desk before its tap: there the tap never counts.
  const neverCounts = new Set(taps.flatMap(({ isListed, undoOf }) => (isListed && undoOf ? undoOf : [])));
  for (const tap of taps) {
    if (tap.side !== side || tap.isListed || neverCounts.has(tap.id)) continue;
    const sign = tap.undoOf ? -1 : 1;
    points += sign * tap.points;
    if ('kind' in tap && tap.kind === 'penalty') penalties += sign;
  }
  return { points, penalties };
}

/** The taps that can be taken back, oldest first. */
export function standingTaps(taps: readonly MadeTap[]): MadeTap[] {
  const undone = new Set(taps.map((tap) => tap.undoOf));
  return taps.filter((tap) => !tap.undoOf && !undone.has(tap.id));
}
