import type { EventState } from '../model/event';
import { matchLoser, matchWinner } from '../standings/matchResult';
import { crossedMatches } from './crossedMatches';
import { knockoutMode } from './eliminationMode';
import { knockoutRounds } from './knockoutRounds';
import { bracketRoundsView, doubleElimChampion, nextDoubleElimRounds } from './nextDoubleElimRounds';

export type KnockoutResult = { championId: string | null; runnerUpId: string | null };

/** Both are null until the deciding match is final. */
export function championAndRunnerUp(event: EventState): KnockoutResult {
  const undecided = { championId: null, runnerUpId: null };
  const isDouble = knockoutMode(event) === 'double';
  if (isDouble && doubleElimChampion(bracketRoundsView(event)) === null && !isPlayedOut(event)) return undecided;
  const lastRound =
    (isDouble && knockoutRounds(event, 'grand_final').at(-1)) || knockoutRounds(event, 'winners').at(-1);
  const match = lastRound?.matches.length === 1 ? lastRound.matches[0] : undefined;
  return match ? { championId: matchWinner(event, match), runnerUpId: matchLoser(event, match) } : undecided;
}

/** Two laptops may have paired rounds of a double elimination that don't follow from each other: it ends all the same. */
function isPlayedOut(event: EventState): boolean {
  const rounds = bracketRoundsView(event);
  const isPlayed = rounds.every(({ matches }) => matches.every(({ winnerId }) => winnerId !== null));
  const hasFinal = rounds.some(({ bracket }) => bracket === 'grand_final');
  return isPlayed && hasFinal && crossedMatches(event).length === 0 && nextDoubleElimRounds([], rounds).length === 0;
}
