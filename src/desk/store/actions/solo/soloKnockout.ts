/*
 * Draws the knockout of a 1v1 event by appending ops to its log: one method makes the first round
 * from the projected cut, the other adds the rounds that nextRounds derives from the event. Both
 * run inside guardAction, which gets the action's name, the force flag and a restsOn function with
 * the facts that the decision depends on. Where they pair, both go through pairRounds, which
 * writes one PAIR_ROUND op for each round. A null answer means that there is nothing to tell the
 * organizer, also when nothing was paired.
 */
import { firstRoundPairings } from '../../../../engine/bracket/bracketSeedOrder';
import { crossedRefusal } from '../../../../engine/bracket/crossedTexts';
import { knockoutMode } from '../../../../engine/bracket/eliminationMode';
import { projectedCut } from '../../../../engine/bracket/knockoutEntrants';
import { nextRounds, type KnockoutRound } from '../../../../engine/bracket/nextKnockoutRounds';
import type { EventState } from '../../../../engine/model/event';
import { hasKnockout, roundOneId } from '../../../../engine/model/findInEvent';
import { eventShape, isSwissDone } from '../../../../engine/pairing/eventShape';
import { isPowerOfTwo } from '../../../../shared/powersOfTwo';
import type { ActionLock } from '../actionLock';
import { guardAction } from '../guardAction';
import type { EventActor } from '../../log/eventActor';

/** Null when done, "sync-failed" (the caller may repeat with force), or a sentence for the organizer. */
type KnockoutResult = string | null;

const TOO_FEW_TEXT = 'Fewer than 2 players make the cut, so there is no knockout to play.';
const TOO_FEW_REMEDIES = {
  swiss: 'Set the top cut to “No cut” on the Settings tab: the Swiss standings then decide the event.',
  rr: 'Choose a larger cut on the Settings tab, or press “Re-add” at a dropped player.',
};

/** The top cut of a 1v1 event, from its first round to the final. */
export function createSoloKnockout({ actor, lock }: { actor: EventActor; lock: ActionLock }) {
  const { newId } = actor.context;

  // Each round and each match gets a fresh id here, and a pair whose playerBId is null is marked
  // as a bye. An empty list appends nothing.
  function pairRounds(event: EventState, rounds: KnockoutRound[]) {
    for (const { pairings, ...round } of rounds) {
      actor.append('PAIR_ROUND', {
        roundId: newId(),
        stage: 'knockout',
        ...round,
        pairings: pairings.map((pair) => ({ matchId: newId(), ...pair, isBye: pair.playerBId === null })),
        ...actor.marker(event),
      });
    }
  }

  function pairTopCut(event: EventState) {
    // The hall sees who made the cut while the desk calls the pairs.
    actor.append('SET_BROADCAST', { stage: 'cut', ...actor.marker(event) });
    const cut = projectedCut(event);
    const pairings = firstRoundPairings(cut);
    // Double elimination needs a cut of 2, 4, 8 and so on: 8 players start in the winners bracket,
    // while 6 fall through to a single elimination round without a bracket. The config op comes
    // first, so that the round joins an event that is already in single mode.
    if (knockoutMode(event) === 'double') {
      if (isPowerOfTwo(cut.length)) return pairRounds(event, [{ roundNumber: 1, bracket: 'winners', pairings }]);
      const config = { ...event.config, elimination: 'single' as const };
      actor.append('UPDATE_CONFIG', { config, cutFallback: true, r1: roundOneId(event) });
    }
    pairRounds(event, [{ roundNumber: 1, pairings }]);
  }

  return {
    startTopCut({ force }: { force?: boolean } = {}): Promise<KnockoutResult> {
      const restsOn = (event: EventState) => [
        hasKnockout(event),
        isSwissDone(event),
        event.config,
        projectedCut(event),
      ];
      return guardAction({ actor, lock, name: 'startTopCut', force, restsOn }, (event) => {
        const { first, ko } = eventShape(event);
        // A repeated call ends here, so no second first round is drawn. It also rules out
        // 'bracket' before the remedies are looked up, which exist for 'swiss' and 'rr' only.
        if (!ko || first === 'bracket' || hasKnockout(event)) return null;
        if (projectedCut(event).length < 2) return `${TOO_FEW_TEXT} ${TOO_FEW_REMEDIES[first]}`;
        pairTopCut(event);
        return null;
      });
    },

    advanceKnockout({ force }: { force?: boolean } = {}): Promise<KnockoutResult> {
      // False before there is a knockout, so nextRounds is not asked about an event without one.
      const restsOn = (event: EventState) => hasKnockout(event) && nextRounds(event);
      return guardAction({ actor, lock, name: 'advanceKnockout', force, restsOn }, (event) => {
        const refusal = crossedRefusal(event);
        if (!refusal && hasKnockout(event)) pairRounds(event, nextRounds(event));
        return refusal;
      });
    },
  };
}
