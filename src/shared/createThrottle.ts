import { resolveTimers, type TimerHandle, type Timers } from './timers';

export const THROTTLE_GAP_MS = 1500;

/** Delivers the newest value at most once per gap; values in between are left out, never queued. */
export function createThrottle<T>(deliver: (value: T) => void, options: Partial<Timers> & { gapMs?: number } = {}) {
  const { now, setTimer, clearTimer } = resolveTimers(options);
  const gapMs = options.gapMs ?? THROTTLE_GAP_MS;
  let waiting: { value: T } | null = null;
  let timer: TimerHandle | null = null;
  let lastCall = -Infinity;

  function call(value: T) {
    lastCall = now();
    try {
      deliver(value);
    } catch {
      // The next value gets its own chance.
    }
  }

  return {
    offer(value: T) {
      if (timer === null && now() - lastCall >= gapMs) return call(value);
      waiting = { value };
      timer ??= setTimer(
        () => {
          timer = null;
          const due = waiting;
          waiting = null;
          if (due) call(due.value);
        },
        lastCall + gapMs - now(),
      );
    },
    clear() {
      waiting = null;
      if (timer !== null) clearTimer(timer);
      timer = null;
    },
  };
}
