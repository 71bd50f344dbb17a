export type TimerHandle = number | object;

/** The clock and timers that a piece of pacing runs on; tests hand in their own. */
export type Timers = {
  now: () => number;
  setTimer: (run: () => void, delayMs: number) => TimerHandle;
  clearTimer: (handle: TimerHandle) => void;
};

let last = 0;
let setBack = 0;

/**
 * The device's clock, except that it never goes back: a laptop that learns the right time in the middle of an event
 * would otherwise hold whatever waits for as long as its clock was ahead.
 */
export function steadyNow(): number {
  const now = Date.now();
  setBack = Math.max(setBack, last - now);
  last = now + setBack;
  return last;
}

export function resolveTimers(given: Partial<Timers> = {}): Timers {
  return {
    now: given.now ?? steadyNow,
    setTimer: given.setTimer ?? ((run, delayMs) => setTimeout(run, delayMs)),
    clearTimer: given.clearTimer ?? ((handle) => clearTimeout(handle as ReturnType<typeof setTimeout>)),
  };
}
