/*
 * Offers the step from a completed knockout round to the next. The press runs through the synced
 * action, whose busy flag locks the button and whose refusal appears below it.
 */
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { Refusal } from '../../views/Refusal';
import { mayGoOn } from '../../views/score/mayLeaveCorrection';
import { focusStepHeadIfLost, StepTitle } from '../../views/stepHead';
import { goAloneQuestion, useSyncedAction } from '../../views/useSyncedAction';
import { ActionLine } from './ActionLine';
import type { NextStepProps } from './CrownCard';

/**
 * A press passes two checks in order: detail below 2 drops the second click of a double press,
 * then mayGoOn may still hold it back. A press from the keyboard has detail 0 and passes the
 * first.
 */
export function AdvanceCard({ session, buttonRef }: NextStepProps) {
  const { isBusy, refusal, run } = useSyncedAction();
  return (
    <Card accentEdge>
      <ActionLine text={<StepTitle>Round complete — advance the bracket.</StepTitle>}>
        <Button
          ref={buttonRef}
          disabled={isBusy}
          onClick={({ detail }) =>
            detail < 2 &&
            mayGoOn() &&
            run(session.advanceKnockout, goAloneQuestion('Advance the bracket')).then(focusStepHeadIfLost)
          }
        >
          {isBusy ? 'Syncing every desk…' : 'Advance'}
        </Button>
      </ActionLine>
      <Refusal text={refusal} />
    </Card>
  );
}
