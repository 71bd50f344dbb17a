/**
 * Styles the set-up and knockout screens as one string of CSS. The class names are the link to the
 * components: a rename here has to be made in the markup, too, as no type checks it. Colours, gaps
 * and radii come from custom properties, so this sheet depends on their being defined elsewhere.
 * Grids fold to fewer columns by their minimum widths, and rules up to 560px tighten the rest for
 * phones. The root's scroll padding belongs to the sticky next-step bar: it keeps focused or
 * scrolled-to content from ending up behind it, so a taller bar needs more.
 */
export const PHASES_SHEET = `
.bx-chips { min-width: 0; margin: 0; padding: 0; border: 0; }
.bx-chips legend { padding: 0; }
.bx-phase__count { display: flex; flex-wrap: wrap; align-items: flex-end; gap: var(--space-2) var(--space-4); }
.bx-phase__count .bx-field { width: 112px; }
.bx-phase__count > :last-child { display: flex; flex: 1 1 200px; align-items: center; min-height: 42px; }

/* The next step stays in sight at the lower edge of the screen while the set-up above it is read. */
.bx-phase__next {
  position: sticky; bottom: var(--space-2); z-index: 3; display: flex; flex-wrap: wrap; align-items: center; justify-content: flex-end;
  gap: var(--space-2) var(--space-3); padding: var(--space-3) var(--pad-card); border: 1px solid var(--line-strong);
  border-radius: var(--radius-lg); background: var(--surface-raised); box-shadow: var(--shadow-lg);
}
.bx-phase__next > p { flex: 1 1 260px; max-width: none; margin: 0 !important; }
@media (max-width: 560px) {
  .bx-phase__next > .bx-hint { display: none; }
  .bx-phase__next .bx-btn { flex: 1 1 auto; padding: 0 8px; letter-spacing: 0; }
}
:root:has(.bx-phase__next) { scroll-padding-bottom: 96px; }

.bx-phase__picker { display: flex; flex-wrap: wrap; align-items: flex-end; justify-content: space-between; gap: var(--space-3); }
.bx-phase__picker > .bx-field { flex: 1 1 200px; max-width: 320px; }
@media (max-width: 560px) { .bx-phase__picker > .bx-field { max-width: none; } }
.bx-phase__groups { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(520px, 100%), 1fr)); gap: var(--space-4); align-items: start; }
.bx-phase__done {
  display: flex; flex-wrap: wrap; align-items: center; justify-content: space-between; gap: var(--space-3); padding: var(--space-4);
  border: 1px solid var(--win); border-radius: var(--radius-lg); background: var(--win-soft);
}
.bx-phase__done > :first-child { flex: 1 1 360px; }

.bx-card__head:has(> .bx-phase__actions) { flex-wrap: wrap; }
.bx-phase__actions { margin-left: auto; scroll-margin-top: var(--space-5); }
.bx-phase__actions:has(> .bx-btn--ghost:last-child) { margin-right: -13px; }
/* A long team name takes a second line: it is what the press is about. */
.bx-phase__actions .bx-btn { height: auto; min-height: 40px; padding-block: 6px; white-space: normal; }

.bx-phase__boxes { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(260px, 100%), 1fr)); gap: var(--space-3); }
.bx-phase__box { min-width: 0; padding: var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--surface-raised); }
.bx-phase__box--open { border-color: var(--loss); }
/* As high with a team picked as without one: the teams must not move under the finger. */
.bx-phase__moving { min-height: 1.5em; }
@media (max-width: 560px) { .bx-phase__moving { min-height: 4.5em; } }
.bx-phase__teams { display: grid; grid-template-columns: minmax(0, 1fr); gap: 2px; margin: var(--space-2) 0 0; padding: 0; list-style: none; }
.bx-phase__team {
  width: 100%; min-height: 36px; padding: 4px 8px; border: 1px solid transparent; border-radius: var(--radius-sm); background: none;
  color: inherit; font-size: var(--text-sm); text-align: left; cursor: pointer;
}
.bx-phase__team[aria-pressed='true'] { border-color: var(--accent-text); background: var(--accent-soft); }
.bx-phase__team:disabled { cursor: default; }
@media (hover: hover) { .bx-phase__team:hover:not(:disabled) { background: var(--ink-500); } }
@media (pointer: coarse) { .bx-phase__team { min-height: 44px; } }

.bx-phase__pairs { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); margin: var(--space-2) 0 0; padding: 0; list-style: none; font-size: var(--text-sm); }
.bx-phase__pair { display: grid; grid-template-columns: 34px minmax(0, 1fr); gap: 2px var(--space-2); align-items: center; padding-bottom: var(--space-2); border-bottom: 1px solid var(--line); }
.bx-phase__pair:last-child { padding-bottom: 0; border-bottom: 0; }
.bx-phase__label { color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-xs); }
`;
