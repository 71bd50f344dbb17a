/*
 * Checks the order of the call sheet and its search on one event of six, whose knockout round
 * mixes byes with matches.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { callSheetPairs, findPairs } from './callSheetPairs';

// Desk numbers follow the time of registration: ana 1, ben 2, … fay 6.
const event = eventWhere({
  players: 'ana ben cem dia eva fay',
  swiss: ['fay 4-0 ana, eva 4-1 ben, dia 4-2 cem'],
  knockout: ['winners 1: fay bye, dia 4-1 ana, eva bye, cem 1:0 ben'],
  config: { topCut: 6 },
});
/**
 * Round 0 is the Swiss round, so index 1 is the first knockout round.
 */
const pairs = callSheetPairs(event, event.rounds[1]!);

// dia (4) is written before ana (1), yet ana becomes the anchor. Byes sort by their own number, so
// fay, the first seed, comes last as number 6.
test('pairs come in the order of the deck cases, the lower number first whichever side it plays', () => {
  const read = pairs.map(({ label, anchor, opponent }) => [label, anchor.number, opponent?.number ?? 'bye']);
  expect(read).toEqual([
    ['Pair 1', 1, 4],
    ['Pair 2', 2, 3],
    ['Pair 3', 5, 'bye'],
    ['Pair 4', 6, 'bye'],
  ]);
  expect(pairs[3]!.anchor).toMatchObject({ seed: 1, record: '1-0' });
});

test.each([
  { search: ' ', found: 'Pair 1 Pair 2 Pair 3 Pair 4', because: 'nothing was asked' },
  { search: '#3', found: 'Pair 2', because: 'a desk number' },
  { search: '6', found: 'Pair 4', because: 'no # is needed' },
  { search: 'EV', found: 'Pair 3', because: 'part of a name' },
  { search: '#eva', found: '', because: 'no name has a #' },
])('"$search" finds "$found": $because', ({ search, found }) => {
  // Joined labels check the order of the hits, too.
  expect(
    findPairs(pairs, search)
      .map((pair) => pair.label)
      .join(' '),
  ).toBe(found);
});
