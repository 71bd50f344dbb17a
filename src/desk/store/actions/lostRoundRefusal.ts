import { lostRoundOne } from '../../../engine/salvage/lostRoundOne';
import type { EventActor } from '../log/eventActor';

/** Why nothing goes on in a team event that has lost its round 1. */
export const lostRoundRefusal = ({ log }: EventActor): string | null =>
  lostRoundOne(log.getFold(), log.getRecord().ops) &&
  'Round 1 is missing: another laptop played on from it. Bring it back first: the notice at the top does it.';
