/*
 * Finds a match by id and gathers what the desk needs to name its place in the event, or gives
 * null when no round holds it.
 */
import type { Bracket, EventState, Match, Stage } from '../../../engine/model/event';
import { roundOfMatch } from '../../../engine/team/boardRules';

export type MatchPlace = {
  match: Match;
  stage: Stage;
  roundNumber: number;
  bracket: Bracket;
  /** The matches of its round. */
  roundSize: number;
};

export function locateMatch(event: EventState, matchId: string): MatchPlace | null {
  const round = roundOfMatch(event, matchId);
  const match = round?.matches.find(({ id }) => id === matchId);
  if (!round || !match) return null;
  // A round without a bracket counts as winners, so callers never meet undefined.
  const { stage, roundNumber, bracket = 'winners', matches } = round;
  return { match, stage, roundNumber, bracket, roundSize: matches.length };
}
