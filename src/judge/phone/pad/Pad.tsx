/*
 * Draws the scoring pad of one match or board: a column per side, with an undo button and the
 * caller's main button below. It keeps no score itself. Scores, undo targets and the test for what
 * may be tapped come in as a PadState, and presses go out through onTap and onUndo, so a number
 * changes only when the caller passes a new pad. A finish is reported at once, while a penalty
 * first opens a question for the side that Pad remembers.
 */
import { useState, type ReactNode } from 'react';
import { FINISH_TYPES, PENALTY_POINTS, type Side } from '../../../engine/model/event';
import { TAP_KIND_LABELS, type TapKind } from '../../../engine/ops/liveTaps';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import type { Notice } from '../frame/mainNotice';
import { NoticeLine } from '../frame/NoticeLine';
import { otherSide, SIDES, type FinishPoints, type PadState } from './padState';

type PadProps = {
  names: Record<Side, string>;
  pad: PadState;
  /**
   * Only labels the finish buttons here. Whether one may be pressed is decided by pad.canTap with
   * the points makePad was given, so both must come from the same values.
   */
  finishPoints: FinishPoints;
  notices: readonly (Notice | null)[];
  /** The result is out. */
  isFrozen?: boolean;
  hasPenalties?: boolean;
  /**
   * The side is the one that gains the points, for a penalty too: when b has the warnings, this is
   * called with a.
   */
  onTap: (side: Side, kind: TapKind) => void;
  onUndo: (side: Side) => void;
  /** The judge wants to give a penalty. */
  onAsk?: () => void;
  /** Above each name, as high as the other one. */
  heads?: Record<Side, ReactNode>;
  /** Between the two scores. */
  middle: ReactNode;
  /** Stands for a while where the undo button is. */
  undoSlot?: ReactNode;
  /** What the undo button says while there is nothing to take back. */
  noUndo: string;
  /** The main button. */
  children: ReactNode;
};

/** Two sides and their finishes. Nothing on it ever moves: a judge presses without looking. */
export function Pad(props: PadProps) {
  const { names, pad, finishPoints, notices, isFrozen = false, hasPenalties = true, noUndo, heads, middle } = props;
  // Holds the side that would gain the point, not the one with the warnings; null keeps the
  // question closed.
  const [penaltyFor, setPenaltyFor] = useState<Side | null>(null);
  // The newest tap of either side, for the button below both columns; each column's own undo comes
  // from pad.sides.
  const { last } = pad;
  return (
    <div className="kvt-pad">
      <NoticeLine notices={notices} />
      <div className="kvt-pad__sides">
        {SIDES.map((side) => (
          <PadSideView
            key={side}
            name={names[side]}
            opponent={names[otherSide(side)]}
            head={heads?.[side]}
            middle={side === 'a' ? middle : null}
            side={side}
            pad={pad}
            finishPoints={finishPoints}
            isFrozen={isFrozen}
            onTap={(kind) => props.onTap(side, kind)}
            onUndo={() => props.onUndo(side)}
            onPenalty={
              hasPenalties
                ? () => {
                    // Comes before the question opens, so the caller hears of it even if the judge
                    // then cancels.
                    props.onAsk?.();
                    setPenaltyFor(side);
                  }
                : null
            }
          />
        ))}
      </div>
      <div className="kvt-pad__end">
        {props.undoSlot ?? (
          <Button
            type="button"
            variant="secondary"
            block

            title="Undo the most recent tap"
            disabled={isFrozen || !last}
            onClick={() => last && props.onUndo(last.side)}
          >
            {last ? `↶ Undo ${TAP_KIND_LABELS[last.kind]} +${last.points} · ${names[last.side]}` : noUndo}
          </Button>
        )}
        {props.children}
      </div>
      {penaltyFor && (
        <PenaltyQuestion
          name={names[penaltyFor]}
          opponent={names[otherSide(penaltyFor)]}
          given={pad.sides[penaltyFor].penalties}
          onGive={() => {
            // The press that gives the penalty must also close the question, as onTap only reports
            // to the caller.
            setPenaltyFor(null);
            props.onTap(penaltyFor, 'penalty');
          }}
          onClose={() => setPenaltyFor(null)}
        />
      )}
    </div>
  );
}

type PadSideViewProps = {
  name: string;
  opponent: string;
  head: ReactNode;
  middle: ReactNode;
  side: Side;
  pad: PadState;
  finishPoints: FinishPoints;
  isFrozen: boolean;
  onTap: (kind: TapKind) => void;
  onUndo: () => void;
  /** Null where the desk knows no penalties. */
  onPenalty: (() => void) | null;
};

