/*
 * Plays scenes on the backend and its database and checks how the last request of each is
 * answered. The helpers at the top build steps: functions that get the signed-in people and send a
 * request, or, through sql, a statement that no right holds back. casesInTheHall runs the steps of
 * a case in order, so a step sees what the earlier ones left behind, and undoes it all before the
 * next case. Much is driven by rows of op_log: pushing them can change the event's season, its
 * sign-up and what the app functions report, and a later step reads that back.
 */
import { expect } from 'vitest';
import { casesInTheHall, CUP, CUP_POST, HARBOUR, INLAND_CUP, NORTH, SOUTH, sql, TEAM_POST, type People } from './hall';

/**
 * The op_id decides whether an op is new, and lamport which of two ops on the same subject holds.
 * Callers that need a later op spread the result and set lamport after it. In the case about who
 * plays, p1 drops with lamport 1 and is back with droppedRound null at lamport 2, while p2 stays
 * dropped. With __ghost__ not counted, p1, p3, p4 and t1 make a field of 4, although 15 ops are
 * held. The captain op at lamport 3 patches one key and leaves the members alone, so the handles
 * are still ana and ben.
 */
const op = (id: string, type = 'SCORE_DELTA', payload: object = {}) => ({
  op_id: id,
  tournament_id: CUP,
  device_id: 'desk',
  lamport: 1,
  type,
  payload,
  wall_clock: '2026-01-01T10:00:00.000Z',
});

/**
 * The ops are given when the table of cases is built, the people when the step runs. An op_id that
 * is known already is skipped without an error, and its stored row stays as it was. So a desk can
 * send its whole log again: a and b, then a, b and c, leave three rows. An op that shall have an
 * effect needs an op_id its case hasn't used yet, as the second take-back has with 'again'.
 */
const push =
  (...ops: object[]) =>
  ({ hal }: People) =>
    hal.from('op_log').upsert(ops, { onConflict: 'op_id', ignoreDuplicates: true });
/**
 * Sorted by seq, because the ops of the cases that read this all have lamport 1, and a database
 * promises no order without a sort. No limit is set, so the case with 2500 ops fails as soon as
 * something on the way caps the rows.
 */
const log = ({ hal }: People) => hal.from('op_log').select('op_id').gt('seq', 0).order('seq');
/**
 * Goes through the function instead of deleting the row, since the cases build on what the
 * function leaves: ops and uploads that come later are refused with TOURNAMENT_DELETED, and
 * undelete_tournament brings the event back.
 */
const deleteCup = ({ hal }: People) => hal.rpc('delete_org_tournament', { p_tid: CUP });
/**
 * Inserts the event or, if the id exists, overwrites just the columns named here. What isn't named
 * keeps its value, which is why the snapshot and the public_slug survive when a desk writes the
 * header again. Adding a column here would make that case prove less.
 */
const uploadCup = ({ hal }: People) =>
  hal.from('tournaments').upsert({ id: CUP, org_id: HARBOUR, name: 'Cup', status: 'live' }, { onConflict: 'id' });
/**
 * Boils the status of the post down to one boolean, so that a case can say gives: true or false.
 * The error is passed on for the runner to check.
 */
const isOpen = async ({ hal }: People) => {
  const { data, error } = await hal.rpc('prereg_desk_status', { p_event: CUP_POST });
  // The field is read without a check for null, so this step belongs in cases where the call is
  // expected to succeed.
  return { data: (data as { prereg_open: boolean }).prereg_open, error };
};
/**
 * One fixed op, not a function, so that pushing it twice sends the same op_id. The case that opens
 * sign-up again relies on this: the second push is a duplicate, nothing is paired anew, and
 * sign-up stays open.
 */
const round1 = op('round 1', 'PAIR_ROUND', { roundId: 'r1', roundNumber: 1, pairings: [] });

/**
 * Dates and season names are both derived from the current year, so a case speaks of this season
 * and the next one whenever it runs. Only the year 1999 is fixed, as a time for which no season
 * exists.
 */
const YEAR = new Date().getUTCFullYear();
/** A first round, or the first of a knockout, paired at that time. */
const pairedAt = (time: string | number, roundId = 'r1', lamport = 1) => ({
  ...op(`pair ${roundId} at ${time}`, 'PAIR_ROUND', { roundId, roundNumber: 1, pairings: [] }),
  lamport,
  wall_clock: typeof time === 'number' ? `${time}-01-10T10:00:00.000Z` : time,
});
/**
 * Takes back the round that pairedAt makes by default: the same roundId r1, and lamport 2 to come
 * after its 1. A new pairing then uses r2 and lamport 3. For New Year's Eve, the first pairing
 * points to next year and is taken back. The second, at 01:00 UTC on January 1, is 20:00 on
 * December 31 in New York, so the old year must win over a season that had been set before.
 */
