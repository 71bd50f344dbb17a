/*
 * Collects match ids that the desk does not know and pulls deep to find them; once one turns up,
 * by that pull or any other change, it calls `resync`.
 */
import type { Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';

const MOST_IDS = 200;
const REST_MS = 10_000;
const RESYNC_GAP_MS = 3000;

type Options = Timers & {
  isKnown: (matchId: string) => boolean;
  pull: (options: { deep: boolean }) => Promise<boolean>;
  resync: () => void;
};

/** Matches that judges write for and this desk has not heard of: once another desk's pairing is here, phones send again. */
export function createMissingMatches({ isKnown, pull, resync, ...timers }: Options) {
  const alarms = createAlarms<'resync' | 'rest'>(timers);
  const missing = new Set<string>();
  let isPulling = false;
  let resyncedAt = -Infinity;

  function check() {
    const found = [...missing].filter(isKnown);
    for (const id of found) missing.delete(id);
    if (found.length === 0) return;
    // Keeps resyncs 3 seconds apart: 1 second after the last one, the next waits 2000 ms. Matches
    // found meanwhile share it.
    alarms.set('resync', Math.max(0, resyncedAt + RESYNC_GAP_MS - timers.now()), () => {
      resyncedAt = timers.now();
      resync();
    });
  }

  async function catchUp() {
    isPulling = true;
    await pull({ deep: true });
    isPulling = false;
    check();
    // The alarm does nothing when it rings. While it is set, `add` starts no further pull for ids
    // that stay unknown.
    if (missing.size > 0) alarms.set('rest', REST_MS, () => {});
  }

  return {
    add(matchId: string) {
      if (missing.size < MOST_IDS) missing.add(matchId);
      if (!isPulling && !alarms.isSet('rest')) void catchUp();
    },
    /** The event has changed. */
    check,
    close: alarms.cancelAll,
  };
}
