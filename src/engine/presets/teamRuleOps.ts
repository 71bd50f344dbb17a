import type { EventState, TeamFormat } from '../model/event';
import { hasKnockout, isTeamEvent } from '../model/findInEvent';
import type { OpDraft } from '../ops/formats';

/** A board difference after the point difference has a say. */
export function rankRuleOp(): OpDraft<'SET_RANK_RULE'> {
  return { type: 'SET_RANK_RULE', payload: { bdAfterPd: 'decides' } };
}

/** Boards count in the order played, up to the one that won the match. */
export function clinchRuleOp(): OpDraft<'SET_CLINCH_RULE'> {
  return { type: 'SET_CLINCH_RULE', payload: { clinchRule: 'order' } };
}

/** The rules every new team event switches on. Where all boards count, there is no clinch to have a rule for. */
export function teamRuleOps({ countTo }: Pick<TeamFormat, 'countTo'>): OpDraft[] {
  return countTo === 'clinch' ? [rankRuleOp(), clinchRuleOp()] : [rankRuleOp()];
}

/** Goes before the crowning of a team event that played a knockout; null when it is not needed. */
export function placeRuleOpIfNeeded(event: EventState): OpDraft<'SET_PLACE_RULE'> | null {
  if (!isTeamEvent(event) || event.format.koPlaces === 'round' || !hasKnockout(event)) return null;
  return { type: 'SET_PLACE_RULE', payload: { koPlaces: 'round' } };
}

export function finalBestOfOp(bestOf: 3 | 5): OpDraft<'SET_FINAL_BO'> {
  return { type: 'SET_FINAL_BO', payload: { finalBo: bestOf } };
}
