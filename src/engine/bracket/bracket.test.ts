/*
 * Plays whole events through the engine and checks what comes out: matches, defeats, places, the
 * champion and the rounds due next. Random fields are played to their end by helpers that feed the
 * results of each round back into the event. Small written-out brackets pin down single
 * situations, such as a live match or results that two laptops entered differently. In their
 * scores a dash marks a finished match and a colon a live one.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { playRound, playSwiss, randomField } from '../../../tests/kit/playRounds';
import type { EventConfig, EventState } from '../model/event';
import { activeEntryIds } from '../pairing/drawGroups';
import { pairAdjacent } from '../pairing/swissRoundPairings';
import { matchLoser, matchWinner } from '../standings/matchResult';
import { bracketSeedOrder, firstRoundPairings } from './bracketSeedOrder';
import { buildBracketModel } from './buildBracketModel';
import { championAndRunnerUp } from './championAndRunnerUp';
import { eliminationOrder, finalPlaces, placeMap } from './finalPlaces';
import { fixedPlacings } from './fixedPlacings';
import { knockoutEntrants, projectedCut } from './knockoutEntrants';
import { knockoutRounds } from './knockoutRounds';
import { nextDoubleElimRounds } from './nextDoubleElimRounds';
import { nextPlacementRounds, placementRoundNumber } from './nextPlacementRounds';
import { previewBracket } from './previewBracket';
import { seedByGroups } from './seedByGroups';

/** Plays a single elimination as the desk does: next round, match for third, play-offs. */
function playSingle(start: EventState): EventState {
  let event = playRound(start, { stage: 'knockout' }, firstRoundPairings(projectedOrAll(start)));
  for (let roundNumber = 2; ; roundNumber++) {
    const { matches } = knockoutRounds(event, 'winners').at(-1)!;
    // The play-offs are read before the next main round is played, so both follow from the same
    // state. After the final they alone can keep the loop going.
    const playOffs = nextPlacementRounds(event);
    if (matches.length === 1 && playOffs.length === 0) return event;
    if (matches.length > 1) {
      const knockout = { stage: 'knockout', roundNumber } as const;
      // Neighbouring matches feed one match of the next round: the winners of matches 0 and 1
      // meet, and so do those of 2 and 3. Losers are paired the same way.
      const going = (side: typeof matchWinner) => pairAdjacent(matches.map((match) => side(event, match)));
      const next = (pairs: [string | null, string | null][]) =>
        pairs.map(([playerAId, playerBId]) => ({ playerAId: playerAId!, playerBId }));
      // A pair with an open side is no match. Three entries have a bye among their two semifinals,
      // which leaves one loser without an opponent, so nothing is played for third place.
      const losers = next(going(matchLoser)).filter((pair) => pair.playerAId && pair.playerBId);
      event = playRound(event, knockout, next(going(matchWinner)));
      if (matches.length === 2 && losers.length > 0)
        event = playRound(event, { ...knockout, bracket: 'bronze' }, losers);
    }
    for (const { placementBase, matchCount, pairings } of playOffs) {
      const place = { placementBase, roundNumber: placementRoundNumber(placementBase, matchCount) };
      event = playRound(event, { stage: 'knockout', bracket: 'placement', ...place }, pairings);
    }
  }
}

/**
 * Plays the rounds that are due now, then asks again, because their results decide what follows.
 * An empty answer ends the event.
 */
function playDouble(start: EventState): EventState {
  const pairings = firstRoundPairings(projectedOrAll(start));
  let event = playRound(start, { stage: 'knockout', bracket: 'winners' }, pairings);
  for (;;) {
    const rounds = nextDoubleElimRounds(event);
    if (rounds.length === 0) return event;
    for (const { pairings, ...round } of rounds) event = playRound(event, { stage: 'knockout', ...round }, pairings);
  }
}

/**
 * A straight bracket without any rounds is drawn from all active entries; in other cases the
 * projected cut gives the seeds.
 */
function projectedOrAll(event: EventState): readonly string[] {
  const cut = projectedCut(event);
  return event.config.bracketOnly && event.rounds.length === 0 ? activeEntryIds(event) : cut;
}

/**
 * Takes in the whole knockout, with bronze and play-offs, but leaves out byes, which nobody loses.
 */
const playedMatches = (event: EventState) =>
  event.rounds
    .filter((round) => round.stage === 'knockout')
    .flatMap((round) => round.matches.filter((match) => !match.isBye));
const placesOf = (event: EventState) => finalPlaces(event).map(({ place }) => place);
const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1);
const straight: Partial<EventConfig> = { bracketOnly: true, topCut: 0 };

