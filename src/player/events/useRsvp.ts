import { useCallback, useMemo, useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import { registerForEvent, unregisterFromEvent, type EventFeedItem } from '../../backend/events/eventFeed';
import { setMyReceipt } from '../../backend/events/receipts';
import type { Read } from '../../kit/hooks/useRead';
import { afterRsvp } from './preregState';

export type Rsvp = {
  /** The event whose answer is on its way. */
  busy: string | null;
  errors: Readonly<Record<string, string>>;
  /** True once the server has taken it. Without `deckCount` the player brings the decks that are named. */
  confirm: (item: EventFeedItem, deckIds: string[], receiptKey?: string | null, deckCount?: number) => Promise<boolean>;
  cancel: (item: EventFeedItem) => Promise<boolean>;
};

const NOT_ATTACHED = "You're pre-registered ✓ — but the receipt didn't attach. Tap “Attach receipt” to retry.";

const REFUSALS: Record<string, string> = {
  'profile first': 'Make your Didovo ZE first — open the Profile tab to create one.',
};

/** The player's yes or no to an event, from wherever it is given. */
export function useRsvp({ setData, reload }: Read<EventFeedItem[]>): Rsvp {
  const [busy, setBusy] = useState<string | null>(null);
  const [errors, setErrors] = useState<Record<string, string>>({});

  const answer = useCallback(
    async (item: EventFeedItem, deckIds: string[] | null, receiptKey?: string | null, count = deckIds?.length ?? 0) => {
      const say = (text: string) => setErrors((all) => ({ ...all, [item.id]: text }));
      setBusy(item.id);
      say('');
      try {
        if (deckIds) await registerForEvent(item.id, count, deckIds.length > 0 ? deckIds : null);
        else await unregisterFromEvent(item.id);
        // The sign-up stands; what was paid can be shown later.
        if (receiptKey) await setMyReceipt(item.id, receiptKey).catch(() => say(NOT_ATTACHED));
        setData((items) =>
          items?.map((other) => (other.id === item.id ? afterRsvp(other, deckIds, Date.now(), count) : other)),
        );
        await reload();
        return true;
      } catch (error) {
        const text = refusalText(error);
        say(REFUSALS[text] ?? text);
        return false;
      } finally {
        setBusy(null);
      }
    },
    [setData, reload],
  );

  return useMemo(
    () => ({
      busy,
      errors,
      confirm: answer,
      cancel: (item) => answer(item, null),
    }),
    [busy, errors, answer],
  );
}
