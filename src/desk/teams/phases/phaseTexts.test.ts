/*
 * Checks the sentences a desk reads while it plans the first phase and the knockout. Tables of
 * cases feed the number of brackets, the plans and the known communities into the text functions.
 * The qualifier and community cases look for a telling part of the sentence, while the plan lines
 * are compared whole.
 */
import { expect, test } from 'vitest';
import { suggestGroupFormats } from '../../../engine/pairing/suggestGroupFormats';
import type { Communities } from '../official/playsFor';
import { qualifiersText } from './groups/GroupSecondPhase';
import { suggestedPlans } from './groups/groupPlans';
import { communityNoteText } from './swiss/communityNote';

// Brackets times advance gives the qualifiers. 4 × 3 = 12 for 8 places leaves 4 out; 3 in a
// bracket of 4 leaves one bye; 6 in a bracket of 8 leaves 2; 2 × 2 fills a bracket of 4 exactly.
test.each([
  { brackets: 4, advance: 3, koSize: 8, says: 'the 4 lowest-ranked qualifiers (by the overall table) miss out.' },
  { brackets: 3, advance: 1, koSize: 8, says: 'a 4-team bracket and the top 1 seed gets a bye in round 1.' },
  { brackets: 3, advance: 2, koSize: 16, says: 'a 8-team bracket and the top 2 seeds get byes in round 1.' },
  { brackets: 2, advance: 2, koSize: 8, says: 'the knockout is a 4-team bracket.' },
])('$brackets brackets, top $advance, for $koSize: $says', ({ brackets, advance, koSize, says }) => {
  expect(qualifiersText(brackets, advance, koSize)).toContain(says);
});

test('without a knockout a plan says nothing of who goes through, and comes once', () => {
  const lines = suggestedPlans(suggestGroupFormats(9, 8, { showTime: false }), true).map((plan) => plan.line);
  // Comparing the full list also catches a plan that comes twice. For 9 teams, 4 and 5 make two
  // brackets: the 5 need 5 rounds, the 4 only 3, so they sit out 2.
  expect(lines).toEqual([
    '2 brackets of 4–5 · 5 rounds · 4 matches per round · brackets of 4 sit out 2 rounds',
    '3 brackets of 3 · 3 rounds · 3 matches per round',
  ]);
});

/**
 * Null stays null and means that nothing was loaded, while an empty record becomes an empty map:
 * loaded, but no team known.
 */
const known = (map: Record<string, string> | null, rest: Partial<Communities> = {}): Communities => ({
  map: map && new Map(Object.entries(map)),
  loading: false,
  missing: null,
  ...rest,
});
// The team called left is not among the three asked about, so its north must not count as shared
// with red.
test.each([
  { of: known({ red: 'north', blue: 'north', gold: 'south' }), says: '(2 of 3 teams share a community)', asks: false },
  { of: known({ red: 'north', gold: 'south', left: 'north' }), says: 'No two teams play for the same', asks: false },
  { of: known({}), says: 'No team here is known', asks: false },
  { of: known({ red: 'north' }, { missing: 'prereg' }), says: "only 1 of 3 teams' communities are known", asks: true },
  { of: known(null), says: "Couldn't load which community", asks: true },
  { of: known(null, { loading: true }), says: 'Checking', asks: false },
])('before a Swiss: $says', ({ of, says, asks }) => {
  const { text, ask } = communityNoteText(of, true, ['red', 'blue', 'gold']);
  expect(text).toContain(says);
  expect(ask !== undefined).toBe(asks);
});
