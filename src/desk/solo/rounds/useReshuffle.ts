/*
 * Asks the organizer before round 1 is removed, and gives the screen a handler, a busy flag and a
 * refusal text. The question is worked out from the event handed to it, and unpairing goes through
 * the session only after stored corrections are given up.
 */
import type { EventState } from '../../../engine/model/event';
import { inRoundOne } from '../../../engine/roster/roundOneDeckCheckInfo';
import type { TournamentSession } from '../../store/deskStore';
import { giveUpCorrections } from '../../views/score/correctionMemory';
import { askWhenSynced, goAloneQuestion, useSyncedAction } from '../../views/useSyncedAction';
import { roundOneMismatch } from './roundOneMismatch';

/** Takes round 1 back, once the organizer knows what every desk has scored in it. */
export function useReshuffle(session: TournamentSession) {
  const { isBusy, refusal, run } = useSyncedAction();
  function unpair() {
    giveUpCorrections();
    return session.unpairRound1();
  }
  const reshuffle = () => run(askWhenSynced(session, reshuffleQuestion, unpair), goAloneQuestion('Re-shuffle round 1'));
  return { reshuffle, isReshuffling: isBusy, refusal };
}

function reshuffleQuestion(event: EventState): string | null {
  // Null leaves nothing to ask. Past this check round 1 is taken to exist, which the non-null
  // assertion on rounds[0] below relies on.
  if (!inRoundOne(event)) return null;
  // Compared with false on purpose: when there is no mismatch result the chain gives undefined,
  // and the question that counts final results is asked.
  if (roundOneMismatch(event)?.isTouched === false) {
    return `Re-pair round 1 from the current roster?

Nothing in round 1 has been scored or claimed yet, so nothing is lost. Round 1 is removed now — press "Start Swiss match" to pair it again (every desk is synced first).`;
  }
  const { matches } = event.rounds[0]!;
  const finals = matches.filter((match) => match.status === 'final').length;
  return `${finals} of ${matches.length} matches already have final results — re-shuffling erases them and re-pairs round 1 from the current roster.

The roster unlocks while no round exists — add or remove players, then pair again.`;
}
