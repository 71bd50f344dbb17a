/*
 * Draws the panel of a crowned team: a cup, the caller's label, the team's entry label and the
 * names of its members in one line. It only reads the event it is given; the same id goes to
 * EntryLabel and to findTeam.
 */
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { mutedTextStyle, sectionLabelStyle } from '../../../kit/style/styleTokens';
import { EntryLabel } from '../../views/EntryLabel';

const SHEET = `
.bx-champion { display: flex; align-items: center; gap: var(--space-4); }
.bx-champion__cup { font-size: 40px; line-height: 1; }
.bx-champion__team { font-size: var(--text-xl); }
`;

type ChampionTeamProps = { t: EventState; id: string; regNo: ReadonlyMap<string, number>; label: string };

/** The crowned team and who plays in it. */
export function ChampionTeam({ t, id, regNo, label }: ChampionTeamProps) {
  injectStyleOnce('bx-champion-style', SHEET);
  // When findTeam has no team for the id, the optional chain leaves the line of members empty and
  // the rest is still drawn.
  return (
    <div className="bx-champion">
      <span className="bx-champion__cup" aria-hidden="true">
        🏆
      </span>
      <div>
        <div style={sectionLabelStyle}>{label}</div>
        <div className="bx-champion__team">
          <EntryLabel t={t} id={id} regNo={regNo} strong />
        </div>
        <p style={mutedTextStyle}>
          {findTeam(t, id)
            ?.members.map(({ name }) => name)
            .join(' · ')}
        </p>
      </div>
    </div>
  );
}
