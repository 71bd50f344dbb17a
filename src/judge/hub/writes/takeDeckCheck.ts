import { findMatch } from '../../../engine/model/findInEvent';
import { needsDeckCheck } from '../../../engine/roster/roundOneDeckCheckInfo';
import type { PhoneMessages } from '../../channel/messages';
import type { WriteDesk } from './writeDesk';

/** A judge has seen the decks of a player, as they were registered or swapped with the player's other entry. */
export function takeDeckCheck(desk: WriteDesk, write: PhoneMessages['deckCheck']): boolean | Promise<boolean> {
  const { cid, matchId, playerId, swapped = false } = write;
  if (!cid || !matchId || !playerId) return true;
  const session = desk.session();
  const event = desk.event();
  if (!findMatch(event, matchId) && !session.matchEverPaired(matchId)) return desk.awaitMatch(matchId);
  if (!desk.handled.has(cid) && needsDeckCheck(event, matchId, playerId, swapped)) {
    session.confirmRound1Decks(playerId, swapped);
  }
  desk.handled.add(cid);
  return desk.whenStored();
}
