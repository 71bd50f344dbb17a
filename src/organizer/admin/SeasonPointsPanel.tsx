/*
 * Shows whether a finished event's season points are locked and lets an administrator recalculate
 * them in two steps. A preview is built from the event's current state, then confirmed with a
 * reason; confirming builds it again and writes only if it equals the one on screen. `preview`
 * decides whether the form or the opening buttons show. Previewing, saving and cancelling a
 * waiting recalculation share one `useAction`, so they have one busy state and one error line.
 */
import { useCallback, useState } from 'react';
import {
  cancelPointsRecalc,
  fetchEventPointsStatus,
  listEventPointsLedger,
  recalcEventPoints,
} from '../../backend/communities/pointsLock';
import type { EventState } from '../../engine/model/event';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { Badge } from '../../kit/layout/Badge';
import { Card } from '../../kit/layout/Card';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { formatShortDateTime } from '../../shared/dates';
import { jsonEqual } from '../../shared/jsonEqual';
import { formatPlayerCount, formatPoints } from '../../shared/texts';
import { ErrorLine } from '../ErrorLine';
import { ORGANIZER_SHEET } from '../organizerSheet';
import { useAction } from '../useAction';
import { PointsLockStatus } from './PointsLockStatus';
import { buildPointsPreview, type PointsPreview } from './pointsPreview';
import { isEndedSeasonError, recalcErrorText } from './recalcErrorText';
import { RecalcForm } from './RecalcForm';

type SeasonPointsPanelProps = {
  eventId: string;
  sessionOrgId: string;
  /** The event as every desk knows it now; null when they can't be reached. */
  readEvent: () => Promise<EventState | null>;
};

