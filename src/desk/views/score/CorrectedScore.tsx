/*
 * Lets the organizer edit a copy of a match's score and then save it in place of the board's. The
 * correction is owned by the parent: each tap or undo builds a new one and passes it to `onEdit`,
 * and score, finishes and winner are derived from it again on the next render. A live match can be
 * saved as still live or confirmed as a result, while a final one can only be confirmed again. If
 * the board changes meanwhile, a warning offers to restart from its present score.
 */
import type { Side } from '../../../engine/model/event';
import { TAP_KIND_LABELS } from '../../../engine/ops/liveTaps';
import { firstToWinner } from '../../../engine/ops/matchPoints';
import { Button } from '../../../kit/controls/Button';
import { warningTextStyle } from '../../../kit/style/styleTokens';
import { Refusal } from '../Refusal';
import { ConfirmButton } from './ConfirmButton';
import { confirmOverWarning, otherScorerNotice, replaceLiveWarning } from './DeskScorePanel.texts';
import {
  addTap,
  boardKey,
  finishesOfSide,
  pointsOfTap,
  pointsWithoutFinish,
  scoreOfSide,
  startCorrection,
  takeBack,
  tapsOfSide,
  type Board,
  type Correction,
} from './scoreCorrection';
import type { Undo } from './ScoreSide';
import { ScoreView, type SideFinishes } from './ScoreView';
import type { ScoredMatch } from './useScoredMatch';

/**
 * Carries whole totals, not differences, because a save replaces what is on the board.
 */
export type Save = (a: number, b: number, finishes: SideFinishes) => void;

type CorrectedScoreProps = {
  scored: ScoredMatch;
  board: Board;
  correction: Correction;
  onEdit: (correction: Correction) => void;
  /** Saves the score as the live one. */
  onSaveLive: Save;
  onConfirm: Save;
  /** The other desks are asked whether they went on from the result. */
  isSaving: boolean;
  refusal: string | null;
  onCancel: () => void;
};

