/*
 * Shows the preview of a recalculation and asks for what is needed to confirm it: a reason and, in
 * some cases, a tick. It keeps no state; the tick, the reason and the notice come from the parent,
 * and each change goes back through a callback. When the preview changes nothing, the questions
 * and the confirm button are left out and only closing remains.
 */
import { Button } from '../../kit/controls/Button';
import { hintTextStyle } from '../../kit/style/styleTokens';
import { TextAreaField } from '../TextAreaField';
import { changesOf, type PointsPreview } from './pointsPreview';
import { PointsPreviewList } from './PointsPreviewList';

type RecalcFormProps = {
  preview: PointsPreview;
  /**
   * Locks the reason and both buttons, so that a running recalculation can't be started twice or
   * cancelled from here.
   */
  isSaving: boolean;
  /**
   * If set, the tick box is shown and confirming waits for it. If not, isTicked has no effect.
   */
  needsTick: boolean;
  isTicked: boolean;
  onTick: (isTicked: boolean) => void;
  /**
   * Spaces alone don't count as a reason. The text is trimmed only for that check; the parent
   * holds it as typed.
   */
  reason: string;
  onReason: (reason: string) => void;
  /**
   * Shown in either case, also when there is nothing to recalculate.
   */
  notice: string | null;
  onConfirm: () => void;
  /**
   * Serves both as "Cancel" and, when nothing would change, as "Close".
   */
  onCancel: () => void;
};

/** What would change, and what it takes to change it. */
export function RecalcForm(props: RecalcFormProps) {
  const { preview, isSaving, needsTick, isTicked, onTick, reason, onReason, notice, onConfirm, onCancel } = props;
  const { isNothing } = changesOf(preview);
  // Read only beside the tick box. With "Spring" in the list it says "Spring has ended."; with an
  // empty list it falls back to a sentence without a name.
  const seasons =
    preview.ended.length > 0 ? `${preview.ended.join(', ')} has ended.` : 'These points are in an ended season.';
  return (
    <>
      <PointsPreviewList preview={preview} />
      {!isNothing && (
        <>
          {needsTick && (
            <label className="org-check">
              <input type="checkbox" checked={isTicked} onChange={(event) => onTick(event.target.checked)} />
              <span>{seasons} Re-score that season’s final board anyway.</span>
            </label>
          )}
          <TextAreaField
            label="Reason (required — kept in the audit log)"
            rows={2}
            maxLength={500}
            placeholder="e.g. The bronze match was scored the wrong way round and has been fixed."
            value={reason}
            disabled={isSaving}
            onChange={(event) => onReason(event.target.value)}
          />
          <p style={hintTextStyle}>
            This replaces the event’s points on the community board for everyone. The event locks again straight after.
          </p>
        </>
      )}
      {notice && <output className="org-strip">{notice}</output>}
      <div className="bx-row">
        {!isNothing && (
          <Button
            variant="danger"
            disabled={isSaving || !reason.trim() || (needsTick && !isTicked)}
            onClick={onConfirm}
          >
            {isSaving ? 'Recalculating…' : 'Confirm — replace the points'}
          </Button>
        )}
        <Button variant="ghost" disabled={isSaving} onClick={onCancel}>
          {isNothing ? 'Close' : 'Cancel'}
        </Button>
      </div>
    </>
  );
}
