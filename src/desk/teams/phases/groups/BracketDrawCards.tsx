import { useState } from 'react';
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
  const isReadOnly = useReadOnly();
  const regNo = registrationNumbers(t.players);
  const groups = t.format.groups ?? [];
  // Another desk may have drawn again.
  const moving = groups.flat().includes(picked ?? '') ? picked : null;

  function moveTo(bracket: number) {
    if (moving) store.team.moveTeam(moving, bracket);
    setPicked(null);
  }

  return (
    <div className="bx-stack bx-stack--tight">
      {moving && (
        <output style={{ color: 'var(--accent-text)', fontSize: 'var(--text-sm)' }}>
          Moving {teamLabel(t, moving)} — tap “Move here” on a bracket, or tap the team again to cancel.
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
                    type="button"
                    className="bx-phase__team"
                    aria-pressed={id === moving}
                    disabled={isReadOnly}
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
