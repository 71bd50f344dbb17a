/*
 * Describes how results turn into season points, ladder places, match records and awards, as a
 * table of cases run against the database. The helpers above the table build steps: sql() makes
 * one from a statement, the others return functions that pick a caller from the people of the hall
 * and call a procedure. The steps of a case depend on their order, and its last one yields the
 * answer or the refusal that is compared. Most steps act on one event, CUP of HARBOUR; INLAND
 * serves as the other community.
 */
import { casesInTheHall, CUP, HARBOUR, INLAND, INLAND_CUP, sql, type People } from './hall';

/**
 * Ana and ben are approved, cleo is still pending, and dan gets no membership at all. An award to
 * these four and to an unknown handle therefore leaves points for ana and ben alone.
 */
const members = sql(`insert into community_members (user_id, org_id, status)
  select user_id, '${HARBOUR}', case handle when 'cleo' then 'pending' else 'approved' end from player_accounts
  where handle in ('ana', 'ben', 'cleo')`);
/**
 * Takes points by handle and returns the step that hal, who records for HARBOUR, carries out. Each
 * call sends the complete list for the event: awarding ben 4 after ana 4, while the points are
 * open, leaves ben alone in the ledger. An empty object is a recording that pays nobody.
 */
const award =
  (points: Record<string, number>) =>
  ({ hal }: People) =>
    hal.rpc('award_org_points_sb', {
      p_org: HARBOUR,
      p_tournament_id: CUP,
      p_awards: Object.entries(points).map(([handle, won]) => ({ playerId: `entry ${handle}`, handle, points: won })),
    });
/**
 * Sorted by points alone, so lines with equal points have no fixed order; cases that read several
 * lines give each a different number.
 */
const ledger = sql('select account_handle as handle, points from points_ledger order by points desc');
/**
 * Lets time pass by moving the lock back instead of waiting. After 11 hours a new recording still
 * replaces the points; after 12 it succeeds but the points stay.
 */
const later = (hours: number) => sql(`update event_points set locked_from = locked_from - interval '${hours} hours'`);
/**
 * Ada recalculates as administrator. With p_awards the new points apply at once, and the audit
 * keeps both states, 4 before and 3 after. Without them the request waits for the next recording:
 * ben's 4 replaces ana's 4, and the later award of 9 to ana finds the points locked again. The
 * spread comes last, so a case can override any of the defaults.
 */
const recalculate =
  (more: object = {}) =>
  ({ ada }: People) =>
    ada.rpc('recalculate_event_points', { p_tid: CUP, p_reason: 'bronze', p_ended_season: false, ...more });

/** The event's season was last year's. */
const newYear = [
  members,
  award({ ana: 4, ben: 2 }),
  sql(`update points_ledger set season_id = (select season_id from tournaments where id = '${CUP}')`),
  sql(`update seasons set starts_on = starts_on - interval '1 year', ends_on = ends_on - interval '1 year',
    name = case when starts_on <= current_date then 'old' else 'new' end`),
];
/**
 * Reads the season shown on the community's public page, its ranking, and the public list of
 * qualifiers in one row, so the three can be seen to agree. Used after newYear, it still shows the
 * old season with ana before ben, because nobody has points in the new one. As soon as ben has 1
 * point there, the new season appears with ben alone. Communities that are not verified are left
 * out.
 */
const seasonTable = sql(`select page -> 'season' ->> 'name' as season,
    jsonb_path_query_array(page, '$.season.leaderboard[*].handle') as ranked,
    jsonb_path_query_array(public_qualifiers(), '$.rows[*].handle') as qualified
  from organizations cross join public_community(slug) page where verified`);

/**
 * The result a case starts from, with two wins, two losses and no title. Cases name just the
 * fields that differ, which keeps the reason for their points in view.
 */
const ORDINARY_DAY = {
  p_placement: 5,
  p_wins: 2,
  p_losses: 2,
  p_is_champion: false,
  p_is_runner_up: false,
  p_made_cut: false,
  p_swiss_king: false,
  p_king_slayer: false,
  p_bird_king: false,
  p_spin: 1,
  p_over: 0,
  p_burst: 0,
  p_xtreme: 0,
};
/**
 * Records one player's result as the staff of the event's community: hal for HARBOUR, ida for any
 * other. Later spreads win, so more overrides ORDINARY_DAY. A second result for the same player
 * and event replaces the first: cleo, recorded with one win and then with none, still counts 1
 * event and ends at -10. Dan's first place at INLAND_CUP brings no line on the ladder. Ben is
 * recorded before ana with an equal result, yet ana is ranked first, so the order of recording
 * does not decide.
 */
