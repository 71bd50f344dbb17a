import { resolveTimers, type TimerHandle, type Timers } from '../../shared/timers';

/** One-shot timers by name. A name that is set keeps its time: only `cancel` makes room for another. */
export function createAlarms<Name extends string>(given: Partial<Timers> = {}) {
  const { setTimer, clearTimer } = resolveTimers(given);
  const running = new Map<Name, TimerHandle>();

  function cancel(name: Name) {
    const handle = running.get(name);
    if (running.delete(name)) clearTimer(handle!);
  }

  return {
    set(name: Name, delayMs: number, run: () => void) {
      if (running.has(name)) return;
      const ring = () => {
        running.delete(name);
        run();
      };
      running.set(name, setTimer(ring, delayMs));
    },
    isSet: (name: Name) => running.has(name),
    cancel,
    cancelAll: () => [...running.keys()].forEach(cancel),
  };
}

export type Alarms<Name extends string> = ReturnType<typeof createAlarms<Name>>;
