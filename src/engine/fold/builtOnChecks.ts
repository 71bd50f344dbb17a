import type { EventState } from '../model/event';
import { latestSwissRoundId, roundOneId } from '../model/findInEvent';
import type { Fold } from './fold';

/*
 * An op says what its maker saw. Each check compares one part of that with the event as it stands, and answers with
 * the reason for refusing the op, or null.
 */

export function stepBackStaleness(fold: Fold, after: string | null | undefined, sb: number | undefined): string | null {
  const count = fold.stepBacks.length;
  if (count === 0) return null;
  if (after !== latestSwissRoundId(fold.event)) return 'built on an out-of-date view after a step-back';
  return sb === count ? null : `built before step-back ${count} (its epoch: ${sb ?? 'none'})`;
}

export function roundOneMismatch(event: EventState, r1: string | null | undefined): string | null {
  if (typeof r1 !== 'string' || event.format) return null;
  const standing = roundOneId(event);
  if (r1 === standing) return null;
  return `built on round 1 ${r1}, which did not stand (this event's round 1: ${standing ?? 'none'})`;
}

/** Two desks may have drawn the knockout differently: who won in the other one has not won here. */
export function drawMismatch(standing: number | undefined, kd: number | undefined): string | null {
  return kd === undefined || kd === standing ? null : 'built on another draw of the knockout';
}

type BuiltOnRounds = { r1?: string | null; after?: string | null };

export function roundOneStaleness(fold: Fold, { r1, after }: BuiltOnRounds): string | null {
  const mismatch = roundOneMismatch(fold.event, r1);
  if (mismatch) return mismatch;
  // Older builds name only the round before.
  const stale = r1 === undefined && !fold.event.format && after && fold.concurrency.gone.has(after);
  return stale ? `built on round ${after}, which gave way with its round 1` : null;
}

export function rankRuleMismatch({ format }: EventState, { rk, cr }: { rk?: string; cr?: string }): string | null {
  if (!format) return null;
  const rules = [
    ['rank rule', format.bdAfterPd === 'decides', rk === 'decides'],
    ['clinch rule', format.clinchRule === 'order', cr === 'order'],
  ] as const;
  for (const [rule, played, seen] of rules) {
    if (played && !seen) return `built without this event's ${rule} — an older console?`;
    if (!played && seen) return `built on a ${rule} this event does not have`;
  }
  return null;
}
