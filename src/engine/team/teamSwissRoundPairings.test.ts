/*
 * Exercises the drawing of team Swiss rounds on events built by one helper. Some tests look at a
 * single drawn round: who meets whom, whether the seed repeats the draw, how tables are numbered.
 * Another plays four rounds in a row, feeding the event after each round into the next draw, and
 * the last checks the choice of the number of rounds as plain arithmetic.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { playRound } from '../../../tests/kit/playRounds';
import type { TeamEvent } from '../model/event';
import { pairKey } from '../pairing/pairKey';
import { TEAM_FORMAT_3V3 } from './teamFormatPreset';
import { teamSwissPairingPayload, teamSwissRoundPairings, teamSwissRounds } from './teamSwissRoundPairings';

const teamSwiss = (teamCount: number): TeamEvent => {
  const players = Array.from({ length: teamCount }, (_, i) => `t${i + 1}`).join(' ');
  return { ...eventWhere({ players }), format: TEAM_FORMAT_3V3, phases: { first: 'swiss', ko: true } };
};

describe('round 1 keeps communities apart', () => {
  // Guests from outside the community limit what can be avoided. With 12 teams and 8 at home, 4
  // guests take 4 home teams and the other 4 must play each other, 2 matches. With 5 teams and 3
  // at home, 2 guests take two and the bye takes the third, so 0.
  test.each([
    { teams: 4, home: 2, inside: 0 },
    { teams: 4, home: 3, inside: 1 },
    { teams: 5, home: 3, inside: 0 },
    { teams: 12, home: 6, inside: 0 },
    { teams: 12, home: 8, inside: 2 },
  ])('$home of $teams teams from one community: $inside matches inside it', ({ teams, home, inside }) => {
    const event = teamSwiss(teams);
    const communityOf = new Map(event.players.slice(0, home).map(({ id }) => [id, 'home']));
    // Several seeds, because a single shuffle could keep the community apart by luck.
    for (const seed of ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h']) {
      const pairings = teamSwissRoundPairings(event, 1, seed, { communityOf });
      const met = pairings.filter(
        ({ playerAId, playerBId }) => communityOf.has(playerAId) && communityOf.has(playerBId!),
      );
      expect(met).toHaveLength(inside);
      // A bye adds only its one team, since the empty array flattens away; the count then shows
      // that no team was left out.
      expect(new Set(pairings.flatMap((pair) => [pair.playerAId, pair.playerBId ?? []].flat())).size).toBe(teams);
    }
  });
});

test('the draw seed decides round 1', () => {
  const event = teamSwiss(8);
  const draw = (seed: string) => teamSwissPairingPayload(event, seed, 1);
  expect(draw('x')).toEqual(draw('x'));
  expect(draw('x')).not.toEqual(draw('y'));
});

test('tables are counted over the matches that are played', () => {
  const { pairings } = teamSwissPairingPayload(teamSwiss(5), 'x', 1);
  expect(pairings.map(({ tableNo, isBye }) => [tableNo, isBye])).toEqual([
    [1, false],
    [2, false],
    [null, true],
  ]);
});

test.each([7, 16])('four rounds of %i teams without a rematch or a second bye', (teams) => {
  let event = teamSwiss(teams);
  for (let roundNumber = 1; roundNumber <= 4; roundNumber++) {
    // The returned event must replace the old one, or the next draw would not see the pairs and
    // byes already used.
    event = playRound(event, { roundNumber }, teamSwissRoundPairings(event, roundNumber, 'seed'));
  }
  const matches = event.rounds.flatMap((round) => round.matches);
  // A bye counts as a match against 'bye', so a second bye for the same team repeats a key just as
  // a rematch does.
  const met = matches.map(({ playerAId, playerBId }) => pairKey(playerAId, playerBId ?? 'bye'));
  expect(new Set(met).size).toBe(met.length);
});

// A saved number holds only for the same team count: 10 teams ignore the 6 saved for 9 and get
// ceil(log2(10)) = 4. NaN falls back to 1, and 99 is cut to 15.
test.each([
  { teams: 9, saved: undefined, rounds: 4 },
  { teams: 9, saved: { teams: 9, rounds: 6 }, rounds: 6 },
  { teams: 10, saved: { teams: 9, rounds: 6 }, rounds: 4 },
  { teams: 2, saved: { teams: 2, rounds: NaN }, rounds: 1 },
  { teams: 2, saved: { teams: 2, rounds: 99 }, rounds: 15 },
])('$teams teams, chosen before: $saved: $rounds rounds', ({ teams, saved, rounds }) => {
  expect(teamSwissRounds(teams, saved)).toBe(rounds);
});
