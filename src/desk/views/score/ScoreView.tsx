/*
 * Lays out a whole score panel from props: notices, both sides, the shared controls and finally
 * the caller's children. Calls travel down and up through `ScoreControls`, which is keyed by side;
 * for each `ScoreSide` it is narrowed to callbacks that already know their side. The view holds no
 * score of its own, so a press shows only once the caller passes new props. Null `controls`
 * removes every button that the view itself would draw.
 */
import type { ReactNode } from 'react';
import type { FinishCounts, Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import { unattributedPointsNote } from '../../../engine/ops/matchPoints';
import { Button } from '../../../kit/controls/Button';
import { hintTextStyle } from '../../../kit/style/styleTokens';
import { ScoreSide, UndoButton, type Undo } from './ScoreSide';
import type { ScoredMatch } from './useScoredMatch';

/**
 * Limits the plus button only. A higher value from the caller is still shown and can be lowered
 * step by step.
 */
const RACE_TO_MAX = 15;

/**
 * Undefined stands for finishes that aren't known. The side then counts as having 0 penalties and
 * shows no penalty badge, whatever its score.
 */
export type SideFinishes = { a: FinishCounts | undefined; b: FinishCounts | undefined };

export type ScoreControls = {
  canTap: (side: Side, kind: TapKind) => boolean;
  onTap: (side: Side, kind: TapKind) => void;
  undoOf: (side: Side) => Undo;
  /** Of both sides. */
  newestUndo: Undo;
  /** Leads from live scoring to correcting. */
  onCorrect?: () => void;
  /** Points that will reach no statistics. */
  withoutFinish: number;
};

type ScoreViewProps = {
  scored: ScoredMatch;
  /**
   * Handed over apart from `scored`, which carries no points, so the caller decides which numbers
   * are on show.
   */
  score: { a: number; b: number };
  finishes: SideFinishes;
  /**
   * Null while nobody has won: neither side is then highlighted or gets the badge.
   */
  winner: Side | null;
  /** Null where the score can only be read. */
  controls: ScoreControls | null;
  /**
   * Stands above the score, whereas `children` come below the controls.
   */
  notices?: ReactNode;
  /** What saves the score, or why it can't be changed. */
  children: ReactNode;
};

/** Both sides of a match with their points and buttons, whether it is scored live, corrected or only read. */
export function ScoreView({ scored, score, finishes, winner, controls, notices, children }: ScoreViewProps) {
  // `setFirstTo` is null when the race can't be adjusted, and the row for it is then left out even
  // though `controls` exist.
  const { names, scoring, firstTo, setFirstTo } = scored;
  // The `output` element is a live region, so assistive technology can announce a changed score
  // with both names. The key of each `ScoreSide` is its side, and each gets the other's name as
  // `opponent`.
  return (
    <div className="bx-score">
      {notices}
      <output className="bx-score__spoken">
        {names.a} {score.a}, {names.b} {score.b}
      </output>
      <div className="bx-score__sides">
        {(['a', 'b'] as const).map((side) => (
          <ScoreSide
            key={side}
            name={names[side]}
            opponent={names[side === 'a' ? 'b' : 'a']}
            score={score[side]}
            isWinner={winner === side}
            penalties={finishes[side]?.penalty ?? 0}
            finishPoints={scoring.finishPoints}
            controls={
              controls && {
                undo: controls.undoOf(side),
                canTap: (kind) => controls.canTap(side, kind),
                // Asks `canTap` again at the moment of the press, because the button's disabled
                // state comes from the last render. A tap that isn't allowed is dropped without a
                // message.
                onTap: (kind) => controls.canTap(side, kind) && controls.onTap(side, kind),
              }
            }
          />
        ))}
      </div>
      {controls && (
        <>
          <div className="bx-score__line">
            <UndoButton {...controls.newestUndo} />
            {controls.onCorrect && (
              <Button
                type="button"
                variant="ghost"
                size="sm"
                title="Type over the score — Save REPLACES it (removes a phone's point, fixes a wrong total)"
                onClick={controls.onCorrect}
              >
                ✎ Correct score
              </Button>
            )}
          </div>
          {setFirstTo && <RaceTo value={firstTo} onChange={setFirstTo} />}
          {controls.withoutFinish > 0 && <p style={hintTextStyle}>{unattributedPointsNote(controls.withoutFinish)}</p>}
        </>
      )}
      {children}
    </div>
  );
}

/**
 * Keeps no value itself: each press reports the shown value plus or minus one, and the row changes
 * when the caller passes the new one. From 7, plus reports 8. The buttons stop at 1 and at
 * `RACE_TO_MAX`, so neither steps outside that range.
 */
function RaceTo({ value, onChange }: { value: number; onChange: (value: number) => void }) {
  return (
    <div className="bx-score__line">
      <span style={{ flex: 1, minWidth: 160, fontSize: 'var(--text-sm)' }}>
        Race to <b>{value}</b> · judge&apos;s call — the match only ends when you confirm
      </span>
      <Button
        type="button"
        variant="secondary"
        size="sm"
        aria-label="Race to fewer points"
        disabled={value <= 1}
        onClick={() => onChange(value - 1)}
      >
        −
      </Button>
      <Button
        type="button"
        variant="secondary"
        size="sm"
        aria-label="Race to more points"
        disabled={value >= RACE_TO_MAX}
        onClick={() => onChange(value + 1)}
      >
        +
      </Button>
    </div>
  );
}
