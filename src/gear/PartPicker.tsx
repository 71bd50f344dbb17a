/*
 * Edits one slot as a combobox. Focus, a click or typing starts an edit, which holds the text in
 * local state and opens the list; the catalog is narrowed first to the slot's types, then to the
 * text. An edit ends by a pick, by leaving the field, by the clear button or by Escape, and each
 * way drops the local text so that the parent's value shows again. The parent must therefore store
 * what onChange reports, or the old name comes back.
 */
import { useId, useMemo, useState, type CSSProperties, type KeyboardEvent } from 'react';
import type { CatalogPart } from '../backend/players/partCatalog';
import { classNames } from '../kit/style/classNames';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import { filterParts, likeliest, partsOfTypes } from './findParts';
import { PartList } from './PartList';
import { ACCEPTED_PART_TYPES, partCanon, slotPartImage, type PartsIndex, type PartType } from './partsIndex';
import { PartThumb } from './PartThumb';

/**
 * The field's right padding is as wide as the clear button, so a long name doesn't run under it.
 * On touch screens the text is 16px because iOS zooms into fields with smaller text.
 */
const SHEET = `
.bx-part { position: relative; display: flex; align-items: center; gap: var(--space-2); min-width: 0; }
.bx-part__box { position: relative; flex: 1; min-width: 0; }
.bx-part__input {
  width: 100%; height: 40px; padding: 0 34px 0 11px; border: 1px solid var(--line-strong); border-radius: var(--radius-md);
  outline: none; background: var(--ink-800); color: var(--text-1); font-size: var(--text-sm); text-overflow: ellipsis;
}
.bx-part__input:focus { border-color: var(--accent-text); box-shadow: 0 0 0 3px var(--accent-soft); }
.bx-part__input--wrong { border-color: var(--loss); }
.bx-part__input--clash { background: var(--loss-soft); }
.bx-part__clear {
  position: absolute; z-index: 1; top: 0; right: 0; width: 34px; height: 40px; padding: 0; border: 0; background: none;
  color: var(--text-quiet); font-size: 18px; line-height: 1; cursor: pointer;
}
@media (pointer: coarse) { .bx-part__input { height: 44px; font-size: 16px; } .bx-part__clear { height: 44px; } }
`;

/**
 * Limits what is typed; a name picked from the list is passed on uncut.
 */
const MAX_PART_NAME = 40;

type PartPickerProps = {
  /**
   * The name stored by the parent. It is shown whenever no edit is going on.
   */
  value: string;
  /** A part picked from the list tells its type; typed text doesn't. */
  onChange: (name: string, pickedType?: PartType) => void;
  slotType: PartType;
  /**
   * Replaces the types the slot accepts by default. With two or more the list gets headings. Pass
   * a stable array: a new one on each render makes the parts be gathered again.
   */
  offers?: readonly PartType[];
  label: string;
  ariaLabel?: string;
  /**
   * While this is empty, no name is marked as unknown.
   */
  catalog: readonly CatalogPart[];
  idx: PartsIndex;
  inputStyle?: CSSProperties;
  /** Another deck of the player holds this part too. */
  flagged?: boolean;
};

