import { PENDING_TAP_HOLD_MS } from '../../../engine/ops/finalConfirms';
import type { Timers } from '../../../shared/timers';
import { createAlarms } from '../../channel/alarms';

export type QueuedWrite = {
  id?: string;
  /** The confirmation that this write takes back: it goes before it, however late it comes. */
  undoes?: string;
  /**
   * "wait": what it rests on is still on its way. It is asked again, and after two minutes for the last time. A promise:
   * it is being written, and the next one waits for it.
   */
  run: (isLastTime: boolean) => 'done' | 'wait' | Promise<unknown>;
};

/**
 * Whatever can change the result of a match, one after another, in the order in which it came. `isReady`: whether the
 * event takes anything now.
 */
export function createJudgeWriteQueue(timers: Timers, isReady: () => boolean) {
  /** `until`: then a write is decided with what is there, also when it stood behind another one. */
  const lines = new Map<string, (QueuedWrite & { until: number })[]>();
  const alarms = createAlarms<'again' | `match ${string}`>(timers);
  /** Matches for which something is being written. */
  const busy = new Set<string>();

  function drain(matchId: string) {
    if (!isReady() || busy.has(matchId)) return;
    const line = lines.get(matchId) ?? [];
    for (let write = line.shift(); write; write = line.shift()) {
      const left = write.until - timers.now();
      const answer = write.run(left <= 0);
      if (answer === 'wait') {
        line.unshift(write);
        alarms.set(`match ${matchId}`, left, () => drain(matchId));
        return;
      }
      alarms.cancel(`match ${matchId}`);
      if (answer !== 'done') {
        busy.add(matchId);
        void answer.finally(() => {
          busy.delete(matchId);
          drain(matchId);
        });
        return;
      }
    }
    lines.delete(matchId);
  }

  return {
    /** Runs it at once, unless something of the match waits. */
    add(matchId: string, write: QueuedWrite) {
      const line = lines.get(matchId) ?? [];
      const undo = write.id ? line.findIndex(({ undoes }) => undoes === write.id) : -1;
      line.splice(undo < 0 ? line.length : undo, 0, { ...write, until: timers.now() + PENDING_TAP_HOLD_MS });
      lines.set(matchId, line);
      drain(matchId);
    },
    holds: (matchId: string, id: string) => lines.get(matchId)?.some((write) => write.id === id) ?? false,
    /** What the waiting writes rest on may have come. On the next turn: whoever changed the event ends first. */
    askAgain() {
      if (lines.size > 0) alarms.set('again', 0, () => [...lines.keys()].forEach(drain));
    },
    close: alarms.cancelAll,
  };
}

export type JudgeWriteQueue = ReturnType<typeof createJudgeWriteQueue>;