/** The score is typed over here and replaces the board's when it is saved. */
export function CorrectedScore(props: CorrectedScoreProps) {
  const { scored, board, correction, onEdit, onSaveLive, onConfirm, isSaving, refusal, onCancel } = props;
  const { match, names, scoring, firstTo, cap, other } = scored;
  const isFinal = match.status === 'final';
  const score = { a: correction.aScore, b: correction.bScore };
  const scoreText = `${score.a}–${score.b}`;
  // Taken from the correction, not from the board, so that finishes and totals saved together
  // belong to the same edit.
  const finishes: SideFinishes = {
    a: finishesOfSide(correction, 'a', scoring),
    b: finishesOfSide(correction, 'b', scoring),
  };
  // Above 0, the confirm button asks for a second press. That warning is tied to the board, the
  // score text and the number of taps, so a change in one of them asks again.
  const withoutFinish = pointsWithoutFinish(correction, scoring);
  const winner = firstToWinner(score.a, score.b, firstTo);

  // Describes one side's undo button. A side without a tap in the correction can still have
  // points, and its label then speaks of a single point.
  function undoOf(side: Side): Undo {
    const newest = tapsOfSide(correction, side).at(-1);
    const what = newest ? `${TAP_KIND_LABELS[newest]} +${pointsOfTap(newest, scoring)}` : '1 point';
    const label = `Take back ${names[side]}'s ${what} (correction)`;
    // At 0 there is nothing to take back, and a null `onPress` says so.
    const isPossible = scoreOfSide(correction, side) > 0;
    return {
      text: isPossible ? `↶ ${newest ? TAP_KIND_LABELS[newest] : '1 pt'}` : '↶',
      label,
      hover: label,
      onPress: isPossible ? () => onEdit(takeBack(correction, side, scoring)) : null,
    };
  }

  // Looks at the history of both sides together, whereas `undoOf` looks at one side's taps. An
  // empty history gives a text without an action.
  function newestUndo(): Undo {
    const newest = correction.history.at(-1);
    if (!newest) {
      return { text: '↶ Undo last tap', hover: 'Take back the most recent tap of this correction', onPress: null };
    }
    const { side, ft } = newest;
    const text = `↶ Undo ${TAP_KIND_LABELS[ft]} +${pointsOfTap(ft, scoring)} · ${names[side]}`;
    const hover = `${text} — the most recent tap of this correction`;
    // The newest tap overall is also the newest of its own side, so taking back by side removes
    // the right one.
    return { text, hover, onPress: () => onEdit(takeBack(correction, side, scoring)) };
  }

  // The order matters: a running save hides every other label, and a final match is dealt with
  // before the winner is looked at. An unchanged final result can be confirmed as it stands only
  // when it is in conflict; otherwise the label just invites a tap.
  function confirmLabel(): string {
    if (isSaving) return 'Syncing every desk…';
    if (isFinal && correction.dirty) return `Save correction · ${scoreText}`;
    if (isFinal) return scored.isInConflict ? `Confirm as it stands · ${scoreText}` : 'Tap to correct';
    return winner ? `Save & confirm winner · ${names[winner]}` : `Save & confirm · first to ${firstTo}`;
  }

  // A confirmed result shows no notice about another scorer.
  const notice = other && !isFinal && otherScorerNotice(other);
  // An edit begun at 3–2 is outdated once the board shows 4–2. An untouched correction raises no
  // alert, as it holds no work that could be lost.
  const hasMoved = correction.dirty && (correction.baseline.a !== board.a || correction.baseline.b !== board.b);
  return (
    <ScoreView
      scored={scored}
      score={score}
      finishes={finishes}
      winner={winner}
      notices={
        <>
          {notice && (
            <p className="bx-score__notice">
              {notice.icon} <b>{notice.name}</b>
              {notice.rest}
            </p>
          )}
          <p className="bx-score__notice bx-score__notice--correct">
            {isFinal ? (
              <>
                ✎ <b>Correcting a confirmed result</b> — nothing changes until you Save. Save REPLACES the score.
                {scored.isBehindKnockout && ' The knockout is drawn: this changes the standings, not who plays.'}
              </>
            ) : (
              <>
                ✎ <b>Correcting</b> — Save REPLACES the score. Phone taps still on their way add on top.
              </>
            )}
          </p>
          {hasMoved && (
            <div className="bx-score__line" role="alert">
              <span style={warningTextStyle}>
                ⚠ The board moved to {board.a}–{board.b} while you were correcting — Save still replaces it.
              </span>
              <Button
                type="button"
                variant="secondary"
                size="sm"
                onClick={() => onEdit(startCorrection(match.id, board, correction.correcting))}
              >
                Start over from {board.a}–{board.b}
              </Button>
            </div>
          )}
        </>
      }
      controls={{
        // A tap must fit under the cap with all its points: at 6 with a cap of 7, a 1-point tap
        // passes and a 2-point tap does not.
        canTap: (side, kind) => score[side] + pointsOfTap(kind, scoring) <= cap,
        onTap: (side, kind) => onEdit(addTap(correction, side, kind, scoring)),
        undoOf,
        newestUndo: newestUndo(),
        withoutFinish,
      }}
    >
      {!isFinal && (
        <Button
          type="button"
          variant="secondary"
          block
          disabled={!correction.dirty}
          onClick={() => {
            // The question is put only if somebody else scores the match; declining it leaves the
            // correction untouched.
            if (!other || window.confirm(replaceLiveWarning(other, scoreText))) onSaveLive(score.a, score.b, finishes);
          }}
        >
          Save live score · {scoreText}
        </Button>
      )}
      <ConfirmButton
        label={confirmLabel()}
        // Whoever has confirmed it has read the warning.
        withoutFinish={isSaving ? 0 : withoutFinish}
        scoreKey={[boardKey(board), scoreText, correction.history.length].join('|')}
        disabled={isSaving || !winner || (isFinal && !correction.dirty && !scored.isInConflict)}
        onConfirm={() => {
          // Changing a final result skips the question about unconfirmed taps, since the match has
          // been confirmed already.
          if (isFinal || !other || window.confirm(confirmOverWarning(other))) onConfirm(score.a, score.b, finishes);
        }}
      />
      <Refusal text={refusal} />
      {!isFinal && (
        <Button type="button" variant="ghost" block onClick={onCancel}>
          Cancel — keep the live score
        </Button>
      )}
    </ScoreView>
  );
}
