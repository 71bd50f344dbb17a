import { GHOST_ID, type DeckCombo, type EventState, type PlayerEntry } from '../model/event';
import { findEntry, findMatch, hasKnockout } from '../model/findInEvent';
import { accountIdentityKey } from './entryIdentity';

/** What a judge reads to confirm at the table that an entry plays the deck on file. */
export type DeckCheckItem = {
  playerId: string;
  entryLabel: string;
  deckName: string;
  combos: DeckCombo[];
  /** The person's second entry, while it waits for the check too: the decks may have been swapped. */
  otherLabel?: string;
  otherDeckName?: string;
};

export type PersonGroups = ReadonlyMap<string, PlayerEntry[]>;

/** The active entries of each person the desk knows. */
export function playersByPerson(event: EventState): Map<string, PlayerEntry[]> {
  const people = new Map<string, PlayerEntry[]>();
  for (const entry of event.players) {
    const key = accountIdentityKey(entry);
    if (key === null || entry.id === GHOST_ID || entry.droppedRound != null) continue;
    people.set(key, [...(people.get(key) ?? []), entry]);
  }
  return people;
}

/** All entries the person ever had, those that left included. */
export function entriesOfPerson(event: EventState, person: string): PlayerEntry[] {
  return event.players.filter((entry) => entry.id !== GHOST_ID && accountIdentityKey(entry) === person);
}

/** The first round of groups counts too: it is a Swiss-stage round. */
export function inRoundOne(event: EventState): boolean {
  return event.rounds.length === 1 && !hasKnockout(event);
}

export function deckNamesText(entry: Pick<PlayerEntry, 'decks'>): string {
  const names = (entry.decks ?? []).map((deck) => deck.name).filter(Boolean);
  return names.length > 0 ? names.join(' + ') : 'their registered deck';
}

export function roundOneDeckCheckInfo(event: EventState, people: PersonGroups, playerId: string): DeckCheckItem | null {
  const entry = findEntry(event, playerId);
  if (!entry || entry.id === GHOST_ID || entry.decksConfirmed || !entry.decks?.length) return null;
  const item: DeckCheckItem = {
    playerId,
    entryLabel: entry.displayName,
    deckName: deckNamesText(entry),
    combos: entry.decks.flatMap((deck) => deck.combos),
  };

  const person = accountIdentityKey(entry);
  if (person === null) return item;
  const active = people.get(person) ?? [];
  if (entriesOfPerson(event, person).length > 2 || active.length > 2) return null;
  if (active.length < 2) return item;

  const other = active.find((candidate) => candidate.id !== playerId);
  if (!other || other.decksConfirmed) return null;
  if (!other.decks?.length) return item;
  return { ...item, otherLabel: other.displayName, otherDeckName: deckNamesText(other) };
}

/** Whether a judge's answer to the deck check still applies. */
export function needsDeckCheck(event: EventState, matchId: string, playerId: string, swapped: boolean): boolean {
  if (!inRoundOne(event)) return false;
  const match = findMatch(event, matchId);
  if (!match || match.isBye || !match.playerAId || !match.playerBId) return false;
  if (playerId !== match.playerAId && playerId !== match.playerBId) return false;
  const item = roundOneDeckCheckInfo(event, playersByPerson(event), playerId);
  return item !== null && (!swapped || item.otherLabel !== undefined);
}
