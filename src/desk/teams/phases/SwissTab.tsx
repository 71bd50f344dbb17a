import type { EventState } from '../../../engine/model/event';
import type { TournamentSession } from '../../store/deskStore';
import { PairedRounds } from './PairedRounds';

type SwissTabProps = { t: EventState; store: TournamentSession; onGoKnockout: () => void };

export function SwissTab({ t }: SwissTabProps) {
  return <PairedRounds t={t} stage="swiss" />;
}
