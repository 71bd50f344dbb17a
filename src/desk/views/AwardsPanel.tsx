import type { ReactNode } from 'react';
import type { EventState } from '../../engine/model/event';

export type AwardsPanelProps = {
  t: EventState;
  championId: string | null;
  mode: 'race' | 'preview' | 'final';
};

export function AwardsPanel(_props: AwardsPanelProps): ReactNode {
  return null;
}
