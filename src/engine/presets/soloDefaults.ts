import { eliminationMode } from '../bracket/eliminationMode';
import { TIEBREAK_KEYS, type EventConfig, type TiebreakKey } from '../model/event';
import { DEFAULT_SCORING } from '../standings/scoring';

/** A 1v1 event as it starts. */
export function defaultTournamentConfig(overrides: Partial<EventConfig> = {}): EventConfig {
  return {
    swissRounds: 4,
    topCut: 4,
    elimination: 'single',
    scoring: structuredClone(DEFAULT_SCORING),
    tiebreakerChain: [...TIEBREAK_KEYS],
    championshipPoints: 4,
    ghostPlayer: false,
    placements: 3,
    ...overrides,
  };
}

/** Everybody meets everybody, so the strength of the opponents says nothing. */
export const ROUND_ROBIN_TIEBREAKERS: readonly TiebreakKey[] = ['head_to_head', 'game_diff'];

const SOLO_SHAPES = ['swiss', 'swiss_only', 'single', 'double'] as const;
/** The formats that a 1v1 event's configuration alone can tell apart. */
export type SoloShape = (typeof SOLO_SHAPES)[number];

export function isSoloShape(value: unknown): value is SoloShape {
  return SOLO_SHAPES.includes(value as SoloShape);
}

export function formatShape(config: EventConfig): SoloShape {
  if (config.bracketOnly) return eliminationMode(config);
  return config.topCut > 0 || config.autoTopCut ? 'swiss' : 'swiss_only';
}
