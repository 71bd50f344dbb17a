import { FINISH_TYPES, TIEBREAK_KEYS, type EventConfig, type TiebreakKey } from '../../../engine/model/event';
import { DEFAULT_SCORING } from '../../../engine/standings/scoring';

/** The part of an event's configuration that the scoring editor changes. */
export type ScoringOptions = Pick<EventConfig, 'scoring' | 'tiebreakerChain' | 'championshipPoints'> & {
  ghostPlayer: boolean;
};

export function defaultScoringOptions(chain: readonly TiebreakKey[] = TIEBREAK_KEYS): ScoringOptions {
  return {
    scoring: structuredClone(DEFAULT_SCORING),
    tiebreakerChain: [...chain],
    championshipPoints: 4,
    ghostPlayer: false,
  };
}

/** What every desk would refuse; null for a number that can be saved. */
export function wholeNumberProblem(value: number, least: 0 | 1): string | null {
  return Number.isSafeInteger(value) && value >= least ? null : `Type a whole number, ${least} or more.`;
}

export function canSaveScoring({ scoring, championshipPoints }: ScoringOptions): boolean {
  const points = [...FINISH_TYPES.map((finish) => scoring.finishPoints[finish]), championshipPoints];
  return points.every((value) => !wholeNumberProblem(value, 0)) && !wholeNumberProblem(scoring.firstTo, 1);
}
