/*
 * Gives the short label of a team size and the match rules as ready sentences.
 */
import type { TeamSize } from '../model/event';

/** "3v3" or "5v5". */
export function teamSizeLabel(teamSize: number): string {
  return `${teamSize}v${teamSize}`;
}

/**
 * Board counts are written out here, so a change to TEAM_FORMATS doesn't reach these texts.
 */
export const TEAM_MATCH_RULES: Record<TeamSize, string> = {
  3: 'A team match is 3 boards (#1 vs #1, #2 vs #2, #3 vs #3), each first to 4 points, all 3 played.',
  5: 'A team match is 5 boards (#1 vs #1 … #5 vs #5), each first to 4 points, and first to 3 boards wins it: all 5 are played for the stats, and the judge may end the match once a team has 3.',
};
