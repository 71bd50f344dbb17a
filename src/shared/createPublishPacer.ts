import { resolveTimers, type TimerHandle, type Timers } from './timers';

export const PUBLISH_DEBOUNCE_MS = 300;
export const PUBLISH_MIN_GAP_MS = 2000;
export const PULL_FRESHNESS_MS = 5000;

type PacerOptions = Partial<Timers> & {
  publish: () => void;
  /** When this desk last pulled, in ms; 0 before the first pull. */
  lastPullAt: () => number;
  /** A publish was due, but the view is old and nothing was changed here. */
  onStale?: () => void;
  /** A larger gap than the usual one, when other desks publish too. */
  minGapMs?: () => number;
};

/** Turns a stream of changes into publishes at least two seconds apart, made only from a current view. */
export function createPublishPacer({ publish, lastPullAt, onStale, minGapMs, ...time }: PacerOptions) {
  const { now, setTimer, clearTimer } = resolveTimers(time);
  let timer: { handle: TimerHandle; due: number } | null = null;
  let lastPublish = -Infinity;
  let lastRequest = -Infinity;
  let lastLocal = -Infinity;
  let coveredUntil = -Infinity;

  function gap() {
    const asked = minGapMs?.() ?? 0;
    return Number.isFinite(asked) && asked > PUBLISH_MIN_GAP_MS ? asked : PUBLISH_MIN_GAP_MS;
  }

  function arm(due: number) {
    if (timer && timer.due <= due) return;
    if (timer) clearTimer(timer.handle);
    timer = { due, handle: setTimer(fire, Math.max(0, due - now())) };
  }

  function fire() {
    timer = null;
    const at = now();
    const horizon = at - PUBLISH_DEBOUNCE_MS;
    const fresh = at - lastPullAt() < PULL_FRESHNESS_MS || lastLocal > coveredUntil;
    if (fresh) {
      lastPublish = at;
      // A change of the last moment may not be folded yet: it stays open for the next publish.
      coveredUntil = Math.min(lastLocal, horizon);
    }
    if (lastRequest > horizon) arm(Math.max(lastRequest + PUBLISH_DEBOUNCE_MS, lastPublish + gap()));
    if (fresh) publish();
    else onStale?.();
  }

  return {
    request({ local = false, delayMs = PUBLISH_DEBOUNCE_MS }: { local?: boolean; delayMs?: number } = {}) {
      lastRequest = now();
      if (local) lastLocal = lastRequest;
      arm(Math.max(lastRequest + delayMs, lastPublish + gap()));
    },
    cancel() {
      if (timer) clearTimer(timer.handle);
      timer = null;
      lastRequest = -Infinity;
      coveredUntil = lastLocal;
    },
  };
}
