/*
 * Lets five save loops and one publish loop write to a running backend, kills it under them,
 * starts it again and repeats. `answered` and `document` grow over all rounds and are compared
 * with the database once, after the last restart, so a write lost by an early kill still counts.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { openBackend, startKorvanta } from '../tests/browser/kit';
import type { BenchRow } from './benchRow';
import { createEvent, openStrangers } from './visitors/strangers';

/** KILLS=40 npm run bench -- kills takes five minutes. */
const KILLS = Number(process.env.KILLS ?? 4);
const DESKS = 5;
const IDS_AT_ONCE = 100;

/** The power goes while desks save, every other time in a hall with four visitors who mean harm. */
export async function run(): Promise<BenchRow[]> {
  const korvanta = await startKorvanta();
  try {
    const desk = await openBackend(korvanta.address, korvanta.administrator);
    const event = await createEvent(desk);
    const strangers = await openStrangers(korvanta.address);
    const answered: string[] = [];
    let document = 0;

    for (let kill = 0; kill < KILLS; kill++) {
      let isOver = false;
      const saveOps = async () => {
        while (!isOver) {
          const op_id = randomUUID();
          const op = { op_id, tournament_id: event, device_id: 'desk', lamport: 1, type: 'X', payload: {} };
          const { error } = await desk.from('op_log').upsert(op, { onConflict: 'op_id', ignoreDuplicates: true });
          // An op whose answer the kill cut off may or may not be stored, so only confirmed ids go
          // on the list.
          if (!error) answered.push(op_id);
        }
      };
      const publish = async () => {
        while (!isOver) {
          const { error } = await desk
            .from('tournaments')
            .update({ snapshot: { nr: document + 1 } })
            .eq('id', event);
          if (!error) document++;
        }
      };
      // There is a single publisher because `document` is a shared counter: two loops could send
      // the same number.
      const work = [publish(), ...Array.from({ length: DESKS }, saveOps)];
      if (kill % 2 === 1) work.push(strangers.attack(kill, 4));
      await sleep(1000 + Math.random() * 3000);
      // The kill comes before `isOver` is set, so that the loops are still writing when the
      // process dies.
      await korvanta.stop('SIGKILL');
      isOver = true;
      await Promise.all(work);
      await korvanta.start();
    }

    let found = 0;
    for (let at = 0; at < answered.length; at += IDS_AT_ONCE) {
      const ids = answered.slice(at, at + IDS_AT_ONCE);
      found += (await desk.from('op_log').select('op_id').in('op_id', ids).throwOnError()).data.length;
    }
    const { data } = await desk.from('tournaments').select('snapshot').eq('id', event).single().throwOnError();
    // A stored number above `document` is no loss, as the last update may have been saved without
    // its answer arriving: with 41 answered, 42 passes and 40 counts as one missing write.
    const isDocumentLost = (data.snapshot as { nr: number }).nr < document;
    return [
      {
        name: `${KILLS} hard kills, half of them under attack: of ${answered.length} answered writes there are missing`,
        value: answered.length - found + Number(isDocumentLost),
        unit: 'writes',
        aim: 'none',
      },
    ];
  } finally {
    await korvanta.end();
  }
}
