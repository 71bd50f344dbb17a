/*
 * Checks the floating scorer's pure functions without a page or a bridge: what a press means, what
 * a match looks like, and how the connection's state changes that view. Two base inputs, one for a
 * single match and one for a team match, are spread and overridden per case, so each row names
 * just what differs. The later tests pass such views through `finishBubbleView`, which adds the
 * dot and may replace the status line.
 */
import { expect, test } from 'vitest';
import type { SoloBubbleInput, TeamBubbleInput } from './bubbleScreen';
import { bumpAlertCounter, finishBubbleView, idleBubbleView, type BubbleSession } from './finishBubble';
import { soloBubblePress, soloBubbleView } from './soloBubble';
import { teamBubblePress, teamBubbleView } from './teamBubble';

/**
 * Spin is the one finish worth a single point, which the limits below rely on.
 */
const PTS = { spin: 1, over: 2, burst: 2, xtreme: 3 };
/**
 * One point below the maximum of 9: a spin (8 + 1) still fits, an over (8 + 2 = 10) does not.
 */
const solo: SoloBubbleInput = {
  matchId: 'm1',
  aName: 'Ana',
  bName: 'Ben',
  a: 8,
  b: 2,
  firstTo: 4,
  max: 9,
  pts: PTS,
  win: null,
  unattr: 0,
  last: { side: 'b', ft: 'over' },
  penA: 1,
  penB: 0,
  pending: 0,
  lock: null,
  deck: false,
  scoreIs: null,
  v2: true,
};
/**
 * Only the first team has a number, so titles read “T3 Hornets” but plain “Foxes”.
 */
const team: TeamBubbleInput = {
  matchId: 'm1',
  aTeam: 'Hornets',
  bTeam: 'Foxes',
  aNo: 3,
  tA: 1,
  tB: 0,
  boardNo: 2,
  boards: 3,
  firstTo: 4,
  decided: false,
  clinched: null,
  started: true,
  pick: false,
  lock: null,
  aPlayer: 'Cem',
  bPlayer: 'Finn',
  pa: 3,
  pb: 0,
  battleMax: 9,
  pts: PTS,
  boardWin: null,
  last: null,
  undoBoard: null,
  confirmed: false,
  pending: 0,
  scoreIs: null,
  aIni: 'H',
  bIni: 'F',
};
/**
 * Five points with a first-to of 4: the board is won but not yet confirmed.
 */
const wins = { pa: 5, boardWin: 'a' } as const;
/**
 * Two of three boards won, so the whole team match is decided.
 */
const over = { tA: 2, tB: 0, decided: true } as const;

test.each([
  [{ act: 'finish', side: 'a', ft: 'over' }, {}, 'Too many points — check the score'],
  [{ act: 'finish', side: 'a', ft: 'spin' }, {}, '✓ Ana · Spin +1'],
  [{ act: 'penalty', side: 'b' }, {}, '✓ Penalty +1 → Ben'],
  [{ act: 'finish', side: 'a' }, {}, 'Not counted'],
  [{ act: 'undo' }, {}, '↶ Undone · Over +2 · Ben'],
  [{ act: 'undo' }, { lock: 'Rosa' }, 'Rosa holds this match — open Korvanta'],
  [{ act: 'confirm' }, {}, 'Confirm it in Korvanta'],
] as const)('1v1: %j with %j says %j', (press, more, text) => {
  // A refusal holds its text in `no`, an accepted press in `msg`; looking through the values
  // covers both shapes.
  expect(Object.values(soloBubblePress(press, { ...solo, ...more }))).toContain(text);
});

test.each([
  [{ act: 'finish', side: 'a', ft: 'xtreme' }, {}, '✓ Cem · Xtreme +3'],
  [{ act: 'finish', side: 'b', ft: 'spin' }, wins, 'Board won — hold ✓ Board'],
  [{ act: 'board' }, wins, '✓ Board 2 → Cem'],
  [{ act: 'board' }, {}, 'Nobody has won this board yet'],
  [{ act: 'undoBoard' }, {}, 'Board undo has expired'],
  [{ act: 'undoBoard' }, { undoBoard: { n: 1, side: 'a' } }, '↶ Board 1 undone'],
  [{ act: 'result' }, { ...over, confirmed: true }, 'Already sent'],
  [{ act: 'finish', side: 'a', ft: 'spin' }, { started: false }, 'Arrange the lineups in Korvanta'],
] as const)('teams: %j with %j says %j', (press, more, text) => {
  expect(Object.values(teamBubblePress(press, { ...team, ...more }))).toContain(text);
});

