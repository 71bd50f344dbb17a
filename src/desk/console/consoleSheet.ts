/** How the console's own screens are laid out; what stands in them brings its style from the kit. */
export const CONSOLE_SHEET = `
.desk-header {
  display: flex; flex-wrap: wrap; align-items: flex-start; justify-content: space-between; gap: var(--space-3) var(--space-5);
  margin-bottom: var(--space-5);
}
.desk-header__event { flex: 1 1 320px; min-width: 0; }
.desk-header__title {
  margin: 2px 0 var(--space-2); overflow-wrap: anywhere;
  font-family: var(--font-display); font-size: clamp(22px, 3.2vw, 30px); font-weight: 700; line-height: 1.2; text-wrap: balance;
}
.desk-header__brand, .desk-header__line { display: flex; flex-wrap: wrap; align-items: center; gap: 4px var(--space-3); }
.desk-header__brand { min-height: 22px; margin-top: -4px; }
/* "Offline" takes the line's place on a phone: there, too, nothing moves under a finger. */
@media (max-width: 560px) { .desk-header__brand:has(output) > :first-child { display: none; } }
.desk-header__line .desk-header__title { margin: 0; font-size: clamp(20px, 2.2vw, 26px); }
.desk-brand { display: flex; align-items: center; gap: var(--space-3); }
.desk-brand .desk-header__title { margin-bottom: 0; }
@media (max-width: 420px) { .desk-brand img { display: none; } }
.desk-actions { display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2); }
@media (max-width: 560px) {
  .desk-actions { gap: 6px; }
  .desk-actions .bx-btn { padding: 0 8px; letter-spacing: 0; }
}

.desk-columns { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-4); align-items: start; }
@media (min-width: 1080px) {
  .desk-columns--two, .desk-columns--settings { grid-template-columns: minmax(0, 1fr) minmax(340px, 420px); }
  /* The setup stands at the left of the two smaller cards. */
  .desk-columns--settings { grid-template-rows: auto 1fr; }
  .desk-columns--settings > * { grid-column: 2; }
  .desk-columns--settings > :nth-child(2) { grid-area: 1 / 1 / span 2; }
}

.desk-fields { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(200px, 100%), 1fr)); gap: var(--space-3); }
.desk-fields--short { grid-template-columns: repeat(auto-fit, minmax(min(110px, 100%), 1fr)); }
.desk-cards { container-type: inline-size; }
.desk-cards > div { display: grid; gap: var(--space-2); }
@container (min-width: 460px) { .desk-cards > div { grid-template-columns: repeat(2, minmax(0, 1fr)); } }
@container (min-width: 600px) { .desk-cards--3 > div { grid-template-columns: repeat(3, minmax(0, 1fr)); } }
@container (min-width: 900px) { .desk-cards--4 > div { grid-template-columns: repeat(4, minmax(0, 1fr)); } }
.desk-radio { transition: border-color var(--dur-fast) var(--ease-out); }
.desk-radio__line { color: var(--text-2); font-size: var(--text-sm); line-height: 1.4; }
.desk-radio:disabled { opacity: 0.5; cursor: not-allowed !important; }
.desk-radio--checked { border-color: var(--accent-text) !important; background: var(--accent-soft) !important; }
@media (hover: hover) { .desk-radio:hover:not(:disabled) { border-color: var(--accent-line) !important; } }

.desk-chain { display: flex; flex-direction: column; margin: 0; padding: 0; list-style: none; }
.desk-chain li { display: flex; align-items: center; gap: var(--space-2); min-height: 44px; border-bottom: 1px solid var(--line); }
.desk-chips { min-width: 0; margin: 0; padding: 0; border: 0; }
.desk-switch { display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-2) var(--space-3); }
.desk-switch p { flex: 1 1 260px; }
.desk-check { display: grid; grid-template-columns: 20px minmax(0, 1fr); gap: 2px var(--space-3); cursor: pointer; }
.desk-check input { grid-row: span 2; width: 20px; height: 20px; margin: 1px 0 0; accent-color: var(--accent); }

.desk-list { display: flex; flex-direction: column; margin: 0 0 var(--space-3); padding: 0; list-style: none; }
.desk-list li {
  display: flex; flex-wrap: wrap; align-items: center; justify-content: space-between; gap: var(--space-2);
  padding: var(--space-3) 0; border-bottom: 1px solid var(--line);
}
.desk-list li:first-child { padding-top: 0; }
.desk-list__text { flex: 1 1 180px; min-width: 0; overflow-wrap: anywhere; }

.desk-notice {
  display: flex; flex-wrap: wrap; align-items: center; justify-content: space-between; gap: var(--space-3);
  padding: var(--space-3) var(--space-4); border: 1px solid var(--line-strong); border-radius: var(--radius-lg);
  background: var(--surface-raised); font-size: var(--text-sm); line-height: 1.5;
}
.desk-notice--accent { border-color: var(--accent-line); }
.desk-notice--loss { border-color: var(--loss); background: var(--loss-soft); }
.desk-notice__text { flex: 1 1 300px; min-width: 0; overflow-wrap: anywhere; }
/* One notice may speak of several rounds or matches. */
.desk-notice__text > :is(div, section):not(:first-child) { margin-top: var(--space-2); }
.desk-notice .bx-badge { margin-right: 6px; }
.desk-notices { display: flex; flex-direction: column; gap: var(--space-3); margin-bottom: var(--space-4); }
.desk-notices:empty { display: none; }
.desk-details { margin: var(--space-2) 0 0; padding-left: var(--space-4); font-family: var(--font-mono); font-size: var(--text-xs); }
.desk-share { display: flex; flex-wrap: wrap; align-items: center; gap: var(--space-4); }
.desk-share > div { flex: 1 1 220px; min-width: 0; }

.desk-sync { position: relative; display: inline-flex; }
.desk-sync__text {
  position: absolute; z-index: 5; top: calc(100% + 6px); right: 0; width: max-content; max-width: min(320px, 80vw);
  padding: 6px 10px; border: 1px solid var(--line-strong); border-radius: var(--radius-md);
  background: var(--surface-raised); box-shadow: var(--shadow-md); font-size: var(--text-xs); line-height: 1.4;
}
.desk-sync__text:empty { display: none; }
/* On a phone the button stands at the left edge, right above the tabs: the message takes the width of the row, over it. */
@media (max-width: 560px) {
  .desk-actions { position: relative; }
  .desk-sync { position: static; }
  .desk-sync__text { top: auto; right: auto; bottom: calc(100% + 6px); left: 0; max-width: 100%; }
}

.desk-storage-fail, .desk-out-of-date {
  z-index: 999; display: flex; flex-wrap: wrap; align-items: center; justify-content: center;
  gap: var(--space-2) var(--space-3); padding: var(--space-2) var(--space-4);
  background: var(--blade-600); color: #fff; font-size: var(--text-sm); font-weight: 600; line-height: 1.4;
}
/* Sticks to the top without covering the event's header. */
:root:has(.desk-storage-fail) { --warning-height: 74px; }
.desk-storage-fail { position: sticky; top: 0; }
.desk-out-of-date {
  position: fixed;  bottom: var(--space-4); left: var(--space-4); justify-content: flex-start; max-width: min(440px, calc(100vw - 2 * var(--space-4)));
  border-radius: var(--radius-lg); box-shadow: var(--shadow-lg);
}

.desk-tabs { display: block; margin-bottom: var(--space-4); }

.desk-entries {
  max-height: 240px; margin: 0; padding: 0 var(--space-3); list-style: none;
  border: 1px solid var(--line); border-radius: var(--radius-md);
}
.desk-entries li { display: flex; align-items: center; gap: var(--space-2); padding: 6px 0; border-bottom: 1px solid var(--line); }
.desk-entries__name { flex: 1; min-width: 0; overflow-wrap: anywhere; }

.desk-leader { margin: 0 var(--space-2); font-family: var(--font-display); font-size: var(--text-xl); text-transform: uppercase; overflow-wrap: anywhere; }
/* Two columns where they fit: a hall reads the places off one screen. */
.desk-places { margin: 0 0 var(--space-3); padding: 0; list-style: none; columns: 460px; column-gap: var(--space-6); }
.desk-places li {
  break-inside: avoid; display: flex; flex-wrap: wrap; align-items: center; gap: 0 var(--space-3); min-height: 36px; padding: 4px var(--space-3);
  border-bottom: 1px solid var(--line);
}
/* Beside a long word the record has no room: it stands below. */
.desk-places li > :nth-child(3) { margin-left: auto; }
.desk-places__place { flex: none; width: 34px; font-family: var(--font-display); font-weight: 700; text-align: right; }
.desk-places__name { flex: 1 1 0; max-width: calc(100% - 46px); font-weight: 600; overflow-wrap: break-word; }
.desk-places__podium { background: var(--accent-soft); }
.desk-places__podium .desk-places__place { font-size: var(--text-xl); }
.desk-places__podium .desk-places__name { font-size: var(--text-lg); }
`;
