/*
 * Plays pairs of SQL calls that must not both succeed against a real Postgres, on two connections
 * at once. The table of races holds the calls and the answers expected of them; a shared helper
 * runs the first call in an open transaction, sends the second, and commits once the second is
 * seen waiting or has answered. One database is started and seeded for the whole run, so a later
 * test meets what the earlier ones left behind. Without an installed Postgres the tests are
 * skipped, and their titles say why.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { NEWER_DATA, schemaScript } from '../sql/schemaScript';
import { postgresPrograms, startPostgres, type Session } from './debianPostgres';

const programs = postgresPrograms();
const title = programs
  ? 'two at once never both win'
  : 'two at once never both win: skipped, since no Postgres is installed (apt-get install postgresql)';

/**
 * The kind is one hex digit and the number one decimal digit, or the result is no valid uuid:
 * ('b', 2) gives b0000000-0000-0000-0000-000000000002.
 */
const uuid = (kind: string, nr: number) => `${kind}0000000-0000-0000-0000-00000000000${nr}`;
const [ORG, EVENT, OTHER_EVENT, POST] = [uuid('a', 1), uuid('b', 1), uuid('b', 2), uuid('c', 1)];
const [NORTH, SOUTH, EAST] = [uuid('d', 1), uuid('d', 2), uuid('d', 3)];
const PLAYERS = ['ana', 'ben', 'cleo', 'dan', 'eva', 'finn', 'gus', 'hal'];
/**
 * Ana is number 1 and hal number 8. A name that isn't in the list gets number 0, which no seeded
 * account has.
 */
const user = (name: string) => uuid('e', PLAYERS.indexOf(name) + 1);

const SEED = `
  insert into auth.users (id, email) values ${PLAYERS.map((name) => `('${user(name)}', '${name}@example.org')`).join()};
  insert into player_accounts (user_id, handle, display_name, join_code)
    select id, split_part(email, '@', 1), split_part(email, '@', 1), email from auth.users;
  insert into player_handles select handle, user_id from player_accounts;
  insert into organizations (id, name, verified) values ('${ORG}', 'Harbour', true);
  insert into org_staff (org_id, user_id) values ('${ORG}', '${user('hal')}');
  insert into community_members (user_id, org_id, status) values ('${user('ana')}', '${ORG}', 'approved');
  insert into tournaments (id, org_id, name) values ('${EVENT}', '${ORG}', 'One'), ('${OTHER_EVENT}', '${ORG}', 'Two');
  insert into community_events (id, org_id, title, team_size) values ('${POST}', '${ORG}', 'Team Cup', 3);
  insert into teams (id, slug, name, name_key) values
    ('${NORTH}', 'north', 'North', 'north'), ('${SOUTH}', 'south', 'South', 'south'), ('${EAST}', 'east', 'East', 'east');
  insert into team_members (team_id, pos, name, role, user_id) values
    ('${NORTH}', 1, 'Ana', 'captain', '${user('ana')}'), ('${NORTH}', 2, 'x', 'player', null),
    ('${NORTH}', 3, 'y', 'player', null), ('${SOUTH}', 1, 'Dan', 'captain', '${user('dan')}'),
    ('${EAST}', 1, 'Eva', 'captain', '${user('eva')}'), ('${EAST}', 2, 'Finn', 'player', '${user('finn')}'),
    ('${EAST}', 3, 'Cleo', 'player', '${user('cleo')}');
  insert into team_registrations (event_id, team_id) values ('${POST}', '${NORTH}'), ('${POST}', '${SOUTH}')`;

/**
 * Gus stands in the line-up of whichever team is given, so the desk that comes second should be
 * told of one conflict and the first of none.
 */
const checkIn = (team: string, captain: string) => `select jsonb_array_length(checkin_team_registration(
  '${POST}', '${team}', 'entry of ${captain}', array['gus'],
  p_lineup => '[{"name": "${captain}", "handle": "${captain}", "role": "captain"}, {"name": "Gus", "handle": "gus", "role": "player"},
    {"name": "Somebody", "role": "player"}]') -> 'conflicts')`;
/**
 * The second update waits for the row, then checks its condition again on the committed version.
 * The post has a tournament by then, so it changes no row and counts 0.
 */
const link = (event: string) => `with linked as (
  update community_events set tournament_id = '${event}' where id = '${POST}' and tournament_id is null returning id)
  select count(*) from linked`;

/**
 * The sum is read after the award, so both desks should see 4; points paid twice would show as 8.
 */
const recordPoints = `select award_org_points_sb('${ORG}', '${EVENT}', '[{"handle": "ana", "points": 4}]');
  select sum(points) from points_ledger`;

/**
 * Both calls start signed in as the same player. Where the second must come from somebody else, it
 * first replaces the claims itself, for the whole session, as the false in set_config says. That
 * call prints a line of its own, which is why the second answer need only contain the expected
 * text. In the race of the captains the role is reset before the team is read, so that the check
 * doesn't depend on what Finn may see.
 */
