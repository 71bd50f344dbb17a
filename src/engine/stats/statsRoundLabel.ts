import { losersFinalRound } from '../bracket/knockoutRounds';
import { grandFinalLabel, placementLabel, roundName } from '../bracket/roundLabels';
import type { EventState, Round } from '../model/event';

/** A round as the statistics name it. Team events say which phase a round before the knockout belongs to. */
export function statsRoundLabel(event: EventState, round: Round, withPhase = false): string {
  const { roundNumber, matches } = round;
  if (round.stage === 'swiss') {
    if (!withPhase) return `R${roundNumber}`;
    return event.phases?.first === 'swiss' ? `Swiss R${roundNumber}` : `Group R${roundNumber}`;
  }
  switch (round.bracket) {
    case 'grand_final':
      return grandFinalLabel(roundNumber);
    case 'losers':
      return roundNumber === losersFinalRound(event) ? 'Losers Final' : `Losers Round ${roundNumber}`;
    case 'bronze':
      return '3rd place';
    case 'placement':
      return placementLabel(round.placementBase ?? 0, matches.length);
    default: {
      const isDouble = event.rounds.some(({ bracket }) => bracket === 'losers' || bracket === 'grand_final');
      return isDouble && matches.length === 1 ? 'Winners Final' : roundName(matches.length);
    }
  }
}
