import { useEffect } from 'react';

const MINUTE_MS = 60_000;

/** For what other devices change while this page is looked at. */
export function useReadEveryMinute(reload: () => Promise<unknown>, isNeeded = true): void {
  useEffect(() => {
    if (!isNeeded) return;
    const timer = setInterval(() => document.visibilityState === 'visible' && void reload(), MINUTE_MS);
    return () => clearInterval(timer);
  }, [reload, isNeeded]);
}
