import type { TeamFormat, TeamNote } from '../model/event';
import { boardOf, strictBoardWinner } from './boardRules';

export type CountedBoards = {
  /** Boards of side A and of side B that count. */
  ta: number;
  tb: number;
  /** The last board number that counts. */
  upTo: number;
};

/** The boards that count towards board difference. */
export function countedBoards(
  ta: number,
  tb: number,
  note: TeamNote | undefined,
  { countTo, clinchRule, toWin }: Pick<TeamFormat, 'countTo' | 'clinchRule'> & { toWin: number },
): CountedBoards {
  if (countTo !== 'clinch') return { ta, tb, upTo: ta + tb };
  const byOrder = clinchRule === 'order' ? clinchByOrder(ta, tb, note, toWin) : null;
  if (byOrder) return byOrder;
  const [a, b] = [Math.min(ta, toWin), Math.min(tb, toWin)];
  return { ta: a, tb: b, upTo: a + b };
}

/** The score at the board that won the match; null when the boards written down do not tell, or contradict the result. */
export function clinchByOrder(ta: number, tb: number, note: TeamNote | undefined, toWin: number): CountedBoards | null {
  if (!note?.boards) return null;
  let clinch: CountedBoards | null = null;
  let [a, b] = [0, 0];
  for (let n = 1; n <= ta + tb; n++) {
    const winner = strictBoardWinner(boardOf(note, n));
    if (winner === 'a') a++;
    else if (winner === 'b') b++;
    else if (!clinch) return null;
    if (!clinch && Math.max(a, b) >= toWin) clinch = { ta: a, tb: b, upTo: n };
  }
  if (!clinch || a > ta || b > tb) return null;
  return clinch.ta > clinch.tb === ta > tb ? clinch : null;
}
