import { rememberWith } from '../../shared/rememberWith';
import type { Bracket, EventState, Match, Round } from '../model/event';
import { matchWinner } from '../standings/matchResult';
import { knockoutMode } from './eliminationMode';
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
  // Another laptop may have started this knockout as one of the other kind: what it paired there leads nowhere.
  const after = knockoutMode(event) === 'double' ? afterDoubleElimRound : afterSingleElimRound;
  for (const round of event.rounds) {
    const { winners, losers } = round.stage === 'knockout' ? after(event, round) : {};
    if (!winners && !losers) continue;
    for (const match of round.matches) if (!match.isBye) wentOn.set(match.id, takenForWinner(match, winners, losers));
  }
  return wentOn;
});

type Entrants = (string | null)[] | undefined;
/** Who was paired where the winners of a round go, and where its losers go. */
type Onward = { winners?: Entrants; losers?: Entrants };

/** Two laptops may have paired the two rounds on different results: then it counts who plays on as the winner. */
function takenForWinner({ playerAId: a, playerBId: b }: Match, winners: Entrants = [], losers: Entrants = []) {
  if (winners.includes(a)) return a;
  if (winners.includes(b)) return b;
  if (losers.includes(b)) return a;
  return losers.includes(a) ? b : null;
}

function afterDoubleElimRound(event: EventState, { bracket = 'winners', roundNumber, matches }: Round): Onward {
  const next = (wanted: Bracket, number: number) =>
    knockoutRounds(event, wanted).find((round) => round.roundNumber === number);
  const final = next('grand_final', 1)?.matches[0];
  // Another laptop may have paired a shorter round for a smaller knockout: that one doesn't rest on these matches.
  const nextWinners = knockoutRounds(event, 'winners').find(
    (round) => round.roundNumber > roundNumber && 2 * round.matches.length >= matches.length,
  );
  switch (bracket) {
    case 'winners':
      return {
        // Who lost the last match of this bracket may be back in the grand final, at its other side.
        winners: entrantsOf(nextWinners) ?? (final && [final.playerAId]),
        losers: entrantsOf(next('losers', Math.max(1, 2 * roundNumber - 2))),
      };
    case 'losers':
      return { winners: entrantsOf(next('losers', roundNumber + 1)) ?? (final && [final.playerBId]) };
    case 'grand_final':
      // The reset is there because the one from the losers bracket won.
      return { winners: roundNumber === 1 && next('grand_final', 2) ? [final!.playerBId] : undefined };
    default:
      return {};
  }
}

function afterSingleElimRound(event: EventState, round: Round): Onward {
  const { bracket = 'winners', roundNumber, placementBase = 0, matches } = round;
  const playOff = (base: number) =>
    knockoutRounds(event, 'placement').find(
      (other) => base > 0 && other.placementBase === base && other.matches.length === matches.length / 2,
    );
  if (bracket === 'placement') {
    return {
      winners: entrantsOf(playOff(placementBase)),
      losers: entrantsOf(playOff(placementBase + matches.length / 2)),
    };
  }
  if (bracket !== 'winners') return {};
  const next = (wanted: Bracket) =>
    knockoutRounds(event, wanted).find((other) => other.roundNumber === roundNumber + 1);
  return { winners: entrantsOf(next('winners')), losers: entrantsOf(next('bronze') ?? playOff(matches.length)) };
}

const entrantsOf = (round: Round | undefined): Entrants =>
  round?.matches.flatMap(({ playerAId, playerBId }) => [playerAId, playerBId]);
