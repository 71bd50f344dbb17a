import { useState } from 'react';
import type { BoardNote, EventState, Match } from '../../../engine/model/event';
import { Button } from '../../../kit/controls/Button';
import { BoardForm } from './BoardForm';
import { takeFocusBack } from './formFocus';
import { SavedBoard } from './SavedBoard';
import type { OnUnsaved } from '../../../kit/hooks/useUnsavedNotice';

export type BoardEditorProps = {
  t: EventState;
  m: Match;
  /** The board's number. */
  n: number;
  saved: BoardNote | undefined;
  /** Whom the lineup names for this board. */
  lineupA: string | undefined;
  lineupB: string | undefined;
  /** For a board after the lineup: who may play it. */
  pickFromA: readonly string[] | null;
  pickFromB: readonly string[] | null;
  nameA: string;
  nameB: string;
  onSave: (board: BoardNote) => void;
  onClear: () => void;
  onUnsaved: OnUnsaved;
};

/** One game of a team match: who played it, and how it ended. */
export function BoardEditor(props: BoardEditorProps) {
  const { n, saved } = props;
  const [form, setForm] = useState<'open' | 'closed' | null>(null);
  if (form === 'open') return <BoardForm {...props} onClose={() => setForm('closed')} />;
  return (
    <li className="bx-tmatch__board">
      <b className="bx-tmatch__label">Board {n}</b>
      <div className="bx-tmatch__result">{saved ? <SavedBoard {...props} saved={saved} /> : 'Not recorded yet'}</div>
      <Button
        type="button"
        variant="secondary"
        size="sm"
        ref={form && takeFocusBack}
        aria-label={`${saved ? 'Edit' : 'Record'} board ${n}`}
        onClick={() => setForm('open')}
      >
        {saved ? 'Edit' : 'Record'}
      </Button>
    </li>
  );
}
