/*
 * Runs recorded and typed scores through their separate checks and compares the verdicts, then
 * holds the generated score list against a brute-force search. The four rule sets at the top feed
 * both the table of cases and the list tests, so changing one shifts expectations in both.
 */
import { describe, expect, test } from 'vitest';
import { checkTeamScoreEntry, isValidTeamScore, legalScoreList, teamScoreLegality } from './teamScoreLegality';

const threes = { boards: 3, toWin: 2, lineup: 3, repick: false, countTo: 'played' } as const;
const fives = { boards: 5, toWin: 3, lineup: 5, repick: false, countTo: 'clinch' } as const;
const fivesPlayed = { ...fives, countTo: 'played' } as const;
/**
 * Five boards but a lineup of three: 2–0 is no result here because toWin is 3.
 */
const final = { boards: 5, toWin: 3, lineup: 3, repick: true, countTo: 'played' } as const;

// The two verdicts part where nobody has won yet: 1–0 of three boards is invalid as a record,
// since 1 is below toWin, but only short while it is being typed.
test.each([
  { rules: threes, stage: 'swiss', a: 2, b: 1, recorded: 'ok', typed: 'ok' },
  { rules: threes, stage: 'swiss', a: 2, b: 0, recorded: 'short', typed: 'short' },
  { rules: threes, stage: 'swiss', a: 1, b: 0, recorded: 'invalid', typed: 'short' },
  { rules: threes, stage: 'swiss', a: 4, b: 0, recorded: 'invalid', typed: 'illegal' },
  { rules: threes, stage: 'swiss', a: 1, b: 1, recorded: 'invalid', typed: 'illegal' },
  { rules: threes, stage: 'swiss', a: -1, b: 2, recorded: 'invalid', typed: 'illegal' },
  { rules: fives, stage: 'swiss', a: 3, b: 1, recorded: 'ok', typed: 'ok' },
  { rules: fives, stage: 'swiss', a: 2, b: 1, recorded: 'invalid', typed: 'short' },
  { rules: fivesPlayed, stage: 'swiss', a: 3, b: 0, recorded: 'short', typed: 'short' },
  { rules: threes, stage: 'knockout', a: 1, b: 2, recorded: 'ok', typed: 'ok' },
  { rules: threes, stage: 'knockout', a: 3, b: 0, recorded: 'invalid', typed: 'illegal' },
  { rules: final, stage: 'knockout', a: 2, b: 0, recorded: 'invalid', typed: 'illegal' },
] as const)('$stage $a–$b of $rules.boards boards: $recorded, typed $typed', ({ rules, stage, a, b, ...expected }) => {
  expect(teamScoreLegality(rules, stage, a, b)).toBe(expected.recorded);
  expect(checkTeamScoreEntry(rules, stage, a, b)).toBe(expected.typed);
});

test('half a board is illegal, a forfeit may end anywhere', () => {
  expect(checkTeamScoreEntry(threes, 'swiss', 1.5, 0)).toBe('illegal');
  // Without the forfeit flag the same 1–0 would be short, as 1 + 0 is less than 3 boards.
  expect(checkTeamScoreEntry(threes, 'swiss', 1, 0, true)).toBe('ok');
});

describe.each([threes, fives, fivesPlayed, final])('$boards boards, $toWin to win, $countTo', (rules) => {
  test.each(['swiss', 'knockout'] as const)('the list of legal %s scores holds every "ok" score once', (stage) => {
    // Covers 0–0 to 5–5, enough because no rule set has more than 5 boards; i = 8 gives [1, 2].
    const every = Array.from({ length: 36 }, (_, i): [number, number] => [Math.floor(i / 6), i % 6]);
    const ok = every.filter(([a, b]) => teamScoreLegality(rules, stage, a, b) === 'ok');
    const list = legalScoreList(rules, stage);
    // Sorting puts the list in the order of the grid, and a score listed twice would make the
    // arrays differ in length.
    expect(list.toSorted(([a, b], [c, d]) => a - c || b - d)).toEqual(ok);
    if (stage === 'swiss') expect(list.every(([a, b]) => isValidTeamScore(a, b, rules))).toBe(true);
  });
});

test('scores are listed from the clearest win to the clearest loss', () => {
  const text = legalScoreList(fives, 'swiss').map((score) => score.join('–'));
  // Scores that use all 5 boards come first, then those cut short by the clinch; the second half
  // mirrors the first in reverse.
  expect(text.join(', ')).toBe('5–0, 4–1, 3–2, 4–0, 3–1, 3–0, 0–3, 1–3, 0–4, 2–3, 1–4, 0–5');
});
