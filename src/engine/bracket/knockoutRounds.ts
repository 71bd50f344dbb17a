import type { Bracket, EventState, Match, Round } from '../model/event';
import { matchLoser, matchWinner } from '../standings/matchResult';

/** The rounds of one bracket, by round number. */
export function knockoutRounds(event: EventState, bracket: Bracket): Round[] {
  return event.rounds
    .filter((round) => round.stage === 'knockout' && (round.bracket ?? 'winners') === bracket)
    .sort((a, b) => a.roundNumber - b.roundNumber);
}

export function hasKnockout(event: EventState): boolean {
  return event.rounds.some((round) => round.stage === 'knockout');
}

/** Winner and loser of a round that has one match and played it. */
export function decidedFinal(
  event: EventState,
  round: Round | undefined,
): { winnerId: string; loserId: string } | null {
  const match: Match | undefined = round?.matches.length === 1 ? round.matches[0] : undefined;
  const winnerId = match ? matchWinner(event, match) : null;
  const loserId = match ? matchLoser(event, match) : null;
  return winnerId !== null && loserId !== null ? { winnerId, loserId } : null;
}
