import type { EventState } from '../model/event';
import { isWinnersRoundOne } from '../model/findInEvent';

/** The size of the cut as its titles name it: as it was drawn, else as it is planned. */
export function topCutSize(event: EventState): number {
  const drawn = event.rounds.find(isWinnersRoundOne);
  return drawn ? 2 * drawn.matches.length : event.config.topCut;
}
