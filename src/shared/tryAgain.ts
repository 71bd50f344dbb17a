import type { Timers } from './timers';

/** Runs the call after each wait until it succeeds; the last failure is thrown. */
export async function tryAgain<T>(time: Timers, waitsMs: readonly number[], call: () => Promise<T>): Promise<T> {
  let failure: unknown;
  for (const wait of waitsMs) {
    if (wait > 0) await new Promise<void>((resolve) => void time.setTimer(resolve, wait));
    try {
      return await call();
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}

export const BOARD_WAITS_MS = [0, 400, 1200];
