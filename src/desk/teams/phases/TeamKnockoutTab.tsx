import type { EventState } from '../../../engine/model/event';
import type { TournamentSession } from '../../store/deskStore';
import { PairedRounds } from './PairedRounds';

export function TeamKnockoutTab({ t }: { t: EventState; store: TournamentSession }) {
  return <PairedRounds t={t} stage="knockout" />;
}
