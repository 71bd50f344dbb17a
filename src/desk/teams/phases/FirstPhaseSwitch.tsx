/*
 * Offers the choice between brackets and one Swiss table, and disappears once a round exists or a
 * champion is set. The active chip is read from the event, so declining the confirmation leaves it
 * where it was.
 */
import type { EventState, FirstPhase } from '../../../engine/model/event';
import { PHASE1_LABELS } from '../../../engine/presets/formatChoices';
import { isTeamSwiss } from '../../../engine/team/teamGroups';
import { Card } from '../../../kit/layout/Card';
import type { TournamentSession } from '../../store/deskStore';
import { ChipChoice } from './ChipChoice';
import { firstPhaseQuestion } from './phaseTexts';

/**
 * The const assertion keeps 'rr' and 'swiss' as literal types, which lets pick take a FirstPhase
 * instead of any string.
 */
const OPTIONS = [
  ['rr', PHASE1_LABELS.groups],
  ['swiss', PHASE1_LABELS.swiss],
] as const;

/** Brackets or one table, until round 1 is paired. */
export function FirstPhaseSwitch({ t, store }: { t: EventState; store: TournamentSession }) {
  if (t.rounds.length > 0 || store.championId) return null;
  const isSwiss = isTeamSwiss(t);

  function pick(first: FirstPhase) {
    // Both phases are written together, so the knockout setting is carried over; an event without
    // phases counts as having a knockout.
    if (window.confirm(firstPhaseQuestion(first))) store.team.setPhases({ first, ko: t.phases?.ko ?? true });
  }

  return (
    <Card>
      <div className="bx-stack bx-stack--tight">
        <ChipChoice label="First phase" options={OPTIONS} value={isSwiss ? 'swiss' : 'rr'} onPick={pick} />
        <p className="bx-hint">
          {isSwiss
            ? 'Teams with the same record meet each round; the standings are one table.'
            : 'Each bracket plays everyone in it once; the standings are per bracket.'}{' '}
          Locked once round 1 is paired.
        </p>
      </div>
    </Card>
  );
}