const RACES: { race: string; as: string; first: string; second: string; wins: string; loses: string }[] = [
  {
    race: 'a team has one seat left and its captain invites from two phones',
    as: 'ana',
    first: `select team_add_member('${NORTH}', null, 'ben', 'reserve', false, false) ->> 'status'`,
    second: `select team_add_member('${NORTH}', null, 'cleo', 'reserve', false, false) ->> 'status'`,
    wins: 'invited',
    loses: 'team_full',
  },
  {
    race: 'two desks check one player in with two teams',
    as: 'hal',
    first: checkIn(NORTH, 'ana'),
    second: checkIn(SOUTH, 'dan'),
    wins: '0',
    loses: '1',
  },
  { race: 'two desks link one post', as: 'hal', first: link(EVENT), second: link(OTHER_EVENT), wins: '1', loses: '0' },
  {
    race: 'two desks record the points of one event, which are paid once',
    as: 'hal',
    first: recordPoints,
    second: recordPoints,
    wins: '4',
    loses: '4',
  },
  {
    race: 'a captain and the one who follows them leave: the third is captain',
    as: 'eva',
    first: `select team_leave('${EAST}')`,
    second: `select set_config('request.jwt.claims', '{"sub": "${user('finn')}"}', false) is null;
      select team_leave('${EAST}');
      reset role; select name from team_members where team_id = '${EAST}' and role = 'captain'`,
    wins: '',
    loses: 'Cleo',
  },
  {
    race: 'two players take one handle',
    as: 'eva',
    first: `select upsert_my_player_account('wolf', 'Eva', '', '', '', '', '') ->> 'handle'`,
    second: `select set_config('request.jwt.claims', '{"sub": "${user('finn')}"}', false) is null;
      select upsert_my_player_account('wolf', 'Finn', '', '', '', '', '') ->> 'handle'`,
    wins: 'wolf',
    loses: 'That handle is already taken.',
  },
];

let postgres: Awaited<ReturnType<typeof startPostgres>>;

beforeAll(async () => {
  if (!programs) return;
  postgres = await startPostgres(programs);
  // Any output of the schema script counts as a failure, even a mere notice.
  expect(postgres.loaded, 'the printed schema loads without a word').toBe('');
  // Runs without a signed-in role. A seed that says anything stops the run here, before a race
  // meets half of its data.
  expect(await postgres.connect().run(SEED)).toBe('');
});
// When Postgres is missing nothing was started, so there may be nothing to stop.
afterAll(() => postgres?.stop());

/**
 * Role and claims are set for the session and not for one transaction, so they outlast the begin
 * and commit of a race.
 */
function signedIn(name: string): Promise<Session> {
  const session = postgres.connect();
  const claims = JSON.stringify({ sub: user(name), role: 'authenticated' });
  return session.run(`set role authenticated; set request.jwt.claims = '${claims}'`).then(() => session);
}

/** The second call is sent while the first one is done but not committed yet. */
async function together(name: string, first: string, second: string) {
  // The watcher keeps the role it connected with: Postgres hides from ordinary roles what other
  // users' sessions are waiting for.
  const [one, two, watcher] = [await signedIn(name), await signedIn(name), postgres.connect()];
  const won = await one.run(`begin; ${first}`);
  let answered = false;
  // Not awaited here, since it may hang until the commit below; awaiting it would block both calls
  // for good. A failure counts as an answer too.
  const answer = two.run(second).finally(() => (answered = true));
  const waits = `select count(*) from pg_stat_activity where wait_event_type = 'Lock'`;
  // Ends when the second call has answered or a session waits for a lock. It looks at the whole
  // server, so no other session may be waiting meanwhile.
  while (!answered && (await watcher.run(waits)) === '0');
  // Read before the commit, which lets the second call go on.
  const waited = !answered;
  await one.run('commit');
  return { won, lost: await answer, waited };
}

test.skipIf(!programs).each(RACES)(`${title}: $race`, async ({ as, first, second, wins, loses }) => {
  const { won, lost } = await together(as, first, second);
  expect(won).toBe(wins);
  expect(lost).toContain(loses);
});

// A later seq that is visible first would be stepped over by whoever reads on from the last one.
test.skipIf(!programs)('ops of a second desk wait until those of the first can be read', async () => {
  // The two ids differ, so neither insert is a duplicate of the other, and a wait can't come from
  // the conflict clause.
  const push = (id: string) => `insert into op_log (op_id, tournament_id, device_id, lamport, type, payload)
    values ('${id}', '${EVENT}', 'desk', 1, 'SCORE_DELTA', '{}') on conflict (op_id) do nothing`;
  expect(await together('hal', push('first'), push('second'))).toEqual({ won: '', lost: '', waited: true });
});

test.skipIf(!programs)(
  'the script changes nothing in data of a newer version, though psql goes on after errors',
  async () => {
    const session = postgres.connect();
    // The dropped function is the probe: had the script gone on to define its functions, my_team
    // would exist again. The database stays without it, so tests that need it must run earlier.
    await session.run(`insert into app.schema_files values ('migrations/9999_later.sql', ''); drop function my_team()`);
    expect(await session.run(schemaScript())).toContain(NEWER_DATA);
    expect(await session.run(`select to_regproc('my_team') is null`)).toBe('t');
  },
);
