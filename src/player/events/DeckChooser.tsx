/*
 * Asks a player which decks to bring to an event, and for a payment screenshot where one is
 * wanted, before signing up or changing decks. The decks are the first ones of the loadout, as
 * many as `count` says, and they are checked for clashing parts. An upload in ReceiptPicker yields
 * a key that is kept in state. `confirm` hands decks and key to `onConfirm`; the sending itself,
 * the error and the closing belong to the caller.
 */
import { useState, type ReactNode } from 'react';
import type { EventFeedItem } from '../../backend/events/eventFeed';
import { readPendingReceiptKey, uploadMyReceipt } from '../../backend/events/receipts';
import type { Deck } from '../../backend/players/playerDecks';
import { findDeckPartClashes, summarizeDeckClashes } from '../../gear/findDeckPartClashes';
import { usePartsIndex } from '../../gear/usePartsIndex';
import { Button } from '../../kit/controls/Button';
import { Tabs } from '../../kit/controls/Tabs';
import { OpenedTitle } from '../app/OpenedTitle';
import { loadoutOf } from '../builds/loadout';
import { useMyDecks } from '../builds/useMyDecks';
import { DeckLines } from './EventDecks';
import { maxDecksOf } from './preregState';
import { ReceiptPicker } from './ReceiptRow';

/**
 * What `confirm` passes on. `decks` may be empty for a sign-up but not for an edit, and
 * `receiptKey` is null when none was attached here or none is asked for.
 */
export type ChosenDecks = { decks: Deck[]; receiptKey: string | null };

type DeckChooserProps = {
  item: EventFeedItem;
  /** The player is in, and changes decks. */
  isEdit: boolean;
  isBusy: boolean;
  canSend: boolean;
  error: ReactNode;
  /** False when it was refused. */
  onConfirm: (chosen: ChosenDecks) => Promise<boolean>;
  onClose: () => void;
};

/** The last look before a player is on the list: which decks, and what was paid. */
export function DeckChooser({ item, isEdit, isBusy, canSend, error, onConfirm, onClose }: DeckChooserProps) {
  const most = maxDecksOf(item);
  // Read once, on mount. With at most 2 decks, an edit of an entry with 1 deck starts at 1, an
  // entry with 3 is cut to 2, and a new sign-up starts at 2.
  const [count, setCount] = useState(
    isEdit && item.myDeckIds.length > 0 ? Math.min(most, item.myDeckIds.length) : most,
  );
  // A sign-up starts with the key kept for this event, if there is one, so a screenshot need not
  // be uploaded again. An edit does not ask for one and starts with null.
  const [receiptKey, setReceiptKey] = useState(() => (isEdit ? null : readPendingReceiptKey(item.id)));
  const [isUploading, setUploading] = useState(false);
  const myDecks = useMyDecks();
  const index = usePartsIndex();

  // While the decks are unread this is an empty list, which has no clashes either. That is why
  // `canConfirm` also looks at `isWaiting`.
  const decks = loadoutOf(myDecks.data ?? []).slice(0, count);
  const clashes = findDeckPartClashes(
    decks.map(({ combos }) => combos),
    index,
  );
  const wantsReceipt = item.downpaymentRequired && !isEdit;
  // The desk keeps the screenshot of somebody who cancelled and comes back.
  const hasReceipt = receiptKey !== null || item.myReceiptAt !== null;
  // Asked for and not there. On its own this still allows signing up, with a plainer button that
  // reads "Confirm without a screenshot".
  const lacksReceipt = wantsReceipt && !hasReceipt;
  // Here the event insists on the screenshot, so the confirm button is not drawn at all and a note
  // points to the desk.
  const isRefused = lacksReceipt && item.receiptRequired;
  // A failed read does not count as waiting. The player then gets a retry, and a new sign-up can
  // still be confirmed without decks.
  const isWaiting = myDecks.data === undefined && myDecks.error === null;
  // An edit needs at least one deck, whereas a sign-up may go without. Clashing parts stop both,
  // and an upload under way has to end first, or its key would be missing from what is sent.
  const canConfirm = canSend && !isUploading && !isWaiting && clashes.length === 0 && !(isEdit && decks.length === 0);
  const confirmText = isEdit
    ? 'Save decks'
    : lacksReceipt
      ? 'Confirm without a screenshot'
      : 'Confirm pre-registration';

  // Sends the decks exactly as they are listed on the screen. For an edit the key is left out,
  // whatever the state holds.
  async function confirm() {
    // `onConfirm` reports a refusal as false. After a success nothing is done here: closing the
    // box is up to the caller.
    const isDone = await onConfirm({ decks, receiptKey: wantsReceipt ? receiptKey : null });
    // One of them may have been deleted on another device.
    if (!isDone) void myDecks.reload();
  }

  return (
    <div className="kvt-prereg__box">
      <OpenedTitle>{isEdit ? 'Change your decks' : 'Which decks are you bringing?'}</OpenedTitle>
      {most === 2 && (
        <>
          <p className="kvt-prereg__note">This event plays up to 2 decks.</p>
          <Tabs
            items={[
              { id: '2', label: 'Bring 2 decks' },
              { id: '1', label: 'Bring 1 deck' },
            ]}
            value={String(count)}
            onChange={(id) => setCount(Number(id))}
          />
        </>
      )}
      {isWaiting ? (
        <p className="kvt-prereg__note">Checking your loadout…</p>
      ) : decks.length > 0 ? (
        <DeckLines label="You'll enter with:" decks={decks} />
      ) : myDecks.data === undefined ? (
        <p className="kvt-prereg__note">
          Couldn't read your decks —{' '}
          <button type="button" className="kvt-more" onClick={() => void myDecks.reload()}>
            retry
          </button>
          {isEdit
            ? ' — your decks are needed to change them.'
            : '. You can still confirm; the desk uses your standing loadout.'}
        </p>
      ) : (
        <p className="kvt-prereg__note">
          No decks in your loadout yet — set them in Profile → Builds first, then pre-register.
        </p>
      )}
      {clashes.length > 0 && (
        <p role="alert" className="kvt-prereg__error">
          {summarizeDeckClashes(
            clashes,
            decks.map(({ name }) => name),
          )}
        </p>
      )}
      {wantsReceipt && (
        <>
          <p className="kvt-prereg__note">
            <strong>Downpayment</strong>
            <br />
            This Grand Tournament asks for a downpayment — attach your payment screenshot (e.g. the GCash receipt) so
            the desk knows you sent it. Amount and payment details are on the event poster.
          </p>
          <ReceiptPicker
            label={hasReceipt ? 'Attached ✓ · Replace' : '📎 Attach screenshot'}
            upload={async (file) => setReceiptKey(await uploadMyReceipt(file, item.id))}
            onBusy={setUploading}
          />
          {isRefused && (
            <p className="kvt-prereg__note">
              This event requires the downpayment screenshot to pre-register. No screenshot yet? Register at the desk on
              the day.
            </p>
          )}
        </>
      )}
      {error}
      <div className="bx-row">
        {!isRefused && (
          <Button variant={lacksReceipt ? 'outline' : 'primary'} disabled={!canConfirm} onClick={() => void confirm()}>
            {isBusy ? '…' : confirmText}
          </Button>
        )}
        <Button variant="ghost" disabled={isBusy} onClick={onClose}>
          {isEdit ? 'Keep as is' : 'Not yet'}
        </Button>
      </div>
    </div>
  );
}
