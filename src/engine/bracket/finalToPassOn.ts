import type { EventState, Match } from '../model/event';
import { isOutOfEvent, isTeamEvent } from '../model/findInEvent';
import { createPairTexts } from '../roster/pairTexts';
import { matchLoser, matchWinner } from '../standings/matchResult';
import { decidedFinal, knockoutRounds } from './knockoutRounds';

/** The final of a team event whose winner was disqualified, or withdrew: its title belongs to the other team. */
export function finalToPassOn(event: EventState): Match | null {
  const last = knockoutRounds(event, 'winners').at(-1);
  const winnerId = isTeamEvent(event) ? decidedFinal(event, last)?.winnerId : undefined;
  return winnerId && isOutOfEvent(event, winnerId) ? last!.matches[0]! : null;
}

/** Why the winner of the final can't be crowned; null when nothing speaks against it. */
export function passOnText(event: EventState): string | null {
  const final = finalToPassOn(event);
  if (!final) return null;
  const { entry } = createPairTexts(event);
  const [winner, other] = [matchWinner(event, final), matchLoser(event, final)];
  if (other && isOutOfEvent(event, other)) {
    return `${entry(winner)} and ${entry(other)} are both out of the event. Reinstate the champion on the Teams tab first.`;
  }
  return `${entry(winner)} is out of the event, so the final must go to ${entry(other)}: correct its result first.`;
}
