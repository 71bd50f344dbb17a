import type { EventState } from '../../../engine/model/event';
import type { Op } from '../../../engine/ops/op';
import { todayLocalDate } from '../../../shared/dates';

/** The local day on which the event's first standing round was paired; today before that. */
export function eventDateOf(event: EventState, ops: Op[], now: number): string {
  const standing = new Set<unknown>(event.rounds.map((round) => round.id));
  const times = ops
    .filter((op) => op.type === 'PAIR_ROUND' && standing.has(op.payload.roundId))
    .map((op) => op.wallClock);
  const earliest = times.reduce<string | null>((first, at) => (first === null || at < first ? at : first), null);
  const paired = earliest === null ? now : Date.parse(earliest);
  return todayLocalDate(Number.isNaN(paired) ? now : paired);
}
