/*
 * Feeds typed texts to completeAddress and compares what would be stored: a colon before a digit
 * starts a port, not a scheme.
 */
import { expect, test } from 'vitest';
import { completeAddress } from './webAddress';

test.each([
  [' shop.example ', 'https://shop.example'],
  ['shop.example:8080/beys', 'https://shop.example:8080/beys'],
  ['http://shop.example', 'http://shop.example'],
  ['  ', ''],
  ['ftp://shop.example', null],
  ['javascript:alert(1)', null],
  ['the shop next door', null],
])('%j is stored as %j', (typed, stored) => expect(completeAddress(typed)).toBe(stored));
