import { isPowerOfTwo } from '../../shared/powersOfTwo';
import { rememberWith } from '../../shared/rememberWith';
import type { EventState } from '../model/event';
import { knockoutMode } from './eliminationMode';
import { fixedPlacings } from './fixedPlacings';
import { knockoutRounds } from './knockoutRounds';
import { DEFAULT_PLACEMENTS } from './nextPlacementRounds';

/** The places that a knockout match is still to decide: nobody holds them yet, whatever the standings say. */
export const openPlaces = rememberWith((event: EventState): ReadonlySet<number> => {
  const rounds = knockoutRounds(event, 'winners');
  const [first] = rounds;
  const places = new Set<number>(first && [1, 2]);
  if (first && (knockoutMode(event) === 'double' || hasThirdPlaceMatch(event))) {
    places.add(3).add(4);
  }
  const placements = event.config.placements ?? DEFAULT_PLACEMENTS;
  if (first && knockoutMode(event) === 'single' && isPowerOfTwo(first.matches.length)) {
    // The losers of a round with n matches play for the n places behind it; byes have no loser.
    const hasByes = first.matches.some((match) => match.isBye);
    for (let count = hasByes ? first.matches.length / 2 : first.matches.length; count >= 4; count /= 2) {
      if (count < placements) for (let place = count + 1; place <= 2 * count; place++) places.add(place);
    }
  }
  for (const place of fixedPlacings(event).values()) places.delete(place);
  return places;
});

/** It needs a loser of both semifinals. */
function hasThirdPlaceMatch(event: EventState): boolean {
  if (knockoutRounds(event, 'bronze').length > 0) return true;
  const { matches = [] } = knockoutRounds(event, 'winners').at(-1) ?? {};
  return matches.length > 2 || (matches.length === 2 && !matches.some((match) => match.isBye));
}

/** A place as the public reads it: none while a match is still to decide it. */
export function settledPlace(event: EventState, place: number | undefined): number | null {
  return place === undefined || openPlaces(event).has(place) ? null : place;
}
