/*
 * Measures how often a busy team desk saves its event snapshot, alone and beside other serving
 * hubs. `teamDesk` records the hall time of each save, and the test compares the gaps between
 * them.
 */
import { expect, test } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { HubStatus } from '../judges/judgeRegistries';

async function teamDesk() {
  const seconds: number[] = [];
  const saveEventSnapshot = async () => void seconds.push(hall.time.now() / 1000);
  const hall = createHall({ cloud: { ...createMemoryCloud(() => 1).cloud, saveEventSnapshot } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  await desk.session.team.convertToTeams({ size: 3 });
  // Lets the saves caused by the setup run out. The list is then emptied in place, since the fake
  // cloud keeps writing to this same array.
  await hall.pass(30_000);
  seconds.length = 0;
  return { hall, desk, seconds };
}

const HUB = { meServing: true, otherServing: true, otherServingHubs: 2 } as HubStatus;

test.each<{ hub: HubStatus | null; gaps: number; because: string }>([
  { hub: null, gaps: 2, because: 'alone' },
  { hub: HUB, gaps: 6, because: 'two other hubs publish, too' },
])('busy seconds give one document every $gaps s: $because', async ({ hub, gaps }) => {
  const { hall, desk, seconds } = await teamDesk();
  desk.session.judges.setHubStatusSource(() => hub!);
  desk.session.judges.setServingJudges(hub !== null);
  // 180 steps of 100 ms make 18 s of steady changes.
  for (let tenth = 0; tenth < 180; tenth++) {
    desk.session.registerPlayer(`Team ${tenth}`);
    await hall.pass(100);
  }
  await hall.pass(20_000);
  const steps = seconds.slice(1).map((second, index) => second - seconds[index]!);
  expect(steps.length).toBeGreaterThan(1);
  expect(new Set(steps)).toEqual(new Set([gaps]));
  // At least 18 / 2 = 9 saves alone and 18 / 6 = 3 with the hubs.
  expect(seconds.length).toBeGreaterThanOrEqual(18 / gaps);
});