describe('whole knockouts', () => {
  test('a single elimination of 2 to 128 plays n − 1 matches and gives every place once', () => {
    // Sizes go up one by one to 20, then in steps of twelve: 32, 44 and so on to 128. That covers
    // full brackets as well as fields with byes.
    for (let size = 2; size <= 128; size += size < 20 ? 1 : 12) {
      const event = playSingle(randomField(`single${size}`, size, straight));
      // Only the winners bracket is counted. Each of its matches puts one entry out of the title
      // race, so 13 entries need 12; bronze and play-offs come on top.
      const winners = knockoutRounds(event, 'winners').flatMap((round) =>
        round.matches.filter((match) => !match.isBye),
      );
      expect(winners, `${size} entries`).toHaveLength(size - 1);
      expect(placesOf(event), `${size} entries`).toEqual(upTo(size));
      const { championId, runnerUpId } = championAndRunnerUp(event);
      expect([placeMap(event).get(championId!), placeMap(event).get(runnerUpId!)]).toEqual([1, 2]);
    }
  });

  test('a double elimination sends home after two defeats, down to a field of two', () => {
    for (const size of [2, 4, 8, 16, 32, 64]) {
      for (let seed = 0; seed < 6; seed++) {
        const event = playDouble(randomField(`double${size}-${seed}`, size, { ...straight, elimination: 'double' }));
        const { championId, runnerUpId } = championAndRunnerUp(event);
        const defeats = new Map<string, number>();
        for (const match of playedMatches(event)) {
          const loserId = matchLoser(event, match)!;
          defeats.set(loserId, (defeats.get(loserId) ?? 0) + 1);
        }
        expect(championId).not.toBeNull();
        // The champion may have lost once, on the way or in the first grand final, but not twice.
        expect(defeats.get(championId!) ?? 0).toBeLessThan(2);
        // All others go out with their second defeat: of 8 entries, seven have two. A field of two
        // is left out of this count, and its last winners round is labelled as a plain final
        // below.
        if (size > 2) expect([...defeats.values()].filter((count) => count === 2)).toHaveLength(size - 1);
        expect(placesOf(event)).toEqual(upTo(size));
        expect(buildBracketModel(event)!.winners.at(-1)!.label).toBe(size > 2 ? 'Winners Final' : 'Final');
        expect(
          finalPlaces(event)
            .slice(0, 2)
            .map(({ playerId }) => playerId),
        ).toEqual([championId, runnerUpId]);
      }
    }
  });

  test('a top cut with play-offs decides all its places; the rest keep their standings', () => {
    const swiss = playSwiss(randomField('cut', 21, { topCut: 16, placements: 16 }), 5);
    const event = playSingle(swiss);
    expect(fixedPlacings(event).size).toBe(16);
    // All 16 play in each of four rounds, eight matches at a time. That makes 15 matches in the
    // winners bracket, 1 for third place and 16 for places 5 to 16, so 32 in all.
    expect(playedMatches(event)).toHaveLength(4 * 8);
    expect(placesOf(event)).toEqual(upTo(21));
    expect(knockoutEntrants(event)).toEqual(new Set(projectedCut(swiss)));
  });
});

test('a double elimination goes on after somebody dropped', () => {
  const swiss = playSwiss(randomField('drop', 12, { topCut: 8, elimination: 'double' }), 4);
  const seeds = projectedCut(swiss);
  const started = playRound(swiss, { stage: 'knockout', bracket: 'winners' }, firstRoundPairings(seeds));
  // The fourth seed drops once round 1 of the bracket has been played. The cut must still name the
  // same eight in the same order, or the bracket would no longer fit its seeds.
  const players = started.players.map((player) => (player.id === seeds[3] ? { ...player, droppedRound: 4 } : player));
  const event = { ...started, players };
  expect(projectedCut(event)).toEqual(seeds);
  expect(nextDoubleElimRounds(event)).toHaveLength(2);
});

