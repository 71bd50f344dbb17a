/*
 * Tests how entries are recognised as one person and what depends on it: the question to the
 * organizer, the desk numbers, the following of renamed accounts and the deck check of round 1.
 * Small events are built with `eventWhere`, where an `accountHandle` shared by several entries
 * makes them one person. The deck check cases also cover when a judge's answer stops applying.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import { GHOST_ID } from '../model/event';
import { applyHandleRenames, entryIdentity } from './entryIdentity';
import { maybeSamePerson } from './maybeSamePerson';
import { registrationNumbers } from './registrationNumbers';
import { needsDeckCheck, roundOneDeckCheckInfo } from './roundOneDeckCheckInfo';

// An account or person key goes before the name. A name counts only with an entry number, so plain
// "Léa" has no identity, and "!?" leaves an empty key once the punctuation is gone.
test.each([
  [{ displayName: 'Ann', accountHandle: 'ann' }, 'acct:ann'],
  [{ displayName: 'Ann (2)', personKey: 'p1' }, 'key:p1'],
  [{ displayName: 'Léa  (2) ' }, 'name:lea'],
  [{ displayName: 'Léa' }, null],
  [{ displayName: '!? (2)' }, null],
])('%o is %s', (entry, identity) => {
  expect(entryIdentity(entry)).toBe(identity);
});

// "Ann" has 3 letters, below the 4 from which typos are considered. For "Mracco" the comparison
// stops after "m" and then finds "arco" against "acco", which is more than one edit.
test.each([
  ['José Díaz', 'jose diaz (2)', true, 'accents, case and the number don’t count'],
  ['Ann (1)', 'Ann (2)', false, 'they were numbered on purpose'],
  ['Ann (1)', 'Ann', true, 'only one was'],
  ['Marco', 'Marko', true, 'one letter replaced'],
  ['Marco', 'Marcco', true, 'one letter more'],
  ['Marco', 'Mracco', false, 'two edits'],
  ['Ann', 'Anna', false, 'short names differ by little'],
  ['★', '☆', false, 'nothing to compare'],
])('%s and %s: %s, because %s', (a, b, same) => {
  expect(maybeSamePerson({ displayName: a }, { displayName: b })).toBe(same);
  // The answer must not depend on which entry comes first.
  expect(maybeSamePerson({ displayName: b }, { displayName: a })).toBe(same);
  // Two different accounts rule the question out, however alike the names are.
  expect(maybeSamePerson({ displayName: a, accountHandle: 'x' }, { displayName: b, accountHandle: 'y' })).toBe(false);
});

test('desk numbers follow the registration; one person’s entries of a moment stand together', () => {
  // Gives the numbers as text in calling order: "1b 2a" means that b is number 1 and a is number
  // 2.
  const numbers = (times: Record<string, string>, persons: string[] = []) => {
    const entries = Object.fromEntries(
      Object.entries(times).map(([id, registeredAt]) => [
        id,
        { registeredAt, ...(persons.includes(id) && { accountHandle: 'ana' }) },
      ]),
    );
    const { players } = eventWhere({ players: Object.keys(times).join(' '), entries });
    return [...registrationNumbers(players)].map(([id, number]) => `${number}${id}`).join(' ');
  };
  const moment = '2026-05-01T10:00:00.000Z';
  // The ghost is dropped before the numbers are given out, so it leaves no gap.
  expect(numbers({ a: '2026-05-02', [GHOST_ID]: '', b: '2026-05-01' })).toBe('1b 2a');
  // b and d share an account and go before the others of that moment; a and c keep their order of
  // entry.
  expect(numbers({ a: moment, b: moment, c: moment, d: moment }, ['b', 'd'])).toBe('1b 2d 3a 4c');
  const unknown = '1970-01-01T00:00:00.000Z';
  // This time stands for an unknown one, so a and c are not drawn together although they are one
  // person: the order of entry stays.
  expect(numbers({ a: unknown, b: unknown, c: unknown }, ['a', 'c'])).toBe('1a 2b 3c');
});

test('renamed accounts are followed; nothing to rename gives the same event', () => {
  const event = eventWhere({ players: 'ana ben', entries: { ana: { accountHandle: 'Ana' } } });
  // The map is keyed by the canonical handle "ana", while the entry still carries "Ana".
  const renamed = applyHandleRenames(event, new Map([['ana', { handle: 'annie' }]]));
  expect(renamed.players.map((player) => player.accountHandle)).toEqual(['annie', undefined]);
  // `toBe` asks for the very same object, so callers can tell by identity that nothing changed.
  expect(applyHandleRenames(event, new Map([['ana', { handle: 'Ana' }]]))).toBe(event);
});

describe('the deck check of round 1', () => {
  const decks = [{ name: 'Main', combos: [{ blade: 'Dran' }] }];
  const ana = { accountHandle: 'ana', decks };
  // Asks about entry a in the first match of round 1, where it meets c. b sits in the other match,
  // so a swap can reach across tables.
  const check = (entries: Story['entries'], rounds = ['a v c, b v d'], swapped = false) => {
    const event = eventWhere({ players: 'a b c d', entries, swiss: rounds });
    return needsDeckCheck(event, event.rounds[0]!.matches[0]!.id, 'a', swapped);
  };

  // `plain` is whether a confirmation by the judge still applies, `swapped` whether a report of
  // swapped decks does. The latter needs exactly one other entry of the person with a deck still
  // to be confirmed.
  test.each<{ because: string; entries: Story['entries']; plain: boolean; swapped: boolean }>([
    { because: 'a deck is on file', entries: { a: { decks } }, plain: true, swapped: false },
    { because: 'there is no deck', entries: {}, plain: false, swapped: false },
    { because: 'it was confirmed', entries: { a: { decks, decksConfirmed: true } }, plain: false, swapped: false },
    { because: 'two entries can be mixed up', entries: { a: ana, b: ana }, plain: true, swapped: true },
    {
      because: 'the other entry’s answer settled both',
      entries: { a: ana, b: { ...ana, decksConfirmed: true } },
      plain: false,
      swapped: false,
    },
    { because: 'three entries are beyond a swap', entries: { a: ana, b: ana, d: ana }, plain: false, swapped: false },
  ])('$because', ({ entries, plain, swapped }) => {
    // `undefined` keeps the default rounds while `swapped` is set.
    expect([check(entries), check(entries, undefined, true)]).toEqual([plain, swapped]);
  });

  test('ends with round 1 and names both decks', () => {
    // A second round is enough to end the check, though a's deck was never confirmed.
    expect(check({ a: ana }, ['a v c, b v d', 'a v b'])).toBe(false);
    const event = eventWhere({ players: 'a b', entries: { a: ana, b: ana }, swiss: ['a v b'] });
    // Asked directly, the info looks at neither round nor match; those conditions belong to
    // `needsDeckCheck`.
    expect(roundOneDeckCheckInfo(event, 'a')).toEqual({
      playerId: 'a',
      entryLabel: 'a',
      deckName: 'Main',
      combos: [{ blade: 'Dran' }],
      otherLabel: 'b',
      otherDeckName: 'Main',
    });
  });
});
