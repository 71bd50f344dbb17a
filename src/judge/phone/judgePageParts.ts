import type { ReactNode } from 'react';
import type { FinishType, Side } from '../../engine/model/event';
import type { JudgeMatch } from '../channel/judgeSnapshot';
import type { LiveBoardWrite, TapWrite, TeamNoteWrite } from './link/startJudgeLink';

/* What the judge's page hands to the screens that score a match. */

/** The desk has another score on record than the judge confirmed. */
export type ScoreIs = { matchId: string; a: number; b: number };
/** The last write that was refused and dropped; `n` rises with each, so that a repeat is noticed. */
export type DeniedTap = { cid: string; n: number };

export type BubblePress = {
  act: 'finish' | 'penalty' | 'undo' | 'confirm' | 'undoConfirm' | 'board' | 'undoBoard' | 'result';
  side?: Side;
  ft?: FinishType;
};
export type PressResult = { ok: boolean; msg: string };
/** The scorer that floats over the phone's camera, while it is on. The open screen says what it shows and takes its presses. */
export type BubbleScorer = {
  setScorer: (view: object | null, press: ((press: BubblePress) => PressResult) | null) => void;
};

/** For `team/TeamMatchScorer`, whose page gives it the match id as its key. */
export type TeamMatchScorerProps = {
  match: JudgeMatch;
  judgeId: string;
  code: string;
  scoreIs: ScoreIs | null;
  /** Every write of this page that a desk has acknowledged. */
  ackedTaps: Set<string>;
  deniedTap: DeniedTap | null;
  /** Both give the id of the write. */
  onTapV2: (tap: TapWrite) => string;
  onUndoTapV2: (undo: { matchId: string; undoOf: string }) => string;
  onFinal2: (final: { matchId: string; expectA: number; expectB: number }) => void;
  onClaim: (matchId: string) => void;
  onTeamNote: (note: TeamNoteWrite) => string;
  onLive: (board: LiveBoardWrite) => void;
  onRelease: (matchId: string) => void;
  /** This match's confirmation waits for its answer. */
  finalPending: () => boolean;
  onBack: () => void;
  bubble: BubbleScorer | null;
  /** What the page has to say: a line of a fixed height, to be shown above the buttons. */
  notice: ReactNode;
};
