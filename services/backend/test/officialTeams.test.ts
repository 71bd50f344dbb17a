/*
 * Runs cases on official teams against the database: entries of a cup become teams, are linked to
 * teams and earn results. The steps of a case build on one another. They are either SQL that
 * prepares or reads rows, or calls made as one of the people, and the case expects what its last
 * step answers or how it is refused. Entries are made by ops in op_log, so entered comes first
 * wherever a case needs the entry to be known.
 */
import { casesInTheHall, CUP, CUP_POST, HARBOUR, NORTH, SOUTH, sql, TEAM_POST, type People } from './hall';

/** Ops that make team entries of the cup: t1, t2, … */
const entered = (...entries: string[]) =>
  sql(`insert into op_log (op_id, tournament_id, device_id, lamport, type, payload)
    select entry || type, '${CUP}', 'desk', 1, type, jsonb_build_object(key, entry)
    from unnest(array['${entries.join("','")}']) entry
      cross join (values ('REGISTER_PLAYER', 'playerId'), ('SET_TEAM', 'teamId')) op (type, key)`);
/**
 * Until this op is in the log, record answers champion_mismatch, so cases that need stored results
 * put it before record. The entry goes in as playerId, the key that entered uses in its
 * REGISTER_PLAYER op.
 */
const crown = (entry: string) =>
  sql(`insert into op_log (op_id, tournament_id, device_id, lamport, type, payload)
    values ('crown', '${CUP}', 'desk', 9, 'CROWN_CHAMPION', '{"playerId": "${entry}"}')`);

/**
 * Takes out an entry that entered made, with a later lamport (5 after 1). Linking a team to such
 * an entry leaves checked_in_at null.
 */
const removed = (entry: string) =>
  sql(`insert into op_log (op_id, tournament_id, device_id, lamport, type, payload)
    values ('removed', '${CUP}', 'desk', 5, 'DROP_PLAYER', '{"playerId": "${entry}", "droppedRound": 0}')`);
/**
 * The cup is taken from one post before the other gets it, so no two posts point to it at once.
 * With the cup on TEAM_POST, a link can check in a team that signed up there.
 */
const cupTakesTeams = [
  sql(`update community_events set tournament_id = null where id = '${CUP_POST}'`),
  sql(`update community_events set tournament_id = '${CUP}' where id = '${TEAM_POST}'`),
];

/** The first answer of a list that came back for a list. */
const first = async (reply: PromiseLike<{ data: unknown; error: { code: string; message: string } | null }>) => {
  const { data, error } = await reply;
  // A refused call has null as data; the result is then undefined, and the error is passed on for
  // the case to expect.
  return { data: (data as { results: object[] } | null)?.results[0], error };
};
const create = (name: string, members: object[] = [], more: object = {}) => {
  const teams = [{ entryId: 't1', name, members, ...more }];
  return ({ hal }: People) => first(hal.rpc('create_official_teams', { p_tournament_id: CUP, p_teams: teams }));
};
/**
 * A team that is linked to another entry already gives team_linked_elsewhere with that entry's id,
 * unless more holds move: true. An entry whose ops are not in the log gives not_a_team_entry.
 */
const link =
  (entryId: string, teamId: string | null, more: object = {}) =>
  ({ hal }: People) =>
    first(hal.rpc('link_official_teams', { p_tournament_id: CUP, p_links: [{ entryId, teamId, ...more }] }));
const rosters =
  sql(`select team.name as team, string_agg(member.name || coalesce(' @' || handle, ''), ', ' order by pos)
    as players
  from teams team join team_members member on member.team_id = team.id
    left join player_accounts using (user_id)
  group by team.name order by team.name`);
const record =
  (champion: string, more: object = {}) =>
  async ({ hal }: People) => {
    // Rows in order of place: t1 is first with 3 wins and 0 losses, t4 fourth with 0 wins and 3
    // losses. more comes last, so it can replace p_rows. Four teams are fewer than eight, so wins
    // earn nothing, and North's 10 points in the leaderboard case are for first place alone.
    const { data, error } = await hal.rpc('record_team_results', {
      p_tournament_id: CUP,
      p_rows: ['t1', 't2', 't3', 't4'].map((entryId, at) => ({
        entryId,
        name: entryId,
        placement: at + 1,
        matchWins: 3 - at,
        matchLosses: at,
        boardDiff: 0,
        madeCut: true,
        isChampion: entryId === champion,
        isRunnerUp: at === 1,
        withdrawn: false,
        roster: [],
      })),
      p_team_size: 3,
      p_event_date: new Date().toISOString().slice(0, 10),
      p_ops_known: 1,
      ...more,
    });
    const { recorded, locked, reason, linked } = (data ?? {}) as Record<string, unknown>;
    return { data: { recorded, locked, reason, linked }, error };
  };

