import type { ReactNode } from 'react';
import type { EventState } from '../../engine/model/event';
import type { StandingsEntry } from '../../engine/standings/rankStandings';

export type StandingsTableProps = {
  tournament: EventState;
  ranked: readonly StandingsEntry[];
  variant?: 'full' | 'compact';
  historyEnabled?: boolean;
};

export function StandingsTable(_props: StandingsTableProps): ReactNode {
  return null;
}
