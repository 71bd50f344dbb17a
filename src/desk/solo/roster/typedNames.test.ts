/*
 * Pins down how pasted or typed text turns into player names and when it means an existing
 * account. The first tests run lists through readPastedList and countRepeats, which have to agree
 * on what counts as an item. The later tables go from strict to loose matching of an account, then
 * to the two patterns for codes.
 */
import { expect, test } from 'vitest';
import {
  countRepeats,
  isAccountLookup,
  isCheckinCode,
  isNamed,
  mayMean,
  meansAccount,
  readPastedList,
} from './typedNames';

test.each([
  { pasted: 'Ana, Ben\r\nCem\n\n Dia ', names: ['Ana', 'Ben', 'Cem', 'Dia'], because: 'lines and commas divide' },
  { pasted: 'Ana\tSmith\t\r\n\tBen', names: ['Ana Smith', 'Ben'], because: 'columns of a sheet are one name' },
  { pasted: '@ana\n@Ana\nana', names: ['ana', 'ana'], because: 'a handle and a name are two things' },
  { pasted: '👨‍👩‍👧 Kai 🔥', names: ['👨‍👩‍👧 Kai 🔥'], because: 'a family stays together' },
  { pasted: '\u200F\u202Bمحمد علي\u202C\u200F', names: ['محمد علي'], because: 'a messenger marks the direction' },
  { pasted: 'Kai \uD83D', names: ['Kai'], because: 'half an emoji leaves no blank behind' },
  { pasted: '\uFEFFAna\u00A0Vega', names: ['Ana Vega'], because: 'a file begins with a mark' },
  { pasted: Array.from({ length: 500 }, (_, n) => `Player ${n}`).join('\n'), names: 500, because: 'a big hall' },
])('a pasted list gives names: $because', ({ pasted, names }) => {
  // The 500-name case gives a number, so its length is compared instead of its names.
  const found = readPastedList(pasted).map(({ name }) => name);
  expect(typeof names === 'number' ? found.length : found).toEqual(names);
});

test('two people of one name in a list are not dropped without a word', () => {
  // Six pieces hold text and four items remain (Ana, Ben, Cem and the nameless "@"), which makes
  // two repeats.
  expect(countRepeats('Ana, Ben\r\nana\n\n Cem,Ben,\n@')).toBe(2);
});

test('an item that leaves no name is told by its line, each time', () => {
  const items = readPastedList('Ana\n@\nBen, @\n\u200B');
  expect(items.map(({ line, name }) => `${line}${name}`)).toEqual(['1Ana', '2', '3Ben', '3']);
});

test.each([
  ['@ben', true],
  ['ben  CARTER', true],
  ['Bén Carter', true],
  ['Ben', false],
])('"%s" means Ben Carter, whose handle is "ben": %s', (pasted, isMeant) => {
  expect(meansAccount(pasted, 'Ben Carter')).toBe(isMeant);
});

// "Ana" fails because an "h" stands before it in both texts; "kim" passes because a blank does.
// "oldname" occurs in neither, which counts as a possible match.
test.each([
  { typed: 'Ana', displayName: 'Hana Kim', handle: 'hana', isMeant: false },
  { typed: 'kim', displayName: 'Hana Kim', handle: 'hana', isMeant: true },
  { typed: 'Zoe', displayName: 'Zoë', handle: 'zz', isMeant: true },
  { typed: '翔太', displayName: '小林翔太', handle: 'shota', isMeant: true },
  { typed: 'oldname', displayName: 'Hana Kim', handle: 'hana', isMeant: true },
])('"$typed" may mean $displayName: $isMeant', ({ typed, isMeant, ...account }) => {
  expect(mayMean(typed, account)).toBe(isMeant);
});

test.each([
  ['simic', true],
  ['leo', true],
  ['@leo', false],
  ['@Leo_S', true],
])('"%s" finds Šimić, whose handle is "leo_s": %s', (typed, isFound) => {
  expect(isNamed(typed, { displayName: 'Šimić', handle: 'leo_s' })).toBe(isFound);
});

test.each([
  ['@ana', true],
  ['KVT-7K2M', true],
  ['kvt 7k2m', true],
  ['kvt7k2m', true],
  ['Kvetan', false],
  ['Kvtomir', false],
  ['KVT-7K2MX', false],
])('"%s" is looked up at once: %s', (typed, isLookup) => {
  expect(isAccountLookup(typed)).toBe(isLookup);
});

// After the prefix come 4 to 8 letters or digits: "abcd12345" has nine, "7K2" three.
test.each([
  ['KVT-7K2M', true],
  ['kvtabcd12345', false],
  ['kvt 7k2m8p1q', true],
  ['KVT-7K2', false],
  ['KVT--7K2M', false],
  ['https://example.org/KVT-7K2M', false],
])('a scanned "%s" is a check-in code: %s', (scanned, isCode) => {
  expect(isCheckinCode(scanned)).toBe(isCode);
});
