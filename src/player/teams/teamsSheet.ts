/** The look of the team screens, on the profile and on the events board. */
export const TEAMS_SHEET = `
.kvt-group { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-2); }
.kvt-group h5 { margin: 0; font-size: var(--text-sm); font-weight: 700; line-height: 1.4; }
.kvt-group p { margin: 0; }
.kvt-member {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); min-height: 40px;
  border-bottom: 1px solid var(--line); line-height: 1.4; overflow-wrap: anywhere;
}
.kvt-member > span { min-width: 0; }
.kvt-teamhead { display: flex; align-items: center; gap: var(--space-3); min-width: 0; }
.kvt-teamhead > div { flex: 1; display: grid; gap: 4px; min-width: 0; }
.kvt-teamhead strong { font-size: var(--text-lg); line-height: 1.3; overflow-wrap: anywhere; }
.kvt-teamhead a { color: inherit; text-decoration: none; }
.kvt-teamline { display: flex; flex-wrap: wrap; align-items: center; gap: 4px 8px; color: var(--text-2); font-size: var(--text-sm); line-height: 1.4; }
.kvt-teamplace { display: grid; gap: var(--space-3); padding-top: var(--space-3); border-top: 1px solid var(--line); }
.kvt-teamplace > p { margin: 0; font-size: var(--text-sm); line-height: 1.5; }
.kvt-teamplace b { color: var(--accent-text); }
.kvt-teamplace .kvt-ready { color: var(--win); }
.kvt-teamwarn { color: var(--accent-text); font-weight: 600; line-height: 1.45; }
/* In sight wherever on a long card the press was. Before iOS 16.2 a mixed colour would let the card show through. */
.kvt-said {
  position: sticky; bottom: 0; z-index: 2; margin: 0; padding: 10px 14px; border: 1px solid rgb(229 72 77 / 45%); border-radius: var(--radius-md);
  background: linear-gradient(var(--loss-soft), var(--loss-soft)) var(--ink-800); color: var(--loss-300); font-size: var(--text-sm); font-weight: 600;
  line-height: 1.45;
}
.kvt-said--ok { border-color: rgb(47 191 113 / 40%); background: linear-gradient(var(--win-soft), var(--win-soft)) var(--ink-800); color: var(--win); }
/* Good news have been read by then, and cover nothing any more. */
.kvt-said--ok { animation: kvt-said 0.3s 8s forwards; }
@keyframes kvt-said { to { bottom: -100vh; } }
`;
