/** The look of the deck screens; Home's card of the loadout uses it too. */
export const BUILDS_SHEET = `
.kvt-slot__ask { flex: 1 1 100%; font-weight: 600; overflow-wrap: anywhere; }
.kvt-count { color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-sm); }
.kvt-clash {
  display: grid; gap: 6px; padding: var(--space-3) var(--space-4); border: 1px solid rgb(229 72 77 / 45%); border-radius: var(--radius-lg);
  background: var(--loss-soft); font-size: var(--text-sm); line-height: 1.45;
}
.kvt-clash strong { color: var(--loss-300); font-size: var(--text-base); }
.kvt-clash small { color: var(--text-2); font-size: var(--text-xs); }
.kvt-picks { display: grid; gap: 1px; overflow: hidden; border: 1px solid var(--line-strong); border-radius: var(--radius-md); background: var(--line-strong); }
.kvt-picks button {
  min-height: 44px; padding: 8px 14px; border: 0; background: var(--surface-card); color: var(--text-1); text-align: left;
  font-size: var(--text-base); cursor: pointer; overflow-wrap: anywhere;
}
.kvt-picks button:disabled { color: var(--text-quiet); }
.kvt-code { display: flex; align-items: center; gap: var(--space-4); }
.kvt-code > div { display: grid; gap: 2px; min-width: 0; }
.kvt-code span { color: var(--text-2); font-size: var(--text-sm); }
.kvt-code strong { font: 700 var(--text-xl)/1.3 var(--font-mono); letter-spacing: 0.06em; }
.kvt-code small { color: var(--text-quiet); font-size: var(--text-xs); }
.kvt-wall__head { display: flex; align-items: flex-start; justify-content: space-between; gap: var(--space-3); }
.kvt-wall__head h3 { margin: 0; font-size: var(--text-md); font-weight: 700; line-height: 1.35; overflow-wrap: anywhere; }
.kvt-wall__head small { color: var(--text-2); font-size: var(--text-sm); }
.kvt-bey {
  position: relative; display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); min-width: 0; margin: 0;
  padding: var(--space-3) 0 0; border: 0; border-top: 1px solid var(--line);
}
.kvt-bey legend { float: left; padding: 0; font-weight: 700; }
.kvt-bey > small { position: absolute; top: 14px; right: 0; color: var(--text-quiet); font-size: var(--text-xs); }
.kvt-bey > button { justify-self: start; margin-left: -8px; }
.kvt-wallbox { display: flex; align-items: flex-start; gap: var(--space-3); font-weight: 600; cursor: pointer; }
.kvt-wallbox input { width: 20px; height: 20px; flex: none; margin: 2px 0 0; }
.kvt-wallbox small { display: block; color: var(--text-2); font-size: var(--text-sm); font-weight: 400; }
`;
