import { ApiError } from './ApiError';

/** Serves each caller in turn, with one request at a time: whoever sends hundreds at once waits for themselves only. */
export function createTurns({ atOnce, waitingEach = Infinity }: { atOnce: number; waitingEach?: number }) {
  /** Whose turn it is stands first. */
  const waiting = new Map<string, (() => void)[]>();
  const served = new Set<string>();

  function startNext() {
    if (served.size >= atOnce) return;
    for (const [caller, starts] of waiting) {
      if (served.has(caller)) continue;
      const start = starts.shift()!;
      waiting.delete(caller);
      if (starts.length > 0) waiting.set(caller, starts);
      served.add(caller);
      return start();
    }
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
      served.delete(caller);
      startNext();
    }
  };
}
