/*
 * Opens a long prepared log at a desk, scores taps in its last round and times how soon the
 * store's subscribers are called. The median is divided by that of one full fold of the same log,
 * so the result depends less on the machine.
 */
import { replayOpLog } from '../src/engine/fold/replayOpLog';
import { createHall } from '../tests/kit/deskWorld';
import type { BenchRow } from './benchRow';
import { tappedLog } from './tappedLog';
import { median, timed } from './timing';

const RUNS = 41;

/** How soon the screens hear of a tap. */
export async function run(): Promise<BenchRow[]> {
  const { header, ops } = tappedLog(128, 7);
  const desk = createHall().createDesk('bench', new Map([[`osterwyn:t:${header.id}`, { base: header, ops }]]), null);
  await desk.start();
  await desk.session.openLocal(header.id);
  const match = desk.session.tournament!.rounds.at(-1)!.matches[0]!;
  let told = 0;
  desk.store.subscribe(() => {
    // Keeps the first call after a tap and ignores later ones, which is why `told` goes back to 0
    // each turn.
    if (desk.session.tournament) told ||= performance.now();
  });

  const times = { fold: [] as number[], tap: [] as number[] };
  for (let turn = 0; turn < RUNS; turn++) {
    timed(times.fold, () => replayOpLog(header, [...ops]));
    told = 0;
    const start = performance.now();
    // Subscribers have to be called before this returns, as `told` is read on the next line.
    desk.session.scoreDeltas([{ matchId: match.id, tapId: `tap ${turn}`, side: 'a', pts: 1, finish: 'spin' }]);
    times.tap.push(told - start);
  }
  return [
    {
      name: `a tap to the new state, with ${ops.length} ops`,
      value: median(times.tap) / median(times.fold),
      unit: '× one fold',
      aim: 'at most 2',
    },
  ];
}
