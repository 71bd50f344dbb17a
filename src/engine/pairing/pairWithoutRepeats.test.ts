/*
 * Compares pairWithoutRepeats with a plain exhaustive search on small random lists, then gives it
 * one larger list that has no answer.
 */
import { expect, test } from 'vitest';
import { seededRandom } from '../model/seededRandom';
import { pairKey } from './pairKey';
import { pairWithoutRepeats } from './pairWithoutRepeats';

/** Tries every branch: right, but hopeless from some twenty entries on. */
function pairByTrial(order: string[], forbidden: Set<string>): [string, string][] | null {
  const [first, ...others] = order;
  if (first === undefined) return [];
  // Partners are tried in list order, so the first success also favours the top of the list and
  // the test can compare exact pairs. An odd list ends with one entry that has no partner and
  // gives null.
  for (const other of others) {
    if (forbidden.has(pairKey(first, other))) continue;
    const rest = pairByTrial(
      others.filter((id) => id !== other),
      forbidden,
    );
    if (rest) return [[first, other], ...rest];
  }
  return null;
}

test('finds what trying every branch finds', () => {
  const random = seededRandom('small graphs');
  const seen = { pairing: 0, none: 0 };
  for (let run = 0; run < 3000; run++) {
    const order = Array.from({ length: Math.floor(random() * 11) }, (_, index) => `e${index}`);
    const density = 0.3 + random() * 0.6;
    const pairs = order.flatMap((a, index) => order.slice(index + 1).map((b) => pairKey(a, b)));
    const forbidden = new Set(pairs.filter(() => random() < density));
    const expected = pairByTrial(order, forbidden);
    seen[expected ? 'pairing' : 'none']++;
    expect(pairWithoutRepeats(order, forbidden), `run ${run}`).toEqual(expected);
  }
  // Guards the random mix: both outcomes must turn up more than 500 times in the 3000 runs.
  expect(Math.min(seen.pairing, seen.none)).toBeGreaterThan(500);
});

test('13 entries of one person among 24 are given up at once', () => {
  const order = Array.from({ length: 24 }, (_, index) => `e${index}`);
  const person = order.slice(0, 13);
  // Only 11 others remain for 13 entries, so two of the 13 would have to meet.
  const forbidden = new Set(person.flatMap((a) => person.map((b) => pairKey(a, b))));
  expect(pairWithoutRepeats(order, forbidden)).toBeNull();
});
