/**
 * Styles for the team match block, kept as a string that has to be put into the page to work. The
 * root is a size container, so the narrow rules follow the width of the block, not of the window,
 * and apply only to elements inside it. They have the same specificity as the wide ones and win by
 * coming later: keep them last. The form hides its outline because showForm focuses the form
 * itself, and the scroll margins hold focused controls clear of the sticky end row. Steppers clip
 * their overflow, so the focus outline of their buttons is drawn inward.
 */
export const TEAM_MATCH_SHEET = `
.bx-tmatch { container-type: inline-size; }
.bx-tmatch__head {
  display: grid; grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr); align-items: center; gap: var(--space-3);
  font-size: var(--text-lg); line-height: 1.25;
}
.bx-tmatch__head > :first-child { justify-self: end; }
.bx-tmatch__score {
  font-family: var(--font-display); font-size: 44px; font-weight: var(--weight-bold); font-variant-numeric: tabular-nums;
  line-height: 1; white-space: nowrap;
}
.bx-tmatch__rule { font-family: var(--font-sans); font-weight: 400; letter-spacing: 0; text-transform: none; }
.bx-tmatch__chips { display: flex; align-items: center; align-content: start; flex-wrap: wrap; gap: var(--space-2); }
/* Whoever stands at the left above wins at the left here. */
.bx-tmatch__scores { display: grid; grid-template-columns: repeat(2, minmax(0, 1fr)); gap: var(--space-2) var(--space-4); }
.bx-tmatch__lines, .bx-tmatch__boards { margin: 0; padding: 0; list-style: none; }
.bx-tmatch__lines { font-size: var(--text-sm); line-height: 1.6; overflow-wrap: anywhere; }
.bx-tmatch__label { font-size: var(--text-sm); white-space: nowrap; }

.bx-tmatch__pick {
  display: grid; grid-template-columns: 128px minmax(0, 1fr) auto minmax(0, 1fr); align-items: center; gap: var(--space-2);
}
.bx-tmatch__pick--head { align-items: end; font-size: var(--text-sm); font-weight: var(--weight-semibold); line-height: 1.3; overflow-wrap: anywhere; }
.bx-tmatch__vs, .bx-tmatch__pick--head > :nth-child(3) { width: 20px; color: var(--text-quiet); font-size: var(--text-xs); text-align: center; }

.bx-tmatch__boards > li { border-top: 1px solid var(--line); }
.bx-tmatch__board { display: grid; grid-template-columns: 64px minmax(0, 1fr) auto; align-items: center; gap: var(--space-2); min-height: 48px; padding: 6px 0; }
.bx-tmatch__result { color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; overflow-wrap: anywhere; }
.bx-tmatch__result b { color: var(--text-1); }
.bx-tmatch__points { color: var(--text-1); font-family: var(--font-mono); font-variant-numeric: tabular-nums; white-space: nowrap; }

/* The line above the buttons may grow by one when the score changes: they are still in view then. */
.bx-tmatch__form, .bx-tmatch__lineup { outline: none; scroll-margin-block: var(--space-4) 40px; }
.bx-tmatch__form { display: grid; gap: var(--space-3); padding: var(--space-3) 0 var(--space-4); }
/* On a phone two long team names push the end of the form out of sight. */
.bx-tmatch__end { position: sticky; bottom: 0; z-index: 1; padding-block: 6px; background: var(--surface-card); }
.bx-tmatch__form :is(button, select), .bx-tmatch__lineup select { scroll-margin-bottom: 96px; }
.bx-tmatch__side {
  display: grid; grid-template-columns: minmax(0, 1fr) minmax(0, 1.4fr); align-items: center; gap: var(--space-2) var(--space-3);
  min-width: 0; margin: 0; padding: var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--surface-raised);
}
.bx-tmatch__who { display: flex; align-items: baseline; justify-content: space-between; gap: var(--space-3); }
.bx-tmatch__team { min-width: 0; font-weight: var(--weight-semibold); overflow-wrap: anywhere; }
.bx-tmatch__steppers { grid-column: 1 / -1; display: grid; grid-template-columns: repeat(auto-fit, minmax(138px, 1fr)); gap: var(--space-2); }
.bx-tmatch__stepper {
  display: grid; grid-template-columns: 40px minmax(0, 1fr) 40px; align-items: center; height: 40px; overflow: hidden;
  border: 1px solid var(--line-strong); border-radius: var(--radius-md); color: var(--text-2); font-size: var(--text-sm); text-align: center; white-space: nowrap;
}
.bx-tmatch__stepper button { height: 100%; border: 0; background: var(--ink-500); color: var(--text-1); font-size: 18px; line-height: 1; cursor: pointer; }
.bx-tmatch__stepper button:disabled { color: var(--text-4); cursor: not-allowed; }
.bx-tmatch__stepper button:focus-visible { outline-offset: -3px; }
.bx-tmatch__count { color: var(--text-1); font-weight: var(--weight-bold); }

@container (max-width: 520px) {
  /* Beside the score a long name would break into pieces. */
  .bx-tmatch__head { grid-template-columns: minmax(0, 1fr); justify-items: center; gap: var(--space-2); font-size: var(--text-base); }
  .bx-tmatch__head > :first-child { justify-self: center; }
  .bx-tmatch__score { font-size: 32px; }
  .bx-tmatch__scores { grid-template-columns: minmax(0, 1fr); }
  .bx-tmatch__pick { grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr); }
  .bx-tmatch__pick > :first-child { grid-column: 1 / -1; }
  /* Both sides and the buttons below them fit one screen of a phone. */
  .bx-tmatch__form { gap: var(--space-2); }
  .bx-tmatch__form .bx-btn { padding-inline: 10px; }
  .bx-tmatch__side { grid-template-columns: minmax(0, 1fr); padding: var(--space-2); }
  .bx-tmatch__steppers { grid-template-columns: repeat(2, minmax(0, 1fr)); }
  .bx-tmatch__stepper { grid-template-columns: 38px minmax(0, 1fr) 38px; height: 38px; font-size: var(--text-xs); }
}
`;
