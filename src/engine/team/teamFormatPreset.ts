import type { TeamFormat, TeamRankKey } from '../model/event';

/** Match wins always come first; the chain only parts teams with equally many. */
export const RANK_CHAIN_PRESETS = {
  A: ['board_diff', 'head_to_head'],
  B: ['head_to_head', 'point_diff', 'board_diff'],
  C: ['head_to_head', 'board_diff', 'point_diff'],
} as const satisfies Record<string, readonly TeamRankKey[]>;
export type RankChainPreset = keyof typeof RANK_CHAIN_PRESETS;

export function presetRankChain(preset: RankChainPreset = 'B'): TeamRankKey[] {
  return [...RANK_CHAIN_PRESETS[preset]];
}

export const TEAM_FORMAT_3V3: TeamFormat = {
  mode: 'team',
  teamSize: 3,
  reserves: 1,
  boards: 3,
  toWin: 2,
  advance: 2,
  koSize: 8,
  rankChain: presetRankChain(),
  countTo: 'played',
  forfeitScore: 'full',
  lineupScreen: true,
};

export const TEAM_FORMAT_5V5: TeamFormat = {
  ...TEAM_FORMAT_3V3,
  teamSize: 5,
  boards: 5,
  toWin: 3,
  rankChain: presetRankChain(),
  countTo: 'clinch',
};

/** Fills what the first format op of an event leaves out. Whoever changes a format starts from a copy. */
export const DEFAULT_TEAM_FORMAT = TEAM_FORMAT_3V3;

/** The knockout of a format that names no size. */
export const DEFAULT_KNOCKOUT_SIZE = 8;

export function teamFormatPreset(teamSize = 3): TeamFormat {
  return teamSize === 5 ? TEAM_FORMAT_5V5 : TEAM_FORMAT_3V3;
}

/** The boards that win a team match. */
export function teamFirstTo(teamSize = 3): 2 | 3 {
  return teamSize === 5 ? 3 : 2;
}
