import { replayOpLog } from '../src/engine/fold/replayOpLog';
import type { Op } from '../src/engine/ops/op';
import type { BenchRow } from './benchRow';
import { tappedLog } from './tappedLog';
import { median, timed } from './timing';

const WARM_UP = 10;
const RUNS = 31;

/** Opening an event folds ops never seen before; every tap folds the known ones again, on a laptop that serves phones. */
export async function run(): Promise<BenchRow[]> {
  const { header, ops } = tappedLog(128, 7);
  const text = JSON.stringify(ops);
  const log = JSON.parse(text) as Op[];
  const lastTap = log.findLast((op) => op.type === 'SCORE_DELTA')!;
  const times = { parse: [] as number[], first: [] as number[], again: [] as number[] };
  // Side by side, so that a busy machine slows all three alike.
  for (let turn = 0; turn < WARM_UP + RUNS; turn++) {
    const fresh = timed(times.parse, () => JSON.parse(text) as Op[]);
    timed(times.first, () => replayOpLog(header, fresh));
    const payload = { ...lastTap.payload, tapId: `one more ${turn}` };
    const tap = { ...lastTap, opId: `one more ${turn}`, lamport: log.length + 1 + turn, payload };
    timed(times.again, () => replayOpLog(header, [...log, tap]));
  }
  const parse = median(times.parse.slice(WARM_UP));
  const unit = `× JSON.parse of the ${ops.length} ops`;
  return [
    { name: 'first fold of a log', value: median(times.first.slice(WARM_UP)) / parse, unit, aim: 'at most 4' },
    {
      name: 'fold again after one more tap',
      value: median(times.again.slice(WARM_UP)) / parse,
      unit,
      aim: 'at most 1',
    },
  ];
}
