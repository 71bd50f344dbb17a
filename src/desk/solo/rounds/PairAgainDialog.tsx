/*
 * Asks for a last confirmation before a round that was taken back is paired again, in one or two
 * steps. If another laptop took the round back, a first question must be accepted; this starts a
 * sync and leads to the second step, which shows the fixed results and runs `pair`. An answer from
 * `pair` stays in the dialog as an outcome, while no answer means success and goes to `onPaired`.
 * When the session's pending step-back disappears while this laptop isn't pairing, either step
 * gives way to a closing notice.
 */
import { useState } from 'react';
import { createPairTexts } from '../../../engine/roster/pairTexts';
import { matchResult } from '../../../engine/standings/matchResult';
import { Button } from '../../../kit/controls/Button';
import { panelActionsStyle } from '../../../kit/style/styleTokens';
import type { PairRoundResult } from '../../store/actions/solo/soloPairing';
import type { TournamentSession } from '../../store/deskStore';
import { DialogShell } from '../../views/DialogShell';
import { OutcomeBox } from './StepBackDialog';
import { isCalmOutcome, pairAgainText } from './stepBackTexts';

type PairAgainDialogProps = {
  session: TournamentSession;
  roundNumber: number;
  /** The round was taken back on this laptop, so this one is expected to pair it again. */
  byMe: boolean;
  isPairing: boolean;
  pair: (force: boolean) => Promise<PairRoundResult>;
  onClose: () => void;
  onPaired: () => void;
};

/** Before a round that was taken back is paired again: which results were fixed meanwhile? */
export function PairAgainDialog(props: PairAgainDialogProps) {
  const { session, roundNumber: n, byMe, isPairing, pair, onPaired } = props;
  // `byMe` only sets the start value: whoever took the round back skips the first question, and a
  // later change of the prop doesn't bring it back.
  const [isAccepted, setAccepted] = useState(byMe);
  const [answer, setAnswer] = useState<PairRoundResult>(undefined);
  // Another laptop may pair the round while the question stands.
  const isPairedElsewhere = !isPairing && session.pendingStepBack === null;
  // Pairing done elsewhere outranks an earlier answer, so a 'sync-failed' with its force button
  // can't linger once the round exists.
  const outcome = isPairedElsewhere ? 'superseded' : answer;
  // Cancel, Close and the shell all come through here, so the dialog stays until a running pairing
  // has its answer.
  const close = () => {
    if (!isPairing) props.onClose();
  };

  function accept() {
    void session.sync(); // the results that the other laptop fixed are part of the next question
    setAccepted(true);
  }

  // This early return has to stay below the hooks, which React needs in the same order on each
  // render.
  if (!isAccepted && !isPairedElsewhere) {
    return (
      <DialogShell title={`Pair Round ${n} here?`} onClose={close}>
        <span>
          Round {n} was taken back on another laptop, which normally pairs it again. Pair it here only if that laptop
          can’t — two laptops pairing at once split the judges.
        </span>
        <div style={panelActionsStyle}>
          <Button type="button" variant="ghost" onClick={close}>
            Cancel
          </Button>
          <Button type="button" onClick={accept}>
            Pair it here
          </Button>
        </div>
      </DialogShell>
    );
  }

  // `force` is true only from the button that appears after 'sync-failed' on a solo desk; the
  // normal button passes false and so may be pressed again after a failure.
  async function pairAgain(force: boolean) {
    if (isPairing) return;
    const result = await pair(force);
    if (result) setAnswer(result);
    else onPaired();
  }

  // After these two outcomes there is nothing left to confirm here: the fixed results and the pair
  // buttons go, and Close becomes the primary button.
  const isOver = outcome === 'superseded' || outcome === 'stale-bundle';
  return (
    <DialogShell title={`Pair Round ${n}`} busy={isPairing} onClose={close}>
      {outcome && (
        <OutcomeBox isCalm={isCalmOutcome(outcome)}>{pairAgainText(outcome, n, session.soloDesk)}</OutcomeBox>
      )}
      {!isOver && <FixedResults session={session} roundNumber={n} />}
      <div style={panelActionsStyle}>
        <Button type="button" variant={isOver ? 'primary' : 'ghost'} disabled={isPairing} onClick={close}>
          {isOver ? 'Close' : 'Cancel'}
        </Button>
        {outcome === 'sync-failed' && session.soloDesk && (
          <Button type="button" variant="secondary" disabled={isPairing} onClick={() => void pairAgain(true)}>
            Pair from this laptop
          </Button>
        )}
        {!isOver && (
          <Button type="button" disabled={isPairing} onClick={() => void pairAgain(false)}>
            {isPairing ? 'Syncing all laptops…' : `Pair Round ${n}`}
          </Button>
        )}
      </div>
    </DialogShell>
  );
}

/**
 * Compares with the round before: with Round 2 taken back, an empty list says that no Round 1
 * result has changed.
 */
function FixedResults({ session, roundNumber: n }: { session: TournamentSession; roundNumber: number }) {
  const event = session.tournament;
  const fixes = session.stepBackFixes;
  if (fixes.length === 0) {
    return (
      <span>
        No Round {n - 1} result has changed since Round {n} was taken back, so pairing now brings back the same
        pairings. Pair anyway?
      </span>
    );
  }
  const texts = createPairTexts(event);
  return (
    <>
      <span>Pair Round {n} with these fixed results?</span>
      {fixes.map((match) => {
        const { aGamePoints, bGamePoints } = matchResult(match, event.config.scoring);
        return (
          <b key={match.id} style={{ color: 'var(--text-1)' }}>
            {texts.entry(match.playerAId)} {aGamePoints}–{bGamePoints} {texts.entry(match.playerBId)}
          </b>
        );
      })}
    </>
  );
}