/**
 * Nothing here can be pressed while isFrozen. Otherwise canTap holds a side to the cap from
 * padState: with firstTo 4 that is max(6, 9) = 9, so at 8 points a finish worth 2 is disabled,
 * while one worth 1 still fits.
 */
function PadSideView(props: PadSideViewProps) {
  const { name, opponent, head, middle, side, pad, finishPoints, isFrozen, onTap, onUndo, onPenalty } = props;
  // canUndo and undo are separate: a point whose finish is unknown leaves undo null, yet its
  // button can still be enabled.
  const { points, penalties, undo, canUndo } = pad.sides[side];
  const undoName = undo ? `Undo ${name}'s ${TAP_KIND_LABELS[undo.kind]} +${undo.points}` : `Undo ${name}'s last point`;
  return (
    <fieldset aria-label={name} className={`kvt-pad__side ${pad.winner === side ? 'kvt-pad__side--ahead' : ''}`}>
      <div className="kvt-pad__who">
        <div className="kvt-pad__title">
          {head}
          <span className="kvt-pad__name">
            <span>{name}</span>
          </span>
        </div>
        <div className="kvt-pad__score">
          <Points value={points} />
          <button
            type="button"
            className="kvt-pad__minus"
            aria-label={undoName}
            title={undo ? undoName : 'Undo'}
            disabled={isFrozen || !canUndo}
            onClick={onUndo}
          >
            −{undo && <small>{TAP_KIND_LABELS[undo.kind]}</small>}
          </button>
          {middle && <span className="kvt-pad__middle">{middle}</span>}
        </div>
      </div>
      <div className="kvt-pad__finishes">
        {FINISH_TYPES.map((finish) => (
          <button
            key={finish}
            type="button"
            className="kvt-pad__finish kvt-finish"
            disabled={isFrozen || !pad.canTap(side, finish)}
            onClick={() => onTap(finish)}
          >
            {TAP_KIND_LABELS[finish]} <b>+{finishPoints[finish]}</b>
          </button>
        ))}
      </div>
      {onPenalty && (
        <button
          type="button"
          className="kvt-pad__penalty"
          title={`${opponent} has 2 warnings — +${PENALTY_POINTS} point to ${name}`}
          disabled={isFrozen || !pad.canTap(side, 'penalty')}
          onClick={onPenalty}
        >
          ⚠ Opp. penalty → +{PENALTY_POINTS}
          {penalties > 0 && ` · ${penalties} given`}
        </button>
      )}
    </fieldset>
  );
}

/** Pops when it changes, not when it first shows. */
function Points({ value }: { value: number }) {
  // Keeps the value of the first render, since useState ignores later arguments. A pad opened at 3
  // shows it without the class; a tap to 5 differs from 3 and gets it, and the key makes a new
  // span so that the animation can start again.
  const [first] = useState(value);
  return (
    <output className="kvt-pad__points">
      <span key={value} className={value !== first ? 'kvt-pop' : undefined}>
        {value}
      </span>
    </output>
  );
}

type PenaltyQuestionProps = {
  name: string;
  opponent: string;
  /**
   * Penalty points that name has already gained, not the opponent's warnings: 0 shows no warning
   * line, 1 speaks of a second one, and from 2 on the count is named.
   */
  given: number;
  onGive: () => void;
  onClose: () => void;
};

function PenaltyQuestion({ name, opponent, given, onGive, onClose }: PenaltyQuestionProps) {
  return (
    <ModalDialog title="Opponent's penalty" onClose={onClose} width={440}>
      <div className="bx-stack">
        {given > 0 && (
          <p className="kvt-tell kvt-tell--loss">
            {given === 1
              ? `⚠ ${name} ALREADY has a penalty point in this match — this adds a SECOND one.`
              : `⚠ ${name} ALREADY has ${given} penalty points in this match — this adds another.`}
          </p>
        )}
        <p>
          {opponent} has 2 warnings (penalty) — give {name} +{PENALTY_POINTS}?
        </p>
        <Button type="button" size="lg" block onClick={onGive}>
          +{PENALTY_POINTS} to {name}
        </Button>
        <Button type="button" variant="ghost" block onClick={onClose}>
          Cancel
        </Button>
      </div>
    </ModalDialog>
  );
}
