import { isPowerOfTwo } from '../../shared/powersOfTwo';
import type { Bracket, EventState } from '../model/event';
import { pairAdjacent } from '../pairing/swissRoundPairings';
import { matchLoser, matchWinner } from '../standings/matchResult';
import { firstRoundPairings, type KnockoutPairing } from './bracketSeedOrder';

/** A knockout round reduced to who won and who lost; both null until the match is final. */
export type BracketRoundView = {
  bracket: Bracket;
  roundNumber: number;
  matches: { winnerId: string | null; loserId: string | null }[];
};

export type NextRound = { bracket: Bracket; roundNumber: number; pairings: KnockoutPairing[] };

export function bracketRoundsView(event: EventState): BracketRoundView[] {
  return event.rounds
    .filter((round) => round.stage === 'knockout')
    .map(({ bracket = 'winners', roundNumber, matches }) => ({
      bracket,
      roundNumber,
      matches: matches.map((match) => ({ winnerId: matchWinner(event, match), loserId: matchLoser(event, match) })),
    }));
}

/** Every round of a double elimination that can be paired now. Only a field of 2, 4, 8, … entries can play one. */
export function nextDoubleElimRounds(
  seeds: readonly string[],
  bracketRounds: readonly BracketRoundView[],
): NextRound[] {
  const first = findRound(bracketRounds, 'winners', 1);
  // The field is the one that started: somebody may have dropped since.
  const fieldSize = first ? 2 * first.matches.length : seeds.length;
  if (!isPowerOfTwo(fieldSize)) return [];
  if (bracketRounds.length === 0) {
    return [{ bracket: 'winners', roundNumber: 1, pairings: firstRoundPairings(seeds) }];
  }

  const next: NextRound[] = [];
  const propose = (bracket: Bracket, roundNumber: number, pairs: [string | null, string | null][]) => {
    const pairings = pairs.flatMap(([a, b]) => {
      const playerAId = a ?? b;
      // Where two laptops went on from different results, somebody may stand at both sides.
      return playerAId === null ? [] : [{ playerAId, playerBId: playerAId === b ? null : b }];
    });
    if (pairings.length > 0) next.push({ bracket, roundNumber, pairings });
  };
  const isMissing = (bracket: Bracket, roundNumber: number) => !findRound(bracketRounds, bracket, roundNumber);
  const winnersOf = (bracket: Bracket, roundNumber: number) =>
    completeRound(bracketRounds, bracket, roundNumber)?.matches.map((match) => match.winnerId);
  const losersOf = (roundNumber: number) =>
    completeRound(bracketRounds, 'winners', roundNumber)?.matches.map((match) => match.loserId);

  const winnersRounds = Math.log2(fieldSize);
  const losersRounds = 2 * winnersRounds - 2;
  for (let round = 2; round <= winnersRounds; round++) {
    const winners = winnersOf('winners', round - 1);
    if (winners && isMissing('winners', round)) propose('winners', round, pairAdjacent(winners));
  }
  for (let round = 1; round <= losersRounds; round++) {
    if (!isMissing('losers', round)) continue;
    const staying = round === 1 ? losersOf(1) : winnersOf('losers', round - 1);
    if (!staying) continue;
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
  if (fromWinners && fromLosers) {
    const opening = completeRound(bracketRounds, 'grand_final', 1)?.matches[0];
    const isReset = opening?.winnerId === fromLosers && isMissing('grand_final', 2);
    if (isMissing('grand_final', 1)) propose('grand_final', 1, [[fromWinners, fromLosers]]);
    else if (isReset) propose('grand_final', 2, [[opening.loserId, fromLosers]]);
  }
  return next;
}

export function winnersBracketChampion(bracketRounds: readonly BracketRoundView[]): string | null {
  const numbers = bracketRounds.filter((round) => round.bracket === 'winners').map((round) => round.roundNumber);
  return completeRound(bracketRounds, 'winners', Math.max(...numbers))?.matches[0]?.winnerId ?? null;
}

/** Null while the grand final or its reset is due. */
export function doubleElimChampion(bracketRounds: readonly BracketRoundView[]): string | null {
  const onlyMatch = findRound(bracketRounds, 'winners', 1)?.matches;
  // Two entrants play one match: nobody is left for a losers bracket.
  if (onlyMatch?.length === 1) return onlyMatch[0]!.winnerId;
  const opening = completeRound(bracketRounds, 'grand_final', 1)?.matches[0]?.winnerId ?? null;
  if (opening === null) return null;
  if (findRound(bracketRounds, 'grand_final', 2)) {
    return completeRound(bracketRounds, 'grand_final', 2)?.matches[0]?.winnerId ?? null;
  }
  const unbeaten = winnersBracketChampion(bracketRounds);
  return unbeaten === null || unbeaten === opening ? opening : null;
}

function findRound(rounds: readonly BracketRoundView[], bracket: Bracket, roundNumber: number) {
  return rounds.find((round) => round.bracket === bracket && round.roundNumber === roundNumber);
}

function completeRound(rounds: readonly BracketRoundView[], bracket: Bracket, roundNumber: number) {
  const round = findRound(rounds, bracket, roundNumber);
  return round && round.matches.length > 0 && round.matches.every((match) => match.winnerId !== null)
    ? round
    : undefined;
}
