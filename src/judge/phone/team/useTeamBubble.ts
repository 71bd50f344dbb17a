/*
 * Turns one team match into the flat input of the floating scorer and ties that scorer's buttons
 * to the actions the caller passed in. Tally, boards, players and points are read from the play,
 * names and logos from the match, and the pending count and the score on record from the judging
 * state. The hook keeps no state of its own, so what the bubble shows is as fresh as the last
 * render of its caller.
 */
import { IMAGE_BASE_URL } from '../../../config';
import type { Side } from '../../../engine/model/event';
import { BOARD_FINISH_POINTS, BOARD_FIRST_TO } from '../../../engine/team/boardRules';
import { imageUrl } from '../../../shared/imageRef';
import { initialsOf } from '../../../shared/initialsOf';
import type { JudgeMatch } from '../../channel/judgeSnapshot';
import { useBubbleScreen } from '../floating/bubbleScreen';
import { scoreOnRecord, type JudgingState } from '../judging';
import { boardsOf, pendingCount } from '../pad/madeTaps';
import { sideCap } from '../pad/padState';
import type { TeamActions } from './teamActions';
import type { TeamPlay } from './teamPlay';

type Shown = {
  match: JudgeMatch;
  play: TeamPlay;
  state: JudgingState;
  actions: TeamActions;
  lock: string | null;
  /** Who won the last board, while it can be taken back. */
  undoable: Side | null;
  isConfirmed: boolean;
};

/** The same match for the scorer that floats over the camera. */
export function useTeamBubble({ match, play, state, actions, lock, undoable, isConfirmed }: Shown): void {
  const { boardNo, pad, played } = play;
  // Once the match is decided, `clinched` goes out as null, so the two are not reported together.
  // `undoBoard` is null while no side is undoable; with `played` 3 and `undoable` 'a' it is { n:
  // 3, side: 'a' }.
  useBubbleScreen({
    kind: 'team',
    input: {
      matchId: match.id,
      aTeam: match.aName,
      bTeam: match.bName,
      aNo: match.aNo,
      bNo: match.bNo,
      tA: play.tally.a,
      tB: play.tally.b,
      boardNo,
      boards: play.boards,
      firstTo: BOARD_FIRST_TO,
      decided: play.isDecided,
      clinched: play.isDecided ? null : play.clinched,
      started: play.isStarted,
      pick: play.needsPick,
      lock,
      aPlayer: play.playerOn('a', boardNo).name,
      bPlayer: play.playerOn('b', boardNo).name,
      pa: pad.sides.a.points,
      pb: pad.sides.b.points,
      battleMax: sideCap(BOARD_FIRST_TO),
      pts: BOARD_FINISH_POINTS,
      boardWin: pad.winner,
      last: play.taps.at(-1) ?? null,
      undoBoard: undoable && { n: played, side: undoable },
      confirmed: isConfirmed,
      pending: pendingCount(boardsOf(state.taps, match.id)),
      scoreIs: scoreOnRecord(state, match.id),
      aLogo: imageUrl(match.aLogo, IMAGE_BASE_URL),
      bLogo: imageUrl(match.bLogo, IMAGE_BASE_URL),
      aIni: initialsOf(match.aName).toUpperCase(),
      bIni: initialsOf(match.bName).toUpperCase(),
    },
    tap: actions.tap,
    undo: actions.undoBattle,
    // The bubble names only the side. The board number is the one of this render, the same that
    // went out as `boardNo` above.
    confirmBoard: (side) => actions.confirmBoard(boardNo, side),
    undoBoard: actions.undoBoard,
  });
}
