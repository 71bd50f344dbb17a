import type { OpType } from './op';

/** Ops that other desks may race: the desk syncs at once after appending one. */
export const STRUCTURAL_OP_TYPES = [
  'PAIR_ROUND',
  'START_TOPCUT',
  'UNPAIR_ROUND',
  'STEP_BACK_ROUND',
  'CROWN_CHAMPION',
  'SET_BROADCAST',
  'SET_FORMAT',
  'SET_TEAM',
  'TEAM_NOTE',
  'SET_PHASES',
  'WALKOVER',
  'SET_RANK_RULE',
  'SET_PLACE_RULE',
  'SET_FINAL_BO',
  'SET_CLINCH_RULE',
] as const satisfies readonly OpType[];

/** A live score is no result yet. */
export function isResultOp(type: string, payload: object): boolean {
  if (type === 'SET_RESULT') return !('final' in payload) || payload.final !== false;
  return type === 'ENTER_GAME_RESULT' || type === 'AMEND_RESULT';
}

export function isResultOrTapOp(type: string, payload: object): boolean {
  return type === 'SCORE_DELTA' || isResultOp(type, payload);
}

/** A switch to or from a straight bracket. */
export function isBracketOnlyConfigOp(type: string, payload: object): boolean {
  if (type !== 'UPDATE_CONFIG' || !('config' in payload)) return false;
  const { config } = payload;
  return typeof config === 'object' && config !== null && 'bracketOnly' in config;
}
