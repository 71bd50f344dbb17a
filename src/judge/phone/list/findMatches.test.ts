/*
 * Runs findMatches over one list of players and one of teams and compares the ids it gives back,
 * in order.
 */
import { expect, test } from 'vitest';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { findMatches } from './findMatches';

const match = (id: string, aName: string, aNo: number, bName: string, bNo: number, more = {}): JudgeMatch => ({
  id,
  aName,
  aNo,
  bName,
  bNo,
  aScore: 0,
  bScore: 0,
  firstTo: 4,
  stage: 'swiss',
  done: false,
  ...more,
});
/**
 * Tobin contains "obi" too, so that search finds both matches.
 */
const players = [match('m1', 'Tobin', 18, 'Ana', 2), match('m2', 'T3rra', 3, 'Obi', 4)];
/**
 * One match with a truthy tb is enough for "t3" to be read as number 3 here.
 */
const teams = [match('m3', 'Hornets', 3, 'Owls', 1, { tb: 1 })];

test.each([
  { open: players, search: '#18', found: ['m1'] },
  { open: players, search: ' 4 ', found: ['m2'] },
  { open: players, search: 'obi', found: ['m1', 'm2'] },
  { open: players, search: 't3', found: ['m2'], because: 'only teams have such numbers' },
  { open: teams, search: 't3', found: ['m3'] },
  { open: teams, search: 'obi', found: [] },
])('"$search" finds $found', ({ open, search, found }) => {
  expect(findMatches(open, search).matches.map(({ id }) => id)).toEqual(found);
});
