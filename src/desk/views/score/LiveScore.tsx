/*
 * Scores a running match by sending single taps, with no score of its own: what it shows is
 * derived from the board and match it is given. A tap or undo goes out through `onDelta`, and
 * confirming sends the board's totals with their finishes. When somebody else scores the same
 * match, questions come before taps and before the confirmation, as taps from both places add up.
 */
import { useRef } from 'react';
import type { Side } from '../../../engine/model/event';
import { lastTapOf, tapKind, tapKindLabel, tapText, type TapKind } from '../../../engine/ops/liveTaps';
import { firstToWinner, isValidFinishPoints, untypedPoints } from '../../../engine/ops/matchPoints';
import { penaltySourceText } from '../../../engine/ops/penaltySourceText';
import type { DeskTap } from '../../store/actions/eventOperations';
import { ConfirmButton } from './ConfirmButton';
import {
  confirmOverWarning,
  doubleCountWarning,
  FOREIGN_TAP_UNDO_NOTE,
  otherScorerNotice,
  penaltyWarning,
} from './DeskScorePanel.texts';
import { boardKey, pointsOfTap, type Board } from './scoreCorrection';
import type { Undo } from './ScoreSide';
import { ScoreView, type SideFinishes } from './ScoreView';
import type { ScoredMatch } from './useScoredMatch';

type LiveScoreProps = {
  scored: ScoredMatch;
  board: Board;
  onDelta: (tap: DeskTap) => void;
  onConfirm: (a: number, b: number, finishes: SideFinishes) => void;
  onCorrect: () => void;
};

/** Each press is a tap that adds to those of phones and other laptops. */
export function LiveScore({ scored, board, onDelta, onConfirm, onCorrect }: LiveScoreProps) {
  const { match, names, scoring, firstTo, cap, myJudgeId, other } = scored;
  // Being a ref, the answer causes no render and lasts until the component is unmounted.
  const acceptedDoubleCount = useRef(false);
  const finishes: SideFinishes = { a: board.finA ?? undefined, b: board.finB ?? undefined };
  const winner = firstToWinner(board.a, board.b, firstTo);
  const withoutFinish = untypedPoints(match, board.a, board.b, scoring.finishPoints);

  // Penalties have their own question each time, while other taps share one consent.
  function tap(side: Side, kind: TapKind) {
    if (kind === 'penalty' ? mayGivePenalty(side) : mayAddTap()) onDelta({ side, finish: kind });
  }

  // Declining stores false, so the next tap asks again; accepting silences the question for
  // further taps.
  function mayAddTap(): boolean {
    if (!other || acceptedDoubleCount.current) return true;
    acceptedDoubleCount.current = window.confirm(doubleCountWarning(other));
    return acceptedDoubleCount.current;
  }

  // Asks even when nobody else is scoring, and tells how many penalty points the side has on the
  // board.
  function mayGivePenalty(side: Side): boolean {
    const { where, fromPhone, fromOtherLaptop } = penaltySourceText(match, side, myJudgeId, scored.nameOfJudge);
    // If a penalty from this kind of scorer is already on record, the sentence about a possible
    // double count is left out.
    const isKnown = other === 'laptop' ? fromOtherLaptop : fromPhone;
    return window.confirm(
      penaltyWarning({
        name: names[side],
        opponent: names[side === 'a' ? 'b' : 'a'],
        count: finishes[side]?.penalty ?? 0,
        where,
        other: isKnown ? null : other,
      }),
    );
  }

  function undoOf(side: Side): Undo {
    // The search is limited to this laptop's id, so taps from phones or other laptops are not
    // offered for undo.
    const newest = lastTapOf(match, myJudgeId, side);
    if (!newest) {
      const label = `Undo ${names[side]}'s last tap (none from this laptop)`;
      return { text: '↶', label, hover: FOREIGN_TAP_UNDO_NOTE, onPress: null };
    }
    return {
      text: `↶ ${tapKindLabel(tapKind(newest))}`,
      label: `Undo ${names[side]}'s ${tapText(newest)} (this laptop)`,
      hover: `Undo this laptop's ${tapText(newest)} for ${names[side]}`,
      // An undo is sent as a tap of its own that names the id of the one it takes back.
      onPress: () => onDelta({ undoOf: newest.id }),
    };
  }

  function newestUndo(): Undo {
    // Without a side, the search covers both.
    const newest = lastTapOf(match, myJudgeId);
    if (!newest) return { text: '↶ Undo last tap (this laptop)', hover: FOREIGN_TAP_UNDO_NOTE, onPress: null };
    const text = `↶ Undo ${tapText(newest)} · ${names[newest.side ?? 'a']} (this laptop)`;
    const hover = `${text} — this laptop's most recent tap`;
    return { text, hover, onPress: () => onDelta({ undoOf: newest.id }) };
  }

  const notice = other && otherScorerNotice(other);
  return (
    <ScoreView
      scored={scored}
      score={board}
      finishes={finishes}
      winner={winner}
      controls={{
        // At 6 with a cap of 7, a 2-point finish is refused. Finishes also need a valid point
        // value in the scoring, which penalties do not.
        canTap: (side, kind) =>
          board[side] + pointsOfTap(kind, scoring) <= cap &&
          (kind === 'penalty' || isValidFinishPoints(scoring.finishPoints[kind])),
        onTap: tap,
        undoOf,
        newestUndo: newestUndo(),
        onCorrect,
        withoutFinish,
      }}
    >
      <ConfirmButton
        label={winner ? `Confirm winner · ${names[winner]}` : `Tap finishes live · first to ${firstTo}`}
        withoutFinish={withoutFinish}
        scoreKey={boardKey(board)}
        disabled={!winner}
        onConfirm={() => {
          // With another scorer, confirming needs a yes, because their late taps would be
          // discarded.
          if (!other || window.confirm(confirmOverWarning(other))) onConfirm(board.a, board.b, finishes);
        }}
      />
      {/* Below all buttons: it comes and grows while somebody presses them. */}
      {notice && (
        <p className="bx-score__notice">
          {notice.icon} <b>{notice.name}</b>
          {notice.rest}
        </p>
      )}
    </ScoreView>
  );
}
