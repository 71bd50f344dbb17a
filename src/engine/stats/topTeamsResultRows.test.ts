/*
 * Checks the rows built from small events with four teams: places, match records, board
 * difference, the cut, rosters, and the two refusals that concern the champion. Rows are expected
 * in the order of the entries, not by placement.
 */
import { expect, test } from 'vitest';
import { teamEventWhere } from '../../../tests/kit/teamEventWhere';
import { topTeamsResultRows } from './topTeamsResultRows';

const teams = { red: 'ron', blue: 'ben', gold: 'gil', gray: 'gus' };
const knockout = ['winners 1: red 2-1 blue, gold 2-0 gray', 'winners 2: red 3-1 gold'];

test('the best-of-5 final counts, a score no match can have does not', () => {
  const event = teamEventWhere({
    teams,
    format: { finalBo: 5 },
    swiss: ['red 3-1 blue, gold 2-1 gray'],
    knockout,
  });
  const result = topTeamsResultRows(event, 'red');
  // Red's difference of 3 is 1 from the 2-1 semifinal and 2 from the 3-1 final. The Swiss 3-1 over
  // blue leaves no trace, as two wins end a match there; counted, it would make red 3-0 in
  // matches.
  expect(
    result.ok &&
      result.rows.map((row) => `${row.placement} ${row.name} ${row.matchWins}-${row.matchLosses} ${row.boardDiff}`),
  ).toEqual(['1 red 2-0 3', '3 blue 0-1 -1', '2 gold 2-1 1', '4 gray 0-2 -3']);
});

test('walkovers count between teams that played; a bye makes no cut; names and handles are sent clean', () => {
  const members = [
    { mid: 'm1', name: ' ', handle: '@Ace_Nine ' },
    { mid: 'm2', name: 'Bo' },
  ];
  const event = teamEventWhere({
    teams,
    records: { red: { members, captainMid: 'm2' } },
    entries: { gray: { droppedRound: 1 }, blue: { displayName: `${'x'.repeat(79)}😀` } },
    swiss: ['red 2-1 blue, gold wo gray', 'blue wo gold'],
    knockout: ['winners 1: red 2-0 gold, blue bye'],
  });
  const result = topTeamsResultRows(event, 'red');
  const rows = result.ok ? result.rows : [];
  // Gold has two losses, to red on the boards and to blue by walkover, but no win for the walkover
  // against gray, who dropped in round 1. Blue's only knockout match is a bye, hence no cut.
  expect(rows.map((row) => [row.matchWins, row.matchLosses, row.madeCut, row.withdrawn])).toEqual([
    [2, 0, true, false],
    [1, 1, false, false],
    [0, 2, true, false],
    [0, 0, false, true],
  ]);
  expect(rows[0]?.roster).toEqual([
    { name: '—', handle: 'ace_nine', role: 'player' },
    { name: 'Bo', handle: null, role: 'captain' },
  ]);
  // Half an emoji would be refused by the database, and with it the whole result.
  expect(rows[1]?.name).toBe('x'.repeat(79));
});

test.each([
  { championId: null, reason: 'no_champion' },
  { championId: 'gold', reason: 'champion_mismatch' },
])('champion $championId: $reason', ({ championId, reason }) => {
  const event = teamEventWhere({ teams, knockout });
  // Gold lost the final and so does not hold place 1; a null champion is refused before places are
  // worked out.
  expect(topTeamsResultRows(event, championId)).toEqual({ ok: false, reason });
});
