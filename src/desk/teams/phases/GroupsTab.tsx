/*
 * Chooses what the bracket phase shows: the set-up while the stage has no rounds, the board from
 * the first one on. The choice is derived from the event on each render, so taking the only round
 * back returns to the set-up.
 */
import type { TeamEvent } from '../../../engine/model/event';
import { swissStageRounds } from '../../../engine/pairing/eventShape';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import type { TournamentSession } from '../../store/deskStore';
import { GroupStageBoard } from './groups/GroupStageBoard';
import { GroupStageSetup } from './groups/GroupStageSetup';
import { PHASES_SHEET } from './phasesSheet';

type GroupsTabProps = { t: TeamEvent; store: TournamentSession; onGoKnockout: () => void };

export function GroupsTab({ t, store, onGoKnockout }: GroupsTabProps) {
  injectStyleOnce('bx-phases-style', PHASES_SHEET);
  if (swissStageRounds(t).length === 0) return <GroupStageSetup t={t} store={store} />;
  return <GroupStageBoard t={t} store={store} onGoKnockout={onGoKnockout} />;
}
