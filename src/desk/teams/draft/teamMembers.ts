import type { LineupEntry } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { findTeam, isOutOfEvent } from '../../../engine/model/findInEvent';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { canonHandle } from '../../../shared/canonHandle';
import { cutText } from '../../../shared/cutText';
import { MAX_NAME_LENGTH, type TeamDraftMember } from './teamDraft';

/** "T7 Storm", as every text of the desk names a team. */
export function teamLabel(event: EventState, entryId: string): string {
  const name = event.players.find(({ id }) => id === entryId)?.displayName ?? '';
  return `T${registrationNumbers(event.players).get(entryId) ?? '?'} ${name}`.trim();
}

/** The names of the teams that are still in, in small letters: two of one name could not be told apart. */
export const teamNamesIn = (event: EventState, exceptEntryId?: string): ReadonlySet<string> =>
  new Set(
    event.players
      .filter(({ id }) => id !== exceptEntryId && findTeam(event, id) && !isOutOfEvent(event, id))
      .map(({ displayName }) => displayName.trim().toLowerCase()),
  );

export type SeatedMember = { team: string; name: string; handle: string | null };
type Person = Pick<SeatedMember, 'name' | 'handle'>;

const clipName = (name: string) => cutText(name.trim(), MAX_NAME_LENGTH);

/** Everybody who plays for a team that is still in, except one team's. */
export function otherTeamsMembers(event: EventState, exceptEntryId?: string): SeatedMember[] {
  return event.players
    .filter(({ id }) => id !== exceptEntryId && !isOutOfEvent(event, id))
    .flatMap(({ id }) =>
      (findTeam(event, id)?.members ?? []).map(({ name, handle }) => ({
        team: id,
        name: name.trim(),
        handle: canonHandle(handle ?? '') || null,
      })),
    );
}

/** An account tells people apart; without one on both sides, the name does. */
export function isSameMember(one: Person, other: Person): boolean {
  if (one.handle && other.handle) return one.handle === other.handle;
  const name = one.name.trim().toLowerCase();
  return name !== '' && name === other.name.trim().toLowerCase();
}

/** Where each account plays, by handle. */
export function teamListHandles(event: EventState): Map<string, { entry: string; label: string }> {
  const index = new Map<string, { entry: string; label: string }>();
  for (const { team, handle } of otherTeamsMembers(event)) {
    if (handle && !index.has(handle)) index.set(handle, { entry: team, label: teamLabel(event, team) });
  }
  return index;
}

export function rosterHandles(members: readonly Pick<TeamDraftMember, 'name' | 'handle'>[]): string[] {
  const named = members.filter(({ name }) => name.trim());
  return [...new Set(named.map(({ handle }) => canonHandle(handle)).filter(Boolean))];
}

/** The lineup that the server keeps for a checked-in team. */
export function lineupFromDraft(members: readonly TeamDraftMember[], captain: number): LineupEntry[] {
  const roleAt = (row: number) => (row === captain ? 'captain' : row === members.length - 1 ? 'reserve' : 'player');
  return members
    .map(({ name, handle }, row): LineupEntry => ({
      name: clipName(name),
      handle: canonHandle(handle) || null,
      role: roleAt(row),
    }))
    .filter(({ name }) => name)
    .slice(0, 6);
}

export function lineupFromEntry(event: EventState, entryId: string): LineupEntry[] {
  const team = findTeam(event, entryId);
  return (team?.members ?? []).slice(0, 6).map(({ mid, name, handle }) => ({
    name: clipName(name),
    handle: canonHandle(handle ?? '') || null,
    role: mid === team?.captainMid ? 'captain' : mid === team?.reserveMid ? 'reserve' : 'player',
  }));
}

export type DuplicatePlayer = { label: string; entries: string[] };

/** People who stand on two teams: accounts first, then names of which one at least has no account. */
export function playersOnTwoTeams(event: EventState): DuplicatePlayer[] {
  const byHandle = new Map<string, SeatedMember[]>();
  const byName = new Map<string, SeatedMember[]>();
  const add = (index: Map<string, SeatedMember[]>, key: string | null, member: SeatedMember) =>
    key && index.set(key, [...(index.get(key) ?? []), member]);
  for (const member of otherTeamsMembers(event)) {
    add(byHandle, member.handle, member);
    add(byName, member.name.toLowerCase(), member);
  }
  const entriesOf = (members: SeatedMember[]) => [...new Set(members.map(({ team }) => team))];
  const duplicates = [
    ...[...byHandle].map(([handle, members]) => ({ label: `@${handle}`, entries: entriesOf(members) })),
    ...[...byName.values()]
      .filter((members) => members.some(({ handle }) => !handle))
      .map((members) => ({ label: members[0]!.name, entries: entriesOf(members) })),
  ];
  return duplicates.filter(({ entries }) => entries.length > 1);
}
