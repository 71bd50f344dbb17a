import { firstRoundPairings } from '../../../../engine/bracket/bracketSeedOrder';
import { projectedCut } from '../../../../engine/bracket/knockoutEntrants';
import {
  doubleElimRounds,
  isDouble,
  nextRounds,
  type KnockoutRound,
} from '../../../../engine/bracket/nextKnockoutRounds';
import { GHOST_ID, type EventState } from '../../../../engine/model/event';
import { hasKnockout, roundOneId } from '../../../../engine/model/findInEvent';
import { isPowerOfTwo } from '../../../../shared/powersOfTwo';
import type { EventActor } from '../../log/eventActor';

/** The top cut of a 1v1 event, from its first round to the final. */
export function createSoloKnockout(actor: EventActor) {
  const { newId } = actor.context;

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

  return {
    startTopCut() {
      const event = actor.getEvent();
      const { topCut, bracketOnly } = event.config;
      if (topCut <= 0 || event.phases?.ko === false || bracketOnly || hasKnockout(event) || actor.isStale()) return;
      // The hall sees who made the cut while the desk calls the pairs.
      actor.append('SET_BROADCAST', { stage: 'cut', ...actor.marker(event) });
      const cut = projectedCut(event, GHOST_ID);
      if (isDouble(event)) {
        if (cut.length >= 2 && isPowerOfTwo(cut.length)) return pairRounds(event, doubleElimRounds(event));
        const config = { ...event.config, elimination: 'single' as const };
        actor.append('UPDATE_CONFIG', { config, cutFallback: true, r1: roundOneId(event) });
      }
      const pairings = firstRoundPairings(cut).map(({ playerAId, playerBId }) => ({ playerAId, playerBId }));
      pairRounds(event, [{ roundNumber: 1, pairings }]);
    },

    advanceKnockout() {
      if (actor.isStale()) return;
      const event = actor.getEvent();
      if (hasKnockout(event)) pairRounds(event, nextRounds(event));
    },

    setBroadcast(stage: 'cut' | 'knockout') {
      if (!actor.isStale()) actor.append('SET_BROADCAST', { stage, ...actor.marker() });
    },
  };
}
