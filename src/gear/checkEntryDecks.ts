import type { DeckCombo, EntryDeck } from '../engine/model/event';
import { cutText } from '../shared/cutText';
import { normalizeCombo, pickerSlots, slotValue } from './comboSlots';
import { DECK_RULE_TEXT, findDeckPartClashes, summarizeDeckClashes } from './findDeckPartClashes';
import { isKnownPart, type IntegratedSets, type PartsIndex } from './partsIndex';

export const BEYS_PER_DECK = 3;
const MAX_DECK_NAME = 60;

export function newDeck(n = 1): EntryDeck {
  return { name: `Deck ${n}`, combos: Array.from({ length: BEYS_PER_DECK }, () => ({})) };
}

/** Every part that the decks hold, as it was typed. */
export function deckPartValues(decks: readonly EntryDeck[]): string[] {
  return decks
    .flatMap((deck) => deck.combos ?? [])
    .flatMap((combo) => Object.entries(combo))
    .filter(([key, value]) => key !== 'system' && value)
    .map(([, value]) => String(value));
}

/** A deck whose beys are all empty stays, with none: the caller decides what becomes of it. */
export function normalizeEntryDecks(decks: readonly EntryDeck[], integrated: IntegratedSets | null): EntryDeck[] {
  return decks.map(({ name, combos }) => ({
    name,
    combos: combos.map((combo) => normalizeCombo(combo, integrated)).filter((combo) => Object.keys(combo).length > 1),
  }));
}

/** The decks as an entry stores them: an event's log refuses a longer name. */
export function savedEntryDecks(decks: readonly EntryDeck[], index: PartsIndex): EntryDeck[] {
  return normalizeEntryDecks(decks, index.integrated)
    .filter(({ combos }) => combos.length > 0)
    .map((deck) => ({ ...deck, name: cutText(deck.name, MAX_DECK_NAME) }));
}

export function deckCompletenessProblems(decks: readonly EntryDeck[], index: PartsIndex): string[] {
  return decks.flatMap(({ name, combos }) => {
    const beys = combos.map((combo: DeckCombo) => {
      const slots = pickerSlots(combo, index.integrated);
      const empty = slots.filter(({ key }) => !slotValue(combo, key));
      return { isStarted: empty.length < slots.length, empty };
    });
    const started = beys.filter(({ isStarted }) => isStarted).length;
    if (started === 0) return [`${name} is empty — fill it or remove it.`];
    return [
      ...beys.flatMap(({ isStarted, empty }, bey) =>
        isStarted && empty.length > 0
          ? [`${name} Bey ${bey + 1} is missing its ${empty.map(({ label }) => label).join(' + ')}.`]
          : [],
      ),
      ...(started < BEYS_PER_DECK ? [`${name} has ${started} of ${BEYS_PER_DECK} beys.`] : []),
    ];
  });
}

/** What was typed that the catalog doesn't know. */
export function unknownParts(decks: readonly EntryDeck[], { canon, integrated }: PartsIndex): string[] {
  const values = decks
    .flatMap(({ combos }) => combos)
    .flatMap((combo) =>
      pickerSlots(combo, integrated)
        .filter(({ key, type, offers }) => !isKnownPart(canon, type, slotValue(combo, key), offers))
        .map(({ key }) => slotValue(combo, key)),
    );
  return [...new Set(values)];
}

export function unknownPartsText(names: readonly string[]): string {
  if (names.length === 0) return '';
  const quoted = names.map((name) => `“${name}”`).join(', ');
  return names.length === 1
    ? `${quoted} isn't in the parts catalog — fix the spelling or pick it from the list.`
    : `${quoted} aren't in the parts catalog — fix the spelling or pick them from the list.`;
}

/** Why a deck can't be saved yet; undefined when it can. */
export function deckBlockReason(clashes: number, unknown: number, incomplete: number): string | undefined {
  if (clashes > 0) return 'Swap out the red parts first — no repeating parts across one player’s decks.';
  if (unknown > 0) return 'Fix the red parts first — they aren’t in the parts catalog.';
  if (incomplete > 0) return 'Complete every bey first — an entered deck is 3 full beys.';
  return undefined;
}

/** Everything that keeps `decks` from being entered, next to the decks the same player has entered already. */
export function checkEntryDecks(decks: readonly EntryDeck[], entered: readonly EntryDeck[], index: PartsIndex) {
  // As they will be saved: a bey being edited may hold parts of another system than it was begun as.
  const asSaved = decks.map(({ name, combos }) => ({
    name,
    combos: combos.map((combo) => normalizeCombo(combo, index.integrated)),
  }));
  const all = [...entered, ...asSaved];
  const clashes = findDeckPartClashes(
    all.map(({ combos }) => combos),
    index,
  );
  const unknown = unknownParts(decks, index);
  const incomplete = deckCompletenessProblems(decks, index);
  const clashText = summarizeDeckClashes(
    clashes,
    all.map(({ name }) => name),
  );
  return {
    clashKeys: new Set(clashes.map(({ key }) => key)) as ReadonlySet<string>,
    text: [clashText && `${clashText} ${DECK_RULE_TEXT}`, unknownPartsText(unknown), ...incomplete]
      .filter(Boolean)
      .join(' '),
    blockReason: deckBlockReason(clashes.length, unknown.length, incomplete.length),
  };
}
