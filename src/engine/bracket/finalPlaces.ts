import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type EventState } from '../model/event';
import { hasKnockout } from '../model/findInEvent';
import { isBracketOnly } from '../pairing/eventShape';
import { matchLoser } from '../standings/matchResult';
import { rankStandings } from '../standings/rankStandings';
import { bracketSeedPositions } from './bracketSeedPositions';
import { knockoutMode } from './eliminationMode';
import { fixedPlacings } from './fixedPlacings';
import { knockoutEntrants } from './knockoutEntrants';
import { knockoutRounds } from './knockoutRounds';
import { noShows } from './noShows';

export type FinalPlace = { playerId: string; place: number };

/** Everybody's place, each used once: settled by a match, else by the knockout reached, else by the standings. */
export const finalPlaces = rememberWith((event: EventState): readonly FinalPlace[] => {
  const ranked = resultStandings(event).map((row) => row.playerId);
  const rankedSet = new Set(ranked);
  const entrants = hasKnockout(event) ? knockoutEntrants(event) : new Set<string>();
  const first = isBracketOnly(event)
    ? eliminationOrder(event).filter((id) => rankedSet.has(id))
    : ranked.filter((id) => entrants.has(id));
  const places = fillPlaces(fixedPlacings(event), [...first, ...ranked]);
  return ranked.map((playerId) => ({ playerId, place: places.get(playerId)! })).sort((a, b) => a.place - b.place);
});

export const placeMap = rememberWith(
  (event: EventState): ReadonlyMap<string, number> =>
    new Map(finalPlaces(event).map(({ playerId, place }) => [playerId, place])),
);

/** The standings of everybody who gets a result: neither the ghost nor who never played. */
export function resultStandings(event: EventState) {
  return rankStandings(event, { exclude: [GHOST_ID, ...noShows(event)] });
}

/** Who went out last comes first; in one round the better seed. */
export function eliminationOrder(event: EventState): string[] {
  const seeds = bracketSeedPositions(event);
  const rounds = eliminationRounds(event, seeds);
  const roundOf = (id: string) => rounds.get(id) ?? Infinity;
  return [...seeds]
    .sort(([a, seedA], [b, seedB]) => (roundOf(a) === roundOf(b) ? seedA - seedB : roundOf(b) - roundOf(a)))
    .map(([id]) => id);
}

/** The round in which each entry of the bracket went out; Infinity for who did not. */
export function eliminationRounds(
  event: EventState,
  seeds: ReadonlyMap<string, number> = bracketSeedPositions(event),
): Map<string, number> {
  const rounds = new Map([...seeds.keys()].map((id) => [id, Infinity]));
  // A first defeat in double elimination sends nobody home.
  for (const round of knockoutRounds(event, knockoutMode(event) === 'double' ? 'losers' : 'winners')) {
    for (const match of round.matches) {
      const loserId = matchLoser(event, match);
      if (loserId !== null && rounds.get(loserId) === Infinity) rounds.set(loserId, round.roundNumber);
    }
  }
  return rounds;
}

/** Whoever has no place yet takes the best free one, in the given order. */
export function fillPlaces(fixed: ReadonlyMap<string, number>, order: readonly string[]): Map<string, number> {
  const places = new Map(fixed);
  const taken = new Set(fixed.values());
  let place = 1;
  for (const id of order) {
    if (places.has(id)) continue;
    while (taken.has(place)) place++;
    places.set(id, place++);
  }
  return places;
}
