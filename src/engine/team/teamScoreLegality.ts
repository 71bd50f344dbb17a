import type { EventState, Match, Stage, TeamFormat } from '../model/event';
import { matchResult } from '../standings/matchResult';
import { boardRulesOfMatch, type BoardRules } from './boardRules';

export type MatchBoardRules = BoardRules & { countTo: TeamFormat['countTo'] };
export type TeamScoreLegality = 'ok' | 'short' | 'invalid';
export type TeamScoreEntryLegality = 'ok' | 'short' | 'illegal';
type Limits = Pick<BoardRules, 'boards' | 'toWin'>;

export function matchBoardRules(event: EventState, matchId: string): MatchBoardRules {
  return { ...boardRulesOfMatch(event, matchId), countTo: event.format?.countTo ?? 'played' };
}

/** Whether the table counts a score: one side won enough boards, and no more were played than there are. */
export function isValidTeamScore(ta: number, tb: number, { boards, toWin }: Limits): boolean {
  if (!Number.isInteger(ta) || !Number.isInteger(tb) || ta < 0 || tb < 0 || ta === tb) return false;
  return Math.max(ta, tb) >= toWin && ta + tb <= boards;
}

/** A knockout match ends with the board that decides it. */
export function isKnockoutScore({ toWin }: Limits, a: number, b: number): boolean {
  return Math.max(a, b) === toWin && Math.min(a, b) < toWin;
}

/** A recorded result. "short": valid, but the match ended before all its boards were played. */
export function teamScoreLegality(rules: MatchBoardRules, stage: Stage, a: number, b: number): TeamScoreLegality {
  if (a === b || a < 0 || b < 0) return 'invalid';
  if (stage === 'knockout') return isKnockoutScore(rules, a, b) ? 'ok' : 'invalid';
  if (a + b > rules.boards || Math.max(a, b) < rules.toWin) return 'invalid';
  return a + b === rules.boards || rules.countTo === 'clinch' ? 'ok' : 'short';
}

export function teamResultLegality(
  rules: MatchBoardRules,
  stage: Stage,
  event: EventState,
  match: Match,
): TeamScoreLegality | null {
  if (match.status !== 'final' || match.isBye) return null;
  if (match.wo) return 'ok';
  const { a, b } = matchGamePoints(event, match);
  return teamScoreLegality(rules, stage, a, b);
}

/** In a team event the game points are the boards won. */
export function matchGamePoints(event: EventState, match: Match): { a: number; b: number; winnerId: string | null } {
  const { aGamePoints, bGamePoints, winnerId } = matchResult(match, event.config.scoring);
  return { a: aGamePoints, b: bGamePoints, winnerId: match.status === 'final' ? winnerId : null };
}

/**
 * A score somebody typed or confirmed. Unlike a recorded one, it may still be on its way: a score that nobody has won
 * yet is only "short". A forfeited match may end with any boards.
 */
export function checkTeamScoreEntry(
  rules: BoardRules & Partial<MatchBoardRules>,
  stage: Stage,
  a: number,
  b: number,
  forfeit = false,
  countTo = rules.countTo ?? 'played',
): TeamScoreEntryLegality {
  if (!Number.isInteger(a) || !Number.isInteger(b) || a < 0 || b < 0 || a === b) return 'illegal';
  if (stage === 'knockout') return isKnockoutScore(rules, a, b) ? 'ok' : 'illegal';
  if (a + b > rules.boards) return 'illegal';
  const clinched = countTo === 'clinch' && Math.max(a, b) >= rules.toWin;
  return a + b === rules.boards || forfeit || clinched ? 'ok' : 'short';
}

/** Every score that `teamScoreLegality` calls "ok", from A's clearest win to B's. */
export function legalScoreList({ boards, toWin, countTo }: MatchBoardRules, stage: Stage): [a: number, b: number][] {
  const wins: [number, number][] = [];
  if (stage === 'knockout') {
    for (let b = 0; b < toWin; b++) wins.push([toWin, b]);
  } else {
    for (let a = boards; a > boards - a; a--) wins.push([a, boards - a]);
    for (let a = boards - 1; countTo === 'clinch' && a >= toWin; a--) {
      for (let b = boards - a - 1; b >= 0; b--) wins.push([a, b]);
    }
  }
  return [...wins, ...wins.map(([a, b]): [number, number] => [b, a]).reverse()];
}

/** What to tell the desk when a judge confirmed a score that was not "ok"; null when there is nothing to add. */
export function oddScoreWarning(
  { boards, toWin, repick }: BoardRules,
  stage: Stage,
  a: number,
  b: number,
  verdict: TeamScoreEntryLegality,
): string | null {
  const confirmed = `confirmed ${a}–${b}`;
  if (verdict === 'short') return `${confirmed} before every board was played (an out-of-date judge page?)`;
  if (stage !== 'knockout') return null;
  return repick
    ? `${confirmed} — this final is best of ${boards} (first to ${toWin}): a judge page that thinks it is best of 3?`
    : `${confirmed} — a knockout match here ends at ${toWin} boards (an out-of-date judge page?)`;
}

/** The boards a forfeit gives the winner; the other side gets none. */
export function forfeitWinnerBoards({ boards, toWin }: Limits, stage: Stage): number {
  return stage === 'knockout' ? toWin : boards;
}
