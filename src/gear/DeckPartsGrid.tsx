import { useId, useLayoutEffect, useRef } from 'react';
import type { CatalogPart } from '../backend/partCatalog';
import type { DeckCombo, EntryDeck } from '../engine/model/event';
import { injectStyleOnce } from '../kit/injectStyleOnce';
import { textButtonStyle } from '../kit/styleTokens';
import { BEYS_PER_DECK } from './checkEntryDecks';
import { pickerSlots, setComboSlot, slotValue, type ComboSlot } from './comboSlots';
import { canonicalPart, type PartType } from './partsIndex';
import { PartPicker } from './PartPicker';
import { TestDeckButton } from './TestDeckButton';
import { usePartsIndex } from './usePartsIndex';

const SHEET = `
.bx-deck__head { display: flex; flex-wrap: wrap; align-items: center; gap: 0 var(--space-2); min-height: 40px; }
.bx-deck__name { margin: 0; overflow-wrap: anywhere; font-size: var(--text-sm); font-weight: 700; }
.bx-deck__beys { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(220px, 100%), 1fr)); gap: var(--space-3); }
.bx-deck__bey { display: grid; grid-template-columns: minmax(0, 1fr); align-content: start; gap: 6px; min-width: 0; margin: 0; padding: 0; border: 0; }
.bx-deck__bey legend { padding: 0 0 6px; color: var(--text-quiet); font-size: var(--text-xs); font-weight: 600; }
`;

type DeckPartsGridProps = {
  decks: readonly EntryDeck[];
  onPart: (deck: number, bey: number, slot: ComboSlot, name: string, pickedType?: PartType) => void;
  onRemoveDeck?: (deck: number) => void;
  onTestDeck?: (deck: number) => void;
  catalog: readonly CatalogPart[];
  /** Parts ("type|canon") that stand twice in the player's decks. */
  clashKeys?: ReadonlySet<string>;
};

/** Decks laid open for correction: a picker for every part. */
export function DeckPartsGrid({ decks, onPart, onRemoveDeck, onTestDeck, catalog, clashKeys }: DeckPartsGridProps) {
  injectStyleOnce('bx-deck-style', SHEET);
  const id = useId();
  const idx = usePartsIndex();
  const picked = useRef<{ bey: string; name: string } | null>(null);

  // A part of another system lays the bey out anew: the focus goes on where the part stands now.
  useLayoutEffect(() => {
    const part = picked.current;
    picked.current = null;
    const inputs = part ? (document.getElementById(part.bey)?.querySelectorAll('input') ?? []) : [];
    const input = [...inputs].find(({ value }) => value === part?.name);
    if (!input || document.activeElement === input) return;
    input.dataset.follows = '';
    input.focus();
    delete input.dataset.follows;
  });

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
          <fieldset key={beyIndex} id={`${id}-${deckIndex}-${beyIndex}`} className="bx-deck__bey">
            <legend>Bey {beyIndex + 1}</legend>
            {pickerSlots(combo, idx.integrated).map((slot) => {
              const value = slotValue(combo, slot.key);
              const part = canonicalPart(idx.canon, slot.type, value);
              return (
                <PartPicker
                  key={slot.key}
                  value={value}
                  onChange={(name, pickedType) => {
                    if (pickedType) picked.current = { bey: `${id}-${deckIndex}-${beyIndex}`, name };
                    onPart(deckIndex, beyIndex, slot, name, pickedType);
                  }}
                  slotType={slot.type}
                  offers={slot.offers}
                  label={slot.label}
                  ariaLabel={`${slot.label} — deck ${deckIndex + 1} bey ${beyIndex + 1}`}
                  catalog={catalog}
                  idx={idx}
                  flagged={part !== null && clashKeys?.has(part.key)}
                />
              );
            })}
          </fieldset>
        ))}
      </div>
    </section>
  ));
}

/** A deck that was declared with fewer beys has room for the missing ones. */
function beysOf({ combos }: EntryDeck): DeckCombo[] {
  return Array.from({ length: Math.max(BEYS_PER_DECK, combos.length) }, (_, bey) => combos[bey] ?? {});
}

/** What `onPart` makes of the decks. */
export function withPart(
  decks: readonly EntryDeck[],
  ...[deckIndex, beyIndex, slot, name, pickedType]: Parameters<DeckPartsGridProps['onPart']>
): EntryDeck[] {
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
