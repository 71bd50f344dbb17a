/*
 * Builds a four-player double elimination after one Swiss round and checks the label of each round
 * in the event's own order, through to the second grand final, which is labelled as a bracket
 * reset.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { statsRoundLabel } from './statsRoundLabel';

test('every round of a double elimination has its name', () => {
  const event = eventWhere({
    players: 'a b c d',
    config: { elimination: 'double' },
    swiss: ['a 4-0 b'],
    knockout: [
      'winners 1: a 4-0 d, b 4-0 c',
      'losers 1: d 4-0 c',
      'winners 2: a 4-0 b',
      'losers 2: d 4-0 b',
      'grand_final 1: a 0-4 d',
      'grand_final 2: a 4-0 d',
    ],
  });
  expect(event.rounds.map((round) => statsRoundLabel(event, round))).toEqual([
    'R1',
    'Semifinals',
    'Losers Round 1',
    'Winners Final',
    'Losers Final',
    'Grand Final',
    'Bracket Reset',
  ]);
});
