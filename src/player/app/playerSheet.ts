/**
 * The look of the players' app: one calm column, made for a thumb. On a laptop the tabs stand at the left. What several
 * of its screens share is here too: lists of tappable rows, headings between cards, full-screen sheets.
 */
export const PLAYER_SHEET = `
/* A name may be one long word. */
.kvt-app, .kvt-sheet { overflow-wrap: break-word; }
.kvt-app {
  display: grid; grid-template: auto minmax(0, 1fr) auto / minmax(0, 1fr);
  height: calc(var(--screen-height) - var(--warning-height));
  background: radial-gradient(60rem 22rem at 50% -12rem, rgb(76 127 196 / 18%), transparent 72%), var(--bg-app);
}
.kvt-app__head {
  display: flex; align-items: center; gap: var(--space-2); width: min(100%, 720px); margin: 0 auto;
  padding: calc(var(--status-bar) + var(--space-3)) var(--space-4) var(--space-2);
}
.kvt-app__head h1 {
  flex: 1; min-width: 0; margin: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap;
  font-family: var(--font-display); font-size: 24px; font-weight: 700; line-height: 1.3;
}
.kvt-app__body { position: relative; min-height: 0; }
.kvt-tab { position: absolute; inset: 0; overflow-y: auto; overscroll-behavior: contain; }
/* What gets the focus is not scrolled under the buttons of a long form. */
.kvt-tab:has(.bx-card__actions) { scroll-padding-bottom: 128px; }
.kvt-tab__column {
  display: flex; flex-direction: column; gap: var(--space-4); width: min(100%, 720px); min-height: 100%; margin: 0 auto;
  padding: var(--space-2) var(--space-4) var(--space-7);
}
.kvt-tab__column > p { margin: 0; }

.kvt-tabbar {
  display: grid; grid-template-columns: repeat(5, 1fr); padding: 0 var(--space-1) var(--home-bar);
  border-top: 1px solid var(--line); background: var(--ink-800);
}
.kvt-tabbar__tab {
  display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 2px; min-height: 58px; padding: 0;
  border: 0; background: none; color: var(--text-quiet); cursor: pointer; font-size: 11px; font-weight: 600; line-height: 1.3;
  transition: color var(--dur-fast) var(--ease-out);
}
.kvt-tabbar__tab svg { fill: none; stroke: currentColor; stroke-width: 1.7; stroke-linecap: round; stroke-linejoin: round; }
.kvt-tabbar__tab--here { color: var(--accent-text); }
.kvt-tabbar__tab--here svg { fill: var(--accent-soft); }
.kvt-tabbar__tab:focus-visible { outline-offset: -4px; border-radius: var(--radius-md); }

@media (min-width: 900px) {
  .kvt-app { grid-template: auto minmax(0, 1fr) / 208px minmax(0, 1fr); }
  .kvt-app__head, .kvt-app__body { grid-column: 2; }
  .kvt-app__head { padding-top: var(--space-5); }
  .kvt-tabbar {
    grid-area: 1 / 1 / span 2; display: flex; flex-direction: column; gap: var(--space-1); padding: var(--space-5) var(--space-3);
    border-top: 0; border-right: 1px solid var(--line);
  }
  .kvt-tabbar__tab {
    flex-direction: row; justify-content: flex-start; gap: var(--space-3); min-height: 46px; padding: 0 var(--space-3);
    border-radius: var(--radius-md); font-size: var(--text-base);
  }
  .kvt-tabbar__tab--here { background: var(--accent-soft); }
  @media (hover: hover) { .kvt-tabbar__tab:hover { color: var(--text-1); } }
}

/* A heading between cards, with what leads on at its right. */
.kvt-section { display: flex; flex-direction: column; gap: var(--space-3); min-width: 0; }
.kvt-section__head { display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); min-height: 28px; }
.kvt-section__head h2 { margin: 0; font-family: var(--font-display); font-size: var(--text-lg); font-weight: 700; line-height: 1.3; }
.kvt-more { margin: -8px -8px -8px 0; padding: 8px; border: 0; background: none; color: var(--accent-text); font-size: var(--text-sm); font-weight: 600; cursor: pointer; }

/* One choice of several, in a row that scrolls sideways. */
.kvt-chips { display: flex; gap: 8px; margin-inline: calc(-1 * var(--space-4)); padding: 2px var(--space-4); overflow-x: auto; scrollbar-width: none; }
.kvt-chips::-webkit-scrollbar { display: none; }
.kvt-chip {
  display: inline-flex; flex: none; align-items: center; gap: 7px; min-height: 40px; padding: 0 14px; cursor: pointer;
  border: 1px solid var(--line-strong); border-radius: var(--radius-pill); background: none; color: var(--text-1);
  font-size: var(--text-sm); font-weight: 600;
}
.kvt-chip--empty { opacity: 0.55; }
.kvt-chip--live { border-color: var(--live); }
.kvt-chip--here { border-color: var(--accent); background: var(--accent); color: var(--text-on-accent); opacity: 1; }
.kvt-chip small { font-size: var(--text-xs); font-variant-numeric: tabular-nums; opacity: 0.75; }
.kvt-chip .kvt-livedot { width: 8px; height: 8px; border-radius: 50%; background: var(--live); }

/* Lists of people, communities and results: the whole row is the button. */
.kvt-list { display: flex; flex-direction: column; margin: 0; padding: 0; list-style: none; }
.kvt-list > li + li { border-top: 1px solid var(--line); }
.kvt-line {
  position: relative; display: flex; align-items: center; gap: var(--space-3); width: 100%; min-height: 60px;
  padding: var(--space-2) var(--pad-card); border: 0; background: none; color: var(--text-1); text-align: left; text-decoration: none;
  font-size: var(--text-base);
}
:is(button, a).kvt-line { cursor: pointer; }
:is(button, a).kvt-line:active { background: var(--surface-raised); }
:is(button, a).kvt-line:focus-visible { outline-offset: -3px; }
@media (hover: hover) { :is(button, a).kvt-line:hover { background: var(--surface-raised); } }
.kvt-line__text { flex: 1; min-width: 0; }
.kvt-line__name { display: block; overflow: hidden; font-weight: 600; line-height: 1.35; text-overflow: ellipsis; white-space: nowrap; }
.kvt-line__note { display: block; overflow: hidden; color: var(--text-2); font-size: var(--text-sm); line-height: 1.4; text-overflow: ellipsis; white-space: nowrap; }
.kvt-line__value { flex: none; text-align: right; font-family: var(--font-mono); font-variant-numeric: tabular-nums; font-weight: 600; }
.kvt-line__value small { display: block; color: var(--text-quiet); font-family: var(--font-sans); font-size: 11px; font-weight: 500; }

/* A box inside a card: a deck, an invitation, a form. */
.kvt-slots { display: grid; gap: var(--space-3); margin: 0; padding: 0; list-style: none; }
.kvt-slot {
  display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-3); padding: var(--space-4);
  border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-raised);
}
.kvt-slot p { margin: 0; }
@media (max-width: 560px) { :is(.kvt-slot, .kvt-prereg__box) .bx-row > .bx-btn { flex: 1 1 auto; padding-inline: 10px; letter-spacing: 0; } }
.kvt-slot__head { display: flex; flex-wrap: wrap; align-items: center; gap: 6px 8px; min-height: 24px; }
.kvt-slot__head h4 {
  flex: 1 1 auto; min-width: 0; margin: 0; font-size: var(--text-md); font-weight: 700; line-height: 1.35; overflow-wrap: anywhere;
}
.kvt-slot__note { color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; }
.kvt-textlink {
  margin: -8px; padding: 8px; border: 0; background: none; color: var(--accent-text); font: inherit; font-weight: 600; cursor: pointer;
}
.kvt-slot__head h4 small { display: block; color: var(--text-quiet); font-size: var(--text-xs); font-weight: 600; }
.kvt-formnote { flex: 1 1 100%; color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; }
.kvt-formnote--error { color: var(--loss-300); font-weight: 600; }
/* In sight wherever on a long page the press was. */
.kvt-refusal {
  position: sticky; bottom: 0; z-index: 3; padding: var(--space-3) var(--space-4); border: 1px solid rgb(229 72 77 / 45%);
  border-radius: var(--radius-lg); background: linear-gradient(var(--loss-soft), var(--loss-soft)) var(--ink-800); color: var(--loss-300);
  font-size: var(--text-sm); font-weight: 600; line-height: 1.45;
}

/* What an empty place says: what will be here, and how. */
.kvt-empty { padding: var(--space-6) var(--space-5); color: var(--text-2); text-align: center; text-wrap: balance; line-height: 1.5; }

/* A sheet over a tab: the whole phone, a panel on a laptop. */
.kvt-sheet {
  display: grid; grid-template: auto minmax(0, 1fr) / minmax(0, 1fr); width: 100%; height: 100%; background: var(--bg-app);
}
.kvt-sheet__head {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-3);
  padding: calc(var(--status-bar) + var(--space-2)) var(--space-2) var(--space-2) var(--space-4); border-bottom: 1px solid var(--line);
}
.kvt-sheet__head h2 { min-width: 0; margin: 0; font-family: var(--font-display); font-size: var(--text-xl); font-weight: 700; line-height: 1.3; }
.kvt-sheet__head > .bx-btn { flex: none; }
.kvt-sheet__body { overflow-y: auto; overscroll-behavior: contain; padding: var(--space-4) var(--space-4) calc(env(safe-area-inset-bottom) + var(--space-6)); }
.kvt-sheet__body--flush { padding-inline: 0; padding-top: 0; }
@media (min-width: 640px) {
  .kvt-sheet { width: 520px; height: min(780px, 100%); border: 1px solid var(--line-strong); border-radius: var(--radius-lg); overflow: hidden; }
}
`;
