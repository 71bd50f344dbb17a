import type { EventActor } from '../log/eventActor';
import { lostRoundOneOf } from '../log/eventFacts';

/** Why nothing goes on in a team event that has lost its round 1. */
export const lostRoundRefusal = ({ log }: EventActor): string | null =>
  lostRoundOneOf(log.getFold(), log.getRecord().ops) &&
  'Round 1 was taken back while another laptop played on from it. Bring it back first: the notice at the top does it.';
