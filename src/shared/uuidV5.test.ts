/*
 * Checks the digest against Node's own, then the ids built on it against fixed values.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { sha1 } from './sha1';
import { uuidV5 } from './uuidV5';

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');

// Lengths lie around the 64-byte blocks: 55 bytes plus 9 of padding fill one, 56 need a second.
test.each([0, 3, 55, 56, 63, 64, 65, 119, 120, 1000])(
  'a message of %i bytes has the digest Node gives it',
  (length) => {
    const message = Uint8Array.from({ length }, (_, i) => (i * 37 + 11) % 256);
    expect(hex(sha1(message))).toBe(createHash('sha1').update(message).digest('hex'));
  },
);

test('a name gets the id that every implementation gives it', () => {
  const dns = '6ba7b810-9dad-11d1-80b4-00c04fd430c8';
  expect(uuidV5('www.example.com', dns)).toBe('2ed6657d-e927-568b-95e1-2665a8aea6a2');
  // Letters beyond ASCII go in as UTF-8 bytes.
  expect(uuidV5('Žofie 🌀', dns)).toBe('2e2bcaf6-2bdb-50a9-89cf-73fcc33eaeb0');
});
