import type { BoardNote, EventState, EventTeam, TeamNote } from '../model/event';

/** Entry, match and team ids come from the log: an id such as "constructor" must find nothing that nobody stored. */
export function findTeam(event: EventState, entryId: string): EventTeam | undefined {
  return event.teams && Object.hasOwn(event.teams, entryId) ? event.teams[entryId] : undefined;
}

export function findTeamNote(event: EventState, matchId: string): TeamNote | undefined {
  return event.teamNotes && Object.hasOwn(event.teamNotes, matchId) ? event.teamNotes[matchId] : undefined;
}

export function boardOf(note: TeamNote | undefined, boardNo: number): BoardNote | undefined {
  return note?.boards?.[String(boardNo)];
}
