/*
 * Checks the helpers around an event's taps and ops: which taps count and how they read, who has
 * won, whether a final score may be confirmed, which board notes are outdated, and how op payloads
 * and journals are put together. Tap cases use bare literals from `tap` and `undo`, while the
 * marker cases append ops to a desk from the test kit and read its event. Tables of rows pin the
 * limits where an answer changes. Order matters in the board note test, because `recordBoardWrite`
 * changes the `stamps` that later expectations read.
 */
import { describe, expect, test } from 'vitest';
import { newDesk } from '../../../tests/kit/newDesk';
import type { Tap } from '../model/event';
import { boardWriteStamp, isStaleBoardWrite, recordBoardWrite, type BoardStamps } from './boardWrites';
import { builtOnMarker } from './builtOnMarker';
import { decorateOpPayload } from './decorateOpPayload';
import { confirmFinalStatus, pendingTapDecision } from './finalConfirms';
import { lastTapOf, liveTaps, tapText } from './liveTaps';
import { firstToWinner, penaltyCount, untypedPoints } from './matchPoints';
import type { Op } from './op';
import { isBracketOnlyConfigOp, isResultOp } from './opKinds';
import { applyOpsJournal, opsJournalDelta } from './opLists';
import { penaltySourceText } from './penaltySourceText';

const tap = (id: string, more: Partial<Tap> = {}): Tap => ({ id, side: 'a', pts: 1, ...more });
const undo = (undoOf: string, more: Partial<Tap> = {}): Tap => ({ id: `undo ${undoOf}`, undoOf, ...more });

test('taps count unless they are dead or taken back by an undo that counts', () => {
  // Tap 1 is taken back by a live undo. The undo of tap 2 is itself dead, so tap 2 stands, and tap
  // 4 is dead. That leaves 2 and 3, in ledger order.
  const taps = [
    tap('1', { judgeId: 'jo' }),
    tap('2', { judgeId: 'jo', finish: 'burst', pts: 2 }),
    tap('3', { judgeId: 'jo', side: 'b', penalty: true }),
    undo('1'),
    undo('2', { dead: true }),
    tap('4', { dead: true }),
  ];
  expect(liveTaps({ taps }).map(tapText)).toEqual(['Burst +2', 'Penalty +1']);
  expect(lastTapOf({ taps }, 'jo')?.id).toBe('3');
  // Jo's latest live tap is 3 on side b, so asking for side a must reach back to 2.
  expect(lastTapOf({ taps }, 'jo', 'a')?.id).toBe('2');
  expect(lastTapOf({ taps }, 'kim')).toBeUndefined();
});

// Reaching 4 is not enough without a lead: 5 to 5 has no winner, just as 3 to 2 has none because
// nobody is there yet.
test.each([
  { a: 4, b: 3, winner: 'a' },
  { a: 3, b: 5, winner: 'b' },
  { a: 3, b: 2, winner: null },
  { a: 5, b: 5, winner: null },
])('first to 4: $a to $b', ({ a, b, winner }) => expect(firstToWinner(a, b, 4)).toBe(winner));

test('points that no finish explains, and penalties that a phone knows of', () => {
  const finishPoints = { spin: 1, over: 2, burst: 2, xtreme: 3 };
  const finishesA = { spin: 1, over: 0, burst: 1, xtreme: 0, penalty: 1 };
  // Side A leaves 1 of its 5 points open after spin 1, burst 2 and penalty 1. Side B has no finish
  // record, so both its points are open, which makes 3.
  expect(untypedPoints({ finishesA, finishesB: null }, 5, 2, finishPoints)).toBe(3);
  // The first phone gets 1 + 1 = 2. The second has no desk count, so the 3 it gave itself set the
  // floor.
  expect([penaltyCount({ hub: 1, pending: 1, session: 0 }), penaltyCount({ pending: 0, session: 3 })]).toEqual([2, 3]);
});

