import { useEffect } from 'react';
import { holdKeepAwake } from '../../platform/keepAwake';

/** The phone's screen stays on while a match is scored. Where it can't, the judge taps it awake. */
export function useScreenAwake(isScoring: boolean): void {
  useEffect(() => {
    if (!isScoring) return;
    const release = holdKeepAwake('judge');
    let lock: WakeLockSentinel | null = null;
    let isOver = false;
    const ask = async () => {
      if (document.visibilityState !== 'visible' || (lock && !lock.released)) return;
      try {
        lock = await navigator.wakeLock.request('screen');
        if (isOver) await lock.release();
      } catch {
        // The browser has none, or the battery is low.
      }
    };
    const seen = () => void ask();
    seen();
    document.addEventListener('visibilitychange', seen);
    return () => {
      isOver = true;
      release();
      document.removeEventListener('visibilitychange', seen);
      lock?.release().catch(() => {});
    };
  }, [isScoring]);
}
