import type { EventState } from '../model/event';
import { firstSwissRound, groupsOfEntries, isTeamEvent } from '../model/findInEvent';

/** A 1v1 event whose first phase is a round robin. */
export function isRoundRobinGroups(event: EventState): boolean {
  return event.phases?.first === 'rr' && !isTeamEvent(event);
}

/** The groups being played, or null before round 1 and in other events. */
export function roundRobinGroups(event: EventState): string[][] | null {
  if (!isRoundRobinGroups(event)) return null;
  const stored = firstSwissRound(event)?.groups;
  return stored ? groupsOfEntries(event, stored) : null;
}
