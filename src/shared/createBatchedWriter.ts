import { resolveTimers, type TimerHandle, type Timers } from './timers';

export const WRITE_FLUSH_GAP_MS = 1000;
export const WRITE_RETRY_MS = 3000;

type WriterOptions<T> = Partial<Timers> & {
  write: (key: string, value: T) => Promise<unknown>;
  /** Saves what changed since the stored value in another way; false when that cannot be done. */
  journal?: (key: string, value: T, stored: T | null) => boolean;
};

/**
 * Writes the newest value of each key at most once a second. A value counts as stored only when its write has
 * succeeded; a failed one is written again after a few seconds, or with the next change.
 */
export function createBatchedWriter<T>({ write, journal, ...time }: WriterOptions<T>) {
  const { now, setTimer, clearTimer } = resolveTimers(time);
  /** The newest value of each key until it is stored. */
  const unsaved = new Map<string, T>();
  /** The keys among them whose newest value no write has taken up. */
  const waiting = new Set<string>();
  const stored = new Map<string, T>();
  let timer: TimerHandle | null = null;
  let lastFlush = -Infinity;
  let writing: Promise<unknown> = Promise.resolve();

  function schedule(delayMs: number) {
    timer ??= setTimer(() => {
      timer = null;
      void flush();
    }, delayMs);
  }

  async function writeOne(key: string) {
    const value = unsaved.get(key)!;
    const isNewest = () => unsaved.get(key) === value;
    try {
      await write(key, value);
    } catch {
      // Whatever came after it contains it.
      if (!isNewest()) return;
      waiting.add(key);
      return schedule(WRITE_RETRY_MS);
    }
    // Dropped, or a newer value was stored before it.
    if (!unsaved.has(key)) return;
    stored.set(key, value);
    if (isNewest()) unsaved.delete(key);
  }

  /** Resolves when every write that has begun has ended. */
  async function flush(): Promise<void> {
    if (timer !== null) clearTimer(timer);
    timer = null;
    if (waiting.size > 0) {
      lastFlush = now();
      const due = [...waiting];
      waiting.clear();
      // Without the answers: each would hold on to all the ones before it, for as long as the page is open.
      writing = Promise.all([writing, ...due.map(writeOne)]).then(() => {});
    }
    await writing;
  }

  function add(key: string, value: T) {
    unsaved.set(key, value);
    waiting.add(key);
  }

  return {
    /** What was read is stored already: only changes of it are written. */
    adopt(key: string, value: T) {
      if (!unsaved.has(key)) stored.set(key, value);
    },
    put(key: string, value: T) {
      if ((unsaved.get(key) ?? stored.get(key)) === value) return;
      add(key, value);
      const sinceFlush = now() - lastFlush;
      const isDue = sinceFlush >= WRITE_FLUSH_GAP_MS;
      if (isDue || (journal && !journal(key, value, stored.get(key) ?? null))) return void flush();
      schedule(WRITE_FLUSH_GAP_MS - sinceFlush);
    },
    putNow(key: string, value: T) {
      add(key, value);
      return flush();
    },
    flush,
    drop(key: string) {
      unsaved.delete(key);
      waiting.delete(key);
      stored.delete(key);
    },
    /** The newest value of a key while it is not stored. */
    unsaved: (key: string) => unsaved.get(key),
  };
}
