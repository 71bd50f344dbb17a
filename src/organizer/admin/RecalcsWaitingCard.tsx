/*
 * Lists the points recalculations that are still waiting and lets an administrator cancel each of
 * them. The list comes from useRead and is read again after a cancellation. What became of the
 * cancellation is kept as a message apart from the list, because the request it speaks of is
 * usually gone from there by then.
 */
import { useState } from 'react';
import {
  adminListPointsRecalcs,
  cancelPointsRecalc,
  type PointsRecalcRequest,
} from '../../backend/communities/pointsLock';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { hintTextStyle, mutedTextStyle } from '../../kit/style/styleTokens';
import { formatShortDateTime } from '../../shared/dates';
import { ErrorLine } from '../ErrorLine';
import { useAction } from '../useAction';

const TITLE = 'Admin · Points recalculations waiting';

/** Recalculations that were set up and have not run. Shows nothing while there is none. */
export function RecalcsWaitingCard() {
  const waiting = useRead(adminListPointsRecalcs);
  // The outcome of the latest cancellation that was answered. It also keeps the card on screen
  // when the last request has left the list.
  const [message, setMessage] = useState<string | null>(null);
  const { busy, error, run } = useAction();
  const requests = waiting.data ?? [];
  // Stands after the hooks, which React needs called in the same order with every render. A failed
  // reading still shows the card, so that trouble isn't mistaken for an empty list.
  if (requests.length === 0 && !message && !waiting.error) return null;

  // Cancels one request and says how it went. The points themselves are not touched here.
  async function cancel({ tournamentId, eventName }: PointsRecalcRequest) {
    // Clears the earlier outcome first, so that it doesn't stand beside a new error or seem to
    // belong to this request.
    setMessage(null);
    const work = async () => {
      // False is no failure: the request was no longer waiting when the cancellation arrived, and
      // the message says so.
      const wasWaiting = await cancelPointsRecalc(tournamentId);
      // Without a name this stays null, and the messages below speak of "that event" instead.
      const name = eventName && `“${eventName}”`;
      setMessage(
        wasWaiting
          ? `Cancelled the recalculation of ${name ?? 'that event'} — its points stay as they are, locked.`
          : `${name ?? 'That event'} had nothing waiting any more — it already ran.`,
      );
      // Comes after the message is set. If the list is empty after this, the message is what keeps
      // the card from vanishing. It is read again in both cases, since a request that already ran
      // should leave the list, too.
      await waiting.reload();
    };
    // The event's id names the action, so that only the button of this row is disabled and reads
    // "Cancelling…".
    await run(tournamentId, work, 'Could not cancel — try again.');
  }

  return (
    <Card title={requests.length > 0 ? `${TITLE} (${requests.length})` : TITLE}>
      <div className="bx-stack bx-stack--tight">
        <ReadTrouble read={waiting} text="Couldn't read what is waiting — check your connection." />
        {requests.length > 0 && (
          <p style={hintTextStyle}>
            Each of these re-scores its event's points the next time any console opens it. Cancel one here to keep the
            event's points exactly as they are.
          </p>
        )}
        {message && <output>{message}</output>}
        <ErrorLine>{error}</ErrorLine>
        {requests.length > 0 && (
          <ul className="org-list">
            {requests.map((request) => (
              <li key={request.tournamentId}>
                <div className="org-list__text">
                  <strong>{request.eventName ?? 'An event'}</strong>
                  {request.orgName && ` · ${request.orgName}`}
                  <p style={mutedTextStyle}>
                    Set up {formatShortDateTime(request.requestedAt)}
                    {request.reason && `: “${request.reason}”`}
                    {request.endedSeason && ' · re-scores an ended season'}
                  </p>
                </div>
                <Button
                  size="sm"
                  variant="secondary"
                  disabled={busy === request.tournamentId}
                  onClick={() => void cancel(request)}
                >
                  {busy === request.tournamentId ? 'Cancelling…' : 'Cancel recalculation'}
                </Button>
              </li>
            ))}
          </ul>
        )}
      </div>
    </Card>
  );
}
