/*
 * Lays out small tiles, each a value over its label, in a grid that fits as many columns as the
 * width allows. StatTiles puts the style sheet on the page and StatTile only uses its classes, so
 * tiles belong inside a StatTiles. The percent helper turns a share into text for such a tile:
 * 0.667 becomes 67%, and a missing share 0%.
 */
import type { ReactNode } from 'react';
import { classNames } from '../../kit/style/classNames';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

/**
 * A column is at least --tile wide, 66px unless the wide variant sets 92px, and the columns share
 * what is left over.
 */
const SHEET = `
.kvt-stats { display: grid; grid-template-columns: repeat(auto-fit, minmax(var(--tile, 66px), 1fr)); gap: var(--space-2); }
.kvt-stats--wide { --tile: 92px; }
.kvt-stat { min-width: 0; padding: var(--space-2) var(--space-1); border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--surface-raised); text-align: center; }
.kvt-stat strong { display: block; font-family: var(--font-display); font-size: var(--text-lg); font-variant-numeric: tabular-nums; font-weight: 700; line-height: 1.35; white-space: nowrap; }
.kvt-stat span { display: block; color: var(--text-2); font-size: var(--text-2xs); line-height: 1.4; }
.kvt-stat--hero { padding: var(--space-3) var(--space-1); }
.kvt-stat--hero strong { font-size: var(--text-xl); }
.kvt-stat--accent strong { color: var(--accent-text); }
`;

/** A row of tiles that wraps. Long labels want a wider tile. */
export function StatTiles({ wide = false, children }: { wide?: boolean; children: ReactNode }) {
  injectStyleOnce('kvt-stat-style', SHEET);
  return <div className={classNames('kvt-stats', wide && 'kvt-stats--wide')}>{children}</div>;
}

type StatTileProps = { v: ReactNode; l: string; accent?: boolean; hero?: boolean };

/** A value over its label. */
export function StatTile({ v, l, accent = false, hero = false }: StatTileProps) {
  return (
    <div className={classNames('kvt-stat', accent && 'kvt-stat--accent', hero && 'kvt-stat--hero')}>
      <strong>{v}</strong>
      <span>{l}</span>
    </div>
  );
}

/** Of a fraction from 0 to 1. */
export const percent = (share = 0) => `${Math.round(share * 100)}%`;
