/*
 * Runs payloads through checkPayload in two tables: those that pass, with the exact payload
 * expected back, and those answered with null. The small constants are spread into the rows, which
 * then change or add a field, and each row's reason becomes part of its test name.
 */
import { expect, test } from 'vitest';
import { checkPayload } from './formats';
import type { OpType } from './op';

/**
 * Has to stay a valid SCORE_DELTA by itself: the refused rows below spoil it in one respect each,
 * and would pass for the wrong reason if it were already refused.
 */
const tap = { matchId: 'm', tapId: 't', side: 'a', pts: 1 };
const finishes = { spin: 1, over: 0, burst: 0, xtreme: 0 };
/**
 * With clear true the first board format matches and drops a and b; with clear false it fails, and
 * the second format keeps them and drops clear.
 */
const board = { n: 1, a: 'x', b: 'y' };

// The 257 ids in the SET_BROADCAST row exceed the 256 that PAIR_ROUND allows for wo, yet nothing
// is refused, because a field that the format doesn't name is dropped unchecked.
test.each<{ type: OpType; payload: object; checked: object; because: string }>([
  {
    type: 'PAIR_ROUND',
    payload: { roundId: 'r', roundNumber: 1, pairings: [{ matchId: 'm', playerAId: 'a', playerBId: null }] },
    checked: {
      roundId: 'r',
      roundNumber: 1,
      stage: 'swiss',
      pairings: [{ matchId: 'm', playerAId: 'a', playerBId: null, isBye: false }],
    },
    because: 'defaults are filled in',
  },
  {
    type: 'SET_FORMAT',
    payload: { patch: { finalBo: 5, warnLimit: 2, groups: null }, team: true },
    checked: { patch: { warnLimit: 2, groups: null } },
    because: 'a patch sets only what its format names',
  },
  {
    type: 'TEAM_NOTE',
    payload: { matchId: 'm', board: { ...board, clear: true } },
    checked: { matchId: 'm', board: { n: 1, clear: true } },
    because: 'what can be read as a clear is one',
  },
  {
    type: 'TEAM_NOTE',
    payload: { matchId: 'm', board: { ...board, clear: false, finA: finishes } },
    checked: { matchId: 'm', board: { ...board, finA: finishes } },
    because: 'anything else is a board',
  },
  {
    type: 'SCORE_DELTA',
    payload: { matchId: 'm', tapId: 't', undoOf: 'x' },
    checked: { matchId: 'm', tapId: 't', undoOf: 'x' },
    because: 'an undo names no side',
  },
  {
    type: 'AWARD_POINTS',
    payload: { playerId: 'p', points: -2 },
    checked: { playerId: 'p', points: -2, reason: 'champion' },
    because: 'points can be taken back',
  },
  {
    type: 'SET_BROADCAST',
    payload: { stage: 'cut', sb: 0, wo: Array(257).fill('p') },
    checked: { stage: 'cut', sb: 0 },
    because: 'only a pairing depends on who left',
  },
])('$type: $because', ({ type, payload, checked }) => {
  // Strict equality also tells an absent key from one set to undefined, so a dropped field must be
  // gone altogether.
  expect(checkPayload(type, payload)).toStrictEqual(checked);
});

test.each<{ type: OpType; payload: unknown; because: string }>([
  { type: 'SCORE_DELTA', payload: { ...tap, pts: undefined }, because: 'a tap has points' },
  { type: 'SCORE_DELTA', payload: { ...tap, pts: 2, penalty: true }, because: 'a penalty is worth one point' },
  { type: 'SCORE_DELTA', payload: { ...tap, finish: 'spin', penalty: true }, because: 'a penalty is no finish' },
  { type: 'SCORE_DELTA', payload: { ...tap, tapId: 't'.repeat(65) }, because: 'ids are short' },
  { type: 'SET_RESULT', payload: { matchId: 'm', aPoints: 1.5, bPoints: 0 }, because: 'points are whole' },
  { type: 'SET_RESULT', payload: { matchId: 'm', aPoints: '1', bPoints: 0 }, because: 'points are numbers' },
  { type: 'SET_RESULT', payload: [], because: 'a payload is a record' },
  { type: 'STEP_BACK_ROUND', payload: { roundId: 'r', roundNumber: 1 }, because: 'round 1 never steps back' },
  { type: 'STEP_BACK_ROUND', payload: { roundId: 'r', roundNumber: 2, more: 1 }, because: 'strict' },
  { type: 'SET_PHASES', payload: { patch: { first: 'rr', more: 1 } }, because: 'strict inside too' },
  { type: 'SET_FORMAT', payload: { patch: { teamSize: 4 } }, because: 'teams of 3 or 5' },
  {
    type: 'SET_PLAYER_DECKS',
    payload: { playerId: 'p', decks: [{ name: 'd', combos: [{ blade: 1 }] }] },
    because: 'parts are named',
  },
])('$type is refused: $because', ({ type, payload }) => {
  // Null doesn't say which rule failed, so a new row should break just one: roundNumber 2 is
  // allowed, which leaves only the extra field to refuse.
  expect(checkPayload(type, payload)).toBeNull();
});
