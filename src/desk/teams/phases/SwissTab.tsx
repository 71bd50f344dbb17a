/*
 * Chooses what the Swiss phase shows: the set-up while the stage has no rounds, the board
 * afterwards. It keeps no state of its own, so the view follows the event when round 1 is paired
 * or taken back.
 */
import type { TeamEvent } from '../../../engine/model/event';
import { swissStageRounds } from '../../../engine/pairing/eventShape';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import type { TournamentSession } from '../../store/deskStore';
import { PHASES_SHEET } from './phasesSheet';
import { SwissBoard } from './swiss/SwissBoard';
import { SwissSetup } from './swiss/SwissSetup';

type SwissTabProps = { t: TeamEvent; store: TournamentSession; onGoKnockout: () => void };

export function SwissTab({ t, store, onGoKnockout }: SwissTabProps) {
  injectStyleOnce('bx-phases-style', PHASES_SHEET);
  if (swissStageRounds(t).length === 0) return <SwissSetup t={t} store={store} />;
  return <SwissBoard t={t} store={store} onGoKnockout={onGoKnockout} />;
}
