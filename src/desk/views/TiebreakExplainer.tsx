import type { ReactNode } from 'react';
import type { EventState } from '../../engine/model/event';

export function TiebreakExplainer(_props: { tournament: EventState }): ReactNode {
  return null;
}
