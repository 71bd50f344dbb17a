/*
 * Tests event statistics from short match stories through to the finished awards. The first tests
 * cover point splitting and number formatting alone, and the two groups then run whole 1v1 and
 * team events through eventStats. The expected numbers follow from the default finish points: spin
 * 1, over and burst 2, xtreme 3.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import { finishesOf, teamEventWhere } from '../../../tests/kit/teamEventWhere';
import type { EventState } from '../model/event';
import { DEFAULT_SCORING } from '../standings/scoring';
import { awardsByHandle, awardsSummaryLine } from './awardsByHandle';
import { eventStats } from './eventStats';
import { finishShares, formatAverage } from './formatAverage';
import { splitBattlePoints } from './splitBattlePoints';
import type { EventStats } from './statsModel';

/** "ana 4-1 ben" with the finishes "xs:s" of its sides, match by match. */
function soloWhere(story: Story, finishes: Record<string, string> = {}): EventState {
  const event = eventWhere(story);
  for (const match of event.rounds.flatMap((round) => round.matches)) {
    // "xs:ss" gives side A an xtreme and a spin and side B two spins. "bb" without a colon sets
    // side A alone, and an empty half leaves its side untouched.
    const [a, b] = finishes[match.id]?.split(':') ?? [];
    if (a) match.finishesA = finishesOf(a);
    if (b) match.finishesB = finishesOf(b);
  }
  return event;
}

/**
 * One line per player, such as "1 ana 4", with a dash for a player without a rank.
 */
const ranking = (stats: EventStats) =>
  stats.players.map(({ rank, name, all }) => `${rank ?? '-'} ${name} ${all.points}`);
const award = (stats: EventStats, key: string) => stats.awards.find((candidate) => candidate.key === key);

test.each([
  { points: 5, finishes: 'xx', split: [0, 0, 5], because: 'finishes worth 6 explain no score of 5' },
  { points: 4, finishes: 'xp', split: [3, 1, 0], because: 'a penalty is a point, but no finish' },
  { points: 4, finishes: '', split: [0, 0, 4], because: 'nothing was counted' },
])('$points points with "$finishes": $because', ({ points, finishes, split }) => {
  // Two xtremes are worth 6, more than the score of 5, so none of them is believed and all 5
  // points stay untyped. An xtreme and a penalty make 3 + 1 = 4 and explain that score fully.
  const { typed, penalty, untyped } = splitBattlePoints(points, finishesOf(finishes), DEFAULT_SCORING.finishPoints);
  expect([typed, penalty, untyped]).toEqual(split);
});

test('averages round halves up, shares add up to 100', () => {
  // The last pair has no battles, which gives a dash instead of a division by zero.
  expect([formatAverage(3, 2), formatAverage(1, 3), formatAverage(2, 3), formatAverage(1, 0)]).toEqual([
    '1.50',
    '0.33',
    '0.67',
    '—',
  ]);
  // Three equal shares of 33 leave 1 over, which goes to spin so that the sum is 100. Without
  // finishes there are no shares.
  expect(finishShares(finishesOf('sob'))).toEqual({ spin: 34, over: 33, burst: 33, xtreme: 0 });
  expect(finishShares(finishesOf(''))).toBeNull();
});

