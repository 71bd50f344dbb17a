/*
 * Checks the team table and what is derived from it: tie-breaks, withdrawals, qualifiers, knockout
 * seeds and the champion. Each test writes its matches as short text, teamEventWhere turns that
 * into a full team event, and the standings are read either as printed lines or as single row
 * fields. The expected values depend on the default 3v3 format wherever a story doesn't override
 * it.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import type { EventState, EventTeam, TeamFormat, TeamNote } from '../model/event';
import { TEAM_FORMAT_3V3, TEAM_FORMATS } from './teamFormatPreset';
import { teamChampionFromStandings, teamStageSummary } from './teamStageSummary';
import { teamKnockoutSeeds } from './teamKnockoutSeeds';
import { recordCounts, teamStandings } from './teamStandings';
import { tieClasses } from './tieClasses';

type TeamStory = Partial<Story> & {
  format?: Partial<TeamFormat>;
  teams?: Record<string, Partial<EventTeam>>;
  /** Battle points of the boards, for side A: "4-1 2-4 4-0". */
  boards?: Record<string, string>;
};

/**
 * Builds the plain event first and lays the team parts over it. Each player id gets a team record,
 * because teamTableIds leaves out entries without one as soon as any team exists.
 */
function teamEventWhere({ format, teams = {}, boards = {}, ...story }: TeamStory): EventState & { format: TeamFormat } {
  const event = eventWhere({ players: 'red blue gold', ...story });
  const notes = Object.entries(boards).map(([matchId, line]): [string, TeamNote] => {
    const scores = line.split(' ').map((score) => score.split('-').map(Number));
    // Boards are numbered from 1: "4-1 2-4" becomes board 1 with pa 4, pb 1 and board 2 with pa 2,
    // pb 4.
    return [matchId, { boards: Object.fromEntries(scores.map(([pa, pb], i) => [i + 1, { a: '', b: '', pa, pb }])) }];
  });
  return {
    ...event,
    format: { ...TEAM_FORMAT_3V3, ...format },
    teams: Object.fromEntries(event.players.map(({ id }) => [id, { members: [], ...teams[id] }])),
    teamNotes: Object.fromEntries(notes),
  };
}

/** The table as it hangs on the wall; "*" marks a tie nobody decided, "→" who goes on. */
function printTable(event: EventState & { format: TeamFormat }): string[] {
  return teamStandings(event).flatMap(({ rows }) =>
    rows.map(
      ({ qualifies, rank, teamId, tied, why }) => `${qualifies ? '→ ' : ''}${rank} ${teamId}${tied ? '*' : ''}: ${why}`,
    ),
  );
}

/** Everybody beat one and lost to one. */
const circle = ['red 2-1 blue', 'blue 2-1 gold', 'gold 2-1 red'];
/**
 * Red wins 8-7, blue 8-6 and gold 9-8, so the sums are red +1 - 1 = 0, blue -1 + 2 = +1 and gold
 * -2 + 1 = -1.
 */
const circleBoards = { 'swiss-1-m1': '4-0 0-4 4-3', 'swiss-2-m1': '4-0 0-4 4-2', 'swiss-3-m1': '4-1 1-4 4-3' };
/** Level on points everywhere, so only the boards could tell them apart. */
const lopsided = ['red 3-0 blue', 'blue 2-1 gold', 'gold 2-1 red'];
/**
 * Each winner is 3 points up, so every team ends at 0 on points, while the board differences are
 * red +2, gold 0 and blue -2.
 */
const levelPoints = { 'swiss-1-m1': '4-3 4-3 4-3', 'swiss-2-m1': '4-1 4-3 3-4', 'swiss-3-m1': '4-1 4-3 3-4' };
const noKnockout = { first: 'rr', ko: false } as const;

