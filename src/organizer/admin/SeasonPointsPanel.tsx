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

type Phase = 'idle' | 'loading' | 'preview' | 'saving' | 'done';

/** An administrator's way to change the season points of a finished event. Needs the event as key. */
export default function SeasonPointsPanel({ eventId, sessionOrgId, readEvent }: SeasonPointsPanelProps) {
  injectStyleOnce('organizer-style', ORGANIZER_SHEET);
  const read = useRead(useCallback(() => fetchEventPointsStatus(eventId), [eventId]));
  const [phase, setPhase] = useState<Phase>('idle');
  const [preview, setPreview] = useState<PointsPreview | null>(null);
  const [reason, setReason] = useState('');
  /** The points are in a season that is over: it takes a tick to score it again. */
  const [needsTick, setNeedsTick] = useState(false);
  const [isTicked, setTicked] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [notice, setNotice] = useState<string | null>(null);
  const [done, setDone] = useState<{ total: number; count: number } | null>(null);
  const [isCancelling, setCancelling] = useState(false);
  const status = read.error ? null : read.data;

  const clear = () => {
    setError(null);
    setNotice(null);
  };

  async function readPreview() {
    const event = await readEvent();
    if (!event) throw new Error('offline');
    return buildPointsPreview(event, sessionOrgId);
  }

  async function startPreview() {
    setPhase('loading');
    clear();
    setDone(null);
    void read.reload();
    try {
      const next = await readPreview();
      setPreview(next);
      setNeedsTick(next.ended.length > 0);
      setTicked(false);
      setPhase('preview');
    } catch (failure) {
      setError(recalcErrorText(failure));
      setPhase('idle');
    }
  }

  async function confirm(shown: PointsPreview) {
    setPhase('saving');
    clear();
    try {
      const next = await readPreview();
      if (!jsonEqual(next, shown)) {
        setPreview(next);
        setNeedsTick(next.ended.length > 0);
        setNotice('The results or the points changed while this was open — check the new numbers, then confirm again.');
        setPhase('preview');
        // Another administrator may have locked them just now.
        void read.reload();
        return;
      }
      await recalcEventPoints(eventId, reason.trim(), isTicked, shown.awards);
    } catch (failure) {
      if (isEndedSeasonError(failure)) setNeedsTick(true);
      setError(recalcErrorText(failure));
      setPhase('preview');
      return;
    }
    const { afterTotal, afterPlayers } = shown.diff;
    const ledger = await listEventPointsLedger(eventId).catch(() => null);
    setDone(
      ledger
        ? {
            total: ledger.reduce((sum, row) => sum + row.points, 0),
            count: new Set(ledger.map((row) => row.handle)).size,
          }
        : { total: afterTotal, count: afterPlayers },
    );
    setPreview(null);
    setReason('');
    setPhase('done');
    await read.reload();
  }

  async function cancelWaiting() {
    setCancelling(true);
    clear();
    try {
      setNotice(
        (await cancelPointsRecalc(eventId))
          ? 'Cancelled — the waiting recalculation will not run. The points stay as they are, locked.'
          : 'Nothing was waiting any more — it may already have run when a console recorded this event.',
      );
      await read.reload();
    } catch (failure) {
      setError(recalcErrorText(failure));
    }
    setCancelling(false);
  }

  const cancelButton = (text: string) => (
    <Button size="sm" variant="secondary" disabled={isCancelling} onClick={() => void cancelWaiting()}>
      {isCancelling ? 'Cancelling…' : text}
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
            isSaving={phase === 'saving'}
            needsTick={needsTick}
            isTicked={isTicked}
            onTick={setTicked}
            reason={reason}
            onReason={setReason}
            notice={notice}
            onConfirm={() => void confirm(preview)}
            onCancel={() => {
              setPreview(null);
              clear();
              setPhase('idle');
            }}
          />
        ) : (
          <div className="bx-row">
            {(!status || status.finished) && (
              <Button variant="secondary" disabled={phase === 'loading'} onClick={() => void startPreview()}>
                {phase === 'loading' ? 'Working it out…' : 'Recalculate points…'}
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
        {phase === 'done' && done && (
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