const takenBack = { ...op('take back', 'UNPAIR_ROUND', { roundId: 'r1' }), lamport: 2 };
/**
 * Reads the season through the event's own season_id, past all rights. The answer is a list of one
 * row, and an empty one if the event had no season, so a lost season can't pass for the right one.
 */
const season = sql(`select name from seasons where id = (select season_id from tournaments where id = '${CUP}')`);

// The request under test has to come last: the steps before it must merely end without an error,
// and their data is dropped. For refuses it is enough that the text is part of the code and
// message, so '23503' alone will do, while gives must match exactly. Each case runs in a
// transaction that is rolled back. That also ends settings such as app.time_zone, and it means a
// case can't build on rows from the one above it.
casesInTheHall([
  {
    when: 'a post that teams signed up for becomes one for single players',
    steps: [({ hal }) => hal.from('community_events').update({ team_size: null }).eq('id', TEAM_POST)],
    refuses: 'Somebody is signed up',
  },
  {
    when: 'its event is linked: the desk decides who plays, and the post follows',
    steps: [
      sql(`update community_events set tournament_id = '${CUP}' where id = '${TEAM_POST}'`),
      ({ hal }) => hal.from('community_events').update({ team_size: null }).eq('id', TEAM_POST),
    ],
    gives: null,
  },
  {
    when: 'a desk sends its whole log again: each op is kept once, in the order it came',
    steps: [push(op('a'), op('b')), push(op('a'), op('b'), op('c')), log],
    gives: [{ op_id: 'a' }, { op_id: 'b' }, { op_id: 'c' }],
  },
  {
    when: 'a payload comes back as it was sent: absent, null and false stay three things',
    steps: [
      push(op('a', 'NEW_TYPE', { none: null, no: false, list: [] })),
      ({ hal }) => hal.from('op_log').select('type, payload, wall_clock').eq('tournament_id', CUP),
    ],
    gives: [{ type: 'NEW_TYPE', payload: { none: null, no: false, list: [] }, wall_clock: '2026-01-01T10:00:00.000Z' }],
  },
  {
    when: 'a log of 2500 ops is read whole, without a limit',
    steps: [
      push(...Array.from({ length: 2500 }, (_, nr) => op(`op ${nr}`))),
      async (people) => {
        // Calls the step by hand to change its answer before the runner compares it.
        const { data, error } = await log(people);
        // Only the number is compared, so a failure prints a count instead of thousands of rows.
        // If the request fails, the length is undefined and the error is handed on, so the case
        // can't pass by accident.
        return { data: data?.length, error };
      },
    ],
    gives: 2500,
  },
  {
    when: 'ops come before their event: the desk must upload it first',
    steps: [({ hal }) => hal.from('op_log').insert({ ...op('a'), tournament_id: HARBOUR })],
    refuses: '23503',
  },
  {
    when: 'a desk sends ops for another community: the page looks for exactly these words',
    steps: [({ ida }) => ida.from('op_log').insert(op('a'))],
    refuses: '42501 not authorized',
  },
  { when: 'ops come for a deleted event', steps: [deleteCup, push(op('a'))], refuses: 'TOURNAMENT_DELETED' },
  { when: 'a desk uploads a deleted event', steps: [deleteCup, uploadCup], refuses: 'TOURNAMENT_DELETED' },
  {
    when: 'a restored event is uploaded again',
    steps: [deleteCup, ({ hal }) => hal.rpc('undelete_tournament', { p_id: CUP }), uploadCup],
    gives: null,
  },
  {
    when: 'a team event of last year is restored: all is back that no desk can send, but not its locks and who is gone',
    steps: [
      sql(`update tournaments set public_slug = id, season_id = (select id from seasons where name = 'Season ${YEAR + 1}')
        where id = '${CUP}'`),
      sql(
        `insert into team_events (tournament_id, ranked, first_recorded_at, locked_from) values ('${CUP}', false, now(), now())`,
      ),
      sql(`insert into team_links values ('${CUP}', 'north', '${NORTH}'), ('${CUP}', 'south', '${SOUTH}')`),
      sql(`insert into player_awards (tournament_id, user_id, award, team_event)
        select '${CUP}', user_id, 'rookie', true from player_accounts where handle in ('ana', 'dan')`),
      deleteCup,
      sql(`delete from teams where id = '${SOUTH}'`),
      sql(`delete from player_accounts where handle = 'dan'`),
      ({ hal }) => hal.rpc('undelete_tournament', { p_id: CUP }),
      sql(`select public_slug = event.id::text as published, season.name as season, ranked, locked_from, entry_id, handle
        from tournaments event join seasons season on season.id = season_id
          left join team_events on tournament_id = event.id left join team_links using (tournament_id)
          left join player_awards using (tournament_id) left join player_accounts using (user_id)
        where event.id = '${CUP}'`),
    ],
    gives: [
      {
        published: true,
        season: `Season ${YEAR + 1}`,
        ranked: false,
        locked_from: null,
        entry_id: 'north',
        handle: 'ana',
      },
    ],
  },
  {
    when: 'a deleted event takes its posts, sign-ups and points along',
    steps: [
      ({ ana }) => ana.rpc('register_for_event', { p_event: CUP_POST }),
      sql(`insert into players (org_id, id, display_name) values ('${HARBOUR}', 'e1', 'Ana')`),
      sql(`insert into points_ledger (org_id, tournament_id, player_id, account_handle, points)
        values ('${HARBOUR}', '${CUP}', 'e1', 'ana', 4)`),
      deleteCup,
      sql(`select (select count(*)::int from community_events where id = '${CUP_POST}') as posts,
        (select count(*)::int from event_registrations) as registrations,
        (select points_total from players where id = 'e1') as points`),
    ],
    gives: [{ posts: 0, registrations: 0, points: 0 }],
  },
  {
    when: 'a desk writes the header again: the live page stays published, the event stays with its community',
    steps: [
      ({ hal }) =>
        hal
          .from('tournaments')
          .update({ public_slug: CUP, snapshot: { pv: 3 } })
          .eq('id', CUP),
      uploadCup,
      ({ visitor }) => visitor.from('tournaments').select('name, snapshot').eq('id', CUP),
    ],
    gives: [{ name: 'Cup', snapshot: { pv: 3 } }],
  },
  { when: 'round 1 is paired: sign-up of the post ends', steps: [push(round1), isOpen], gives: false },
  {
    when: 'sign-up was opened again after round 1, and the desk sends round 1 once more: it stays open',
    steps: [
      push(round1),
      ({ hal }) => hal.rpc('set_prereg_lock', { p_event: CUP_POST, p_locked: false }),
      push(round1),
      isOpen,
    ],
    gives: true,
  },
  {
    when: 'an event prepared in December is played in January: it counts for the new season, its knockout changes nothing',
    steps: [push(pairedAt(YEAR + 1), pairedAt(YEAR, 'knockout')), push(pairedAt(YEAR, 'a late bracket')), season],
    gives: [{ name: `Season ${YEAR + 1}` }],
  },
  {
    when: 'round 1 is paired anew in January, and the desk sends its whole log again',
    steps: [
      push(pairedAt(YEAR), takenBack),
      push(pairedAt(YEAR + 1, 'r2', 3)),
      push({ ...takenBack, op_id: 'again', payload: { roundId: 'r2' }, lamport: 4 }),
      push(pairedAt(YEAR)),
      season,
    ],
    gives: [{ name: `Season ${YEAR + 1}` }],
  },
  {
    when: 'an event on New Year’s Eve counts for the old year, though it is the new one in Greenwich',
    steps: [
      sql(`set app.time_zone = 'America/New_York'`),
      push(pairedAt(YEAR + 1), takenBack),
      push(pairedAt(`${YEAR + 1}-01-01T01:00:00.000Z`, 'r2', 3)),
      season,
    ],
    gives: [{ name: `Season ${YEAR}` }],
  },
  {
    when: 'no season runs on that day, or nobody can read it: the event keeps its own',
    steps: [push(pairedAt(1999), takenBack), push(pairedAt('soon', 'r2', 3)), season],
    gives: [{ name: `Season ${YEAR}` }],
  },
  {
    when: 'the log says who plays, who won and which rounds stand',
    steps: [
      push(
        ...['p1', 'p2', 'p3', 't1', '__ghost__'].map((id) => op(`register ${id}`, 'REGISTER_PLAYER', { playerId: id })),
        op('account', 'REGISTER_PLAYER', { playerId: 'p4', accountHandle: '@Ana' }),
        op('drop', 'DROP_PLAYER', { playerId: 'p1', droppedRound: 0 }),
        { ...op('back', 'DROP_PLAYER', { playerId: 'p1', droppedRound: null }), lamport: 2 },
        op('drop for good', 'DROP_PLAYER', { playerId: 'p2', droppedRound: 0 }),
        op('team', 'SET_TEAM', { teamId: 't1', patch: { members: [{ mid: 'm', name: 'Cleo', handle: 'cleo' }] } }),
        {
          ...op('new team', 'SET_TEAM', {
            teamId: 't1',
            patch: { members: [{ mid: 'm', name: 'Ben', handle: 'Ben' }] },
          }),
          lamport: 2,
        },
        { ...op('captain', 'SET_TEAM', { teamId: 't1', patch: { captainMid: 'm' } }), lamport: 3 },
        round1,
        { ...op('unpair', 'UNPAIR_ROUND', { roundId: 'r1' }), lamport: 2 },
        op('crown', 'CROWN_CHAMPION', { playerId: 'p1' }),
      ),
      sql(`select app.ops_held('${CUP}')::int as held, app.field('${CUP}') as field, app.crowned('${CUP}') as crowned,
        app.round1('${CUP}') as round1, array(select app.roster_handles('${CUP}') order by 1) as handles,
        app.is_team_entry('${CUP}', 't1') as team, app.is_team_entry('${CUP}', 'p1') as player`),
    ],
    gives: [{ held: 15, field: 4, crowned: ['p1'], round1: false, handles: ['ana', 'ben'], team: true, player: false }],
  },
  {
    when: 'a post is linked that has its event already: no row and no error',
    steps: [
      ({ hal }) =>
        hal
          .from('community_events')
          .update({ tournament_id: CUP })
          .eq('id', CUP_POST)
          .is('tournament_id', null)
          .select('id'),
    ],
    gives: [],
  },
  {
    when: "a post links another community's event",
    steps: [({ hal }) => hal.from('community_events').update({ tournament_id: INLAND_CUP }).eq('id', CUP_POST)],
    refuses: '42501 not authorized',
  },
  {
    when: 'a post has a format that nobody knows: the message names the check',
    steps: [({ hal }) => hal.from('community_events').update({ event_format: 'chess' }).eq('id', CUP_POST)],
    refuses: 'community_events_event_format_ck',
  },
  {
    when: 'a verified community posts an event: its followers hear of it once',
    steps: [
      sql(
        `insert into follows select user_id, 'community', '${HARBOUR}' from player_accounts where handle in ('ana', 'ben')`,
      ),
      ({ hal }) => hal.from('community_events').insert({ org_id: HARBOUR, title: 'Open Day' }),
      sql(`select type, meta, link like '/?event=%' as opens_it from notifications order by user_id`),
    ],
    gives: Array(2).fill({
      type: 'event',
      meta: { orgName: 'Harbour', orgLogo: null, title: 'Open Day' },
      opens_it: true,
    }),
  },
  {
    when: 'a sponsor address would run a script',
    steps: [({ hal }) => hal.from('organizations').update({ sponsor_url: 'javascript:alert(1)' }).eq('id', HARBOUR)],
    refuses: 'organizations_sponsor_url_ck',
  },
  {
    when: 'who organizes nothing gets a workspace of their own, and the same one next time',
    steps: [
      ({ ana }) => ana.rpc('ensure_my_workspace'),
      ({ ana }) => ana.rpc('ensure_my_workspace'),
      ({ ana }) => ana.from('organizations').select('name, verified'),
    ],
    gives: [{ name: 'Ana', verified: false }],
  },
  {
    when: 'a dashboard counts what ran, who is coming and which teams are ready',
    steps: [
      push(round1),
      sql(`insert into event_registrations (event_id, user_id, dropped_at)
        select '${CUP_POST}', user_id, case handle when 'ben' then now() end from player_accounts where handle in ('ana', 'ben')`),
      ({ hal }) => hal.rpc('org_dashboard', { p_org: HARBOUR }),
    ],
    gives: expect.objectContaining({
      events: 1,
      upcoming: 2,
      rsvps: 1,
      events_list: expect.arrayContaining([
        expect.objectContaining({ title: 'Cup', going_count: 1 }),
        expect.objectContaining({ title: 'Team Cup', team_size: 3, teams_count: 2, teams_ready: 2 }),
      ]),
    }),
  },
  {
    when: 'a dashboard begins with what runs and what comes next',
    steps: [
      sql(`delete from community_events where org_id = '${HARBOUR}'`),
      sql(`insert into community_events (org_id, title, status, event_date) values
        ('${HARBOUR}', 'last week', 'completed', current_date - 7), ('${HARBOUR}', 'last month', 'completed', current_date - 30),
        ('${HARBOUR}', 'some day', 'upcoming', null), ('${HARBOUR}', 'in June', 'upcoming', current_date + 90),
        ('${HARBOUR}', 'tomorrow', 'upcoming', current_date + 1), ('${HARBOUR}', 'today', 'live', current_date)`),
      async ({ hal }) => {
        // The posts were inserted in another order than the one expected, so neither the order of
        // insertion nor its reverse would pass. Their dates are counted from current_date, which
        // keeps today and tomorrow true on every run.
        const { data, error } = await hal.rpc('org_dashboard', { p_org: HARBOUR });
        // Keeps the titles alone, as the order is what counts: what is live, then upcoming posts
        // by date with the undated one behind them, then completed ones with the latest first (7
        // days ago before 30).
        return { error, data: data?.events_list.map(({ title }: { title: string }) => title) };
      },
    ],
    gives: ['today', 'tomorrow', 'in June', 'some day', 'last week', 'last month'],
  },
]);
