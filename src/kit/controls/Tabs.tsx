/*
 * Draws a row of tabs that the caller controls through `value` and `onChange`, with arrows at the
 * edges behind which more tabs are hidden. A new `value` scrolls the chosen tab clear of the
 * arrows. markMore compares the scroll position with the width of the content and writes the
 * result to `data-more`, from which the style sheet draws the arrows; it runs after each render,
 * on scrolling and on a resize of the window. Keys other than Up and Down go to moveFocus.
 */
import { useEffect, useRef } from 'react';
import { classNames } from '../style/classNames';
import { injectStyleOnce } from '../style/injectStyleOnce';
import { moveFocus } from './moveFocus';

/**
 * In px. The sheet draws the arrows this wide and the scrolling keeps this much room for them, so
 * both have to use the same number.
 */
const ARROW_WIDTH = 32;

/**
 * The arrows take no room: 32px of width, a margin of minus 32px and minus one gap, and the gap
 * beside them add up to 0. So the tabs don't shift when an arrow comes or goes, and the width that
 * markMore measures stays the same. The line variant sets --tabs-gap and --tabs-ground anew, and
 * the arrows follow.
 */
const SHEET = `
.bx-tabs {
  --tabs-gap: 2px; --tabs-ground: var(--ink-800);
  display: inline-flex; gap: var(--tabs-gap); width: fit-content; max-width: 100%; padding: 3px; overflow-x: auto; scrollbar-width: none;
  border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--tabs-ground);
}
.bx-tabs::-webkit-scrollbar { display: none; }
/* An arrow over the edge behind which the strip goes on. */
.bx-tabs[data-more~='left']::before, .bx-tabs[data-more~='right']::after {
  position: sticky; z-index: 1; display: grid; flex: none; place-items: center; width: ${ARROW_WIDTH}px; pointer-events: none;
  color: var(--text-1); font-size: 20px; font-weight: 700;
}
.bx-tabs[data-more~='left']::before {
  content: '‹'; left: -3px; margin-right: calc(-${ARROW_WIDTH}px - var(--tabs-gap)); background: linear-gradient(to left, transparent, var(--tabs-ground) 40%);
}
.bx-tabs[data-more~='right']::after {
  content: '›'; right: -3px; margin-left: calc(-${ARROW_WIDTH}px - var(--tabs-gap)); background: linear-gradient(to right, transparent, var(--tabs-ground) 40%);
}
.bx-tab {
  display: inline-flex; flex: none; align-items: center; gap: 7px; min-height: 34px; padding: 0 14px; cursor: pointer;
  border: 0; border-radius: var(--radius-sm); background: transparent; color: var(--text-2); white-space: nowrap;
  font-family: var(--font-display); font-size: var(--text-sm); font-weight: var(--weight-semibold); line-height: 1;
  letter-spacing: var(--tracking-wide); text-transform: uppercase;
  transition: background var(--dur-fast) var(--ease-out), color var(--dur-fast) var(--ease-out);
}
@media (hover: hover) { .bx-tab:hover { color: var(--text-1); } }
/* Inside the strip, which cuts off what is drawn around a tab. */
.bx-tab:focus-visible { outline: 2px solid var(--accent-text); outline-offset: -3px; }
.bx-tab--active, .bx-tab--active:hover {
  background: var(--accent); box-shadow: inset 0 0 0 1px var(--accent-text); color: var(--text-on-accent); font-weight: var(--weight-bold);
}
.bx-tab--active:focus-visible { outline-color: var(--text-on-accent); }
.bx-tab__count { font-family: var(--font-mono); font-size: var(--text-2xs); font-weight: 500; opacity: 0.8; }

.bx-tabs--line {
  --tabs-gap: var(--space-2); --tabs-ground: var(--bg-app);
  display: flex; width: 100%; padding: 0; border: 0; border-radius: 0; background: transparent;
  box-shadow: inset 0 -1px 0 var(--line-strong);
}
.bx-tabs--line .bx-tab { min-height: 44px; padding: 0 var(--space-2); border-radius: 0; }
.bx-tabs--line .bx-tab--active { background: transparent; color: var(--accent-text); box-shadow: inset 0 -2px 0 var(--accent-text); }
.bx-tabs--line .bx-tab--active:focus-visible { outline-color: var(--accent-text); }
@media (pointer: coarse) { .bx-tab { min-height: 40px; } }
`;

