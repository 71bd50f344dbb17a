/*
 * Draws one side of a match's score, plus an undo button that is also usable outside a side.
 * Nothing here keeps state: points, penalty count and winner come in as props, and every press
 * goes out through a callback. `controls` decides between two forms. With null, only the name,
 * badges and points remain; otherwise the side also gets its undo, a button for each entry of
 * `FINISH_TYPES` and the penalty button.
 */
import { FINISH_TYPES, PENALTY_POINTS, type FinishType } from '../../../engine/model/event';
import { TAP_KIND_LABELS, type TapKind } from '../../../engine/ops/liveTaps';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { OPP_PENALTY_LABEL } from './DeskScorePanel.texts';

/** `onPress` is null where there is nothing to take back. */
export type Undo = { text: string; label?: string; hover: string; onPress: (() => void) | null };

/**
 * A null `onPress` does two things: it disables the button and becomes undefined, because
 * `onClick` accepts no null. Without `label` there is no `aria-label`, so the visible text stays
 * the button's accessible name.
 */
export function UndoButton({ text, label, hover, onPress }: Undo) {
  return (
    <Button
      type="button"
      variant="ghost"
      size="sm"
      aria-label={label}
      title={hover}
      disabled={!onPress}
      onClick={onPress ?? undefined}
    >
      {text}
    </Button>
  );
}

type ScoreSideProps = {
  name: string;
  opponent: string;
  score: number;
  isWinner: boolean;
  /**
   * A count, not points: the badge multiplies it by `PENALTY_POINTS`, and 0 shows no badge.
   * Nothing here adds it to `score`, which must arrive with the penalties already in it.
   */
  penalties: number;
  /**
   * Used for the button labels only. What a tap adds to the score is settled behind `onTap`.
   */
  finishPoints: Record<FinishType, number>;
  /**
   * `canTap` is asked for each kind during render, so a button's disabled state is as old as the
   * last render.
   */
  controls: { undo: Undo; canTap: (kind: TapKind) => boolean; onTap: (kind: TapKind) => void } | null;
};

/** One side of the score panel: its points and, where it may be scored, its buttons. */
export function ScoreSide({ name, opponent, score, isWinner, penalties, finishPoints, controls }: ScoreSideProps) {
  const penaltyCount = `${penalties} penalty point${penalties === 1 ? '' : 's'}`;
  return (
    <fieldset aria-label={name} className={isWinner ? 'bx-score__side bx-score__side--ahead' : 'bx-score__side'}>
      <div className="bx-score__head">
        <div className="bx-score__who">
          <span className="bx-score__name">{name}</span>
          {isWinner && <Badge tone="win">Win</Badge>}
          {penalties > 0 && (
            <Badge
              tone="draw"
              title={`${penaltyCount} awarded to ${name} (their opponent's warnings) — in the score, never a finish`}
            >
              ⚠ +{penalties * PENALTY_POINTS} penalty
            </Badge>
          )}
        </div>
        {controls && <UndoButton {...controls.undo} />}
        <span className="bx-score__points">{score}</span>
      </div>
      {controls && (
        <div className="bx-score__taps">
          {FINISH_TYPES.map((finish) => (
            <Button
              key={finish}
              type="button"
              variant="secondary"
              size="sm"
              className="bx-score__tap"
              disabled={!controls.canTap(finish)}
              onClick={() => controls.onTap(finish)}
            >
              {TAP_KIND_LABELS[finish]} <span>+{finishPoints[finish]}</span>
            </Button>
          ))}
          <Button
            type="button"
            variant="ghost"
            size="sm"
            className="bx-score__tap bx-score__penalty"
            title={`${opponent} has 2 warnings (penalty) — +${PENALTY_POINTS} point to ${name}`}
            disabled={!controls.canTap('penalty')}
            onClick={() => controls.onTap('penalty')}
          >
            {OPP_PENALTY_LABEL}
          </Button>
        </div>
      )}
    </fieldset>
  );
}
