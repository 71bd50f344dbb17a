import { rememberWith } from '../../shared/rememberWith';
import type { Bracket, EventState, Match, Round } from '../model/event';
import { matchWinner } from '../standings/matchResult';
import { knockoutRounds } from './knockoutRounds';

export type CrossedMatch = {
  match: Match;
  /** Who stands in the later rounds in place of the winner. Null: neither of its players, so any result fits. */
  wentOnId: string | null;
};

/**
 * Knockout matches that don't fit the rounds after them: one laptop corrected or reopened a result while another one
 * paired on. What is paired stays, so the result has to fit again.
 */
export const crossedMatches = rememberWith((event: EventState): readonly CrossedMatch[] => {
  const wentOn = wentOnByMatch(event);
  return event.rounds.flatMap(({ matches }) =>
    matches.flatMap((match) => {
      const wentOnId = wentOn.get(match.id);
      if (wentOnId === undefined) return [];
      const winnerId = matchWinner(event, match);
      const isFitting = winnerId !== null && (wentOnId === null || wentOnId === winnerId);
      return isFitting ? [] : [{ match, wentOnId }];
    }),
  );
});

/** Whom the later rounds took for the winner, for each knockout match that a paired round rests on. */
export const wentOnByMatch = rememberWith((event: EventState): ReadonlyMap<string, string | null> => {
  const wentOn = new Map<string, string | null>();
  for (const round of event.rounds) {
    const { winners, losers } = round.stage === 'knockout' ? entrantsAfter(event, round) : {};
    if (!winners && !losers) continue;
    for (const match of round.matches) if (!match.isBye) wentOn.set(match.id, takenForWinner(match, winners, losers));
  }
  return wentOn;
});

type Entrants = (string | null)[] | undefined;

/** Two laptops may have paired the two rounds on different results: then it counts who plays on as the winner. */
function takenForWinner({ playerAId: a, playerBId: b }: Match, winners: Entrants = [], losers: Entrants = []) {
  if (winners.includes(a)) return a;
  if (winners.includes(b)) return b;
  if (losers.includes(b)) return a;
  return losers.includes(a) ? b : null;
}

/** Who was paired where the winners of a round go, and where its losers go. */
function entrantsAfter(event: EventState, round: Round): { winners?: Entrants; losers?: Entrants } {
  const { bracket = 'winners', roundNumber, placementBase = 0, matches } = round;
  const next = (wanted: Bracket, number = roundNumber + 1) =>
    entrantsOf(knockoutRounds(event, wanted).find((other) => other.roundNumber === number));
  const playOff = (base: number) =>
    entrantsOf(
      knockoutRounds(event, 'placement').find(
        (other) => other.placementBase === base && other.matches.length === matches.length / 2,
      ),
    );
  const final = next('grand_final', 1);
  switch (bracket) {
    case 'winners':
      return {
        // Who lost the last match of this bracket may be back in the grand final, at its other side.
        winners: next('winners') ?? final?.slice(0, 1),
        losers: next('losers', Math.max(1, 2 * roundNumber - 2)) ?? next('bronze') ?? playOff(matches.length),
      };
    case 'losers':
      return { winners: next('losers') ?? final?.slice(1) };
    case 'grand_final':
      // The reset is there because the one from the losers bracket won.
      return { winners: next('grand_final') && final?.slice(1) };
    case 'placement':
      return { winners: playOff(placementBase), losers: playOff(placementBase + matches.length / 2) };
    case 'bronze':
      return {};
  }
}

const entrantsOf = (round: Round | undefined): Entrants =>
  round?.matches.flatMap(({ playerAId, playerBId }) => [playerAId, playerBId]);
