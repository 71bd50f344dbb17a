import { useCallback, useEffect, useRef, useState } from 'react';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import { fetchUnreadCount } from '../../backend/players/notifications';
import { fetchMyTeam, type MyTeam } from '../../backend/teams/myTeam';
import { isRecord } from '../../shared/isRecord';
import { nextPopup, popupKey, rememberPoppedInvite, type TeamPopup } from './teamPopups';

const TEAM_PUSHES = ['team_invite', 'team_event_registered'];

type TeamPopupsProps = {
  /** The player has a profile. */
  isKnown: boolean;
  /** Nothing lies over the tab. */
  isFree: boolean;
  feed: readonly EventFeedItem[];
  open: (popup: TeamPopup) => void;
};

/** The letters would go to the pop-up, which takes the focus. */
const isTyping = () => document.activeElement?.matches('input, textarea') === true;

/**
 * Brings each invitation and each missing deck to the player's attention once. After one was closed, the next waits until
 * the page is looked at again or "kvt:news" tells that some have come.
 */
export function useTeamPopups({ isKnown, isFree, feed, open }: TeamPopupsProps): void {
  const [my, setMy] = useState<MyTeam | null>(null);
  const [looks, setLooks] = useState(0);
  // Nothing before the first look: an invitation goes before a missing deck.
  const mayShow = useRef(false);
  const isShown = useRef(false);
  const unread = useRef<number | null>(null);
  const show = useRef(open);
  useEffect(() => {
    show.current = open;
  });

  /** An invitation that had to wait may have been answered meanwhile. */
  const hasWaiting = useRef(false);
  useEffect(() => {
    hasWaiting.current = nextPopup(my, []) !== null;
  });

  const look = useCallback(async (isNews: boolean) => {
    try {
      const before = unread.current;
      if (!isNews) unread.current = await fetchUnreadCount();
      const isNew = isNews || (unread.current !== before && unread.current !== 0);
      if (isNew || hasWaiting.current) setMy(await fetchMyTeam({ fresh: true }));
    } catch {
      // The next look will tell.
    }
    if (!isShown.current) mayShow.current = true;
    setLooks((count) => count + 1);
  }, []);

  useEffect(() => {
    if (!isKnown) return;
    const seen = () => document.visibilityState === 'visible' && void look(false);
    const pushed = (event: Event) => {
      const detail: unknown = event instanceof CustomEvent ? event.detail : null;
      if (isRecord(detail) && TEAM_PUSHES.includes(String(detail.type))) void look(true);
    };
    const told = () => void look(true);
    const read = () => {
      unread.current = 0;
    };
    seen();
    document.addEventListener('visibilitychange', seen);
    window.addEventListener('kvt:push', pushed);
    window.addEventListener('kvt:news', told);
    window.addEventListener('kvt:notif-read', read);
    return () => {
      document.removeEventListener('visibilitychange', seen);
      window.removeEventListener('kvt:push', pushed);
      window.removeEventListener('kvt:news', told);
      window.removeEventListener('kvt:notif-read', read);
    };
  }, [isKnown, look]);

  useEffect(() => {
    if (!isFree) return;
    isShown.current = false;
    if (!isKnown || !mayShow.current || isTyping()) return;
    const popup = nextPopup(my, feed);
    if (!popup) return;
    mayShow.current = false;
    isShown.current = true;
    rememberPoppedInvite(popupKey(popup));
    show.current(popup);
  }, [isKnown, isFree, my, feed, looks]);
}
