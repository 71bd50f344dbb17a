/*
 * Compares the backend with the database beneath it: the same pushes and page reads go once over
 * HTTP through the Supabase client and once straight into a database opened in this process. Both
 * ways are wrapped as a Side, so that pushing and repeated can drive either, while ratio times
 * them in turn and keeps the median. The order in run matters: the pushes fill the pages that are
 * read later, and the database is closed before startRatio opens its folder again from another
 * process.
 */
import { spawnSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import ws from 'ws';
import { openDatabase, type Database } from '../services/backend/openDatabase';
import { readCatalog } from '../services/backend/rest/catalog';
import { runAs, type Caller } from '../services/backend/rest/runAs';
import { tableStatement } from '../services/backend/rest/tableRequest';
import { HANDLE_LOGIN_DOMAIN } from '../src/config';
import { startKorvanta, type Korvanta } from '../tests/browser/kit';
import type { BenchRow } from './benchRow';

const DESKS = 50;
const ROUNDS = 3;

type Op = Record<string, unknown>;
/** The same work done by the real server, asked through the client library, and by the database itself. */
type Side = {
  /**
   * PromiseLike, because the client's query builder is only a thenable: its request goes out when
   * it is awaited.
   */
  push: (desk: number, ops: Op[]) => PromiseLike<unknown>;
  readPage: (desk: number) => PromiseLike<unknown>;
};

export async function run(): Promise<BenchRow[]> {
  const korvanta = await startKorvanta();
  const folder = mkdtempSync(join(tmpdir(), 'korvanta-bench-'));
  const database = await openDatabase({ folder: join(folder, 'postgres') });
  try {
    const events = Array.from({ length: DESKS }, () => randomUUID());
    const [server, direct] = [await serverSide(korvanta, events), await directSide(database, events)];
    const batches = await ratio(server, direct, (side) => pushing(side, events, 4, 100));
    const single = await ratio(server, direct, (side) => pushing(side, events, 20, 1));
    // The pushes above left 3 × (4 × 100 + 20 × 1) = 1,260 ops per event on each side, so a page
    // of 1,000 comes back full. The 100 reads run one after another, two for each desk.
    const pages = await ratio(server, direct, (side) => repeated(100, (at) => side.readPage(at % DESKS)));
    await database.close();
    return [
      {
        name: '50 desks push 100 ops at a time: server against database',
        value: batches,
        unit: '×',
        aim: 'at least 0.5',
      },
      {
        name: '50 desks push one op at a time: server against database',
        value: single,
        unit: '×',
        aim: 'at least 0.25',
      },
      { name: 'A page of 1,000 ops: time against the database', value: 1 / pages, unit: '×', aim: 'at most 4' },
      { name: 'Start: time against the bare database', value: await startRatio(korvanta, folder), unit: '×' },
    ];
  } finally {
    await korvanta.stop();
    rmSync(folder, { recursive: true });
  }
}

async function serverSide({ address, administrator }: Korvanta, events: string[]): Promise<Side> {
  // The served page carries the client's key in this tag; without the tag the match is null and
  // this line throws.
  const key = /name="korvanta-backend" content="([^"]+)"/.exec(await (await fetch(address)).text())![1]!;
  // A client with accessToken set cannot use its auth part, so the sign-in takes one without it;
  // the desks then get a client each and share that session's token.
  const connect = (accessToken?: () => Promise<string>): SupabaseClient =>
    createClient(address, key, { accessToken, realtime: { transport: ws as never } });
  const { data } = await connect().auth.signInWithPassword({
    email: `${administrator.username}@${HANDLE_LOGIN_DOMAIN}`,
    password: administrator.password,
  });
  const desks = events.map(() => connect(async () => data.session!.access_token));
  const org: unknown = (await desks[0]!.rpc('ensure_my_workspace')).data;
  await desks[0]!.from('tournaments').insert(events.map((id) => ({ id, org_id: org, name: 'Bench' })));
  return {
    // throwOnError turns a refused push into a rejection; otherwise it would resolve and be timed
    // like a stored batch.
    push: (desk, ops) =>
      desks[desk]!.from('op_log').upsert(ops, { onConflict: 'op_id', ignoreDuplicates: true }).throwOnError(),
    readPage: (desk) =>
      desks[desk]!.from('op_log')
        .select(COLUMNS)
        .eq('tournament_id', events[desk]!)
        .gt('seq', 0)
        .order('seq')
        .limit(1000)
        .throwOnError(),
  };
}

