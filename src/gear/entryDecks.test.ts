/*
 * Checks what a player is told about decks before entering them, what gets saved, and how the
 * random test deck is filled. Short strings are turned into a catalog and into decks, and the
 * checks run against the index built from that catalog. Expected sentences are compared as text,
 * so a change of wording in the code must be made here too.
 */
import { describe, expect, test } from 'vitest';
import type { CatalogPart } from '../backend/players/partCatalog';
import type { DeckCombo } from '../engine/model/event';
import { checkEntryDecks, newDeck, savedEntryDecks, unknownPartsText } from './checkEntryDecks';
import { describeDeckClash, findDeckPartClashes, summarizeDeckClashes } from './findDeckPartClashes';
import { buildPartsIndex, EMPTY_PARTS_INDEX } from './partsIndex';
import { randomTestDeck } from './randomTestDeck';

const catalog =
  'blade A,blade B,blade C,blade D,blade E,ratchet r1,ratchet r2,ratchet r3,bit b1,bit b2,ratchet_bit Turbo'
    .split(',')
    .map((line): CatalogPart => {
      const [partType = '', name = ''] = line.split(' ');
      return { partType, name, notes: name === 'A' ? 'Alpha' : null, imageUrl: null, attribute: null };
    });
const index = buildPartsIndex(catalog);

/** "A r1 b1, B r2 b2": "-" leaves a slot empty. */
const beys = (text: string): DeckCombo[] =>
  text.split(', ').map((bey) => {
    const [blade = '', ratchet = '', bit = ''] = bey.split(' ').map((name) => (name === '-' ? '' : name));
    return { blade, ratchet, bit };
  });

describe('a player owns each part once', () => {
  test.each([
    { decks: ['A r1 b1, B r2 b2'], names: [], text: '' },
    {
      decks: ['A r1 b1', 'alpha r2 b2'],
      names: ['Main', null],
      text: 'A is in Main and Deck 2 — you only own one, so swap one out.',
    },
    {
      decks: ['A r1 b1', 'A r1 b2'],
      names: ['Main', 'Main'],
      text: 'A and r1 are both in both copies of Main — you only own one of each, so swap them out of one deck.',
    },
    {
      decks: ['A Turbo -, B - turbo, C Turbo b1'],
      names: [],
      text: "Bey 1, Bey 2 and Bey 3 use the same ratchet (Turbo) — a deck can't repeat a part.",
    },
  ])('$decks', ({ decks, names, text }) => {
    // Decks without a name are counted from 1. Turbo is found under ratchet_bit from either slot,
    // so a bit typed as "turbo" clashes with a ratchet typed as "Turbo".
    expect(summarizeDeckClashes(findDeckPartClashes(decks.map(beys), index), names)).toBe(text);
  });

  test('a clash says where it is; nothing is found without a catalog', () => {
    const decks = [beys('A r1 b1'), null, beys('A r2 b2')];
    const [clash] = findDeckPartClashes(decks, index);
    // The null deck is skipped but keeps its place, so the last deck is still index 2 and reads as
    // Deck 3.
    expect(clash).toMatchObject({ key: 'blade|a', scope: 'across', at: [{ deck: 0 }, { deck: 2 }] });
    expect(describeDeckClash(clash!)).toBe('A is in Deck 1 and Deck 3 — you only own one, so swap one out.');
    expect(findDeckPartClashes(decks, EMPTY_PARTS_INDEX)).toEqual([]);
  });
});

describe('what keeps a deck from being entered', () => {
  const check = (text: string, entered = '') =>
    checkEntryDecks(
      [{ name: 'Deck 1', combos: beys(text) }],
      entered ? [{ name: 'Main', combos: beys(entered) }] : [],
      index,
    );

  test.each([
    ['A r1 b1, B r2 b2, C r3 Turbo', 'Deck 1 is complete: the last bit brings its ratchet', '', undefined],
    ['- - -', 'nothing typed', 'Deck 1 is empty — fill it or remove it.', 'Complete every bey'],
    [
      'A r1 b1, B r2 b2, C - -',
      'one bey half done',
      'Deck 1 Bey 3 is missing its Ratchet + Bit.',
      'Complete every bey',
    ],
    ['A r1 b1, B r2 b2, - - -', 'one bey missing', 'Deck 1 has 2 of 3 beys.', 'Complete every bey'],
    ['Q r1 b1, B r2 b2, C r3 Turbo', 'unknown part', unknownPartsText(['Q']), 'Fix the red parts'],
  ])('%s: %s', (text, _because, problem, reason) => {
    const { text: shown, blockReason } = check(text);
    expect(shown).toBe(problem);
    // Without a reason the pattern is ^$, which matches only the empty string, so a complete deck
    // must have no block reason.
    expect(blockReason ?? '').toMatch(new RegExp(`^${reason ?? '$'}`));
  });

  test('a part of the other deck comes first', () => {
    // The deck is also short of two beys, yet the block reason names the clash, and the text puts
    // the clash before the missing beys.
    const { clashKeys, blockReason, text } = check('A r1 b1', 'A r2 b2, B Q b3');
    expect([...clashKeys]).toEqual(['blade|a']);
    expect(blockReason).toMatch(/^Swap out the red parts/);
    expect(text).toMatch(/^A is in Main and Deck 1 .*\(Other players are unaffected\.\) Deck 1 has 1 of 3 beys\.$/);
  });
});

test('a bey that became another system while it was edited is checked for the parts it is saved with', () => {
  const combos: DeckCombo[] = [{ lockChip: 'L' }, { system: 'BX', blade: 'A', lockChip: 'L' }, { blade: 'A' }];
  // Two beys hold blade A, but only L clashes: with a lock chip the second bey is not saved as BX,
  // and its slots have no plain blade.
  expect([...checkEntryDecks([{ name: 'Main', combos }], [], index).clashKeys]).toEqual(['lock_chip|l']);
});

test('only decks with something in them are saved', () => {
  // The new deck drops out whole, and so does the empty bey beside A.
  const decks = [newDeck(), { name: 'Main', combos: [{ blade: ' A ' }, {}] }];
  expect(savedEntryDecks(decks, index)).toEqual([{ name: 'Main', combos: [{ system: 'BX', blade: 'A' }] }]);
});

test('a test deck never takes an excluded part, and invents what the catalog lacks', () => {
  const deck = randomTestDeck(catalog, [' a ', 'B']);
  // Five blades less the two excluded leave just C, D and E, so the set is certain in spite of the
  // shuffle.
  expect(new Set(deck.map(({ blade }) => blade))).toEqual(new Set(['C', 'D', 'E']));
  // The catalog has two bits, so the third bey, index 2, gets an invented one; Turbo is a
  // ratchet_bit and is not taken.
  expect(deck[2]!.bit).toBe('Test Bit 3');
});
