import { useCallback, useEffect, useRef, useState } from 'react';
import { fetchUnreadCount, listNotifications, type PlayerNotification } from '../../backend/players/notifications';
import { deviceTexts } from '../../platform/pageStorage';

/** A browser gets no push: a page that is looked at asks this often. */
export const NOTICE_PACE_MS = 20_000;
const HIDDEN_MATCH = 'kvt_hidden_match';
/** A round is over by then, and so is what its notice said. */
const PAIRING_LASTS_MS = 60 * 60_000;

const isCurrentPairing = ({ type, createdAt }: PlayerNotification) =>
  type === 'pairing' && Date.now() - Date.parse(createdAt) < PAIRING_LASTS_MS;

/** How many notices wait, and the player's next match as soon as the desk has paired it. */
export function useNotices(onNews: () => void) {
  const [count, setCount] = useState(0);
  const [nextMatch, setNextMatch] = useState<PlayerNotification | null>(null);
  const [hiddenMatch, setHiddenMatch] = useState(() => deviceTexts.get(HIDDEN_MATCH));
  const known = useRef<number | null>(null);
  const news = useRef(onNews);
  useEffect(() => {
    news.current = onNews;
  });

  const take = useCallback((next: number) => {
    known.current = next;
    setCount(next);
  }, []);

  useEffect(() => {
    let mounted = true;
    const look = async () => {
      if (document.visibilityState !== 'visible') return;
      const unread = await fetchUnreadCount({ fresh: true }).catch(() => null);
      if (!mounted || unread === null) return;
      const before = known.current;
      take(unread);
      if (before !== null && unread <= before) return;
      if (before !== null) news.current();
      const newest = await listNotifications(10).catch(() => []);
      if (mounted) setNextMatch((shown) => newest.find(isCurrentPairing) ?? shown);
    };
    const pushed = () => void look();
    const read = () => take(0);
    void look();
    const timer = setInterval(() => void look(), NOTICE_PACE_MS);
    window.addEventListener('online', pushed);
    window.addEventListener('kvt:push', pushed);
    window.addEventListener('kvt:notif-read', read);
    document.addEventListener('visibilitychange', pushed);
    return () => {
      mounted = false;
      clearInterval(timer);
      window.removeEventListener('online', pushed);
      window.removeEventListener('kvt:push', pushed);
      window.removeEventListener('kvt:notif-read', read);
      document.removeEventListener('visibilitychange', pushed);
    };
  }, [take]);

  return {
    count,
    nextMatch: nextMatch && isCurrentPairing(nextMatch) && nextMatch.id !== hiddenMatch ? nextMatch : null,
    hideMatch() {
      if (!nextMatch) return;
      deviceTexts.set(HIDDEN_MATCH, nextMatch.id);
      setHiddenMatch(nextMatch.id);
    },
  };
}
