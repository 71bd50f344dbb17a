/*
 * Shows, under one row of the team form, what has to be settled about its player: a note, an
 * unaccepted invitation, a place on another team, or a changed name. Several of these can stand
 * together. It keeps no state; the buttons call back to the form, which changes the draft or its
 * list of moves and answers and passes new props down. An invitation or an open collision is shown
 * as an error, a confirmed move as a warning.
 */
import { Button } from '../../../kit/controls/Button';
import { errorTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { canonHandle } from '../../../shared/canonHandle';
import type { Collision } from '../draft/checkRoster';
import type { RenamedPlayer } from '../draft/renamedPlayers';
import { PENDING_INVITE_NOTE } from '../draft/serverTeamDraft';
import type { TeamDraftMember } from '../draft/teamDraft';

type MemberNotesProps = {
  member: TeamDraftMember;
  /** Their invitation online waits for them. */
  isPending: boolean;
  /** The other team of this event on which they stand. */
  collision: Collision | null;
  /**
   * Matters only together with a collision: it replaces the error and its Move button with a
   * reminder and an Undo.
   */
  isMoving: boolean;
  /** A changed name whose player has results here, while the form asks who it is. */
  renamed: RenamedPlayer | undefined;
  /**
   * Used by both the pending line and the open collision, as emptying the row gets rid of either.
   */
  onClear: () => void;
  onMove: (collision: Collision) => void;
  onUndoMove: () => void;
  /**
   * Gets the renamed player back along with the answer, because the form files answers under that
   * player and the new name.
   */
  onAnswer: (renamed: RenamedPlayer, answer: 'same' | 'substitute') => void;
};

/** What stands in the way of one player of the team form, with the ways out. */
export function MemberNotes(props: MemberNotesProps) {
  const { member, isPending, collision, isMoving, renamed, onClear, onMove, onUndoMove, onAnswer } = props;
  const { note } = member;
  const name = member.name.trim();
  // When this is empty, the collision line leaves out the bracket with the handle. The pending and
  // moving lines print it without such a check.
  const handle = canonHandle(member.handle);
  // One element used in two places; a player who is pending and also collides gets the button
  // twice.
  const clear = (
    <Button type="button" size="sm" variant="ghost" onClick={onClear}>
      Clear this row
    </Button>
  );
  // A note that starts with PENDING_INVITE_NOTE is held back while the invitation is pending,
  // since the line below says the same and offers a way out. Other notes still show.
  return (
    <>
      {note && !(isPending && note.startsWith(PENDING_INVITE_NOTE)) && <p style={warningTextStyle}>{note}</p>}
      {isPending && (
        <div className="bx-row">
          <span style={errorTextStyle}>
            ✗ {name} (@{handle}) has not accepted the invitation — they can't be checked in until they do.
          </span>
          {clear}
        </div>
      )}
      {collision && isMoving && (
        <div className="bx-row">
          <span style={warningTextStyle}>
            ↪ Moving {name} (@{handle}) here from {collision.label} on save.
          </span>
          <Button type="button" size="sm" variant="ghost" onClick={onUndoMove}>
            Undo
          </Button>
        </div>
      )}
      {collision && !isMoving && (
        <div className="bx-row">
          <span style={errorTextStyle}>
            ✗ {name}
            {handle && ` (@${handle})`} already plays for {collision.label} — a player is on one team per event.
          </span>
          <span className="bx-row">
            <Button type="button" size="sm" variant="secondary" onClick={() => onMove(collision)}>
              Move them here…
            </Button>
            {clear}
          </span>
        </div>
      )}
      {renamed && (
        <div className="bx-row" role="alert">
          <span style={warningTextStyle}>
            “{renamed.before}” has played for this team. Who is “{renamed.now}”?
          </span>
          {(['substitute', 'same'] as const).map((answer) => (
            <Button key={answer} type="button" size="sm" variant="secondary" onClick={() => onAnswer(renamed, answer)}>
              {answer === 'same' ? 'The same player, name corrected' : 'A substitute, with results of their own'}
            </Button>
          ))}
        </div>
      )}
    </>
  );
}
