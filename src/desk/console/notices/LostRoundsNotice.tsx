/*
 * Tells what can be restored from another laptop and offers to bring it back. storyOf words the
 * cause and the button from the lost rounds, while the component counts rounds and results. The
 * press first has to pass mayGoOn and then runs bringRoundsBack through useSyncedAction, whose
 * refusal is shown below the text.
 */
import type { LostRounds } from '../../../engine/salvage/lostRounds';
import { firstSwissRound } from '../../../engine/model/findInEvent';
import { isByeLike } from '../../../engine/salvage/stepBack';
import { Button } from '../../../kit/controls/Button';
import { joinWithAnd } from '../../../shared/joinWithAnd';
import { plural } from '../../../shared/texts';
import { formatToChoose } from '../../store/actions/solo/bringRoundsBack';
import type { TournamentSession } from '../../store/deskStore';
import { Refusal } from '../../views/Refusal';
import { mayGoOn } from '../../views/score/mayLeaveCorrection';
import { goAloneQuestion, useSyncedAction } from '../../views/useSyncedAction';
import { Notice } from './Notice';

/** What another laptop played of a 1v1 event comes back with one press. */
export function LostRoundsNotice({ session, lost }: { session: TournamentSession; lost: LostRounds }) {
  const { isBusy, refusal, run } = useSyncedAction();
  const { rounds, standIn } = lost;
  const { fault, deed } = storyOf(lost);
  // Only final matches count as results here: walkovers and bye-like matches are left out because
  // nobody played them.
  const results = rounds.flatMap(({ matches }) =>
    matches.filter((match) => match.status === 'final' && !match.wo && !isByeLike(match)),
  );
  // Games for places are played beside a round.
  const played = rounds.filter(({ bracket }) => bracket !== 'bronze' && bracket !== 'placement');
  // Results that are lost without their round are added to those found inside the lost rounds.
  // Counts of zero are dropped from the sentence by their "0 " prefix; the space keeps "10
  // results" in.
  const counts = [plural(played.length, 'round'), plural(results.length + lost.results.length, 'result')];
  const format = formatToChoose(session.tournament, lost);
  return (
    <Notice
      live="alert"
      tone="loss"
      actions={
        !format && (
          <Button
            size="sm"
            disabled={isBusy}
            onClick={() => mayGoOn() && run(session.bringRoundsBack, goAloneQuestion(deed))}
          >
            {isBusy ? 'Syncing every desk…' : deed}
          </Button>
        )
      }
    >
      <b>⚠ {fault}</b> — {joinWithAnd(counts.filter((count) => !count.startsWith('0 ')))} can come back.{' '}
      {format ?? (standIn && 'The new round 1, where nobody has played, then goes.')}
      <Refusal text={refusal} />
    </Notice>
  );
}

/** It is read on both laptops. */
function storyOf({ rounds: [first], standIn, kept, isAgain }: LostRounds) {
  // Without a first round there is no number to name, so an empty list gets the general wording,
  // too.
  if (isAgain || !first) {
    const fault = 'Rounds were brought back on one laptop, while another laptop played on';
    return { fault, deed: 'Bring the rest back' };
  }
  // A round robin's knockout is refused when somebody was dropped before it.
  const isDropped = first.stage === 'knockout' && firstSwissRound(kept.tournament) !== undefined;
  // A first lost round 3 that was taken back reads "Round 3 was taken back … played on from it"
  // with the button "Bring round 3 back". If it is a dropped knockout's, the button says "Bring
  // knockout round 3 back".
  const name = `${isDropped ? 'knockout ' : ''}round ${first.roundNumber}`;
  const press = isDropped
    ? 'Somebody was dropped'
    : `Round ${first.roundNumber} was ${standIn ? 'replaced' : 'taken back'}`;
  return {
    fault: `${press} on one laptop, while another laptop, without network, played on from ${isDropped ? name : 'it'}`,
    deed: `Bring ${name} back`,
  };
}
