/*
 * Runs createLiveNow on a test clock with storage in memory, and checks which scores are taken,
 * when listeners hear of them and what switching off forgets.
 */
import { expect, test } from 'vitest';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import { createTestClock } from '../../../../tests/kit/testClock';
import { createLiveNow } from './liveNow';

test('points in play are told at once, then every two seconds at most; off forgets them', async () => {
  const { time, pass } = createTestClock(async () => {});
  const liveNow = createLiveNow({ time, random: () => 0.5, local: memoryTexts() });
  const told: (number | undefined)[] = [];
  const pointsNow = () => liveNow.getLiveBoardPoints('cup')?.m1?.pa;
  liveNow.subscribeLiveNow((kind) => kind === 'points' && told.push(pointsNow()));
  const score = (pa: number, judgeId: string, at: number) =>
    liveNow.putLiveBoardPoints('cup', 'm1', { n: 1, a: 'ana', b: 'ben', pa, pb: 0 }, judgeId, at);

  expect([score(1, 'rosa', 5), score(2, 'rosa', 6), score(0, 'rosa', 6), score(3, 'tobin', 1)]).toEqual([
    true,
    true,
    false, // said before
    true, // another phone has its own clock
  ]);
  // The first score was told at once; the two accepted after it share one waiting timer.
  expect(told).toEqual([1]);
  await pass(2000);
  // The listener reads the points when it is told, so it sees 3 and never the 2 in between.
  expect(told).toEqual([1, 3]);

  const before = liveNow.liveNowVersion('cup');
  liveNow.setLiveNowOn('cup', false);
  expect([liveNow.liveNowVersion('cup'), score(4, 'tobin', 9)]).toEqual([0, false]);
  liveNow.setLiveNowOn('cup', true);
  expect(pointsNow()).toBeUndefined();
  // Going on again raises the count behind the version: 536870912 before, 536870913 now.
  expect(liveNow.liveNowVersion('cup')).not.toBe(before);
});
