/*
 * Holds the styles of the team match views as one string and hands it to `injectStyleOnce` through
 * a hook. State comes from the markup: `data-won` fills a dot or marks a board's winner,
 * `data-leads` colours the leading tally, and `aria-pressed` outlines a picked player. The
 * captain's closing block sticks to the bottom only while its first child is enabled. The
 * landscape rules for low screens stand last because they override earlier rules of equal weight.
 */
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';

/** What only team matches show; the rest is the judge's own sheet. */
const SHEET = `
.kvt-dots { display: inline-flex; flex: none; gap: 3px; }
.kvt-dots i { width: 8px; height: 8px; border: 1.5px solid var(--text-quiet); border-radius: 50%; }
.kvt-dots i[data-won] { border-color: var(--accent); background: var(--accent); }

.kvt-teams { display: grid; grid-template-columns: 1fr auto 1fr; gap: 6px var(--space-3); align-items: start; text-align: center; }
.kvt-teams__team { display: flex; flex-direction: column; align-items: center; gap: 6px; min-width: 0; font-size: var(--text-base); line-height: 1.3; }
.kvt-teams__mark { display: flex; flex: none; align-items: center; gap: 6px; }
.kvt-teams__team b { display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; overflow-wrap: anywhere; }
.kvt-teams__tally { display: flex; flex-direction: column; order: 1; font: 700 34px / 1.1 var(--font-mono); font-variant-numeric: tabular-nums; }
.kvt-teams__tally small { color: var(--text-quiet); font: 600 var(--text-2xs) / 1.4 var(--font-display); letter-spacing: var(--tracking-wider); text-transform: uppercase; }
.kvt-teams__tally [data-leads] { color: var(--accent-text); }
.kvt-teams__label { grid-column: 1 / -1; order: 3; color: var(--text-quiet); font-size: var(--text-xs); }

.kvt-board__team { display: flex; align-items: center; justify-content: center; gap: 6px; height: 18px; color: var(--text-2); font-size: var(--text-xs); }
.kvt-board__team > span:not(.kvt-dots) { min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }

.kvt-boards { display: flex; flex-direction: column; gap: 6px; margin: 0; padding: 0; font-size: var(--text-sm); list-style: none; }
.kvt-boards li { display: grid; grid-template-columns: 1.6em 1fr 2.4em 1fr; gap: 5px; align-items: baseline; }
.kvt-boards li > span:nth-child(2) { text-align: right; }
.kvt-boards li > span { min-width: 0; overflow-wrap: anywhere; }
.kvt-boards [data-won] { color: var(--accent-text); font-weight: 700; }
.kvt-boards__points { color: var(--text-2); font-family: var(--font-mono); text-align: center; }
.kvt-boards small { grid-column: 2 / -1; color: var(--text-quiet); text-align: center; }

.kvt-undo-board {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-2); height: 40px; padding: 0 4px 0 12px;
  border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--ink-600); font-size: var(--text-sm); line-height: 1.2;
}
.kvt-undo-board > span { display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; }
.kvt-undo-board .bx-btn { flex: none; height: 32px; }

.kvt-winner { display: flex; align-items: center; gap: var(--space-3); font-size: var(--text-lg); }
.kvt-winner > :last-child { min-width: 0; overflow-wrap: anywhere; }
.kvt-winner b { color: var(--accent-text); }

.kvt-captain { display: flex; align-items: center; gap: var(--space-3); }
.kvt-captain__team { display: flex; flex: 1; flex-direction: column; align-items: flex-start; gap: 4px; min-width: 0; overflow-wrap: anywhere; }
.kvt-captain__title { display: flex; align-items: center; gap: var(--space-3); margin: 0; font-size: var(--text-xl); line-height: 1.2; }
.kvt-captain__title > span:last-child { display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; overflow-wrap: anywhere; }
.kvt-captain__text { margin: 0; color: var(--text-2); line-height: 1.45; }
.kvt-captain__end { display: flex; flex-direction: column; gap: 4px; padding: var(--space-2) 0; background: var(--bg-app); }
/* Until then it would cover those who can be chosen. */
.kvt-captain__end:has(> :first-child:enabled) { position: sticky; bottom: 0; z-index: 1; }

.kvt-order { display: flex; flex-direction: column; gap: 6px; margin: 0; padding: 0; list-style: none; }
.kvt-order__row { display: flex; align-items: center; gap: 4px; min-height: 52px; padding: 3px 4px 3px 12px; border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--surface-card); }
.kvt-order__no { flex: none; width: 2em; color: var(--accent-text); font-family: var(--font-mono); }
.kvt-order__name { flex: 1; min-width: 0; font-weight: 600; overflow-wrap: anywhere; }
.kvt-order__row button { flex: none; width: 44px; height: 44px; border: 0; border-radius: var(--radius-md); background: var(--ink-500); color: var(--text-1); font-size: 16px; cursor: pointer; }
.kvt-order__row button:disabled { opacity: 0.3; }
.kvt-pick {
  min-height: 56px; padding: 6px 14px; border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--ink-500); color: var(--text-1);
  font: 600 var(--text-md) / 1.3 var(--font-sans); text-align: left; overflow-wrap: anywhere; cursor: pointer;
}
.kvt-pick[aria-pressed='true'] { border-color: var(--accent); box-shadow: inset 0 0 0 1px var(--accent); }
.kvt-pick:disabled { opacity: 0.45; cursor: default; }

@media (orientation: landscape) and (max-height: 560px) {
  .kvt-board__team { justify-content: flex-start; }
  .kvt-teams__team { flex-direction: row; justify-content: center; text-align: left; }
  .kvt-captain__end { flex-direction: row; }
  .kvt-captain__end > :last-child { flex: none; width: auto; height: 48px; }
}
`;

/**
 * A view that uses these classes has to call this, and colours, spacing and fonts come from custom
 * properties that must be defined elsewhere on the page. The rules also count on the order of
 * elements: a row of `.kvt-boards` has four columns, with its second span aligned right and a
 * `small` running from the second column to the end. In `.kvt-captain__end` the first child
 * decides about sticking, and the last one gets a fixed height in low landscape.
 */
export const useTeamSheet = () => injectStyleOnce('kvt-team-style', SHEET);
