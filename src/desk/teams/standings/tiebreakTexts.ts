/*
 * Supplies the sentences that explain tiebreak rules, open ties and how places are decided. Most
 * of the functions choose between wordings by one question, whether board difference placed below
 * point difference counts in this event. They leave the answer to the helpers of rankChain, so the
 * texts follow the engine's rules instead of repeating them.
 */
import type { TeamFormat, TeamRankKey } from '../../../engine/model/event';
import { hasInertBoardDiff, inertBoardDiffMatters, isBoardDiffAfterPointDiff } from '../../../engine/team/rankChain';
import type { TieClass } from '../../../engine/team/tieClasses';

/**
 * As a Record over TeamRankKey, this fails to compile when a rule is added without a hint.
 */
const RANK_RULE_HINTS: Record<TeamRankKey, string> = {
  head_to_head: 'wins among the tied teams',
  board_diff: 'boards won − boards lost',
  point_diff: 'battle points for − against',
};

/** `decides`: a board difference below the point difference still parts teams. */
export function rankRuleHint(chain: readonly TeamRankKey[], index: number, decides: boolean): string {
  const hint = RANK_RULE_HINTS[chain[index]!];
  if (!isBoardDiffAfterPointDiff(chain, index)) return hint;
  if (!decides) return 'only if battle points are missing';
  const standIn = 'also stands in when battle points are missing';
  return index === chain.length - 1 ? `the last tiebreaker (${hint}) · ${standIn}` : `${hint} · ${standIn}`;
}

/**
 * Asks about these very rows, so board difference is mentioned only when it matters among them.
 * stillTiedTeamsText has no rows and goes by the format alone.
 */
export function tiedOnEverythingText(format: TeamFormat, rows: readonly { boardDiff: number }[]): string {
  return inertBoardDiffMatters(format, rows)
    ? 'tied on everything but board difference (not counted after point difference in this event)'
    : 'tied on everything';
}

export function stillTiedTeamsText(format: TeamFormat): string {
  return hasInertBoardDiff(format)
    ? 'teams still tied (board difference does not count after point difference in this event — set the tiebreak order below to make it count)'
    : 'teams tied on everything';
}

/** What becomes of teams that no rule parts; stands below the order of the rules. */
export function stillTiedText(noKnockout: boolean, format: TeamFormat): string {
  // Has no full stop in either wording, because both endings below carry the sentence on with "→".
  const tied = hasInertBoardDiff(format)
    ? 'Still tied after that — in this event board difference does not count after point difference, so teams level on point difference stay tied whatever their board difference (tap a preset or ▲▼ above to make it count)'
    : 'Still tied after that (the same on everything)';
  // Without a knockout the organizer's order settles final places and the champion; with one it
  // also settles who goes through and the seeding. Both endings name team number as the fallback.
  return noKnockout
    ? `${tied} → once every round is in, you put those teams in order with ▲▼ on the standings: every place is final, and 1st is the champion. Until you do, team number decides.`
    : `${tied} → once every round is in, you put those teams in order with ▲▼ on the standings: it decides who goes through, the seeding, and the final places of the teams that miss the knockout. Until you do, team number decides.`;
}

/**
 * Keyed by TieClass, so a new class needs a text before this compiles.
 */
export const TIE_CLASS_TEXTS: Record<TieClass, string> = {
  cut: 'you decide who goes through (▲▼); until then team number decides',
  seed: 'you decide the seeding (▲▼); until then team number decides',
  first: 'you decide who finishes 1st (▲▼); until then team number decides',
  places: 'you decide their final places (▲▼); until then team number decides',
};

export function standingsDecideText(groupCount: number, isSwiss: boolean): string {
  // Comes first, so the number of groups plays no part for a Swiss event.
  if (isSwiss) {
    return 'The Swiss table decides: 1st is the champion and every place follows the table — match wins (a bye counts as a win), then the tiebreak below, then your order for a tie still level.';
  }
  // Compares across brackets with rates instead of totals. A count of 1 or less falls through to
  // the single-bracket text.
  if (groupCount > 1) {
    return `${groupCount} brackets: every bracket winner places above every runner-up, and so on. Inside a band: win % → board difference per match → point difference per match → your order for a tie still level. One bracket (everyone plays everyone) is the simplest.`;
  }
  return 'One bracket: the table decides. 1st is the champion and every place follows the table — match wins, then the tiebreak below, then your order for a tie still level.';
}
