/*
 * Builds the one-line label of a team match and leaves out the table or the place where the match
 * has none.
 */
import { groupLetter } from '../../../engine/team/groupLetter';
import type { JudgeMatch } from '../../channel/judgeSnapshot';

/** "Table 3 · Group B · first to 2 boards". */
export function teamMatchLabel({ tableNo, ls, boards, stage, g, toWin, firstTo }: JudgeMatch): string {
  const wins = toWin ?? firstTo;
  // With ls 3 and boards 7 the place reads "Final · best of 7", whatever the stage.
  const isLongFinal = ls !== undefined && boards !== undefined && ls < boards;
  const where = isLongFinal
    ? ['Final', `best of ${boards}`]
    : stage === 'knockout'
      ? ['Knockout']
      : g === undefined
        ? []
        : [`Group ${groupLetter(g)}`];
  return [...(tableNo ? [`Table ${tableNo}`] : []), ...where, `first to ${wins} board${wins === 1 ? '' : 's'}`].join(
    ' · ',
  );
}
