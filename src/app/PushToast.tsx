/*
 * Turns `kvt:push` events on the window into a card at the top of the screen, in the Android app
 * only. An event passes the checks in `show`, becomes the one `notice` in state, and leaves by the
 * timer, the close button or a tap that opens it. A newer notice replaces the current one; there
 * is no queue.
 */
import { useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import type { PushNotice } from '../backend/players/nativePush';
import { injectStyleOnce } from '../kit/style/injectStyleOnce';
import { isAndroidApp } from '../platform/nativeBridge';

const PUSH_TOAST_MS = 6000;

const SHEET = `
.kvt-toast {
  position: fixed; z-index: 1900; inset: 0 0 auto; display: flex; justify-content: center;
  padding: max(env(safe-area-inset-top), 14px) var(--space-3) 0; pointer-events: none;
}
.kvt-toast__card {
  display: flex; width: min(480px, 100%); border: 1px solid var(--accent-line); border-radius: var(--radius-lg);
  background: var(--surface-raised); box-shadow: var(--shadow-lg); pointer-events: auto;
}
.kvt-toast button { border: 0; background: none; color: var(--text-1); cursor: pointer; }
.kvt-toast__open { flex: 1; min-width: 0; padding: var(--space-3) 0 var(--space-3) var(--space-4); text-align: left; }
.kvt-toast__title { overflow: hidden; font-size: var(--text-base); font-weight: 700; text-overflow: ellipsis; white-space: nowrap; }
.kvt-toast__body {
  display: -webkit-box; overflow: hidden; color: var(--text-2); font-size: var(--text-sm); line-height: 1.4;
  -webkit-box-orient: vertical; -webkit-line-clamp: 2;
}
.kvt-toast__close { flex: none; width: 48px; min-height: 48px; font-size: var(--text-base); }
`;

/** Shows a push notice that came while the app is open. */
export function PushToast() {
  const [notice, setNotice] = useState<PushNotice | null>(null);

  useEffect(() => {
    if (!isAndroidApp()) return;
    // Belongs to the effect, so the two buttons can't stop it. After a dismissal it just sets null
    // once more, and a newer notice clears it first.
    let hide: ReturnType<typeof setTimeout> | undefined;
    const show = async (event: Event) => {
      const next = (event as CustomEvent<PushNotice | undefined>).detail;
      // Either a title or a body is enough; an event without both would show an empty card.
      if (!next || (!next.title && !next.body)) return;
      // The player app shows invitations itself.
      if (next.type === 'team_invite' && (await import('../backend/players/nativePush')).shellActive()) return;
      // The old timer has to go first. If a second notice comes 4 s after the first, it stays its
      // full 6 s; with the old timer running it would vanish after 2.
      clearTimeout(hide);
      setNotice(next);
      hide = setTimeout(() => setNotice(null), PUSH_TOAST_MS);
    };
    // Kept in a constant because removeEventListener needs the very same function.
    const listener = (event: Event) => void show(event);
    window.addEventListener('kvt:push', listener);
    return () => {
      window.removeEventListener('kvt:push', listener);
      clearTimeout(hide);
    };
  }, []);

  if (!notice) return null;
  // Comes after the early return, so the sheet is added only when there is a notice to show.
  injectStyleOnce('kvt-toast-style', SHEET);
  const open = () => {
    // The card goes at once, without waiting for the module below to load. `notice` still holds
    // the values of this render, so they can be read after it.
    setNotice(null);
    const { type, link, id } = notice;
    void import('../backend/players/nativePush').then(({ openPush }) => openPush({ type, link, id }));
  };
  return createPortal(
    <div className="kvt-toast">
      <output className="kvt-toast__card">
        <button type="button" className="kvt-toast__open" onClick={open}>
          <div className="kvt-toast__title">{notice.title}</div>
          <div className="kvt-toast__body">{notice.body}</div>
        </button>
        <button type="button" className="kvt-toast__close" aria-label="Dismiss" onClick={() => setNotice(null)}>
          ✕
        </button>
      </output>
    </div>,
    document.body,
  );
}
