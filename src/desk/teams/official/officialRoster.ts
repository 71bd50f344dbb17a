/*
 * Translates between the event's entries and the server's teams. officialRosterOf is the base:
 * officialTeamItem builds the data for a new official team from it, and rosterMatch compares it
 * with a team on the server. canMakeOfficial and neverPlayed decide which entries are offered for
 * that at all, and warningText puts the server's warnings into words. The functions read the event
 * and return new values without changing it.
 */
import type { CreatedTeam, ServerTeam, TeamWarning } from '../../../backend/teams/topTeams';
import { GHOST_ID, type EventState } from '../../../engine/model/event';
import { findEntry, findTeam, isOutOfEvent } from '../../../engine/model/findInEvent';
import { canonHandle } from '../../../shared/canonHandle';
import { cutText } from '../../../shared/cutText';
import { isTeamName } from '../../../shared/teamNames';
import { withBlanks, type NewOfficialTeam, type OfficialMember } from '../../store/publish/officialTeams';

/**
 * Applied after sorting, so the end of the order falls off first: with a captain, 5 players and a
 * reserve, the reserve is the seventh and is cut.
 */
const MAX_SEATS = 6;
const ROLE_ORDER = { captain: 0, player: 1, reserve: 2 };

/**
 * An unknown entry gives an empty name instead of an error.
 */
export const entryName = (event: EventState, entryId: string) => findEntry(event, entryId)?.displayName ?? '';

/** The entries that are teams. */
export const teamEntryIds = (event: EventState) =>
  event.players.map(({ id }) => id).filter((id) => id !== GHOST_ID && findTeam(event, id));

/** Captain first, reserve last, as the ranking keeps them. */
export function officialRosterOf(event: EventState, entryId: string): OfficialMember[] {
  const team = findTeam(event, entryId);
  return (team?.members ?? [])
    .filter(({ name }) => name.trim())
    .map(({ mid, name, handle }): OfficialMember => {
      const account = handle?.trim().replace(/^@+/, '').slice(0, 40);
      // Captain is tested first, so someone named as both captain and reserve is sent as captain.
      const role = mid === team?.captainMid ? 'captain' : mid === team?.reserveMid ? 'reserve' : 'player';
      return { name: cutText(name.trim(), 40), ...(account && { handle: account }), role };
    })
    .sort((a, b) => ROLE_ORDER[a.role] - ROLE_ORDER[b.role])
    .slice(0, MAX_SEATS);
}

/**
 * A given name takes the place of the entry's own and is passed on as it is; the entry's name is
 * trimmed.
 */
export function officialTeamItem(event: EventState, entryId: string, name?: string): NewOfficialTeam {
  const logoUrl = findTeam(event, entryId)?.logoUrl;
  return {
    entryId,
    name: name ?? entryName(event, entryId).trim(),
    ...(logoUrl && { logoUrl }),
    members: officialRosterOf(event, entryId),
  };
}

/** One press makes it official: its name is free, as far as we know, and has letters. */
export function canMakeOfficial(event: EventState, entryId: string, created: Readonly<Record<string, CreatedTeam>>) {
  // The prefix covers both “name_taken” and “name_taken_in_event”. Other failures do not block, so
  // such a team can be tried again, and an entry that was not tried yet passes this part.
  return !created[entryId]?.status.startsWith('name_taken') && isTeamName(entryName(event, entryId));
}

/** Left before it played anything. */
export function neverPlayed(event: EventState, entryId: string): boolean {
  // Being paired is enough: a match counts as played here whether or not it has a result.
  const plays = event.rounds.some(({ matches }) =>
    matches.some(({ playerAId, playerBId }) => playerAId === entryId || playerBId === entryId),
  );
  return isOutOfEvent(event, entryId) && !plays;
}

/** How many of an entry's players a server team knows. */
export function rosterMatch(event: EventState, entryId: string, team: ServerTeam): { match: number; of: number } {
  // Counts over the event's roster, not the server's: if 3 of 4 players here are known to a team
  // of 6, the result is 3 of 4.
  const roster = officialRosterOf(event, entryId);
  // When both sides have a handle it alone decides, so two people of the same name are kept apart.
  // If either lacks one, the name here may equal the known name or display name.
  const same = (member: OfficialMember, known: ServerTeam['members'][number]) =>
    member.handle && known.handle
      ? canonHandle(member.handle) === canonHandle(known.handle)
      : [known.name, known.displayName].some((name) => name && canonHandle(name) === canonHandle(member.name));
  return {
    match: roster.filter((member) => team.members.some((known) => same(member, known))).length,
    of: roster.length,
  };
}

/**
 * Null means that there is no wording for the code, and warningTexts leaves such a warning out.
 */
export function warningText({ code, name, handle, team, event, status }: TeamWarning): string | null {
  switch (code) {
    case 'handle_not_found':
      return `@${handle} not found — ${name} saved by name only`;
    case 'on_other_team':
      return `${name} is on ${team} — saved by name only`;
    case 'moved':
      return `${name} moved here from ${team}`;
    case 'symbols_removed':
      return `symbols removed: saved as “${name}”`;
    case 'logo_dropped':
      return 'logo left out (only logos uploaded to Korvanta are kept) — add it from the team card';
    case 'home_org_denied':
      return 'community label left out (only that community’s staff can set it)';
    case 'invited':
      // The same code covers an invitation that did not go out; the status tells the two apart,
      // and any other status is quoted as the reason.
      return status === 'invited'
        ? `${name} (@${handle}) was invited — they join when they accept`
        : `${name} (@${handle}) not added (${withBlanks(status ?? '')})`;
    case 'captain_after_accept':
      return `${name} becomes a player when they accept — pick a ★ captain from the team's page`;
    case 'two_teams':
      return `${name} already plays for ${team} at ${event} — saved by name only`;
    default:
      return null;
  }
}

/**
 * The empty array in place of null makes flatMap drop the entry, so the list holds texts only and
 * can be joined directly.
 */
export const warningTexts = (warnings: readonly TeamWarning[]) => warnings.flatMap((one) => warningText(one) ?? []);
