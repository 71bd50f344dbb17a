/*
 * Puts the teams of all brackets into one read-only table behind a Show button. The order comes
 * from overallTeamOrder as a list of ids and the figures from teamStandings, and the two are
 * joined by team id. Its only state is whether the table is open.
 */
import { useState } from 'react';
import type { TeamEvent } from '../../../../engine/model/event';
import { groupLetter } from '../../../../engine/team/groupLetter';
import { overallTeamOrder, teamStandings } from '../../../../engine/team/teamStandings';
import { Button } from '../../../../kit/controls/Button';
import { Card } from '../../../../kit/layout/Card';
import { numberCellStyle, tableCellStyle, tableHeadStyle } from '../../../../kit/style/styleTokens';
import { signedNumber } from '../../../../shared/signedNumber';
import { EntryLabel } from '../../../views/EntryLabel';

/**
 * The order must match the cells of a row below. Headings with an index above 2 are right-aligned
 * to sit over the number cells, and each text is also the React key, so no two may be alike.
 */
const HEADS = ['#', 'Team', 'Group', 'W–L', 'Board ±', 'Point ±'];

/** All teams of all brackets in one order; folded away until somebody asks. */
export function OverallRankingTable({ t, regNo }: { t: TeamEvent; regNo: ReadonlyMap<string, number> }) {
  const [isOpen, setOpen] = useState(false);
  // Merges the brackets into one lookup by team id. The bracket is copied into each row, since the
  // merged map would no longer tell where a row came from.
  const rows = new Map(
    teamStandings(t).flatMap(({ group, rows }) => rows.map((row) => [row.teamId, { ...row, group }])),
  );
  return (
    <Card
      title="Overall ranking"
      action={
        <Button variant="ghost" size="sm" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {isOpen ? 'Hide' : 'Show'}
        </Button>
      }
    >
      {isOpen ? (
        <div style={{ overflowX: 'auto' }}>
          <table style={{ width: '100%', borderCollapse: 'collapse' }}>
            <thead>
              <tr>
                {HEADS.map((head, index) => (
                  <th key={head} scope="col" style={{ ...tableHeadStyle, textAlign: index > 2 ? 'right' : 'left' }}>
                    {head}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody>
              {overallTeamOrder(t).order.map((id, index) => {
                // Relies on each ordered id having a row in the standings; one without would throw
                // here. The rank is the place within the bracket, not overall: a bracket winner
                // who is third of all shows 3 under # and a 1 after the bracket letter.
                const { group, rank, w, l, boardDiff, pointDiff } = rows.get(id)!;
                return (
                  <tr key={id}>
                    <td style={tableCellStyle}>{index + 1}</td>
                    <td style={{ ...tableCellStyle, minWidth: 150 }}>
                      <EntryLabel t={t} id={id} regNo={regNo} />
                    </td>
                    <td style={tableCellStyle}>{`${groupLetter(group)}${rank}`}</td>
                    <td style={numberCellStyle}>{`${w}–${l}`}</td>
                    <td style={numberCellStyle}>{signedNumber(boardDiff)}</td>
                    <td style={numberCellStyle}>{pointDiff === null ? 'n/a' : signedNumber(pointDiff)}</td>
                  </tr>
                );
              })}
            </tbody>
          </table>
        </div>
      ) : (
        <p className="bx-hint">
          {t.phases?.ko === false && 'The final places. '}All 1sts, then all 2nds, … — within a tier by win %, board
          difference per match, then point difference per match.
        </p>
      )}
    </Card>
  );
}
