import type { FirstPhase } from '../model/event';
import type { OpType } from './op';

const TEAM_FLAG_OP_TYPES: readonly string[] = [
  'PAIR_ROUND',
  'UNPAIR_ROUND',
  'RESEED',
  'UPDATE_CONFIG',
  'CROWN_CHAMPION',
  'AWARD_POINTS',
  'SET_BROADCAST',
] satisfies OpType[];

/** Adds to an own op what kind of event it was made for, so that a desk that sees another kind can refuse it. */
export function decorateOpPayload(
  type: OpType,
  payload: object,
  isTeamEvent: boolean,
  firstPhase?: FirstPhase | null,
): Record<string, unknown> {
  const team = isTeamEvent && TEAM_FLAG_OP_TYPES.includes(type);
  const phase = firstPhase && type === 'UPDATE_CONFIG' && !('ph' in payload);
  return { ...payload, ...(team && { team: true }), ...(phase && { ph: firstPhase }) };
}
