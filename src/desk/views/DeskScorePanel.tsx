import type { ReactNode } from 'react';
import type { EventState, FinishCounts, Match } from '../../engine/model/event';
import type { DeskTap } from '../store/eventOperations';

export type SideFinishes = { a?: FinishCounts; b?: FinishCounts };

export type DeskScorePanelProps = {
  match: Match;
  tournament: EventState;
  editable: boolean;
  /** Stands in place of the controls while the match is read-only. */
  lockedHint?: string;
  /** Lets the desk change how many points win this match. */
  raceAdjustable?: boolean;
  /** Saves the score as the live one. */
  onChange?: (a: number, b: number, finishes: SideFinishes) => void;
  /** Saves the score as the result. */
  onSave: (a: number, b: number, finishes: SideFinishes) => void;
  onDelta: (tap: DeskTap) => void;
  onClose: () => void;
};

export function DeskScorePanel(_props: DeskScorePanelProps): ReactNode {
  return null;
}
