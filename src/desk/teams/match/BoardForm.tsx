/*
 * Edits one board of a team match as a local draft, in which each side has a player and a count
 * for each kind of finish. Points, leader and the limits on saving are worked out from that draft
 * on every render, so they cannot drift from the counts. Steppers and player lists replace the
 * draft through `setDraft`, and nothing reaches the parent until Save or Clear, both of which also
 * close the form. A change to the stored board meanwhile brings up a warning and leaves the draft
 * as it is.
 */
import { useState } from 'react';
import { FINISH_TYPES, noFinishes, PENALTY_POINTS, type FinishCounts, type Side } from '../../../engine/model/event';
import { TAP_KIND_LABELS, type TapKind } from '../../../engine/ops/liveTaps';
import { BOARD_FINISH_POINTS, BOARD_FIRST_TO, boardPointsFromFinishes } from '../../../engine/team/boardRules';
import { Button } from '../../../kit/controls/Button';
import { errorTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { isolateName } from '../../../shared/isolateName';
import { jsonEqual } from '../../../shared/jsonEqual';
import { formatPoints } from '../../../shared/texts';
import type { BoardEditorProps } from './BoardEditor';
import { showForm } from './formFocus';
import { MemberSelect } from './MemberSelect';
import { SavedBoard } from './SavedBoard';
import { useUnsavedNotice } from '../../../kit/hooks/useUnsavedNotice';

/**
 * Sets the order of the steppers on each side, with the penalty last.
 */
const KINDS: readonly TapKind[] = [...FINISH_TYPES, 'penalty'];
const KIND_LABELS = { ...TAP_KIND_LABELS, penalty: 'Pen +1' };
const hintOf = (kind: TapKind) =>
  kind === 'penalty'
    ? `Penalty +${PENALTY_POINTS}: the opponent had 2 warnings (never counted as a finish)`
    : `${KIND_LABELS[kind]} = ${BOARD_FINISH_POINTS[kind]} pt`;
/** What an event's log takes: more of one kind, or more points on a side, is a slip. */
const MOST_OF_A_KIND = 20;
/**
 * Checked apart from the limit for a single kind, because several kinds, each within its own
 * limit, can add up to more points than this.
 */
const MOST_POINTS = 99;

type Draft = Record<Side, { mid: string; finishes: FinishCounts }>;

/** Players and finishes of a board; the points and the winner follow from them. */
export function BoardForm({ onClose, ...props }: BoardEditorProps & { onClose: () => void }) {
  const { t, m, n, saved, lineupA, lineupB, pickFromA, pickFromB, nameA, nameB } = props;
  // State without a setter, so it keeps what the form opened with even when `saved` changes later.
  // It is the baseline for unsaved edits and for noticing another device's change. A saved player
  // goes before the one in the lineup, and an empty string means that nobody is picked.
  const [opened] = useState({
    saved,
    draft: {
      a: { mid: saved?.a || lineupA || '', finishes: { ...noFinishes(), ...saved?.finA } },
      b: { mid: saved?.b || lineupB || '', finishes: { ...noFinishes(), ...saved?.finB } },
    } satisfies Draft,
  });
  const [draft, setDraft] = useState<Draft>(opened.draft);
  // Compares by identity, not by content. Stepping a count up and down again still counts as
  // unsaved, because each change builds a new draft.
  useUnsavedNotice(draft !== opened.draft, props.onUnsaved);

  const points = { a: boardPointsFromFinishes(draft.a.finishes), b: boardPointsFromFinishes(draft.b.finishes) };
  // A tie, 0–0 included, has no leader, which blocks saving.
  const leader = points.a > points.b ? 'a' : points.b > points.a ? 'b' : null;
  const hasPlayers = draft.a.mid !== '' && draft.b.mid !== '';
  // This blocks saving but not counting, so the organizer can step back down from the excess.
  const isTooMuch = Math.max(points.a, points.b) > MOST_POINTS;

  function count(side: Side, kind: TapKind, change: number) {
    const { finishes, ...kept } = draft[side];
    // A kind without an entry starts from 0, and the result stays between 0 and `MOST_OF_A_KIND`:
    // one more at 20 remains 20.
    const next = Math.min(MOST_OF_A_KIND, Math.max(0, (finishes[kind] ?? 0) + change));
    // Takes the penalty out so that it can be put back only when above zero. Stepping it from 1 to
    // 0 removes the key, since spreading 0 adds nothing; the other kinds keep their zeros.
    const { penalty, ...counts } = { ...finishes, [kind]: next };
    setDraft({ ...draft, [side]: { ...kept, finishes: { ...counts, ...(penalty && { penalty }) } } });
  }

  function save() {
    // Narrows `leader` to a side, so that `winner` is never null. The picked players and the point
    // limit are held by the disabled state of the Save button.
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

  // A null list is passed on as null, while an empty one still counts as a list. The player
  // already saved is added, so that the current choice stays on offer even if the list no longer
  // has them.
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
                hint={hintOf(kind)}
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
      <div className="bx-tmatch__end bx-row bx-row--apart">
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
                // Takes effect at once through the parent; edits in the draft are dropped along
                // with the form.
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
  // The higher score goes first, to match the leader's name: with 2 points for a and 4 for b it
  // reads 4–2 after b's name.
  const score = `${isolateName(name)} ${Math.max(points.a, points.b)}–${Math.min(points.a, points.b)}`;
  // A lead below `BOARD_FIRST_TO` is a warning only; the Save button does not look at this target.
  return points[leader] >= BOARD_FIRST_TO ? (
    <b>Board: {score}</b>
  ) : (
    <span style={warningTextStyle}>
      Leading: {score} (not yet {BOARD_FIRST_TO})
    </span>
  );
}

type StepperProps = { label: string; hint: string; value: number; onStep: (change: 1 | -1) => void };

/**
 * Holds no count of its own: it shows `value` and reports a step of 1 or -1. Its buttons switch
 * off at the same bounds to which `count` clamps.
 */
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
