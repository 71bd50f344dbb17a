import type { EventState, Match } from '../model/event';
import { matchLoser } from '../standings/matchResult';
import { knockoutRounds } from './knockoutRounds';

/**
 * Knockout matches whose loser stands in the next round: another desk paired it before it heard of a correction. What is
 * paired stays, so somebody has to talk to the players.
 */
export function losersWhoPlayOn(event: EventState): { match: Match; loserId: string }[] {
  const winners = knockoutRounds(event, 'winners');
  const losers = [...knockoutRounds(event, 'losers'), ...knockoutRounds(event, 'grand_final').slice(0, 1)];
  return [winners, losers].flatMap((rounds) =>
    rounds.slice(1).flatMap((next, index) => {
      const paired = new Set(next.matches.flatMap(({ playerAId, playerBId }) => [playerAId, playerBId]));
      return rounds[index]!.matches.flatMap((match) => {
        const loserId = matchLoser(event, match);
        return loserId !== null && paired.has(loserId) ? [{ match, loserId }] : [];
      });
    }),
  );
}