test('a view allows only what would count, and names what the main button does', () => {
  // At 8 of 9 points just the first finish stays pressable, and a penalty, worth one point, fits
  // too.
  expect(soloBubbleView(solo)).toMatchObject({
    text: '8–2',
    a: { fin: [true, false, false, false], pen: true, penNote: '1 given' },
    ok: 'First to 4',
    okOn: false,
  });
  expect(teamBubbleView({ ...team, ...wins })).toMatchObject({
    title: 'T3 Hornets 1–0 Foxes',
    cap: 'B2',
    ring: true,
    a: { fin: [false, false, false, false], pen: false, who: 'Cem' },
    ok: 'HOLD ✓ Board 2 → Cem 5–0',
    okAct: 'board',
  });
  expect(teamBubbleView({ ...team, ...over })).toMatchObject({
    cap: 'END',
    status: 'T3 wins 2–0 — confirm it in Korvanta',
  });
});

test('an Arabic name does not turn the score beside it round', () => {
  // The marks isolate the right-to-left name, so the digits next to it keep their order. “Foxes”
  // needs none.
  expect(teamBubbleView({ ...team, ...wins, aTeam: 'الصقور', aPlayer: 'ليلى' })).toMatchObject({
    title: 'T3 \u2068الصقور\u2069 1–0 Foxes',
    ok: 'HOLD ✓ Board 2 → \u2068ليلى\u2069 5–0',
  });
  expect(soloBubbleView({ ...solo, bName: 'ليلى' }).title).toBe('Ana 8 – 2 \u2068ليلى\u2069');
});

/**
 * A session with nothing to report: any status or dot other than “ok” comes from a row's override.
 */
const calm: BubbleSession = {
  conn: 'connected',
  orgPresent: true,
  denied: false,
  wrongKey: false,
  delivery: 'idle',
  voided: null,
  undoChip: null,
  lostPair: false,
};
const extra = { pendingStale: false, alert: 0, direct: false };

// The last row has two problems at once: the refused phone outranks the differing score on record,
// whose own status is replaced.
test.each([
  { session: {}, view: {}, dot: 'ok', status: '' },
  {
    session: { conn: 'reconnecting' },
    view: {},
    dot: 'offline',
    status: 'Reconnecting — taps are saved on this phone',
  },
  { session: { delivery: 'stalled' }, view: {}, dot: 'error', status: 'Saved on this phone — retrying' },
  { session: {}, view: { pending: 1 }, dot: 'pending', status: '' },
  {
    session: { denied: true },
    view: { scoreIs: { a: 3, b: 2 } },
    dot: 'error',
    status: 'Scores aren’t accepted — scan the judge QR in Korvanta',
  },
] as const)('with $session the dot is $dot', ({ session, view, dot, status }) => {
  const shown = finishBubbleView({ ...calm, ...session }, soloBubbleView({ ...solo, ...view }), extra);
  expect(shown).toMatchObject({ v: 1, dot, status, sAct: '' });
  // `pending` feeds the dot and is then taken out, as the app's format has no such field.
  expect(shown).not.toHaveProperty('pending');
});

test('a result that does not count takes no Undo away', () => {
  const board = teamBubbleView({ ...team, undoBoard: { n: 1, side: 'a' } });
  // The “not counted” notice would clear `sAct`, and with it the sole way to take the board back,
  // so it gives way.
  expect(finishBubbleView({ ...calm, voided: 'Ana vs Ben' }, board, extra).sAct).toBe('undoBoard');
});

test('without a match it shows the last result, and how it fares', () => {
  const undoChip = { aName: 'Ana', bName: 'Ben', a: 2, b: 4 };
  // Side b won 4–2, so the status puts the winner's name and the higher score first, although the
  // chip holds 2 and 4.
  expect(idleBubbleView({ ...calm, undoChip })).toMatchObject({
    text: '✓',
    status: '✓ Recorded Ben 4–2',
    sAct: 'open',
  });
  // An empty label still counts as voided, since only null means none; the text then falls back to
  // “your last result”.
  const voided = finishBubbleView({ ...calm, undoChip, voided: '' }, null, extra);
  expect(voided.status).toBe('Not counted: your last result — open Korvanta');
});

// Keys are lists joined by `|`. A part that was not there before raises the counter by one; a part
// that disappears, as in the third row, does not.
test.each([
  ['', 'denied', 1],
  ['denied', 'denied', 0],
  ['denied|void:x', 'void:x', 0],
  ['denied', 'wrongkey', 1],
  ['denied', '', 0],
])('from %j to %j the alert counter rises by %i', (before, now, by) => {
  expect(bumpAlertCounter(before, 5, now)).toBe(5 + by);
});
