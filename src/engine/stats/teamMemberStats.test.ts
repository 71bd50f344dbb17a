/*
 * Checks member rows over one match of two boards: the first is won 4-1, the second is a 2-2 draw
 * with somebody on no roster.
 */
import { expect, test } from 'vitest';
import { teamEventWhere } from '../../../tests/kit/teamEventWhere';
import { teamMemberStats } from './teamMemberStats';

test('boards in play count, drawn boards are nobody’s, who left the team keeps a row', () => {
  const event = teamEventWhere({
    teams: { red: 'ron élan Zoe', blue: 'ben' },
    swiss: ['red 1:0 blue'],
    boards: { 'swiss-1-m1': ['ron xs:p ben', 'gone 2-2 ben'] },
  });
  const rows = teamMemberStats(event);
  expect(rows.map((row) => `${row.name} ${row.points}:${row.against}, ${row.boardsWon} of ${row.boards}`)).toEqual([
    'ron 4:1, 1 of 1',
    'ben 3:6, 0 of 1',
    'Former member 2:2, 0 of 0',
    // By name, the same on a laptop of any language.
    'élan 0:0, 0 of 0',
    'Zoe 0:0, 0 of 0',
  ]);
  expect(rows[0]).toMatchObject({ battles: 2, avg: 2, fin: { xtreme: 1, spin: 1 }, finPts: { xtreme: 3, spin: 1 } });
  // Ben's 3 points are one penalty and a written 2; neither is a finish, so battles stay 0 and avg
  // is null.
  expect(rows[1]).toMatchObject({ penalty: 1, avg: null });
});
