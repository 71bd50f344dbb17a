/*
 * Wording for the team match dialog: titles, rules, warnings and the questions asked before a
 * result is overwritten or forfeited. Apart from the title, which asks the event whether its group
 * stage is a Swiss one, the texts depend only on the values handed in. Nothing here checks whether
 * a text applies; that is up to the caller.
 */
import type { EventState, Stage } from '../../../engine/model/event';
import { roundName } from '../../../engine/bracket/roundLabels';
import type { LineupWarning } from '../../../engine/team/lineupRules';
import { groupLetter } from '../../../engine/team/groupLetter';
import { isTeamSwiss } from '../../../engine/team/teamGroups';
import type { MatchBoardRules } from '../../../engine/team/teamScoreLegality';
import type { MatchJudge } from '../../store/judges/judgeRegistries';
import type { MatchPlace } from './locateMatch';

export const KNOCKOUT_STARTED_TEXT =
  '⚠ The knockout has already started. Changing this group result updates the standings, but the bracket stays as it was seeded — use “Undo start” on the Knockout tab (only while no knockout match has begun) to re-seed.';

export const MATCH_GONE_TEXT =
  'This match is not played any more: another laptop took its round back, or one of its teams withdrew. What you had not saved went with it.';

export function matchTitle(event: EventState, { match, stage, roundNumber, bracket, roundSize }: MatchPlace): string {
  if (stage === 'swiss') {
    // Only a match without a group in a team Swiss event gets the Swiss title; any other match
    // without a group falls through to “Group ?”.
    if (match.g === undefined && isTeamSwiss(event)) return `Swiss · Round ${roundNumber}`;
    return `Group ${match.g === undefined ? '?' : groupLetter(match.g)} · Round ${roundNumber}`;
  }
  // The round is named by how many matches it has, not by its number; the bronze match is caught
  // first, as its size would give it another round's name.
  return bracket === 'bronze' ? '3rd place' : `Knockout · ${roundName(roundSize)}`;
}

/** When the match is over, beside the scores to choose from. */
export function endRuleText({ boards, toWin, repick, countTo }: MatchBoardRules, stage: Stage): string {
  // Boards to win end a knockout match; in the other stages the same number only matters under
  // 'clinch', where play may go on.
  if (stage === 'knockout') {
    return repick ? `the final ends at ${toWin} boards (best of ${boards})` : `the match ends at ${toWin} boards`;
  }
  return countTo === 'clinch'
    ? `every board is played for the stats; the match may end once a team has ${toWin}`
    : `all ${boards} boards are played`;
}

/**
 * Expects at least one board left over. With 2–0 of 3 boards, 3 - 2 - 0 = 1 gives “Ended at 2 —
 * the last board skipped”; with 3–1 of 7 it reads “the last 3 boards”.
 */
export function skippedBoardsText(a: number, b: number, boards: number): string {
  const skipped = boards - a - b;
  return `Ended at ${Math.max(a, b)} — the last ${skipped === 1 ? 'board' : `${skipped} boards`} skipped`;
}

/**
 * Each text is the rest of a sentence, so a player's name has to stand before it. The Record type
 * makes a new kind of warning fail to compile until it has a text.
 */
export const LINEUP_WARNING_TEXTS: Record<LineupWarning['kind'], string> = {
  reserve: 'is not one of the 3 who played boards 1–3 (the reserve) — not allowed in a best-of-5 final.',
  third: 'plays a third board — nobody plays more than twice.',
};

export const judgeIsScoringQuestion = ({ name, offline }: MatchJudge) =>
  [
    `${name} is scoring this match on a tablet${offline ? ' (their tablet is offline right now)' : ''} and hasn't confirmed it.`,
    'A board still being played there is DISCARDED, and this becomes the result.',
    'Enter the result here anyway?',
  ].join('\n\n');

/**
 * Ends with an open line for the reason, so it suits a prompt that takes typed text rather than a
 * yes or no.
 */
export const forfeitQuestion = (winner: string, loser: string, boards: number) =>
  [
    `Forfeit: ${winner} wins ${boards}–0 and ${loser} gets 0. No battle points or finishes are recorded.`,
    'Reason (e.g. "no-show", "only 2 players"):',
  ].join('\n\n');
