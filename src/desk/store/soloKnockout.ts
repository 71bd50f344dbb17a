import {
  bracketRoundsView,
  nextDoubleElimRounds,
  type KnockoutPairing,
} from '../../engine/bracket/nextDoubleElimRounds';
import { firstRoundPairings } from '../../engine/bracket/bracketSeedOrder';
import { championAndRunnerUp } from '../../engine/bracket/championAndRunnerUp';
import { eliminationMode } from '../../engine/bracket/eliminationMode';
import { projectedCut } from '../../engine/bracket/knockoutEntrants';
import { knockoutRounds } from '../../engine/bracket/knockoutRounds';
import { nextPlacementRounds, placementRoundNumber } from '../../engine/bracket/nextPlacementRounds';
import { GHOST_ID, type Bracket, type EventState, type Match, type Round } from '../../engine/model/event';
import { hasKnockout, roundOneId } from '../../engine/model/findInEvent';
import { pairAdjacent } from '../../engine/pairing/swissRoundPairings';
import { matchLoser, matchWinner } from '../../engine/standings/matchResult';
import { isPowerOfTwo } from '../../shared/powersOfTwo';
import type { EventActor } from './eventActor';

type KnockoutRound = { roundNumber: number; bracket?: Bracket; placementBase?: number; pairings: KnockoutPairing[] };

const isDouble = (event: EventState) => eliminationMode(event.config) === 'double';
const isFinal = (match: Match) => match.status === 'final';

function lastWinnersRound(event: EventState) {
  return knockoutRounds(event, 'winners').at(-1);
}

/** Rounds of a double elimination that can be paired now; none for a field that is no power of two. */
function doubleElimRounds(event: EventState): KnockoutRound[] {
  return nextDoubleElimRounds(projectedCut(event, GHOST_ID), bracketRoundsView(event));
}

/** Who meets whom in the round after this one; a winner whose opponent is missing goes on alone. */
export function pairWinners(event: EventState, { matches }: Round): KnockoutPairing[] {
  const winners = matches.map((match) => matchWinner(event, match));
  return pairAdjacent(winners).flatMap(([a, b]): KnockoutPairing[] => {
    const playerAId = a ?? b;
    return playerAId ? [{ playerAId, playerBId: a ? b : null }] : [];
  });
}

/** The next rounds of a single elimination: play-offs for places, then the winners, then the match for third place. */
function singleElimRounds(event: EventState): KnockoutRound[] {
  const next: KnockoutRound[] = nextPlacementRounds(event).map(({ placementBase, matchCount, pairings }) => ({
    bracket: 'placement',
    roundNumber: placementRoundNumber(placementBase, matchCount),
    placementBase,
    pairings,
  }));
  const last = lastWinnersRound(event);
  if (!last || last.matches.length < 2 || !last.matches.every(isFinal)) return next;

  const roundNumber = last.roundNumber + 1;
  next.push({ roundNumber, pairings: pairWinners(event, last) });
  if (last.matches.length === 2) {
    const [a, b] = last.matches.map((match) => matchLoser(event, match));
    if (a && b) next.push({ roundNumber, bracket: 'bronze', pairings: [{ playerAId: a, playerBId: b }] });
  }
  return next;
}

const nextRounds = (event: EventState) => (isDouble(event) ? doubleElimRounds(event) : singleElimRounds(event));

export function isKnockoutAdvanceable(event: EventState): boolean {
  return hasKnockout(event) && nextRounds(event).length > 0;
}

/** The winner of the decided final; a lead is no win. */
export const knockoutChampionOf = (event: EventState) => championAndRunnerUp(event).championId;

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
