import { useState } from 'react';
import {
  FINISH_TYPES,
  noFinishes,
  PENALTY_POINTS,
  type BoardNote,
  type EventState,
  type FinishCounts,
  type Match,
  type Side,
} from '../../../engine/model/event';
import { TAP_KIND_LABELS, type TapKind } from '../../../engine/ops/liveTaps';
import {
  BOARD_FINISH_POINTS,
  BOARD_FIRST_TO,
  boardPoints,
  boardPointsFromFinishes,
  boardWinner,
} from '../../../engine/team/boardRules';
import { Button } from '../../../kit/Button';
import { errorTextStyle, warningTextStyle } from '../../../kit/styleTokens';
import { jsonEqual } from '../../../shared/jsonEqual';
import { formatPoints } from '../../../shared/texts';
import { showForm, takeFocusBack } from './formFocus';
import { memberName } from './lineupOfMatch';
import { MemberSelect } from './MemberSelect';
import { useUnsavedNotice, type OnUnsaved } from './useUnsavedNotice';

const KINDS: readonly TapKind[] = [...FINISH_TYPES, 'penalty'];
const KIND_LABELS = { ...TAP_KIND_LABELS, penalty: 'Pen +1' };
const KIND_HINTS: Record<TapKind, string> = {
  ...(Object.fromEntries(
    FINISH_TYPES.map((finish) => [finish, `${TAP_KIND_LABELS[finish]} = ${BOARD_FINISH_POINTS[finish]} pt`]),
  ) as Record<(typeof FINISH_TYPES)[number], string>),
  penalty: `Penalty +${PENALTY_POINTS}: the opponent had 2 warnings (never counted as a finish)`,
};
/** What an event's log takes: more of one kind, or more points on a side, is a slip. */
const MOST_OF_A_KIND = 20;
const MOST_POINTS = 99;

