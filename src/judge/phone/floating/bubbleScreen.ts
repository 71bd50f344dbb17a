import { useLayoutEffect } from 'react';
import type { FinishType, Side } from '../../../engine/model/event';
import type { TapKind } from '../../../engine/ops/liveTaps';
import type { FinishPoints } from '../pad/padState';

/*
 * What the open match tells the scorer that floats over the phone's camera, and what that may do with it. The rest of
 * the floating scorer is loaded only in the app.
 */

type Score = { a: number; b: number };
type LastTap = { side: Side; ft: TapKind };

export type SoloBubbleInput = {
  matchId: string;
  aName: string;
  bName: string;
  a: number;
  b: number;
  firstTo: number;
  /** No side gets further. */
  max: number;
  pts: FinishPoints;
  win: Side | null;
  /** Points that no finish explains. */
  unattr: number;
  last: LastTap | null;
  penA: number;
  penB: number;
  pending: number;
  /** Who else holds the match. */
  lock: string | null;
  /** A deck check waits. */
  deck: boolean;
  scoreIs: Score | null;
  v2: boolean;
};

export type TeamBubbleInput = {
  matchId: string;
  aTeam: string;
  bTeam: string;
  aNo?: number;
  bNo?: number;
  /** Boards won. */
  tA: number;
  tB: number;
  boardNo: number;
  boards: number;
  firstTo: number;
  decided: boolean;
  clinched: Side | null;
  started: boolean;
  /** The captains have to pick who plays this board. */
  pick: boolean;
  lock: string | null;
  aPlayer: string;
  bPlayer: string;
  pa: number;
  pb: number;
  battleMax: number;
  pts: FinishPoints;
  boardWin: Side | null;
  last: LastTap | null;
  undoBoard: { n: number; side: Side } | null;
  confirmed: boolean;
  pending: number;
  scoreIs: Score | null;
  aLogo?: string;
  bLogo?: string;
  aIni: string;
  bIni: string;
};

/** Each action tells whether something came of it. */
export type BubbleScreen =
  | {
      kind: 'solo';
      input: SoloBubbleInput;
      tap: (side: Side, kind: TapKind) => boolean;
      undo: () => boolean;
    }
  | {
      kind: 'team';
      input: TeamBubbleInput;
      tap: (side: Side, kind: TapKind) => boolean;
      undo: () => boolean;
      confirmBoard: (side: Side) => boolean;
      undoBoard: (n: number) => boolean;
    };

export type BubblePress = {
  act: 'finish' | 'penalty' | 'undo' | 'confirm' | 'undoConfirm' | 'board' | 'undoBoard' | 'result';
  side?: Side;
  ft?: FinishType;
};

let open: BubbleScreen | null = null;
let told: (() => void) | null = null;

export const openBubbleScreen = () => open;

export function onBubbleScreen(listener: () => void): () => void {
  told = listener;
  return () => {
    if (told === listener) told = null;
  };
}

function setBubbleScreen(screen: BubbleScreen | null) {
  open = screen;
  told?.();
}

/** For as long as the match is open, with every change of it. */
export function useBubbleScreen(screen: BubbleScreen): void {
  useLayoutEffect(() => setBubbleScreen(screen));
  useLayoutEffect(() => () => setBubbleScreen(null), []);
}
