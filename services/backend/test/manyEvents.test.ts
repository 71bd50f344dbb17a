/*
 * Fills a database with years of made-up events, then fails if a call of a desk or a player reads
 * 1,000 or more rows of a big table one after the other. The rows come first, then an organizer
 * with rights on some of them, then analyze, because the measuring picks its tables by those
 * statistics. Each call gets its own transaction, which is rolled back, so all of them meet the
 * same data.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { PROCEDURES, type Subject } from './rightsTable';
import { testBackend, type Person, type TestBackend } from './testBackend';

const uuid = (kind: string, nr: number) => `${kind}0000000-0000-0000-0000-${String(nr).padStart(12, '0')}`;
/**
 * Must build the same text as uuid, since SUBJECT names rows that SQL made: at n = 111, 'n % 166 +
 * 1' gives 112 and so the id of uuid('e', 112).
 */
const sqlUuid = (kind: string, nr: string) =>
  `('${kind}0000000-0000-0000-0000-' || lpad((${nr})::text, 12, '0'))::uuid`;
/**
 * Inserts that share these expressions agree with each other. 100 divides 2000, so an event keeps
 * its community however often it comes round: n = 211 and n = 2211 both give event 211 and
 * community 11.
 */
const [USER, ORG, EVENT, POST, TEAM] = [
  sqlUuid('1', 'n % 500 + 1'),
  sqlUuid('a', 'n % 100'),
  sqlUuid('b', 'n % 2000'),
  sqlUuid('c', 'n % 2000'),
  sqlUuid('e', 'n % 166 + 1'),
];

/** Years of events: 2,000 in 100 communities, 500 players, and what hangs on them. */
const YEARS = `
  set session_replication_role = replica;
  insert into auth.users (id) select ${USER} from generate_series(1, 500) n;
  insert into player_accounts (user_id, handle, display_name, join_code)
    select ${USER}, 'player' || n, 'Player ' || n, n from generate_series(1, 500) n;
  insert into player_handles select handle, user_id from player_accounts;
  insert into organizations (id, name, verified) select ${ORG}, n, true from generate_series(1, 100) n;
  insert into tournaments (id, org_id, name, snapshot)
    select ${EVENT}, ${ORG}, n, to_jsonb(repeat(n || 'x', 300)) from generate_series(1, 2000) n;
  insert into op_log (op_id, tournament_id, device_id, lamport, type, payload, seq)
    select n, ${EVENT}, 'desk', n, 'SCORE_DELTA', '{}', n from generate_series(1, 20000) n;
  insert into community_events (id, org_id, title, blurb, tournament_id, team_size)
    select ${POST}, ${ORG}, n, repeat('x', 500), ${EVENT}, case when n % 200 = 111 then 3 end
    from generate_series(1, 2000) n;
  insert into event_registrations (event_id, user_id) select ${POST}, ${USER} from generate_series(1, 9000) n
    on conflict do nothing;
  insert into teams (id, slug, name, name_key) select ${TEAM}, n, n, n from generate_series(1, 166) n;
  insert into team_members (team_id, pos, name, role, user_id)
    select ${TEAM}, 1, n, 'captain', ${USER} from generate_series(1, 166) n;
  insert into team_registrations (event_id, team_id) select ${POST}, ${TEAM} from generate_series(1, 5000) n
    on conflict do nothing;
  insert into team_invites (team_id, user_id, role, state)
    select ${TEAM}, ${USER}, 'player', 'declined' from generate_series(1, 5000) n;
  insert into points_ledger (org_id, tournament_id, account_handle, points)
    select ${ORG}, ${EVENT}, 'player' || n % 500, 4 from generate_series(1, 9000) n;
  insert into career_results (tournament_id, user_id, org_id, event_name)
    select ${EVENT}, ${USER}, ${ORG}, n from generate_series(1, 9000) n on conflict do nothing;
  insert into match_records (tournament_id, match_id, org_id, winner, loser, stage)
    select ${EVENT}, n, ${ORG}, ${USER}, ${USER}, 'swiss' from generate_series(1, 9000) n;
  insert into notifications (user_id, type) select ${USER}, 'x' from generate_series(1, 9000) n;
  set session_replication_role = default`;

