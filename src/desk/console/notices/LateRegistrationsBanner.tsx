/*
 * Counts late registrations in the old event when it mounts and whenever pull changes, then offers
 * to take them over. The same pull function serves both: true counts, false takes over. lateCount
 * drives the wording and the first button; it is null until an answer arrives and after a failed
 * check.
 */
import { useEffect, useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Notice } from './Notice';

type LateRegistrationsBannerProps = {
  sourceName: string;
  /** Counts who registered on the old event since (true), or takes them over (false). */
  pull: (dryRun: boolean) => Promise<number>;
};

export function LateRegistrationsBanner({ sourceName, pull }: LateRegistrationsBannerProps) {
  const [lateCount, setLateCount] = useState<number | null>(null);
  const [pulled, setPulled] = useState(0);
  const [busy, setBusy] = useState(false);
  const [dismissed, setDismissed] = useState(false);

  useEffect(() => {
    // The effect depends on the identity of pull, so a parent that passes a new function on each
    // render repeats this request each time.
    pull(true)
      .then(setLateCount)
      .catch(() => setLateCount(null));
  }, [pull]);

  if (dismissed) return null;
  const late = `${lateCount} late ${lateCount === 1 ? 'registration' : 'registrations'}`;

  // The finally gives the buttons back whether the work succeeds or throws.
  async function whileBusy(work: () => Promise<void>) {
    setBusy(true);
    await work().finally(() => setBusy(false));
  }

  // A failed check becomes null, which shows the "Could not check" text instead of an old count.
  const check = () => whileBusy(async () => setLateCount(await pull(true).catch(() => null)));
  const pullIn = () =>
    whileBusy(async () => {
      // On failure neither setter runs, so the count and its button stay for another try. After
      // pulling 3, the banner says "Pulled 3" and the zero removes the button.
      const count = await pull(false).catch(() => null);
      if (count === null) return;
      setPulled(count);
      setLateCount(0);
    });

  return (
    <Notice
      live="polite"
      actions={
        <>
          {lateCount !== null && lateCount > 0 && (
            <Button size="sm" disabled={busy} onClick={() => void pullIn()}>
              {busy ? '…' : `Pull in ${late}`}
            </Button>
          )}
          <Button variant="ghost" size="sm" disabled={busy} title="Re-check the old event" onClick={() => void check()}>
            {busy ? '…' : 'Check again'}
          </Button>
          <Button variant="ghost" size="sm" onClick={() => setDismissed(true)}>
            Dismiss
          </Button>
        </>
      }
    >
      Roster copied from <strong>{sourceName}</strong>.{' '}
      {pulled > 0 && <strong style={{ color: 'var(--win)' }}>Pulled {pulled} — desk numbers kept. </strong>}
      {lateCount === null
        ? 'Could not check the old event for late registrations.'
        : lateCount > 0
          ? `${late} found in the old event.`
          : 'No late registrations in the old event.'}
    </Notice>
  );
}