export type TabItem = string | { id: string; label: string; count?: number };

export type TabsProps = {
  items: readonly TabItem[];
  value: string;
  onChange?: (id: string) => void;
  variant?: 'segment' | 'line';
  /** What a tab leads to has the role "tabpanel" and is named by `tabId`. */
  hasPanels?: boolean;
  className?: string;
};

/**
 * Exported so that a panel can refer to its tab, for example with aria-labelledby. The id holds
 * nothing of the strip itself, so two strips with panels on one page must not share a tab id.
 */
export const tabId = (id: string) => `bx-tab-${id}`;

export function Tabs({ items, value, onChange, variant = 'segment', hasPanels = false, className }: TabsProps) {
  injectStyleOnce('bx-tabs-style', SHEET);
  const strip = useRef<HTMLDivElement>(null);

  // On a phone the strip is longer than the screen, and the tab may have been changed from elsewhere.
  useEffect(() => {
    const active = strip.current?.querySelector('[aria-selected=true]');
    if (!strip.current || !active) return;
    const box = strip.current.getBoundingClientRect();
    const { left, right } = active.getBoundingClientRect();
    // With a strip from 0 to 320 and a tab from 300 to 380, scrollLeft grows by 92 and the tab
    // ends at 288, just before the arrow. At either end the browser limits the scrolling, so the
    // first and last tab come to rest at the edge, where no arrow is drawn.
    if (left < box.left + ARROW_WIDTH) strip.current.scrollLeft -= box.left + ARROW_WIDTH - left;
    else if (right > box.right - ARROW_WIDTH) strip.current.scrollLeft += right - box.right + ARROW_WIDTH;
  }, [value]);

  // Has no dependency list on purpose: other items, labels or counts can change the width without
  // changing `value`.
  useEffect(markMore);
  // Keeps the markMore of the first render, which is enough because it reads nothing but the ref.
  useEffect(() => {
    window.addEventListener('resize', markMore);
    return () => window.removeEventListener('resize', markMore);
  }, []);

  function markMore() {
    if (!strip.current) return;
    const { scrollLeft, clientWidth, scrollWidth } = strip.current;
    // One pixel of slack, as scrollLeft can be a fraction while the widths are whole numbers. At
    // 79.5 with 320 of 400 in view, 399.5 is not below 399, so no arrow points to the right.
    const right = scrollLeft + clientWidth < scrollWidth - 1 ? 'right' : '';
    // Written straight to the element, so scrolling causes no render. In the middle it reads "left
    // right"; the sheet matches single words with ~=, so the blank left over at the right end does
    // no harm.
    strip.current.dataset.more = scrollLeft > 1 ? `left ${right}` : right;
  }

  return (
    <div
      ref={strip}
      role="tablist"
      onScroll={markMore}
      className={classNames('bx-tabs', variant === 'line' && 'bx-tabs--line', className)}
    >
      {items.map((item) => {
        // A plain string serves as id and label alike. Ids are also the React keys, so they must
        // differ within one strip.
        const { id, label, count } = typeof item === 'string' ? { id: item, label: item } : item;
        return (
          <button
            key={id}
            type="button"
            role="tab"
            id={hasPanels ? tabId(id) : undefined}
            aria-selected={id === value}
            className={classNames('bx-tab', id === value && 'bx-tab--active')}
            onClick={() => onChange?.(id)}
            // Up and down scroll the page, as beside every strip.
            onKeyDown={(event) => !/Up|Down/.test(event.key) && moveFocus(event)}
          >
            {/* The blank keeps a screen reader from saying "Players2". */}
            {label} {count !== undefined && <span className="bx-tab__count">{count}</span>}
          </button>
        );
      })}
    </div>
  );
}
