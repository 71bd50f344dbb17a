import type { Deck } from '../../backend/players/playerDecks';
import { describeDeckClash, findDeckPartClashes } from '../../gear/findDeckPartClashes';
import type { PartsIndex } from '../../gear/partsIndex';

/** What a player carries to events: Deck 1, and a second one for events that play two. */
export const LOADOUT_SLOTS = [1, 2] as const;
export type LoadoutSlot = (typeof LOADOUT_SLOTS)[number];

export const deckInSlot = (decks: readonly Deck[], slot: LoadoutSlot) =>
  decks.find(({ loadoutSlot }) => loadoutSlot === slot) ?? null;

/** The decks that the player brings everywhere, the first one first. */
export const loadoutOf = (decks: readonly Deck[]) => LOADOUT_SLOTS.flatMap((slot) => deckInSlot(decks, slot) ?? []);

/** The ids for both slots once a deck, or none, is put in one of them. A deck in both slots would be no second deck. */
export function loadoutWith(decks: readonly Deck[], slot: LoadoutSlot, deckId: string | null) {
  return LOADOUT_SLOTS.map((each) => {
    if (each === slot) return deckId;
    const kept = deckInSlot(decks, each)?.id ?? null;
    return kept === deckId ? null : kept;
  }) as [string | null, string | null];
}

/** One sentence for each part that stands twice in what the player carries. */
export function loadoutClashes(decks: readonly Deck[], index: PartsIndex): string[] {
  const carried = LOADOUT_SLOTS.map((slot) => deckInSlot(decks, slot));
  const names = carried.map((deck) => deck?.name);
  const clashes = findDeckPartClashes(
    carried.map((deck) => deck?.combos),
    index,
  );
  return clashes.map((clash) => describeDeckClash(clash, names));
}

/** For a player who has decks and carries none: the first one, and the next that shares no part with it. */
export function firstLoadout(decks: readonly Deck[], index: PartsIndex): [string, string | null] | null {
  const [first, ...others] = decks;
  if (!first || decks.some(({ loadoutSlot }) => loadoutSlot)) return null;
  const second = others.find(({ combos }) => findDeckPartClashes([first.combos, combos], index).length === 0);
  return [first.id, second?.id ?? null];
}
