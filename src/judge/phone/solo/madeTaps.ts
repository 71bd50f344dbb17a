import { FINISH_TYPES, type FinishType, type Side } from '../../../engine/model/event';
import type { Pending } from '../link/outbox';

export type TapKind = FinishType | 'penalty';

/** A tap of this phone, or the undo of one. Points of an undo are those it takes away. */
export type MadeTap = {
  id: string;
  matchId: string;
  side: Side;
  kind: TapKind;
  points: number;
  undoOf?: string;
  /** The desk's list has it in its score. */
  isListed?: true;
};

/** A list that crossed a tap on its way is older than the answer to it. */
const CROSSED_MS = 1500;
const MAX_KEPT = 300;

/** Once a list holds a tap, or was made after it was answered, the desk's score speaks for it. */
export function tapsAfterList(
  taps: readonly MadeTap[],
  recentTaps: (matchId: string) => readonly string[] | undefined,
  /** For how long the desk's answer is there; 0 without one. */
  ackedFor: (id: string) => number,
): readonly MadeTap[] {
  if (taps.every(({ isListed }) => isListed)) return taps;
  const next = taps.map((tap): MadeTap => {
    if (tap.isListed) return tap;
    return ackedFor(tap.id) > CROSSED_MS || recentTaps(tap.matchId)?.includes(tap.id)
      ? { ...tap, isListed: true }
      : tap;
  });
  const spare = Math.max(0, next.length - MAX_KEPT);
  return next.filter((tap, place) => place >= spare || !tap.isListed);
}

/** A refused tap never was; the undo of one neither. */
export const withoutTap = (taps: readonly MadeTap[], id: string) =>
  taps.filter((tap) => tap.id !== id && tap.undoOf !== id);

/** What an earlier page of this phone left unanswered. */
export function tapsLeft(writes: readonly (Pending & { id: string })[]): MadeTap[] {
  return writes.flatMap(({ id, list, write }): MadeTap[] => {
    if (list !== 'tap') return [];
    const { matchId, undoOf, was, ...tap } = write;
    const { side, pts, finish, penalty } = (was ?? tap) as Record<string, unknown>;
    const kind = penalty ? 'penalty' : FINISH_TYPES.find((type) => type === finish);
    if (typeof matchId !== 'string' || (side !== 'a' && side !== 'b') || typeof pts !== 'number' || !kind) return [];
    return [{ id, matchId, side, kind, points: pts, ...(typeof undoOf === 'string' && { undoOf }) }];
  });
}

/** What the desk's score doesn't show yet. */
export function pendingPoints(taps: readonly MadeTap[], side: Side): { points: number; penalties: number } {
  let [points, penalties] = [0, 0];
  for (const tap of taps) {
    if (tap.side !== side || tap.isListed) continue;
    const sign = tap.undoOf ? -1 : 1;
    points += sign * tap.points;
    if (tap.kind === 'penalty') penalties += sign;
  }
  return { points, penalties };
}

/** The taps that can be taken back, oldest first. */
export function standingTaps(taps: readonly MadeTap[]): MadeTap[] {
  const undone = new Set(taps.map((tap) => tap.undoOf));
  return taps.filter((tap) => !tap.undoOf && !undone.has(tap.id));
}
