/*
 * Holds what is typed for one board post until it is saved. `loaded` stays as the starting point
 * and `form` takes the edits; the difference between them tells whether something is unsaved and
 * what an update sends. A save first asks about a second post for the same event, then writes,
 * then lets the parent replace the form. A poster upload or the reading of a linked event may run
 * beside the typing, and both hold back the submit button.
 */
import { useState, type ReactNode } from 'react';
import { refusalText } from '../backend/client/refusalText';
import { uploadImage } from '../backend/client/uploads';
import { fetchBoardPostFormat, updateBoardPost } from '../backend/events/boardPosts';
import {
  createBoardPost,
  listPostsOfEvent,
  type BoardPost,
  type BoardPostInput,
} from '../backend/events/orgBoardPosts';
import type { CloudEventRef } from '../backend/events/tournaments';
import { Button } from '../kit/controls/Button';
import { SavingFields } from '../kit/fields/SavingFields';
import { useUnsavedNotice, type OnUnsaved } from '../kit/hooks/useUnsavedNotice';
import { newUuid } from '../platform/newUuid';
import { jsonEqual } from '../shared/jsonEqual';
import { BoardEventFields } from './BoardEventFields';
import { eventFormPatch, eventToForm, formToEvent, NEW_BOARD_EVENT, type BoardEventForm } from './boardEventForm';
import { ErrorLine } from './ErrorLine';
import { PosterField } from './PosterField';
import { readEventShape } from './readEventShape';

const OPENED_MEANWHILE_TEXT =
  'This event has been opened in the console meanwhile: who plays and its format are set there now. Save again to keep your other changes.';
const SECOND_POST_QUESTION =
  'This event is on the board already, and the desk lists the sign-ups of that post only. Link this one, too?';
const OLDER_POST_QUESTION =
  'This event is on the board already. This post is older: once it is linked, too, the desk lists its sign-ups only. Link it?';

type BoardPostFormProps = {
  orgId: string;
  /** The post as it is now; null for a new one. */
  post: BoardPost | null;
  signedUp: number;
  tournaments: CloudEventRef[];
  /** What became of the form before this one. */
  news: ReactNode;
  onUnsaved: OnUnsaved;
  onSaving: (isSaving: boolean) => void;
  /** Saved, or nothing was to save. */
  onDone: (isWritten: boolean) => Promise<void>;
  onCancel: () => void;
};

