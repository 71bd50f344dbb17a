/*
 * Decides when to ask a player for phone notifications, and draws the popup that asks. The hook
 * waits a little, looks up the permission and then holds the wish to ask until the screen is free.
 * A small record on the device, with the number of asks and the time of the last, limits how often
 * that happens.
 */
import { useEffect, useRef, useState } from 'react';
import { askPushPermission, ensurePushRegistered, pushPermission } from '../../backend/players/nativePush';
import { AsyncButton } from '../../kit/controls/AsyncButton';
import { Button } from '../../kit/controls/Button';
import { Overlay } from '../../kit/dialogs/Overlay';
import { deviceTexts } from '../../platform/pageStorage';
import { isRecord } from '../../shared/isRecord';

const ASKED = 'kvt_push_ask';
const PUSH_ASK_DELAY_MS = 3500;
const PUSH_ASK_GAP_MS = 14 * 24 * 60 * 60 * 1000;
const MOST_ASKS = 2;

/** How often the player was asked, and when last; null when that can't be read. */
function readAsked(): { n: number; at: number } | null {
  try {
    const stored: unknown = JSON.parse(deviceTexts.get(ASKED) ?? '{}');
    // Nothing stored reads as zero asks, while a stored value that is no record gives null, which
    // shouldAskPush takes as a no.
    return isRecord(stored) ? { n: Number(stored.n) || 0, at: Number(stored.at) || 0 } : null;
  } catch {
    return null;
  }
}

/** At most twice, the second time after two weeks. */
export function shouldAskPush(now = Date.now()): boolean {
  const asked = readAsked();
  // The gap must be exceeded: exactly 14 days after the first ask is still too early.
  return asked !== null && (asked.n === 0 || (asked.n < MOST_ASKS && now - asked.at > PUSH_ASK_GAP_MS));
}

export function recordPushAsk(now = Date.now()): void {
  deviceTexts.set(ASKED, JSON.stringify({ n: (readAsked()?.n ?? 0) + 1, at: now }));
}

/** Inside the Android app: asks for notices on the phone as soon as nothing else lies over the tab. */
export function usePushAsk(isKnown: boolean, isFree: boolean, open: () => void): void {
  const [isWanted, setWanted] = useState(false);
  // Holds the latest callback, so the effects below can call it without starting over when the
  // parent passes a new function.
  const show = useRef(open);
  useEffect(() => {
    show.current = open;
  });

  useEffect(() => {
    if (!isKnown) return;
    // Clearing the timer can't stop a permission lookup that has already begun; this flag keeps
    // its late answer from setting state.
    let mounted = true;
    const timer = setTimeout(async () => {
      const permission = await pushPermission();
      if (permission === 'granted') void ensurePushRegistered();
      else if (mounted && permission === 'prompt' && shouldAskPush()) setWanted(true);
    }, PUSH_ASK_DELAY_MS);
    return () => {
      mounted = false;
      clearTimeout(timer);
    };
  }, [isKnown]);

  useEffect(() => {
    // The wish stays true after the popup was shown, so this runs again each time the screen
    // becomes free. The second look at the record stops it from opening again at once.
    if (!isWanted || !isFree || !shouldAskPush()) return;
    // Written before the popup opens, so an ask counts however the player closes it.
    recordPushAsk();
    show.current();
  }, [isWanted, isFree]);
}

/**
 * The main button closes the popup once the phone's own question is over, even if asking failed;
 * "Not now" closes it without asking.
 */
export function PushAskPopup({ onClose }: { onClose: () => void }) {
  return (
    <Overlay
      label="Get notified on your phone?"
      onClose={onClose}
      comesByItself
      style={{ alignItems: 'flex-end', padding: 0 }}
    >
      <div
        className="bx-stack"
        style={{
          width: 'min(520px, 100%)',
          padding: 'var(--space-6) var(--space-5) calc(env(safe-area-inset-bottom) + var(--space-5))',
          borderRadius: '16px 16px 0 0',
          background: 'var(--surface-raised)',
          textAlign: 'center',
        }}
      >
        <span aria-hidden style={{ fontSize: 36 }}>
          📳
        </span>
        <h2 style={{ margin: 0, fontSize: 'var(--text-xl)' }}>Get notified on your phone?</h2>
        <p style={{ color: 'var(--text-2)' }}>
          A buzz in your notification bar — like a message — when a player invites you to a team, when your match is up,
          and when your team changes. Your phone asks next; you can turn it off any time in Settings.
        </p>
        <AsyncButton size="lg" block busyText="…" onClick={() => askPushPermission().finally(onClose)}>
          Turn on notifications
        </AsyncButton>
        <Button variant="ghost" block onClick={onClose}>
          Not now
        </Button>
      </div>
    </Overlay>
  );
}