describe('1v1 events', () => {
  test('byes, walkovers, matches in play and matches against oneself count nothing', () => {
    const stats = eventStats(
      soloWhere(
        {
          players: 'ana ben cem dia eva',
          entries: { ana: { accountHandle: 'Ace' }, ben: { accountHandle: '@ace' } },
          swiss: ['ana 4-1 ben, cem 4-2 dia, eva bye', 'ana 4-0 cem, eva wo dia', 'ana 2:1 dia'],
        },
        { 'swiss-1-m2': 'xs:ss', 'swiss-2-m1': 'bb' },
      ),
    );
    expect(ranking(stats)).toEqual(['1 ana 4', '1 cem 4', '3 dia 2']);
    // 4 + 2 + 4 + 0 points, every one of them explained by finishes.
    expect(stats).toMatchObject({ team: false, points: 10, known: 100, sourceCount: 0 });
    // Ana's two bursts make 4 points in 2 battles, an average of 2. Without a knockout the ko line
    // is null.
    expect(stats.players[0]).toMatchObject({ ko: null, pct: { burst: 100 }, all: { battles: 2, avg: 2 } });
  });

  test('of two winners who are one person the lower number stands; without finishes the type awards are missing', () => {
    const two = { accountHandle: 'ace' };
    const stats = eventStats(
      soloWhere({
        players: 'ana ben cem dia',
        entries: { ana: { personKey: 'p' }, ben: { personKey: 'p', ...two }, dia: two },
        swiss: ['ana 4-1 cem, ben 4-0 cem'],
      }),
    );
    // Ana and Ben both have 4 points and share a person key, so one of them is dropped. The award
    // stays provisional because the points in the tie are untyped.
    expect(stats.awards).toMatchObject([
      { key: 'league_mvp', winners: ['e:ana'], value: 4, provisional: true, reasons: ['tie_untyped'] },
    ]);
    expect(awardsSummaryLine(stats)).toBe('Awards: ⭐ ana (1 provisional)');
    expect(stats.known).toBe(0);
  });

  test('untyped points that could hide the decisive finish make its award provisional', () => {
    const story = {
      players: 'ana ben cem dia',
      swiss: ['ana 4-3 ben, cem 4-0 dia'],
      knockout: ['winners 1: ana 4-3 cem'],
    };
    const stats = eventStats(
      soloWhere(story, { 'swiss-1-m1': 'xs:x', 'swiss-1-m2': '', 'knockout-winners1-m1': 'oo:os' }),
    );
    // The numbers 3 and 4 are the places of Cem and Dia in the roster. Dia scored 0 and so adds no
    // source of her own.
    expect(award(stats, 'xtreme_champion')).toMatchObject({
      // Cem's 4 untyped points may hold an xtreme finish.
      winners: ['e:ben'],
      value: 3,
      reasons: ['untyped'],
      sources: [{ matchId: 'swiss-1-m2', round: 'R1', a: 3, b: 4, side: 'a', kind: 'untyped', points: 4 }],
    });
    // Ana's two overs make 4 points against 3 for Cem. All of them are typed, so the untyped
    // points from the swiss round do not make this award provisional.
    expect(award(stats, 'finals_mvp')).toMatchObject({ winners: ['e:ana'], value: 4, line: 'ko', provisional: false });
    // An award for a finish that nobody is known to have made is absent, not listed without
    // winners.
    expect(award(stats, 'burst_god')).toBeUndefined();
  });

  test('an event that is nothing but a knockout has no finals MVP', () => {
    const stats = eventStats(soloWhere({ players: 'ana ben', knockout: ['winners 1: ana 4-1 ben'] }));
    // The single match is a knockout match, so nothing sets hasEarlierMatches. With no finishes
    // recorded the type awards are missing too.
    expect(stats.awards.map(({ key }) => key)).toEqual(['league_mvp']);
  });
});

