/*
 * Lets the desk choose between a knockout and letting the standings decide, after a confirmation.
 * It does not check whether a change is still allowed; the component that renders it has to.
 */
import type { TeamEvent } from '../../../engine/model/event';
import { PHASE2_KINDS, PHASE2_LABELS, type Phase2Kind } from '../../../engine/presets/formatChoices';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../engine/team/teamFormatPreset';
import { isTeamSwiss } from '../../../engine/team/teamGroups';
import type { TournamentSession } from '../../store/deskStore';
import { ChipChoice } from './ChipChoice';
import { secondPhaseQuestion } from './phaseTexts';

const OPTIONS = PHASE2_KINDS.map((kind) => [kind, PHASE2_LABELS[kind]] as const);

/** Whether a knockout follows, or the standings decide. */
export function SecondPhaseChoice({ t, store }: { t: TeamEvent; store: TournamentSession }) {
  const first = isTeamSwiss(t) ? 'swiss' : 'rr';

  function pick(kind: Phase2Kind) {
    const question = secondPhaseQuestion(first, kind, t.format.koSize ?? DEFAULT_KNOCKOUT_SIZE);
    // The first phase is sent along unchanged, because both phases are set in one call.
    if (window.confirm(question)) store.team.setPhases({ first, ko: kind === 'se' });
  }

  // Unset phases show as a knockout.
  return (
    <ChipChoice label="Second phase" options={OPTIONS} value={t.phases?.ko === false ? 'none' : 'se'} onPick={pick} />
  );
}
