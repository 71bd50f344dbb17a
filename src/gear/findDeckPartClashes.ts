/*
 * Finds parts that a player uses more than once and words the result. The finder walks decks, beys
 * and slots and collects the places under the part's canonical key, where different spellings and
 * aliases meet; keys with two or more places become clashes. The describing functions take those
 * clashes and optional deck names, which must be in the same order as the decks that were
 * searched.
 */
import type { DeckCombo } from '../engine/model/event';
import { joinWithAnd } from '../shared/joinWithAnd';
import { comboSlots, slotValue } from './comboSlots';
import { canonicalPart, type PartsIndex } from './partsIndex';

export const DECK_RULE_TEXT =
  'One player, one tournament — no repeating parts across their decks. (Other players are unaffected.)';

/** One part at two or more places of a player's decks. */
export type DeckClash = {
  /** The part's "type|canon". */
  key: string;
  label: string;
  severity: 'error';
  /**
   * Across as soon as two decks are involved, even if one of them also repeats the part in itself.
   */
  scope: 'across' | 'within';
  /**
   * Zero-based, in the order of the search; a bey stands here at most once per part.
   */
  at: { deck: number; bey: number }[];
};

type DeckNames = readonly (string | null | undefined)[];

/** A player owns each part once. Nothing is found before the catalog has loaded. */
export function findDeckPartClashes(
  decks: readonly (readonly DeckCombo[] | null | undefined)[],
  index: PartsIndex,
): DeckClash[] {
  const { integrated, canon } = index;
  if (!integrated) return [];
  const uses = new Map<string, { label: string; at: DeckClash['at'] }>();
  decks.forEach((combos, deck) => {
    (combos ?? []).forEach((combo, bey) => {
      // A ratchet bit typed into both the ratchet and the bit slot resolves to the same key; it is
      // one part and must not clash with itself.
      const inThisBey = new Set<string>();
      for (const { key: slotKey, type } of comboSlots(combo, integrated)) {
        const part = canonicalPart(canon, type, slotValue(combo, slotKey));
        if (!part || inThisBey.has(part.key)) continue;
        inThisBey.add(part.key);
        // The label comes from the first use, so a part the catalog lacks is shown as it was first
        // typed.
        const use = uses.get(part.key) ?? { label: part.label, at: [] };
        use.at.push({ deck, bey });
        uses.set(part.key, use);
      }
    });
  });
  return [...uses]
    .filter(([, { at }]) => at.length > 1)
    .map(([key, { label, at }]): DeckClash => ({
      key,
      label,
      severity: 'error',
      scope: at.some(({ deck }) => deck !== at[0]!.deck) ? 'across' : 'within',
      at,
    }))
    .sort((a, b) => a.label.localeCompare(b.label));
}

/** The parts that one deck repeats in itself; it may be played when there are none. */
export const deckPartErrors = (combos: readonly DeckCombo[], index: PartsIndex) => findDeckPartClashes([combos], index);

const deckName = (names: DeckNames, deck: number) => names[deck] ?? `Deck ${deck + 1}`;
/**
 * A deck that holds the part in two beys is named once.
 */
const decksOf = ({ at }: DeckClash) => [...new Set(at.map(({ deck }) => deck))];

export function describeDeckClash(clash: DeckClash, names: DeckNames = []): string {
  const { label, scope, at, key } = clash;
  if (scope === 'across') {
    const decks = decksOf(clash).map((deck) => deckName(names, deck));
    return `${label} is in ${decks.join(' and ')} — you only own one, so swap one out.`;
  }
  const type = key.split('|')[0]!;
  // Ratchet is tested first: ratchet_bit contains both words and reads as ratchet.
  const word = type.includes('ratchet') ? 'ratchet' : type.includes('bit') ? 'bit' : 'blade';
  const beys = joinWithAnd(at.map(({ bey }) => `Bey ${bey + 1}`));
  return `${beys} use the same ${word} (${label}) — a deck can't repeat a part.`;
}

/** All clashes in one paragraph; parts that repeat in the same decks share a sentence. */
export function summarizeDeckClashes(clashes: readonly DeckClash[], names: DeckNames = []): string {
  // Keyed by the finished phrase, so clashes in the same decks gather their labels there, in the
  // order of the clashes.
  const labelsByDecks = new Map<string, string[]>();
  for (const clash of clashes) {
    if (clash.scope !== 'across') continue;
    const decks = decksOf(clash)
      .sort((a, b) => a - b)
      .map((deck) => deckName(names, deck));
    // Two decks both called Main would read "Main and Main"; they become "both copies of Main".
    const areNamedAlike = decks.every((name) => name === decks[0]);
    const where = areNamedAlike ? `${decks.length === 2 ? 'both' : 'all'} copies of ${decks[0]}` : joinWithAnd(decks);
    labelsByDecks.set(where, [...(labelsByDecks.get(where) ?? []), clash.label]);
  }
  const across = [...labelsByDecks].map(([where, labels]) =>
    labels.length === 1
      ? `${labels[0]} is in ${where} — you only own one, so swap one out.`
      : `${joinWithAnd(labels)} are ${labels.length === 2 ? 'both' : 'all'} in ${where} — you only own one of each, so swap them out of one deck.`,
  );
  const within = clashes.filter(({ scope }) => scope === 'within').map((clash) => describeDeckClash(clash, names));
  return [...across, ...within].join(' ');
}
