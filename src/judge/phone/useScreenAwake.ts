import { useEffect, useState } from 'react';
import { holdKeepAwake } from '../../platform/keepAwake';
import { isAndroidApp } from '../../platform/nativeBridge';
import { deviceTexts } from '../../platform/pageStorage';

const TOLD = 'kvt_judge_dark';

/**
 * The phone's screen stays on while a match is scored. Where nothing can keep it on, as on a page from the hall's plain
 * Wi-Fi address, the answer is true until the judge's first match: so long the list says what to do.
 */
export function useScreenAwake(isScoring: boolean): boolean {
  const [isHintDue, setHintDue] = useState(
    () => !('wakeLock' in navigator) && !isAndroidApp() && !deviceTexts.get(TOLD),
  );
  if (isScoring && isHintDue) setHintDue(false);
  useEffect(() => {
    if (!isScoring) return;
    deviceTexts.set(TOLD, '1');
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
  return isHintDue;
}
