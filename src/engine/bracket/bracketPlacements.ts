import { isPowerOfTwo } from '../../shared/powersOfTwo';
import type { EventConfig } from '../model/event';
import { DEFAULT_PLACEMENTS } from './nextPlacementRounds';

/** The place counts a top cut may play down to. */
export const PLACEMENT_STEPS: readonly number[] = [3, 4, 8, 16, 32, 64];

/** How many places a straight bracket plays out. */
export function bracketPlacements(
  config: Pick<EventConfig, 'placements'>,
  entryCount: number,
  elimination: 'single' | 'double',
): number {
  if (elimination === 'double') return 4;
  const most = entryCount >= 8 && isPowerOfTwo(entryCount) ? entryCount : 4;
  return Math.max(3, Math.min(config.placements ?? DEFAULT_PLACEMENTS, most));
}

/** How many places a top cut plays out. */
export function cutPlacements(topCut: number, placements = DEFAULT_PLACEMENTS): number {
  if (topCut < 4) return 3;
  return PLACEMENT_STEPS.findLast((step) => step <= topCut && step <= placements) ?? 3;
}
