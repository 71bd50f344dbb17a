/*
 * Checks one team draft against itself, the event's other teams and the teams waiting online.
 * checkRoster covers the whole draft and returns a result per row plus texts for the team, while
 * noteOnSuggestion asks much the same about an account that is not yet in a row. Both compare
 * trimmed names and canonical handles. How firm a finding is depends on handles: in checkRoster a
 * match between two people who both have one is an error or a collision, and a match without that
 * is a warning.
 */
import type { AccountSummary } from '../../../backend/players/playerAccounts';
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { findDeckPartClashes, summarizeDeckClashes } from '../../../gear/findDeckPartClashes';
import type { PartsIndex } from '../../../gear/partsIndex';
import { canonHandle } from '../../../shared/canonHandle';
import { cleanMemberDeck } from './memberDecks';
import type { TeamDraft, TeamDraftMember } from './teamDraft';
import { isSameMember, otherTeamsMembers, teamLabel, type SeatedMember } from './teamMembers';

const MAX_PART_NAME = 60;

/** Where an account waits in an online registration: handle to the team. */
export type OnlineSeats = ReadonlyMap<string, { teamId: string; name: string }>;

/** A player of this draft plays for another team: an entry of the event, or one that waits online. */
export type Collision = { label: string; entry?: string; reg?: string };

export type RowCheck = { deckCount: number; clashKeys: ReadonlySet<string>; collision: Collision | null };

type CheckedRoster = { rows: RowCheck[]; errors: string[]; warnings: string[] };

/**
 * Needs the full list of rows, since the last one is the reserve whatever its number: of four
 * rows, row 2 is "Player 3" and row 3 is "Reserve".
 */
export const rowLabel = (members: readonly unknown[], row: number) =>
  row === members.length - 1 ? 'Reserve' : `Player ${row + 1}`;

/**
 * Trimming turns a name of blanks into an empty one, which the checks below treat as an unnamed
 * row.
 */
const personOf = ({ name, handle }: Pick<TeamDraftMember, 'name' | 'handle'>) => ({
  name: name.trim(),
  handle: canonHandle(handle) || null,
});

/** Everything about a roster's people and decks that its organizer should know before it is saved. */
export function checkRoster(event: EventState, draft: TeamDraft, seats: OnlineSeats, index: PartsIndex): CheckedRoster {
  const { members, id } = draft;
  const others = otherTeamsMembers(event, id);
  const people = members.map(personOf);
  const errors: string[] = [];
  const warnings: string[] = [];
  const label = (row: number) => rowLabel(members, row);

  // Looks only at later rows, so a pair is reported once. The offset counts from the row after
  // this one: for row 0, offset 1 is row 2.
  people.forEach((one, row) => {
    people.slice(row + 1).forEach((other, offset) => {
      if (!one.name || !other.name || !isSameMember(one, other)) return;
      const rows = [label(row), label(row + 1 + offset)];
      if (one.handle && other.handle) errors.push(`@${one.handle} is both ${rows.join(' and ')} — remove one.`);
      else warnings.push(`“${one.name}” is both ${rows.join(' and ')} — the same person?`);
    });
  });

  // Handles already saved with this team in the event are not looked up among the online seats.
  const stored = storedHandles(event, id);
  // The registration this draft belongs to is no collision with itself.
  const online = [draft.reg?.teamId, draft.saved?.teamId];
  // May add a warning besides returning a collision, so a second call for the same row would
  // repeat the text.
  const collisionOf = (person: ReturnType<typeof personOf>): Collision | null => {
    if (!person.name) return null;
    const elsewhere = others.find((member) => isSameMember(person, member));
    // A match in the event settles the row, even when it ends in a warning; the online seats are
    // not consulted after it.
    if (elsewhere) {
      const team = teamLabel(event, elsewhere.team);
      if (person.handle && elsewhere.handle) return { label: team, entry: elsewhere.team };
      warnings.push(`“${person.name}” is also on ${team} — the same person?`);
      return null;
    }
    const seat = person.handle && !stored.has(person.handle) ? seats.get(person.handle) : undefined;
    if (!seat || online.includes(seat.teamId)) return null;
    return { label: `${seat.name} (pre-registered online)`, reg: seat.name };
  };

  // Clash keys are returned for unnamed rows too, but only a named row adds errors about its deck.
  const rows = members.map((member, row): RowCheck => {
    const { name } = people[row]!;
    const clashes = findDeckPartClashes([member.deck], index);
    if (name && clashes.length > 0) {
      errors.push(`${label(row)} (${name}): ${summarizeDeckClashes(clashes, [`${name}'s deck`])}`);
    }
    // A name of exactly 60 characters passes and 61 does not.
    if (name && member.deck.some((combo) => Object.values(combo).some((part) => part.length > MAX_PART_NAME))) {
      errors.push(`${label(row)} (${name}): a part's name is longer than ${MAX_PART_NAME} characters.`);
    }
    // Combos that hold nothing but a system are not counted.
    return {
      deckCount: cleanMemberDeck(member.deck, index.integrated).length,
      clashKeys: new Set(clashes.map(({ key }) => key)),
      collision: collisionOf(people[row]!),
    };
  });
  return { rows, errors, warnings };
}

/**
 * A draft without an id has no stored team, which gives an empty set.
 */
const storedHandles = (event: EventState, id?: string) =>
  new Set((id ? findTeam(event, id)?.members : undefined)?.map(({ handle }) => canonHandle(handle ?? '')));

type SuggestionNote = { text: string; block: boolean };

/** What the desk already knows of an account that is suggested for a row. */
export function noteOnSuggestion(
  event: EventState,
  draft: TeamDraft,
  seats: OnlineSeats,
  row: number,
): (account: AccountSummary) => SuggestionNote | null {
  // The other teams and stored handles are read once here and shared by the calls of the returned
  // function, which belongs to this event, draft and row.
  const { members, id } = draft;
  const others = otherTeamsMembers(event, id);
  const stored = storedHandles(event, id);
  const note = (text: string, block = false) => ({ text, block });
  return ({ handle, displayName }) => {
    const person: Omit<SeatedMember, 'team'> = { name: displayName, handle: canonHandle(handle) };
    const own = members.map(personOf);
    // Leaves out the row being filled, whose present player would be replaced. This is the one
    // note that blocks the suggestion.
    const taken = own.findIndex((member, at) => at !== row && member.name && member.handle === person.handle);
    if (taken >= 0) return note(`already ${rowLabel(members, taken)} on this team`, true);
    const elsewhere = others.find((member) => isSameMember(person, member));
    if (elsewhere) {
      const team = teamLabel(event, elsewhere.team);
      return note(elsewhere.handle ? `already on ${team}` : `a “${elsewhere.name}” is on ${team}`);
    }
    const seat = stored.has(person.handle!) ? undefined : seats.get(person.handle!);
    if (seat && seat.teamId !== draft.reg?.teamId && seat.teamId !== draft.saved?.teamId) {
      return note(`on ${seat.name}'s pre-registration`);
    }
    // Comes last, so an equal handle on this team, another team or an online seat is named first.
    const alike = own.findIndex((member, at) => at !== row && member.name && isSameMember(person, member));
    return alike >= 0 ? note(`a “${own[alike]!.name}” is ${rowLabel(members, alike)} here`) : null;
  };
}
