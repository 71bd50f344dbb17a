/*
 * Holds one timer that each merge restarts, so the callback waits for a pause: by default 2000 +
 * 2000 = 4000 ms, longer than the smallest gap between publishes. cancel() drops a waiting call.
 */
import { PUBLISH_MIN_GAP_MS } from './createPublishPacer';
import { resolveTimers, type TimerHandle, type Timers } from './timers';

export const MERGE_DEBOUNCE_MS = PUBLISH_MIN_GAP_MS + 2000;

/** Runs the callback once, some seconds after the last merge. */
export function createMergeDebouncer(callback: () => void, options: Partial<Timers> & { delayMs?: number } = {}) {
  const { setTimer, clearTimer } = resolveTimers(options);
  let timer: TimerHandle | null = null;

  function cancel() {
    if (timer !== null) clearTimer(timer);
    timer = null;
  }

  return {
    cancel,
    merged() {
      cancel();
      timer = setTimer(() => {
        timer = null;
        callback();
      }, options.delayMs ?? MERGE_DEBOUNCE_MS);
    },
  };
}
