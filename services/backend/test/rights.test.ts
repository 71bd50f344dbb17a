/*
 * Tries procedures and tables as each kind of caller and compares the outcome with the expected
 * rights in rightsTable. The setup signs up the callers, then builds communities around them, so
 * that a caller's subject holds the ids their requests are about. Each request runs in a
 * transaction that is rolled back, which lets all callers start from the same data but means that
 * requests must follow one another, never overlap. Two further checks read the database's own
 * catalog, so a new procedure or table cannot go unnoticed.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { CALLERS, PROCEDURES, SERVER_ONLY, TABLES, type Subject } from './rightsTable';
import { testBackend, type TestBackend } from './testBackend';

/**
 * The kind fills the first place of the id and the number the last, so kind must be one
 * hexadecimal digit and nr a single digit for the id to be valid.
 */
const uuid = (kind: string, nr: number) => `${kind}0000000-0000-0000-0000-00000000000${nr}`;

let backend: TestBackend;
let callers: { name: string; client: SupabaseClient; subject: Subject }[];

beforeAll(async () => {
  backend = await testBackend();
  // The order of these names matters: with the visitor put in front, a caller's position has to be
  // the one it has in CALLERS and in each list of rights.
  const signedIn = [];
  for (const name of ['player', 'stranger', 'organizer', 'verified', 'admin'])
    signedIn.push(await backend.signedUp(name));
  // Mia and max are team captains in the data but make no requests themselves.
  for (const name of ['mia', 'max']) await backend.signedUp(name);
  // Role and handle both come from the part of the address before the @, so the user signed up as
  // admin gets the role admin. This has to follow the sign-ups and precede community(), which
  // finds people by handle.
  await backend.database.exec(`
    insert into profiles (user_id, role) select id, split_part(email, '@', 1) from auth.users;
    insert into player_accounts (user_id, handle, display_name, join_code)
      select user_id, role, role, 'KVT-' || upper(role) || '2' from profiles;
    insert into player_handles select handle, user_id from player_accounts`);
  // Gives the stranger a verified community of their own, so that being staff somewhere is shown
  // to give no rights over the communities the others ask about.
  const elsewhere = await community(9, { verified: true, staff: 'stranger' });
  const unverified = await community(1, { verified: false, staff: 'organizer', captain: 'max' });
  const verified = await community(2, { verified: true, staff: 'verified', captain: 'mia' });

  // The organizer is asked about the unverified community, where they are staff; the others are
  // asked about the verified one.
  callers = [backend.visitor(), ...signedIn].map((client, at) => ({
    name: CALLERS[at]!,
    client,
    subject: {
      ...(CALLERS[at] === 'organizer' ? unverified : verified),
      // A visitor asks for somebody else's.
      user: 'userId' in client ? String(client.userId) : elsewhere.free,
    },
  }));
});
afterAll(() => backend.close());

type Community = { verified: boolean; staff: string; captain?: string };

/**
 * Builds one community with a row in each table the checks need and returns the ids. The id called
 * free is handed out but not inserted here. Without a captain the handle is empty and matches no
 * account, so the team stays without members.
 */
async function community(nr: number, { verified, staff, captain = '' }: Community) {
  const subject = {
    org: uuid('a', nr),
    event: uuid('b', nr),
    deleted: uuid('8', nr),
    post: uuid('c', nr),
    teamPost: uuid('d', nr),
    team: uuid('e', nr),
    captain,
    free: uuid('f', nr),
  };
  const { org, event, deleted, post, teamPost, team } = subject;
  await backend.database.exec(`
    insert into organizations (id, name, verified) values ('${org}', 'Community ${nr}', ${verified});
    insert into org_staff (org_id, user_id) select '${org}', user_id from player_accounts where handle = '${staff}';
    insert into seasons (org_id, name) values ('${org}', 'Spring');
    insert into tournaments (id, org_id, name, public_slug) values ('${event}', '${org}', 'Cup', '${event}');
    insert into deleted_tournaments (id, org_id, name) values ('${deleted}', '${org}', 'Gone');
    insert into op_log (op_id, tournament_id, device_id, lamport, type, payload)
      values ('op ${nr}', '${event}', 'desk', 1, 'X', '{}');
    insert into players (org_id, id, display_name) values ('${org}', 'entrant', 'Mia');
    insert into points_ledger (org_id, tournament_id, account_handle, points) values ('${org}', '${event}', 'mia', 4);
    insert into community_events (id, org_id, title, tournament_id, team_size) values
      ('${post}', '${org}', 'Cup', '${event}', null), ('${teamPost}', '${org}', 'Team Cup', null, 3);
    insert into teams (id, slug, name, name_key) values ('${team}', 'team-${nr}', 'Team ${nr}', 'team${nr}');
    insert into team_members (team_id, pos, name, role, user_id)
      select '${team}', 1, handle, 'captain', user_id from player_accounts where handle = '${captain}';
    insert into team_registrations (event_id, team_id) values ('${teamPost}', '${team}')`);
  return subject;
}

