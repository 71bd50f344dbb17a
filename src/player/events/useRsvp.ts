/*
 * Sends a player's sign-up or cancellation through the shared change helper. Each change carries
 * the request, a test that tells from the feed whether it took effect, and the feed as it should
 * look meanwhile. A receipt goes out as a second change, after the sign-up has succeeded.
 */
import { useMemo } from 'react';
import { useChange, type Refusal } from '../../backend/client/useChange';
import { isGoing, registerForEvent, unregisterFromEvent, type EventFeedItem } from '../../backend/events/eventFeed';
import { setMyReceipt } from '../../backend/events/receipts';
import type { Read } from '../../kit/hooks/useRead';
import { afterRsvp } from './preregState';

export type Rsvp = {
  /** The event whose answer is on its way. */
  busy: string | null;
  refusal: Refusal | null;
  /** True once the server has taken it. Without `deckCount` the player brings the decks that are named. */
  confirm: (item: EventFeedItem, deckIds: string[], receiptKey?: string | null, deckCount?: number) => Promise<boolean>;
  cancel: (item: EventFeedItem) => Promise<boolean>;
};

const NOT_ATTACHED = "You're pre-registered ✓ — but the receipt didn't attach. Tap “Attach receipt” to retry.";

/** The player's yes or no to an event, from wherever it is given. */
export function useRsvp(feed: Read<EventFeedItem[]>): Rsvp {
  const { busy, refusal, change } = useChange(feed);

  return useMemo(() => {
    type Own = { isDone: (mine: EventFeedItem) => boolean; shown: (mine: EventFeedItem) => EventFeedItem };
    // Both callbacks get the whole feed; this narrows them to the one event, and leaves the other
    // items as they are.
    const changeOwn = ({ id }: EventFeedItem, work: () => Promise<void>, { isDone, shown }: Own) =>
      change(work, {
        of: id,
        isDone: (items) => items.some((mine) => mine.id === id && isDone(mine)),
        shown: (items) => items.map((mine) => (mine.id === id ? shown(mine) : mine)),
      });

    return {
      busy,
      refusal,
      async confirm(item, deckIds, receiptKey = null, count = deckIds.length) {
        // With no deck named, the server gets null for the decks and only the count.
        const isIn = await changeOwn(
          item,
          () => registerForEvent(item.id, count, deckIds.length > 0 ? deckIds : null),
          {
            // The decks must match in order too. A count of 0 is compared as 1, the least that is
            // expected back.
            isDone: (mine) =>
              isGoing(mine) && mine.myDeckIds.join() === deckIds.join() && mine.myDecks === Math.max(1, count),
            shown: (mine) => afterRsvp(mine, deckIds, Date.now(), count),
          },
        );
        // The sign-up stands; what was paid can be shown later.
        if (isIn && receiptKey !== null) {
          const attach = () =>
            setMyReceipt(item.id, receiptKey).catch((cause: unknown) => {
              // The player reads this text instead of the raw failure, which is kept as the cause.
              throw new Error(NOT_ATTACHED, { cause });
            });
          await changeOwn(item, attach, {
            // An older receipt may already be there, so only a time other than the one at the
            // start proves that this one arrived.
            isDone: ({ myReceiptAt }) => myReceiptAt !== null && myReceiptAt !== item.myReceiptAt,
            shown: (mine) => ({ ...mine, myReceiptAt: new Date().toISOString() }),
          });
        }
        // A receipt that failed doesn't turn this into false.
        return isIn;
      },
      cancel: (item) =>
        changeOwn(item, () => unregisterFromEvent(item.id), {
          isDone: (mine) => !isGoing(mine),
          shown: (mine) => afterRsvp(mine, null, Date.now()),
        }),
    };
  }, [busy, refusal, change]);
}
