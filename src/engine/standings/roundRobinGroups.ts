import type { EventState } from '../model/event';

/** A 1v1 event whose first phase is a round robin. */
export function isRoundRobinGroups(event: EventState): boolean {
  return event.phases?.first === 'rr' && event.format?.mode !== 'team';
}

/** The groups being played, or null before round 1 and in other events. */
export function roundRobinGroups(event: EventState): string[][] | null {
  if (!isRoundRobinGroups(event)) return null;
  const stored = event.rounds.find((round) => round.stage === 'swiss' && round.roundNumber === 1)?.groups;
  if (!stored) return null;
  const unplaced = new Set(event.players.map((player) => player.id));
  return stored.map((group) => group.filter((id) => unplaced.delete(id)));
}
