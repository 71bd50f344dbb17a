/*
 * Shows a dialog with one form on top and the organization's posts below it, where each can be
 * edited, given another status or deleted. The outer component reads the board and knows whether a
 * save is running; the inner one decides which post the form is about. After a write the board is
 * read again, and the form gets its post looked up by id in the new list. The saving flag rises
 * from the form, locks the rows and can hold the dialog open.
 */
import { useCallback, useRef, useState } from 'react';
import { fetchOrgDashboard, type PostedEvent } from '../backend/communities/orgDashboard';
import { updateBoardPost, type PostStatus } from '../backend/events/boardPosts';
import { listOrgBoardPosts, type BoardPost } from '../backend/events/orgBoardPosts';
import { listCloudTournaments } from '../backend/events/tournaments';
import { ModalDialog } from '../kit/dialogs/ModalDialog';
import { useRead, type Read } from '../kit/hooks/useRead';
import { useUnsavedParts, type OnUnsaved } from '../kit/hooks/useUnsavedNotice';
import { Badge } from '../kit/layout/Badge';
import { ReadTrouble } from '../kit/layout/ReadTrouble';
import { hintTextStyle, subheadStyle } from '../kit/style/styleTokens';
import { BoardPostForm } from './BoardPostForm';
import { deletePost } from './deletePost';
import { EditedPostRow } from './EditedPostRow';
import { ErrorLine } from './ErrorLine';

/**
 * Takes the place of the "Saved" badge. The write did succeed, so the organizer must not take this
 * for a failed save and post again.
 */
const UNREAD_TEXT = 'Saved — but the list could not reload. Reopen this panel to see the latest.';

type BoardEventsEditorProps = {
  orgId: string;
  /** The post to edit; without one the form writes a new one. */
  initialEditId?: string;
  onClose: () => void;
};

/**
 * Reads the three sources side by side. If the posts or the dashboard fail, the whole read fails;
 * a failure of the tournaments gives an empty list instead.
 */
async function readBoard(orgId: string) {
  const [posts, tournaments, dashboard] = await Promise.all([
    listOrgBoardPosts(orgId),
    // Without them a post can't be linked here; everything else works.
    listCloudTournaments(orgId).catch(() => []),
    fetchOrgDashboard(orgId),
  ]);
  // Without a dashboard the Map is built from undefined and is empty; a lookup then falls back to
  // 0 sign-ups.
  const signUps = new Map(dashboard?.eventsList.map((post) => [post.id, countSignUps(post)]));
  return { posts, tournaments, signUps };
}

/**
 * Players and teams make one number, because either kind fixes who plays. 2 going without a
 * `teamsCount` gives 2; none going with 3 teams gives 3.
 */
const countSignUps = ({ goingCount, teamsCount = 0 }: PostedEvent) => goingCount + teamsCount;

/** Posts the organization's events to the public board, and edits them there. */
export function BoardEventsEditor({ orgId, initialEditId, onClose }: BoardEventsEditorProps) {
  // The callback keeps its identity until `orgId` changes, so `useRead` isn't handed a new
  // function at each render.
  const board = useRead(useCallback(() => readBoard(orgId), [orgId]));
  const { unsaved, onUnsaved, mayDiscard } = useUnsavedParts();
  // Kept up here because `close` needs it as well as the rows of the list.
  const [isSaving, setSaving] = useState(false);

  function close() {
    // On its way already: closed now, nobody would learn whether it arrived.
    if (isSaving && unsaved.current.size > 0) return;
    // Reached during a save too, if nothing is unsaved: once a post is written the form is
    // replaced by an empty one, while the list is still being read.
    if (mayDiscard('Close without saving what you typed?')) onClose();
  }

  // The data is tested before the error: with a board at hand the form stays up although a later
  // read failed, and `hasTrouble` passes that on.
  return (
    <ModalDialog title="Community events" width={820} onClose={close}>
      <div className="bx-stack">
        <p style={hintTextStyle}>
          Post your event to the public board so the whole scene sees it. Link a tournament for a live feed / results.
          Already posted? Hit <strong>Edit</strong> on it below to change the name, date, location or poster —
          everyone's RSVPs stay put.
        </p>
        <ReadTrouble read={board} text="Couldn't read your events — check your connection." />
        {board.data ? (
          <OrgPosts
            orgId={orgId}
            board={board.data}
            reload={board.reload}
            hasTrouble={board.error !== null}
            initialEditId={initialEditId}
            isSaving={isSaving}
            onSaving={setSaving}
            onUnsaved={onUnsaved}
            mayDiscard={mayDiscard}
          />
        ) : (
          !board.error && <p style={hintTextStyle}>Loading…</p>
        )}
      </div>
    </ModalDialog>
  );
}

