/*
 * Renders a recorded board as a single line with both players, the points and the winner in bold.
 * Points and winner are taken from boardRules and not worked out here. Without a winner the "board
 * to" part is left out, and the remark on missing finishes appears only when neither side has any.
 */
import type { BoardNote } from '../../../engine/model/event';
import { boardPoints, boardWinner } from '../../../engine/team/boardRules';
import { isolateName } from '../../../shared/isolateName';
import type { BoardEditorProps } from './BoardEditor';
import { memberName } from './lineupOfMatch';

type SavedBoardProps = Pick<BoardEditorProps, 't' | 'm' | 'nameA' | 'nameB'> & { saved: BoardNote };

/** A board in one line: who played it, how it ended, and what is not known of it. */
export function SavedBoard({ t, m, saved, nameA, nameB }: SavedBoardProps) {
  const winner = boardWinner(saved);
  return (
    <>
      <Player name={memberName(t, m.playerAId, saved.a)} won={winner === 'a'} />{' '}
      <span className="bx-tmatch__points">
        {boardPoints(saved, 'a')}–{boardPoints(saved, 'b')}
      </span>{' '}
      <Player name={memberName(t, m.playerBId, saved.b)} won={winner === 'b'} />
      {winner && <span style={{ color: 'var(--text-quiet)' }}> · board to {winner === 'a' ? nameA : nameB}</span>}
      {!saved.finA && !saved.finB && <span style={{ color: 'var(--draw)' }}> · no finishes recorded</span>}
    </>
  );
}

/**
 * The name is isolated so that one written from right to left does not reorder the score beside
 * it.
 */
const Player = ({ name, won }: { name: string; won: boolean }) =>
  won ? <b>{isolateName(name)}</b> : <span>{isolateName(name)}</span>;
