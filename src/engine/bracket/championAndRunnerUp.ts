import type { EventState, Match } from '../model/event';
import { matchLoser, matchWinner } from '../standings/matchResult';
import { knockoutMode } from './eliminationMode';
import { knockoutRounds } from './knockoutRounds';
import { nextDoubleElimRounds } from './nextDoubleElimRounds';

export type KnockoutResult = { championId: string | null; runnerUpId: string | null };

/** Both are null until the deciding match is final. */
export function championAndRunnerUp(event: EventState): KnockoutResult {
  const match = decidingMatch(event);
  return { championId: match && matchWinner(event, match), runnerUpId: match && matchLoser(event, match) };
}

/** The last final, played or not; null while its reset is due. */
export function decidingMatch(event: EventState): Match | null {
  const isDouble = knockoutMode(event) === 'double';
  const last = knockoutRounds(event, isDouble ? 'grand_final' : 'winners').at(-1);
  const isResetDue = isDouble && nextDoubleElimRounds(event).some(({ bracket }) => bracket === 'grand_final');
  return last?.matches.length === 1 && !isResetDue ? last.matches[0]! : null;
}
