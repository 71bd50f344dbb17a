/*
 * Renders the statistics of team members as one table, with a select that narrows it to a single
 * team. teamMemberStats supplies the rows in their order; the component only filters and numbers
 * them. COLUMNS produces both the head and the body cells, so the two stay aligned. The team has
 * its own column on a wide screen, moves below the player's name on a narrow one, and is left out
 * once a team is chosen.
 */
import { useState } from 'react';
import { FINISH_TYPES, type EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { FINISH_LABELS } from '../../../engine/presets/formatChoices';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { formatAverage } from '../../../engine/stats/formatAverage';
import { sumFinishes } from '../../../engine/stats/splitBattlePoints';
import { teamMemberStats, type TeamMemberStatRow } from '../../../engine/stats/teamMemberStats';
import { SelectField } from '../../../kit/fields/SelectField';
import { useMaxWidth } from '../../../kit/hooks/useMaxWidth';
import { Card } from '../../../kit/layout/Card';
import {
  hintTextStyle,
  mutedTextStyle,
  numberCellStyle,
  tableCellStyle,
  tableHeadStyle,
} from '../../../kit/style/styleTokens';
import { plural } from '../../../shared/texts';
import { EntryLabel } from '../../views/EntryLabel';
import { teamLabel } from '../draft/teamMembers';
import { teamEntryIds } from '../official/officialRoster';

/**
 * `head` is more than a caption: it is the React key of the column, so it must be unique, and the
 * cell renderer compares it with 'Pts' to set that column in bold.
 */
type NumberColumn = { head: string; title?: string; cell: (row: TeamMemberStatRow) => number | string };

/**
 * The finish columns come from FINISH_TYPES, in its order, so a new finish type gets a column by
 * itself. Penalties stand apart from them, and the average is built from the finish points alone,
 * not from `points`, which keeps it in line with the explanation above the table.
 */
const COLUMNS: NumberColumn[] = [
  { head: 'Boards W–L', cell: ({ boardsWon, boardsLost }) => `${boardsWon}–${boardsLost}` },
  { head: 'Battles', cell: ({ battles }) => battles },
  { head: 'Pts', cell: ({ points }) => points },
  { head: 'Against', cell: ({ against }) => against },
  ...FINISH_TYPES.map((type) => ({ head: FINISH_LABELS[type], cell: ({ fin }: TeamMemberStatRow) => fin[type] })),
  { head: 'Pen', title: 'Penalty points awarded (not a finish)', cell: ({ penalty }) => penalty },
  { head: 'Avg', cell: ({ finPts, battles }) => formatAverage(sumFinishes(finPts), battles) },
];

/** Every member of every team, the most points first. */
export function TeamMemberTable({ t }: { t: EventState }) {
  // Holds the id of the chosen team; as long as it is falsy, rows of all teams are shown.
  const [teamId, setTeamId] = useState('');
  const isNarrow = useMaxWidth();
  // Used for the order of the select as well as for the team labels in the rows.
  const regNo = registrationNumbers(t.players);
  // Every team id needs a registration number. The "!" does not check this, and a missing number
  // would turn the difference into NaN and make the order unreliable.
  const teams = teamEntryIds(t).toSorted((a, b) => regNo.get(a)! - regNo.get(b)!);
  // Filtering keeps the order of the statistics, but the "#" column counts the rows that remain: a
  // player who is fifth among all teams can be number 1 within the team.
  const rows = teamMemberStats(t).filter((row) => !teamId || row.teamId === teamId);
  // Counts over the whole event, so the number does not change with the chosen team. Notes without
  // boards add nothing: 3 boards, none and 2 boards make 5, and an event without notes gives 0.
  const boardCount = Object.values(t.teamNotes ?? {}).reduce(
    (sum, { boards = {} }) => sum + Object.keys(boards).length,
    0,
  );

  const teamSelect = (
    <SelectField
      reads
      aria-label="Team"
      style={{ width: 'min(280px, 44vw)' }}
      value={teamId}
      onChange={(event) => setTeamId(event.target.value)}
    >
      <option value="">All teams</option>
      {teams.map((id) => (
        <option key={id} value={id}>
          {teamLabel(t, id)}
        </option>
      ))}
    </SelectField>
  );
  return (
    <Card title={`Player stats · ${rows.length}`} action={teamSelect}>
      <div className="bx-stack">
        <p style={hintTextStyle}>
          {plural(boardCount, 'board')} recorded. Battles = finishes won (a penalty point is never a finish). Avg =
          finish points per battle won.
        </p>
        <div style={{ overflowX: 'auto' }}>
          <table style={{ width: '100%', borderCollapse: 'collapse' }}>
            <thead>
              <tr>
                <th style={tableHeadStyle}>#</th>
                <th style={tableHeadStyle}>Player</th>
                {!teamId && !isNarrow && <th style={tableHeadStyle}>Team</th>}
                {COLUMNS.map(({ head, title }) => (
                  <th key={head} title={title} style={{ ...tableHeadStyle, textAlign: 'right' }}>
                    {head}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {rows.map((row, index) => (
                <tr key={`${row.teamId} ${row.mid}`}>
                  <td style={tableCellStyle}>{index + 1}</td>
                  <td style={{ ...tableCellStyle, minWidth: 130, overflowWrap: 'anywhere' }}>
                    <MemberName t={t} row={row} />
                    {!teamId && isNarrow && (
                      <div style={mutedTextStyle}>
                        <EntryLabel t={t} id={row.teamId} regNo={regNo} noLogo />
                      </div>
                    )}
                  </td>
                  {!teamId && !isNarrow && (
                    <td style={{ ...tableCellStyle, minWidth: 150 }}>
                      <EntryLabel t={t} id={row.teamId} regNo={regNo} />
                    </td>
                  )}
                  {COLUMNS.map(({ head, cell }) => (
                    <td key={head} style={{ ...numberCellStyle, fontWeight: head === 'Pts' ? 700 : undefined }}>
                      {cell(row)}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      </div>
    </Card>
  );
}

/**
 * Marks the captain with a star and the reserve with "(R)" by comparing member ids, not names, so
 * two players with the same name are told apart.
 */
function MemberName({ t, row }: { t: EventState; row: TeamMemberStatRow }) {
  // When the team is not found, both ids are undefined and the plain name is shown.
  const { captainMid, reserveMid } = findTeam(t, row.teamId) ?? {};
  return (
    <>
      {row.mid === captainMid && '★ '}
      {row.name}
      {row.mid === reserveMid && <span style={{ color: 'var(--text-quiet)' }}> (R)</span>}
    </>
  );
}
