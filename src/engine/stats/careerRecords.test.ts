/*
 * Checks the career rows, match records and season points drawn from one small event. All three
 * tests read the same event, whose finishes are filled in before they run, so a test that changed
 * it would affect the others.
 */
import { expect, test } from 'vitest';
import { eventWhere } from '../../../tests/kit/eventWhere';
import { finishesOf } from '../../../tests/kit/teamEventWhere';
import { careerRows, matchRecords } from './careerRecords';
import { diffPointsAwards, pointsAwards } from './pointsAwards';

const decks = [{ name: 'Main', combos: [] }];
/**
 * Ana and Ann are two entries of the account "ana", and Guest has no account.
 */
const event = eventWhere({
  players: 'ana ann ben guest',
  entries: { ana: { accountHandle: 'ana', decks }, ann: { accountHandle: 'ana' }, ben: { accountHandle: 'ben' } },
  config: { topCut: 0, swissRounds: 2 },
  swiss: ['ana 4-1 guest, ann 1-4 ben', 'ana 2-2 ben, ann wo guest'],
});
// One xtreme finish for Ana and one spin finish for Ann, so the merged row can show both only by
// adding them.
event.rounds[0]!.matches[0]!.finishesA = finishesOf('x');
event.rounds[0]!.matches[1]!.finishesA = finishesOf('s');

test('two entries of one account make one career row: the better place, the finishes of both', () => {
  const rows = careerRows(event);
  expect(rows.map((row) => `${row.handle} ${row.placement}: ${row.wins}-${row.losses}`)).toEqual([
    'ana 2: 1-0',
    'ben 1: 1-0',
  ]);
  // Ann's loss to Ben is missing from the 1-0, because wins and losses come from the better placed
  // entry alone.
  expect(rows[0]).toMatchObject({ xtreme: 1, spin: 1, isRunnerUp: true, isChampion: false });
});

test('a draw names side A first; guests and walkovers leave no record', () => {
  // The first record has no deck, since the loser there is Ann, whose own entry lists none; decks
  // do not carry over between entries of one account.
  expect(matchRecords(event)).toEqual([
    { matchId: 'swiss-1-m2', winnerHandle: 'ben', loserHandle: 'ana', isDraw: false, stage: 'swiss' },
    { matchId: 'swiss-2-m1', winnerHandle: 'ana', loserHandle: 'ben', isDraw: true, stage: 'swiss', winnerDeck: decks },
  ]);
});

test('season points go to accounts only; a recalculation shows who gains, who loses and who is no member', () => {
  expect(pointsAwards(event, { attendance: 1 }).map(({ handle }) => handle)).toEqual(['ana', 'ben']);
  const award = (handle: string, points: number) => ({ playerId: handle, handle, points });
  const ledger = [
    { handle: '@A', points: 3 },
    { handle: 'b', points: 1 },
    { handle: null, points: 9 },
  ];
  expect(diffPointsAwards(ledger, [award('a', 4), award('c', 2)], new Set(['a', 'b']))).toEqual({
    lines: [
      { handle: 'a', before: 3, after: 4, notMember: false },
      { handle: 'b', before: 1, after: 0, notMember: false },
      { handle: 'c', before: 0, after: 0, notMember: true },
    ],
    beforeTotal: 4,
    afterTotal: 4,
    beforePlayers: 2,
    afterPlayers: 1,
  });
});
