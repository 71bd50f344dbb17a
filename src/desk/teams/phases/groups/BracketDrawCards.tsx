/*
 * Shows the drawn brackets and lets a team be moved in two presses: first the team, then "Move
 * here" on another bracket. The picked team is local state, while the brackets come from the event
 * and change only through the store. A ref carries the moved team's id over to the next render,
 * where its button takes the focus. With a single bracket, or in read-only mode, the team buttons
 * are disabled and no move can begin.
 */
import { useRef, useState } from 'react';
import type { TeamEvent } from '../../../../engine/model/event';
import { registrationNumbers } from '../../../../engine/roster/registrationNumbers';
import { groupLetter } from '../../../../engine/team/groupLetter';
import { Button } from '../../../../kit/controls/Button';
import { useReadOnly } from '../../../../kit/controls/ReadOnly';
import { subheadStyle } from '../../../../kit/style/styleTokens';
import type { TournamentSession } from '../../../store/deskStore';
import { EntryLabel } from '../../../views/EntryLabel';
import { teamLabel } from '../../draft/teamMembers';

/** The brackets as they are drawn. A team is picked first, then the bracket it goes to. */
export function BracketDrawCards({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  const [picked, setPicked] = useState<string | null>(null);
  // A ref and not state, since setting or clearing it must not cause another render.
  const landed = useRef<string | null>(null);
  const isReadOnly = useReadOnly();
  const regNo = registrationNumbers(t.players);
  // With no draw yet this is empty, and no boxes are shown. A team's bracket is its position in
  // the outer array, which is also the number moveTo sends to the store.
  const groups = t.format.groups ?? [];
  // Another desk may have drawn again.
  const moving = groups.flat().includes(picked ?? '') ? picked : null;

  // Uses moving instead of picked, so a team that has left the draw since it was picked is not
  // sent to the store.
  function moveTo(bracket: number) {
    if (moving) store.team.moveTeam(moving, bracket);
    // Noted before the pick is cleared, so that the id is in place when the next render attaches
    // the team's button.
    landed.current = moving;
    setPicked(null);
  }
  /** "Move here" is gone after the press: the focus goes on with the team. */
  function focusLanded(button: HTMLButtonElement | null, id: string) {
    // The ref callback is a new function on each render, so React calls it again each time, first
    // with null and then with the button. The null call and all other teams are passed over here.
    if (!button || landed.current !== id) return;
    // Cleared after one use; otherwise each later render would pull the focus back to this team.
    landed.current = null;
    // The focus moves without scrolling, so the page stays where the press was made.
    button.focus({ preventScroll: true });
  }

  return (
    <div className="bx-stack bx-stack--tight">
      {groups.length > 1 && (
        <output className="bx-hint bx-phase__moving" style={moving ? { color: 'var(--accent-text)' } : undefined}>
          {moving
            ? `Moving ${teamLabel(t, moving)} — tap “Move here” on a bracket, or tap the team again to cancel.`
            : 'Tap a team to move it to another bracket.'}
        </output>
      )}
      <div className="bx-phase__boxes">
        {groups.map((ids, bracket) => (
          <section key={bracket} className="bx-phase__box">
            <div className="bx-row bx-row--apart" style={{ minHeight: 32 }}>
              <h4 style={subheadStyle}>
                Bracket {groupLetter(bracket)} · {ids.length}
              </h4>
              {moving && !ids.includes(moving) && (
                <Button size="sm" onClick={() => moveTo(bracket)}>
                  Move here
                </Button>
              )}
            </div>
            <ul className="bx-phase__teams">
              {ids.map((id) => (
                <li key={id}>
                  <button
                    ref={(button) => focusLanded(button, id)}
                    type="button"
                    className="bx-phase__team"
                    aria-pressed={id === moving}
                    disabled={isReadOnly || groups.length < 2}
                    onClick={() => setPicked(id === moving ? null : id)}
                  >
                    <EntryLabel t={t} id={id} regNo={regNo} />
                  </button>
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
    </div>
  );
}
