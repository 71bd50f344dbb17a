import type { EventState } from '../model/event';
import { areResultsAnnulled, findEntry, isOutOfEvent, isTeamEvent } from '../model/findInEvent';
import { isRoundRobinGroups } from '../standings/roundRobinGroups';
import { roundRobinSchedule } from './roundRobinSchedule';

export type GroupPairing = { playerAId: string; playerBId: string; g: number; walkover?: true };
export type Disposition = 'play' | 'skip' | 'walkover' | 'forfeit';

/** Round n of every group of a 1v1 event. Entries that left stay in the schedule, so later rounds do not shift. */
export function groupRoundPairings(
  event: EventState,
  groups: readonly (readonly string[])[],
  n: number,
): { pairings: GroupPairing[]; resting: string[] } {
  const pairings: GroupPairing[] = [];
  const resting: string[] = [];
  groups.forEach((group, g) => {
    const playing = new Set<string>();
    for (const [playerAId, playerBId] of roundRobinSchedule(group)[n - 1] ?? []) {
      const disposition = roundRobinDisposition(event, playerAId, playerBId);
      if (disposition === 'skip') continue;
      pairings.push({ playerAId, playerBId, g, ...(disposition === 'walkover' && { walkover: true }) });
      playing.add(playerAId).add(playerBId);
    }
    resting.push(...group.filter((id) => !playing.has(id) && findEntry(event, id)?.droppedRound == null));
  });
  return { pairings, resting };
}

/** What becomes of a scheduled pair when entries have left. */
export function roundRobinDisposition(event: EventState, aId: string, bId: string): Disposition {
  const [aOut, bOut] = [isOutOfEvent(event, aId), isOutOfEvent(event, bId)];
  if (!aOut && !bOut) return 'play';
  if (aOut && bOut) return 'skip';
  const outId = aOut ? aId : bId;
  if (areResultsAnnulled(event, outId)) return 'skip';
  if (findEntry(event, outId)?.walkover) return 'walkover';
  return isTeamEvent(event) ? 'forfeit' : 'skip';
}

/** 1v1 or teams; only here do walkovers apply. */
export function isRoundRobin(event: EventState): boolean {
  if (!isTeamEvent(event)) return isRoundRobinGroups(event);
  return !event.format.koOnly && event.phases?.first !== 'swiss';
}
