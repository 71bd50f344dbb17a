import { useEffect, useState } from 'react';
import { refusalText } from '../../backend/client/refusalText';
import { listPlayerEventFeed, notifyFeedChanged, type EventFeedItem } from '../../backend/events/eventFeed';
import { readPendingReceiptKey, setMyReceipt, uploadMyReceipt } from '../../backend/events/receipts';
import { Badge } from '../../kit/layout/Badge';

type ReceiptPickerProps = { label: string; upload: (file: File) => Promise<void>; onBusy?: (isBusy: boolean) => void };

export function ReceiptPicker({ label, upload, onBusy }: ReceiptPickerProps) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');

  async function take(file: File) {
    const show = (busy: boolean) => {
      setBusy(busy);
      onBusy?.(busy);
    };
    show(true);
    setError('');
    await upload(file).catch((reason: unknown) => setError(refusalText(reason)));
    show(false);
  }

  return (
    <>
      <label className="bx-btn bx-btn--secondary bx-btn--sm" style={{ alignSelf: 'flex-start', overflow: 'hidden' }}>
        {isBusy ? 'Uploading…' : label}
        <input
          type="file"
          accept="image/*"
          disabled={isBusy}
          style={{ position: 'absolute', inset: 0, opacity: 0, fontSize: 0, cursor: 'pointer' }}
          onChange={({ target }) => {
            const file = target.files?.[0];
            // The same file can be picked again after a failure.
            target.value = '';
            if (file) void take(file);
          }}
        />
      </label>
      {error && (
        <p role="alert" className="kvt-prereg__error">
          {error}
        </p>
      )}
    </>
  );
}

/** Whether it worked, the event itself says: the answer may get lost. */
async function attach(postId: string, key: string): Promise<void> {
  try {
    await setMyReceipt(postId, key);
  } finally {
    notifyFeedChanged();
    await listPlayerEventFeed().catch(() => {});
  }
}

/** Whether the desk has the payment screenshot of somebody who is signed up, and the way to send it. */
export function ReceiptRow({ item }: { item: EventFeedItem }) {
  const hasReceipt = item.myReceiptAt !== null;

  useEffect(() => {
    // Uploaded earlier, but on no sign-up yet. It stays for the next time when this fails too.
    const waiting = hasReceipt ? null : readPendingReceiptKey(item.id);
    if (waiting) attach(item.id, waiting).catch(() => {});
  }, [hasReceipt, item.id]);

  if (hasReceipt) return <Badge tone="win">Receipt attached ✓</Badge>;
  return (
    <>
      <Badge tone="accent">Downpayment not received</Badge>
      <ReceiptPicker
        label="📎 Attach receipt"
        upload={async (file) => attach(item.id, await uploadMyReceipt(file, item.id))}
      />
    </>
  );
}
