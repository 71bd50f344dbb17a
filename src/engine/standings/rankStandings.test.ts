/*
 * Checks the way from a single match result through the standings table and its tiebreakers to the
 * ranking and the cut. Small events with scores worked out by hand pin down the exact values and
 * orders. The last test plays random events instead, and holds the explanation of each tie against
 * the order that the ranking gave.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { playSwiss, randomField } from '../../../tests/kit/playRounds';
import { GHOST_ID, type TiebreakKey } from '../model/event';
import { explainTiebreak } from './explainTiebreak';
import { matchResult } from './matchResult';
import { cutStandings, rankStandings } from './rankStandings';
import { DEFAULT_SCORING } from './scoring';
import { standingsTable } from './standingsTable';
import { tiebreakValue } from './tiebreakValue';

const order = (event: ReturnType<typeof eventWhere>) =>
  rankStandings(event)
    .map((row) => row.playerId)
    .join(' ');

describe('a match result', () => {
  const [match] = eventWhere({ players: 'ana ben', swiss: ['ana 3-1 ben'] }).rounds[0]!.matches;
  const bye = { ...match!, isBye: true, playerBId: null, winnerId: 'ana' };
  const games = [{ gameNo: 1, winnerId: 'ben', loserId: 'ana', finishType: 'xtreme' as const, points: 3 }];

  // A bye gives `firstTo` points against two fewer, so 4 reads 4–2, and 1 reads 1–0 because the
  // lower side stops at 0. In the last row one side has no points, so both sides are counted from
  // the games: ben's one game makes it 0–3, and he leads as no winner is stored.
  test.each([
    { because: 'a bye counts as 4–2', of: bye, scoring: {}, reads: [4, 2, 'ana'] },
    { because: 'nobody loses below zero', of: bye, scoring: { firstTo: 1 }, reads: [1, 0, 'ana'] },
    { because: 'byes may count nothing', of: bye, scoring: { byeAsGhost: false }, reads: [0, 0, 'ana'] },
    {
      because: 'half a score is none: the games tell',
      of: { ...match!, pointsB: undefined, games, winnerId: null },
      scoring: {},
      reads: [0, 3, 'ben'],
    },
  ])('$because', ({ of, scoring, reads }) => {
    const result = matchResult(of, { ...DEFAULT_SCORING, ...scoring });
    expect([result.aGamePoints, result.bGamePoints, result.winnerId]).toEqual(reads);
  });
});

test('a walkover is played, won and lost; a draw halves; a bye adds no game points', () => {
  const table = standingsTable(
    eventWhere({ players: 'ana ben cem dia eva', swiss: ['ana wo ben, cem 2-2 dia, eva bye', 'ana 1:0 ben'] }),
  );
  // The second meeting stands at 1:0 and is still live, so ana and ben have played 1 and not 2.
  expect(table.get('ben')).toMatchObject({ played: 1, losses: 1, walkovers: 1, lostToIds: ['ana'], score: 0 });
  expect(table.get('ana')).toMatchObject({ played: 1, wins: 1, walkovers: 1, score: 1 });
  expect(table.get('cem')).toMatchObject({ draws: 1, score: 0.5, drawnIds: ['dia'] });
  expect(table.get('eva')).toMatchObject({ played: 1, byes: 1, wins: 1, gamePointsFor: 0, opponentIds: [] });
});

describe('tiebreakers', () => {
  // ana met ben (2 points), cem (1) and dia (0), beat the first two and drew the third.
  const table = standingsTable(
    eventWhere({
      players: 'ana ben cem dia eva fay',
      swiss: [
        'ana 4-0 ben, cem 4-0 eva, dia 0-4 fay',
        'ana 4-3 cem, ben 4-1 eva, dia 0-4 fay',
        'ana 2-2 dia, ben 4-1 fay',
      ],
    }),
  );
  // The opponents' scores are ben 2, cem 1 and dia 0.5. The median drops the highest and the
  // lowest, which leaves 1. Sonneborn-Berger takes beaten opponents in full and the drawn dia by
  // half, 0.25. Head-to-head sees only ben (1) and dia (0.5), since cem is not among the tied ids
  // passed below. The game difference is 4 + 1 + 0.
  test.each<[TiebreakKey, number]>([
    ['buchholz', 2 + 1 + 0.5],
    ['median_buchholz', 1],
    ['sonneborn_berger', 2 + 1 + 0.25],
    ['head_to_head', 1.5],
    ['game_diff', 5],
  ])('%s is %d', (key, value) => {
    expect(tiebreakValue(key, table, 'ana', ['ana', 'ben', 'dia'])).toBe(value);
  });
  test('two opponents leave no median', () => {
    expect(tiebreakValue('median_buchholz', table, 'cem', [])).toBe(0);
  });
});

test('head-to-head orders among the tied only; the shown value counts everybody', () => {
  // Three with two wins beat each other in a ring, so their seeds decide.
  const event = eventWhere({
    players: 'cem ben ana dia',
    swiss: ['ana 4-0 ben, cem 4-0 dia', 'ben 4-0 cem, dia 4-0 ana', 'cem 4-0 ana, ben 4-0 dia', 'ana 4-0 dia'],
    config: { tiebreakerChain: ['head_to_head'] },
  });
  // Among the three tied each has one head-to-head win, which separates nobody. The value shown is
  // 2 because their wins over dia count there too.
  expect(rankStandings(event).map((row) => [row.playerId, row.standing.wins, row.tiebreakers.head_to_head])).toEqual([
    ['cem', 2, 2],
    ['ben', 2, 2],
    ['ana', 2, 2],
    ['dia', 1, 1],
  ]);
});

test('without tiebreakers seed, name and id decide, and no rank is shared', () => {
  const event = eventWhere({
    players: 'ana ben cem dia',
    entries: { ana: { seed: null }, ben: { seed: null, displayName: 'Abe' }, dia: { seed: 1 }, cem: { seed: 1 } },
    config: { tiebreakerChain: [] },
  });
  // Cem and dia share seed 1, so the name decides. The two without a seed follow, and ben comes
  // before ana because he is shown as Abe.
  expect(order(event)).toBe('cem dia ben ana');
  expect(rankStandings(event).map((row) => row.rank)).toEqual([1, 2, 3, 4]);
});

test('every group leader stands above every runner-up; the cut leaves out who left and who has no group', () => {
  const event = eventWhere({
    players: `ana ben cem dia eva fay late ${GHOST_ID}`,
    groups: ['ana ben cem', 'dia eva fay'],
    swiss: ['ben 4-0 cem, eva 4-3 fay', 'ana 4-0 cem, dia 4-0 fay', 'ana 4-0 ben, dia 1-4 eva'],
    entries: { ben: { droppedRound: 3 } },
  });
  // Ana leads eva by game difference per match, 4 to 2. Dia and ben both won half of their
  // matches, and 0.5 beats 0. Fay's -2.5 beats cem's -4.
  expect(order(event)).toBe(`ana eva dia ben fay cem late ${GHOST_ID}`);
  expect(rankStandings(event)[2]).toMatchObject({ rank: 3, group: 1, groupRank: 2 });
  // Ben is taken out before the groups are ranked, so cem moves up to second of her group and
  // passes fay, who stays third in hers.
  expect(cutStandings(event).map((row) => row.playerId)).toEqual(['ana', 'eva', 'dia', 'cem', 'fay']);
});

test('the explanation of a tie always agrees with the table', () => {
  let explained = 0;
  for (let seed = 0; seed < 60; seed++) {
    const chain: TiebreakKey[] = seed % 2 ? ['head_to_head', 'game_diff'] : ['sonneborn_berger', 'head_to_head'];
    const event = playSwiss(randomField(`explain${seed}`, 6 + (seed % 11), { tiebreakerChain: chain }), 5);
    const ranked = rankStandings(event);
    ranked.slice(1).forEach((lower, index) => {
      const upper = ranked[index]!;
      const reason = explainTiebreak(event, upper.playerId, lower.playerId);
      if (upper.standing.score !== lower.standing.score) expect(reason).toBeNull();
      // Null is right for equal scores too, when only seed, name or id put one above the other.
      if (!reason) return;
      explained++;
      expect(reason.higher, `seed ${seed}: ${reason.key}`).toBeGreaterThan(reason.lower);
    });
  }
  // Without this count the test would also pass if no tie were ever explained.
  expect(explained).toBeGreaterThan(100);
});
