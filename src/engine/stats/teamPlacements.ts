/*
 * Gives teams their final places from the places matches have fixed and a ranked list. Teams of
 * the knockout go to the front of that list and the overall order follows behind. No-shows are
 * taken out of both parts before fillPlaces gets them.
 */
import { eliminationOrder, eliminationRounds, fillPlaces } from '../bracket/finalPlaces';
import { fixedPlacings } from '../bracket/fixedPlacings';
import { noShows } from '../bracket/noShows';
import type { TeamEvent } from '../model/event';
import { isBracketOnly } from '../pairing/eventShape';
import { overallTeamOrder } from '../team/teamStandings';

/** Every team's place: settled by a match, else by the knockout reached, else by the overall order. */
export function teamPlacements(event: TeamEvent): Map<string, number> {
  const absent = noShows(event);
  const order = overallTeamOrder(event).order.filter((id) => !absent.has(id));
  const fixed = fixedPlacings(event);
  const hasChampion = [...fixed.values()].includes(1);
  return fillPlaces(fixed, [...firstInLine(event, order, hasChampion), ...order]);
}

/** The teams of the knockout, best first. */
function firstInLine(event: TeamEvent, order: string[], hasChampion: boolean): string[] {
  if (isBracketOnly(event)) {
    const absent = noShows(event);
    return eliminationOrder(event).filter((id) => !absent.has(id));
  }
  const played = new Set<string | null>();
  for (const round of event.rounds) {
    if (round.stage !== 'knockout') continue;
    for (const { playerAId, playerBId } of round.matches) played.add(playerAId).add(playerBId);
  }
  const teams = order.filter((id) => played.has(id));
  if (event.format.koPlaces !== 'round' || !hasChampion) return teams;
  const rounds = eliminationRounds(event);
  // The cap matters for Infinity: Infinity minus Infinity is NaN, which cannot order two teams.
  const roundOf = (id: string) => Math.min(rounds.get(id) ?? 0, Number.MAX_SAFE_INTEGER);
  // The filter above made a copy, so sorting leaves the caller's order alone; teams level on round
  // keep their overall order.
  return teams.sort((a, b) => roundOf(b) - roundOf(a));
}
