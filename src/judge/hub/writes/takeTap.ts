/*
 * Takes one tap, or the undo of one, and adds it to the desk's tap batches. A tapId found in
 * `seenTaps` or in the match adds nothing again. In a team event a tap that names a board first
 * passes boardTapDecision, which can let it wait, drop it, or have it remembered as the tap that
 * decided the board.
 */
import { PENALTY_POINTS } from '../../../engine/model/event';
import { findMatch, isTeamEvent } from '../../../engine/model/findInEvent';
import { isDeskJudge } from '../../../engine/ops/liveTaps';
import { isValidFinishPoints } from '../../../engine/ops/matchPoints';
import { boardsPlayed } from '../../../engine/feed/liveBoards';
import { TAP_ID_MAX, type PhoneMessages } from '../../channel/messages';
import { boardTapDecision, type BoardTap } from './boardTapDecision';
import type { WriteDesk } from './writeDesk';

type Tap = PhoneMessages['tap'];

export function takeTap(desk: WriteDesk, write: Tap): boolean | Promise<boolean> {
  const { matchId, tapId, undoOf, penalty, bn, ub, judgeId } = write;
  if (!matchId || !tapId || !isSound(write)) return true;
  const { seenTaps, droppedTaps, firstHeard, boardTaps } = desk;
  const session = desk.session();
  const event = desk.event();
  const match = findMatch(event, matchId);
  if (seenTaps.has(tapId) || match?.taps?.some(({ id }) => id === tapId)) return desk.whenStored();

  // Being in both sets stops a repeat early and lets takeFinal know that this tap won't reach the
  // event.
  const drop = () => {
    seenTaps.add(tapId);
    droppedTaps.add(tapId);
    return true;
  };
  const ofMatch = boardTaps.get(matchId) ?? new Map<number, BoardTap>();
  if (isTeamEvent(event) && penalty) return drop();
  if (isTeamEvent(event) && match && !undoOf) {
    if (write.finish) {
      desk.onOldPage(write.judgeName || 'A judge');
      return false;
    }
    if (bn !== undefined) {
      const now = desk.now();
      // The first arrival counts, also when the tap was told to wait and comes again: heard at
      // 1000 and repeated at 4000, it has `since` 1000 and `now` 4000.
      const since = firstHeard.get(tapId) ?? now;
      firstHeard.set(tapId, since);
      const known = { boardTaps: ofMatch, seen: seenTaps, played: boardsPlayed(event, match), now, since };
      const decision = boardTapDecision({ tapId, bn, ub }, match, known);
      if (decision === 'wait') return false;
      if (decision === 'drop') return drop();
      // `ofMatch` may be a new map that the desk does not hold yet, so it has to be set and not
      // just changed.
      if (decision === 'count') boardTaps.set(matchId, ofMatch.set(bn, { id: tapId, at: now }));
    }
  }
  if (!match && !session.matchGoneKind(matchId)) return desk.awaitMatch(matchId);

  // Undoing the tap that decided a board removes the board's entry, so a later tap is not measured
  // against it.
  for (const [board, { id }] of ofMatch) if (id === undoOf) ofMatch.delete(board);
  seenTaps.add(tapId);
  const { side, pts, finish } = write;
  desk.taps.add({
    matchId,
    tapId,
    ...(undoOf ? { undoOf } : { side, pts, ...(finish && { finish }), ...(penalty && { penalty }) }),
    ...(judgeId && { judgeId: judgeId.slice(0, 64) }),
  });
  // Whether another tap decides the same board shows only once this one stands.
  if (isTeamEvent(event)) desk.taps.flush();
  return desk.whenStored();
}

/**
 * An undo needs only ids of a fitting length, since takeTap passes on none of its points. Other
 * taps need a side and valid points, and a penalty must have exactly PENALTY_POINTS and no finish.
 */
function isSound({ tapId, undoOf, side, pts, penalty, finish, judgeId }: Tap): boolean {
  if (!tapId || tapId.length > TAP_ID_MAX || isDeskJudge(judgeId)) return false;
  if (undoOf) return undoOf.length <= TAP_ID_MAX;
  if (!side || !isValidFinishPoints(pts)) return false;
  return !penalty || (pts === PENALTY_POINTS && !finish);
}
