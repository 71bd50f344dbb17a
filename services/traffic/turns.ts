import { ApiError } from '../backend/http/ApiError';

/** Who waits: a signed-in device or a connection, and where it comes from. One visitor has as many as they like. */
export type Visitor = { address: string; person: string };

type Limits = {
  atOnce: number;
  /** So many of them from one address. */
  ofAddress?: number;
  waitingEach?: number;
};

type Starts = (() => void)[];

/**
 * Serves each address in turn, there each person in turn, and each with one request at a time: whoever sends hundreds
 * at once waits for themselves only.
 */
export function createTurns({ atOnce, ofAddress = atOnce, waitingEach = Infinity }: Limits) {
  /** By address and person. Whose turn it is stands first. */
  const waiting = new Map<string, Map<string, Starts>>();
  const served = new Set<Visitor>();

  function startNext() {
    if (served.size >= atOnce) return;
    for (const [address, people] of waiting) {
      const there = [...served].filter((visitor) => visitor.address === address);
      if (there.length >= ofAddress) continue;
      for (const [person, starts] of people) {
        if (there.some((visitor) => visitor.person === person)) continue;
        const start = starts.shift()!;
        putLast(people, person, starts.length);
        putLast(waiting, address, people.size);
        return start();
      }
    }
  }

  /** Whoever has gone waits no longer, and somebody else may. */
  function leaveLine({ address, person }: Visitor, start: () => void) {
    const people = waiting.get(address);
    const starts = people?.get(person);
    if (!people || !starts?.includes(start)) return;
    starts.splice(starts.indexOf(start), 1);
    if (starts.length === 0) people.delete(person);
    if (people.size === 0) waiting.delete(address);
    start();
  }

  return async <Answer>(visitor: Visitor, work: () => Promise<Answer>, gone?: AbortSignal): Promise<Answer> => {
    const { address, person } = visitor;
    /** Each request has its own. */
    const place = { address, person };
    const people = waiting.get(address) ?? new Map<string, Starts>();
    const before = people.get(person) ?? [];
    if (before.length >= waitingEach) {
      throw new ApiError(429, 'too_many_waiting', 'Too many people are waiting here just now. Try again in a moment.');
    }
    await new Promise<void>((resolve) => {
      const start = () => {
        served.add(place);
        resolve();
      };
      before.push(start);
      waiting.set(address, people.set(person, before));
      gone?.addEventListener('abort', () => leaveLine(place, start));
      startNext();
    });
    try {
      return await work();
    } finally {
      served.delete(place);
      startNext();
    }
  };
}

/** The answer comes at once, but the turn lasts until the rest is over: that leaves time for everything else. */
export const takeTurnAndRest = <Answer>(
  takeTurn: ReturnType<typeof createTurns>,
  visitor: Visitor,
  work: () => Answer | Promise<Answer>,
  rest: () => Promise<void>,
) =>
  new Promise<Answer>((resolve, reject) => {
    takeTurn(visitor, async () => {
      resolve(await work());
      await rest();
    }).catch(reject);
  });

/** Behind all others, or away when nothing of theirs is left. */
function putLast<Value>(line: Map<string, Value>, name: string, left: number) {
  const value = line.get(name)!;
  line.delete(name);
  if (left > 0) line.set(name, value);
}
