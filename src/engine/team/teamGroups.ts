import { GHOST_ID, type EventState, type TeamEvent } from '../model/event';
import { findTeam, firstSwissRound, groupsOfEntries, isOutOfEvent } from '../model/findInEvent';
import { DEFAULT_KNOCKOUT_SIZE } from './teamFormatPreset';

export function isTeamSwiss(event: EventState): boolean {
  return event.phases?.first === 'swiss';
}

/** Who stands in the table. Entries without a team record count only while there are no teams at all. */
export function teamTableIds(event: EventState): string[] {
  const ids = event.players.map((player) => player.id).filter((id) => id !== GHOST_ID);
  const teams = ids.filter((id) => findTeam(event, id));
  return teams.length > 0 ? teams : ids;
}

export function activeTeamIds(event: EventState): string[] {
  return teamTableIds(event).filter((id) => !isOutOfEvent(event, id));
}

/** The groups of the table: those drawn, else everybody in one. */
export function teamGroups(event: TeamEvent): string[][] {
  const stored = isTeamSwiss(event) ? undefined : storedGroups(event);
  if (!stored?.length) {
    const everybody = teamTableIds(event);
    return everybody.length > 0 ? [everybody] : [];
  }
  return groupsOfEntries(event, stored);
}

/** The groups to pair from, withdrawn teams included; none before the draw and in a team Swiss. */
export function teamRoundRobinGroups(event: TeamEvent): string[][] {
  return !isTeamSwiss(event) && storedGroups(event)?.length ? teamGroups(event) : [];
}

/** Round 1 carries the draw that was played; the format only what is planned. */
function storedGroups(event: TeamEvent): string[][] | undefined {
  return firstSwissRound(event)?.groups ?? event.format.groups;
}

export function qualifiersPerGroup(event: TeamEvent): number {
  return isTeamSwiss(event) ? (event.format.koSize ?? DEFAULT_KNOCKOUT_SIZE) : event.format.advance;
}

/** Team id to the index of its group. */
export function groupIndexOf(groups: readonly (readonly string[])[]): Map<string, number> {
  return new Map(groups.flatMap((ids, group) => ids.map((id) => [id, group] as const)));
}