type Reply = { data: unknown; error: { code: string; message: string } | null; status: number };

/** What one caller gets, with everything taken back afterwards. */
async function outcome(request: () => PromiseLike<Reply>): Promise<'refused' | 'empty' | 'done'> {
  // The rollback can undo the request only because both run on the same database session. That is
  // why callers are looped over with await and not run in parallel.
  await backend.database.exec('begin');
  const { data, error, status } = await request();
  await backend.database.exec('rollback');
  // Other errors count as done: a request that fails on its values, such as a broken constraint,
  // was not stopped for lack of rights.
  if (error) return error.code === '42501' || error.message === 'not signed in' ? 'refused' : 'done';
  // Only status 200 can be empty. An insert that asks for no rows back answers 201 without data,
  // and that is a success.
  const nothing = status === 200 && (data === null || (Array.isArray(data) && data.length === 0));
  return nothing ? 'empty' : 'done';
}

/**
 * Puts the caller's name before each outcome, so a failed comparison says who got too much or too
 * little.
 */
const lines = (rights: readonly string[]) => CALLERS.map((name, at) => `${name}: ${rights[at]}`);

test('every procedure has its line, and every line a procedure', async () => {
  // Functions that belong to an extension are left out by their dependency of type e. Overloads
  // share a name and therefore one line.
  const found = await backend.sql<{ name: string }>(`select distinct proname as name from pg_proc
    where pronamespace = 'public'::regnamespace
      and not exists (select from pg_depend where objid = pg_proc.oid and deptype = 'e')`);
  expect(Object.keys(PROCEDURES).toSorted()).toEqual(found.map(({ name }) => name).toSorted());
});

test.each(Object.entries(PROCEDURES))('%s', async (name, line) => {
  const got = [];
  for (const [at, { client, subject }] of callers.entries()) {
    const answer = await outcome(() => client.rpc(name, line.with?.(subject)));
    // A list may be empty for who has the right, too.
    got.push(answer === 'empty' && line.rights[at] === 'done' ? 'done' : answer);
  }
  expect(lines(got)).toEqual(lines(line.rights));
});

// Changing and removing ask for the rows back. A row hidden from the caller then gives an empty
// list and counts as empty, where a bare 204 would look like success. Adding does not ask, since
// reading the new row back would need a further right.
test.each(Object.entries(TABLES))('table %s', async (name, { columns, where, add, change, rights }) => {
  const got = { read: [] as string[], add: [] as string[], change: [] as string[], remove: [] as string[] };
  for (const { client, subject } of callers) {
    const table = () => client.from(name);
    got.read.push(await outcome(() => table().select(columns).match(where(subject))));
    got.add.push(await outcome(() => table().insert(add(subject))));
    got.change.push(await outcome(() => table().update(change).match(where(subject)).select(columns)));
    got.remove.push(await outcome(() => table().delete().match(where(subject)).select(columns)));
  }
  for (const action of ['read', 'add', 'change', 'remove'] as const) {
    expect(lines(got[action]), action).toEqual(lines(rights[action]));
  }
});

test('all other tables are closed to everybody', async () => {
  // One column for each table is enough to try it. Dropped, system and identity columns are
  // skipped; an identity column may reject a written value for reasons other than rights.
  const tables = await backend.sql<{ name: string; column: string }>(`select relname as name, min(attname) as column
    from pg_class join pg_attribute on attrelid = pg_class.oid
    where relnamespace = 'public'::regnamespace and relkind in ('r', 'p', 'v') and attnum > 0 and attidentity = '' and not attisdropped
    group by relname`);
  const open = [];
  for (const { name, column } of tables.filter((table) => !(table.name in TABLES))) {
    for (const { client, name: caller } of callers) {
      const table = () => client.from(name);
      const answers = [
        await outcome(() => table().select(column)),
        await outcome(() => table().insert({ [column]: null })),
        await outcome(() =>
          table()
            .update({ [column]: null })
            .not(column, 'is', null),
        ),
        await outcome(() => table().delete().not(column, 'is', null)),
      ];
      // An empty answer counts as open too: these tables must refuse outright, not merely show no
      // rows.
      if (answers.some((answer) => answer !== 'refused')) open.push(`${caller} at ${name}: ${answers.join()}`);
    }
  }
  expect(open).toEqual([]);
});

test('nobody writes what only the server decides', async () => {
  const written = [];
  for (const { client, name: caller, subject } of callers) {
    for (const [name, columns] of Object.entries(SERVER_ONLY)) {
      for (const [column, value] of Object.entries(columns)) {
        // Each column is tried in an update of its own, so a refusal belongs to that column. No
        // rows are asked back, so even an update that hits nothing counts as written. The filter
        // comes from TABLES, so a table named in SERVER_ONLY needs an entry there as well.
        const answer = await outcome(() =>
          client
            .from(name)
            .update({ [column]: value })
            .match(TABLES[name]!.where(subject)),
        );
        if (answer !== 'refused') written.push(`${caller}: ${name}.${column}`);
      }
    }
  }
  expect(written).toEqual([]);
});
