/*
 * Checks the rules around boards: who wins one, how many count after a match is decided, what
 * changes in a best-of-5 final, and when a match has started. Board winners and counted boards are
 * tested on bare notes, the rest on a four-team knockout whose final has yet to be played.
 */
import { describe, expect, test } from 'vitest';
import { eventWhere, type Story } from '../../../tests/kit/eventWhere';
import type { BoardNote, EventState, TeamFormat, TeamNote } from '../model/event';
import { findMatch } from '../model/findInEvent';
import {
  boardRulesOfMatch,
  boardWinner,
  FINAL_BO5_RULES,
  hasMatchStarted,
  strictBoardWinner,
  teamFinalMatch,
} from './boardRules';
import { countedBoards } from './countedBoards';
import { isValidLineup, lineupWarnings } from './lineupRules';
import { TEAM_FORMAT_3V3 } from './teamFormatPreset';

const noFinishes = { spin: 0, over: 0, burst: 0, xtreme: 0 };

test.each<{ board: Partial<BoardNote>; winner: string | null; strict: string | null; because: string }>([
  { board: { pa: 4, pb: 1 }, winner: 'a', strict: 'a', because: 'more points' },
  { board: { pa: 4, pb: 1, winner: 'b' }, winner: 'b', strict: 'b', because: 'the desk said so' },
  { board: { pa: 2, pb: 2 }, winner: null, strict: null, because: 'level' },
  {
    board: { pa: 3, finB: { ...noFinishes, xtreme: 1, penalty: 1 } },
    winner: 'b',
    strict: null,
    because: 'finishes count 3 + 1, but a score is missing for the table',
  },
])('$because: $winner wins, in the table $strict', ({ board, winner, strict }) => {
  // In the last case pa is 3 and pb is missing, so boardWinner takes side B's finishes, 3 for the
  // xtreme and 1 for the penalty, and 4 beats 3. The strict version does not fall back on finishes
  // and gives null.
  expect(boardWinner({ a: '', b: '', ...board })).toBe(winner);
  expect(strictBoardWinner({ a: '', b: '', ...board })).toBe(strict);
});

/** "aab": who won the boards, one by one; a dot for a board nobody wrote down. */
const boardsWonBy = (winners: string): TeamNote => ({
  boards: Object.fromEntries(
    winners
      .split('')
      .flatMap((winner, i) =>
        winner === '.' ? [] : [[i + 1, { a: 'x', b: 'y', pa: winner === 'a' ? 4 : 1, pb: winner === 'a' ? 1 : 4 }]],
      ),
  ),
});

// In 'aaaba' side A has its third win at board 3, so 3-0 counts and the later boards do not. In
// 'aa.aa' the gap at board 3 comes before any clinch, so the order is given up and 4-1 is capped
// at toWin, 3-1. In 'bbbaa' side B gets three wins against a score that allows it two, so the cap
// applies again.
test.each([
  { score: [4, 1], boards: 'aaaba', counted: [3, 0, 3], because: 'the third board ended it' },
  { score: [4, 1], boards: 'aaa..', counted: [3, 0, 3], because: 'boards after the clinch may be missing' },
  { score: [4, 1], boards: 'aa.aa', counted: [3, 1, 4], because: 'a board before the clinch is missing: capped' },
  { score: [3, 2], boards: 'bbbaa', counted: [3, 2, 5], because: 'the boards say the other team won: capped' },
  { score: [3, 0], boards: 'aab', counted: [3, 0, 3], because: 'the boards contradict the score: capped' },
])('5v5 $score counts $counted: $because', ({ score: [a, b], boards, counted: [ta, tb, upTo] }) => {
  const rules = { countTo: 'clinch', clinchRule: 'order', toWin: 3 } as const;
  expect(countedBoards(a!, b!, boardsWonBy(boards), rules)).toEqual({ ta, tb, upTo });
  // Without 'clinch' the boards are not read at all and the score comes back as it is.
  expect(countedBoards(a!, b!, boardsWonBy(boards), { ...rules, countTo: 'played' })).toEqual({
    ta: a,
    tb: b,
    upTo: a! + b!,
  });
});

const teamEvent = (story: Partial<Story>, format: Partial<TeamFormat> = {}): EventState => ({
  ...eventWhere({ players: 'red blue gold grey', ...story }),
  format: { ...TEAM_FORMAT_3V3, ...format },
});
const semisAndFinal = ['winners 1: red 2-0 grey, blue 2-1 gold', 'winners 2: red vs blue', 'bronze 2: grey vs gold'];

describe('the 3v3 final, best of 5', () => {
  const event = teamEvent({ knockout: semisAndFinal }, { finalBo: 5 });
  // The semifinals are two matches in one round and the bronze match is in another bracket, so
  // only 'winners 2' qualifies as the final.
  const final = teamFinalMatch(event)!;

  test('only the final has five boards', () => {
    expect(final.playerAId).toBe('red');
    expect(boardRulesOfMatch(event, final.id)).toEqual(FINAL_BO5_RULES);
    const three = { boards: 3, toWin: 2, lineup: 3, repick: false };
    expect(boardRulesOfMatch(event, 'knockout-bronze2-m1')).toEqual(three);
    expect(boardRulesOfMatch(event, 'knockout-winners1-m1')).toEqual(three);
    // The same final without finalBo 5 falls back to the three boards of the format.
    expect(boardRulesOfMatch(teamEvent({ knockout: semisAndFinal }), final.id)).toEqual(three);
  });

  test.each([
    { picks: 'ann bob cat', ok: true },
    { picks: 'ann bob cat bob ann', ok: true },
    { picks: 'ann bob', ok: false },
    { picks: 'ann bob bob', ok: false },
    { picks: 'ann bob cat dan', ok: false },
    { picks: 'ann bob cat bob bob', ok: false },
  ])('the lineup $picks is allowed: $ok', ({ picks, ok }) => {
    // The first three picks must be different members; boards 4 and 5 go to members of that
    // lineup, each at most twice in all. So 'cat dan' fails for an outsider and 'bob cat bob bob'
    // for a third board.
    expect(isValidLineup(FINAL_BO5_RULES, picks.split(' '))).toBe(ok);
  });

  test('a reserve and a third board of one member are pointed out', () => {
    const boards = Object.fromEntries(
      ['ann', 'bob', 'cat', 'ann', 'ann'].map((a, i) => [i + 1, { a, b: i === 3 ? 'zoe' : '' }]),
    );
    // Side B has no names on boards 1 to 3, so its lineup is taken from the note, and zoe is not
    // in it.
    const note: TeamNote = { lineup: { a: [], b: ['uma', 'vic', 'wes'] }, boards };
    // Side A is looked at first, yet B's warning leads, because the list is sorted by board
    // number.
    expect(lineupWarnings(event, final, note)).toEqual([
      { n: 4, side: 'b', mid: 'zoe', kind: 'reserve' },
      { n: 5, side: 'a', mid: 'ann', kind: 'third' },
    ]);
  });
});

test('a note is enough for a match to have started', () => {
  const event = teamEvent({ knockout: semisAndFinal });
  const final = teamFinalMatch(event)!;
  expect(hasMatchStarted(event, final)).toBe(false);
  // The note holds a lineup and no board, and the match itself is unchanged: any key in the note
  // is enough.
  const noted = { ...event, teamNotes: { [final.id]: { lineup: { a: ['ann'], b: [] } } } };
  expect(hasMatchStarted(noted, final)).toBe(true);
  expect(hasMatchStarted(event, findMatch(event, 'knockout-winners1-m1')!)).toBe(true);
});
