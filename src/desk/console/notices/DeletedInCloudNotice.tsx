/*
 * Tells the desk that the event is gone from the cloud and offers to upload this copy again, to
 * remove it from the device, or to leave. Restoring and removing both ask first, naming the event
 * and its short id. The outcome is left to the session; this notice keeps no state and only
 * reports a restore that failed.
 */
import { AsyncButton } from '../../../kit/controls/AsyncButton';
import { Button } from '../../../kit/controls/Button';
import { formatMonthDayYear } from '../../../shared/dates';
import { errorMessage } from '../../../shared/errorMessage';
import { shortId } from '../../../shared/texts';
import type { TournamentSession } from '../../store/deskStore';
import { Notice } from './Notice';

type DeletedInCloudNoticeProps = { session: TournamentSession; isSignedIn: boolean; onLeave: () => void };

/** Somebody deleted the event while this laptop still had a copy. */
export function DeletedInCloudNotice({ session, isSignedIn, onLeave }: DeletedInCloudNoticeProps) {
  const { id, name, players, rounds } = session.tournament;

  // Hands its promise to AsyncButton, which has a busy text for the wait. It can fail in two ways:
  // an answer of false means the event was deleted again, while a thrown error is sorted by its
  // message below.
  async function restore() {
    const question = `Restore “${name}” ${shortId(id)}?\n\nThis laptop's copy (${players.length} players, ${rounds.length} round${rounds.length === 1 ? '' : 's'}) is uploaded again and the event comes back online with its live feed. Points and career results are recorded again. The community-board post and its RSVPs were deleted for good and do not come back.`;
    // A cancelled question ends here, before anything is uploaded.
    if (!window.confirm(question)) return;
    try {
      if (!(await session.restoreDeleted())) {
        window.alert('It was deleted again in the meantime — ask a moderator of this community.');
      }
    } catch (error) {
      // Told apart by the wording alone, in upper or lower case. An error that does not contain
      // "not authorized" is reported as a connection problem, so a changed message would change
      // the advice given.
      const isRefused = /not authorized/i.test(errorMessage(error));
      window.alert(
        isRefused
          ? 'Only a moderator of this community can restore it.'
          : 'Could not restore it — check the connection and try again.',
      );
    }
  }

  function remove() {
    const question = `Remove “${name}” ${shortId(id)} from this device?\n\nThe cloud event is already deleted, so this may be the LAST copy anywhere — it cannot be restored after this.`;
    // The copy goes only after a yes, and by the same id that the question shows in its short
    // form.
    if (window.confirm(question)) void session.deleteLocal(id);
  }

  // Restoring is offered only with a sign-in, while removing and leaving are there without one.
  // The last button calls onLeave either way; orgVerified changes no more than its label.
  return (
    <Notice
      live="alert"
      tone="loss"
      actions={
        <>
          {isSignedIn && (
            <AsyncButton size="sm" busyText="Restoring…" onClick={restore}>
              Restore this event
            </AsyncButton>
          )}
          <Button variant="danger" size="sm" onClick={remove}>
            Remove from this device
          </Button>
          <Button variant="secondary" size="sm" onClick={onLeave}>
            {session.orgVerified ? '← Dashboard' : '← Back'}
          </Button>
        </>
      }
    >
      <strong>🗑 This event was deleted from the cloud ({formatMonthDayYear(session.deletedInCloud)}).</strong> This
      laptop still had a copy. It is now read-only here: it will not sync, publish a live feed or record any stats, so
      the deleted event can never come back online by accident. Deleted by mistake? Restore it — this copy becomes the
      event again.
    </Notice>
  );
}
