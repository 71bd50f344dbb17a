import { replayOpLog } from '../src/engine/fold/replayOpLog';
import { swissRoundPairings } from '../src/engine/pairing/swissRoundPairings';
import { rankStandings } from '../src/engine/standings/rankStandings';
import type { BenchRow } from './benchRow';
import { tappedLog } from './tappedLog';
import { median, timed } from './timing';

const PLAYERS = 512;
const RUNS = 15;

/** A screen should never wait longer for the next round than for opening the event. */
export async function run(): Promise<BenchRow[]> {
  const { header, ops } = tappedLog(PLAYERS, 6);
  const { tournament } = replayOpLog(header, ops);
  // Copies, because the engine remembers what it worked out for ops and events it has seen.
  const fold = medianOf(
    () => structuredClone(ops),
    (fresh) => replayOpLog(header, fresh),
  );
  const standings = medianOf(() => ({ ...tournament }), rankStandings);
  const pairing = medianOf(
    () => ({ ...tournament }),
    (event) => swissRoundPairings(event, 7),
  );
  const row = { unit: '× first fold of the log', aim: 'under 1' };
  return [
    { name: `full standings of ${PLAYERS}`, value: standings / fold, ...row },
    { name: `pairing ${PLAYERS} entries in round 7`, value: pairing / fold, ...row },
  ];
}

function medianOf<Input>(prepare: () => Input, measured: (input: Input) => unknown): number {
  const times: number[] = [];
  for (let turn = 0; turn < RUNS; turn++) {
    const input = prepare();
    timed(times, () => measured(input));
  }
  return median(times);
}
