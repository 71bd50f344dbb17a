/*
 * Covers the small text helpers, mostly with one input and its exact result. Edge cases are chosen
 * where a simpler rule would go wrong, such as teens, empty text and emoji.
 */
import { expect, test } from 'vitest';
import { errorMessage, errorMessageText } from './errorMessage';
import { initialsOf } from './initialsOf';
import { ordinal } from './ordinal';
import { formatLabelInSentence, formatPoints, normalizeName, shortId, splitNameList, stripAt } from './texts';
import { wrapWords } from './wrapWords';

test('ordinals: the teens take "th", whatever their last digit', () => {
  const numbers = [0, 1, 2, 3, 4, 11, 12, 13, 21, 22, 101, 102, 111, 112];
  expect(numbers.map(ordinal).join(' ')).toBe('0th 1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 101st 102nd 111th 112th');
});

// The helpers run while the table is built, so each row already holds a result. `stripAt` looks
// for "@" before it trims, so a space in front keeps the sign.
test.each([
  [shortId('3f2a9c1e-77b0-4000'), '#3f2a9c'],
  [shortId('3f-2a'), '#3f2a'],
  [normalizeName('  Spring\t Cup '), 'spring cup'],
  [stripAt('@ana '), 'ana'],
  [stripAt('  @ana'), '@ana'],
  [formatPoints(-1), '-1 pt'],
  [formatPoints(0), '0 pts'],
  [formatLabelInSentence('Swiss rounds only'), 'Swiss rounds only'],
  [formatLabelInSentence('Round robin only'), 'round robin only'],
  [initialsOf('  ana   maria  lopez '), 'am'],
  [initialsOf('🐉 dragon'), '🐉d'],
  [initialsOf('Walt (2)'), 'W'],
  [initialsOf(' '), '?'],
])('%s', (text, expected) => {
  expect(text).toBe(expected);
});

test('a pasted list keeps each name once, as first written', () => {
  expect(splitNameList('Ana, ana\n\n Ben ,,ANA,')).toEqual(['Ana', 'Ben']);
});

test('an error says what it has to say', () => {
  // A message that is no text is still turned into one; a bare text has no message and gets the
  // general answer.
  expect([errorMessage({ message: 42 }), errorMessage('lost'), errorMessage(null)]).toEqual([
    '42',
    'Something went wrong',
    'Something went wrong',
  ]);
  expect([errorMessageText('lost'), errorMessageText({ message: 'late' }), errorMessageText({ message: '' })]).toEqual([
    'lost',
    'late',
    null,
  ]);
});

test('lines break between words only', () => {
  // Each character counts as 1 wide, so "one two" just fits in 7, while "extraordinary" stays
  // whole on its own line.
  const context = { measureText: (text: string) => ({ width: text.length }) };
  expect(wrapWords(context, 'one two extraordinary six', 7)).toEqual(['one two', 'extraordinary', 'six']);
  expect(wrapWords(context, '', 7)).toEqual([]);
});