/** One slot of a bey, filled from the parts catalog or with whatever is typed. */
export function PartPicker(props: PartPickerProps) {
  const {
    value,
    onChange,
    slotType,
    offers,
    label,
    ariaLabel = label,
    catalog,
    idx,
    inputStyle,
    flagged = false,
  } = props;
  injectStyleOnce('bx-part-style', SHEET);
  // Unique for each picker, since one page can hold many and the option ids are built from it.
  const listId = useId();
  const [open, setOpen] = useState(false);
  /** Null while nobody edits. */
  const [query, setQuery] = useState<string | null>(null);
  const [active, setActive] = useState(0);

  // Both sources must keep their identity between renders for the memo below to hold.
  const types = offers ?? ACCEPTED_PART_TYPES[slotType];
  const grouped = (offers?.length ?? 0) > 1;
  const parts = useMemo(() => partsOfTypes(catalog, types, grouped), [catalog, types, grouped]);
  // A closed list has no options, so Enter finds nothing to choose and closed pickers don't search
  // the catalog.
  const options = useMemo(() => (open ? filterParts(parts, query ?? '') : []), [open, parts, query]);

  const image = slotPartImage(idx.images, slotType, value, offers);
  // Judges the stored value, not the text being typed, so the mark doesn't change with each key.
  // An empty slot passes.
  const isRecognised =
    !value.trim() ||
    catalog.length === 0 ||
    image !== null ||
    parts.some(({ canons }) => canons[0] === partCanon(value));

  // Starts or continues an edit. It filters by itself because options still belongs to the
  // previous text at this point.
  function edit(text: string) {
    setQuery(text);
    // Enter right after the focus leaves the part that is there.
    setActive(likeliest(filterParts(parts, text), text || value));
    setOpen(true);
  }

  // Dropping the text also keeps a later blur from committing it.
  function finish() {
    setQuery(null);
    setOpen(false);
  }

  // Blank text commits nothing: focusing a slot empties the field, and leaving it again must keep
  // the part. Emptying a slot takes the clear button. “ Home Made ” is reported as “Home Made”.
  function commitTyped() {
    const typed = query?.trim();
    if (typed && typed !== value) onChange(typed);
    finish();
  }

  // Reports even a part equal to the value, because its type can still send it to another slot.
  function choose(part: CatalogPart) {
    onChange(part.name, part.partType as PartType);
    finish();
  }

  function onKeyDown(event: KeyboardEvent) {
    // These keys still belong to whoever writes Japanese.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      // The first arrow press only opens the list and moves nothing.
      if (!open) return edit('');
      const step = event.key === 'ArrowDown' ? 1 : -1;
      // With four options, ArrowDown on index 3 stays at 3. With none, the upper limit is -1 and
      // the outer maximum brings it back to 0.
      setActive(Math.max(0, Math.min(options.length - 1, active + step)));
    } else if (event.key === 'Enter') {
      // Also with the list closed: a second press right after a pick must not send the card.
      event.preventDefault();
      // Without a match the typed text stays in the field and is committed when the focus leaves.
      if (open && options[active]) choose(options[active]);
    } else if (event.key === 'Escape' && open) {
      event.preventDefault();
      // It closes the list, not the form around it.
      event.stopPropagation();
      // Drops the text uncommitted. With the list closed, Escape is left to whatever surrounds the
      // picker.
      finish();
    }
  }

  return (
    <div className="bx-part">
      <PartThumb url={image} alt={value || label} />
      <div className="bx-part__box">
        {/* Before the field: whoever has filled it tabs on to the next one. */}
        {value && (
          <button
            type="button"
            className="bx-part__clear"
            title="Clear this part"
            aria-label="Clear this part"
            // Leaving the input would commit what was typed.
            onMouseDown={(event) => event.preventDefault()}
            onClick={() => {
              // Reported without a type, so the slot that shows the part is the one emptied.
              onChange('');
              finish();
            }}
          >
            ×
          </button>
        )}
        <input
          role="combobox"
          aria-label={ariaLabel}
          aria-expanded={open}
          aria-controls={listId}
          aria-autocomplete="list"
          aria-activedescendant={options[active] ? `${listId}-${active}` : undefined}
          aria-invalid={!isRecognised || flagged || undefined}
          className={classNames(
            'bx-part__input',
            (!isRecognised || flagged) && 'bx-part__input--wrong',
            flagged && 'bx-part__input--clash',
          )}
          style={inputStyle}
          title={flagged ? 'This part is already in another of their decks — swap one out.' : undefined}
          placeholder={label}
          maxLength={MAX_PART_NAME}
          spellCheck={false}
          autoComplete="off"
          value={query ?? value}
          onFocus={({ currentTarget }) => currentTarget.dataset.follows === undefined && edit('')}
          // After a pick the focus is still here.
          onClick={() => !open && edit('')}
          onChange={(event) => edit(event.target.value)}
          onKeyDown={onKeyDown}
          onBlur={commitTyped}
        />
        {open && (
          <PartList
            id={listId}
            label={ariaLabel}
            options={options}
            grouped={grouped}
            active={active}
            onActive={setActive}
            onChoose={choose}
          />
        )}
      </div>
    </div>
  );
}
