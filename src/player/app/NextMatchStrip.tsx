/*
 * Shows one notification as a strip over the bottom of the app, with one button that opens it and
 * one that hides it. The strip neither times out nor remembers that it was hidden: it stays until
 * the parent stops rendering it.
 */
import type { PlayerNotification } from '../../backend/players/notifications';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { notificationText } from '../notifications/notificationText';

/**
 * The :has rules apply only while the strip is in the page, so the extra room below a tab goes
 * away with it. On a body 400px wide the strip takes 368px, and it stops growing at 688px.
 */
const SHEET = `
/* Near the thumb. It moves nothing when it comes, and what lies below it can be scrolled clear. */
.kvt-next {
  position: absolute; z-index: 5; right: 0; bottom: var(--space-3); left: 0; width: min(100% - 32px, 688px); margin: 0 auto;
  box-shadow: var(--shadow-lg);
  display: flex; align-items: stretch; border-radius: var(--radius-lg); background: var(--accent); color: var(--text-on-accent);
  animation: kvt-next 0.28s var(--ease-out);
}
@keyframes kvt-next { from { opacity: 0; transform: translateY(8px); } }
.kvt-app__body:has(.kvt-next) .kvt-tab__column { padding-bottom: 112px; }
.kvt-app__body:has(.kvt-next) :is(.kvt-refusal, .kvt-said, .bx-card__actions) { bottom: 108px; }
.kvt-next button { border: 0; background: none; color: inherit; cursor: pointer; }
.kvt-next button:focus-visible { outline-color: var(--text-on-accent); outline-offset: -4px; border-radius: var(--radius-lg); }
.kvt-next__text { flex: 1; min-width: 0; padding: var(--space-3) 0 var(--space-3) var(--space-4); text-align: left; font-size: var(--text-md); font-weight: 700; line-height: 1.35; }
.kvt-next__hide { flex: none; width: 48px; font-size: var(--text-md); }
`;

type NextMatchStripProps = { notice: PlayerNotification; onOpen: () => void; onHide: () => void };

/** What a player must not miss: where to go, and against whom. */
export function NextMatchStrip({ notice, onOpen, onHide }: NextMatchStripProps) {
  injectStyleOnce('kvt-next-style', SHEET);
  // The buttons are siblings, not nested, so hiding doesn't also open. The alert role has screen
  // readers announce the text when the strip appears.
  return (
    <div role="alert" className="kvt-next">
      <button type="button" className="kvt-next__text" onClick={onOpen}>
        {notificationText(notice)}
      </button>
      <button type="button" className="kvt-next__hide" aria-label="Hide" onClick={onHide}>
        ✕
      </button>
    </div>
  );
}
