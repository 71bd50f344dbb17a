/*
 * Puts the state of an event's points lock into one paragraph: unreadable, not yet known, without
 * a lock, unfinished, settling or locked. The cases are tried in that order and the first that
 * fits is shown. For the last two, lastActionText adds what was last done to the points.
 */
import type { EventPointsStatus } from '../../backend/communities/pointsLock';
import { hintTextStyle } from '../../kit/style/styleTokens';
import { formatShortDateTime } from '../../shared/dates';

type PointsLockStatusProps = {
  /** Undefined until the first answer, null on a server without the lock. */
  status: EventPointsStatus | null | undefined;
  error: string | null;
};

/** Whether the event's points still follow its results. */
export function PointsLockStatus({ status, error }: PointsLockStatusProps) {
  return <p style={hintTextStyle}>{lockText()}</p>;

  function lockText() {
    // An error comes first, even if an earlier status is still at hand.
    if (error) return `Couldn't read this event's points lock (${error}).`;
    // Has to stand before the next test, which would otherwise take undefined for null and
    // describe a server without the lock.
    if (status === undefined) return 'Checking the points lock…';
    if (!status) {
      return "A finished event's points settle for 12 hours, then lock — after that only an admin can recalculate them.";
    }
    if (!status.finished) {
      return "The server hasn't recorded this event as finished yet — its points still follow the results.";
    }
    // One date with two readings: while settling it is when the lock will come, afterwards it is
    // since when the points are locked.
    const lockedFrom = formatShortDateTime(status.lockedFrom);
    if (status.settling) {
      return (
        <>
          <strong>Settling</strong> — the points still follow the results until {lockedFrom}, then they lock.
          Recalculating now locks them straight away.{lastActionText(status)}
        </>
      );
    }
    return (
      <>
        <strong>Locked</strong>
        {status.firstAwardedAt ? ` since ${lockedFrom}` : ' (finished before the points lock existed)'} — re-opening,
        re-crowning or fixing a score no longer changes this event’s points.
        {status.postDeleted &&
          ' Its board post was deleted: the points come back exactly as they were the next time a console records it.'}
        {lastActionText(status)}
      </>
    );
  }
}

/**
 * The sentence begins with a space because it is attached directly to the text before it. Any
 * other action, or none, adds nothing.
 */
function lastActionText({ last }: EventPointsStatus): string {
  // Formatted before it is known whether there was an action; without one neither test below fits
  // and the value goes unused.
  const at = formatShortDateTime(last?.at);
  if (last?.action === 'recalculated') return ` Last recalculated ${at}${last.reason ? `: “${last.reason}”` : ''}.`;
  if (last?.action === 'restored') {
    return ` Its points were put back as they were on ${at}, after its board post had been deleted.`;
  }
  return '';
}
