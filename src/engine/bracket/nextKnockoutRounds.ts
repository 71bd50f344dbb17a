/*
 * Decides which knockout rounds can be paired next, in single and double elimination alike. The
 * mode selects the rules: double elimination has its own module, while single elimination combines
 * play-offs, the next winners round and the match for third place. Everything is derived from the
 * rounds and results in the event, and an empty list means that nothing can be paired now.
 */
import type { KnockoutPairing } from './bracketSeedOrder';
import { nextDoubleElimRounds } from './nextDoubleElimRounds';
import { championAndRunnerUp } from './championAndRunnerUp';
import { knockoutMode } from './eliminationMode';
import { knockoutRounds } from './knockoutRounds';
import { nextPlacementRounds, placementRoundNumber } from './nextPlacementRounds';
import type { Bracket, EventState, Match, Round } from '../model/event';
import { hasKnockout } from '../model/findInEvent';
import { pairAdjacent } from '../pairing/swissRoundPairings';
import { matchLoser, matchWinner } from '../standings/matchResult';

export type KnockoutRound = {
  roundNumber: number;
  /**
   * Left out for the winners rounds of a single elimination; knockoutRounds reads a missing
   * bracket as "winners".
   */
  bracket?: Bracket;
  placementBase?: number;
  pairings: KnockoutPairing[];
};

const isFinal = (match: Match) => match.status === 'final';

function lastWinnersRound(event: EventState) {
  return knockoutRounds(event, 'winners').at(-1);
}

/** Who meets whom in the round after this one; a winner whose opponent is missing goes on alone. */
export function pairWinners(event: EventState, { matches }: Round): KnockoutPairing[] {
  const winners = matches.map((match) => matchWinner(event, match));
  return pairAdjacent(winners).flatMap(([a, b]): KnockoutPairing[] => {
    // Of [null, ben] only ben is left and moves to side a. Side b must then be null, or ben would
    // meet himself.
    const playerAId = a ?? b;
    return playerAId ? [{ playerAId, playerBId: a ? b : null }] : [];
  });
}

/** The next rounds of a single elimination: play-offs for places, then the winners, then the match for third place. */
function singleElimRounds(event: EventState): KnockoutRound[] {
  // Play-offs don't depend on the winners bracket being ready, so they are returned even when the
  // check below ends the search.
  const next: KnockoutRound[] = nextPlacementRounds(event).map(({ placementBase, matchCount, pairings }) => ({
    bracket: 'placement',
    roundNumber: placementRoundNumber(placementBase, matchCount),
    placementBase,
    pairings,
  }));
  const last = lastWinnersRound(event);
  // A last round with a single match is the final, after which no winners round follows. One
  // unfinished match holds back the whole next round.
  if (!last || last.matches.length < 2 || !last.matches.every(isFinal)) return next;

  const roundNumber = last.roundNumber + 1;
  next.push({ roundNumber, pairings: pairWinners(event, last) });
  // Only semifinals have two matches. The match for third gets the same round number as the final
  // and differs by its bracket; if one semifinal has no loser, it is left out.
  if (last.matches.length === 2) {
    const [a, b] = last.matches.map((match) => matchLoser(event, match));
    if (a && b) next.push({ roundNumber, bracket: 'bronze', pairings: [{ playerAId: a, playerBId: b }] });
  }
  return next;
}

export const nextRounds = (event: EventState): KnockoutRound[] =>
  knockoutMode(event) === 'double' ? nextDoubleElimRounds(event) : singleElimRounds(event);

/**
 * One play-off that can be paired is enough, even while the winners bracket still waits for
 * results.
 */
export function isKnockoutAdvanceable(event: EventState): boolean {
  return hasKnockout(event) && nextRounds(event).length > 0;
}

/** The winner of the decided final; a lead is no win. */
export const knockoutChampionOf = (event: EventState) => championAndRunnerUp(event).championId;
