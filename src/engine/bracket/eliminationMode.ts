import type { EventConfig, EventState } from '../model/event';
import { isWinnersRoundOne } from '../model/findInEvent';

export const AUTO_DOUBLE_MIN_CUT = 8;
/** The fields a straight double-elimination bracket accepts. */
export const DOUBLE_ELIM_SIZES: readonly number[] = [4, 8, 16, 32, 64];

export function eliminationMode(config: Pick<EventConfig, 'elimination' | 'topCut'>): 'single' | 'double' {
  if (config.elimination !== 'auto') return config.elimination;
  return config.topCut >= AUTO_DOUBLE_MIN_CUT ? 'double' : 'single';
}

/**
 * How this knockout is played. What is drawn decides: only a double elimination names the bracket of its first round. Two
 * entrants play one match, whatever was chosen.
 */
export function knockoutMode(event: EventState): 'single' | 'double' {
  const first = event.rounds.find(isWinnersRoundOne);
  if (!first) return eliminationMode(event.config);
  return first.bracket && first.matches.length > 1 ? 'double' : 'single';
}

export function suggestedTopCut(playerCount: number): number {
  if (playerCount < 8) return 0;
  if (playerCount < 16) return 4;
  return playerCount < 32 ? 8 : 16;
}

export function isDoubleElimSize(entryCount: number): boolean {
  return DOUBLE_ELIM_SIZES.includes(entryCount);
}

export function nearestBracketSizes(entryCount: number): { below: number | null; above: number | null } {
  return {
    below: DOUBLE_ELIM_SIZES.findLast((size) => size < entryCount) ?? null,
    above: DOUBLE_ELIM_SIZES.find((size) => size > entryCount) ?? null,
  };
}
