import { TEAM_SIZES, type TeamFormat, type TeamRankKey, type TeamSize } from '../model/event';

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

/** What an event of each size starts with. */
export const TEAM_FORMATS: Record<TeamSize, TeamFormat> = {
  3: TEAM_FORMAT_3V3,
  5: { ...TEAM_FORMAT_3V3, teamSize: 5, boards: 5, toWin: 3, rankChain: presetRankChain(), countTo: 'clinch' },
};

/** Also from a text; 3 for what is no size of a team. */
export const asTeamSize = (value: unknown): TeamSize => TEAM_SIZES.find((size) => size === Number(value)) ?? 3;

/** Fills what the first format op of an event leaves out. Whoever changes a format starts from a copy. */
export const DEFAULT_TEAM_FORMAT = TEAM_FORMAT_3V3;

/** The knockout of a format that names no size. */
export const DEFAULT_KNOCKOUT_SIZE = 8;
