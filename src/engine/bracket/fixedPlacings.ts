/*
 * Collects the places that decided matches give, as a map from entry to place. The mode of the
 * knockout selects one of two lists of claims, which are then merged so that no entry and no place
 * appears twice. Places nobody has earned by a match stay open here, and finalPlaces fills them
 * afterwards.
 */
import { rememberWith } from '../../shared/rememberWith';
import type { Bracket, EventState } from '../model/event';
import { championAndRunnerUp } from './championAndRunnerUp';
import { knockoutMode } from './eliminationMode';
import { decidedFinal, knockoutRounds, losersFinalRound } from './knockoutRounds';

/** The places that played matches have settled for good. */
export const fixedPlacings = rememberWith((event: EventState): ReadonlyMap<string, number> => {
  const placings = new Map<string, number>();
  const taken = new Set<number>();
  const played = knockoutMode(event) === 'double' ? doubleElimPlacings(event) : singleElimPlacings(event);
  // The first claim wins, so the order of the lists is a ranking of their weight. If ana won the
  // final and also stands in the match for third, she keeps place 1 and her second claim is
  // dropped.
  for (const [id, place] of played) {
    if (placings.has(id) || taken.has(place)) continue;
    placings.set(id, place);
    taken.add(place);
  }
  return placings;
});

type Placing = [id: string, place: number];

function singleElimPlacings(event: EventState): Placing[] {
  // The last round so far may still be a semifinal. Having two matches, it gives null and settles
  // no place.
  const final = decidedFinal(event, knockoutRounds(event, 'winners').at(-1));
  const bronze = decidedFinal(event, knockoutRounds(event, 'bronze')[0]);
  // A base counts the places above the play-off: base 4 with one match settles 5 and 6, base 6
  // settles 7 and 8. Play-off rounds with several matches settle nothing yet.
  const playOffs = knockoutRounds(event, 'placement').flatMap((round) =>
    round.placementBase === undefined ? [] : bothPlaces(decidedFinal(event, round), round.placementBase + 1),
  );
  return [...bothPlaces(final, 1), ...bothPlaces(bronze, 3), ...playOffs];
}

function doubleElimPlacings(event: EventState): Placing[] {
  const decided = (bracket: Bracket, roundNumber: number) =>
    decidedFinal(
      event,
      knockoutRounds(event, bracket).find((round) => round.roundNumber === roundNumber),
    );
  const { championId, runnerUpId } = championAndRunnerUp(event);
  // With four entrants the losers bracket ends with round 2: its loser is third and the loser of
  // round 1 fourth. With eight entrants these are rounds 4 and 3.
  const losersFinal = losersFinalRound(event);
  const third = decided('losers', losersFinal);
  const fourth = decided('losers', losersFinal - 1);
  const placings = championId && runnerUpId ? bothPlaces({ winnerId: championId, loserId: runnerUpId }, 1) : [];
  if (third) placings.push([third.loserId, 3]);
  if (fourth) placings.push([fourth.loserId, 4]);
  return placings;
}

function bothPlaces(result: { winnerId: string; loserId: string } | null, place: number): Placing[] {
  if (!result) return [];
  return [
    [result.winnerId, place],
    [result.loserId, place + 1],
  ];
}
