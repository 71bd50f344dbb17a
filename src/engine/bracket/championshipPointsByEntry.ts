import { GHOST_ID, type EventState } from '../model/event';
import { hasKnockout } from '../model/findInEvent';
import { isBracketOnly } from '../pairing/eventShape';
import { placeMap } from './finalPlaces';
import { effectiveCutSize, knockoutEntrants } from './knockoutEntrants';
import { noShows } from './noShows';
import { swissKingId } from './swissKingId';

/** What an event pays into the season tables; placements are keyed by the place written as text. */
export type ChampionshipPoints = {
  placements?: Record<string, number>;
  topCut?: number;
  swissKing?: number;
  attendance?: number;
};

export const DEFAULT_CHAMPIONSHIP_POINTS: ChampionshipPoints = {
  placements: { '1': 4, '2': 2, '3': 1 },
  topCut: 1,
  swissKing: 3,
  attendance: 1,
};

/** In roster order; who earns nothing has no row. */
export function championshipPointsByEntry(
  event: EventState,
  table: ChampionshipPoints = DEFAULT_CHAMPIONSHIP_POINTS,
): { playerId: string; points: number }[] {
  const places = placeMap(event);
  const kingId = swissKingId(event);
  const cut = event.phases?.ko === false ? 0 : effectiveCutSize(event);
  const started = hasKnockout(event);
  const entrants = started ? knockoutEntrants(event) : new Set<string>();
  const bracketOnly = isBracketOnly(event);
  const absent = noShows(event);
  const attended = new Set<string>();

  return event.players.flatMap((player) => {
    const playerId = player.id;
    if (playerId === GHOST_ID || absent.has(playerId)) return [];
    const place = places.get(playerId);
    const inCut = place !== undefined && place <= cut;
    // Who left before the knockout keeps the place in the standings, but no prize for it.
    const leftBeforeCut = started && player.droppedRound != null && !entrants.has(playerId) && inCut;
    const qualified = !bracketOnly && (started ? entrants.has(playerId) : inCut);
    // Two entries of one account are one person in the hall.
    const person = player.accountHandle ?? playerId;
    const isFirstEntry = !attended.has(person);
    attended.add(person);

    let points = 0;
    if (place !== undefined && !leftBeforeCut) points += table.placements?.[place] ?? 0;
    if (qualified) points += table.topCut ?? 0;
    if (isFirstEntry) points += table.attendance ?? 0;
    if (playerId === kingId) points += table.swissKing ?? 0;
    return points > 0 ? [{ playerId, points }] : [];
  });
}
