/*
 * Checks that the cookie store gives back what it was given, whether the encoded text fits one
 * cookie or is cut into several. A fake document keeps the cookies in a map, which the tests
 * inspect or fill with damaged pieces.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { sessionCookieStore as store } from './sessionCookieStore';

let cookies: Map<string, string>;

beforeEach(() => {
  cookies = new Map();
  vi.stubGlobal('document', {
    get cookie() {
      return Array.from(cookies, ([name, value]) => `${name}=${value}`).join('; ');
    },
    set cookie(text: string) {
      // Only the name, value and max-age count here; a max-age of 0 deletes, which is how the
      // store removes cookies.
      const [, name, value, maxAge] = /^([^=]+)=([^;]*);.*max-age=(\d+)/.exec(text)!;
      if (maxAge === '0') cookies.delete(name!);
      else cookies.set(name!, value!);
    },
  });
});

test.each([
  { length: 3000, names: ['s'] },
  { length: 3001, names: ['s.0', 's.1'] },
  { length: 7000, names: ['s.0', 's.1', 's.2'] },
])('$length characters lie in $names', ({ length, names }) => {
  store.setItem('s', 'x'.repeat(length));
  expect([...cookies.keys()]).toEqual(names);
  expect(store.getItem('s')).toHaveLength(length);
});

// Each repeat encodes to 27 characters, so 400 make 10,800 in four cookies. The first cut, at
// 3000, parts the %C3 and %A9 of one "é": the pieces decode only once joined.
test('a cut may fall inside an escape; a short value leaves nothing of a long one behind', () => {
  const long = 'é "quoted"; '.repeat(400);
  store.setItem('s', long);
  expect(store.getItem('s')).toBe(long);
  store.setItem('s', 'short');
  expect([...cookies]).toEqual([['s', 'short']]);
});

test('what was partly lost or broken is read as far as it goes', () => {
  cookies.set('s.0', 'a%20').set('s.2', 'c');
  expect(store.getItem('s')).toBe('a ');
  cookies = new Map([['s', '50%']]);
  expect(store.getItem('s')).toBe('50%');
  expect(store.getItem('other')).toBeNull();
});
