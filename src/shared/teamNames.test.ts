/*
 * Checks what counts as the same team name and what an official name keeps.
 */
import { expect, test } from 'vitest';
import { cleanTeamName, foldTeamName } from './teamNames';

test('names that differ in accents, capitals and signs are one name', () => {
  expect(foldTeamName('Équipe Ærø')).toBe('equipeaero');
  expect(foldTeamName('ØRN-ÿ ß. Þór')).toBe('ornyssthor');
  expect(foldTeamName('🔥')).toBe('');
});

test('an official name loses its symbols, never its letters', () => {
  expect(cleanTeamName('  The   Best™ Team!!  ')).toBe('The Best Team!!');
  // The cut at 40 characters leaves a space at the end, which is trimmed.
  expect(cleanTeamName(`${'x'.repeat(39)} yz`)).toBe('x'.repeat(39));
});
