/** How the organizer's and the administrators' screens are laid out; what stands in them brings its style from the kit. */
export const ORGANIZER_SHEET = `
.org-columns { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-4); align-items: start; }
@media (min-width: 1080px) { .org-columns { grid-template-columns: minmax(0, 1fr) minmax(340px, 420px); } }

.org-brand { display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-4); }
.org-brand__bar { position: absolute; inset: 0 0 auto; height: 3px; border-radius: var(--radius-lg) var(--radius-lg) 0 0; }
.org-brand__text { flex: 1 1 200px; min-width: 0; overflow-wrap: anywhere; }
.org-brand__name { margin: 0; font-family: var(--font-display); font-size: var(--text-xl); line-height: 1.25; }
.org-brand__logo {
  display: grid; flex: none; place-items: center; width: 64px; height: 64px; overflow: hidden; border: 2px solid; border-radius: 50%;
  font-family: var(--font-display); font-size: 26px; font-weight: 700; text-transform: uppercase;
}
.org-brand__logo img { width: 100%; height: 100%; object-fit: cover; }

.org-tiles { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(120px, 45%), 1fr)); gap: var(--space-3); margin: 0; }
.org-tile { display: flex; flex-direction: column-reverse; justify-content: flex-end; gap: 2px; min-width: 0; }
.org-tile dt { color: var(--text-quiet); font: 600 var(--text-2xs)/1.4 var(--font-display); letter-spacing: 0.1em; text-transform: uppercase; }
.org-tile dd { margin: 0; font: 700 var(--text-2xl)/1.15 var(--font-display); font-variant-numeric: tabular-nums; }
.org-tile small { color: var(--text-quiet); font-size: var(--text-sm); font-weight: 500; }

.org-list { margin: 0; padding: 0; list-style: none; }
.org-list:empty { display: none; }
.org-list > li {
  display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-3);
  padding: var(--space-3) 0; border-top: 1px solid var(--line); overflow-wrap: anywhere;
}
.org-list > li:last-child { padding-bottom: 0; }
.org-list__text { flex: 1 1 240px; min-width: 0; }
.org-list__text:not(.org-title) > * + * { margin-top: 4px !important; }
.org-list__wide { flex: 1 0 100%; min-width: 0; }
.org-list__hidden > :not(.org-list__wide) { opacity: 0.6; }
.org-list__marked { margin-inline: calc(-1 * var(--space-3)); padding-inline: var(--space-3) !important; border-radius: var(--radius-md); box-shadow: inset 0 0 0 1px var(--accent-text); }
@media (max-width: 560px) {
  .org-list .bx-row { gap: 6px; }
  .org-list .bx-btn { padding: 0 9px; letter-spacing: 0; }
}
/* One on every row: red as a word, not as a wall. */
.org-delete { color: var(--loss-300); }
.org-title { display: flex; flex-wrap: wrap; align-items: center; gap: 4px var(--space-2); }

.org-chips { display: flex; flex-wrap: wrap; gap: 6px; margin: 0; padding: 0; list-style: none; }
.org-chips li {
  display: inline-flex; flex-wrap: wrap; align-items: center; gap: 2px 6px; min-width: 0; padding: 4px 10px;
  border: 1px solid var(--line-strong); border-radius: var(--radius-md); font-size: var(--text-sm); line-height: 1.4; overflow-wrap: anywhere;
}
.org-chips img { width: 18px; height: 18px; border-radius: 50%; object-fit: cover; }
.org-dot { width: 10px; height: 10px; flex: none; border-radius: 50%; }

.org-strip { padding: var(--space-3) var(--space-4); border: 1px solid var(--accent-line); border-radius: var(--radius-lg); background: var(--accent-soft); }
.org-activity { margin: 0; padding: 0; max-height: 300px; list-style: none; }
.org-activity li { display: flex; align-items: center; gap: var(--space-3); padding: 6px 0; border-bottom: 1px solid var(--line); font-size: var(--text-sm); }
.org-activity li:last-child { border-bottom: 0; }
.org-activity__text { flex: 1; min-width: 0; overflow-wrap: anywhere; }
.org-changes { margin: 0; padding: 0; list-style: none; font-variant-numeric: tabular-nums; line-height: 1.7; overflow-wrap: anywhere; }

.org-fields { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(260px, 100%), 1fr)); gap: var(--space-3); align-items: start; }
.org-numbers { display: grid; grid-template-columns: repeat(auto-fit, minmax(110px, 1fr)); gap: var(--space-3); align-items: start; }
.org-tagform { display: grid; grid-template-columns: minmax(0, 2fr) minmax(70px, 1fr) auto auto; gap: var(--space-2) var(--space-3); align-items: end; }
@media (max-width: 560px) { .org-tagform { grid-template-columns: repeat(2, minmax(0, 1fr)); } }
/* As text fields name themselves. */
.org-label {
  display: block; margin-bottom: 6px; padding: 0; color: var(--text-quiet);
  font: 600 var(--text-2xs)/1.3 var(--font-display); letter-spacing: 0.1em; text-transform: uppercase;
}
.org-fields__wide { grid-column: 1 / -1; }
.org-check { display: grid; grid-template-columns: 20px minmax(0, 1fr); gap: var(--space-3); cursor: pointer; font-size: var(--text-sm); line-height: 1.5; }
.org-check input { width: 20px; height: 20px; margin: 1px 0 0; accent-color: var(--accent); }
.org-poster { width: 72px; height: 96px; border: 1px solid var(--line); border-radius: var(--radius-md); object-fit: cover; }
`;
