/*
 * Checks that a loser is reported when the next round has them, in the winners bracket and on the
 * way through the losers bracket.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { losersWhoPlayOn } from './losersWhoPlayOn';

const double = { elimination: 'double' as const };

// Losers in the bronze match are no finding. In the last case dia lost to cem but plays losers 2;
// ana's second grand final is not compared.
test.each([
  { knockout: ['winners 1: ana 4-1 dia, ben 4-2 cem', 'winners 2: ana vs ben', 'bronze 2: dia vs cem'], playOn: [] },
  {
    knockout: ['winners 1: ana 1-4 dia, ben 4-2 cem', 'winners 2: ana vs ben', 'bronze 2: dia vs cem'],
    playOn: ['ana'],
  },
  {
    config: double,
    knockout: [
      'winners 1: ana 4-1 dia, ben 4-2 cem',
      'losers 1: dia 0-4 cem',
      'winners 2: ana 4-0 ben',
      'losers 2: dia 4-0 ben',
      'grand_final 1: ana 0-4 dia',
      'grand_final 2: ana vs dia',
    ],
    playOn: ['dia'],
  },
])('$playOn lost and play on in $knockout', ({ playOn, ...story }) => {
  const event = eventWhere({ players: 'ana ben cem dia', ...story });
  expect(losersWhoPlayOn(event).map(({ loserId }) => loserId)).toEqual(playOn);
});
