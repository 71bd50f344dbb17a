/*
 * A button that asks for a sync and tells in a line beside it how that went. One status drives
 * everything, and one timer moves it on: 'busy' turns to 'slow' after a while, and an outcome
 * fades back to 'idle'. The button is disabled while waiting, so a second press can't overlap the
 * first.
 */
import { useEffect, useRef, useState } from 'react';
import { Button } from '../../../kit/controls/Button';
import { steadyNow } from '../../../shared/timers';

const SYNC_SLOW_AFTER_MS = 8000;
const SYNC_OUTCOME_WAIT_MS = 30_000;
const SAVED_SHOWN_MS = 5000;
const TROUBLE_SHOWN_MS = 15_000;

type SyncStatus = 'idle' | 'busy' | 'slow' | 'ok' | 'still' | 'fail' | 'full';

export const SYNC_TEXTS: Record<SyncStatus, string | null> = {
  idle: null,
  busy: null,
  slow: 'Still saving (slow connection)…',
  ok: 'Saved ✓',
  still:
    'Still saving (slow connection) — results are safe on this laptop. Keep it on and connected; it finishes by itself.',
  fail: "Couldn't reach Korvanta — results are safe on this laptop. Keep it on and connected; it uploads by itself.",
  full: 'The disk of the laptop that runs Korvanta is full: make room on it. Results are safe on this laptop and upload by themselves.',
};

const TEXT_COLORS: Partial<Record<SyncStatus, string>> = {
  ok: 'var(--win)',
  fail: 'var(--loss-300)',
  full: 'var(--loss-300)',
};

type DeskSyncButtonProps = {
  /** How the sync that runs at `since` or later ended, after `waitMs` at the latest. */
  syncOutcome: (since: number, waitMs: number) => Promise<'ok' | 'fail' | 'full' | 'slow'>;
};

export function DeskSyncButton({ syncOutcome }: DeskSyncButtonProps) {
  const [status, setStatus] = useState<SyncStatus>('idle');
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Set in the effect instead of at creation, so it is true again if React runs the effect a
  // second time.
  const mounted = useRef(false);

  useEffect(() => {
    mounted.current = true;
    return () => {
      mounted.current = false;
      clearTimeout(timer.current);
    };
  }, []);

  // Shows `next` now and `later` after the delay. Clearing first matters: otherwise the 8 second
  // timer of a press answered after 3 seconds would replace "Saved ✓" with the slow notice.
  function become(next: SyncStatus, later: SyncStatus, afterMs: number) {
    clearTimeout(timer.current);
    setStatus(next);
    timer.current = setTimeout(() => setStatus(later), afterMs);
  }

  async function press() {
    become('busy', 'slow', SYNC_SLOW_AFTER_MS);
    const outcome = await syncOutcome(steadyNow(), SYNC_OUTCOME_WAIT_MS).catch(() => 'fail' as const);
    // Without this, an answer after unmount would start a timer that no cleanup clears.
    if (!mounted.current) return;
    // As a status, 'slow' means still waiting and would keep the button disabled; 'still' shows
    // the wait is over.
    const next = outcome === 'slow' ? 'still' : outcome;
    become(next, 'idle', next === 'ok' ? SAVED_SHOWN_MS : TROUBLE_SHOWN_MS);
  }

  const waiting = status === 'busy' || status === 'slow';
  return (
    <span className="desk-sync">
      <Button variant="secondary" size="sm" disabled={waiting} onClick={() => void press()}>
        {waiting ? 'Syncing…' : 'Sync'}
      </Button>
      <output className="desk-sync__text" style={{ color: TEXT_COLORS[status] }}>
        {SYNC_TEXTS[status]}
      </output>
    </span>
  );
}
