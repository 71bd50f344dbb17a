import type { EventState, Match } from '../model/event';
import { matchLoser, matchWinner } from '../standings/matchResult';
import { crossedMatches } from './crossedMatches';
import { knockoutMode } from './eliminationMode';
import { knockoutRounds } from './knockoutRounds';
import { bracketRoundsView, doubleElimChampion, nextDoubleElimRounds } from './nextDoubleElimRounds';

export type KnockoutResult = { championId: string | null; runnerUpId: string | null };

/** Both are null until the deciding match is final. */
export function championAndRunnerUp(event: EventState): KnockoutResult {
  const match = decidingMatch(event);
  return { championId: match && matchWinner(event, match), runnerUpId: match && matchLoser(event, match) };
}

/** The final, once nothing can follow it but the crown. */
export function decidingMatch(event: EventState): Match | null {
  const isDouble = knockoutMode(event) === 'double';
  if (isDouble && doubleElimChampion(bracketRoundsView(event)) === null && !isPlayedOut(event)) return null;
  const lastRound =
    (isDouble && knockoutRounds(event, 'grand_final').at(-1)) || knockoutRounds(event, 'winners').at(-1);
  return lastRound?.matches.length === 1 ? lastRound.matches[0]! : null;
}

/** Two laptops may have paired rounds of a double elimination that don't follow from each other: it ends all the same. */
function isPlayedOut(event: EventState): boolean {
  const rounds = bracketRoundsView(event);
  const isPlayed = rounds.every(({ matches }) => matches.every(({ winnerId }) => winnerId !== null));
  const hasFinal = rounds.some(({ bracket }) => bracket === 'grand_final');
  return isPlayed && hasFinal && crossedMatches(event).length === 0 && nextDoubleElimRounds([], rounds).length === 0;
}
