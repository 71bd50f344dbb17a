/*
 * Repeats a pull while this desk lags behind an announced position. behind() sets the goal and
 * starts a run; pullOnce and schedule then keep each other going until the goal is reached or ten
 * tries are used up. `active` keeps it to one run with one timer: news during a run only widens
 * its goal.
 */
import { resolveTimers, type TimerHandle, type Timers } from './timers';

export const CATCH_UP_PULL_GAP_MS = 2000;
export const CATCH_UP_MIN_RETRY_MS = 250;
export const CATCH_UP_MAX_TRIES = 10;
export const CATCH_UP_COOLDOWN_MS = 60_000;
export const CATCH_UP_MAX_IDS = 32;

type CatchUpOptions = Partial<Timers> & {
  pull: (tryNumber: number) => Promise<unknown>;
  tip: () => number;
  knows: (id: string) => boolean;
};

/** Pulls until this desk has reached what another one announced, or gives up for a minute. */
export function createCatchUpPuller({ pull, tip, knows, ...time }: CatchUpOptions) {
  const { now, setTimer, clearTimer } = resolveTimers(time);
  const wanted = new Set<string>();
  let target = 0;
  let tries = 0;
  let active = false;
  let stopped = false;
  let coolUntil = -Infinity;
  let lastPull = -Infinity;
  let timer: TimerHandle | null = null;

  // Reaching the position is not enough: with tip and target both 12, one unknown id still means
  // behind.
  const isBehind = () => tip() < target || [...wanted].some((id) => !knows(id));

  function finish() {
    active = false;
    target = 0;
    wanted.clear();
  }

  async function pullOnce() {
    timer = null;
    if (stopped) return;
    if (!isBehind()) return finish();
    if (tries >= CATCH_UP_MAX_TRIES) {
      coolUntil = now() + CATCH_UP_COOLDOWN_MS;
      return finish();
    }
    tries += 1;
    lastPull = now();
    // A failed pull counts as a try; the next one follows anyway.
    await pull(tries).catch(() => {});
    // The gap counts from the start of the pull: after one of 500 ms the wait is 1500 ms, after
    // one of 3000 ms it is the minimum of 250. Checking `stopped` again matters, as stop() may
    // come during the pull, when there is no timer to clear.
    if (!stopped) schedule(Math.max(CATCH_UP_MIN_RETRY_MS, lastPull + CATCH_UP_PULL_GAP_MS - now()));
  }

  function schedule(delayMs: number) {
    timer = setTimer(() => void pullOnce(), delayMs);
  }

  return {
    behind(tipSeq: number, ids: Iterable<string>) {
      if (stopped || !Number.isFinite(tipSeq) || tipSeq <= tip()) return;
      const unknown: string[] = [];
      for (const id of ids) {
        if (unknown.length === CATCH_UP_MAX_IDS) break;
        if (typeof id === 'string' && id !== '' && !knows(id)) unknown.push(id);
      }
      // The cooldown only bars a new run.
      if (unknown.length === 0 || (!active && now() < coolUntil)) return;
      target = Math.max(target, tipSeq);
      for (const id of unknown) if (wanted.size < CATCH_UP_MAX_IDS) wanted.add(id);
      if (active) return;
      active = true;
      tries = 0;
      schedule(Math.max(0, lastPull + CATCH_UP_PULL_GAP_MS - now()));
    },
    active: () => active,
    stop() {
      stopped = true;
      active = false;
      if (timer !== null) clearTimer(timer);
    },
  };
}
