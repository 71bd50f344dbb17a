/*
 * Spaces pulls at least 2 seconds apart, counted from start to start, and gives callers who ask in
 * between one shared promise.
 */
import type { Timers } from '../../../shared/timers';

const PULL_GAP_MS = 2000;

/** Whoever asks while a pull waits for its time joins it. */
export function createPullPacer(pull: (options: { deep: boolean }) => Promise<boolean>, { now, setTimer }: Timers) {
  let waiting: Promise<boolean> | null = null;
  let isDeep = false;
  let startedAt = -Infinity;

  return ({ deep = false }: { deep?: boolean } = {}): Promise<boolean> => {
    // One deep request makes the shared pull deep for everyone who joined it.
    isDeep ||= deep;
    waiting ??= new Promise((resolve) => {
      const start = () => {
        const options = { deep: isDeep };
        // Reset before the pull starts, so that whoever asks while it runs gets a new one.
        waiting = null;
        isDeep = false;
        startedAt = now();
        resolve(pull(options));
      };
      setTimer(start, Math.max(0, startedAt + PULL_GAP_MS - now()));
    });
    return waiting;
  };
}
