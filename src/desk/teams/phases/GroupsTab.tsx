import type { EventState } from '../../../engine/model/event';
import type { TournamentSession } from '../../store/deskStore';
import { PairedRounds } from './PairedRounds';

type GroupsTabProps = { t: EventState; store: TournamentSession; onGoKnockout: () => void };

export function GroupsTab({ t }: GroupsTabProps) {
  return <PairedRounds t={t} stage="swiss" />;
}