describe('a live lead wins nothing yet', () => {
  const double: Partial<EventConfig> = { ...straight, elimination: 'double' };
  // Here a is unbeaten, while b lost to a and came back through the losers bracket. Both d and c
  // have two defeats, which settles places 3 and 4 before the grand final is played.
  const semifinals = ['winners 1: a 4-0 d, b 4-0 c', 'winners 2: a 4-0 b', 'losers 1: d 4-0 c', 'losers 2: b 4-0 d'];

  test('no next round', () => {
    // The match at 3:0 is still live, so neither its winner nor its loser may be sent on, although
    // the other match is finished.
    const event = eventWhere({ players: 'a b c d', config: double, knockout: ['winners 1: a 3:0 d, b 4-0 c'] });
    expect(nextDoubleElimRounds(event)).toEqual([]);
  });

  // The grand finalist b has one defeat already, so a win for a decides at once. A first win for b
  // only makes it one defeat each, and grand final 2 has to decide.
  test.each([
    { final: ['grand_final 1: a 1:0 b'], champion: null, second: null, because: 'the grand final is live' },
    { final: ['grand_final 1: a 4-0 b'], champion: 'a', second: 'b', because: 'the unbeaten one won' },
    { final: ['grand_final 1: a 0-4 b'], champion: null, second: null, because: 'both lost once: the reset is due' },
    { final: ['grand_final 1: a 0-4 b', 'grand_final 2: a 4-3 b'], champion: 'a', second: 'b', because: 'reset won' },
  ])('$because', ({ final, champion, second }) => {
    const event = eventWhere({ players: 'a b c d', config: double, knockout: [...semifinals, ...final] });
    expect(championAndRunnerUp(event)).toEqual({ championId: champion, runnerUpId: second });
    // A null champion or runner-up drops out of the expected list, so an undecided final leaves
    // only d and c with a fixed place.
    expect([...fixedPlacings(event)].sort(([, a], [, b]) => a - b)).toEqual(
      [champion && [champion, 1], second && [second, 2], ['d', 3], ['c', 4]].filter(Boolean),
    );
  });
});

test('a grand final that another laptop had paired from other matches ends the event, too', () => {
  // The winners bracket sends a to the grand final, yet the one that was played names e. The match
  // counts as entered: e won from the first side, so no reset holds the result back.
  const event = eventWhere({
    players: 'a b c d e',
    config: { ...straight, elimination: 'double' },
    knockout: [
      'winners 1: a 4-0 d, b 4-0 c',
      'losers 1: d 4-0 c',
      'winners 2: a 4-0 b',
      'losers 2: b 4-0 d',
      'grand_final 1: e 4-0 b',
    ],
  });
  expect(championAndRunnerUp(event)).toEqual({ championId: 'e', runnerUpId: 'b' });
});

test('the reset stays due while another laptop has corrected who came from the losers bracket', () => {
  const event = eventWhere({
    players: 'a b c d',
    config: { ...straight, elimination: 'double' },
    knockout: [
      'winners 1: a 4-0 d, b 4-0 c',
      'losers 1: d 4-0 c',
      'winners 2: a 4-0 b',
      'losers 2: b 0-4 d',
      'grand_final 1: a 0-4 b',
    ],
  });
  expect(championAndRunnerUp(event).championId).toBeNull();
  // The corrected losers final now names d, but the first grand final was played by a and b. The
  // reset repeats that pairing instead of bringing in d.
  expect(nextDoubleElimRounds(event)).toEqual([
    { bracket: 'grand_final', roundNumber: 2, pairings: [{ playerAId: 'a', playerBId: 'b' }] },
  ]);
});

test('whoever fell in one bracket and won in the other, on two laptops, goes on with a bye', () => {
  // In this mix d lost winners 2 and also won losers 1, so both places in losers 2 would go to d.
  // Nobody can meet themselves, hence the open side.
  const event = eventWhere({
    players: 'a b c d',
    config: { ...straight, elimination: 'double' },
    knockout: ['winners 1: a 4-0 d, b 4-0 c', 'losers 1: d 4-0 c', 'winners 2: a 4-0 d'],
  });
  expect(nextDoubleElimRounds(event)).toEqual([
    { bracket: 'losers', roundNumber: 2, pairings: [{ playerAId: 'd', playerBId: null }] },
  ]);
});

test('the losers bracket meets those who fall down in reverse order', () => {
  const event = eventWhere({
    players: 'a b c d e f g h',
    config: { ...straight, elimination: 'double' },
    knockout: [
      'winners 1: a 4-0 h, d 4-0 e, b 4-0 g, c 4-0 f',
      'winners 2: a 4-0 d, b 4-0 c',
      'losers 1: h 4-0 e, g 4-0 f',
    ],
  });
  const next = nextDoubleElimRounds(event);
  expect(next.map((round) => `${round.bracket} ${round.roundNumber}`)).toEqual(['winners 3', 'losers 2']);
  // Winners 2 sends down d, then c, and they are met from the end: h gets c and g gets d. In
  // straight order the first match would go to d, and had e beaten h there, d against e from round
  // 1 would be repeated.
  expect(next[1]!.pairings).toEqual([
    { playerAId: 'h', playerBId: 'c' },
    { playerAId: 'g', playerBId: 'd' },
  ]);
});

