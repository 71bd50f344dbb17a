/*
 * Checks the grouping of award rows by event, including unknown awards and null input.
 */
import { expect, test } from 'vitest';
import { groupAwards } from './groupAwards';

test('awards stand together by event; one that this page does not know is left out with its event', () => {
  // The key "valueOf" is one that plain objects inherit, so only a check for own keys refuses it.
  const row = (t: string, k: string) => ({ t, k, e: `Event ${t}`, d: '2026-03-01', p: false });
  const groups = groupAwards([
    row('t1', 'rookie'),
    row('t2', 'overlord'),
    row('t1', 'league_mvp'),
    row('t3', 'valueOf'),
  ]);
  expect(groups.map(({ key, aw }) => [key, ...aw.map(({ k }) => k)])).toEqual([
    ['t1', 'rookie', 'league_mvp'],
    ['t2', 'overlord'],
  ]);
  expect(groupAwards(null)).toEqual([]);
});
