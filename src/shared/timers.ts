export type TimerHandle = number | object;

/** The clock and timers that a piece of pacing runs on; tests hand in their own. */
export type Timers = {
  now: () => number;
  setTimer: (run: () => void, delayMs: number) => TimerHandle;
  clearTimer: (handle: TimerHandle) => void;
};

export function resolveTimers(given: Partial<Timers> = {}): Timers {
  return {
    now: given.now ?? (() => Date.now()),
    setTimer: given.setTimer ?? ((run, delayMs) => setTimeout(run, delayMs)),
    clearTimer: given.clearTimer ?? ((handle) => clearTimeout(handle as ReturnType<typeof setTimeout>)),
  };
}
