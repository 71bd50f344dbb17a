import { resultLockOf } from '../../../engine/bracket/resultLock';
import { findMatch } from '../../../engine/model/findInEvent';
import { matchResult } from '../../../engine/standings/matchResult';
import { jsonEqual } from '../../../shared/jsonEqual';
import type { EventActor } from '../log/eventActor';
import { CHANGED_TEXT, newestEvent } from './guardAction';

/**
 * Writes the result of a match. A first one counts at once. One that is final may have decided who plays on: when another
 * desk has just gone on from it, or changed it, nothing is written.
 */
export async function guardResult<Answer>(
  actor: EventActor,
  matchId: string,
  write: () => Answer,
): Promise<Answer | typeof CHANGED_TEXT> {
  const isFirst = findMatch(actor.getEvent(), matchId)?.status !== 'final';
  if (isFirst || !actor.isCloudActive()) return write();
  const pressedOn = standingOf(actor, matchId);
  await newestEvent(actor);
  return jsonEqual(standingOf(actor, matchId), pressedOn) ? write() : CHANGED_TEXT;
}

/** What whoever changes a result has seen of it. */
function standingOf({ log }: EventActor, matchId: string) {
  const { tournament: event, championId } = log.getFold();
  const match = findMatch(event, matchId);
  const lock = match && resultLockOf(event, match, championId);
  return match && [log.isDeleted(), lock, match.status, matchResult(match, event.config.scoring)];
}
