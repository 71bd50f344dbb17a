import { ApiError } from './ApiError';

/** Who waits: an account or a connection, and where it comes from. One visitor has as many of them as they like. */
export type Visitor = { address: string; person: string };

type Starts = (() => void)[];

/**
 * Serves each address in turn, there each person in turn, and each with one request at a time: whoever sends hundreds
 * at once waits for themselves only.
 */
export function createTurns({ atOnce, waitingEach = Infinity }: { atOnce: number; waitingEach?: number }) {
  /** By address and person. Whose turn it is stands first. */
  const waiting = new Map<string, Map<string, Starts>>();
  const served = new Set<string>();

  function startNext() {
    if (served.size >= atOnce) return;
    for (const [address, people] of waiting) {
      for (const [person, starts] of people) {
        const visitor = `${address} ${person}`;
        if (served.has(visitor)) continue;
        const start = starts.shift()!;
        putLast(people, person, starts.length);
        putLast(waiting, address, people.size);
        served.add(visitor);
        return start();
      }
    }
  }

  return async <Answer>({ address, person }: Visitor, work: () => Promise<Answer>): Promise<Answer> => {
    const people = waiting.get(address) ?? new Map<string, Starts>();
    const before = people.get(person) ?? [];
    if (before.length >= waitingEach) {
      throw new ApiError(429, 'too_many_waiting', 'Too many people are waiting here just now. Try again in a moment.');
    }
    await new Promise<void>((start) => {
      before.push(start);
      waiting.set(address, people.set(person, before));
      startNext();
    });
    try {
      return await work();
    } finally {
      served.delete(`${address} ${person}`);
      startNext();
    }
  };
}

/** Behind all others, or away when nothing of theirs is left. */
function putLast<Value>(line: Map<string, Value>, name: string, left: number) {
  const value = line.get(name)!;
  line.delete(name);
  if (left > 0) line.set(name, value);
}
