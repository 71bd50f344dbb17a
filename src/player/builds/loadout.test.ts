/*
 * Checks the rules of the two loadout slots on small made-up decks: what a pick does to both
 * slots, which decks a first loadout takes, and how a shared part is reported.
 */
import { expect, test } from 'vitest';
import type { Deck } from '../../backend/players/playerDecks';
import { buildPartsIndex } from '../../gear/partsIndex';
import { firstLoadout, loadoutClashes, loadoutWith } from './loadout';

/**
 * One blade is the whole deck, so a clash can come from the blade alone. The name is the id in
 * capitals, which is why the clash text below says A and B.
 */
const deck = (id: string, blade: string, loadoutSlot: Deck['loadoutSlot'] = null): Deck => ({
  id,
  name: id.toUpperCase(),
  combos: [{ system: 'BX', blade }],
  isPublic: false,
  loadoutSlot,
});
const INDEX = buildPartsIndex([]);

test.each([
  { slot: 2, pick: 'c', becomes: ['a', 'c'], because: 'the other slot keeps its deck' },
  { slot: 1, pick: 'b', becomes: ['b', null], because: 'a deck moves, it is never in both' },
  { slot: 1, pick: null, becomes: [null, 'b'], because: 'nothing is carried there any more' },
] as const)('$pick into slot $slot: $because', ({ slot, pick, becomes }) => {
  expect(loadoutWith([deck('a', 'Rod', 1), deck('b', 'Wing', 2), deck('c', 'Saber')], slot, pick)).toEqual(becomes);
});

test('a first loadout is the first deck and the next one without a part of it', () => {
  const decks = [deck('a', 'Rod'), deck('b', 'ROD'), deck('c', 'Wing')];
  // `b` is passed over because ROD and Rod count as one blade.
  expect(firstLoadout(decks, INDEX)).toEqual(['a', 'c']);
  expect(firstLoadout(decks.slice(0, 2), INDEX)).toEqual(['a', null]);
  // One deck already in a slot is enough for no proposal.
  expect(firstLoadout([...decks, deck('d', 'Saber', 2)], INDEX)).toBeNull();
  expect(firstLoadout([], INDEX)).toBeNull();
});

test('decks that are carried together and share a part are named', () => {
  // `c` has the same blade but is in no slot, so the sentence leaves it out.
  expect(loadoutClashes([deck('a', 'Rod', 1), deck('b', 'Rod', 2), deck('c', 'Rod')], INDEX)).toEqual([
    'Rod is in A and B — you only own one, so swap one out.',
  ]);
});