describe('teams level on wins', () => {
  // The cases with a tieOrder empty the rank chain, so only the organizer's order can part the
  // teams. An order stored under the exact key of the tie goes before the one stored under the
  // group's letter.
  test.each<{ story: TeamStory; table: string[]; because: string }>([
    {
      because: 'the point difference parts them',
      story: { boards: circleBoards },
      table: ['1 blue: 1 win; point diff +1', '2 red: 1 win; point diff 0', '3 gold: 1 win; point diff -1'],
    },
    {
      because: 'one match without points: the next key has to do',
      story: { boards: {} },
      table: ['red', 'blue', 'gold'].map(
        (team, i) => `${i + 1} ${team}*: 1 win; point diff n/a; tied: TO decides (team number for now)`,
      ),
    },
    {
      because: 'the organizer ordered this very tie',
      story: { format: { rankChain: [], tieOrder: { '0:3:0': ['gold', 'red', 'blue'], A: ['red', 'blue', 'gold'] } } },
      table: ['1 gold', '2 red', '3 blue'].map((place) => `${place}: 1 win; decided by the TO`),
    },
    {
      because: 'an order that misses a team is no order; the one of the group holds',
      story: { format: { rankChain: [], tieOrder: { '0:3:0': ['gold', 'red'], A: ['blue', 'gold', 'red'] } } },
      table: ['1 blue', '2 gold', '3 red'].map((place) => `${place}: 1 win; decided by the TO`),
    },
  ])('$because', ({ story, table }) => {
    // The story is spread last so that a case can replace the defaults. Without a knockout nobody
    // qualifies, which is why the expected lines carry no arrow.
    const event = teamEventWhere({ swiss: circle, phases: noKnockout, ...story });
    expect(printTable(event)).toEqual(table);
  });

  test('a board difference after the point difference has a say only when the rule was switched on', () => {
    const story = { swiss: lopsided, boards: levelPoints, phases: noKnockout };
    const places = (format: Partial<TeamFormat>) =>
      teamStandings(teamEventWhere({ ...story, format }))[0]!.rows.map((row) => row.decidedBy);
    // The last row has no team below it to be ahead of, hence undefined.
    expect(places({})).toEqual(['team_no', 'team_no', undefined]);
    expect(places({ bdAfterPd: 'decides' })).toEqual(['board_diff', 'board_diff', undefined]);
  });

  test('the key of a tie moves with every result until the knockout is paired', () => {
    // The counts in tieAt differ on purpose from the three matches played, so the key shows which
    // of the two it was built from.
    const format = { rankChain: [], tieAt: { 0: 2, o: 2 } };
    const keyOf = (story: TeamStory) => {
      const event = teamEventWhere({ swiss: circle, format, ...story });
      return teamStandings(event)[0]!.rows[0]!.tieKey;
    };
    expect(keyOf({})).toBe('0:3:0');
    // Once a knockout match exists, the middle number is the 2 from tieAt and no longer the 3
    // finished matches.
    expect(keyOf({ knockout: ['winners 1: red vs blue'] })).toBe('0:2:0');
  });
});

test('walkovers, forfeits and teams that left', () => {
  const event = teamEventWhere({
    players: 'red blue gold grey lime',
    swiss: ['red wo blue, gold 3-0 grey', 'red 3-0 gold, lime 3-0 blue', 'grey 2-1 blue'],
    format: { forfeitScore: 'win_only' },
    teams: {
      lime: { withdrawal: { reason: 'cheating', annul: true } },
      grey: { withdrawal: { reason: 'ill', annul: false } },
    },
  });
  // Set by hand because a story can only describe boards. It turns red's 3-0 over gold into a
  // forfeit, and under win_only that adds nothing to the board difference.
  event.teamNotes!['swiss-2-m1'] = { forfeit: { winner: 'a', reason: 'late' } };
  expect(printTable(event)).toEqual([
    '→ 1 red: 2 wins',
    '→ 2 gold: 1 win',
    '3 blue: 0 wins',
    '4 grey: withdrew',
    '5 lime: withdrew (results annulled)',
  ]);
  const [red, gold, blue] = teamStandings(event)[0]!.rows;
  // Both of red's wins came without counted boards, one by walkover and one by forfeit, so the
  // difference stays 0.
  expect(red).toMatchObject({ w: 2, boardDiff: 0, pointDiff: 0, walkovers: 1 });
  // The 3 comes from the win over grey, whose results stand after it withdrew.
  expect(gold).toMatchObject({ l: 1, boardDiff: 3, pointDiff: null });
  // The walkover and the 1-2 against grey are the two losses; the 0-3 against lime is annulled and
  // doesn't count.
  expect(blue).toMatchObject({ l: 2, boardDiff: -1 });
  // Five matches were entered, and the annulled one is left out.
  expect(recordCounts(event)).toEqual({ 0: 4, o: 4 });
});