const COLUMNS = 'op_id,tournament_id,device_id,lamport,type,payload,wall_clock,seq';

async function directSide(database: Database, events: string[]): Promise<Side> {
  const caller: Caller = { role: 'authenticated', sub: randomUUID() };
  await database.query('insert into auth.users (id) values ($1)', [caller.sub]);
  await database.query(`insert into profiles (user_id, role) values ($1, 'admin')`, [caller.sub]);
  const { row } = await runAs(database, caller, 'select ensure_my_workspace() as org');
  await database.query('insert into tournaments (id, org_id, name) select unnest($1::uuid[]), $2, $3', [
    events,
    row.org,
    'B',
  ]);
  const table = (await readCatalog(database)).tables.get('op_log')!;
  // Builds the SQL from the same method, filters and duplicate rule that the client's request
  // carries, then runs it as the caller, so the comparison is about the way to the database and
  // not about another query.
  const ask = (method: string, search: string, body = '') => {
    const prefer = new Set(['resolution=ignore-duplicates']);
    return runAs(database, caller, tableStatement(table, method, new URLSearchParams(search), prefer, body).sql);
  };
  return {
    push: (_desk, ops) => ask('POST', 'on_conflict=op_id', JSON.stringify(ops)),
    readPage: (desk) =>
      ask('GET', `select=${COLUMNS}&tournament_id=eq.${events[desk]}&seq=gt.0&order=seq.asc&limit=1000`),
  };
}

/** Every desk sends its next batch when the last one is stored, as real ones do. */
async function pushing(side: Side, events: string[], batches: number, size: number): Promise<void> {
  await Promise.all(
    events.map(async (event, desk) => {
      for (let batch = 0; batch < batches; batch++) {
        await side.push(
          desk,
          Array.from({ length: size }, (_, at) => tap(event, at)),
        );
      }
    }),
  );
}

/**
 * The lamport starts at 0 again in each batch, but the op_id is always new, so the duplicate rule
 * on op_id drops none of these rows.
 */
const tap = (event: string, lamport: number): Op => ({
  op_id: randomUUID(),
  tournament_id: event,
  device_id: 'bench',
  lamport,
  type: 'SCORE_DELTA',
  payload: { matchId: randomUUID(), side: 'a', pts: 3, finish: 'xtreme', tapId: randomUUID(), judgeName: 'Ana' },
  wall_clock: new Date().toISOString(),
});

async function repeated(times: number, work: (at: number) => PromiseLike<unknown>): Promise<void> {
  for (let at = 0; at < times; at++) await work(at);
}

/** How fast the server is when the database itself is 1: both in turn, since the machine may have other work. */
async function ratio(server: Side, direct: Side, work: (side: Side) => Promise<void>): Promise<number> {
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Awaits in an array literal run from left to right, so the two sides never overlap. Dividing
    // bare by ours gives a speed: 400 ms against 200 ms is 0.5, which run turns round to 2 for the
    // page's time.
    const [ours, bare] = [await msOf(() => work(server)), await msOf(() => work(direct))];
    ratios.push(bare / ours);
  }
  return ratios.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)]!;
}

async function msOf(work: () => Promise<unknown>): Promise<number> {
  const began = performance.now();
  await work();
  return performance.now() - began;
}

async function startRatio(korvanta: Korvanta, folder: string): Promise<number> {
  await korvanta.stop();
  const ours = await msOf(korvanta.start);
  // spawnSync returns once the child has exited, so this time holds the start of Node, the loading
  // of PGlite, the opening of the folder and one query.
  const bare = await msOf(async () => {
    const open = `import { PGlite } from '@electric-sql/pglite'; await (await PGlite.create(process.argv[1])).query('select 1'); process.exit()`;
    spawnSync('node', ['--input-type=module', '-e', open, join(folder, 'postgres')]);
  });
  return ours / bare;
}
