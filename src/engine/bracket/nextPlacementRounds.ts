/*
 * Finds the play-offs that can be paired for the losers of the early rounds of a single
 * elimination. The losers of a winners round enter as one group, and each group splits after its
 * round into winners and losers, who play on for the better and the worse half of its places. The
 * walk follows the rounds already paired and stops at the first one that is missing or not fully
 * decided.
 */
import { isPowerOfTwo } from '../../shared/powersOfTwo';
import type { EventState, Match } from '../model/event';
import { isWinnersRoundOne } from '../model/findInEvent';
import { pairAdjacent } from '../pairing/swissRoundPairings';
import { matchLoser, matchWinner } from '../standings/matchResult';
import type { KnockoutPairing } from './bracketSeedOrder';
import { knockoutMode } from './eliminationMode';
import { knockoutRounds } from './knockoutRounds';

export type PlacementRound = { placementBase: number; matchCount: number; pairings: KnockoutPairing[] };

/** Places played out when the event doesn't say: the final and the match for third. */
export const DEFAULT_PLACEMENTS = 3;

export function placementRoundNumber(base: number, matchCount: number): number {
  // For base 4 the round with two matches gets 402 and the deciding match 401, so rounds with the
  // same base keep different numbers.
  return base * 100 + matchCount;
}

/** The play-offs for 5th place and below that can be paired now; base 4 decides the places after the 4th. */
export function nextPlacementRounds(event: EventState): PlacementRound[] {
  const placements = event.config.placements ?? DEFAULT_PLACEMENTS;
  const firstRound = event.rounds.find(isWinnersRoundOne);
  if (knockoutMode(event) !== 'single' || placements < 5) return [];
  if (!firstRound || !isPowerOfTwo(2 * firstRound.matches.length)) return [];

  const playOffs = knockoutRounds(event, 'placement');
  const next: PlacementRound[] = [];
  // The group plays for the places from placementBase + 1 on, one for each player. Four players at
  // base 4 play two matches; then the winners meet at base 4 for 5th and the losers at base 4 + 2
  // = 6 for 7th.
  const playOff = (players: string[], placementBase: number) => {
    const matchCount = players.length / 2;
    // The base alone is not enough, because the winners of a play-off round keep it. The number of
    // matches tells the rounds apart.
    const played = playOffs.find(
      (round) => (round.placementBase ?? 0) === placementBase && round.matches.length === matchCount,
    );
    if (!played) {
      const pairings = pairAdjacent(players).map(([playerAId, playerBId]) => ({ playerAId, playerBId }));
      next.push({ placementBase, matchCount, pairings });
    } else if (players.length > 2) {
      const winners = everyOne(played.matches, (match) => matchWinner(event, match));
      const losers = everyOne(played.matches, (match) => matchLoser(event, match));
      // Both halves wait until the whole round is decided.
      if (!winners || !losers) return;
      playOff(winners, placementBase);
      playOff(losers, placementBase + matchCount);
    }
  };
  for (const { matches } of knockoutRounds(event, 'winners')) {
    const count = matches.length;
    const losers = everyOne(matches, (match) => matchLoser(event, match));
    // Losers of a round with 8 matches start at 9th place, so they play only if placements is at
    // least 9. Semifinal losers are excluded by count >= 4, as they have the match for third. The
    // limit is checked only here: with placements 5, the quarterfinal losers still play out 5th to
    // 8th.
    if (losers && count >= 4 && count + 1 <= placements && isPowerOfTwo(count)) playOff(losers, count);
  }
  return next;
}

/** Null as soon as one match has no answer yet. */
function everyOne(matches: Match[], read: (match: Match) => string | null): string[] | null {
  const ids = matches.map(read).filter((id) => id !== null);
  return ids.length === matches.length ? ids : null;
}
