import type { Timers } from '../../src/shared/timers';

/** Time that passes only when the test says so. Work that is under way finishes before the next moment comes. */
export function createTestClock(settle: () => Promise<void>, start = Date.parse('2026-03-07T09:00:00Z')) {
  let now = start;
  let lastId = 0;
  const timers = new Map<number, { at: number; run: () => void }>();

  const time: Timers = {
    now: () => now,
    setTimer(run, delayMs) {
      timers.set(++lastId, { at: now + Math.max(0, delayMs), run });
      return lastId;
    },
    clearTimer: (id) => void timers.delete(id as number),
  };

  async function pass(ms: number) {
    const end = now + ms;
    await settle();
    for (;;) {
      const due = [...timers].filter(([, timer]) => timer.at <= end).sort(([a, x], [b, y]) => x.at - y.at || a - b)[0];
      if (!due) break;
      timers.delete(due[0]);
      now = Math.max(now, due[1].at);
      due[1].run();
      await settle();
    }
    now = end;
  }

  return { time, pass };
}
