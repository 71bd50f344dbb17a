import type { TeamFormat, TeamRankKey } from '../model/event';
import { RANK_CHAIN_PRESETS, type RankChainPreset } from './teamFormatPreset';

/** What put a team ahead of the next one: a key of the chain, the organizer's order, or just the team number. */
export type TeamDecidingKey = TeamRankKey | 'tie_order' | 'team_no';

export const RANK_KEY_LABELS: Record<TeamDecidingKey, { abbr: string; label: string }> = {
  board_diff: { abbr: 'BD', label: 'Board difference' },
  head_to_head: { abbr: 'H2H', label: 'Head-to-head' },
  point_diff: { abbr: 'PD', label: 'Point difference' },
  tie_order: { abbr: 'TO', label: 'Decided by the TO' },
  team_no: { abbr: 'T#', label: 'Tied: TO decides' },
};

/** The keys as the explanation of a place names them. */
export const DIFF_KEY_WORDS: Record<TeamRankKey, string> = {
  board_diff: 'board diff',
  head_to_head: 'head-to-head',
  point_diff: 'point diff',
};

export function rankChainPreset(chain: readonly TeamRankKey[]): RankChainPreset | null {
  const names = Object.keys(RANK_CHAIN_PRESETS) as RankChainPreset[];
  return names.find((name) => RANK_CHAIN_PRESETS[name].join() === chain.join()) ?? null;
}

/** Null when there is nothing to swap with. */
export function swapChainItems<Item>(list: readonly Item[], i: number, delta: number): Item[] | null {
  const j = i + delta;
  if (!(i in list) || !(j in list)) return null;
  const swapped = [...list];
  [swapped[i], swapped[j]] = [list[j]!, list[i]!];
  return swapped;
}

export function isBoardDiffAfterPointDiff(chain: readonly TeamRankKey[], i: number): boolean {
  return chain[i] === 'board_diff' && chain.slice(0, i).includes('point_diff');
}

/** Otherwise the point difference, where it is known, leaves no say to a later board difference. */
export function boardDiffDecides(format: Pick<TeamFormat, 'bdAfterPd'>): boolean {
  return format.bdAfterPd === 'decides';
}

export function hasInertBoardDiff(format: Pick<TeamFormat, 'bdAfterPd' | 'rankChain'>): boolean {
  const chain = format.rankChain;
  return !boardDiffDecides(format) && chain.some((_key, i) => isBoardDiffAfterPointDiff(chain, i));
}

export function inertBoardDiffMatters(
  format: Pick<TeamFormat, 'bdAfterPd' | 'rankChain'>,
  rows: readonly { boardDiff: number }[],
): boolean {
  return hasInertBoardDiff(format) && new Set(rows.map((row) => row.boardDiff)).size > 1;
}
