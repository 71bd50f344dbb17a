import type { ReactNode } from 'react';
import type { EventState, Round } from '../../engine/model/event';

export type BracketViewProps = {
  tournament: EventState;
  rounds: readonly Round[];
  onSelect: (matchId: string) => void;
  query?: string;
};

export function BracketView(_props: BracketViewProps): ReactNode {
  return null;
}