/** Writes a new post, or edits one. Needs a key: what is typed and what is uploaded belongs to the form it began in. */
export function BoardPostForm(props: BoardPostFormProps) {
  const { orgId, post, signedUp, tournaments, news, onUnsaved, onSaving, onDone, onCancel } = props;
  // Not renewed when `post` is read again: changes are measured against what the organizer saw on
  // opening.
  const [loaded] = useState(() => (post ? eventToForm(post) : NEW_BOARD_EVENT));
  const [form, setForm] = useState(loaded);
  // The same for every try, so that a second press after a lost answer makes no second post.
  const [newId] = useState(newUuid);
  const [isSaving, setSaving] = useState(false);
  const [isUploading, setUploading] = useState(false);
  /** The event that is being read. */
  const [linking, setLinking] = useState('');
  const [error, setError] = useState<string | null>(null);
  // Either link counts, the one at opening or one made since. Choosing "none" doesn't unlock the
  // format until that is saved, and a new post is never linked in this sense.
  const isLinked = Boolean(post && (loaded.tournamentId || post.tournamentId));
  // Compares contents, so typing a letter and deleting it again leaves nothing unsaved.
  const isDirty = !jsonEqual(form, loaded);
  // Merges into the latest state, not the rendered one: an upload that ends late would otherwise
  // bring back older text.
  const edit = (change: Partial<BoardEventForm>) => setForm((now) => ({ ...now, ...change }));

  useUnsavedNotice(isDirty, onUnsaved);

  /** True when something was written. */
  async function write(): Promise<boolean> {
    if (!post) {
      await createBoardPost(orgId, formToEvent(form), newId);
      return true;
    }
    // Team size and format are set apart because a linked post leaves them to its event.
    const { teamSize, eventFormat, ...rest } = eventFormPatch(loaded, form);
    // Tested against undefined, not for truth: a team size of null is a real change, from teams to
    // single players.
    const shape: Partial<BoardPostInput> = {
      ...(teamSize !== undefined && { teamSize }),
      ...(eventFormat !== undefined && { eventFormat }),
    };
    const patch = isLinked ? rest : { ...rest, ...shape };
    if (Object.keys(patch).length === 0) return false;
    // Looks at the post as stored now, as it may have been linked since the board was read. A
    // change to the title alone skips this extra request.
    if (!isLinked && Object.keys(shape).length > 0 && (await fetchBoardPostFormat(post.id))?.tournamentId) {
      const { who, format, decksPlayed, reserveRequired } = loaded;
      // Puts the entry type and format back as they were, so that the next press sends just the
      // other changes.
      edit({ who, format, decksPlayed, reserveRequired });
      throw new Error(OPENED_MEANWHILE_TEXT);
    }
    await updateBoardPost(post.id, patch);
    return true;
  }

  /** False when the organizer thought better of a second post for one event. */
  async function mayLink(): Promise<boolean> {
    const { tournamentId } = form;
    if (!tournamentId || tournamentId === loaded.tournamentId) return true;
    // The first try of a new post may have arrived although its answer was lost. Its own id can
    // then be in the list and must not count as a second post.
    const ownId = post?.id ?? newId;
    const posts = await listPostsOfEvent(orgId, tournamentId, ownId);
    // Also true for an empty list.
    if (posts.every((id) => id === ownId)) return true;
    // With ['p1'] and another own id, the second-post question is asked; with the own id in front,
    // the one about the older post.
    return window.confirm(posts[0] === ownId ? OLDER_POST_QUESTION : SECOND_POST_QUESTION);
  }

  async function save() {
    setSaving(true);
    onSaving(true);
    setError(null);
    try {
      // A "no" ends the save quietly, with the form untouched. `onDone` is awaited here, so the
      // saving flag outlasts the reload.
      if (await mayLink()) await onDone(await write());
    } catch (reason) {
      setError(refusalText(reason));
    }
    // Reached after a failure too, since the catch doesn't throw again; otherwise the fields would
    // stay locked.
    setSaving(false);
    onSaving(false);
  }

  /** The post announces the linked event as it is. What can't be read now follows when the desk opens it. */
  async function link(tournamentId: string) {
    // Set before the read, because the answer is checked against it below.
    edit({ tournamentId });
    // Sign-ups fix who plays, so the event's entry type isn't copied over them.
    if (!tournamentId || signedUp > 0) return;
    setLinking(tournamentId);
    const shape = await readEventShape(tournamentId).catch(() => ({}));
    // If A is picked and then B, A's late answer finds B in the form and is dropped.
    setForm((now) => (now.tournamentId === tournamentId ? { ...now, ...shape } : now));
    // Likewise, A's end doesn't free the button while B is being read.
    setLinking((now) => (now === tournamentId ? '' : now));
  }

  async function uploadPoster(file: File) {
    setUploading(true);
    setError(null);
    try {
      // Assigned only after the upload succeeds; a failure keeps the poster that was there.
      edit({ posterUrl: await uploadImage(file, `posters/${orgId}`) });
    } catch (reason) {
      setError(refusalText(reason));
    }
    setUploading(false);
  }

  return (
    <form
      className="bx-stack"
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
    >
      <SavingFields isSaving={isSaving}>
        <BoardEventFields
          form={form}
          onEdit={edit}
          onLink={link}
          isLinked={isLinked || form.tournamentId !== ''}
          signedUp={signedUp}
          tournaments={tournaments}
        >
          <PosterField
            value={form.posterUrl}
            uploading={isUploading}
            onChange={(posterUrl) => edit({ posterUrl })}
            onUpload={(file) => void uploadPoster(file)}
          />
        </BoardEventFields>
      </SavingFields>
      <div className="bx-card__actions">
        {error && (
          <div style={{ flex: '1 0 100%' }}>
            <ErrorLine>{error}</ErrorLine>
          </div>
        )}
        {!isDirty && news}
        {post && (
          <Button type="button" variant="ghost" disabled={isSaving} onClick={onCancel}>
            Cancel edit
          </Button>
        )}
        <Button
          type="submit"
          style={{ marginLeft: 'auto' }}
          disabled={isSaving || isUploading || linking !== '' || !form.title.trim()}
        >
          {post ? (isSaving ? 'Saving…' : 'Save changes') : isSaving ? 'Posting…' : 'Post event'}
        </Button>
      </div>
    </form>
  );
}