casesInTheHall([
  {
    when: 'an entry becomes an official team: free players join, others stay where they are',
    steps: [
      create('Harbour ™  Sharks', [
        { name: 'Cleo', handle: '@Cleo', role: 'captain' },
        { name: 'Ben', handle: 'ben', role: 'player' },
        { name: 'Xia', handle: 'nobody', role: 'reserve' },
      ]),
      rosters,
    ],
    gives: [
      { team: 'Harbour Sharks', players: 'Cleo @cleo, Ben, Xia' },
      { team: 'North', players: 'Ana @ana, Ben @ben, Zed' },
      { team: 'South', players: 'Dan @dan, Eva @eva, Yan' },
    ],
  },
  {
    when: 'the desk reads what could not be saved as it was sent',
    steps: [
      async (people) => {
        // Three things cannot be kept: Ben is on North already, the star is taken out of the name,
        // and the logo lies on another site. Each gives a warning, not an error.
        const { data, error } = await create('Sharks★', [{ name: 'Ben', handle: 'ben', role: 'captain' }], {
          logoUrl: 'https://elsewhere.test/logo.png',
        })(people);
        return { data: (data as { warnings: object[] }).warnings, error };
      },
    ],
    gives: [
      { code: 'on_other_team', name: 'Ben', handle: 'ben', team: 'North' },
      { code: 'symbols_removed', name: 'Sharks' },
      { code: 'logo_dropped' },
    ],
  },
  {
    when: 'the name belongs to somebody: nothing is linked silently',
    steps: [
      async (people) => {
        // Neither case nor accent makes a new name, so NÖRTH meets North, and the answer carries
        // the id of the team that holds the name.
        const { data, error } = await create('NÖRTH')(people);
        const { status, team } = data as { status: string; team: { id: string } };
        return { data: [status, team.id], error };
      },
    ],
    gives: ['name_taken', NORTH],
  },
  {
    when: 'a player is moved to an official team: the captaincy of the old one passes on',
    steps: [
      create('Sharks'),
      async ({ hal }) => {
        // Steps are given the people, not the answer before them, so the new team has to be found
        // by its name. It must be the first match, since its id is used below.
        const { data } = await hal.rpc('search_official_teams', { p_query: 'shark' });
        const members = [{ name: 'Ana', handle: 'ana', role: 'captain', move: true }];
        // move takes Ana from North to Sharks, and Ben, who stays on North, becomes its captain.
        // The query after this leaves out South and members without an account.
        const items = [{ teamId: (data as { id: string }[])[0]!.id, members, tournamentId: CUP, entryId: 't1' }];
        return hal.rpc('update_official_teams', { p_items: items });
      },
      sql(`select name, role from team_members where user_id is not null and team_id <> '${SOUTH}' order by name`),
    ],
    gives: [
      { name: 'Ana', role: 'captain' },
      { name: 'Ben', role: 'captain' },
    ],
  },
  {
    when: 'thousands of updates are sent at once: only as many are looked at as an event has teams',
    steps: [
      async ({ ana }) => {
        // Even an empty item gets a result, so the length of the list tells how many were looked
        // at: 128 of 13,000.
        const { data, error } = await ana.rpc('update_official_teams', { p_items: Array(13_000).fill({}) });
        return { data: (data as { results: unknown[] }).results.length, error };
      },
    ],
    gives: 128,
  },
  {
    when: 'an entry whose ops have yet to arrive is linked: the desk asks again',
    steps: [link('t1', NORTH)],
    gives: { entryId: 't1', status: 'not_a_team_entry' },
  },
  {
    when: 'a team is linked to a second entry: it must be moved',
    steps: [entered('t1', 't2'), link('t1', NORTH), link('t2', NORTH)],
    gives: { entryId: 't2', status: 'team_linked_elsewhere', otherEntryId: 't1' },
  },
  {
    when: 'a complete team that signed up is checked in by linking it, and moves with the link',
    steps: [
      ...cupTakesTeams,
      entered('t1', 't2'),
      link('t1', NORTH),
      link('t2', NORTH, { move: true }),
      sql(`select entry_id, lineup_saved, jsonb_array_length(lineup) as players from team_registrations
        where team_id = '${NORTH}'`),
    ],
    gives: [{ entry_id: 't2', lineup_saved: false, players: 3 }],
  },
  {
    when: 'a link to an entry that is out checks nobody in: the team would never be drawn',
    steps: [
      ...cupTakesTeams,
      entered('t1'),
      removed('t1'),
      link('t1', NORTH),
      sql(`select checked_in_at from team_registrations where team_id = '${NORTH}'`),
    ],
    gives: [{ checked_in_at: null }],
  },
  {
    when: 'results come before the op that crowned the champion',
    steps: [entered('t1'), record('t1')],
    gives: { recorded: false, locked: false, reason: 'champion_mismatch', linked: 0 },
  },
  {
    when: 'results are locked: only administrators link teams now',
    steps: [
      entered('t1'),
      crown('t1'),
      record('t1'),
      sql(`update team_events set locked_from = now()`),
      link('t1', NORTH),
    ],
    refuses: '42501 not authorized',
  },
  {
    when: 'a desk records locked results again: it is told, and they stay',
    steps: [
      entered('t1', 't2'),
      crown('t1'),
      record('t1'),
      sql(`update team_events set locked_from = now()`),
      record('t1', { p_rows: [] }),
    ],
    gives: { recorded: false, locked: true, reason: null, linked: 0 },
  },
  {
    when: 'official teams earn the year’s points: the place, and each win from 8 teams on',
    steps: [
      entered('t1', 't2'),
      crown('t1'),
      link('t1', NORTH),
      link('t2', SOUTH),
      record('t1'),
      sql(`update teams set status = 'active', registered_org = '${HARBOUR}' where id = '${NORTH}'`),
      ({ visitor }) => visitor.rpc('public_leaderboard', { p_metric: 'teams' }),
    ],
    gives: {
      metric: 'teams',
      rows: [
        {
          slug: 'north',
          name: 'North',
          logo_url: null,
          community_name: 'Harbour',
          events: 1,
          titles: 1,
          points: 10,
        },
      ],
    },
  },
  {
    when: 'a player team becomes official without its captain’s request',
    steps: [
      entered('t1'),
      link('t1', NORTH),
      ({ hal }) => hal.rpc('set_team_official', { p_team: NORTH, p_tournament_id: CUP }),
    ],
    refuses: 'needs_request: ',
  },
]);
