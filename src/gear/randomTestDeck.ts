/*
 * Draws a shuffled list of names for each of three part types, without the excluded names, and
 * deals them to BX beys by position, with invented names where a list runs short.
 */
import type { CatalogPart } from '../backend/players/partCatalog';
import type { DeckCombo } from '../engine/model/event';
import { shuffle } from '../shared/shuffle';
import { BEYS_PER_DECK } from './checkEntryDecks';

/** Three complete beys without any of the excluded parts, for trying out an event. */
export function randomTestDeck(catalog: readonly CatalogPart[], excluded: readonly string[] = []): DeckCombo[] {
  const sameText = (name: string) => name.trim().toLowerCase();
  const taken = new Set(excluded.map(sameText));
  const pick = (type: string) =>
    shuffle(
      catalog.filter((part) => part.partType === type && !taken.has(sameText(part.name))).map((part) => part.name),
      Math.random,
    );
  // Each bey takes its own index from the lists, so no list entry is used twice.
  const [blades, ratchets, bits] = [pick('blade'), pick('ratchet'), pick('bit')];
  return Array.from({ length: BEYS_PER_DECK }, (_, index) => ({
    system: 'BX',
    blade: blades[index] ?? `Test Blade ${index + 1}`,
    ratchet: ratchets[index] ?? `Test Ratchet ${index + 1}`,
    bit: bits[index] ?? `Test Bit ${index + 1}`,
  }));
}