const result =
  (handle: string, more: object = {}, event = { p_org_id: HARBOUR, p_tournament_id: CUP }) =>
  ({ hal, ida }: People) =>
    (event.p_org_id === HARBOUR ? hal : ida).rpc('record_player_result_sb', {
      ...event,
      p_handle: handle,
      p_event_name: 'Cup',
      p_event_date: '2026-05-01',
      ...ORDINARY_DAY,
      ...more,
    });
/**
 * Fills the event's log with as many registrations as the field should have players; the ladder
 * case uses 12. The event is part of each op_id, so the ids of two events cannot collide.
 */
const entries = (count: number, event = CUP) =>
  sql(`insert into op_log (op_id, tournament_id, device_id, lamport, type, payload)
    select '${event}' || nr, '${event}', 'desk', nr, 'REGISTER_PLAYER', jsonb_build_object('playerId', 'e' || nr)
    from generate_series(1, ${count}) nr`);

/**
 * One award for ana, sent with the defaults p_ops_known 0 and p_rv 1. Raising p_ops_known to 1
 * while the log is empty is answered with 'behind'. Sending p_rv 2 first and then the default 1 is
 * answered with 'older_rules'. Both are answers with recorded false, not errors, so those cases
 * use gives instead of refuses.
 */
const awards =
  (more: object = {}) =>
  ({ hal }: People) =>
    hal.rpc('record_player_awards', {
      p_tournament_id: CUP,
      p_event_date: '2026-05-01',
      p_rows: [{ handle: 'ana', award: 'rookie', provisional: false, value: 3 }],
      p_ops_known: 0,
      p_rv: 1,
      ...more,
    });

