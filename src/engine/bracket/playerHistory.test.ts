/*
 * Checks what an event tells about its entries: titles, auras, places, points, history, career
 * summary and the drawn bracket. `eventWhere` builds the events from short lines of text, and most
 * tests compare small, readable extracts of the results. The shared `cup` has a full Swiss stage
 * and knockout; tests that need an unfinished or odd event build their own.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { featuredRound } from '../feed/featuredRound';
import type { EventState } from '../model/event';
import { buildBracketModel } from './buildBracketModel';
import { championshipPointsByEntry } from './championshipPointsByEntry';
import { finalPlaces } from './finalPlaces';
import { openPlaces } from './openPlaces';
import { placesSoFar } from './placesSoFar';
import { currentStreak, playerAura, streakLevel } from './playerAura';
import { playerEventSummary } from './playerEventSummary';
import { knockoutRecord, lastKnockoutResult, playerFinishCounts, playerHistory } from './playerHistory';
import { birdKingId, kingSlayerId, swissKingId } from './swissKingId';

// ana leads the Swiss and wins the cut; eva never came and left the roster.
const cup = eventWhere({
  players: 'ana ben cem dia eva fay',
  config: { swissRounds: 2, topCut: 4 },
  entries: { eva: { droppedRound: 0 }, ana: { accountHandle: 'x' }, fay: { accountHandle: 'x' } },
  swiss: ['ana 4-0 ben, cem 4-0 dia, fay bye', 'ana 4-1 cem, ben 4-2 fay, dia bye'],
  knockout: ['winners 1: ana 4-0 dia, ben 4-3 cem', 'winners 2: ana 4-2 ben', 'bronze 2: dia 4-0 cem'],
});

test('titles go to the first and the last of the Swiss and to who beat the king', () => {
  // The null is the slayer: ana won both knockout matches, so nobody beat the king. The last title
  // goes to dia, although fay, who missed the cut, finishes lower.
  expect([swissKingId(cup), kingSlayerId(cup), birdKingId(cup)]).toEqual(['ana', null, 'dia']);
  const slain = eventWhere({
    players: 'ana ben',
    config: { swissRounds: 1, topCut: 2 },
    swiss: ['ana 4-0 ben'],
    knockout: ['winners 1: ana 1-4 ben'],
  });
  expect(kingSlayerId(slain)).toBe('ben');
  // Both levels are the minimum of their title. The streak of ana fell to 0 and that of ben is 1,
  // so `streakLevel` gives 0 for both and the titles lift them to 4 and 3. The slayer's colour
  // also wins over the custom teal.
  expect(playerAura(slain, 'ana')).toEqual({ level: 4, color: 'king', title: 'Swiss King' });
  expect(playerAura(slain, 'ben', 'teal')).toEqual({
    level: 3,
    color: 'slayer',
    title: 'King Slayer',
  });
  // A setting that was raised too late changes nothing once the knockout is drawn.
  const later = { ...slain, config: { ...slain.config, swissRounds: 2 } };
  expect(swissKingId(later)).toBe('ana');
  // Without the knockout round, one Swiss round of the two configured is there, so nobody is king
  // yet.
  expect(swissKingId({ ...later, rounds: later.rounds.slice(0, 1) })).toBeNull();
  // The level is the streak less one, held between 0 and 5: a streak of 1 gives 0, 6 gives 5, and
  // 9 would give 8 but stops at 5.
  expect([0, 1, 2, 5, 6, 9].map(streakLevel)).toEqual([0, 0, 1, 4, 5, 5]);
});

// In the first case four matches without a bye open 1 and 2 for the final, 3 and 4 for the
// semifinal losers and 5 to 8 for the losers of round 1. Every later case takes places away,
// because a match settled them or because there is no match for them.
test.each([
  {
    knockout: ['winners 1: a 4-1 h, d v e, c v f, b v g'],
    open: '1 2 3 4 5 6 7 8',
    because: 'every place has its match',
  },
  {
    knockout: ['winners 1: a 4-1 d, b 4-1 c', 'winners 2: a 4-1 b', 'bronze 2: d v c'],
    open: '3 4',
    because: 'crowned before the match for third',
  },
  {
    knockout: ['winners 1: a 4-1 d, b 4-1 c', 'winners 2: a 4-1 b', 'bronze 2: d 4-1 c'],
    open: '',
    because: 'all is played',
  },
  {
    knockout: ['winners 1: a bye, b 4-1 c', 'winners 2: a v b'],
    open: '1 2',
    because: 'one loser has nobody to play for third',
  },
  { knockout: [], open: '', because: 'the standings decide' },
])('places still to be decided: "$open", as $because', ({ knockout, open }) => {
  // The cut and the placements stay at 8 in every case, so the differences come from the knockout
  // rounds alone.
  const event = eventWhere({
    players: 'a b c d e f g h',
    config: { topCut: 8, placements: 8 },
    swiss: ['a 4-1 b'],
    knockout,
  });
  // A set keeps the order of insertion, so the string checks that order as well as the places.
  expect([...openPlaces(event)].join(' ')).toBe(open);
});

test('who still plays for third stands on no other place, and nobody else on that one', () => {
  // Round 2 has two matches without a bye, so places 1 to 4 are open: fay and dia have yet to play
  // the final, ben and eva the match for third. The byes of round 1 leave two losers there, too
  // few to open places 5 to 8.
  const event = eventWhere({
    players: 'ana ben cem dia eva fay',
    config: { topCut: 6, placements: 3 },
    swiss: ['ana 4-0 ben, cem 4-1 dia, eva 4-2 fay'],
    knockout: ['winners 1: ana 1-4 fay, cem 1-4 dia, ben bye, eva bye', 'winners 2: fay 4-1 ben, dia 4-1 eva'],
  });
  const settled = () => placesSoFar(event).filter(({ place }) => !openPlaces(event).has(place));
  // Here ana and cem went out in round 1 and play for nothing more. They take the first places
  // behind the four open ones, although ana won in the Swiss.
  expect(settled()).toEqual([
    { playerId: 'ana', place: 5 },
    { playerId: 'cem', place: 6 },
  ]);
});

test('places pay points; two entries of one account came once; a no-show gets nothing', () => {
  // There is no place for eva, who was dropped without a match. The fifth, fay, has a place here
  // but no row of points below, because fay shares an account handle with ana.
  expect(finalPlaces(cup).map(({ playerId }) => playerId)).toEqual(['ana', 'ben', 'dia', 'cem', 'fay']);
  expect(championshipPointsByEntry(cup)).toEqual([
    { playerId: 'ana', points: 4 + 1 + 1 + 3 },
    { playerId: 'ben', points: 2 + 1 + 1 },
    { playerId: 'cem', points: 1 + 1 },
    { playerId: 'dia', points: 1 + 1 + 1 },
  ]);
});

test('a history tells the rounds in the order they were paired', () => {
  const rows = playerHistory(cup, 'dia').map((row) => [row.roundLabel, row.result, row.pointsFor, row.pointsAgainst]);
  // The bye stands in its round with no points on either side, and the match for third follows the
  // semifinal.
  expect(rows).toEqual([
    ['Swiss R1', 'loss', 0, 4],
    ['Swiss R2', 'bye', 0, 0],
    ['Semifinals', 'loss', 0, 4],
    ['3rd place', 'win', 4, 0],
  ]);
  // Two matches count here, the lost semifinal and the won match for third. The Swiss loss to cem
  // stays out.
  expect(knockoutRecord(cup, 'dia')).toEqual({ wins: 1, losses: 1 });
  expect(lastKnockoutResult(cup, 'ben')).toEqual({ scoreFor: 2, scoreAgainst: 4, opponentId: 'ana' });
  // A colon writes a score that isn't final yet. In the second match ana is on side B, so
  // `pointsFor` has to be 3 and not 1.
  const open = eventWhere({ players: 'ana ben', swiss: ['ana wo ben', 'ben 1:3 ana'] });
  expect(playerHistory(open, 'ana')).toMatchObject([
    { result: 'win', pointsFor: 0, wo: true },
    { result: 'pending', pointsFor: 3 },
  ]);
});

test('a summary for the career', () => {
  expect(playerEventSummary(cup, 'eva')).toBeNull();
  // The two wins are the Swiss bye and the match for third; the two losses are to cem in the Swiss
  // and to ana in the semifinal.
  expect(playerEventSummary(cup, 'dia')).toEqual({
    tournamentId: 'event',
    tournamentName: 'Friday Cup',
    wins: 2,
    losses: 2,
    placement: 3,
    isChampion: false,
    isRunnerUp: false,
    madeTopCut: true,
    swissKing: false,
    reachedLosersBracket: false,
  });
  // Without a knockout the first of the standings is the champion, and nobody can have made a cut.
  const swissOnly = eventWhere({ players: 'ana ben', config: { topCut: 0 }, swiss: ['ana 4-0 ben'] });
  expect(playerEventSummary(swissOnly, 'ana')).toMatchObject({ isChampion: true, placement: 1, madeTopCut: false });
});

test('finishes come from the counts; games stand in unless the score was corrected', () => {
  const event = eventWhere({ players: 'ana ben', swiss: ['ana 3-0 ben', 'ana 3-0 ben', 'ana 4-0 ben'] });
  // One game worth 3 points goes into all three matches. It explains a score of 3-0 but not one of
  // 4-0.
  const games = [{ gameNo: 1, winnerId: 'ana', loserId: 'ben', finishType: 'xtreme' as const, points: 3 }];
  for (const round of event.rounds) round.matches[0]!.games = games;
  event.rounds[0]!.matches[0]!.finishesA = { spin: 1, over: 1, burst: 0, xtreme: 0, penalty: 2 };
  // Round 1 counts its own finishes instead of the game, round 2 counts the game, and round 3
  // counts nothing because 4-0 doesn't fit it. That leaves one xtreme; the penalties are not among
  // the finishes.
  expect(playerFinishCounts(event, 'ana')).toEqual({ spin: 1, over: 1, burst: 0, xtreme: 1 });
});

describe('the bracket on the wall', () => {
  // Flattens the bracket into one line per round, such as "Final: a-b". A part that is undefined,
  // or a model that is null, adds no lines.
  const columns = (event: typeof cup) => {
    const model = buildBracketModel(event);
    return [model?.winners, model?.losers, model?.grandFinal, model?.bronze, model?.placements].flatMap((rounds = []) =>
      rounds.map(({ label, matches }) => `${label}: ${matches.map(({ aId, bId }) => `${aId}-${bId}`).join(' ')}`),
    );
  };

  test('shows who is known to reach the rounds to come', () => {
    const event = eventWhere({
      players: 'a b c d e f g h',
      config: { placements: 8 },
      knockout: ['winners 1: a 4-0 h, d 4-0 e, b 4-0 g, c 2:0 f'],
    });
    // The match between c and f is still open at 2:0, so the opponent of b stays null.
    expect(columns(event)).toEqual([
      'Quarterfinals: a-h d-e b-g c-f',
      'Semifinals: a-d b-null',
      'Final: null-null',
      'Third Place: null-null',
    ]);
    expect(buildBracketModel(event)?.winners[1]?.matches[0]).toMatchObject({ id: 'proj:w:2:0', real: false });
    expect(buildBracketModel(eventWhere({ players: 'a b' }))).toBeNull();
  });

  test('draws play-offs down to their last match', () => {
    const event = eventWhere({
      players: 'a b c d e f g h',
      knockout: ['winners 1: a 4-0 h, d 4-0 e, b 4-0 g, c 4-0 f', 'placement 4: h 4-0 e, g 1:0 f'],
    });
    // The finished match sends h on to the game for 5th and e to the one for 7th. Their opponents
    // stay null until g and f are done.
    expect(columns(event).slice(-3)).toEqual(['Places 5–8: h-e g-f', '5th Place: h-null', '7th Place: e-null']);
  });

  test('names the rounds of a double elimination', () => {
    const event = eventWhere({
      players: 'a b c d',
      config: { elimination: 'double' },
      knockout: [
        'winners 1: a 4-0 d, b 4-0 c',
        'winners 2: a 4-0 b',
        'losers 1: d 4-0 c',
        'losers 2: b 4-0 d',
        'grand_final 1: a 0-4 b',
        'grand_final 2: a v b',
      ],
    });
    // Just the labels are compared. The second grand final is called a reset, and third place has
    // a column though no bronze round was given.
    expect(columns(event).map((column) => column.split(':')[0])).toEqual([
      'Semifinals',
      'Winners Final',
      'Losers R1',
      'Losers Final',
      'Grand Final',
      'Bracket Reset',
      'Third Place',
    ]);
  });
});

test.each([
  {
    kind: 'single elimination',
    knockout: [
      'winners 1: a 4-0 h, d 4-0 e, b 4-0 g, c 4-0 f',
      'placement 4: h 4-0 e, g 4-0 f',
      'placement 4: h 4-0 g',
      'winners 2: a 4-0 d, b 4-0 c',
      'winners 3: a 4-0 b',
    ],
    featured: 'winners 3',
  },
  {
    kind: 'double elimination',
    knockout: [
      'winners 1: a 4-0 d, b 4-0 c',
      'losers 1: d 4-0 c',
      'winners 2: a 4-0 b',
      'losers 2: b 4-0 d',
      'grand_final 1: a 0-4 b',
      'grand_final 2: a 4-0 b',
    ],
    featured: 'grand_final 2',
  },
])('rounds of a $kind that came back and stand last change no history, streak, title or headline', (day) => {
  // Collects all that must not depend on where a round stands in the array. A round without a
  // bracket counts as one of the winners bracket.
  const toldOf = (told: EventState) => {
    const { bracket = 'winners', roundNumber } = featuredRound(told, { broadcast: null, championId: null }).featured!;
    const ids = told.players.map(({ id }) => id);
    return [
      `${bracket} ${roundNumber}`,
      kingSlayerId(told),
      ids.map((id) => [playerHistory(told, id), currentStreak(told, id)]),
    ];
  };
  // Each entry takes a turn as king, so the slayer is looked up for every path through the
  // bracket, and also for kings who lose to nobody or never enter it.
  for (const king of 'abcdefgh') {
    const swiss = [`${king} 4-0 x`, `${king} 4-0 y`];
    const event = eventWhere({ players: 'a b c d e f g h x y', swiss, knockout: day.knockout });
    expect([swissKingId(event), toldOf(event)[0]]).toEqual([king, day.featured]);
    // In the single elimination h and g play in two rounds that are both "placement 4". Reversing
    // the array swaps those two, so their order can't be read from the array.
    expect(toldOf({ ...event, rounds: event.rounds.toReversed() })).toEqual(toldOf(event));
  }
});
