/**
 * Holds the styles of the team editor as one CSS string. A member's fields share a six-column
 * grid, and the handle is pinned to column 5, so it stays there when an element before it is
 * absent. Up to 620px the grid shrinks to four columns and the fields wrap; that block must stay
 * last, because the grid rules it overrides are just as specific. There the `+` rule widens a
 * handle only if it directly follows the name, so the order of the markup matters.
 */
export const TEAM_EDITOR_SHEET = `
.bx-team-editor__team { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(260px, 100%), 1fr)); gap: var(--space-3); align-items: start; }
.bx-team-editor__rows { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); margin: 0; padding: 0; list-style: none; }
.bx-team-editor__findings { display: grid; gap: 6px; }
.bx-team-editor__findings:empty { display: none; }
.bx-member { display: grid; grid-template-columns: minmax(0, 1fr); gap: 6px; }
.bx-member__fields { display: grid; grid-template-columns: 40px 64px minmax(0, 1fr) auto minmax(0, 0.7fr) 108px; align-items: center; gap: var(--space-2); }
.bx-member__fields > .bx-member__handle { grid-column: 5; }
.bx-member__fields > .bx-btn { padding: 0 8px; }
.bx-member__star {
  width: 40px; height: 40px; border: 1px solid var(--line-strong); border-radius: var(--radius-md);
  background: var(--ink-800); color: var(--text-quiet); font-size: 18px; line-height: 1; cursor: pointer;
}
.bx-member__star[aria-pressed='true'] { border-color: var(--accent-text); background: var(--accent-soft); color: var(--accent-text); }
.bx-member__label { color: var(--text-quiet); font-size: var(--text-xs); font-weight: 600; }
@media (max-width: 620px) {
  .bx-member { padding-bottom: var(--space-3); border-bottom: 1px solid var(--line); }
  .bx-member__fields { grid-template-columns: 40px minmax(0, 1fr) auto auto; }
  .bx-member__label { grid-column: 2 / 4; }
  .bx-member__fields > .bx-btn { grid-area: 1 / 4; }
  .bx-member__fields > .bx-member__name { grid-column: 1 / 5; }
  /* Beside the avatar of an account that was found, else over the whole width. */
  .bx-member__fields > .bx-member__handle { grid-column: 2 / 5; }
  .bx-member__fields > .bx-member__name + .bx-member__handle { grid-column: 1 / 5; }
}
`;