type BoardEditorProps = {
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

function SavedBoard({ t, m, saved, nameA, nameB }: BoardEditorProps & { saved: BoardNote }) {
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

const Player = ({ name, won }: { name: string; won: boolean }) => (won ? <b>{name}</b> : <span>{name}</span>);

type Draft = Record<Side, { mid: string; finishes: FinishCounts }>;

function BoardForm({ onClose, ...props }: BoardEditorProps & { onClose: () => void }) {
  const { t, m, n, saved, lineupA, lineupB, pickFromA, pickFromB, nameA, nameB } = props;
  const [opened] = useState({
    saved,
    draft: {
      a: { mid: saved?.a || lineupA || '', finishes: { ...noFinishes(), ...saved?.finA } },
      b: { mid: saved?.b || lineupB || '', finishes: { ...noFinishes(), ...saved?.finB } },
    } satisfies Draft,
  });
  const [draft, setDraft] = useState<Draft>(opened.draft);
  useUnsavedNotice(draft !== opened.draft, props.onUnsaved);

  const points = { a: boardPointsFromFinishes(draft.a.finishes), b: boardPointsFromFinishes(draft.b.finishes) };
  const leader = points.a > points.b ? 'a' : points.b > points.a ? 'b' : null;
  const hasPlayers = draft.a.mid !== '' && draft.b.mid !== '';
  const isTooMuch = Math.max(points.a, points.b) > MOST_POINTS;

  function count(side: Side, kind: TapKind, change: number) {
    const { finishes, ...kept } = draft[side];
    const next = Math.min(MOST_OF_A_KIND, Math.max(0, (finishes[kind] ?? 0) + change));
    const { penalty, ...counts } = { ...finishes, [kind]: next };
    setDraft({ ...draft, [side]: { ...kept, finishes: { ...counts, ...(penalty && { penalty }) } } });
  }

  function save() {
    if (!leader) return;
    props.onSave({
      a: draft.a.mid,
      b: draft.b.mid,
      pa: points.a,
      pb: points.b,
      winner: leader,
      finA: draft.a.finishes,
      finB: draft.b.finishes,
    });
    onClose();
  }

  const sides = [
    { side: 'a', name: nameA, teamId: m.playerAId, among: pickFromA && [...pickFromA, saved?.a ?? ''] },
    { side: 'b', name: nameB, teamId: m.playerBId, among: pickFromB && [...pickFromB, saved?.b ?? ''] },
  ] as const;
  return (
    <li ref={showForm} tabIndex={-1} className="bx-tmatch__form">
      <b>Board {n}</b>
      {sides.map(({ side, name, teamId, among }) => (
        <fieldset key={side} className="bx-tmatch__side" aria-label={name}>
          <div className="bx-tmatch__who">
            <span className="bx-tmatch__team">{name}</span>
            <span className="bx-tmatch__points">{formatPoints(points[side])}</span>
          </div>
          <MemberSelect
            t={t}
            teamId={teamId}
            value={draft[side].mid}
            among={among}
            nobody="— player —"
            label={`Player of ${name}`}
            onChange={(mid) => setDraft({ ...draft, [side]: { ...draft[side], mid } })}
          />
          <div className="bx-tmatch__steppers">
            {KINDS.map((kind) => (
              <Stepper
                key={kind}
                label={KIND_LABELS[kind]}
                hint={KIND_HINTS[kind]}
                value={draft[side].finishes[kind] ?? 0}
                onStep={(change) => count(side, kind, change)}
              />
            ))}
          </div>
        </fieldset>
      ))}
      {!jsonEqual(opened.saved, saved) && (
        <p style={warningTextStyle}>
          Meanwhile another device {saved ? 'recorded this board: ' : 'cleared this board.'}
          {saved && <SavedBoard {...props} saved={saved} />}
          {saved && '. Saving replaces it.'}
        </p>
      )}
      <div className="bx-row bx-row--apart">
        <output>
          {isTooMuch ? (
            <span style={errorTextStyle}>A board counts at most {MOST_POINTS} points a side.</span>
          ) : (
            <BoardState points={points} leader={leader} name={leader === 'b' ? nameB : nameA} />
          )}
        </output>
        <div className="bx-row bx-row--end" style={{ marginLeft: 'auto' }}>
          {saved && (
            <Button
              type="button"
              variant="ghost"
              size="sm"
              style={{ color: 'var(--loss-300)' }}
              onClick={() => {
                props.onClear();
                onClose();
              }}
            >
              Clear board
            </Button>
          )}
          <Button type="button" variant="ghost" size="sm" onClick={onClose}>
            Cancel
          </Button>
          <Button
            type="button"
            size="sm"
            disabled={!hasPlayers || !leader || isTooMuch}
            title={!hasPlayers ? 'Pick both players' : !leader ? 'One side must lead' : undefined}
            onClick={save}
          >
            Save board
          </Button>
        </div>
      </div>
    </li>
  );
}

function BoardState({ points, leader, name }: { points: Record<Side, number>; leader: Side | null; name: string }) {
  if (!leader) return <span style={warningTextStyle}>No winner yet</span>;
  const score = `${name} ${Math.max(points.a, points.b)}–${Math.min(points.a, points.b)}`;
  return points[leader] >= BOARD_FIRST_TO ? (
    <b>Board: {score}</b>
  ) : (
    <span style={warningTextStyle}>
      Leading: {score} (not yet {BOARD_FIRST_TO})
    </span>
  );
}

type StepperProps = { label: string; hint: string; value: number; onStep: (change: 1 | -1) => void };

function Stepper({ label, hint, value, onStep }: StepperProps) {
  return (
    <div className="bx-tmatch__stepper" title={hint}>
      <button type="button" aria-label={`One ${label} less`} disabled={value === 0} onClick={() => onStep(-1)}>
        −
      </button>
      <span className={value > 0 ? 'bx-tmatch__count' : undefined}>
        {label} {value}
      </span>
      <button
        type="button"
        aria-label={`One ${label} more`}
        disabled={value === MOST_OF_A_KIND}
        onClick={() => onStep(1)}
      >
        +
      </button>
    </div>
  );
}