/** An administrator's way to change the season points of a finished event. Needs the event as key. */
export default function SeasonPointsPanel({ eventId, sessionOrgId, readEvent }: SeasonPointsPanelProps) {
  injectStyleOnce('organizer-style', ORGANIZER_SHEET);
  // `useCallback` keeps this the same function between renders until `eventId` changes; without
  // it, `useRead` would be given a new reader on each render.
  const read = useRead(useCallback(() => fetchEventPointsStatus(eventId), [eventId]));
  const { busy, error, setError, run } = useAction(recalcErrorText);
  const [preview, setPreview] = useState<PointsPreview | null>(null);
  const [reason, setReason] = useState('');
  /** The points are in a season that is over: it takes a tick to score it again. */
  const [needsTick, setNeedsTick] = useState(false);
  const [isTicked, setTicked] = useState(false);
  const [notice, setNotice] = useState<string | null>(null);
  const [done, setDone] = useState<{ total: number; count: number } | null>(null);
  // After a failed read the status counts as unknown, whatever `read.data` still holds. The
  // recalculation button is offered for an unknown status too, so a failed status read doesn't
  // block it.
  const status = read.error ? null : read.data;

  async function readPreview() {
    const event = await readEvent();
    // `recalcErrorText` looks for this very word to show its connection message; with other
    // wording here, the raw text would appear instead.
    if (!event) throw new Error('offline');
    return buildPointsPreview(event, sessionOrgId);
  }

  function show(next: PointsPreview) {
    setPreview(next);
    // This is decided anew for each preview: one ended season among those involved is enough to
    // ask for the tick. It also replaces a `needsTick` that a refusal from the server had set.
    setNeedsTick(next.ended.length > 0);
  }

  async function startPreview() {
    setNotice(null);
    setDone(null);
    // Not awaited: the status is read again alongside the preview and doesn't hold it up.
    void read.reload();
    await run('preview', async () => {
      show(await readPreview());
      // Reached only when the new preview is there; a failed read throws before it and leaves the
      // tick alone.
      setTicked(false);
    });
  }

  // `shown` is the preview that was on screen when the button was clicked, and the fresh one is
  // measured against it.
  async function confirm(shown: PointsPreview) {
    setNotice(null);
    await run('save', async () => {
      const next = await readPreview();
      // Each build returns a new object, so the contents have to be compared, not the references.
      // If ana's 4 points have become 5 meanwhile, the form shows 5 and nothing is sent.
      if (!jsonEqual(next, shown)) {
        show(next);
        setNotice('The results or the points changed while this was open — check the new numbers, then confirm again.');
        // Another administrator may have locked them just now.
        void read.reload();
        // Ends the action without an error: the form stays open with the new numbers and the typed
        // reason, waiting for another confirm.
        return;
      }
      // The server can refuse for an ended season that the preview didn't know about, for example
      // because the season list couldn't be read and was taken as empty. The tick box then
      // appears. Throwing again matters: otherwise the code below would report success.
      await recalcEventPoints(eventId, reason.trim(), isTicked, shown.awards).catch((failure: unknown) => {
        if (isEndedSeasonError(failure)) setNeedsTick(true);
        throw failure;
      });
      const { afterTotal, afterPlayers } = shown.diff;
      // The points are already written here, so a failed read of the ledger must not look like a
      // failed save. It becomes null, and the totals of the preview stand in.
      const ledger = await listEventPointsLedger(eventId).catch(() => null);
      // Points are summed over rows, players counted by distinct handle: rows of ana 4, ana 2 and
      // ben 3 make 9 points for 2 players.
      setDone(
        ledger
          ? {
              total: ledger.reduce((sum, row) => sum + row.points, 0),
              count: new Set(ledger.map((row) => row.handle)).size,
            }
          : { total: afterTotal, count: afterPlayers },
      );
      // The form closes and the reason is cleared only after a successful save; a failure before
      // this keeps both for another try.
      setPreview(null);
      setReason('');
      void read.reload();
    });
  }

  async function cancelWaiting() {
    setNotice(null);
    await run('cancel', async () => {
      // A falsy answer is not an error: there was nothing left to cancel, and the notice says so.
      setNotice(
        (await cancelPointsRecalc(eventId))
          ? 'Cancelled — the waiting recalculation will not run. The points stay as they are, locked.'
          : 'Nothing was waiting any more — it may already have run when a console recorded this event.',
      );
      // Awaited, unlike the other reloads, so that the action lasts until the status has been read
      // again.
      await read.reload();
    });
  }

  // Used in two places that exclude each other: in the strip when the status says a recalculation
  // is waiting, and among the buttons when the status is null without an error. Any running action
  // disables it, but the text changes only for its own.
  const cancelButton = (text: string) => (
    <Button size="sm" variant="secondary" disabled={busy !== null} onClick={() => void cancelWaiting()}>
      {busy === 'cancel' ? 'Cancelling…' : text}
    </Button>
  );

  return (
    <Card title="Season points" action={<Badge tone="blade">Admin only</Badge>}>
      <div className="bx-stack">
        <PointsLockStatus status={status} error={read.error ? recalcErrorText(read.error) : null} />
        {status?.recalcArmed && (
          <div className="org-strip bx-row bx-row--apart">
            <span>
              <strong>A recalculation is waiting</strong> (set up {formatShortDateTime(status.recalcRequestedAt)}
              {status.recalcReason && `: “${status.recalcReason}”`}). It re-scores this event the next time a console
              records it.
            </span>
            {cancelButton('Cancel recalculation')}
          </div>
        )}
        {preview ? (
          <RecalcForm
            preview={preview}
            isSaving={busy === 'save'}
            needsTick={needsTick}
            isTicked={isTicked}
            onTick={setTicked}
            reason={reason}
            onReason={setReason}
            notice={notice}
            onConfirm={() => void confirm(preview)}
            onCancel={() => {
              // The typed reason isn't cleared here, so it is still there when the next preview
              // opens.
              setPreview(null);
              setNotice(null);
              // The error line stands outside the form; a message from a failed save would
              // otherwise stay on the card after the form is gone.
              setError(null);
            }}
          />
        ) : (
          <div className="bx-row">
            {(!status || status.finished) && (
              <Button variant="secondary" disabled={busy !== null} onClick={() => void startPreview()}>
                {busy === 'preview' ? 'Working it out…' : 'Recalculate points…'}
              </Button>
            )}
            {status && !status.finished && (
              <Button variant="secondary" disabled={read.isReading} onClick={() => void read.reload()}>
                Check again
              </Button>
            )}
            {status === null && !read.error && cancelButton('Cancel a waiting recalculation')}
          </div>
        )}
        {done && (
          <output>
            ✓ Done. This event now gives <strong>{formatPoints(done.total)}</strong> to {formatPlayerCount(done.count)}{' '}
            on the community board, and its points are locked again. The change and your reason are in the audit log.
          </output>
        )}
        {!preview && notice && <output>{notice}</output>}
        <ErrorLine>{error}</ErrorLine>
      </div>
    </Card>
  );
}
