/*
 * Offers two things while a straight bracket is untouched: switching between call sheet and
 * bracket, and taking the start back. Both the open state and the undo action belong to the
 * parent, so they survive when this card disappears.
 */
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { Card } from '../../../kit/layout/Card';
import type { TournamentSession } from '../../store/deskStore';
import { StepTitle } from '../../views/stepHead';
import { askWhenSynced, goAloneQuestion, type SyncedAction } from '../../views/useSyncedAction';
import { ActionLine } from './ActionLine';

const UNDO_QUESTION = 'Undo start? Round 1 is removed and the roster unlocks, so you can fix it and start again.';

type StraightRoundOneCardProps = {
  isCallSheetOpen: boolean;
  onToggle: () => void;
  session: TournamentSession;
  /** The tab shows its refusal: a match that started meanwhile takes this card away. */
  undoing: SyncedAction;
};

export function StraightRoundOneCard({ isCallSheetOpen, onToggle, session, undoing }: StraightRoundOneCardProps) {
  // Only the undo button waits while the desks sync; the call sheet can still be opened and
  // closed.
  const { isBusy, run } = undoing;
  // Nothing is removed before the question is answered. undoStart is handed over without its
  // object, so it must work without `this`.
  const undoStart = () =>
    run(
      askWhenSynced(session, () => UNDO_QUESTION, session.bracket.undoStart),
      goAloneQuestion('Undo the start'),
    );
  const badge = (
    <Badge tone="accent" solid>
      <StepTitle>Round 1</StepTitle>
    </Badge>
  );
  return (
    <Card>
      <ActionLine
        badge={badge}
        text="No Swiss, so there is no cut to reveal: the live feed shows the bracket as soon as it is paired. Call round 1 by desk number from the call sheet."
      >
        <Button reads variant={isCallSheetOpen ? 'primary' : 'secondary'} size="sm" onClick={onToggle}>
          {isCallSheetOpen ? 'Show the bracket' : 'Call sheet'}
        </Button>
        <Button variant="ghost" size="sm" disabled={isBusy} onClick={undoStart}>
          {isBusy ? 'Syncing every desk…' : 'Undo start'}
        </Button>
      </ActionLine>
    </Card>
  );
}
