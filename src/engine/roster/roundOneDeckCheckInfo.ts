import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type DeckCombo, type EventState, type PlayerEntry } from '../model/event';
import { findMatch, hasKnockout } from '../model/findInEvent';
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

/** The entries by id and by person, those that left included: the judges' list asks for every player of the round. */
const rosterOf = rememberWith(({ players }: EventState) => {
  const entries = new Map<string, PlayerEntry>();
  const people = new Map<string, PlayerEntry[]>();
  for (const entry of players) {
    if (entry.id === GHOST_ID) continue;
    entries.set(entry.id, entry);
    const person = accountIdentityKey(entry);
    if (person !== null) people.set(person, [...(people.get(person) ?? []), entry]);
  }
  return { entries, people };
});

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

export function roundOneDeckCheckInfo(event: EventState, playerId: string): DeckCheckItem | null {
  const { entries, people } = rosterOf(event);
  const entry = entries.get(playerId);
  if (!entry || entry.decksConfirmed || !entry.decks?.length) return null;
  const item: DeckCheckItem = {
    playerId,
    entryLabel: entry.displayName,
    deckName: deckNamesText(entry),
    combos: entry.decks.flatMap((deck) => deck.combos),
  };

  const person = accountIdentityKey(entry);
  const others = person === null ? [] : people.get(person)!.filter(({ id }) => id !== playerId);
  if (others.length > 1) return null;
  const [other] = others;
  if (!other || [entry, other].some(({ droppedRound }) => droppedRound != null)) return item;
  if (other.decksConfirmed) return null;
  if (!other.decks?.length) return item;
  return { ...item, otherLabel: other.displayName, otherDeckName: deckNamesText(other) };
}

/** Whether a judge's answer to the deck check still applies. */
export function needsDeckCheck(event: EventState, matchId: string, playerId: string, swapped: boolean): boolean {
  if (!inRoundOne(event)) return false;
  const match = findMatch(event, matchId);
  if (!match || match.isBye || !match.playerAId || !match.playerBId) return false;
  if (playerId !== match.playerAId && playerId !== match.playerBId) return false;
  const item = roundOneDeckCheckInfo(event, playerId);
  return item !== null && (!swapped || item.otherLabel !== undefined);
}