describe('from three groups into a knockout of four', () => {
  // Two from each of three groups would be six, more than koSize allows, so runners-up have to be
  // cut.
  const event = teamEventWhere({
    players: 'a1 a2 a3 b1 b2 b3 c1 c2 c3',
    groups: ['a1 a2 a3', 'b1 b2 b3', 'c1 c2 c3'],
    phases: { first: 'rr', ko: true },
    format: { koSize: 4 },
    swiss: ['a1 3-0 a2, b1 2-1 b2, c1 3-0 c2', 'a2 2-1 a3, b2 3-0 b3, c2 2-1 c3', 'a1 3-0 a3, b1 3-0 b3, c1 3-0 c3'],
  });

  test('the group winners and the best runner-up go on, and meet nobody of their group at once', () => {
    const going = teamStandings(event).map(({ rows }) => rows.filter((row) => row.qualifies).length);
    // Of the runners-up, b2 has the best board difference: -1 + 3 = +2, against -3 + 1 = -2 for a2
    // and c2.
    expect(going).toEqual([1, 2, 1]);
    const { seeds, quals, cutTie, rematches } = teamKnockoutSeeds(event);
    expect(quals).toEqual([['a1'], ['b1', 'b2'], ['c1']]);
    // Sorted because the test fixes only that the winners fill the first three seeds, not their
    // order.
    expect(seeds.slice(0, 3).sort()).toEqual(['a1', 'b1', 'c1']);
    // The tied a1 and c1 both go on, so the end of the field doesn't run through their tie.
    expect([cutTie, rematches]).toEqual([null, []]);
  });

  test('the tie for first place must be decided before the table has a champion', () => {
    const withoutKnockout = { ...event, phases: noKnockout };
    const { complete, topTie, championId } = teamStageSummary(withoutKnockout);
    // a1 and c1 both have two wins and a board difference of +6, while b1 has +4. All matches are
    // finished, so the open tie alone holds back the champion.
    expect({ complete, topTie, championId }).toEqual({
      complete: true,
      topTie: { key: 'o9:0', ids: ['a1', 'c1'], decided: false },
      championId: null,
    });
    const format = { ...event.format, tieOrder: { 'o9:0': ['c1', 'a1'] } };
    expect(teamChampionFromStandings({ ...withoutKnockout, format })).toBe('c1');
    // The same order yields no champion here, since this event still has its knockout to play.
    expect(teamChampionFromStandings({ ...event, format })).toBeNull();
  });
});

test('what hangs on a tie', () => {
  const event = teamEventWhere({ players: 'a b c d e f', format: { ...TEAM_FORMATS[5], rankChain: [] } });
  const [group] = teamStandings(event);
  // No match was played, so the keys are overwritten to make three ties of two teams: places 1-2,
  // 3-4 and 5-6.
  const rows = group!.rows.map((row, i) => ({ ...row, tieKey: i < 2 ? 'top' : i < 4 ? 'middle' : 'low' }));
  const classes = (perGroup: number, single: boolean, cutPlace?: number) => {
    const qualifying = rows.map((row, i) => ({ ...row, qualifies: i < perGroup }));
    return [...tieClasses({ group: 0, rows: qualifying }, perGroup, single, cutPlace).values()];
  };
  // With three going on, the cut falls between places 3 and 4, inside the middle tie.
  expect(classes(3, false)).toEqual(['seed', 'cut', 'places']);
  // All four upper teams qualify from the group, but a cut place of 3 still splits the middle tie.
  expect(classes(4, false, 3)).toEqual(['seed', 'cut', 'places']);
  // With nobody going on, only the tie for first place matters.
  expect(classes(0, true)).toEqual(['first', 'places', 'places']);
});
