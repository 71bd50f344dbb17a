/*
 * Checks which formats each entry type can play, what replaces one it cannot, and that keys and
 * phases convert into each other.
 */
import { expect, test } from 'vitest';
import {
  defaultFormatKey,
  ENTRY_TYPES,
  FORMAT_KEYS,
  formatKey,
  isFormatKeyReady,
  isPhase1Ready,
  nearestReadyFormat,
  parseFormatKey,
  phase2Explanation,
  type Phase1Kind,
} from './formatChoices';

test.each([
  {
    entry: 'team3',
    phase1: 'double',
    phase2: 'se',
    nearest: 'groups',
    because: 'teams have no double elimination yet',
  },
  { entry: 'solo', phase1: 'double', phase2: 'none', nearest: 'double', because: 'it is ready' },
  { entry: 'team5', phase1: 'swiss', phase2: 'none', nearest: 'swiss_only', because: 'it is ready' },
  { entry: 'solo', phase1: 'chess' as Phase1Kind, phase2: 'se', nearest: 'swiss', because: 'nobody knows it' },
] as const)('$entry asking for $phase1 gets $nearest: $because', ({ entry, phase1, phase2, nearest }) => {
  const pair = nearestReadyFormat(entry, phase1, phase2);
  expect(formatKey(pair.phase1, pair.phase2)).toBe(nearest);
});

// Neither "constructor" nor the empty text is a format key. The first is a name that plain objects
// inherit, so it would show up a readiness check that merely looked for a property. Both sides are
// sorted because only the content counts.
test('only the double elimination of teams is still to come', () => {
  const soon = ENTRY_TYPES.flatMap((entry) =>
    [...FORMAT_KEYS, 'constructor', ''].filter((key) => !isFormatKeyReady(entry, key)).map((key) => `${entry} ${key}`),
  );
  const unknown = ENTRY_TYPES.flatMap((entry) => [`${entry} constructor`, `${entry} `]);
  expect(soon.sort()).toEqual([...unknown, 'team3 double', 'team5 double'].sort());
  expect(isPhase1Ready('team3', 'double')).toBe(false);
  expect(ENTRY_TYPES.map(defaultFormatKey)).toEqual(['swiss', 'groups', 'groups']);
});

// Compares keys rather than pairs, because a straight knockout has the same key whatever its
// second phase.
test('every key reads back as the phases it was made from', () => {
  const keys = FORMAT_KEYS.map(parseFormatKey).map(({ phase1, phase2 }) => formatKey(phase1, phase2));
  expect(keys).toEqual(FORMAT_KEYS);
});

test('the second phase in words', () => {
  expect(phase2Explanation('none', 'groups')).toBe(
    'No knockout — the final round robin standings decide the champion.',
  );
});
