import type { EventState } from '../model/event';
import { findEntry, findTeam, hasKnockout, isOutOfEvent, isTeamEvent } from '../model/findInEvent';
import { swissStageRounds } from '../pairing/eventShape';
import { isRoundRobin } from '../pairing/groupRoundPairings';
import { roundRobinSchedule } from '../pairing/roundRobinSchedule';
import { roundRobinGroups } from '../standings/roundRobinGroups';
import { teamRoundRobinGroups } from './teamGroups';

/** The round-robin matches an entry, player or team, still has to play: what becomes walkovers when it leaves. */
export function openRoundRobinMatches(event: EventState, entryId: string): number {
  if (!isRoundRobin(event) || hasKnockout(event)) return 0;
  const rounds = swissStageRounds(event);
  const paired = rounds
    .flatMap((round) => round.matches)
    .filter((match) => match.playerAId === entryId || match.playerBId === entryId)
    .filter((match) => !match.isBye && match.status !== 'final').length;

  const groups = isTeamEvent(event) ? teamRoundRobinGroups(event) : (roundRobinGroups(event) ?? []);
  const group = groups.find((ids) => ids.includes(entryId)) ?? [];
  const later = roundRobinSchedule(group)
    .slice(rounds.at(-1)?.roundNumber ?? 0)
    .flat()
    .filter((pair) => pair.includes(entryId))
    .filter(([a, b]) => !isOutOfEvent(event, a === entryId ? b : a)).length;
  return paired + later;
}

/** What an entry lost by leaving, and plays after all when it comes back before the round robin is over. */
export function walkoverLosses(event: EventState, entryId: string): number {
  if (!findEntry(event, entryId)?.walkover) return 0;
  return event.rounds
    .flatMap((round) => round.matches)
    .filter((match) => match.playerAId === entryId || match.playerBId === entryId)
    .filter((match) => match.wo && match.winnerId !== entryId).length;
}

/** A team that withdrew with its results standing, whose open matches nobody has given away yet. */
export function needsWalkover(event: EventState, entryId: string): boolean {
  const withdrawal = findTeam(event, entryId)?.withdrawal;
  if (!withdrawal || withdrawal.annul || findEntry(event, entryId)?.walkover) return false;
  return openRoundRobinMatches(event, entryId) > 0;
}
