/** The look of the deck screens; Home's card of the loadout uses it too. */
export const BUILDS_SHEET = `
.kvt-slots { display: grid; gap: var(--space-3); margin: 0; padding: 0; list-style: none; }
.kvt-slot {
  display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-3); padding: var(--space-4);
  border: 1px solid var(--line); border-radius: var(--radius-lg); background: var(--surface-raised);
}
.kvt-slot p { margin: 0; }
.kvt-slot__head { display: flex; flex-wrap: wrap; align-items: center; gap: 6px 8px; min-height: 24px; }
.kvt-slot__head h4 {
  flex: 1 1 auto; min-width: 0; margin: 0; font-size: var(--text-md); font-weight: 700; line-height: 1.35; overflow-wrap: anywhere;
}
.kvt-slot__note { color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; }
.kvt-slot__ask { flex: 1 1 100%; font-weight: 600; overflow-wrap: anywhere; }
.kvt-textlink {
  margin: -8px; padding: 8px; border: 0; background: none; color: var(--accent); font: inherit; font-weight: 600; cursor: pointer;
}
.kvt-count { color: var(--text-quiet); font-family: var(--font-mono); font-size: var(--text-sm); }
.kvt-clash {
  display: grid; gap: 6px; padding: var(--space-3) var(--space-4); border: 1px solid rgb(229 72 77 / 45%); border-radius: var(--radius-lg);
  background: var(--loss-soft); font-size: var(--text-sm); line-height: 1.45;
}
.kvt-clash strong { color: var(--loss-300); font-size: var(--text-base); }
.kvt-clash small { color: var(--text-2); font-size: var(--text-xs); }
.kvt-slot__head h4 small { display: block; color: var(--text-quiet); font-size: var(--text-xs); font-weight: 600; }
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
.kvt-formnote { flex: 1 1 100%; color: var(--text-2); font-size: var(--text-sm); line-height: 1.45; }
.kvt-formnote--error { color: var(--loss-300); font-weight: 600; }
/* In sight wherever on a long page the press was. */
.kvt-refusal {
  position: sticky; bottom: 0; z-index: 3; padding: var(--space-3) var(--space-4); border: 1px solid rgb(229 72 77 / 45%);
  border-radius: var(--radius-lg); background: color-mix(in srgb, var(--loss) 16%, var(--ink-800)); color: var(--loss-300);
  font-size: var(--text-sm); font-weight: 600; line-height: 1.45;
}
`;
