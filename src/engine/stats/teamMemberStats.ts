/*
 * Adds up boards, points and finishes for each team member over all rounds of an event. Rosters
 * are read first, so listed members have a row even without a board; then both sides of each
 * recorded board are added to rows that change in place. Battles and averages are derived from
 * those sums, so they must wait until the last board is in, and the sort needs the battles in
 * turn.
 */
import { rememberWith } from '../../shared/rememberWith';
import { FINISH_TYPES, noFinishes, type EventState, type Side } from '../model/event';
import { areResultsAnnulled, findTeamNote } from '../model/findInEvent';
import { BOARD_FINISH_POINTS, boardPoints, boardWinner } from '../team/boardRules';
import { FORMER_MEMBER } from './accumulateTeamStats';
import { sumFinishes } from './splitBattlePoints';
import type { FinishNumbers } from './statsModel';

export type TeamMemberStatRow = {
  teamId: string;
  mid: string;
  name: string;
  /** Boards with a winner. */
  boards: number;
  boardsWon: number;
  boardsLost: number;
  battles: number;
  points: number;
  against: number;
  fin: FinishNumbers;
  finPts: FinishNumbers;
  penalty: number;
  avg: number | null;
};

/** The same on every laptop, whatever its language. */
const byName = new Intl.Collator('en');

/** Every member's boards, the knockout and matches in play included. */
export const teamMemberStats = rememberWith((event: EventState): readonly TeamMemberStatRow[] => {
  const rows = new Map<string, Map<string, TeamMemberStatRow>>();
  // Rows are kept by team and then by mid, so one mid in two teams gets two rows. The name counts
  // only when the row is created: a mid first met on a board becomes a former member.
  const rowOf = (teamId: string, mid: string, name = FORMER_MEMBER): TeamMemberStatRow => {
    const ofTeam = rows.get(teamId) ?? new Map<string, TeamMemberStatRow>();
    rows.set(teamId, ofTeam);
    const row = ofTeam.get(mid) ?? emptyRow(teamId, mid, name);
    ofTeam.set(mid, row);
    return row;
  };
  for (const [teamId, team] of Object.entries(event.teams ?? {})) {
    for (const { mid, name } of team.members) rowOf(teamId, mid, name);
  }

  for (const match of event.rounds.flatMap((round) => round.matches)) {
    const { playerAId, playerBId } = match;
    const note = findTeamNote(event, match.id);
    if (!note?.boards || note.forfeit || match.wo || !playerAId || !playerBId) continue;
    // One annulled team drops the match for both, so the opponent keeps no points from it either.
    if (areResultsAnnulled(event, playerAId) || areResultsAnnulled(event, playerBId)) continue;
    for (const board of Object.values(note.boards)) {
      const winner = boardWinner(board);
      const addSide = (side: Side, other: Side, teamId: string) => {
        if (!board[side]) return;
        const row = rowOf(teamId, board[side]);
        // A 2-2 draw still adds points and finishes below, but no board, so boards equals
        // boardsWon plus boardsLost.
        if (winner) {
          row.boards++;
          row[winner === side ? 'boardsWon' : 'boardsLost']++;
        }
        row.points += boardPoints(board, side);
        row.against += boardPoints(board, other);
        const finishes = side === 'a' ? board.finA : board.finB;
        // Scores written without finishes count in points but not in battles or avg, so points can
        // exceed the sum of finPts.
        if (!finishes) return;
        for (const type of FINISH_TYPES) {
          row.fin[type] += finishes[type];
          row.finPts[type] += finishes[type] * BOARD_FINISH_POINTS[type];
        }
        row.penalty += finishes.penalty ?? 0;
      };
      addSide('a', 'b', playerAId);
      addSide('b', 'a', playerBId);
    }
  }

  const all = [...rows.values()].flatMap((ofTeam) => [...ofTeam.values()]);
  for (const row of all) {
    row.battles = sumFinishes(row.fin);
    // Without finishes this would be 0 / 0, which is NaN. One xtreme and one spin give (3 + 1) / 2
    // = 2.
    row.avg = row.battles > 0 ? sumFinishes(row.finPts) / row.battles : null;
  }
  return all.sort(
    (a, b) =>
      b.points - a.points || b.battles - a.battles || b.boardsWon - a.boardsWon || byName.compare(a.name, b.name),
  );
});

function emptyRow(teamId: string, mid: string, name: string): TeamMemberStatRow {
  const counts = { boards: 0, boardsWon: 0, boardsLost: 0, battles: 0, points: 0, against: 0, penalty: 0, avg: null };
  return { teamId, mid, name, ...counts, fin: noFinishes(), finPts: noFinishes() };
}
