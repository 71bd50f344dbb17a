import { useEffect } from 'react';
import { isGoing, listPlayerEventFeed, type EventFeedItem } from '../../backend/events/eventFeed';
import { useRead, type Read } from '../../kit/hooks/useRead';
import { todayLocalDate } from '../../shared/dates';

const EVENT_DAY_PACE_MS = 60_000;

/** The player's event is today and the desk has not checked them, or their team, in yet. */
const awaitsCheckIn = (item: EventFeedItem) =>
  ((isGoing(item) && !item.myCheckedInAt) || (item.myTeam?.registered && !item.myTeam.checkedIn)) &&
  item.status !== 'completed' &&
  (item.status === 'live' || item.eventDate === todayLocalDate());

/** The events board as the player sees it. On the day of an event it notices by itself that the desk checked them in. */
export function useEventFeed(): Read<EventFeedItem[]> {
  const feed = useRead(listPlayerEventFeed);
  const { reload, data } = feed;
  const isEventDay = data?.some(awaitsCheckIn) ?? false;

  useEffect(() => {
    const changed = () => void reload();
    window.addEventListener('kvt:feed-changed', changed);
    return () => window.removeEventListener('kvt:feed-changed', changed);
  }, [reload]);

  useEffect(() => {
    if (!isEventDay) return;
    const timer = setInterval(() => document.visibilityState === 'visible' && void reload(), EVENT_DAY_PACE_MS);
    return () => clearInterval(timer);
  }, [isEventDay, reload]);

  return feed;
}
