/*
 * Holds the CSS shared by the ranking rows, the rules explainer and its points table, and offers
 * one function to put it on the page. Importing the module adds nothing by itself; the classes
 * have their look only after that function has run.
 */
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

/**
 * The children of a .kvt-rank row are positioned, so those that follow the bar in the markup paint
 * over it. The bar itself has to stay absolute, or it would take up room in the row as a child of
 * its own; it is pinned to the left edge, with its width left open, and lets presses through. In
 * the explainer, min-width: 0 lets the grid cell shrink below the table's width, so that
 * .kvt-points__scroll can scroll.
 */
const SHEET = `
.kvt-rank { overflow: hidden; }
.kvt-rank > * { position: relative; }
.kvt-rank__bar { position: absolute !important; inset: 0 auto 0 0; pointer-events: none; }
.kvt-rank__place { flex: none; width: 30px; color: var(--text-2); text-align: center; font-family: var(--font-mono); font-variant-numeric: tabular-nums; }
.kvt-rank__place--medal { font-size: 20px; }
.kvt-rank--mine { background: color-mix(in srgb, var(--accent) 10%, transparent); }
.kvt-rank--provisional { opacity: 0.6; }
.kvt-rank__negative { color: var(--text-quiet); }
.kvt-linkcard { border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-card); }

.kvt-explain summary { width: fit-content; padding: 10px 0; color: var(--accent-text); cursor: pointer; font-size: var(--text-sm); font-weight: 600; list-style: none; }
.kvt-explain summary::-webkit-details-marker { display: none; }
.kvt-explain summary::after { content: ' ▾'; }
.kvt-explain[open] summary::after { content: ' ▴'; }
.kvt-explain ul { display: flex; flex-direction: column; gap: var(--space-4); margin: 0; padding: 0; list-style: none; }
.kvt-explain li { display: grid; grid-template-columns: 28px minmax(0, 1fr); gap: 2px 8px; color: var(--text-2); font-size: var(--text-sm); line-height: 1.5; }
.kvt-explain li > strong { color: var(--text-1); font-size: var(--text-base); }
.kvt-explain li > div { grid-column: 2; min-width: 0; }
.kvt-explain__note { margin: var(--space-4) 0 0; color: var(--text-quiet); font-size: var(--text-xs); line-height: 1.5; }
.kvt-points { width: 100%; margin: 8px 0; border-collapse: collapse; font-size: var(--text-xs); font-variant-numeric: tabular-nums; }
.kvt-points :is(th, td) { padding: 6px 4px; border-bottom: 1px solid var(--line); text-align: right; font-weight: 500; white-space: nowrap; }
.kvt-points :is(th, td):first-child { padding-left: 0; text-align: left; color: var(--text-1); }
.kvt-points__scroll { overflow-x: auto; }
`;

export const injectRankingStyle = () => injectStyleOnce('kvt-ranking-style', SHEET);
