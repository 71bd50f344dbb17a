import { ordinal } from '../../shared/ordinal';
import type { EventState, Round } from '../model/event';
import { knockoutMode } from './eliminationMode';
import { winnersRoundCount } from './knockoutRounds';

export function roundName(matchCount: number): string {
  if (matchCount <= 1) return 'Final';
  if (matchCount === 2) return 'Semifinals';
  return matchCount === 4 ? 'Quarterfinals' : `Round of ${2 * matchCount}`;
}

export function winnersRoundLabel(
  round: number,
  roundCount: number,
  format: 'single' | 'double',
  matchCount: number,
): string {
  if (round === roundCount) return format === 'double' ? 'Winners Final' : 'Final';
  // A final that another laptop had paired for a smaller field is one of the semifinals here.
  return roundName(format === 'double' ? Math.max(2, matchCount) : matchCount);
}

export function placementLabel(base: number, matchCount: number): string {
  return matchCount === 1 ? `${ordinal(base + 1)} Place` : `Places ${base + 1}–${base + 2 * matchCount}`;
}

export function grandFinalLabel(roundNumber: number): string {
  return roundNumber >= 2 ? 'Bracket Reset' : 'Grand Final';
}

/** A round as a player's own history names it. */
export function historyRoundLabel(event: EventState, round: Round): string {
  const { roundNumber, matches } = round;
  if (round.stage === 'swiss') return `Swiss R${roundNumber}`;
  switch (round.bracket) {
    case 'grand_final':
      return grandFinalLabel(roundNumber);
    case 'losers':
      return `Losers R${roundNumber}`;
    case 'bronze':
      return '3rd place';
    case 'placement':
      return placementLabel(round.placementBase ?? 0, matches.length);
    default: {
      const roundCount = winnersRoundCount(event);
      // Two entrants play one match, whatever the knockout is called.
      if (knockoutMode(event) === 'single' || roundCount === 1) return roundName(matches.length);
      return winnersRoundLabel(roundNumber, roundCount, 'double', matches.length);
    }
  }
}
