/*
 * Registers sixty players in two tabs that share one disk, and now and then kills a tab and opens
 * another in its place. At the end both tabs and a fresh one must show the same list, with every
 * name that was on the disk at a kill.
 */
import { expect, test } from 'vitest';
import { seededRandom } from '../../src/engine/model/seededRandom';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { createHall } from '../kit/deskWorld';
import { createMemoryCloud } from '../kit/memoryCloud';

const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 24) }, (_, index) => `tabs ${index + 1}`);

test.each(SEEDS)('two tabs without a network: what was written stays, whichever of them dies, %s', async (seed) => {
  const random = seededRandom(seed);
  const hall = createHall({ seed, cloud: createMemoryCloud(random).cloud });
  // Handing the same Map to each desk is what makes them tabs of one laptop.
  const disk = new Map<string, unknown>();
  const tabs = [hall.createDesk('north', disk, null), hall.createDesk('north', disk, null)];
  await tabs[0]!.start();
  tabs[0]!.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(2000);
  await tabs[1]!.start();

  const written = new Set<string>();
  for (let step = 0; step < 60; step++) {
    const at = Math.floor(random() * 2);
    const tab = tabs[at]!;
    tab.session.registerPlayer(`Player ${step}`);
    // Often the next one comes while this one is being written.
    if (random() < 0.5) for (let ticks = random() * 30; ticks > 0; ticks--) await Promise.resolve();
    else await hall.pass(random() * 1500);
    if (random() < 0.2) {
      tab.kill();
      // Only names already on the disk at this moment are promised to last; what the dead tab had
      // merely in memory may be lost.
      for (const [name] of JSON.stringify([...disk]).matchAll(/Player \d+/g)) written.add(name);
      tabs[at] = hall.createDesk('north', disk, null);
      await tabs[at].start();
    }
  }
  await hall.pass(5000);
  const later = hall.createDesk('north', disk, null);
  await later.start();
  const [first, second, third] = [...tabs, later].map(({ session }) =>
    session.tournament!.players.map((player) => player.displayName),
  );
  expect([second, third]).toEqual([first, first]);
  expect([...written].filter((name) => !first!.includes(name))).toEqual([]);
});
