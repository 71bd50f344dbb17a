/*
 * Follows teamActions from setting an order to confirming the result, checking both what play says
 * and which messages wait to be acknowledged. The phone runs on an in-memory text store and a room
 * where nobody answers, so what was sent can still be read through sent(). Passing one phone's
 * texts to a second one plays the part of a restart.
 */
import { expect, test } from 'vitest';
import { createJudgeRoom } from '../../../../tests/kit/judgeRoom';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { startJudging } from '../judging';
import { teamActions } from './teamActions';
import { createTeamRecords } from './teamRecords';

/**
 * Two boards out of three win. Side b has an empty roster, so its player isn't known and the first
 * test expects an empty b in the board it sends.
 */
const MATCH: JudgeMatch = {
  id: 'm1',
  aName: 'Hornets',
  bName: 'Foxes',
  aScore: 0,
  bScore: 0,
  firstTo: 2,
  boards: 3,
  stage: 'swiss',
  done: false,
  ra: { m: ['a1', 'a2', 'a3'].map((mid) => ({ mid, name: mid })) },
  rb: { m: [] },
};

/** A phone that no desk answers. */
function openPhone(texts = memoryTexts()) {
  const judging = startJudging(
    'D4FT8B',
    { id: 'j1', name: 'Tobin', token: 'key' },
    { transport: createJudgeRoom().transport, texts, mirror: null },
  );
  const records = createTeamRecords({ texts, storedKeys: () => null, mirror: null });
  records.open('m1');
  // Read afresh at each call, so a test can look again after further actions.
  const sent = () => judging.link.unackedWires().map(({ payload }) => payload);
  return { judging, records, sent, actions: teamActions(judging, records, MATCH), texts };
}

test('a board goes out once, however often Confirm is pressed, and its undo brings the battles back', () => {
  const { actions, sent, records } = openPhone();
  actions.setOrder('a', ['a2', 'a1', 'a3']);
  actions.start();
  actions.tap('a', 'xtreme');
  actions.tap('b', 'penalty');
  actions.tap('a', 'over');
  // Xtreme and over have brought a to 5 points and the penalty gave b 1, as the board sent below
  // shows. The board is won by then, so one more tap is refused.
  expect(actions.tap('a', 'spin')).toBe(false);
  expect([actions.confirmBoard(1, 'a'), actions.confirmBoard(1, 'a')]).toEqual([true, false]);
  expect(sent()).toMatchObject([
    { side: 'a', pts: 1, bn: 1 },
    {
      board: {
        n: 1,
        a: 'a2',
        b: '',
        pa: 5,
        pb: 1,
        finA: { spin: 0, over: 1, burst: 0, xtreme: 1 },
        finB: { spin: 0, over: 0, burst: 0, xtreme: 0, penalty: 1 },
        winner: 'a',
      },
    },
  ]);

  actions.undoBoard(1);
  // The tally is back at 0 while the pad still names a as winner: the battles were kept, and the
  // board can be confirmed again without new taps.
  expect(actions.playNow()).toMatchObject({ boardNo: 1, tally: { a: 0 }, pad: { winner: 'a' } });
  actions.confirmBoard(1, 'a');
  // The first confirmation carries bn 1 too, so the search runs from the end to find the replayed
  // one.
  const { ub } = sent().findLast(({ bn }) => bn === 1)!;
  expect(ub).toBe(sent().find(({ undoOf }) => undoOf)!.tapId);
  // The reference is used up by the replay, so a later board can't name the same undo.
  expect(records.get('m1').ub).toBeUndefined();
});

test('two boards undone in a row: each that is played again names its own undo', () => {
  const { actions, sent } = openPhone();
  actions.start();
  // The third argument lets a board be confirmed although no battle was tapped.
  for (const n of [1, 2]) actions.confirmBoard(n, 'a', true);
  // Undone from last to first but replayed from first to last, so the newest undo belongs to board
  // 1. Simply naming the newest would be right for board 1 and wrong for board 2.
  for (const n of [2, 1]) actions.undoBoard(n);
  for (const n of [1, 2]) actions.confirmBoard(n, 'b', true);
  // Messages with a board's details have no tapId and would upset the count from the end.
  const taps = sent().filter(({ tapId }) => tapId);
  // Finds the first confirmation of board n, then the message that takes it back.
  const undoOf = (n: number) => taps.find((tap) => tap.undoOf === taps.find(({ bn }) => bn === n)!.tapId)!.tapId;
  expect(taps.slice(-2).map(({ ub }) => ub)).toEqual([undoOf(1), undoOf(2)]);
});

test('a phone that was killed without network goes on with the next board', () => {
  const first = openPhone();
  first.actions.start();
  first.actions.confirmBoard(1, 'b', true);
  first.actions.tap('a', 'burst');
  first.judging.stop();
  // Only the texts are handed on, so the board won and the open tap must both come out of storage.
  const { actions, sent } = openPhone(first.texts);
  expect(actions.playNow()).toMatchObject({ boardNo: 2, tally: { a: 0, b: 1 }, taps: [{ side: 'a', ft: 'burst' }] });
  // Takes the restored burst back, so board 2 is confirmed without battles.
  actions.undoBattle();
  actions.confirmBoard(2, 'b', true);
  actions.confirmBoard(3, 'a', true);
  actions.confirmResult();
  // b took boards 1 and 2 and a took board 3. The third board still counts although b had its two
  // wins before it, hence 1–2.
  expect(sent().at(-1)).toMatchObject({ expectA: 1, expectB: 2 });
});
