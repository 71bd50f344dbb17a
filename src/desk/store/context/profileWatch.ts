import type { PageTexts } from '../../../platform/pageStorage';
import type { TimerHandle, Timers } from '../../../shared/timers';
import { readOrgCache, writeOrgCache } from './orgCache';

/** Whether the signed-in user has a player profile. "unknown": the backend did not say, and this device has no answer. */
export type ProfileState = 'loading' | 'has' | 'none' | 'unknown';

type ProfileWatchOptions = {
  uid: string;
  /** Null for no profile; a read that fails throws. */
  load: () => Promise<object | null>;
  set: (state: ProfileState) => void;
  timeoutMs: number;
  subscribeOnline: (listener: () => void) => () => void;
  storage: PageTexts;
  time: Timers;
};

/**
 * Finds out whether the user has a profile. One that this device remembers counts until the backend answers, so that a
 * player in the hall doesn't wait for its Wi-Fi; that there is none only the backend can say.
 */
export function watchProfileExists(options: ProfileWatchOptions) {
  const { uid, load, set, timeoutMs, subscribeOnline, storage, time } = options;
  const isRemembered = readOrgCache(uid, storage)?.hasProfile === true;
  let isOver = false;
  let hasWaited = false;
  let timer: TimerHandle | null = null;

  function stopWaiting() {
    if (timer !== null) time.clearTimer(timer);
    timer = null;
  }

  function giveUp() {
    stopWaiting();
    if (isOver) return;
    hasWaited = true;
    set(isRemembered ? 'has' : 'unknown');
  }

  async function ask() {
    stopWaiting();
    timer = time.setTimer(giveUp, timeoutMs);
    try {
      const hasProfile = (await load()) !== null;
      if (isOver) return;
      stop();
      set(hasProfile ? 'has' : 'none');
      writeOrgCache(uid, { hasProfile }, storage, time.now());
    } catch {
      giveUp();
    }
  }

  const unsubscribe = subscribeOnline(() => hasWaited && void ask());
  function stop() {
    isOver = true;
    stopWaiting();
    unsubscribe();
  }

  set(isRemembered ? 'has' : 'loading');
  void ask();
  return { retry: () => void (isOver || ask()), stop };
}

/** What stands in the way of a player's screens; null when nothing does. An open event waits for no answer. */
export function onboardingGate(state: ProfileState, isEventOpen: boolean) {
  if (state === 'none') return 'onboarding';
  return isEventOpen || state === 'has' ? null : state;
}
