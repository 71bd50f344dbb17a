/*
 * Pins down how a tag's label becomes its stored name, and how edits to the points scheme are
 * merged and checked against another administrator's changes.
 */
import { expect, test } from 'vitest';
import { customTagSlug } from './customTagSlug';
import { applySchemeEdits, checkSchemeEdits, schemeValue } from './pointsScheme';

// In the case of 25 digits the first cut leaves 20; "t_" makes that 22, and the second cut leaves
// 18 digits behind the prefix.
test.each([
  { label: ' Gold Sponsor! ', slug: 'gold_sponsor', because: 'every run of other characters is one "_"' },
  { label: '—!', slug: '', because: 'nothing is left' },
  { label: '2026 finalist', slug: 't_2026_finalist', because: 'a letter comes first' },
  { label: '1234567890123456789012345', slug: 't_123456789012345678', because: 'cut again after the letter' },
  { label: 'Crème de la crème', slug: 'cr_me_de_la_cr_me', because: 'other letters divide' },
])('the tag "$label" is stored as "$slug": $because', ({ label, slug }) => {
  expect(customTagSlug(label)).toBe(slug);
});

test('a saved field changes the scheme as the server has it now, and nothing else', () => {
  // Place "4" and `note` have no field on the page, yet both must survive a save.
  const stored = { placements: { '1': 10, '2': 5, '4': 1 }, topCut: 2, note: 'kept' };
  expect(applySchemeEdits(stored, { '1': '12', attendance: '0' })).toEqual({
    placements: { '1': 12, '2': 5, '4': 1 },
    topCut: 2,
    attendance: 0,
    note: 'kept',
  });
  expect(schemeValue(stored, 'swissKing')).toBe(0);
  // Without a stored scheme the edit goes on top of the default table, whose other places are
  // kept.
  expect(applySchemeEdits(null, { '3': '2' }).placements).toEqual({ '1': 4, '2': 2, '3': 2 });
});

test('a number that another administrator changed, too, is not replaced without a word', () => {
  // `swissKing` differs as well, but nobody edited it here, so only the top cut is reported.
  const [read, now] = [{ topCut: 2 }, { topCut: 3, swissKing: 1 }];
  expect(() => checkSchemeEdits({ topCut: '5' }, read, now)).toThrow('Top cut (now “3”)');
  // Neither may throw: the first edit types the number that the server already has, the second
  // touches a field that nobody else changed.
  for (const edits of [{ topCut: '3' }, { attendance: '1' }]) checkSchemeEdits(edits, read, now);
});