describe('team events', () => {
  const teams = { red: 'ron rio ria', blue: 'ben bob bea' };

  test('a board that nobody recorded may hide points of whoever played no other', () => {
    const event = teamEventWhere({
      teams,
      swiss: ['red 2-1 blue'],
      boards: { 'swiss-1-m1': ['ron xs:s ben', '', 'ria ss:bb bea'] },
    });
    const stats = eventStats(event);
    // Xtreme and spin, spin, two spins and two bursts make 4 + 1 + 2 + 4 = 11 points.
    expect(stats).toMatchObject({ missingBoards: 1, incompleteBoards: 1, points: 11, known: 100 });
    const hidden = stats.players.filter((player) => player.missing.slots > 0);
    // The other four members used their one board of the match, so the gap can only belong to Rio
    // or Bob.
    expect(
      hidden.map(({ mid, missing }) => [mid, missing.maxPts, missing.maxType.xtreme, missing.maxType.spin]),
    ).toEqual([
      ['rio', 6, 6, 4],
      ['bob', 6, 6, 4],
    ]);
    // The leaders have 4 points and a hidden board could hold 6, so the missing board puts the
    // award in doubt.
    expect(award(stats, 'league_mvp')).toMatchObject({
      value: 4,
      reasons: ['missing'],
      sources: [{ kind: 'missing', round: 'Group R1', board: 2, a: 1, b: 2 }],
    });
  });

  test('a board without a battle gives no points; one without a name gives them to nobody', () => {
    const stats = eventStats(
      teamEventWhere({
        teams,
        swiss: ['red 3-0 blue'],
        boards: { 'swiss-1-m1': ['ron > ben', '? 4-2 bob', 'ria 4-0 bea'] },
      }),
    );
    // The first board was given without a battle and adds no points. The others make 4 + 2 + 4 =
    // 10, including the 4 that belong to no named member.
    expect(stats).toMatchObject({
      forfeitBoards: 1,
      unnamedBoards: 1,
      incompleteBoards: 1,
      missingBoards: 0,
      points: 10,
    });
    // Bea battled and scored nothing, which still earns a rank.
    expect(ranking(stats).slice(0, 3)).toEqual(['1 ria 4', '2 bob 2', '3 bea 0']);
    // The untyped sources are Bob's 2 points and Ria's 4; Bea's 0 leaves none.
    expect(stats.sources.map(({ kind }) => kind)).toEqual(['unnamed', 'untyped', 'untyped']);
  });

  test('a mistyped score of a million boards costs no time', () => {
    // The score is cut to HIGHEST_BOARD_NO before the boards are counted.
    expect(eventStats(teamEventWhere({ teams, swiss: ['red 1000000-0 blue'] })).missingBoards).toBe(99);
  });

  test('the rookie is the regular member of the champion with the fewest points', () => {
    const event = teamEventWhere({
      teams: { red: 'ron rio ria rex', blue: 'ben bob bea' },
      swiss: ['red 3-0 blue', 'red 3-0 blue', 'red 3-0 blue', 'red 3-0 blue'],
      boards: {
        'swiss-1-m1': ['ron xs: ben', 'rio bs: bob', 'ria s: bea'],
        'swiss-2-m1': ['ron xs: ben', 'rio bs: bob', 'ria s: bea'],
        // Rex scored less than Ria, but battled in one match of four: a board given to him is none he played.
        'swiss-3-m1': ['ron xs: ben', 'rio bs: bob', 'rex s: bea'],
        'swiss-4-m1': ['ron xs: ben', 'rio bs: bob', 'rex > bea'],
      },
    });
    // Ria has one spin in each of two matches, so 2 points from two of four matches. Rex has 1
    // point but battled in just one. The basis is 4 of 4 because in each match some named member
    // of red battled.
    expect(award(eventStats(event, { championId: 'red' }), 'rookie')).toEqual({
      key: 'rookie',
      winners: ['tm:red:ria'],
      value: 2,
      line: 'all',
      provisional: false,
      reasons: [],
      sources: [],
      basis: { counted: 4, total: 4 },
    });
    // Without a champion there is no team to look for a rookie in.
    expect(award(eventStats(event), 'rookie')).toBeUndefined();
  });

  test('annulled results count for nobody; who left wins nothing', () => {
    const event = teamEventWhere({
      teams: { ...teams, gold: 'gil' },
      records: {
        blue: { withdrawal: { reason: '', annul: false } },
        gold: { withdrawal: { reason: '', annul: true } },
      },
      swiss: ['red 1-2 blue, red 0-3 gold'],
      boards: { 'swiss-1-m1': ['ron 2-4 ben'], 'swiss-1-m2': ['ron 0-4 gil'] },
    });
    // Gold's match is dropped entirely, so Ron keeps the 2 points from the first. Ben scored 4 but
    // his team has left, so he is not ranked ahead of Ron. Ria played no board and has no rank.
    expect(ranking(eventStats(event)).slice(0, 2)).toEqual(['1 ron 2', '- ria 0']);
  });

  test('a profile gets each award once, under the plain handle', () => {
    const members = [{ mid: 'ron', name: 'Ron', handle: ' @Ron_1' }];
    const event = teamEventWhere({
      teams: { red: 'ron', blue: 'ben' },
      records: { red: { members } },
      swiss: ['red 3-0 blue'],
    });
    // The note gives finishes but no points, so the value of 3 comes from the one xtreme.
    event.teamNotes = { 'swiss-1-m1': { boards: { 1: { a: 'ron', b: 'ben', finA: finishesOf('x') } } } };
    const rows = awardsByHandle(eventStats(event));
    // The space, the @ and the capital letter are gone, and the two awards make two rows for the
    // same handle.
    expect(rows.map(({ handle, award: key, value }) => `${handle} ${key} ${value}`)).toEqual([
      'ron_1 league_mvp 3',
      'ron_1 xtreme_champion 3',
    ]);
  });
});