/**
 * Rows that YEARS ties together: 211 % 100 = 11 puts event and post 211 in community 11. Post 111
 * takes teams of 3, as 111 % 200 = 111, and n = 111 signs team 112 up for it. The same n gives the
 * handle player111 to user 112.
 */
const SUBJECT: Subject = {
  org: uuid('a', 11),
  event: uuid('b', 211),
  deleted: uuid('8', 1),
  post: uuid('c', 211),
  teamPost: uuid('c', 111),
  team: uuid('e', 112),
  captain: 'player111',
  free: uuid('f', 1),
  user: uuid('1', 1),
};

let backend: TestBackend;
let organizer: Person;

beforeAll(async () => {
  backend = await testBackend();
  // YEARS switches foreign keys and ordinary triggers off while it loads and sets them back at its
  // end, so it has to run whole before the sign-up.
  await backend.database.exec(YEARS);
  organizer = await backend.signedUp('organizer');
  // Captain of the team that is signed up, too.
  await backend.database.exec(`
    insert into org_staff (org_id, user_id) values ('${SUBJECT.org}', '${organizer.userId}');
    insert into player_accounts (user_id, handle, display_name, join_code)
      values ('${organizer.userId}', 'organizer', 'Organizer', 'KVT-ORG2');
    update team_members set user_id = '${organizer.userId}' where team_id = '${SUBJECT.team}';
    analyze`);
});
afterAll(() => backend.close());

/** How many rows of each big table were read one after the other. */
async function walked(): Promise<Map<string, number>> {
  // reltuples is an estimate that the analyze in beforeAll fills in; small tables, such as the 100
  // communities, stay out. The view counts for this connection alone, so the calls have to run on
  // it too.
  const rows = await backend.sql<{ name: string; read: number }>(
    `select stat.relname as name, seq_tup_read::int as read
     from pg_stat_xact_user_tables stat join pg_class on oid = relid where reltuples >= 1000`,
  );
  return new Map(rows.map(({ name, read }) => [name, read]));
}

/**
 * Functions, not requests: organizer is set only in beforeAll, after TABLE_CALLS is built, and
 * each request must start inside its own transaction.
 */
type Call = () => PromiseLike<unknown>;

const event = SUBJECT.event;
/** What the desk asks of tables, beside the procedures. */
const TABLE_CALLS: Record<string, Call> = {
  'pull ops': () => organizer.from('op_log').select().eq('tournament_id', event).gt('seq', 0).order('seq').limit(1000),
  'push ops': () =>
    organizer
      .from('op_log')
      .upsert([{ op_id: 'new', tournament_id: event, device_id: 'desk', lamport: 1, type: 'X', payload: {} }], {
        onConflict: 'op_id',
        ignoreDuplicates: true,
      }),
  'publish an event': () => organizer.from('tournaments').update({ snapshot: {} }).eq('id', event).select('id'),
  'list events': () => organizer.from('tournaments').select('id').eq('org_id', SUBJECT.org),
  'find the post': () => organizer.from('community_events').select().eq('tournament_id', event),
};

/** The boards list everything, to everybody. */
const BOARDS = /^(admin_|public_|player_event_feed$)/;

test('after years of events a desk and a player still read only what their call is about', async () => {
  const calls = { ...TABLE_CALLS };
  for (const [name, line] of Object.entries(PROCEDURES)) {
    if (!BOARDS.test(name)) calls[name] = () => organizer.rpc(name, line.with?.(SUBJECT));
  }
  const walks = [];
  for (const [name, call] of Object.entries(calls)) {
    await backend.database.exec('begin');
    const before = await walked();
    // After a database error the transaction takes no more queries until it goes back to this
    // savepoint. Going back undoes the call's writes but not the counts of rows read, which are
    // compared next.
    await backend.database.exec('savepoint asked');
    await call();
    await backend.database.exec('rollback to asked');
    for (const [table, read] of await walked()) {
      if (read - (before.get(table) ?? 0) >= 1000) walks.push(`${name} walks ${table}`);
    }
    await backend.database.exec('rollback');
  }
  expect(walks).toEqual([]);
});
