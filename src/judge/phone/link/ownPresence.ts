import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';

const WINDOW_MS = 30_000;
const MAX_TRACKS = 4;
const HOLD_MS = 1500;

/**
 * What this phone tells the others about itself: at most four times in half a minute, since every change goes to every
 * device in the hall. Just after connecting it waits to see whether its desk is there, and says both at once.
 */
export function createOwnPresence({ track, ...timers }: Partial<Timers> & { track: () => void }) {
  const { now } = resolveTimers(timers);
  const alarms = createAlarms<'hold' | 'wait'>(timers);
  let times: number[] = [];

  function ask() {
    if (alarms.isSet('hold')) return;
    times = times.filter((time) => now() - time < WINDOW_MS);
    if (times.length >= MAX_TRACKS) return alarms.set('wait', times[0]! + WINDOW_MS + 50 - now(), ask);
    alarms.cancel('wait');
    times.push(now());
    track();
  }

  function endHold() {
    alarms.cancel('hold');
    ask();
  }

  return {
    ask,
    /** One more time is always free for a way that has just come up: nobody there has heard of this phone. */
    connected() {
      times = times.slice(1 - MAX_TRACKS);
      alarms.cancel('hold');
      alarms.set('hold', HOLD_MS, endHold);
    },
    isHeld: () => alarms.isSet('hold'),
    endHold,
    stop: alarms.cancelAll,
  };
}
