/*
 * Holds the look of the standings table and builds the inline style that gives a header or row its
 * columns. The columns travel as a CSS variable that the shared `.bx-stand` rule reads, so the
 * sheet stays the same for each choice of columns. Whoever draws a `.bx-stand` element gets its
 * style through the function below, which brings the sheet along.
 */
import type { CSSProperties } from 'react';
import { injectStyleOnce } from '../style/injectStyleOnce';

/* The header and the rows are grids of their own. Their columns meet only while gap and side insets are the same in both,
   at every width. */
const SHEET = `
.bx-stand {
  position: relative; display: grid; align-items: center; column-gap: 12px; padding: 10px 16px;
  grid-template-columns: var(--bx-stand-cols, 48px minmax(0,1fr) max-content max-content max-content);
  border-bottom: 1px solid var(--line);
}
@media (hover: hover) { .bx-stand:hover { background: var(--ink-700); } }
.bx-stand--head {
  padding-block: 9px; border-bottom-color: var(--line-strong); color: var(--text-quiet);
  font-family: var(--font-display); font-size: 10px; font-weight: var(--weight-semibold); line-height: 1.4;
  letter-spacing: 0.1em; text-transform: uppercase;
}
.bx-stand--head > :nth-child(n + 3) { text-align: center; }
.bx-stand--highlight, .bx-stand--highlight:hover { background: var(--accent-soft); }
.bx-stand--qualified::before { content: ''; position: absolute; inset: 0 auto 0 0; width: 3px; background: var(--win); }

.bx-stand__rank { color: var(--text-2); font-family: var(--font-display); font-size: 16px; font-weight: var(--weight-bold); }
.bx-stand__rank--top { color: var(--accent-text); }
.bx-stand__record { color: var(--text-quiet); font-family: var(--font-mono); font-size: 13px; text-align: center; white-space: nowrap; }
.bx-stand__record b { color: var(--win); }
.bx-stand__record s { color: var(--loss-300); text-decoration: none; }
.bx-stand__pts { font-family: var(--font-display); font-size: 18px; font-weight: var(--weight-bold); text-align: center; }
.bx-stand__buch { color: var(--text-quiet); font-family: var(--font-mono); font-size: 13px; text-align: center; }
.bx-stand__rank, .bx-stand__record, .bx-stand__pts, .bx-stand__buch { font-variant-numeric: tabular-nums; line-height: 1.2; }

.bx-card > .bx-stand:last-child { border-bottom: 0; border-radius: 0 0 11px 11px; }

/* A phone leaves the name some 90 px: it gets all of them, on two lines if need be. */
@media (max-width: 480px) {
  .bx-stand { column-gap: 8px; padding-inline: 12px; }
  .bx-stand__rank { font-size: 14px; }
  .bx-stand__pts { font-size: 16px; }
  .bx-stand .bx-avatar { display: none; }
  .bx-stand .bx-team { flex-direction: column; align-items: flex-start; gap: 4px; }
  .bx-stand .bx-team__info { max-width: 100%; }
  .bx-stand .bx-seed { height: 18px; font-size: 11px; }
  .bx-stand .bx-team__name {
    display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 2;
    white-space: normal; overflow-wrap: anywhere; font-size: 13px; line-height: 1.35;
  }
}
`;

/** Brings the sheet that header and rows share, and hands the columns on to them. */
export function standingsGrid(columns: string, style: CSSProperties | undefined): CSSProperties {
  // The sheet's fallback columns use `max-content`, which each grid would measure from its own
  // cells, so header and rows could differ. The fixed widths handed in as `columns` prevent that.
  // With Buchholz they take 38 + 54 + 42 + 46 = 180px; in a row 600px wide, 32px of insets and
  // four gaps of 12px leave the name 340px.
  injectStyleOnce('bx-stand-style', SHEET);
  // The caller's `style` comes last and may override even the variable; `undefined` spreads
  // nothing. The cast is needed because `CSSProperties` doesn't know custom properties.
  return { '--bx-stand-cols': columns, ...style } as CSSProperties;
}
