/*
 * Pins down how a bey is normalised, edited and judged complete, and how typed part names are
 * matched to the catalog. One small catalog is indexed at the top and shared by the tests: its
 * integrated sets bear on which slots a bey has, its canon map resolves spellings. Null and an
 * empty index show what holds while there is no catalog to compare with.
 */
import { describe, expect, test } from 'vitest';
import type { CatalogPart } from '../backend/players/partCatalog';
import type { DeckCombo } from '../engine/model/event';
import { isComboComplete, leftoverSlots, normalizeCombo, pickerSlots, setComboSlot } from './comboSlots';
import { buildPartsIndex, canonicalPart, isKnownPart } from './partsIndex';

const part = (partType: string, name: string, notes: string | null = null): CatalogPart => ({
  partType,
  name,
  notes,
  imageUrl: null,
  attribute: null,
});
/**
 * Sword Dran is an alias of the first blade and the name of the second, which shows which of the
 * two wins. Aliases are split at the dot, and partCanon strips the spaces left around them.
 */
const index = buildPartsIndex([
  part('blade', 'Dran Sword', 'Sword Dran · DS'),
  part('blade', 'Sword Dran'),
  part('ratchet_blade', 'Bullet Griffon'),
  part('ratchet_bit', 'Turbo', 'Tr'),
  part('lock_chip', 'Dran'),
]);
const { integrated, canon } = index;

describe('how a bey is saved', () => {
  test.each<{ bey: DeckCombo; saved: DeckCombo; because: string }>([
    {
      bey: { system: 'UX', blade: ' A ', ratchet: 'r', bit: 'b', note: 'x' },
      saved: { system: 'UX', blade: 'A', ratchet: 'r', bit: 'b' },
      because: 'UX has the parts of BX and stays; only slots are kept',
    },
    { bey: { system: 'CX', blade: 'A' }, saved: { system: 'BX', blade: 'A' }, because: 'no part of it is CX' },
    {
      bey: { overBlade: 'o', lockChip: 'l', blade: 'old' },
      saved: { system: 'CX6', lockChip: 'l', overBlade: 'o' },
      because: 'an over blade makes it CX6, which has no plain blade',
    },
    {
      bey: { blade: 'A', ratchet: 'turbo', bit: 'old' },
      saved: { system: 'BX', blade: 'A', ratchet: 'turbo' },
      because: 'the part brings its own bit',
    },
    {
      bey: { blade: 'A', ratchet: 'old', bit: 'TR' },
      saved: { system: 'BX', blade: 'A', bit: 'TR' },
      because: 'an alias brings its own ratchet',
    },
    {
      bey: { blade: 'Bullet-Griffon', ratchet: 'old', bit: 'b' },
      saved: { system: 'BX', blade: 'Bullet-Griffon', bit: 'b' },
      because: 'the blade brings its own ratchet',
    },
  ])('$because', ({ bey, saved }) => {
    expect(normalizeCombo(bey, integrated)).toEqual(saved);
  });
});

test('a picked part goes to the slot of its type, and the bey gets that system’s slots', () => {
  const bey = setComboSlot({ blade: 'old' }, 'blade', 'Dran', 'lock_chip');
  expect(pickerSlots(bey, integrated).map(({ key }) => key)).toEqual([
    'lockChip',
    'mainBlade',
    'assistBlade',
    'ratchet',
    'bit',
  ]);
  // The old blade stays in the object although the lock chip gives the bey slots without a plain
  // blade; it comes back as a leftover.
  expect(leftoverSlots(bey, integrated)).toEqual([{ key: 'blade', label: 'Blade', value: 'old' }]);
  expect(setComboSlot({}, 'bit', 'Turbo', 'ratchet_bit')).toEqual({ bit: 'Turbo' });
  // A ratchet bit fits the bit slot it was picked for, but not a blade slot, so here it moves to
  // the ratchet.
  expect(setComboSlot({}, 'blade', 'Turbo', 'ratchet_bit')).toEqual({ ratchet: 'Turbo' });
  expect(setComboSlot({}, 'blade', ' Dran ')).toEqual({ blade: 'Dran' });
  // Clearing a slot keeps its key with an empty string.
  expect(setComboSlot({ blade: 'x' }, 'blade', ' ')).toEqual({ blade: '' });
});

test('an integrated part completes a bey with one slot less, once the catalog is there', () => {
  const bey = { blade: 'A', ratchet: 'Turbo' };
  // Without the sets Turbo is taken for a plain ratchet, so the bit counts as missing.
  expect([isComboComplete(bey, integrated), isComboComplete(bey, null)]).toEqual([true, false]);
});

test('every spelling of a part is one part; a name wins over another part’s alias', () => {
  expect(canonicalPart(canon, 'blade', 'dran-sword')).toEqual({
    key: 'blade|dransword',
    type: 'blade',
    label: 'Dran Sword',
  });
  expect(canonicalPart(canon, 'blade', ' ds ')?.label).toBe('Dran Sword');
  expect(canonicalPart(canon, 'blade', 'sword dran')?.label).toBe('Sword Dran');
  // Neither ratchet|tr nor bit|turbo is in the index, so both lookups go on to ratchet_bit and end
  // at ratchet_bit|turbo.
  expect(canonicalPart(canon, 'ratchet', 'TR')?.key).toBe(canonicalPart(canon, 'bit', 'turbo')?.key);
  expect(canonicalPart(canon, 'bit', 'Home Made')).toEqual({ key: 'bit|homemade', type: 'bit', label: 'Home Made' });
});

test('a part is unknown only to a catalog that has parts', () => {
  // Dran is in the catalog only as a lock chip, which a blade slot does not accept unless the
  // offers name that type.
  expect(isKnownPart(canon, 'blade', 'Dran')).toBe(false);
  expect(isKnownPart(canon, 'blade', 'Dran', ['blade', 'lock_chip'])).toBe(true);
  expect(isKnownPart(buildPartsIndex([]).canon, 'blade', 'Dran')).toBe(true);
  expect(isKnownPart(null, 'blade', 'Dran')).toBe(true);
});
