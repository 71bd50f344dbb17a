/*
 * Chooses what the knockout tab shows: the board once a knockout exists, before that one of two
 * set-ups. An existing knockout is checked first, so the koOnly flag matters only until the
 * bracket is there.
 */
import type { TeamEvent } from '../../../engine/model/event';
import { hasKnockout } from '../../../engine/model/findInEvent';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import type { TournamentSession } from '../../store/deskStore';
import { KnockoutSetup } from './knockout/KnockoutSetup';
import { StraightKnockoutSetup } from './knockout/StraightKnockoutSetup';
import { TeamKnockoutBoard } from './knockout/TeamKnockoutBoard';
import { PHASES_SHEET } from './phasesSheet';

export function TeamKnockoutTab({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  injectStyleOnce('bx-phases-style', PHASES_SHEET);
  if (hasKnockout(t)) return <TeamKnockoutBoard t={t} store={store} />;
  return t.format.koOnly ? <StraightKnockoutSetup t={t} store={store} /> : <KnockoutSetup t={t} store={store} />;
}
