/*
 * Lays out a player's decks as editable part pickers and computes the decks that result from an
 * edit. The grid holds no deck state: a pick travels up from a bey's fields, gains the deck and
 * bey positions on the way, and reaches the caller through `onPart`. The caller can hand the same
 * arguments to `withPart` to get the new decks and pass them back in. Both sides pad short decks
 * through the same helper, so a position shown on screen exists when the edit is applied.
 */
import type { CatalogPart } from '../backend/players/partCatalog';
import type { DeckCombo, EntryDeck } from '../engine/model/event';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import { textButtonStyle } from '../kit/style/styleTokens';
import { BeyFields } from './BeyFields';
import { BEYS_PER_DECK } from './checkEntryDecks';
import { setComboSlot, type ComboSlot } from './comboSlots';
import type { PartType } from './partsIndex';
import { TestDeckButton } from './TestDeckButton';
import { usePartsIndex } from './usePartsIndex';

/**
 * The inner min() lets a column shrink below 220px when the container itself is narrower, so the
 * grid does not overflow on small screens.
 */
const SHEET = `
.bx-deck__head { display: flex; flex-wrap: wrap; align-items: center; gap: 0 var(--space-2); min-height: 40px; }
.bx-deck__name { margin: 0; overflow-wrap: anywhere; font-size: var(--text-sm); font-weight: 700; }
.bx-deck__beys { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(220px, 100%), 1fr)); gap: var(--space-3); }
.bx-deck__bey { min-width: 0; margin: 0; padding: 0; border: 0; }
.bx-deck__bey legend { padding: 0 0 6px; color: var(--text-quiet); font-size: var(--text-xs); font-weight: 600; }
`;

type DeckPartsGridProps = {
  decks: readonly EntryDeck[];
  /**
   * `deck` and `bey` are positions from 0, while the labels on screen count beys from 1.
   */
  onPart: (deck: number, bey: number, slot: ComboSlot, name: string, pickedType?: PartType) => void;
  /**
   * Without this callback, or the one for testing, its button is not shown.
   */
  onRemoveDeck?: (deck: number) => void;
  onTestDeck?: (deck: number) => void;
  catalog: readonly CatalogPart[];
  /** Parts ("type|canon") that stand twice in the player's decks. */
  clashKeys?: ReadonlySet<string>;
};

/** Decks laid open for correction: a picker for every part. */
export function DeckPartsGrid({ decks, onPart, onRemoveDeck, onTestDeck, catalog, clashKeys }: DeckPartsGridProps) {
  injectStyleOnce('bx-deck-style', SHEET);
  // Read once here and shared by the fields of every bey.
  const idx = usePartsIndex();

  // Decks are keyed by position, the same number the callbacks report, so after a removal the
  // following decks move up into the earlier keys.
  return decks.map((deck, deckIndex) => (
    <section key={deckIndex} aria-label={deck.name}>
      <div className="bx-deck__head">
        <h4 className="bx-deck__name">🧩 {deck.name}</h4>
        {onRemoveDeck && (
          <button
            type="button"
            style={textButtonStyle}
            aria-label={`remove ${deck.name}`}
            onClick={() => onRemoveDeck(deckIndex)}
          >
            remove
          </button>
        )}
        {onTestDeck && <TestDeckButton onClick={() => onTestDeck(deckIndex)} />}
      </div>
      <div className="bx-deck__beys">
        {beysOf(deck).map((combo, beyIndex) => (
          <fieldset key={beyIndex} className="bx-deck__bey">
            <legend>Bey {beyIndex + 1}</legend>
            <BeyFields
              combo={combo}
              of={`deck ${deckIndex + 1} bey ${beyIndex + 1}`}
              onPart={(...part) => onPart(deckIndex, beyIndex, ...part)}
              catalog={catalog}
              idx={idx}
              clashKeys={clashKeys}
            />
          </fieldset>
        ))}
      </div>
    </section>
  ));
}

/** A deck that was declared with fewer beys has room for the missing ones. */
function beysOf({ combos }: EntryDeck): DeckCombo[] {
  // Beys beyond the usual number are kept, not cut off; a missing one becomes an empty combo that
  // the pickers can fill.
  return Array.from({ length: Math.max(BEYS_PER_DECK, combos.length) }, (_, bey) => combos[bey] ?? {});
}

/** What `onPart` makes of the decks. */
export function withPart(
  decks: readonly EntryDeck[],
  ...[deckIndex, beyIndex, slot, name, pickedType]: Parameters<DeckPartsGridProps['onPart']>
): EntryDeck[] {
  // Nothing is changed in place: other decks keep their identity, and the edited one is copied.
  // Its combos are padded first, so a part picked for a bey that was never declared has an empty
  // combo to go into, and the padding stays in the result.
  return decks.map((deck, at) =>
    at === deckIndex
      ? {
          ...deck,
          combos: beysOf(deck).map((combo, bey) =>
            bey === beyIndex ? setComboSlot(combo, slot.key, name, pickedType) : combo,
          ),
        }
      : deck,
  );
}
