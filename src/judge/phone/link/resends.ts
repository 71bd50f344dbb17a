import { resolveTimers, type Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';

const QUICK_TRIES = 8;
const SLOW_GAP_MS = 60_000;

type Options = Partial<Timers> & {
  random: () => number;
  isWaiting: () => boolean;
  sendAll: () => void;
};

/** Sends what is unanswered again: eight times within two minutes, then about once a minute for as long as it takes. */
export function createResends({ random, isWaiting, sendAll, ...timers }: Options) {
  const { now } = resolveTimers(timers);
  const alarms = createAlarms<'quick' | 'slow'>(timers);
  let tries = 0;
  let lastSlow = -Infinity;

  function arm() {
    if (!isWaiting()) return;
    if (tries < QUICK_TRIES) {
      alarms.set('quick', Math.min(1500 * 2 ** tries, 24_000), () => {
        if (!isWaiting()) return;
        tries++;
        sendAll();
        arm();
      });
      return;
    }
    const wait = Math.max(30_000 + random() * 30_000, lastSlow + SLOW_GAP_MS - now());
    alarms.set('slow', wait, () => {
      if (!isWaiting()) return;
      lastSlow = now();
      sendAll();
      arm();
    });
  }

  function stop() {
    tries = 0;
    alarms.cancelAll();
  }

  return {
    arm,
    /** Everything is answered, or nobody is there any more. */
    stop,
    /** A new connection, or newly found writes: quick again. */
    restart() {
      stop();
      arm();
    },
  };
}
