import { useLayoutEffect, useRef } from 'react';
import type { CatalogPart } from '../backend/players/partCatalog';
import type { DeckCombo } from '../engine/model/event';
import { pickerSlots, slotValue, type ComboSlot } from './comboSlots';
import { PartPicker } from './PartPicker';
import { canonicalPart, type PartsIndex, type PartType } from './partsIndex';

type BeyFieldsProps = {
  combo: DeckCombo;
  /** Tells the fields of several beys apart: "Blade — Bey 1". */
  of: string;
  onPart: (slot: ComboSlot, name: string, pickedType?: PartType) => void;
  catalog: readonly CatalogPart[];
  idx: PartsIndex;
  /** Parts ("type|canon") that stand twice in the player's decks. */
  clashKeys?: ReadonlySet<string>;
};

/** A picker for every part that the bey takes. */
export function BeyFields({ combo, of, onPart, catalog, idx, clashKeys }: BeyFieldsProps) {
  const fields = useRef<HTMLDivElement>(null);
  const picked = useRef<string | null>(null);

  // A part of another system lays the bey out anew: the focus goes on where the part stands now.
  useLayoutEffect(() => {
    const name = picked.current;
    picked.current = null;
    const inputs = name === null ? [] : (fields.current?.querySelectorAll('input') ?? []);
    const input = [...inputs].find(({ value }) => value === name);
    if (!input || document.activeElement === input) return;
    input.dataset.follows = '';
    input.focus();
    delete input.dataset.follows;
  });

  return (
    <div ref={fields} style={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 6 }}>
      {pickerSlots(combo, idx.integrated).map((slot) => {
        const value = slotValue(combo, slot.key);
        const part = canonicalPart(idx.canon, slot.type, value);
        return (
          <PartPicker
            key={slot.key}
            value={value}
            onChange={(name, pickedType) => {
              if (pickedType) picked.current = name;
              onPart(slot, name, pickedType);
            }}
            slotType={slot.type}
            offers={slot.offers}
            label={slot.label}
            ariaLabel={`${slot.label} — ${of}`}
            catalog={catalog}
            idx={idx}
            flagged={part !== null && clashKeys?.has(part.key)}
          />
        );
      })}
    </div>
  );
}
