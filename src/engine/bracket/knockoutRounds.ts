import type { Bracket, EventState, Match, Round } from '../model/event';
import { matchLoser, matchWinner } from '../standings/matchResult';

/** The rounds of one bracket, by round number. */
export function knockoutRounds(event: EventState, bracket: Bracket): Round[] {
  return event.rounds
    .filter((round) => round.stage === 'knockout' && (round.bracket ?? 'winners') === bracket)
    .sort((a, b) => a.roundNumber - b.roundNumber);
}

/** The number that the last round of the losers bracket has, or will have. */
export function losersFinalRound(event: EventState): number {
  const firstMatches = knockoutRounds(event, 'winners')[0]?.matches.length ?? 0;
  const winnersRounds = Math.round(Math.log2(Math.max(2, 2 * firstMatches)));
  if (winnersRounds > 1) return 2 * winnersRounds - 2;
  return knockoutRounds(event, 'losers').at(-1)?.roundNumber ?? 0;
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
