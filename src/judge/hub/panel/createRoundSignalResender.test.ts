/*
 * Runs the resender on a test clock and records each signal with the seconds since the start, so
 * that repeats, filters and stopping show up as plain strings.
 */
import { expect, test } from 'vitest';
import { createTestClock } from '../../../../tests/kit/testClock';
import type { StepBackMark } from '../../../engine/fold/replayOpLog';
import { createRoundSignalResender } from './createRoundSignalResender';

test('phones hear three times that this desk took a round back, and nothing of old news or of other desks', async () => {
  const { time, pass } = createTestClock(async () => {});
  const start = time.now();
  const sent: string[] = [];
  const signals = createRoundSignalResender({
    ...time,
    me: 'north',
    send: (roundId) => sent.push(`${roundId} after ${(time.now() - start) / 1000} s`),
  });
  const takenBack = (roundId: string, deviceId = 'north', secondsAgo = 0): StepBackMark => {
    const wallClock = new Date(start - 1000 * secondsAgo).toISOString();
    // The opId is built from the round, so a second mark for r3 counts as the same step back and
    // is ignored.
    return { roundId, roundNumber: 3, opId: `${roundId} back`, deviceId, lamport: 40, wallClock };
  };

  signals.observe(takenBack('r3'));
  signals.observe(takenBack('r3'));
  signals.observe(takenBack('of another desk', 'south'));
  // One second past the 60 s limit, so it counts as old news.
  signals.observe(takenBack('before a reload', 'north', 61));
  await pass(15_000);
  expect(sent).toEqual(['r3 after 0 s', 'r3 after 3 s', 'r3 after 10 s']);

  signals.observe(takenBack('r4'));
  // The first signal goes out inside observe, before this call; stopping cancels the repeats after
  // 3 and 10 s. The one that remains reads 15 s because the clock has already moved that far.
  signals.stop();
  await pass(15_000);
  expect(sent.slice(3)).toEqual(['r4 after 15 s']);
});
