/*
 * Turns the shape of a knockout round, above all its number of matches, into the title that
 * viewers read. The label functions work on plain numbers, and the history label picks among them
 * by the round's stage and bracket.
 */
import { ordinal } from '../../shared/ordinal';
import type { EventState, Round } from '../model/event';
import { knockoutMode } from './eliminationMode';

export function roundName(matchCount: number): string {
  if (matchCount <= 1) return 'Final';
  if (matchCount === 2) return 'Semifinals';
  // Each match seats two, so eight matches give "Round of 16".
  return matchCount === 4 ? 'Quarterfinals' : `Round of ${2 * matchCount}`;
}

export function winnersRoundLabel(
  round: number,
  roundCount: number,
  format: 'single' | 'double',
  matchCount: number,
): string {
  // Rounds before the last go by their match count. The last one depends on the format, because a
  // double elimination still has a grand final to come.
  if (round !== roundCount) return roundName(matchCount);
  return format === 'double' ? 'Winners Final' : 'Final';
}

export function placementLabel(base: number, matchCount: number): string {
  // `base` counts the places above this round: with base 4, two matches play for "Places 5–8" and
  // a single match for place 5.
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
    default:
      // A lone match in the winners bracket would come out as "Final" from its count, which in a
      // double elimination is the wrong match.
      return matches.length === 1 && knockoutMode(event) === 'double' ? 'Winners Final' : roundName(matches.length);
  }
}
