import type { PayloadDraft } from '../../../engine/ops/formats';
import { resolveTimers, type TimerHandle, type Timers } from '../../../shared/timers';

/** Thirty judges tap thirty times a second, and each change makes the desk fold and draw the whole event. */
const CHANGE_GAP_MS = 150;

type Tap = PayloadDraft<'SCORE_DELTA'>;

/** Taps that follow each other closely become one change of the event. The first one counts at once. */
export function createTapBatches(append: (taps: Tap[]) => void, given: Partial<Timers>) {
  const { now, setTimer, clearTimer } = resolveTimers(given);
  let waiting: Tap[] = [];
  let whenAppended: (() => void)[] = [];
  let timer: TimerHandle | null = null;
  let changedAt = -Infinity;

  function flush() {
    if (timer !== null) clearTimer(timer);
    timer = null;
    if (waiting.length === 0) return;
    const taps = waiting;
    const listeners = whenAppended;
    waiting = [];
    whenAppended = [];
    changedAt = now();
    append(taps);
    for (const tell of listeners) tell();
  }

  /** Resolves once every tap so far is part of the event. */
  async function allAppended(): Promise<void> {
    if (waiting.length > 0) await new Promise<void>((resolve) => void whenAppended.push(resolve));
  }

  return {
    add(tap: Tap) {
      waiting.push(tap);
      const wait = changedAt + CHANGE_GAP_MS - now();
      if (wait <= 0) flush();
      else timer ??= setTimer(flush, wait);
    },
    allAppended,
    /** For whoever must see every tap so far. */
    flush,
    /** What waits is dropped: nobody was told that it counts, and the phones send it again. */
    close() {
      if (timer !== null) clearTimer(timer);
      waiting = [];
    },
  };
}

export type TapBatches = ReturnType<typeof createTapBatches>;
