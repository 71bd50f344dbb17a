import { replayOpLog } from '../src/engine/fold/replayOpLog';
import type { Op } from '../src/engine/ops/op';
import { createHall } from '../tests/kit/deskWorld';
import { createMemoryCloud } from '../tests/kit/memoryCloud';
import type { BenchRow } from './benchRow';
import { tappedLog } from './tappedLog';

const RUNS = 15;

/** What an organizer waits for at the desk: a tap on the screen, and an event that opens. */
export async function run(): Promise<BenchRow[]> {
  const { header, ops } = tappedLog(128, 7);
  const text = JSON.stringify({ base: header, ops });
  const times = {
    parse: [] as number[],
    first: [] as number[],
    again: [] as number[],
    open: [] as number[],
    tap: [] as number[],
  };
  const match = replayOpLog(header, ops).tournament.rounds.at(-1)!.matches[0]!;

  for (let turn = 0; turn < RUNS; turn++) {
    const fresh = timed(times.parse, () => JSON.parse(text) as { ops: Op[] });
    timed(times.first, () => replayOpLog(header, fresh.ops));
    timed(times.again, () => replayOpLog(header, [...fresh.ops]));

    const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
    const disk = new Map<string, unknown>([
      [`osterwyn:t:${header.id}`, JSON.parse(text)],
      ['osterwyn:activeId', header.id],
    ]);
    const desk = hall.createDesk('bench', disk, null);
    const opening = performance.now();
    await desk.store.start();
    if (!desk.session.tournament) throw new Error('the event did not open');
    times.open.push(performance.now() - opening);

    let told = 0;
    desk.store.subscribe(() => {
      if (desk.session.tournament) told ||= performance.now();
    });
    const tapped = performance.now();
    desk.session.scoreDelta({ matchId: match.id, tapId: `tap ${turn}`, side: 'a', pts: 1, finish: 'spin' });
    times.tap.push(told - tapped);
  }
  const size = `with ${ops.length} ops`;
  return [
    {
      name: `tap to the new state, ${size}`,
      value: median(times.tap) / median(times.again),
      unit: '× one fold',
      aim: 'at most 2',
    },
    {
      name: `opening an event from the device, ${size}`,
      value: median(times.open) / (3 * median(times.parse) + median(times.first)),
      unit: '× (3 × JSON.parse + a first fold)',
      aim: 'at most 1',
    },
  ];
}

function timed<Result>(times: number[], work: () => Result): Result {
  const start = performance.now();
  const result = work();
  times.push(performance.now() - start);
  return result;
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
}
