import { isGoing, listPlayerEventFeed, type EventFeedItem } from '../../backend/events/eventFeed';
import { useRead, type Read } from '../../kit/hooks/useRead';
import { useReadEveryMinute } from '../../kit/hooks/useReadEveryMinute';
import { todayLocalDate } from '../../shared/dates';
import { useReadOnFeedChange } from './useReadOnFeedChange';

/** The player, or their team, is signed up for an event that is on today. */
const isOnToday = (item: EventFeedItem) =>
  (isGoing(item) || item.myTeam?.registered) &&
  item.status !== 'completed' &&
  (item.status === 'live' || item.eventDate === todayLocalDate());

/** The events board as the player sees it. */
export function useEventFeed(): Read<EventFeedItem[]> {
  const feed = useRead(listPlayerEventFeed);
  useReadOnFeedChange(feed.reload);
  return feed;
}

/** On the day of an event the feed notices by itself that the desk checked the player in, and that the event is over. */
export function useEventDay({ data, reload }: Read<EventFeedItem[]>, hasMatch: boolean): void {
  // Whom the desk entered by hand has not signed up, and still has matches.
  const isEventDay = hasMatch || (data?.some(isOnToday) ?? false);
  useReadEveryMinute(reload, isEventDay);
}
