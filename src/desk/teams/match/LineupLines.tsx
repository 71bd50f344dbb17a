/*
 * Lists a lineup as one line per board, and supplies the board label that LineupForm uses too.
 */
import type { MatchBoardRules } from '../../../engine/team/teamScoreLegality';
import type { LineupEditorProps } from './LineupEditor';
import { memberName, type Lineup } from './lineupOfMatch';

/**
 * The index counts from 0 and the label from 1. With a lineup of 3, index 2 gives "Board 3" and
 * index 3 gives "Board 4 pick".
 */
export const boardLabel = (index: number, { lineup }: MatchBoardRules) =>
  index < lineup ? `Board ${index + 1}` : `Board ${index + 1} pick`;

type LineupLinesProps = Pick<LineupEditorProps, 't' | 'm' | 'shape'> & { lineup: Lineup; from?: number };

/** Who meets whom, a board a line. */
export function LineupLines({ t, m, shape, lineup, from = 0 }: LineupLinesProps) {
  return (
    <ul className="bx-tmatch__lines">
      {Array.from({ length: Math.max(lineup.a.length, lineup.b.length) - from }, (_, offset) => {
        // Back to the index in the full lineup, so a list that starts at 3 still says board 4.
        const index = from + offset;
        return (
          <li key={index}>
            <span style={{ color: 'var(--text-quiet)' }}>{boardLabel(index, shape)}:</span>{' '}
            {memberName(t, m.playerAId, lineup.a[index])} vs {memberName(t, m.playerBId, lineup.b[index])}
          </li>
        );
      })}
    </ul>
  );
}
