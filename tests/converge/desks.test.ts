/*
 * Takes 150 random steps on three equal desks and one that lacks two op types, with desks dropping
 * off the network and syncing at odd moments. Once everyone is online again, the equal desks must
 * print the same event, and a replay of the log must give that event too.
 */
import { describe, expect, test } from 'vitest';
import { replayOpLog } from '../../src/engine/fold/replayOpLog';
import { seededRandom } from '../../src/engine/model/seededRandom';
import { actAtRandom, brokenPromises, EVENT_KINDS, pick, TestWorld } from '../kit/world';

/** Seeds that failed once stay here, with what went wrong. SEEDS=5000 looks for new ones. */
const ONCE_FAILED: string[] = [];
const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 50) }, (_, index) => `seed ${1000 + index}`);
const STEPS = 150;

describe.each(Object.entries(EVENT_KINDS))('%s', (_, setUp) => {
  test.each([...ONCE_FAILED, ...SEEDS])('desks that hold the same ops show the same event, %s', (seed) => {
    const random = seededRandom(seed);
    const world = new TestWorld({ desks: 3 });
    const older = world.addDesk({ without: ['SET_CLINCH_RULE', 'WALKOVER'] });
    setUp(world.desks[0]!, random);
    world.bringEveryoneOnline();
    for (let step = 0; step < STEPS; step++) {
      const desk = pick(random, world.desks);
      desk.online = random() < (desk.online ? 0.95 : 0.2);
      actAtRandom(desk, random);
      if (random() < 0.4) world.sync(desk);
    }
    world.bringEveryoneOnline();

    const [first, ...others] = world.desks.filter((desk) => desk !== older);
    for (const desk of others) expect(desk.print(), world.story()).toBe(first!.print());
    expect(brokenPromises(first!.event), world.story()).toEqual([]);
    const shuffled = world.log.toSorted(() => random() - 0.5);
    // The log goes in shuffled and twice over, so the result may depend neither on arrival order
    // nor on an op coming once.
    expect(JSON.stringify(replayOpLog(first!.header, [...shuffled, ...shuffled]))).toBe(first!.print());

    const newerOps = new Set(world.log.filter((op) => older.without.some((type) => type === op.type)));
    expect(older.result.unknownOps).toBe(first!.result.unknownOps + newerOps.size);
    // Ops of a type the older desk lacks raise its unknown count, yet its applied ids stay those
    // of the others.
    expect(older.result.appliedOpIds).toEqual(first!.result.appliedOpIds);
  });
});