// Sources are counted, not taps: jo twice is one phone and desk:b twice is one laptop. Taps
// without a judge id can't be matched to each other, so two of them make two phones.
test.each([
  { judges: ['jo', 'x', 'y', 'desk:me'], where: "Jo's phone, 2 other judges' phones and this laptop", fromPhone: true },
  { judges: ['x'], where: "a judge's phone", fromPhone: true },
  { judges: [undefined, undefined], where: "2 judges' phones", fromPhone: true },
  { judges: ['jo', 'jo', 'x'], where: "Jo's phone and another judge's phone", fromPhone: true },
  { judges: ['desk:b', 'desk:c', 'desk:b'], where: '2 other laptops', fromPhone: false },
  { judges: [], where: '', fromPhone: false },
])('penalties given on "$where"', ({ judges, where, fromPhone }) => {
  const taps = judges.map((judgeId, index) => tap(`${index}`, { penalty: true, judgeId }));
  // The padded name must come out trimmed, and a blank one must count as no name at all.
  const nameOf = (judgeId: string) => (judgeId === 'jo' ? ' Jo ' : ' ');
  // The extra tap is no penalty and must not show up as one more phone.
  expect(penaltySourceText({ taps: [...taps, tap('finish')] }, 'a', 'desk:me', nameOf)).toEqual({
    where,
    fromPhone,
    fromOtherLaptop: where.includes('other laptop'),
  });
});

describe('a final confirmation', () => {
  const held = { taps: [tap('1')] };
  // Tap 1 is in the match, 2 has arrived without being in it, and 3 was dropped. An id in none of
  // these places, such as 4, is still awaited.
  const known = { seen: new Set(['2']), dropped: new Set(['3']) };
  // The limits are exact: a fifth refold is no longer asked for, and holding ends at 120,000 ms.
  // In the last row `String` receives the value of each slot, not its index, so the list is 600
  // times "undefined", and it is let through at once.
  test.each([
    { ids: ['1', '3'], refolds: 0, heldMs: 0, decision: 'go', because: 'nothing is missing' },
    { ids: ['2'], refolds: 4, heldMs: 0, decision: 'refold', because: 'the tap has come, but is not folded' },
    { ids: ['2'], refolds: 5, heldMs: 0, decision: 'go', because: 'folding again did not help' },
    { ids: ['2', '4'], refolds: 0, heldMs: 119_999, decision: 'hold', because: 'a tap is on its way' },
    { ids: ['2', '4'], refolds: 0, heldMs: 120_000, decision: 'go', because: 'it waited long enough' },
    {
      ids: Array.from({ length: 600 }, String),
      refolds: 0,
      heldMs: 0,
      decision: 'go',
      because: 'nonsense is not waited for',
    },
  ])('$decision: $because', ({ ids, refolds, heldMs, decision }) => {
    expect(pendingTapDecision(ids, held, known, refolds, heldMs)).toBe(decision);
  });

  // On a final match, only the id in `by` may go on; being listed in `all` isn't enough. With no
  // record or an empty id there is nothing to compare, so the answer is "go". On an open match, an
  // id that was confirmed and then undone is "gone", while an unknown one may go.
  test.each([
    { isFinal: true, record: { by: 'x', all: ['x'] }, id: 'x', status: 'go' },
    { isFinal: true, record: { by: 'x', all: ['x'] }, id: 'y', status: 'other' },
    { isFinal: true, record: { all: ['x'] }, id: 'x', status: 'other' },
    { isFinal: true, record: undefined, id: 'x', status: 'go' },
    { isFinal: false, record: { all: ['x'], undone: ['x'] }, id: 'x', status: 'gone' },
    { isFinal: false, record: { all: ['x'] }, id: 'y', status: 'go' },
    { isFinal: true, record: { by: 'x', all: ['x'] }, id: '', status: 'go' },
  ])('$id is "$status" for final $isFinal, $record', ({ isFinal, record, id, status }) => {
    expect(confirmFinalStatus(isFinal, record, id)).toBe(status);
  });
});

