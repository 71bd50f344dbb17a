/*
 * Draws a row of tabs whose choice is owned by the caller: `value` names the active id, a click
 * reports an id through `onChange`, and the row looks the same until the caller passes the new
 * value back. Plain strings and objects are brought to one shape while rendering. Once a new
 * `value` is on the page, an effect finds the tab marked aria-selected and scrolls the strip
 * sideways just far enough to show it.
 */
import { useEffect, useRef } from 'react';
import { classNames } from './classNames';
import { injectStyleOnce } from './injectStyleOnce';

/**
 * The line variant is laid over the segment one. `.bx-tabs--line` weighs as much as `.bx-tabs`, so
 * it has to stand further down to win. Its tabs are named by two classes, which outweighs the 40px
 * for coarse pointers: they stay 44px high there.
 */
const SHEET = `
.bx-tabs {
  display: inline-flex; gap: 2px; width: fit-content; max-width: 100%; padding: 3px; overflow-x: auto; scrollbar-width: none;
  border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--ink-800);
}
.bx-tabs::-webkit-scrollbar { display: none; }
.bx-tab {
  display: inline-flex; flex: none; align-items: center; gap: 7px; min-height: 34px; padding: 0 14px; cursor: pointer;
  border: 0; border-radius: var(--radius-sm); background: transparent; color: var(--text-2); white-space: nowrap;
  font-family: var(--font-display); font-size: var(--text-sm); font-weight: var(--weight-semibold); line-height: 1;
  letter-spacing: var(--tracking-wide); text-transform: uppercase;
  transition: background var(--dur-fast) var(--ease-out), color var(--dur-fast) var(--ease-out);
}
@media (hover: hover) { .bx-tab:hover { color: var(--text-1); } }
/* Inside the strip, which cuts off what is drawn around a tab. */
.bx-tab:focus-visible { outline: 2px solid var(--accent); outline-offset: -3px; }
.bx-tab--active, .bx-tab--active:hover { background: var(--accent); color: var(--text-on-accent); font-weight: var(--weight-bold); }
.bx-tab--active:focus-visible { outline-color: var(--text-on-accent); }
.bx-tab__count { font-family: var(--font-mono); font-size: var(--text-2xs); font-weight: 500; opacity: 0.8; }

.bx-tabs--line {
  display: flex; gap: var(--space-2); width: 100%; padding: 0; border: 0; border-radius: 0; background: transparent;
  box-shadow: inset 0 -1px 0 var(--line-strong);
}
.bx-tabs--line .bx-tab { min-height: 44px; padding: 0 var(--space-2); border-radius: 0; }
.bx-tabs--line .bx-tab--active { background: transparent; color: var(--accent-text); box-shadow: inset 0 -2px 0 var(--accent); }
.bx-tabs--line .bx-tab--active:focus-visible { outline-color: var(--accent); }
@media (pointer: coarse) { .bx-tab { min-height: 40px; } }
`;

export type TabItem = string | { id: string; label: string; count?: number };

export type TabsProps = {
  items: readonly TabItem[];
  value: string;
  onChange?: (id: string) => void;
  variant?: 'segment' | 'line';
  className?: string;
};

export function Tabs({ items, value, onChange, variant = 'segment', className }: TabsProps) {
  injectStyleOnce('bx-tabs-style', SHEET);
  const strip = useRef<HTMLDivElement>(null);

  // On a phone the strip is longer than the screen, and the tab may have been changed from elsewhere.
  useEffect(() => {
    // Effects run after the page is updated, so this finds the newly chosen tab. A `value` that
    // matches no item finds nothing, and the strip stays where it is.
    const active = strip.current?.querySelector('[aria-selected=true]');
    if (!strip.current || !active) return;
    const box = strip.current.getBoundingClientRect();
    const { left, right } = active.getBoundingClientRect();
    // With a strip from 0 to 320 and a tab from 300 to 380, scrollLeft grows by 60 and the tab
    // ends at the edge. The left side is tested first, so a tab wider than the strip shows its
    // beginning.
    if (left < box.left) strip.current.scrollLeft -= box.left - left;
    else if (right > box.right) strip.current.scrollLeft += right - box.right;
  }, [value]);

  return (
    <div ref={strip} role="tablist" className={classNames('bx-tabs', variant === 'line' && 'bx-tabs--line', className)}>
      {items.map((item) => {
        // 'Players' becomes the id and the label, without a count. A count of 0 is still drawn, as
        // only undefined leaves it out.
        const { id, label, count } = typeof item === 'string' ? { id: item, label: item } : item;
        return (
          <button
            key={id}
            type="button"
            role="tab"
            aria-selected={id === value}
            className={classNames('bx-tab', id === value && 'bx-tab--active')}
            onClick={() => onChange?.(id)}
          >
            {/* The blank keeps a screen reader from saying "Players2". */}
            {label} {count !== undefined && <span className="bx-tab__count">{count}</span>}
          </button>
        );
      })}
    </div>
  );
}
