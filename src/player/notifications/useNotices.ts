import { useEffect, useRef, useState } from 'react';
import { fetchUnreadCount, listNotifications, type PlayerNotification } from '../../backend/players/notifications';
import { deviceTexts } from '../../platform/pageStorage';

/** A browser gets no push: a page that is looked at asks this often. */
export const NOTICE_PACE_MS = 20_000;
const HIDDEN_MATCH = 'kvt_hidden_match';
/** A round is over by then, and so is what its notice said. */
const PAIRING_LASTS_MS = 60 * 60_000;

const isPairing = ({ type }: PlayerNotification) => type === 'pairing';
const isCalling = ({ read, createdAt }: PlayerNotification) =>
  !read && Date.now() - Date.parse(createdAt) < PAIRING_LASTS_MS;

/**
 * How many notices wait, and the player's next match, from its pairing until its notice is read. Each look reads the
 * list, too: when another phone has read the old ones, as many new ones leave the number as it was.
 */
export function useNotices(onNews: () => void) {
  const [count, setCount] = useState(0);
  const [nextMatch, setNextMatch] = useState<PlayerNotification | null>(null);
  const [hiddenMatch, setHiddenMatch] = useState(() => deviceTexts.get(HIDDEN_MATCH));
  /** The newest notice that this page has read; null before the first list. */
  const newest = useRef<string | null>(null);
  const news = useRef(onNews);
  useEffect(() => {
    news.current = onNews;
  });

  useEffect(() => {
    let asked = 0;
    /** Answers to what was asked before this look are out of date. */
    let oldest = 0;
    const dropLate = () => void (oldest = asked + 1);

    const look = async () => {
      if (document.visibilityState !== 'visible') return;
      const attempt = (asked += 1);
      const answers = await Promise.all([fetchUnreadCount({ fresh: true }), listNotifications(10)]).catch(() => null);
      if (answers === null || attempt < oldest) return;
      oldest = attempt;
      const [unread, list] = answers;
      setCount(unread);
      setNextMatch((shown) => list.find(isPairing) ?? shown);
      const first = list[0]?.id ?? '';
      if (newest.current !== null && newest.current !== first) news.current();
      newest.current = first;
    };
    const lookAgain = () => void look();
    const read = () => {
      setCount(0);
      setNextMatch(null);
      dropLate();
      lookAgain();
    };
    lookAgain();
    const timer = setInterval(lookAgain, NOTICE_PACE_MS);
    window.addEventListener('online', lookAgain);
    window.addEventListener('kvt:push', lookAgain);
    window.addEventListener('kvt:notif-read', read);
    document.addEventListener('visibilitychange', lookAgain);
    return () => {
      dropLate();
      clearInterval(timer);
      window.removeEventListener('online', lookAgain);
      window.removeEventListener('kvt:push', lookAgain);
      window.removeEventListener('kvt:notif-read', read);
      document.removeEventListener('visibilitychange', lookAgain);
    };
  }, []);

  return {
    count,
    nextMatch: nextMatch && isCalling(nextMatch) && nextMatch.id !== hiddenMatch ? nextMatch : null,
    hideMatch() {
      if (!nextMatch) return;
      deviceTexts.set(HIDDEN_MATCH, nextMatch.id);
      setHiddenMatch(nextMatch.id);
    },
  };
}
