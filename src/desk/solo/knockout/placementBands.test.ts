/*
 * Checks how the rounds of one event are grouped into bands and captioned, in the order a reader
 * sees them.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../../tests/kit/eventWhere';
import { placementBands, placementCaption } from './placementBands';

test('the games of one knockout round’s losers stand together, from the qualifiers to the last place', () => {
  const { rounds } = eventWhere({
    players: 'ana',
    knockout: [
      'placement 6: eva 4-1 fay',
      'placement 4: hal 4-1 eva, gil 4-1 fay',
      'placement 0: ida 4-1 kai',
      'placement 4: hal 4-1 gil',
      'bronze 3: dia 4-1 cem',
    ],
  });
  const read = placementBands(rounds).map(({ lo, hi, label, rounds: games }) => [
    label ?? `${lo}–${hi}`,
    ...games.map(placementCaption),
  ]);
  // Base 0 sorts before base 4, so the round without a base stands between the bronze game and the
  // 5–8 band.
  expect(read).toEqual([
    ['3–4', '3rd place game'],
    ['Placement game', 'Placement game'],
    ['5–8', 'Qualifiers — winners → 5th bracket, losers → 7th bracket', '5th place game', '7th place game'],
  ]);
});
