/*
 * Checks both ways of building a 1v1 pad: from the desk's score plus single taps, and from a whole
 * score kept on the phone.
 */
import { expect, test } from 'vitest';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { MadeTap } from '../pad/madeTaps';
import { padOfTaps } from './soloPad';
import { afterList, finishesOf, padOfWholeScore, startWholeScore, withFinish, withoutLast } from './wholeScore';

const FINISH_POINTS = { spin: 1, over: 2, burst: 2, xtreme: 3 };
const matchAt = (aScore: number, bScore: number, more: Partial<JudgeMatch> = {}): JudgeMatch => ({
  id: 'm1',
  aName: 'Ana',
  bName: 'Ben',
  aScore,
  bScore,
  firstTo: 4,
  stage: 'swiss',
  done: false,
  ...more,
});

// With firstTo 4, a spin takes 8 to 9 but an over would make 10. With firstTo 8, a spin takes 9 to
// 10 and an over would make 11.
test.each([
  { at: matchAt(8, 0), spin: true, over: false, because: 'no side gets past 9' },
  { at: matchAt(9, 0, { firstTo: 8 }), spin: true, over: false, because: 'a longer match goes to 10' },
])('at $at.aScore: $because', ({ at, spin, over }) => {
  const { canTap } = padOfTaps(at, FINISH_POINTS, []);
  expect([canTap('a', 'spin'), canTap('a', 'over'), canTap('b', 'xtreme')]).toEqual([spin, over, true]);
});

// The same penalty is first pending and then listed. Its point moves from the tap to the desk's
// score, so both pads must show 1 and not 2, and it can still be undone.
test('penalties count once, whoever has heard of them', () => {
  const given: MadeTap = { id: 't1', matchId: 'm1', side: 'a', kind: 'penalty', points: 1 };
  const before = padOfTaps(matchAt(0, 0), FINISH_POINTS, [given]);
  const after = padOfTaps(matchAt(1, 0, { penA: 1 }), FINISH_POINTS, [{ ...given, isListed: true }]);
  expect(before.sides.a).toMatchObject({ points: 1, penalties: 1 });
  expect(after.sides.a).toMatchObject({ points: 1, penalties: 1, canUndo: true });
});

test('for an older desk the phone keeps the score, until the desk has another one', () => {
  let score = withFinish(startWholeScore(matchAt(0, 0)), 'a', 'xtreme', 3);
  // The same object must come back: 3–0 is still waiting for its echo.
  expect(afterList(score, matchAt(0, 0))).toBe(score); // sent before the desk knew
  score = withFinish(afterList(score, matchAt(3, 0)), 'b', 'over', 2);
  // From 3–2 the spin makes 4–2, then undoing b's over gives 4–0.
  score = withoutLast(withFinish(score, 'a', 'spin', 1), 'b', FINISH_POINTS);
  expect(score).toMatchObject({ a: 4, b: 0 });
  expect(finishesOf(score).finA).toEqual({ spin: 1, over: 0, burst: 0, xtreme: 1 });

  const opened = startWholeScore(matchAt(3, 2));
  expect(finishesOf(opened)).toEqual({});
  expect(padOfWholeScore(matchAt(3, 2), FINISH_POINTS, opened)).toMatchObject({ withoutFinish: 5, winner: null });
  // No tap of b is known, so one point goes: 2 becomes 1.
  expect(withoutLast(opened, 'b', FINISH_POINTS).b).toBe(1);
});
