import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import type { SupabaseClient } from '@supabase/supabase-js';
import ws from 'ws';
import { openBackend, signUpPlayer, startKorvanta } from '../tests/browser/kit';
import type { BenchRow } from './benchRow';
import { createEvent, openStrangers, ROOM } from './visitors/strangers';

/** SECONDS=60 npm run bench -- visitors takes five minutes. */
const SECONDS = Number(process.env.SECONDS ?? 5);
const PLAYERS = 200;
const JUDGES = 30;

/** A full hall, and four visitors who mean harm. */
export async function run(): Promise<BenchRow[]> {
  const korvanta = await startKorvanta();
  const { address, administrator } = korvanta;
  const desk = await openDesk(await openBackend(address, administrator));
  try {
    const players = await Promise.allSettled(
      Array.from({ length: PLAYERS }, (_, nr) => signUpPlayer(address, `player${nr}`)),
    );
    const signedUp = players.flatMap((made) => (made.status === 'fulfilled' ? [made.value] : []));
    const atSignUp = desk.slowest();
    for (const player of signedUp) void lookForNotices(player);
    const judges = await openJudges(address);
    const strangers = await openStrangers(address);

    desk.slowest();
    for (let round = 0; round < strangers.rounds; round++) await strangers.attack(round, SECONDS);
    return [
      { name: `${PLAYERS} people sign up at once`, value: signedUp.length, unit: 'accounts', aim: `all ${PLAYERS}` },
      { name: 'the slowest answer to a desk’s ops meanwhile', value: atSignUp, unit: 'ms', aim: 'at most 2000' },
      {
        name: 'with four visitors who mean harm: the slowest message of 30 judges',
        value: judges.slowest(),
        unit: 'ms',
        aim: 'at most 1000',
      },
      { name: 'the slowest answer to a desk’s ops', value: desk.slowest(), unit: 'ms', aim: 'at most 2000' },
      { name: 'judges and desks cut off', value: judges.cutOff() + desk.failed(), unit: 'times', aim: 'never' },
    ];
  } finally {
    isOver = true;
    await korvanta.end();
  }
}

let isOver = false;

/** Saves an op five times a second. */
async function openDesk(backend: SupabaseClient) {
  const event = await createEvent(backend);
  let slowest = 0;
  let failed = 0;
  let start = Infinity;
  const work = async () => {
    while (!isOver) {
      const op = { op_id: randomUUID(), tournament_id: event, device_id: 'desk', lamport: 1, type: 'X', payload: {} };
      start = performance.now();
      const { error } = await backend.from('op_log').upsert(op, { onConflict: 'op_id', ignoreDuplicates: true });
      if (error && !isOver) failed++;
      slowest = Math.max(slowest, performance.now() - start);
      start = Infinity;
      await sleep(200);
    }
  };
  void work();
  return {
    failed: () => failed,
    /** Since it was last asked. */
    slowest() {
      const ms = Math.max(slowest, performance.now() - start);
      slowest = 0;
      return ms;
    },
  };
}

/** What a player's page asks while it is open. */
async function lookForNotices(player: SupabaseClient) {
  await sleep(Math.random() * 20_000);
  while (!isOver) {
    await Promise.all([player.rpc('notify_unread_count'), player.rpc('list_notifications', { p_limit: 10 })]);
    await sleep(20_000);
  }
}

/** Each of them taps once a second; the desk's laptop hears it. */
async function openJudges(address: string) {
  /** When each was sent. */
  const unheard = new Set<number>();
  let slowest = 0;
  let cutOff = 0;
  const hear = (at: number) => {
    slowest = Math.max(slowest, performance.now() - at);
    unheard.delete(at);
  };
  const join = async (key: string) => {
    const socket = new ws(`${address.replace('http', 'ws')}/rt?room=${ROOM}&key=${key}`);
    socket.on('close', () => !isOver && cutOff++).on('error', () => {});
    await once(socket, 'open');
    return socket;
  };
  const desk = await join('organizer');
  desk.on('message', (text: Buffer) => {
    if (text.length > 1000) return;
    const { payload } = JSON.parse(text.toString()) as { payload?: { at?: number } };
    if (payload?.at) hear(payload.at);
  });
  for (let nr = 0; nr < JUDGES; nr++) {
    const socket = await join(`judge${nr}`);
    await sleep(1000 / JUDGES);
    const timer = setInterval(() => {
      if (isOver) return clearInterval(timer);
      const at = performance.now();
      unheard.add(at);
      socket.send(JSON.stringify({ kind: 'broadcast', event: 'tap', payload: { at } }));
    }, 1000);
  }
  return {
    slowest() {
      unheard.forEach(hear);
      return slowest;
    },
    cutOff: () => cutOff,
  };
}
