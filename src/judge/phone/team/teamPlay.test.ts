/*
 * Checks the state that `teamPlay` derives from a match, a phone's record and the boards on their
 * way, along with the pad of a single board. The match and record builders below give a
 * three-board group match with both lineups set, and each test changes only what it is about. The
 * cases cover when a match is decided, when an extra board may begin, who played, and how unsent
 * boards count.
 */
import { expect, test } from 'vitest';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { boardPad, playedBoards, teamPlay } from './teamPlay';
import type { TeamRecord } from './teamRecord';

const member = (mid: string) => ({ mid, name: mid.toUpperCase() });
/**
 * The two scores are boards won, so they also say how many were played: 2 and 1 make board 4 the
 * next one.
 */
const matchAt = (aScore: number, bScore: number, more: Partial<JudgeMatch> = {}): JudgeMatch => ({
  id: 'm1',
  aName: 'Hornets',
  bName: 'Foxes',
  aScore,
  bScore,
  firstTo: 2,
  toWin: 2,
  boards: 3,
  stage: 'swiss',
  done: false,
  tb: 1,
  ra: { m: ['a1', 'a2', 'a3'].map(member) },
  rb: { m: ['b1', 'b2', 'b3'].map(member) },
  ...more,
});
const set: TeamRecord = { la: ['a1', 'a2', 'a3'], lb: ['b1', 'b2', 'b3'], started: 1 };
const knockout = { stage: 'knockout' } as const;
/**
 * Five boards, of which the lineups cover three (`ls`), so boards 4 and 5 need a pick.
 */
const longFinal = { ...knockout, toWin: 3, boards: 5, ls: 3 };

// Ending early takes both `ck` on the match and `end` in the record; the third and fourth rows
// differ in `ck` alone. At 2–0 a group match is won but has played 2 of 3 boards, while a knockout
// stops there.
test.each([
  { at: matchAt(2, 0), record: set, isDecided: false, because: 'groups play every board' },
  { at: matchAt(2, 1), record: set, isDecided: true, because: 'every board is played' },
  { at: matchAt(2, 0), record: { ...set, end: 1 }, isDecided: false, because: 'this format has no early end' },
  { at: matchAt(2, 0, { ck: 1 }), record: { ...set, end: 1 }, isDecided: true, because: 'the judge ended it' },
  { at: matchAt(2, 0, knockout), record: set, isDecided: true, because: 'a knockout ends with the deciding board' },
  { at: matchAt(2, 1, longFinal), record: set, isDecided: false, because: 'the long final is first to 3' },
] as const)('$at.aScore–$at.bScore, decided: $isDecided, since $because', ({ at, record, isDecided }) => {
  expect(teamPlay(at, record, []).isDecided).toBe(isDecided);
});

test('an extra board of the long final waits for both captains and START', () => {
  const at = matchAt(2, 1, longFinal);
  const needsPick = (record: TeamRecord) => teamPlay(at, { ...set, ...record }, []).needsPick;
  expect(needsPick({})).toBe(true);
  // A fourth name on each side isn't enough: `go` must also reach board 4.
  const picked = { la: ['a1', 'a2', 'a3', 'a1'], lb: ['b1', 'b2', 'b3', 'b2'] };
  expect(needsPick(picked)).toBe(true);
  expect(needsPick({ ...picked, go: 4 })).toBe(false);
});

test('who played a board on record is known, whatever the captains told this phone', () => {
  // The desk has a3 on board 1 where the captain's order says a1. Only that place changes, so a3
  // appears twice.
  const bd = [{ n: 1, a: 'a3', b: 'b1', pa: 4, pb: 1, w: 'a' as const }];
  const at = matchAt(1, 0, { bd });
  expect(teamPlay(at, set, []).orders.a).toEqual(['a3', 'a2', 'a3']);
  // With an empty record, board 1 is still known from the desk. Nobody is known for board 2, so
  // the name is made from the team and the number.
  const fresh = teamPlay(at, {}, []);
  expect([fresh.playerOn('a', 1).name, fresh.playerOn('b', 2).name]).toEqual(['A3', 'Foxes player 2']);
});

test('boards on their way count at once, and undone ones no longer', () => {
  const made = { id: 't1', matchId: 'm1', side: 'a' as const, points: 1, board: 1 };
  // The board was given without battles and has no points, which is why `playedBoards` shows null
  // for them below.
  const sent = { 1: { tapId: 't1', side: 'a' as const, a: 'a1', b: 'b1', noBattles: true as const, taps: [], at: 1 } };
  const play = teamPlay(matchAt(0, 0), { ...set, sent }, [made]);
  expect(play).toMatchObject({ tally: { a: 1, b: 0 }, boardNo: 2 });
  expect(playedBoards(matchAt(0, 0), { ...set, sent }, play)).toEqual([
    { n: 1, names: { a: 'A1', b: 'B1' }, points: null, winner: 'a' },
  ]);
  // The undo cancels the tap it names, so no board counts as played and board 1 is next again.
  expect(teamPlay(matchAt(0, 0), set, [made, { ...made, id: 't2', undoOf: 't1' }]).boardNo).toBe(1);
});

test('a board is won with 4 points and a lead, and then takes no more', () => {
  // One battle for `a` and two for `b` bring both to 3, one short of the 4 that win a board.
  const level = [
    { side: 'a', ft: 'xtreme' },
    { side: 'b', ft: 'over' },
    { side: 'b', ft: 'penalty' },
  ] as const;
  expect(boardPad(level)).toMatchObject({ winner: null, sides: { a: { points: 3 }, b: { points: 3 } } });
  const won = boardPad([...level, { side: 'a', ft: 'over' }]);
  expect(won.winner).toBe('a');
  expect(won.canTap('b', 'spin')).toBe(false);
});
