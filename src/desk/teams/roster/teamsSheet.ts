/**
 * Holds the styles of the teams list as one CSS string, along with checkbox and choice classes
 * that the withdraw dialog uses too. The list has one column, and two from 1500px; a row has
 * three, and up to 720px the actions drop below the first two. These media blocks follow the rules
 * they override and win by order alone. `minmax(0, 1fr)` lets a column shrink where a plain `1fr`
 * would grow with a long name. In `bx-check--lines` the hint is put into column 2, under the bold
 * line, or it would fall under the input.
 */
export const TEAMS_SHEET = `
/* What went wrong stays in sight: the row that was pressed may be far down. */
.bx-teams__trouble {
  position: sticky; top: var(--space-2); z-index: 3; padding: var(--space-2) var(--space-3); border: 1px solid var(--draw);
  border-radius: var(--radius-lg); background: var(--surface-raised); box-shadow: var(--shadow-lg);
}
.bx-teams__trouble > span { flex: 1 1 240px; }
.bx-teams { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); margin: 0; padding: 0; list-style: none; }
@media (min-width: 1500px) { .bx-teams { grid-template-columns: repeat(2, minmax(0, 1fr)); } }
.bx-teams__row {
  display: grid; grid-template-columns: 48px minmax(0, 1fr) auto; gap: var(--space-2) var(--space-3); align-items: start;
  padding: var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md); background: var(--surface-raised);
}
.bx-teams__row--out { background: transparent; }
.bx-teams__who { display: grid; grid-template-columns: minmax(0, 1fr); gap: 4px; min-width: 0; }
.bx-teams__members { display: flex; flex-wrap: wrap; gap: 2px var(--space-3); margin: 0; padding: 0; list-style: none; font-size: var(--text-sm); line-height: 1.5; }
.bx-teams__members li { min-width: 0; overflow-wrap: anywhere; }
.bx-teams__dim { color: var(--text-quiet); }
.bx-teams__counts { display: flex; flex-wrap: wrap; gap: 0 var(--space-3); }
.bx-teams__actions { justify-content: flex-end; }
@media (max-width: 720px) {
  .bx-teams__row { grid-template-columns: 48px minmax(0, 1fr); }
  .bx-teams__actions { grid-column: 1 / 3; justify-content: flex-start; }
}
.bx-top-teams { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); padding: var(--space-3); border: 1px solid var(--line); border-radius: var(--radius-md); font-size: var(--text-sm); }
.bx-top-teams p { margin: 0; }
.bx-official { gap: 0 var(--space-2); color: var(--text-2); font-size: var(--text-xs); }
/* Words in a line of words, with room for a finger. */
.bx-official .bx-btn { padding: 0 6px; color: var(--accent-text); font-size: var(--text-xs); letter-spacing: 0; }
.bx-official > .bx-btn:first-child { margin-left: -7px; }
.bx-official a { color: var(--win); font-weight: 600; }
.bx-teams__fold { min-height: 40px; cursor: pointer; color: var(--text-2); font-size: var(--text-sm); font-weight: 600; line-height: 40px; }
/* On a phone the ways in stand under the title. */
.bx-card__head:has(> .bx-teams__ways) { flex-wrap: wrap; }
.bx-teams__find { flex: 1 1 200px; max-width: 320px; }
.bx-check { display: inline-flex; align-items: flex-start; gap: var(--space-2); min-width: 0; font-size: var(--text-sm); line-height: 1.5; cursor: pointer; }
.bx-check input { flex: none; width: 18px; height: 18px; margin: 1px 0 0; accent-color: var(--accent); }
.bx-check--lines { display: grid; grid-template-columns: 18px minmax(0, 1fr); gap: 2px var(--space-2); }
.bx-check--lines .bx-hint { grid-column: 2; }
.bx-team-choice { display: grid; gap: var(--space-3); min-width: 0; margin: 0; padding: 0; border: 0; }
.bx-team-choice legend { margin-bottom: var(--space-2); padding: 0; }
.bx-pasted { display: grid; gap: 6px; max-height: 260px; margin: 0; padding: 0; list-style: none; font-size: var(--text-sm); line-height: 1.5; overflow-wrap: anywhere; }
`;
