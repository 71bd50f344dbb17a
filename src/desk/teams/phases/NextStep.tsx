import type { ReactNode } from 'react';
import { Button } from '../../../kit/controls/Button';
import { Refusal } from '../../views/Refusal';
import { focusStepHeadIfLost } from '../../views/stepHead';
import type { SyncedAction } from '../../views/useSyncedAction';

type NextStepProps = {
  /** What to know before it; a phone leaves it out. */
  note: ReactNode;
  action: SyncedAction;
  label: string;
  isReady: boolean;
  /** Tells whether the phase has started. */
  onStart: () => Promise<boolean>;
  /** What has to be done before. */
  children?: ReactNode;
};

/** The start of a phase, in sight for as long as its set-up is; with the reason when it could not be done. */
export function NextStep({ note, action, label, isReady, onStart, children }: NextStepProps) {
  async function start() {
    // The board that takes the place of the set-up is read from its head.
    if (await onStart()) window.scrollTo(0, 0);
    focusStepHeadIfLost();
  }
  return (
    <div className="bx-phase__next">
      {action.refusal ? <Refusal text={action.refusal} /> : <p className="bx-hint">{note}</p>}
      {children}
      <Button variant={children ? 'secondary' : 'primary'} disabled={!isReady || action.isBusy} onClick={start}>
        {action.isBusy ? 'Syncing every desk…' : label}
      </Button>
    </div>
  );
}
