import { resolveTimers, type TimerHandle, type Timers } from './timers';

export const WRITE_FLUSH_GAP_MS = 1000;
const WRITE_RETRY_MS = 3000;

type WriterOptions<T> = Partial<Timers> & {
  write: (key: string, value: T) => Promise<unknown>;
  /** Saves what changed since the stored value in another way; false when that cannot be done. */
  journal?: (key: string, value: T, stored: T | null) => boolean;
  /** The value is stored. `coversJournal`: nothing was journalled since its write began, so the journal may go. */
  written?: (key: string, coversJournal: boolean) => void;
  onError?: (error: unknown, key: string) => void;
};

/**
 * Writes the newest value of each key at most once a second. A value counts as stored only when its write has
 * succeeded; a failed one is written again after a few seconds, or with the next change.
 */
export function createBatchedWriter<T>({ write, journal, written, onError, ...time }: WriterOptions<T>) {
  const { now, setTimer, clearTimer } = resolveTimers(time);
  const pending = new Map<string, T>();
  const stored = new Map<string, { value: T; order: number }>();
  const journalled = new Map<string, number>();
  const dropped = new Map<string, number>();
  let timer: TimerHandle | null = null;
  let lastFlush = -Infinity;
  let order = 0;

  function schedule(delayMs: number) {
    timer ??= setTimer(() => {
      timer = null;
      void flush();
    }, delayMs);
  }

  async function writeOne(key: string, value: T) {
    const mine = ++order;
    try {
      await write(key, value);
    } catch (error) {
      onError?.(error, key);
      const overtaken = pending.has(key) || (stored.get(key)?.order ?? 0) > mine || (dropped.get(key) ?? 0) > mine;
      if (!overtaken) {
        pending.set(key, value);
        schedule(WRITE_RETRY_MS);
      }
      return;
    }
    if ((dropped.get(key) ?? 0) > mine) return;
    if ((stored.get(key)?.order ?? 0) < mine) stored.set(key, { value, order: mine });
    written?.(key, (journalled.get(key) ?? 0) < mine);
  }

  /** Resolves when every write that it started has ended. */
  async function flush(): Promise<void> {
    if (timer !== null) clearTimer(timer);
    timer = null;
    if (pending.size === 0) return;
    lastFlush = now();
    const due = [...pending];
    pending.clear();
    await Promise.all(due.map(([key, value]) => writeOne(key, value)));
  }

  return {
    /** What was read is stored already: only changes of it are written. */
    adopt: (key: string, value: T) => void stored.set(key, { value, order: ++order }),
    put(key: string, value: T) {
      if (!pending.has(key) && stored.get(key)?.value === value) return;
      pending.set(key, value);
      const sinceFlush = now() - lastFlush;
      if (sinceFlush >= WRITE_FLUSH_GAP_MS) return void flush();
      if (journal) {
        if (!journal(key, value, stored.get(key)?.value ?? null)) return void flush();
        journalled.set(key, ++order);
      }
      schedule(WRITE_FLUSH_GAP_MS - sinceFlush);
    },
    putNow(key: string, value: T) {
      pending.set(key, value);
      return flush();
    },
    flush,
    drop(key: string) {
      pending.delete(key);
      stored.delete(key);
      dropped.set(key, ++order);
    },
    pendingKeys: () => [...pending.keys()],
    /** The newest value of a key while it is not stored. */
    pending: (key: string) => pending.get(key),
  };
}
