/*
 * Checks the hash against known values, the empty text included.
 */
import { expect, test } from 'vitest';
import { fnv1a } from './fnv1a';

test.each([
  ['', 0x811c9dc5],
  ['abc', 0x1a47e90b],
])('the published hash of "%s"', (text, hash) => expect(fnv1a(text)).toBe(hash));
