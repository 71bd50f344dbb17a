/*
 * Shows an alert with one button that runs the team session's bringBackRoundOne through
 * useSyncedAction. That hook supplies the busy flag, which disables the button and changes its
 * label, and the refusal text under the message.
 */
import { firstSwissRound } from '../../../engine/model/findInEvent';
import { Button } from '../../../kit/controls/Button';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import { goAloneQuestion, useSyncedAction } from '../../views/useSyncedAction';
import { Notice } from './Notice';

/** Nothing of a team event goes on without its round 1. */
export function LostRoundOneNotice({ session }: { session: TournamentSession }) {
  const { isBusy, refusal, run } = useSyncedAction();
  // Having a Swiss round still in the event means that the missing round 1 is the knockout's. The
  // same deed text labels the button and goes into the question.
  const isOfKnockout = firstSwissRound(session.tournament) !== undefined;
  const deed = isOfKnockout ? 'Bring knockout round 1 back' : 'Bring round 1 back';
  return (
    <Notice
      live="alert"
      tone="loss"
      actions={
        <Button size="sm" disabled={isBusy} onClick={() => run(session.team.bringBackRoundOne, goAloneQuestion(deed))}>
          {isBusy ? 'Syncing every desk…' : deed}
        </Button>
      }
    >
      <b>⚠ {isOfKnockout ? 'Knockout round 1' : 'Round 1'} is missing</b> — another laptop, without network, played on
      from it. Bring it back with its results, then go on.
      <Refusal text={refusal} />
    </Notice>
  );
}
