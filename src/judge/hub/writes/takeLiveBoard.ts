/*
 * Hands the running points of a board to the live feed and leaves the event's result alone. They
 * get through only while the event is live, and only if validateLiveBoardPoints accepts them in
 * view of the match's holder and the board claimed at the moment.
 */
import { validateLiveBoardPoints } from '../../../engine/feed/liveBoards';
import { isDeskJudge } from '../../../engine/ops/liveTaps';
import type { PhoneMessages } from '../../channel/messages';
import { holderOf, type WriteDesk } from './writeDesk';

/** The points of the board that is being played, for the public page only. */
export function takeLiveBoard(desk: WriteDesk, write: PhoneMessages['live']) {
  const { matchId, judgeId, at } = write;
  if (!matchId || !judgeId || isDeskJudge(judgeId) || at === undefined) return;
  const { liveNow } = desk.session();
  const event = desk.event();
  if (!liveNow.isLiveNowOn(event.id)) return;
  const points = validateLiveBoardPoints(event, matchId, write, {
    holderId: holderOf(desk, matchId),
    senderId: judgeId,
    board: liveNow.getLiveBoardClaim(event.id, matchId),
  });
  if (points) liveNow.putLiveBoardPoints(event.id, matchId, points, judgeId, at);
}
