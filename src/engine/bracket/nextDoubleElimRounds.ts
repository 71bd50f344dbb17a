/*
 * Works out from the results which later rounds of a double elimination are missing and can be
 * paired. It goes through the winners bracket, the losers bracket, the grand final and its reset,
 * and proposes a round only when the rounds that feed it are fully decided. The proposals are
 * returned, not added to the event, so a round that rests on one of them has to wait for a later
 * call.
 */
import { isPowerOfTwo } from '../../shared/powersOfTwo';
import type { Bracket, EventState } from '../model/event';
import { isWinnersRoundOne } from '../model/findInEvent';
import { pairAdjacent } from '../pairing/swissRoundPairings';
import { matchLoser, matchWinner } from '../standings/matchResult';
import type { KnockoutPairing } from './bracketSeedOrder';
import { knockoutRounds } from './knockoutRounds';

export type NextRound = { bracket: Bracket; roundNumber: number; pairings: KnockoutPairing[] };

/** Every later round of a double elimination that can be paired now. Only a field of 4, 8, … entries can play one. */
export function nextDoubleElimRounds(event: EventState): NextRound[] {
  const firstMatches = event.rounds.find(isWinnersRoundOne)?.matches.length ?? 0;
  if (!isPowerOfTwo(firstMatches)) return [];

  const next: NextRound[] = [];
  // A pair with one gap lets the other entry go on alone, at side a. A pair of two gaps is
  // dropped, and a round with no pair left is not proposed.
  const propose = (bracket: Bracket, roundNumber: number, pairs: [string | null, string | null][]) => {
    const pairings = pairs.flatMap(([a, b]) => {
      const playerAId = a ?? b;
      // Where two laptops went on from different results, somebody may stand at both sides.
      return playerAId === null ? [] : [{ playerAId, playerBId: playerAId === b ? null : b }];
    });
    if (pairings.length > 0) next.push({ bracket, roundNumber, pairings });
  };
  const findRound = (bracket: Bracket, roundNumber: number) =>
    knockoutRounds(event, bracket).find((round) => round.roundNumber === roundNumber);
  const isMissing = (bracket: Bracket, roundNumber: number) => !findRound(bracket, roundNumber);
  // Undefined stands for a round that is not there, or has a match without a winner. One open
  // match so holds back everything that follows from its round.
  const playedMatches = (bracket: Bracket, roundNumber: number) => {
    const { matches = [] } = findRound(bracket, roundNumber) ?? {};
    return matches.length > 0 && matches.every((match) => matchWinner(event, match) !== null) ? matches : undefined;
  };
  const winnersOf = (bracket: Bracket, roundNumber: number) =>
    playedMatches(bracket, roundNumber)?.map((match) => matchWinner(event, match));
  const losersOf = (roundNumber: number) =>
    playedMatches('winners', roundNumber)?.map((match) => matchLoser(event, match));

  // Four first matches mean log2(8) = 3 winners rounds and 2 * 3 - 2 = 4 losers rounds.
  const winnersRounds = Math.log2(2 * firstMatches);
  const losersRounds = 2 * winnersRounds - 2;
  for (let round = 2; round <= winnersRounds; round++) {
    const winners = winnersOf('winners', round - 1);
    if (winners && isMissing('winners', round)) propose('winners', round, pairAdjacent(winners));
  }
  for (let round = 1; round <= losersRounds; round++) {
    if (!isMissing('losers', round)) continue;
    const staying = round === 1 ? losersOf(1) : winnersOf('losers', round - 1);
    if (!staying) continue;
    // In odd rounds the losers bracket plays among itself and halves. In even rounds each survivor
    // meets someone falling from the winners bracket: round 2 takes the losers of winners round 2,
    // round 4 those of winners round 3.
    if (round % 2 === 1) {
      propose('losers', round, pairAdjacent(staying));
      continue;
    }
    // Those who fall down now come in reverse order, so that rematches wait as long as possible.
    const falling = losersOf(round / 2 + 1)?.reverse();
    if (falling) {
      propose(
        'losers',
        round,
        staying.map((id, index) => [id, falling[index] ?? null]),
      );
    }
  }

  const fromWinners = winnersOf('winners', winnersRounds)?.[0];
  const fromLosers = winnersOf('losers', losersRounds)?.[0];
  // The unbeaten entry must be at side a. The reset below and crossedMatches both tell the two
  // apart by their side.
  if (fromWinners && fromLosers && isMissing('grand_final', 1)) propose('grand_final', 1, [[fromWinners, fromLosers]]);
  const opening = playedMatches('grand_final', 1)?.[0];
  // Side b came from the losers bracket: with its win both have lost once.
  if (opening && matchWinner(event, opening) === opening.playerBId && isMissing('grand_final', 2)) {
    propose('grand_final', 2, [[opening.playerAId, opening.playerBId]]);
  }
  return next;
}
