import { losersFinalRound } from '../bracket/knockoutRounds';
import { historyRoundLabel } from '../bracket/roundLabels';
import type { EventState, Round } from '../model/event';

/** A round as the statistics name it. Team events say which phase a round before the knockout belongs to. */
export function statsRoundLabel(event: EventState, round: Round, withPhase = false): string {
  const { stage, bracket, roundNumber } = round;
  if (stage === 'swiss') {
    if (!withPhase) return `R${roundNumber}`;
    return event.phases?.first === 'swiss' ? `Swiss R${roundNumber}` : `Group R${roundNumber}`;
  }
  if (bracket !== 'losers') return historyRoundLabel(event, round);
  return roundNumber === losersFinalRound(event) ? 'Losers Final' : `Losers Round ${roundNumber}`;
}
