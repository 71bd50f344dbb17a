/*
 * Checks which knockout matches crossedMatches reports when a later round was paired on a
 * different result. Each case hands its rounds, written as text, to eventWhere, and the matches
 * found are turned back into short strings to compare. Most cases start from a bracket that fits
 * and swap or reopen one result.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { crossedMatches } from './crossedMatches';

const SEMIFINALS = 'winners 1: ana 4-1 dia, ben 4-2 cem';
const FINAL = ['winners 2: ana vs ben', 'bronze 2: dia vs cem'];
/**
 * Dia and cem fall into the losers bracket, cem wins there, then loses to ben, who fell in winners
 * 2. So ana reaches the grand final unbeaten and ben from below, and their sides in it matter.
 */
const DOUBLE = [SEMIFINALS, 'losers 1: dia 0-4 cem', 'winners 2: ana 4-0 ben', 'losers 2: cem 0-4 ben'];
const GRAND_FINAL = 'grand_final 1: ana 0-4 ben';
const RESET = 'grand_final 2: ana vs ben';
/**
 * After "placement" stands the base: the four losers of the first round play for the places after
 * the 4th, then the winners stay at base 4 and the losers move to 4 + 2 = 6. Two rounds start with
 * "placement 4", and instead() replaces the first of them, the one with two matches.
 */
const PLACES = [
  'winners 1: ana 4-1 hal, dia 4-1 eva, ben 4-1 gil, cem 4-1 fay',
  'winners 2: ana vs dia, ben vs cem',
  'placement 4: hal 4-1 eva, gil 4-1 fay',
  'placement 4: hal vs gil',
  'placement 6: eva vs fay',
];

/** The rounds, with one of them as a laptop without network left it. */
const instead = (rounds: string[], line: string) =>
  rounds.with(
    rounds.findIndex((round) => round.startsWith(line.split(':')[0]!)),
    line,
  );

// An expected entry reads "match: who went on". Take "cem vs ben: ben": the changed line lets cem
// win losers 2, but ben still stands at side b of the grand final, so ben counts as gone on and
// the match is crossed.
test.each<{ rounds: string[]; crossed: string[]; because: string }>([
  { rounds: [SEMIFINALS, ...FINAL], crossed: [], because: 'the winners play on' },
  {
    rounds: ['winners 1: ana 1-4 dia, ben 4-2 cem', ...FINAL],
    crossed: ['ana vs dia: ana'],
    because: 'the loser plays the final',
  },
  {
    rounds: ['winners 1: ana 3:2 dia, ben vs cem', ...FINAL],
    crossed: ['ana vs dia: ana', 'ben vs cem: ben'],
    because: 'an open match has no result, whoever leads',
  },
  { rounds: ['winners 1: ana 3:2 dia, ben vs cem'], crossed: [], because: 'nothing is paired from them yet' },
  { rounds: [...DOUBLE, GRAND_FINAL, RESET], crossed: [], because: 'who fell comes back at the other side' },
  {
    rounds: instead([...DOUBLE, GRAND_FINAL], 'winners 2: ana 0-4 ben'),
    crossed: ['ana vs ben: ana'],
    because: 'ana stands in the grand final as unbeaten, and so does ben as the one from below',
  },
  {
    rounds: instead([...DOUBLE, GRAND_FINAL], 'losers 2: cem 4-0 ben'),
    crossed: ['cem vs ben: ben'],
    because: 'the last match of the losers bracket leads to the grand final',
  },
  {
    rounds: [SEMIFINALS, 'losers 1: ana 0-4 cem'],
    crossed: ['ana vs dia: dia'],
    because: 'only its loser was paired so far',
  },
  {
    rounds: [...DOUBLE, 'grand_final 1: ana 4-0 ben', RESET],
    crossed: ['ana vs ben: ben'],
    because: 'the reset is there because ben had won',
  },
  { rounds: PLACES, crossed: [], because: 'places are played out as the results say' },
  {
    rounds: instead(PLACES, 'placement 4: hal 1-4 eva, gil 4-1 fay'),
    crossed: ['hal vs eva: hal'],
    because: 'hal plays for 5th place',
  },
  {
    rounds: ['winners 1: ana 4-1 dia, ben 4-2 cem', 'winners 2: eva vs ben'],
    crossed: [],
    because: 'another pairing of the first round had led to the second: no result would fit',
  },
  {
    rounds: ['winners 1: ana vs dia, ben 4-2 cem', 'winners 2: eva vs ben'],
    crossed: ['ana vs dia: null'],
    because: 'its players have a match to end all the same',
  },
])('crossed are $crossed: $because', ({ rounds, crossed }) => {
  const event = eventWhere({ players: 'ana ben cem dia eva fay gil hal', knockout: rounds });
  // A wentOnId of null is printed as the word null, which the last case expects for an open match
  // with neither player in the next round.
  const found = crossedMatches(event).map(
    ({ match: { playerAId, playerBId }, wentOnId }) => `${playerAId} vs ${playerBId}: ${wentOnId}`,
  );
  // The order counts too: matches come in the order of the event's rounds, and within a round in
  // the order they are listed.
  expect(found).toEqual(crossed);
});
