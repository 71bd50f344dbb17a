import { useEffect, useId, useMemo, useRef, useState, type CSSProperties, type KeyboardEvent } from 'react';
import type { CatalogPart } from '../backend/partCatalog';
import { classNames } from '../kit/classNames';
import { injectStyleOnce } from '../kit/injectStyleOnce';
import {
  ACCEPTED_PART_TYPES,
  PART_TYPE_LABELS,
  partAliases,
  partCanon,
  slotPartImage,
  type PartsIndex,
  type PartType,
} from './partsIndex';
import { PartThumb } from './PartThumb';

const SHEET = `
.bx-part { position: relative; display: flex; align-items: center; gap: var(--space-2); min-width: 0; }
.bx-part__box { position: relative; flex: 1; min-width: 0; }
.bx-part__input {
  width: 100%; height: 40px; padding: 0 34px 0 11px; border: 1px solid var(--line-strong); border-radius: var(--radius-md);
  outline: none; background: var(--ink-800); color: var(--text-1); font-size: var(--text-sm); text-overflow: ellipsis;
}
.bx-part__input:focus { border-color: var(--accent); box-shadow: 0 0 0 3px var(--accent-soft); }
.bx-part__input--wrong { border-color: var(--loss); }
.bx-part__input--clash { background: var(--loss-soft); }
.bx-part__clear {
  position: absolute; z-index: 1; top: 0; right: 0; width: 34px; height: 40px; padding: 0; border: 0; background: none;
  color: var(--text-quiet); font-size: 18px; line-height: 1; cursor: pointer;
}
.bx-part__list {
  position: absolute; z-index: 30; top: calc(100% + 4px); right: 0; left: 0; max-height: 280px; padding: 4px; overflow-y: auto;
  overscroll-behavior: contain; border: 1px solid var(--line-strong); border-radius: var(--radius-md);
  background: var(--ink-600); box-shadow: var(--shadow-lg);
}
.bx-part__group {
  padding: 8px 8px 4px; color: var(--text-quiet); font-family: var(--font-display); font-size: var(--text-2xs); font-weight: 600;
  letter-spacing: var(--tracking-wider); text-transform: uppercase;
}
.bx-part__option {
  display: flex; align-items: center; gap: var(--space-2); min-height: 40px; padding: 4px 8px; border-radius: var(--radius-sm);
  font-size: var(--text-sm); cursor: pointer;
}
.bx-part__option--active { background: var(--accent-soft); }
.bx-part__name { flex: 1; min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.bx-part__attribute { color: var(--text-quiet); font-size: var(--text-2xs); letter-spacing: var(--tracking-wide); }
.bx-part__none { padding: 10px; color: var(--text-quiet); font-size: var(--text-xs); }
@media (pointer: coarse) { .bx-part__input { height: 44px; font-size: 16px; } .bx-part__clear { height: 44px; } }
`;

const MAX_PART_NAME = 40;

