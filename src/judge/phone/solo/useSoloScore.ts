/*
 * Gives the open match its pad and the actions behind it, in one of two ways. Where the desk
 * speaks taps, the pad is the desk's score plus the taps under way, and each press is sent singly.
 * Otherwise the phone keeps the whole score in its own state and sends all of it after each
 * change. Both return the same shape, so callers needn't know which applies.
 */
import { useState } from 'react';
import type { FinishType, Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import type { Judging, JudgingState } from '../judging';
import { standingTaps, tapsOf } from '../pad/madeTaps';
import { pointsOf, type FinishPoints } from '../pad/padState';
import { padOfTaps, type SoloPad } from './soloPad';
import {
  afterList,
  finishesOf,
  padOfWholeScore,
  startWholeScore,
  withFinish,
  withoutLast,
  type WholeScoreState,
} from './wholeScore';

export type SoloScore = {
  pad: SoloPad;
  isRecorded: boolean;
  hasPenalties: boolean;
  /** Both tell whether it counts. */
  tap: (side: Side, kind: TapKind) => boolean;
  undo: (side: Side) => boolean;
  confirm: () => void;
  /** Takes the confirmed result back; null where the desk has to do it. */
  undoResult: (() => void) | null;
};

/** The score of the open match, and what each press tells the desk: single taps, or the whole score where it is older. */
export function useSoloScore(
  judging: Judging,
  state: JudgingState,
  match: JudgeMatch,
  finishPoints: FinishPoints,
): SoloScore {
  const [own, setOwn] = useState(() => startWholeScore(match));
  const followed = afterList(own, match);
  // Setting state while rendering makes React render again at once. It settles because afterList
  // returns the same object when nothing changes.
  if (followed !== own) setOwn(followed);

  const { id: matchId } = match;
  const { confirmed } = state;
  // A result being reopened no longer counts as recorded, so the pad is free again.
  const result = confirmed && confirmed !== 'reopening' ? confirmed : null;

  if (state.speaksTaps) {
    const pad = padOfTaps(match, finishPoints, state.taps);
    return {
      pad,
      isRecorded: result !== null,
      hasPenalties: true,
      tap(side, kind) {
        // The newest score, not the drawn one: two thumbs are faster than a frame.
        const now = padOfTaps(match, finishPoints, judging.getState().taps);
        if (result || !now.canTap(side, kind)) return false;
        judging.tap(matchId, side, kind, pointsOf(kind, finishPoints));
        return true;
      },
      undo(side) {
        // Looks up the newest standing tap of this side from the live state, so a quick second
        // undo doesn't pick a tap that is already undone.
        const last = standingTaps(tapsOf(judging.getState().taps, matchId)).findLast((tap) => tap.side === side);
        if (result || !last) return false;
        judging.undoTap(last);
        return true;
      },
      // Sends the points of the drawn pad, the ones the judge saw when confirming.
      confirm: () => judging.sendFinal({ matchId, expectA: pad.sides.a.points, expectB: pad.sides.b.points }),
      undoResult: result && (() => judging.undoResult({ matchId, ...result })),
    };
  }

  const send = (next: WholeScoreState, final: boolean) => {
    setOwn(next);
    judging.sendScore({ matchId, a: next.a, b: next.b, final, ...finishesOf(next) });
  };
  const pad = padOfWholeScore(match, finishPoints, followed);
  return {
    pad,
    isRecorded: false,
    hasPenalties: false,
    tap(side, kind) {
      // A whole score has no place for penalties, so they are refused here.
      if (kind === 'penalty' || !pad.canTap(side, kind)) return false;
      send(withFinish(followed, side, kind as FinishType, finishPoints[kind]), false);
      return true;
    },
    undo(side) {
      send(withoutLast(followed, side, finishPoints), false);
      return true;
    },
    // Waiting for the echo keeps an older list from replacing the score just confirmed.
    confirm: () => send({ ...followed, awaitsEcho: true }, true),
    undoResult: null,
  };
}
