/*
 * Draws the bell button with its unread count, and leaves both the counting and the opening to its
 * parent.
 */
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';

/**
 * The button is positioned so that the count, which is absolute, sits on its corner and doesn't
 * shift the icon.
 */
const SHEET = `
.kvt-bell {
  position: relative; display: grid; place-items: center; width: 44px; height: 44px; padding: 0; border: 0; border-radius: 50%;
  background: none; color: var(--text-1); cursor: pointer;
}
.kvt-bell svg { fill: none; stroke: currentColor; stroke-width: 1.7; stroke-linecap: round; stroke-linejoin: round; }
.kvt-bell__count {
  position: absolute; top: 3px; left: 23px; min-width: 18px; height: 18px; padding: 0 4px;
  border-radius: var(--radius-pill); background: var(--blade-600); color: #fff; font-size: 11px; font-weight: 700; line-height: 18px;
}
`;

/**
 * With 12 unread the badge shows "9+" while the label still says 12; at 0 there is no badge and
 * the label is plain.
 */
export function NotificationBell({ count, onOpen }: { count: number; onOpen: () => void }) {
  injectStyleOnce('kvt-bell-style', SHEET);
  return (
    <button
      type="button"
      className="kvt-bell"
      aria-label={count > 0 ? `Notifications, ${count} unread` : 'Notifications'}
      onClick={onOpen}
    >
      <svg viewBox="0 0 24 24" width="24" height="24" aria-hidden focusable="false">
        <path d="M6 16.500V11a6 6 0 0 1 12 0v5.500l1.500 1.500h-15ZM10 20.500h4" />
      </svg>
      {count > 0 && <span className="kvt-bell__count">{count > 9 ? '9+' : count}</span>}
    </button>
  );
}
