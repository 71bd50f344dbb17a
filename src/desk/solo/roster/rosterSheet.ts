/** The look of the lists on the roster tab. */
export const ROSTER_SHEET = `
.bx-roster { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-4); }
.bx-roster[hidden] { display: none; }
.bx-roster__stack { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-4); }
.bx-roster__stack .bx-roster__stack { gap: var(--space-3); }
.bx-roster__stack p { margin: 0; }
.bx-roster__stack > .bx-btn { justify-self: start; }
.bx-roster__hint { color: var(--text-2); font-size: var(--text-sm); line-height: 1.5; }
.bx-roster__heading { margin: 0; color: var(--text-2); font-size: var(--text-sm); font-weight: 600; line-height: 1.4; }

.bx-roster__add { display: flex; flex-wrap: wrap; align-items: flex-end; gap: var(--space-3); }
.bx-roster__add > .bx-field { flex: 1 1 280px; }
.bx-roster__add .bx-btn { height: 42px; }
.bx-roster__decks { display: flex; flex: none; flex-direction: column; gap: 6px; margin: 0; padding: 0; border: 0; }
.bx-roster__decks > div { display: flex; overflow: hidden; border: 1px solid var(--line-strong); border-radius: var(--radius-md); }
.bx-roster__decks button {
  width: 44px; height: 40px; border: 0; background: var(--ink-800); color: var(--text-2); font-weight: 700; cursor: pointer;
}
.bx-roster__decks button[aria-pressed='true'] { background: var(--accent); box-shadow: inset 0 0 0 1px var(--accent-text); color: var(--text-on-accent); }
.bx-roster__decks button:focus-visible { outline-offset: -3px; }

.bx-roster__list { margin: 0; padding: 0; list-style: none; }
/* The padding leaves room for the rings around avatars; the height cuts a row in half. */
.bx-roster__list--scroll { max-height: 486px; padding: 0 3px; }
.bx-roster__row {
  display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-3); min-height: 56px; padding: var(--space-2) 0;
  border-top: 1px solid var(--line);
}
.bx-roster__list--columns { --ground: var(--surface-raised); display: grid; grid-template-columns: repeat(auto-fill, minmax(min(260px, 100%), 1fr)); gap: 0 var(--space-4); }
.bx-roster__list:not(.bx-roster__list--scroll) > :first-child { border-top: 0; }
.bx-roster__row--short { flex-wrap: nowrap; min-height: 36px; padding: 4px 6px; font-size: var(--text-sm); }
.bx-roster__row--out > :not(.bx-roster__marks, .bx-roster__editor) { opacity: 0.5; }
.bx-roster__row .bx-seed { min-width: 42px; }
.bx-roster__row .bx-roster__pending { border-style: dashed; color: var(--text-quiet); }
.bx-roster__who { display: flex; flex: 1 1 180px; flex-direction: column; min-width: 0; }
.bx-roster__name { min-width: 0; overflow: hidden; font-weight: 600; text-overflow: ellipsis; white-space: nowrap; }
.bx-roster__name, .bx-roster__who .bx-team__name { font-size: var(--text-md); }
.bx-roster__row--short .bx-roster__name { font-size: inherit; }
.bx-roster__sub { min-width: 0; overflow: hidden; color: var(--text-quiet); font-size: var(--text-xs); text-overflow: ellipsis; white-space: nowrap; }
.bx-roster__marks { display: flex; flex-wrap: wrap; align-items: center; gap: 6px; }
/* A ghost button shows only its text, which stands in line with the rest of the row. */
.bx-roster__marks > .bx-btn--ghost:last-child { margin-right: -13px; }
.bx-roster__row > [role='alert'] { flex-basis: 100%; text-align: right; }
@media (max-width: 560px) {
  .bx-roster__row { row-gap: 0; }
  .bx-roster__row > [role='alert'] { text-align: left; }
  .bx-roster__marks > .bx-btn--ghost:first-child { margin-left: -13px; }
}
/* A laptop shows a long roster: its rows are low, with the record beside the name. */
@media (min-width: 1000px) {
  .bx-roster__row { min-height: 44px; padding: 4px 0; }
  .bx-roster__who .bx-team__info { flex-direction: row; align-items: baseline; gap: var(--space-3); }
  .bx-roster__who .bx-team__sub { flex: none; }
}
.bx-roster__beys { display: flex; flex-wrap: wrap; gap: 4px 10px; }
.bx-roster__editor { flex-basis: 100%; min-width: 0; padding: var(--space-3) 0 var(--space-4); }
.bx-roster__dot { width: 10px; height: 10px; flex: none; border: 1px solid var(--line-strong); border-radius: 50%; }
.bx-roster__warning {
  display: grid; gap: var(--space-2); padding: var(--space-3); border: 1px solid var(--draw); border-radius: var(--radius-md);
  background: var(--draw-soft); font-size: var(--text-sm); line-height: 1.5; overflow-wrap: anywhere;
}
.bx-roster__start {
  display: flex; flex-wrap: wrap; align-items: center; justify-content: space-between; gap: var(--space-3);
  padding-top: var(--space-4); border-top: 1px solid var(--line);
}
`;
