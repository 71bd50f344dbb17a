/*
 * Takes each stored address through both steps, compacted for travel and then made whole for
 * display. Refused values come out undefined at both ends.
 */
import { expect, test } from 'vitest';
import { compactImageRef, imageUrl } from './imageRef';

const BASE = 'https://img.example/';

// The 280 letters make an address of 302 characters, over the limit of 300. "../x" fails as a key,
// so that address travels whole.
test.each([
  { stored: ' https://img.example/teams/a_b-1.png ', travels: 'teams/a_b-1.png', shown: `${BASE}teams/a_b-1.png` },
  { stored: '/images/teams/a.png', travels: 'teams/a.png', shown: `${BASE}teams/a.png` },
  { stored: 'https://img.example/../x', travels: 'https://img.example/../x', shown: 'https://img.example/../x' },
  {
    stored: 'http://other.example/a.png?x=1',
    travels: 'http://other.example/a.png?x=1',
    shown: 'http://other.example/a.png?x=1',
  },
  { stored: `https://other.example/${'a'.repeat(280)}`, travels: undefined, shown: undefined },
  { stored: 'javascript:alert(1)', travels: undefined, shown: undefined },
  { stored: 'https://x.example/"onerror', travels: undefined, shown: undefined },
])('the picture $stored travels as $travels', ({ stored, travels, shown }) => {
  expect(compactImageRef(stored, BASE)).toBe(travels);
  expect(imageUrl(travels, BASE)).toBe(shown);
});
