/*
 * Draws the drop-down of a part picker as a windowed list. The row tops are summed up from fixed
 * heights on each render, and the scroll position kept in state decides which rows become
 * elements, while one tall box keeps the scrollbar true to the full length. The picker owns the
 * options and the active index; this list only reports the row under the pointer and the part
 * clicked, and scrolls to the active row when that index changes.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '../kit/style/classNames';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import type { ListedPart } from './findParts';
import { PART_TYPE_LABELS, type PartType } from './partsIndex';
import { PartThumb } from './PartThumb';

/* A catalog has a thousand parts: only the rows in view are drawn, so each has a fixed height. */
const ROW = 40;
/**
 * Goes into both the sheet and the sum of the row tops, as the row height does. A heading drawn at
 * any other height would overlap its option or leave a gap.
 */
const HEADING = 28;
/**
 * The visible height that the windowing counts with. The sheet adds 10 for two paddings of 4px and
 * two borders of 1px.
 */
const HEIGHT = 270;

const SHEET = `
.bx-part__list {
  position: absolute; z-index: 30; top: calc(100% + 4px); right: 0; left: 0; max-height: ${HEIGHT + 10}px; padding: 4px; overflow-y: auto;
  overscroll-behavior: contain; border: 1px solid var(--line-strong); border-radius: var(--radius-md);
  background: var(--ink-600); box-shadow: var(--shadow-lg);
}
.bx-part__rows { position: relative; }
.bx-part__row { position: absolute; right: 0; left: 0; }
.bx-part__group {
  height: ${HEADING}px; padding: 8px 8px 0; color: var(--text-quiet); font-family: var(--font-display); font-size: var(--text-2xs);
  font-weight: 600; line-height: 16px; letter-spacing: var(--tracking-wider); text-transform: uppercase;
}
.bx-part__option {
  display: flex; align-items: center; gap: var(--space-2); height: ${ROW}px; padding: 4px 8px; border-radius: var(--radius-sm);
  font-size: var(--text-sm); cursor: pointer;
}
.bx-part__option--active { background: var(--accent-soft); }
.bx-part__name { flex: 1; min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.bx-part__attribute { color: var(--text-quiet); font-size: var(--text-2xs); letter-spacing: var(--tracking-wide); }
.bx-part__none { padding: 10px; color: var(--text-quiet); font-size: var(--text-xs); }
`;

type PartListProps = {
  /**
   * Also the prefix of the option ids: the picker builds the same id from it and the active index
   * to name the active option to screen readers.
   */
  id: string;
  label: string;
  /**
   * Parts of one type must stand next to each other when grouped, or a type's heading would appear
   * more than once.
   */
  options: readonly ListedPart[];
  /** A heading stands above the first part of each type. */
  grouped: boolean;
  /**
   * An index into options, not into the rows that happen to be drawn.
   */
  active: number;
  /**
   * Runs on each mouse move over an option, also when that option is already active.
   */
  onActive: (index: number) => void;
  onChoose: (part: ListedPart) => void;
};

/** The parts that fit what is typed. The keys are the input's: the focus never leaves it. */
export function PartList({ id, label, options, grouped, active, onActive, onChoose }: PartListProps) {
  injectStyleOnce('bx-part-list-style', SHEET);
  const list = useRef<HTMLDivElement>(null);
  const [scrolled, setScrolled] = useState(0);

  // Index 0 is compared with undefined, so the first option gets a heading too.
  const isFirstOfType = (index: number) => grouped && options[index]!.partType !== options[index - 1]?.partType;
  // One entry more than there are options: entry i is the top of row i, and the last is the full
  // height. Two blades and a lock chip, grouped, give 0, 68, 108, 176.
  const tops = [0];
  for (let index = 0; index < options.length; index++) {
    tops.push(tops[index]! + ROW + (isFirstOfType(index) ? HEADING : 0));
  }
  const height = tops[options.length]!;
  // A list that has just become shorter is not scrolled back yet.
  const from = Math.max(0, Math.min(scrolled, height - HEIGHT));
  // One row more is drawn above and below the window. Without headings and scrolled to 400, rows
  // that end after 360 and start before 710 are drawn: indexes 9 to 17.
  const isInView = (index: number) => tops[index + 1]! > from - ROW && tops[index]! < from + HEIGHT + ROW;

  // The active row is drawn even when out of view, so there is an element to scroll to. This hangs
  // on the index alone: run after every render, it would pull the list back whenever somebody
  // scrolls by hand.
  useLayoutEffect(() => {
    list.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' });
  }, [active]);

  return (
    <div
      id={id}
      ref={list}
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- a datalist shows no photos
      role="listbox"
      aria-label={label}
      tabIndex={-1}
      className="bx-part__list"
      // A press inside the list must not move the focus: leaving the input would commit what was typed.
      onMouseDown={(event) => event.preventDefault()}
      onScroll={({ currentTarget }) => setScrolled(currentTarget.scrollTop)}
    >
      {options.length === 0 && (
        <div className="bx-part__none">No catalog match — you can still type the part name and use it.</div>
      )}
      <div role="presentation" className="bx-part__rows" style={{ height }}>
        {options.map(
          (part, index) =>
            (index === active || isInView(index)) && (
              <div
                key={`${part.partType}|${part.name}`}
                role="presentation"
                className="bx-part__row"
                style={{ top: tops[index] }}
              >
                {isFirstOfType(index) && (
                  <div className="bx-part__group">{PART_TYPE_LABELS[part.partType as PartType]}</div>
                )}
                {/* oxlint-disable-next-line jsx-a11y/click-events-have-key-events */}
                <div
                  id={`${id}-${index}`}
                  // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role
                  role="option"
                  tabIndex={-1}
                  aria-selected={index === active}
                  aria-posinset={index + 1}
                  aria-setsize={options.length}
                  className={classNames('bx-part__option', index === active && 'bx-part__option--active')}
                  onMouseMove={() => onActive(index)}
                  onClick={() => onChoose(part)}
                >
                  <span aria-hidden="true" style={{ display: 'flex' }}>
                    <PartThumb url={part.imageUrl} size={30} />
                  </span>
                  <span className="bx-part__name">{part.name}</span>
                  {part.attribute && <span className="bx-part__attribute">{part.attribute.toUpperCase()}</span>}
                </div>
              </div>
            ),
        )}
      </div>
    </div>
  );
}
