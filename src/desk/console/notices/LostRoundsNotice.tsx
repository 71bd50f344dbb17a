import type { LostRounds } from '../../../engine/salvage/lostRounds';
import { firstSwissRound } from '../../../engine/model/findInEvent';
import { isByeLike } from '../../../engine/salvage/stepBack';
import { Button } from '../../../kit/controls/Button';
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
  const [first] = rounds;
  // A round robin's knockout is refused when somebody was dropped before it.
  const isDropped = first!.stage === 'knockout' && firstSwissRound(lost.kept.tournament) !== undefined;
  const name = `${isDropped ? 'knockout ' : ''}round ${first!.roundNumber}`;
  const press = isDropped
    ? 'Somebody was dropped'
    : `Round ${first!.roundNumber} was ${standIn ? 'replaced' : 'taken back'}`;
  const results = rounds.flatMap(({ matches }) =>
    matches.filter((match) => match.status === 'final' && !match.wo && !isByeLike(match)),
  );
  // Games for places are played beside a round.
  const played = rounds.filter(({ bracket }) => bracket !== 'bronze' && bracket !== 'placement');
  const format = formatToChoose(session.tournament, lost);
  const deed = `Bring ${name} back`;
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
      {/* It is read on both laptops. */}
      <b>
        ⚠ {press} on one laptop, while another laptop, without network, played on from {isDropped ? name : 'it'}
      </b>{' '}
      — {plural(played.length, 'round')} and {plural(results.length + lost.results.length, 'result')} can come back.{' '}
      {format ?? (standIn && 'The new round 1, where nobody has played, then goes.')}
      <Refusal text={refusal} />
    </Notice>
  );
}
