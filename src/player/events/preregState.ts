import { isGoing, isPreregOpen, wasTakenOff, type EventFeedItem } from '../../backend/events/eventFeed';

export type PreregState =
  | 'takenOff'
  | 'going'
  | 'teams'
  | 'finished'
  | 'closed'
  /** Its window opens later, or is over. */
  | 'notYetOpen'
  | 'closedByTime'
  | 'open';

export type PreregTime = 'before' | 'inside' | 'after';

/** Where the time stands to the window in which players sign up. */
export function preregWindow(item: EventFeedItem, now = Date.now()): PreregTime {
  if (Date.parse(item.preregOpensAt ?? '') > now) return 'before';
  return Date.parse(item.preregClosesAt ?? '') <= now ? 'after' : 'inside';
}

/** Whether a player is in, may get in, or why not. */
export function preregState(item: EventFeedItem, now = Date.now()): PreregState {
  if (wasTakenOff(item)) return 'takenOff';
  if (isGoing(item)) return 'going';
  if (item.status === 'completed') return 'finished';
  if (item.teamSize) return 'teams';
  if (!isPreregOpen(item)) return 'closed';
  return ({ before: 'notYetOpen', inside: 'open', after: 'closedByTime' } as const)[preregWindow(item, now)];
}

export const maxDecksOf = ({ decksPlayed }: EventFeedItem) => Math.min(2, Math.max(1, decksPlayed ?? 2));

/** The event as it reads once the server has taken the player's answer, until the board is read again. */
export function afterRsvp(item: EventFeedItem, deckIds: string[] | null, now: number, deckCount = 0): EventFeedItem {
  const goes = deckIds !== null;
  return {
    ...item,
    amGoing: goes || item.amGoing,
    myDropSelf: !goes,
    myDroppedAt: goes ? null : new Date(now).toISOString(),
    myDecks: deckCount || item.myDecks,
    myDeckIds: deckIds ?? [],
    goingCount: Math.max(0, item.goingCount + Number(goes) - Number(isGoing(item))),
  };
}
