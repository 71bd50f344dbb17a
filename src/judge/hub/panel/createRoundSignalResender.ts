import type { StepBackMark } from '../../../engine/fold/replayOpLog';
import { resolveTimers, type TimerHandle, type Timers } from '../../../shared/timers';

const DELAYS_MS = [0, 3000, 10_000];
const MAX_AGE_MS = 60_000;

type ResenderOptions = Partial<Timers> & {
  /** This device's id. */
  me: string;
  send: (roundId: string) => void;
};

/** Tells the phones three times that this desk took a round back: one that sleeps misses the first signal. */
export function createRoundSignalResender({ me, send, ...given }: ResenderOptions) {
  const { now, setTimer, clearTimer } = resolveTimers(given);
  const observed = new Set<string>();
  const waiting = new Set<TimerHandle>();
  let isStopped = false;

  function later(roundId: string, delayMs: number) {
    const handle = setTimer(() => {
      waiting.delete(handle);
      if (!isStopped) send(roundId);
    }, delayMs);
    waiting.add(handle);
  }

  return {
    /** The desk's newest step back, each time it changes. */
    observe(mark: StepBackMark | null) {
      if (isStopped || !mark || observed.has(mark.opId)) return;
      observed.add(mark.opId);
      if (mark.deviceId !== me || now() - Date.parse(mark.wallClock) > MAX_AGE_MS) return;
      for (const delay of DELAYS_MS) {
        if (delay === 0) send(mark.roundId);
        else later(mark.roundId, delay);
      }
    },
    stop() {
      isStopped = true;
      for (const handle of waiting) clearTimer(handle);
      waiting.clear();
    },
  };
}