type PartPickerProps = {
  value: string;
  /** A part picked from the list tells its type; typed text doesn't. */
  onChange: (name: string, pickedType?: PartType) => void;
  slotType: PartType;
  offers?: readonly PartType[];
  label: string;
  ariaLabel?: string;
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
  const listId = useId();
  const list = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  /** Null while nobody edits. */
  const [query, setQuery] = useState<string | null>(null);
  const [active, setActive] = useState(0);

  const types = offers ?? ACCEPTED_PART_TYPES[slotType];
  const grouped = (offers?.length ?? 0) > 1;
  const parts = useMemo(() => partsOfTypes(catalog, types, grouped), [catalog, types, grouped]);
  const options = open ? filterParts(parts, query ?? '') : [];

  const image = slotPartImage(idx.images, slotType, value, offers);
  const isRecognised =
    !value.trim() ||
    catalog.length === 0 ||
    image !== null ||
    parts.some((part) => partCanon(part.name) === partCanon(value));

  useEffect(() => {
    if (open) list.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [open, active]);

  function edit(text: string) {
    setQuery(text);
    // Enter right after the focus leaves the part that is there.
    setActive(likeliest(filterParts(parts, text), text || value));
    setOpen(true);
  }

  function finish() {
    setQuery(null);
    setOpen(false);
  }

  function commitTyped() {
    const typed = query?.trim();
    if (typed && typed !== value) onChange(typed);
    finish();
  }

  function choose(part: CatalogPart) {
    onChange(part.name, part.partType as PartType);
    finish();
  }

  function onKeyDown(event: KeyboardEvent) {
    // These keys still belong to whoever writes Japanese.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      if (!open) return edit('');
      const step = event.key === 'ArrowDown' ? 1 : -1;
      setActive(Math.max(0, Math.min(options.length - 1, active + step)));
    } else if (event.key === 'Enter') {
      // Also with the list closed: a second press right after a pick must not send the card.
      event.preventDefault();
      if (open && options[active]) choose(options[active]);
    } else if (event.key === 'Escape' && open) {
      event.preventDefault();
      finish();
    }
  }

  /** A press inside the list must not move the focus: leaving the input would commit what was typed. */
  const keepFocus = { onMouseDown: (event: { preventDefault: () => void }) => event.preventDefault() };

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
            {...keepFocus}
            onClick={() => {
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
          onChange={(event) => edit(event.target.value)}
          onKeyDown={onKeyDown}
          onBlur={commitTyped}
        />
        {open && (
          <div
            id={listId}
            ref={list}
            // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a datalist shows no photos
            role="listbox"
            aria-label={ariaLabel}
            tabIndex={-1}
            className="bx-part__list"
            {...keepFocus}
          >
            {options.length === 0 && (
              <div className="bx-part__none">No catalog match — you can still type the part name and use it.</div>
            )}
            {options.map((part, index) => (
              <div key={`${part.partType}|${part.name}`} role="presentation">
                {grouped && part.partType !== options[index - 1]?.partType && (
                  <div className="bx-part__group">{PART_TYPE_LABELS[part.partType as PartType]}</div>
                )}
                {/* The keys are the input's: the focus never leaves it. */}
                {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events */}
                <div
                  id={`${listId}-${index}`}
                  // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
                  role="option"
                  tabIndex={-1}
                  aria-selected={index === active}
                  className={classNames('bx-part__option', index === active && 'bx-part__option--active')}
                  onMouseMove={() => setActive(index)}
                  onClick={() => choose(part)}
                >
                  <span aria-hidden="true" style={{ display: 'flex' }}>
                    <PartThumb url={part.imageUrl} size={30} />
                  </span>
                  <span className="bx-part__name">{part.name}</span>
                  {part.attribute && <span className="bx-part__attribute">{part.attribute.toUpperCase()}</span>}
                </div>
              </div>
            ))}
          </div>
        )}
      </div>
    </div>
  );
}

/** Each part once, by name; by type first where several types are offered. */
function partsOfTypes(catalog: readonly CatalogPart[], types: readonly PartType[], grouped: boolean): CatalogPart[] {
  const parts = new Map<string, CatalogPart>();
  for (const part of catalog) {
    const key = `${part.partType}|${partCanon(part.name)}`;
    if (types.includes(part.partType as PartType) && !parts.has(key)) parts.set(key, part);
  }
  const placeOf = (part: CatalogPart) => (grouped ? types.indexOf(part.partType as PartType) : 0);
  return [...parts.values()].sort((a, b) => placeOf(a) - placeOf(b) || a.name.localeCompare(b.name));
}

function filterParts(parts: CatalogPart[], query: string): CatalogPart[] {
  const wanted = partCanon(query);
  if (!wanted) return parts;
  return parts.filter((part) => [part.name, ...partAliases(part)].some((name) => partCanon(name).includes(wanted)));
}

/** "Rush" and Enter must not give Low Rush: the same name goes first, then one that begins alike. */
function likeliest(options: CatalogPart[], query: string): number {
  const wanted = partCanon(query);
  const find = (isMeant: (canon: string) => boolean) =>
    options.findIndex((part) => [part.name, ...partAliases(part)].some((name) => isMeant(partCanon(name))));
  const same = find((canon) => canon === wanted);
  return Math.max(0, same >= 0 ? same : find((canon) => canon.startsWith(wanted)));
}
