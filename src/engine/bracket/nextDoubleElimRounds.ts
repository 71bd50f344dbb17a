import { isPowerOfTwo } from '../../shared/powersOfTwo';
import type { Bracket, EventState } from '../model/event';
import { matchLoser, matchWinner } from '../standings/matchResult';
import { firstRoundPairings } from './bracketSeedOrder';

/** A knockout round reduced to who won and who lost; both null until the match is final. */
export type BracketRoundView = {
  bracket: Bracket;
  roundNumber: number;
  matches: { winnerId: string | null; loserId: string | null }[];
};

export type KnockoutPairing = { playerAId: string; playerBId: string | null };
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

/**
 * Every round of a double elimination that can be paired now. Only a field of 2, 4, 8, … entries can start one.
 *
 * Another laptop may have paired rounds of a knockout of its own, so nothing rests on how many matches a round has: the
 * results tell who is still in, and whoever has no opponent goes on with a bye.
 */
export function nextDoubleElimRounds(
  seeds: readonly string[],
  bracketRounds: readonly BracketRoundView[],
): NextRound[] {
  const roundsOf = (wanted: Bracket) =>
    bracketRounds.filter(({ bracket }) => bracket === wanted).sort((a, b) => a.roundNumber - b.roundNumber);
  const [winners, losers, finals] = [roundsOf('winners'), roundsOf('losers'), roundsOf('grand_final')];
  if (winners.length === 0) {
    if (!isPowerOfTwo(seeds.length)) return [];
    return [{ bracket: 'winners', roundNumber: 1, pairings: doubleElimFirstRound(seeds) }];
  }

  const next: NextRound[] = [];
  const propose = (bracket: Bracket, before: BracketRoundView[], ids: readonly string[]) =>
    next.push({ bracket, roundNumber: (before.at(-1)?.roundNumber ?? 0) + 1, pairings: pairNeighbours(ids) });
  const unbeaten = stillIn(winners);
  const opening = finals[0]?.matches[0];
  if (opening) {
    const { winnerId, loserId } = opening;
    const haveBothLost = winnerId && loserId && unbeaten.has(loserId) && !unbeaten.has(winnerId);
    if (haveBothLost && finals.length === 1) propose('grand_final', finals, [loserId, winnerId]);
    return next;
  }
  const isOver = winners.every(isComplete) && unbeaten.size === 1;
  if (winners.every(isComplete) && !isOver) propose('winners', winners, [...unbeaten]);
  // Two entrants play one match: nobody is left for a losers bracket.
  const beaten = winners[0]!.matches.length > 1 ? nextLosers(winners, losers, unbeaten) : [];
  if (beaten.length > 1) propose('losers', losers, beaten);
  else if (beaten.length === 1 && isOver) propose('grand_final', finals, [...unbeaten, ...beaten]);
  return next;
}

/** Who plays the next losers round, each against their neighbour; nobody while some of them aren't known. */
function nextLosers(winners: BracketRoundView[], losers: BracketRoundView[], unbeaten: Set<string>): string[] {
  if (!losers.every(isComplete)) return [];
  const staying = [...stillIn(losers)].filter((id) => !unbeaten.has(id));
  // They play among themselves, and then against as many as fall down from the winners bracket.
  if (losers.length % 2 === 0 && staying.length > 1) return staying;

  const known = new Set([...unbeaten, ...losers.flatMap(playersOf)]);
  const falling: string[] = [];
  for (const round of winners) {
    if (falling.length >= (staying.length || 2)) break;
    if (!isComplete(round)) return [];
    for (const { loserId } of round.matches) {
      if (loserId === null || known.has(loserId)) continue;
      known.add(loserId);
      falling.push(loserId);
    }
  }
  if (staying.length === 0) return falling;
  if (falling.length < staying.length && unbeaten.size > 1) return [];
  // In reverse order, so that rematches wait as long as possible.
  falling.reverse();
  const places = Array.from({ length: Math.max(staying.length, falling.length) }, (_, place) => place);
  return places.flatMap((place) => [staying[place], falling[place]]).filter((id) => id !== undefined);
}

const playersOf = ({ matches }: BracketRoundView) => matches.flatMap(({ winnerId, loserId }) => [winnerId, loserId]);

/** Everybody who won their last match in these rounds; who has waited longest comes first. */
function stillIn(rounds: readonly BracketRoundView[]): Set<string> {
  const ids = new Set<string>();
  for (const { winnerId, loserId } of rounds.flatMap(({ matches }) => matches)) {
    for (const id of [winnerId, loserId]) if (id !== null) ids.delete(id);
    if (winnerId !== null) ids.add(winnerId);
  }
  return ids;
}

function pairNeighbours(ids: readonly string[]): KnockoutPairing[] {
  return ids.flatMap((playerAId, index) => (index % 2 === 0 ? [{ playerAId, playerBId: ids[index + 1] ?? null }] : []));
}

export function doubleElimFirstRound(seeds: readonly string[]): KnockoutPairing[] {
  return firstRoundPairings(seeds).map(({ playerAId, playerBId }) => ({ playerAId, playerBId }));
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
  return round && isComplete(round) ? round : undefined;
}

const isComplete = ({ matches }: BracketRoundView) =>
  matches.length > 0 && matches.every(({ winnerId }) => winnerId !== null);
