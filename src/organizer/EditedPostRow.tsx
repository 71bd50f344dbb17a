/*
 * Shows one post of the editor's list with its badges, a select for the status, and the controls
 * to share, edit and delete it. A picked status goes through run, which holds it as busy until
 * onStatus settles and keeps the text of a failure as error. The row doesn't change the post
 * itself: once busy is null the select shows post.status again, so the parent has to pass the new
 * post in.
 */
import type { PostStatus } from '../backend/events/boardPosts';
import type { BoardPost } from '../backend/events/orgBoardPosts';
import { entryTypeOf, FORMAT_LABELS_TOP_CUT } from '../engine/presets/formatChoices';
import { AsyncButton } from '../kit/controls/AsyncButton';
import { Button } from '../kit/controls/Button';
import { SelectField } from '../kit/fields/SelectField';
import { Badge } from '../kit/layout/Badge';
import { mutedTextStyle } from '../kit/style/styleTokens';
import { EVENT_STATUS_OPTIONS, pickEventFormat } from './boardEventForm';
import { ErrorLine } from './ErrorLine';
import { ShareEventLinkButton } from './ShareEventLinkButton';
import { useAction } from './useAction';

type EditedPostRowProps = {
  post: BoardPost;
  /**
   * Marks the row and locks its status select and Edit button; Delete stays open unless disabled
   * is set.
   */
  isEdited: boolean;
  disabled: boolean;
  /**
   * Has to reject when saving fails, for that brings the reason into the row. If it resolves
   * before the parent has passed the new status, the select shows the old one until then.
   */
  onStatus: (status: PostStatus) => Promise<void>;
  onEdit: () => void;
  onDelete: () => Promise<void>;
};

/** A post in the editor's list. */
export function EditedPostRow({ post, isEdited, disabled, onStatus, onEdit, onDelete }: EditedPostRowProps) {
  /** The status that is being saved. */
  const { busy, error, run } = useAction();
  // The stored format can be null, so it passes through pickEventFormat with the entry type of the
  // team size before its label is looked up.
  const format = FORMAT_LABELS_TOP_CUT[pickEventFormat(entryTypeOf(post.teamSize), post.eventFormat)];
  return (
    <li className={isEdited ? 'org-list__marked' : undefined}>
      <div className="org-list__text">
        <div className="org-title">
          <strong>{post.title}</strong>
          {post.tournamentId && <Badge tone="info">linked</Badge>}
          {post.teamSize && <Badge>{`${post.teamSize}v${post.teamSize} Teams`}</Badge>}
          {post.status !== 'completed' && <Badge>{format}</Badge>}
          {post.downpaymentRequired && <Badge tone="accent">Grand</Badge>}
          {isEdited && <Badge tone="accent">editing</Badge>}
        </div>
        <p style={mutedTextStyle}>{[post.eventDate ?? 'TBA', post.location].filter(Boolean).join(' · ')}</p>
        <ErrorLine>{error}</ErrorLine>
      </div>
      <fieldset className="bx-row" aria-label={post.title}>
        <SelectField
          aria-label={`Status of ${post.title}`}
          options={EVENT_STATUS_OPTIONS}
          value={busy ?? post.status}
          disabled={disabled || isEdited || busy !== null}
          onChange={({ target }) => void run(target.value, () => onStatus(target.value as PostStatus))}
        />
        <ShareEventLinkButton id={post.id} slug={post.slug} />
        <Button variant="secondary" size="sm" disabled={disabled || isEdited} onClick={onEdit}>
          {isEdited ? 'Editing' : 'Edit'}
        </Button>
        <AsyncButton variant="ghost" size="sm" disabled={disabled} busyText="…" onClick={onDelete}>
          Delete
        </AsyncButton>
      </fieldset>
    </li>
  );
}