describe('seeds', () => {
  test('byes fall to the best', () => {
    expect(bracketSeedOrder(8)).toEqual([1, 8, 4, 5, 2, 7, 3, 6]);
    // Six entries fill a bracket of 8, so seeds 7 and 8 are missing. Their opponents are seeds 2
    // and 1, which is why b and a stand alone.
    const round = firstRoundPairings(['a', 'b', 'c', 'd', 'e', 'f']).map(
      (pair) => pair.playerAId + (pair.playerBId ?? ''),
    );
    expect(round).toEqual(['a', 'de', 'b', 'cf']);
    // A single seed makes one line, and one line gives no pair, not even a bye.
    expect(firstRoundPairings(['a'])).toEqual([]);
  });

  test('two members of a group start in different halves', () => {
    const groups = [
      ['a1', 'a2'],
      ['b1', 'b2'],
    ];
    // Kept in the given order, a2 would be seed 3 and meet a1, seed 2, in round 1. With b2 and a2
    // exchanged, both groups are split between the halves.
    expect(seedByGroups(groups, 2, ['b1', 'a1', 'a2', 'b2'])).toEqual(['b1', 'a1', 'b2', 'a2']);
    const eight = ['a', 'b', 'c', 'd'].map((name) => [`${name}1`, `${name}2`]);
    const order = [...eight.map(([first]) => first!), ...eight.map(([, second]) => second!)];
    const seeds = seedByGroups(eight, 2, order);
    const lines = bracketSeedOrder(8).map((seed) => seeds[seed - 1]!);
    // The first four lines are the top half. Four different letters there mean that no group has
    // both its members in it, so the second member of each is in the other half.
    const topHalf = lines.slice(0, 4).map((id) => id[0]);
    expect(new Set(topHalf).size).toBe(4);
  });
});

describe('the preview of a straight bracket', () => {
  const preview = (players: string, config: Partial<EventConfig> = {}, entries = {}) =>
    previewBracket(eventWhere({ players, config, entries }));

  test('keeps one person’s entries apart in round 1', () => {
    const ana = { accountHandle: 'ana' };
    // As seeds 1 and 4, a and d would meet, so d trades places with c. With only two entries there
    // is nobody to trade with, and the clash is reported instead.
    expect(preview('a b c d', {}, { a: ana, d: ana })).toMatchObject({ seeds: ['a', 'b', 'd', 'c'], clashes: [] });
    expect(preview('a d', {}, { a: ana, d: ana }).clashes).toEqual([['a', 'd']]);
  });

  // The message names the nearest allowed sizes: 3 is closest to 4, while 6 lies equally far from
  // 4 and 8, so both are offered.
  test.each([
    ['a', 'single', 'Add at least 2 players to start a bracket.'],
    ['a b c d e', 'single', null],
    ['a b c d', 'double', null],
    [
      'a b c',
      'double',
      'Double elimination needs exactly 4, 8, 16, 32 or 64 players — this roster has 3 (nearest: 4). Add or remove players, or switch to single elimination.',
    ],
    [
      'a b c d e f',
      'double',
      'Double elimination needs exactly 4, 8, 16, 32 or 64 players — this roster has 6 (nearest: 4 or 8). Add or remove players, or switch to single elimination.',
    ],
  ] as const)('%s in %s elimination: %s', (players, elimination, problem) => {
    expect(preview(players, { elimination }).problem).toBe(problem);
  });
});

test('who went out later stands higher, in one round the better seed', () => {
  // The matches stand in line order, so a is seed 1 and h seed 8. Of the semifinal losers, c as
  // seed 3 goes ahead of d as seed 4, although d's match is listed first. The round 1 losers
  // follow as seeds 1, 5, 6 and 7.
  const event = eventWhere({
    players: 'a b c d e f g h',
    config: straight,
    knockout: ['winners 1: a 0-4 h, d 4-0 e, b 4-0 g, c 4-0 f', 'winners 2: h 4-0 d, b 4-0 c', 'winners 3: h 0-4 b'],
  });
  expect(eliminationOrder(event)).toEqual(['b', 'h', 'c', 'd', 'a', 'e', 'f', 'g']);
  expect(finalPlaces(event).map(({ playerId }) => playerId)).toEqual(['b', 'h', 'c', 'd', 'a', 'e', 'f', 'g']);
});