// A case has either gives, the data its last step should answer, or refuses, a piece of the
// expected error message. Worked example for best_eight: of 10, 20, six times 5 and 4, the best
// eight are 10 + 20 + 30 = 60 and the 4 falls out; both bad days of -10 count, which leaves 40.
// For match records a second sending is the whole truth: m1 and m2 followed by m2 alone leaves m2.
// Handles are matched without regard to a leading @ or capitals.
casesInTheHall([
  {
    when: 'an event pays approved members of the community only',
    steps: [members, award({ ana: 4, ben: 2, cleo: 2, dan: 1, nobody: 1 }), ledger],
    gives: [
      { handle: 'ana', points: 4 },
      { handle: 'ben', points: 2 },
    ],
  },
  {
    when: 'a result changes within 12 hours: the points follow',
    steps: [members, award({ ana: 4 }), later(11), award({ ben: 4 }), ledger],
    gives: [{ handle: 'ben', points: 4 }],
  },
  {
    when: 'it changes later: the recording succeeds and the points stay',
    steps: [members, award({ ana: 4 }), later(12), award({ ben: 4 }), ledger],
    gives: [{ handle: 'ana', points: 4 }],
  },
  {
    when: 'an administrator recalculates locked points, and both states are kept',
    steps: [
      members,
      award({ ana: 4 }),
      later(12),
      recalculate({ p_awards: [{ playerId: 'e', handle: 'ben', points: 3 }] }),
      sql(`select by is not null as signed, reason, before -> 0 -> 'points' as before, after -> 0 -> 'points' as after
        from points_audit`),
    ],
    gives: [{ signed: true, reason: 'bronze', before: 4, after: 3 }],
  },
  {
    when: 'a recalculation without awards waits for the next recording by a desk, which runs it once',
    steps: [members, award({ ana: 4 }), later(12), recalculate(), award({ ben: 4 }), award({ ana: 9 }), ledger],
    gives: [{ handle: 'ben', points: 4 }],
  },
  {
    when: 'points are recalculated before the event is over',
    steps: [recalculate()],
    refuses: 'not locked (it has not',
  },
  {
    when: 'the points are in a season that is over: the administrator must say so',
    steps: [
      sql(`update seasons set name = 'Spring', active = false where id = (
        select season_id from tournaments where id = '${CUP}')`),
      award({}),
      recalculate(),
    ],
    refuses: 'ended season Spring - pass p_ended_season',
  },
  {
    when: 'a community is verified: its events count for the season of the year, and the next one is there',
    steps: [
      ({ ada }) => ada.rpc('admin_set_org_verified', { p_org: INLAND, p_verified: true }),
      // A second time changes nothing.
      ({ ada }) => ada.rpc('admin_set_org_verified', { p_org: INLAND, p_verified: true }),
      sql(`insert into tournaments (id, org_id, name) values (gen_random_uuid(), '${INLAND}', 'First official')`),
      sql(`select extract(year from starts_on) - extract(year from current_date) as years_ahead, count(event.id) as events
        from seasons season left join tournaments event on event.season_id = season.id
        where season.org_id = '${INLAND}' group by season.id order by starts_on`),
    ],
    gives: [
      { years_ahead: '0', events: 1 },
      { years_ahead: '1', events: 0 },
    ],
  },
  {
    when: 'a community has a season of its own this year: only the next one opens',
    steps: [
      sql(`insert into seasons (org_id, name, ends_on) values ('${INLAND}', 'Spring', current_date)`),
      ({ ada }) => ada.rpc('admin_set_org_verified', { p_org: INLAND, p_verified: true }),
      sql(
        `select count(*) filter (where name = 'Spring') as own, count(*) as all from seasons where org_id = '${INLAND}'`,
      ),
    ],
    gives: [{ own: 1, all: 2 }],
  },
  {
    when: 'a new year begins: the last table and its qualifiers stay',
    steps: [...newYear, seasonTable],
    gives: [{ season: 'old', ranked: ['ana', 'ben'], qualified: ['ana', 'ben'] }],
  },
  {
    when: 'somebody has points in the new year: its table is shown',
    steps: [
      ...newYear,
      sql(`insert into points_ledger (org_id, account_handle, points, season_id)
        select org_id, 'ben', 1, id from seasons where name = 'new'`),
      seasonTable,
    ],
    gives: [{ season: 'new', ranked: ['ben'], qualified: ['ben'] }],
  },
  {
    when: 'an organizer records points for a season of another community',
    steps: [
      sql(`insert into seasons (id, org_id, name) values ('${CUP}', '${INLAND}', 'Spring')`),
      ({ hal }) =>
        hal.rpc('award_org_points_sb', { p_org: HARBOUR, p_tournament_id: CUP, p_awards: [], p_season_id: CUP }),
    ],
    refuses: '42501 not authorized',
  },
  {
    when: 'an administrator saves half a point: no event could be recorded any more',
    steps: [
      ({ ada }) =>
        ada.rpc('admin_set_global_points_scheme', { p_scheme: { placements: { 1: 4, 2: 0.5 }, topCut: 1, note: 'x' } }),
    ],
    refuses: 'Season points are whole numbers.',
  },
  {
    when: 'a page that uses an old name is sent on',
    steps: [({ hal }) => hal.rpc('award_org_points', { p_org: HARBOUR, p_tournament_id: CUP, p_awards: [] })],
    refuses: 'kvt_stats_fence',
  },
  {
    when: 'the ladder counts the field, places, wins, the Swiss King and days without a win',
    steps: [
      entries(12),
      result('ana', { p_placement: 1, p_wins: 5, p_is_champion: true }),
      result('ben', { p_placement: 6, p_swiss_king: true }),
      result('cleo', { p_placement: 12, p_wins: 1 }),
      result('cleo', { p_placement: 12, p_wins: 0 }),
      result('dan', { p_placement: 1 }, { p_org_id: INLAND, p_tournament_id: INLAND_CUP }),
      sql(
        `select handle, points, events, titles from ladder join player_accounts using (user_id) order by points desc`,
      ),
    ],
    gives: [
      { handle: 'ana', points: 45, events: 1, titles: 1 },
      { handle: 'ben', points: 13, events: 1, titles: 0 },
      { handle: 'cleo', points: -10, events: 1, titles: 0 },
    ],
  },
  {
    when: 'players of equal points: the page of each names their line on the board',
    steps: [
      result('ben'),
      result('ana'),
      sql('update ladder set year = extract(year from current_date)'),
      sql(`select place ->> 'handle' as handle, public_profile(place ->> 'handle') -> 'ladder' -> 'rank' as rank
        from jsonb_array_elements(public_leaderboard('ladder') -> 'rows') place`),
    ],
    gives: [
      { handle: 'ana', rank: 1 },
      { handle: 'ben', rank: 2 },
    ],
  },
  {
    when: 'a community loses its verified mark: the ladder forgets what was won there',
    steps: [
      result('ana'),
      sql(`update organizations set verified = false where id = '${HARBOUR}'`),
      sql('select * from ladder'),
    ],
    gives: [],
  },
  {
    when: 'of ten results the best eight count, and every bad day',
    steps: [sql('select app.best_eight(array[10, 20, -10, 5, 5, 5, 5, 5, 5, 4, -10]) as points')],
    gives: [{ points: 40 }],
  },
  {
    when: 'a match is no longer sent: its record goes',
    steps: [
      ...[['m1', 'm2'], ['m2']].map(
        (ids) =>
          ({ hal }: People) =>
            hal.rpc('record_match_records_sb', {
              p_org: HARBOUR,
              p_tournament_id: CUP,
              p_season_id: null,
              p_matches: ids.map((matchId) => ({
                matchId,
                winnerHandle: '@Ana',
                loserHandle: 'ben',
                isDraw: false,
                stage: 'swiss',
              })),
            }),
      ),
      sql('select match_id, winner_deck from match_records'),
    ],
    gives: [{ match_id: 'm2', winner_deck: null }],
  },
  {
    when: 'members of two communities met: everybody sees how they did',
    steps: [
      members,
      sql(`update organizations set verified = true, slug = lower(name)`),
      sql(`update community_members set org_id = '${INLAND}' where user_id = (
        select user_id from player_accounts where handle = 'ben')`),
      ({ hal }) =>
        hal.rpc('record_match_records_sb', {
          p_org: HARBOUR,
          p_tournament_id: CUP,
          p_season_id: null,
          p_matches: [
            { matchId: 'm1', winnerHandle: 'ben', loserHandle: 'ana', isDraw: false, stage: 'swiss' },
            { matchId: 'm2', winnerHandle: 'ana', loserHandle: 'ben', isDraw: true, stage: 'swiss' },
          ],
        }),
      async ({ visitor }) => {
        // Asked as the visitor, because the comparison has to be readable without signing in.
        const { data, error } = await visitor.rpc('public_rivalries');
        // Picks six fields of the first pairing, so further fields in the answer do not disturb
        // the comparison. Of the two matches, ben of INLAND won one and the other was a draw,
        // hence 0 wins for harbour, 1 for inland and 1 draw.
        const [{ a_slug, a_wins, b_slug, b_wins, matches, draws }] = (data as { rows: [Record<string, unknown>] }).rows;
        // Keeps the shape of a client's reply, data beside error, so this step is judged like the
        // others.
        return { data: { a_slug, a_wins, b_slug, b_wins, matches, draws }, error };
      },
    ],
    gives: { a_slug: 'harbour', a_wins: 0, b_slug: 'inland', b_wins: 1, matches: 2, draws: 1 },
  },
  {
    when: 'awards come before all ops',
    steps: [awards({ p_ops_known: 1 })],
    gives: { recorded: false, reason: 'behind' },
  },
  {
    when: 'an older console sends awards again',
    steps: [awards({ p_rv: 2 }), awards()],
    gives: { recorded: false, reason: 'older_rules' },
  },
  {
    when: 'an award of a team event is put on a profile',
    steps: [
      ({ hal }) =>
        hal.rpc('confirm_team_award', {
          p_tournament_id: CUP,
          p_handle: 'Ana',
          p_award: 'rookie',
          p_value: 2.5,
          p_provisional: true,
          p_rv: 1,
          p_on: true,
        }),
      ({ hal }) => hal.rpc('event_team_awards', { p_tournament_id: CUP }),
    ],
    gives: { verified: true, rows: [{ h: 'ana', k: 'rookie', v: 2.5, p: true }] },
  },
]);
