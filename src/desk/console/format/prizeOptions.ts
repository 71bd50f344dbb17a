/*
 * Turns numbers of prize places into options with string values, in the order given.
 */
import { ordinal } from '../../../shared/ordinal';

export const PRIZE_PLACES_LABEL = 'Prize places — how many to play out';

export function prizeOptions(places: readonly number[]) {
  return places.map((place) => ({ value: String(place), label: prizeLabel(place) }));
}

/**
 * Three and four have wording of their own; other numbers go through `ordinal`.
 */
function prizeLabel(places: number): string {
  if (places === 3) return 'Podium — 1st, 2nd & 3rd';
  return places === 4 ? 'Top 4 — adds 4th place' : `Prizes to ${ordinal(places)} place`;
}
