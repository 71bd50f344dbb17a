import { ApiError } from './ApiError';

/** Serves one request of each caller in turn, so whoever sends hundreds at once waits for themselves only. */
export function createTurns({ atOnce, waitingEach = Infinity }: { atOnce: number; waitingEach?: number }) {
  /** Whose turn it is stands first. */
  const waiting = new Map<string, (() => void)[]>();
  let running = 0;

  function startNext() {
    const [next] = waiting;
    if (!next || running >= atOnce) return;
    const [caller, starts] = next;
    const start = starts.shift()!;
    waiting.delete(caller);
    if (starts.length > 0) waiting.set(caller, starts);
    running++;
    start();
  }

  return async <Answer>(caller: string, work: () => Promise<Answer>): Promise<Answer> => {
    const before = waiting.get(caller) ?? [];
    if (before.length >= waitingEach) {
      throw new ApiError(429, 'too_many_waiting', 'Too many people are waiting here just now. Try again in a moment.');
    }
    await new Promise<void>((start) => {
      before.push(start);
      waiting.set(caller, before);
      startNext();
    });
    try {
      return await work();
    } finally {
      running--;
      startNext();
    }
  };
}
