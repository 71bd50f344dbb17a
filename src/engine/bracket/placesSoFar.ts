import { rememberWith } from '../../shared/rememberWith';
import type { EventState } from '../model/event';
import { knockoutMode } from './eliminationMode';
import { eliminationRounds, fillPlaces, finalPlaces, type FinalPlace } from './finalPlaces';
import { fixedPlacings } from './fixedPlacings';
import { knockoutRounds } from './knockoutRounds';
import { openPlaces } from './openPlaces';

/**
 * The places as people read them before every match is played: the open ones belong to those who still play for them.
 * `finalPlaces` would put a loser of the semifinals where the standings left them until the match for third is over.
 */
export const placesSoFar = rememberWith((event: EventState): readonly FinalPlace[] => {
  const open = openPlaces(event);
  if (open.size === 0) return finalPlaces(event);
  const fixed = fixedPlacings(event);
  const wentOut = eliminationRounds(event);
  const matchesIn = new Map(knockoutRounds(event, 'winners').map((round) => [round.roundNumber, round.matches.length]));
  const isInPlay = (id: string) => {
    const round = wentOut.get(id);
    if (round === undefined || round === Infinity) return round === Infinity;
    // The losers of a round with n matches play for the n places behind it.
    const count = matchesIn.get(round)!;
    return knockoutMode(event) === 'single' && [...open].some((place) => place > count && place <= 2 * count);
  };

  const waiting = finalPlaces(event).flatMap(({ playerId }) => (fixed.has(playerId) ? [] : [playerId]));
  const inPlay = waiting.filter(isInPlay).slice(0, open.size);
  const places = fillPlaces(fixed, [...inPlay, ...waiting]);
  return finalPlaces(event)
    .map(({ playerId }) => ({ playerId, place: places.get(playerId)! }))
    .sort((a, b) => a.place - b.place);
});
