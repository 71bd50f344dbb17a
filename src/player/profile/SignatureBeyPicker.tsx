/*
 * Lets a player put together a signature bey from the catalog, with the bey itself held by the
 * parent. Each pick goes through setComboSlot and pick, then out by onChange, and comes back as a
 * new bey prop from which slots, leftovers and preview are worked out again. Nothing is stored in
 * between, so a parent that ignores onChange sees its old bey stay in the fields.
 */
import type { CatalogPart } from '../../backend/players/partCatalog';
import type { DeckCombo } from '../../engine/model/event';
import { BeyFields } from '../../gear/BeyFields';
import { comboText, leftoverSlots, normalizeCombo, pickerSlots, setComboSlot, slotValue } from '../../gear/comboSlots';
import { ComboThumbs } from '../../gear/ComboThumbs';
import type { PartsIndex } from '../../gear/partsIndex';
import { textButtonStyle } from '../../kit/style/styleTokens';

type SignatureBeyPickerProps = {
  /**
   * Null stands for no signature; an empty combo is never sent up by pick.
   */
  bey: DeckCombo | null;
  onChange: (bey: DeckCombo | null) => void;
  /** A signature that was typed before it could be picked. */
  legacyText: string | null;
  catalog: readonly CatalogPart[];
  parts: PartsIndex;
};

/** The bey a player is known for, picked part by part. */
export function SignatureBeyPicker({ bey, onChange, legacyText, catalog, parts }: SignatureBeyPickerProps) {
  const combo = bey ?? {};
  const slots = pickerSlots(combo, parts.integrated);
  const leftovers = leftoverSlots(combo, parts.integrated);
  // Looks only at the slots this bey has now. A value left over in a slot that is gone doesn't
  // make the bey count as filled.
  const isEmpty = slots.every(({ key }) => !slotValue(combo, key));
  // Serves the preview alone. What onChange hands up is the combo as picked, leftovers included,
  // so it still has to be normalized before it is stored.
  const saved = normalizeCombo(combo, parts.integrated);

  function pick(next: DeckCombo) {
    // The slots are worked out from the next combo, since a pick can change which slots there are.
    // Clearing the last filled one yields null, and any leftovers go with it.
    const isFilled = pickerSlots(next, parts.integrated).some(({ key }) => slotValue(next, key));
    onChange(isFilled ? next : null);
  }

  return (
    <fieldset className="bx-field" style={{ margin: 0, padding: 0, border: 0 }}>
      <legend className="bx-field__label" style={{ padding: '0 0 6px' }}>
        Signature bey · {slots.length}-part
      </legend>
      {isEmpty && legacyText && (
        <p className="bx-hint">
          Currently showing {legacyText} — pick the parts below to turn it into a real bey with photos.
        </p>
      )}
      <BeyFields
        combo={combo}
        of="signature bey"
        onPart={({ key }, name, pickedType) => pick(setComboSlot(combo, key, name, pickedType))}
        catalog={catalog}
        idx={parts}
      />
      {leftovers.map(({ key, label, value }) => (
        <span key={key} className="bx-field__hint">
          Your {label} “{value}” isn't used by this bey — it won't be saved.
        </span>
      ))}
      {!isEmpty && (
        <div className="bx-row">
          <ComboThumbs idx={parts} combo={saved} size={34} />
          <strong style={{ minWidth: 0, overflowWrap: 'anywhere' }}>{comboText(saved)}</strong>
        </div>
      )}
      {(slots.length !== 3 || leftovers.length > 0) && (
        <button
          type="button"
          style={{ ...textButtonStyle, alignSelf: 'flex-start', padding: 0 }}
          onClick={() => onChange(null)}
        >
          Start this bey over
        </button>
      )}
      <span className="bx-field__hint">
        Start with the Blade field — it also lists lock chips and CX blades, and the rest of the bey follows from what
        you pick. A ratchet-integrated part removes the slot it covers. Leave every field empty for no signature.
      </span>
    </fieldset>
  );
}