type Board = Awaited<ReturnType<typeof readBoard>>;

type OrgPostsProps = {
  orgId: string;
  board: Board;
  reload: Read<Board>['reload'];
  /** The list could not be read again. */
  hasTrouble: boolean;
  initialEditId?: string;
  isSaving: boolean;
  onSaving: (isSaving: boolean) => void;
  onUnsaved: OnUnsaved;
  /** Asks when something would be lost. */
  mayDiscard: (question: string) => boolean;
};

function OrgPosts(props: OrgPostsProps) {
  const { orgId, board, reload, hasTrouble, initialEditId, isSaving, onSaving, onUnsaved, mayDiscard } = props;
  const { posts, signUps, tournaments } = board;
  // No id, or one that isn't on the board, gives null, and null means a new post to the form.
  const findPost = (id?: string) => posts.find((post) => post.id === id) ?? null;
  // Each form is a new one: what was typed in the one before must not end up in the next.
  const [open, setOpen] = useState(() => ({ post: findPost(initialEditId), form: 0 }));
  // The dashboard that it was opened from may be older than the board.
  const isGone = Boolean(initialEditId) && open.form === 0 && !open.post;
  // Tells of the form that was just replaced. `openForm` clears it, so it has to be set after that
  // call.
  const [isSaved, setSaved] = useState(false);
  const top = useRef<HTMLDivElement>(null);
  // The number goes up even if the post stays the same. It is the form's key, so going from 0 to 1
  // makes React drop the old form with its state and mount a new one.
  function openForm(post: BoardPost | null) {
    setOpen(({ form }) => ({ post, form: form + 1 }));
    setSaved(false);
  }

  function edit(post: BoardPost) {
    const question = open.post
      ? `Discard your changes to "${open.post.title}" and edit "${post.title}" instead?`
      : `Discard the new event you're writing and edit "${post.title}" instead?`;
    // Asked before anything changes, so a "no" leaves the form as it is.
    if (!mayDiscard(question)) return;
    openForm(post);
    // The row that was pressed is below the form, which may be out of view.
    top.current?.scrollIntoView({ block: 'start' });
  }

  async function changeStatus(post: BoardPost, status: PostStatus) {
    // Written at once, without the form. If it fails, the list isn't read again and the rejection
    // goes back to the row through the returned promise.
    await updateBoardPost(post.id, { status });
    await reload();
  }

  async function remove(post: BoardPost) {
    const question =
      "Delete this event post?\n\nThis also removes everyone who RSVP'd, and cannot be undone. To fix a detail (name, date, location, poster), use Edit instead.";
    if (!(await deletePost(post.id, question))) return;
    // If the deleted post is the one in the form, an empty form takes its place before the reload;
    // saving would otherwise aim at a post that is gone.
    if (post.id === open.post?.id) openForm(null);
    await reload();
  }

  return (
    <>
      {isGone && <ErrorLine>This event was deleted meanwhile. What you write here becomes a new one.</ErrorLine>}
      <div ref={top} style={{ scrollMarginTop: 'var(--space-6)' }}>
        <BoardPostForm
          key={open.form}
          orgId={orgId}
          // As it was opened when it is gone by now: saving says so.
          post={open.post && (findPost(open.post.id) ?? open.post)}
          signedUp={(open.post && signUps.get(open.post.id)) ?? 0}
          tournaments={tournaments}
          news={
            isSaved &&
            (hasTrouble ? (
              <ErrorLine>{UNREAD_TEXT}</ErrorLine>
            ) : (
              <Badge tone="win" style={{ alignSelf: 'center' }}>
                Saved
              </Badge>
            ))
          }
          onUnsaved={onUnsaved}
          onSaving={onSaving}
          onCancel={() => openForm(null)}
          onDone={async (isWritten) => {
            // The old form goes first, then the mark for the new one is set.
            openForm(null);
            setSaved(isWritten);
            // The form awaits this, so the rows stay locked until the new list is there. When
            // nothing was written there is nothing new to read.
            if (isWritten) await reload();
          }}
        />
      </div>
      {posts.length > 0 && (
        <section style={{ marginTop: 'var(--space-3)' }}>
          <h4 style={subheadStyle}>Your posted events</h4>
          <ul className="org-list" style={{ marginTop: 'var(--space-2)' }}>
            {posts.map((post) => (
              <EditedPostRow
                key={post.id}
                post={post}
                isEdited={post.id === open.post?.id}
                disabled={isSaving}
                onStatus={(status) => changeStatus(post, status)}
                onEdit={() => edit(post)}
                onDelete={() => remove(post)}
              />
            ))}
          </ul>
        </section>
      )}
    </>
  );
}