test('a board note is stale only against later ones of the same judge and link session', () => {
  const stamps: BoardStamps = {};
  const note = (more: object) => ({ matchId: 'm', board: { n: 1 }, jid: 'j:1', ...more });
  recordBoardWrite(stamps, note({ o: 9 }));
  // The lower number arrives late and must not pull the mark down from 9; the check of `o: 9`
  // below relies on that.
  recordBoardWrite(stamps, note({ o: 7 }));
  recordBoardWrite(stamps, note({ cid: 'j:1:first:n5' }));
  // An equal number counts as stale too, so a repeated note is not taken twice.
  expect(isStaleBoardWrite(stamps, note({ o: 9 }))).toBe(true);
  expect(isStaleBoardWrite(stamps, note({ o: 10 }))).toBe(false);
  expect(isStaleBoardWrite(stamps, note({ o: 1, jid: 'other' }))).toBe(false);
  // The judge id j:1 contains a colon itself, so the session and counter are what follows the
  // whole id. Counter 4 is behind the recorded 5, but a new session starts its own count.
  expect(isStaleBoardWrite(stamps, note({ cid: 'j:1:first:n4' }))).toBe(true);
  expect(isStaleBoardWrite(stamps, note({ cid: 'j:1:second:n1' }))).toBe(false);
  recordBoardWrite(stamps, note({ o: 3, jid: 'other' }));
  expect(isStaleBoardWrite(stamps, note({ o: 3, jid: 'other' }))).toBe(true);
});

// A number from 0 up wins over the `cid`, and a negative one falls back to it. A `cid` that
// doesn't start with the sender's own id is ignored, and an empty id gives no stamp at all.
test.each([
  { message: { jid: 'j', o: 0, cid: 'j:s:n1' }, stamp: { jid: 'j', o: 0 } },
  { message: { jid: 'j', o: -1, cid: 'j:s:n1' }, stamp: { jid: 'j', cid: 'j:s:n1' } },
  { message: { jid: 'j', cid: 'k:s:n1' }, stamp: { jid: 'j' } },
  { message: { jid: '', o: 1 }, stamp: {} },
])('the place of $message in the order of its judge', ({ message, stamp }) => {
  expect(boardWriteStamp(message)).toEqual(stamp);
});

test('structural ops say what they were built on', () => {
  expect(builtOnMarker(newDesk().event)).toEqual({ after: null, sb: 0, r1: null });
  const desk = newDesk().register('ana', 'ben').pairRound({ roundId: 'r1' }).pairRound({ roundId: 'r2' });
  // Taking r2 back makes r1 the latest round again, and `sb` keeps count of the step.
  desk.append('STEP_BACK_ROUND', { roundId: 'r2', roundNumber: 2 });
  expect(builtOnMarker(desk.event)).toEqual({ after: 'r1', sb: 1, r1: 'r1' });

  const teams = newDesk().append('SET_FORMAT', { patch: {} }).register('b', 'a');
  teams.append('SET_PHASES', { patch: { first: 'rr' } }).append('SET_RANK_RULE', { bdAfterPd: 'decides' });
  // The ids go in as b, then a, but `wo` is expected sorted, so the marker doesn't depend on the
  // order of the ops.
  for (const playerId of ['b', 'a']) {
    teams.append('DROP_PLAYER', { playerId, droppedRound: 1 }).append('WALKOVER', { playerId, on: true });
  }
  expect(builtOnMarker(teams.event)).toEqual({ after: null, sb: 0, r1: null, ph: 'rr', wo: ['a', 'b'], rk: 'decides' });
});

test('own ops carry the kind of event they were made for, unless they name it themselves', () => {
  expect(decorateOpPayload('UPDATE_CONFIG', {}, true, 'swiss')).toEqual({ team: true, ph: 'swiss' });
  // An explicit null is the payload's own answer and must not be overwritten with "rr".
  expect(decorateOpPayload('UPDATE_CONFIG', { ph: null }, false, 'rr')).toEqual({ ph: null });
  expect(decorateOpPayload('SET_TEAM', {}, true, 'rr')).toEqual({});
  expect([isResultOp('SET_RESULT', {}), isResultOp('SET_RESULT', { final: false })]).toEqual([true, false]);
  // Having the key makes it a switch, whatever its value: false turns the straight bracket off.
  expect(isBracketOnlyConfigOp('UPDATE_CONFIG', { config: { bracketOnly: false } })).toBe(true);
});

test('a mark that was taken off an event does not come back with its journal', () => {
  // The journal holds op b and no `deletedAt`. Its length 1 and last id a match the stored record,
  // so its other fields replace the stored ones as a whole. Spreading them over the record would
  // keep the mark.
  const stored = { ops: [{ opId: 'a' } as Op], deletedAt: '2026-03-07' };
  const restored: { ops: Op[]; deletedAt?: string } = { ops: [...stored.ops, { opId: 'b' } as Op] };
  expect(applyOpsJournal(stored, opsJournalDelta<typeof restored>(stored, restored))).toEqual(restored);
});
