/*
 * Checks the advice and sentences of the start review, and which entries are listed as possible
 * duplicates. The text functions get plain numbers, while the duplicate tests build small events
 * with eventWhere.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { duplicatePairs, duplicatePairText } from './duplicatePairs';
import { knockoutText, swissRoundAdvice, swissRoundsText, topCutText } from './SwissStartReview.texts';

// The rows sit on the edges where the advice changes: 63 to 64 drops the suggestion to 5, and 100
// to 101 raises it to 6.
test.each([
  [0, 0, 0],
  [5, 3, 3],
  [63, 6, 6],
  [64, 6, 5],
  [100, 7, 5],
  [101, 7, 6],
])('%i players usually need %i rounds, a day in a hall suits %i', (players, usual, suggested) => {
  expect(swissRoundAdvice(players)).toEqual({ usual, suggested });
});

test('too few rounds warn, unless that is the plan', () => {
  const warning = '⚠ 6 rounds is the usual minimum for 64 players — with ';
  expect(swissRoundsText(4, 64)).toBe(`${warning}4, expect ties at the top.`);
  expect(swissRoundsText(5, 64)).toContain(`${warning}5, expect ties at the top (the planned trade`);
  expect(swissRoundsText(6, 64)).toBe('Enough to separate a field of up to 64 players.');
});

test('what a top cut means', () => {
  expect(topCutText(8, 24)).toBe('33% of the field advances.');
  expect(topCutText(16, 12)).toMatch(/^⚠ Only 12 players are entered, so a Top 16 cuts nobody/);
  // Only the config of this event is used, so it needs no players.
  const { config } = eventWhere({ players: '', config: { placements: 32 } });
  expect(knockoutText('single', 32, config)).toMatch(/Prizes to 32nd\.$/);
  expect(knockoutText('single', 8, { ...config, placements: 3 })).toBe(
    '7 knockout matches plus a 3rd-place match. Prizes to the podium.',
  );
});

test('possible duplicates: ten are enough, who left does not count', () => {
  // Ben's entry was dropped in round 0, which still counts as dropped, and the star leaves no name
  // to compare. Only the first and last entries remain, and they keep their desk numbers 1 and 4.
  const { players } = eventWhere({
    players: 'a b c d',
    entries: {
      a: { displayName: 'Léa' },
      b: { displayName: 'Lea', droppedRound: 0 },
      c: { displayName: '★' },
      d: { displayName: 'lea' },
    },
  });
  expect(duplicatePairs(players).map(duplicatePairText)).toEqual(['#1 Léa ↔ #4 lea']);
  // Three copies of each entry, none dropped, give more than ten matching pairs, so the limit has
  // to stop the search.
  const twins = players.flatMap((player) =>
    [0, 1, 2].map((n) => ({ ...player, id: player.id + n, droppedRound: null })),
  );
  expect(duplicatePairs(twins)).toHaveLength(10);
});

test('one account that two desks entered at once is listed; two decks of one person are not', () => {
  const account = (displayName: string) => ({ displayName, accountHandle: '@Ana' });
  const { players } = eventWhere({
    players: 'a b c d',
    entries: { a: account('Ana'), b: account('Ana Lopez'), c: account('Ana (1)'), d: account('Ana (2)') },
  });
  expect(duplicatePairs(players.slice(0, 2)).map(duplicatePairText)).toEqual(['#1 Ana ↔ #2 Ana Lopez']);
  expect(duplicatePairs(players.slice(2))).toEqual([]);
});
