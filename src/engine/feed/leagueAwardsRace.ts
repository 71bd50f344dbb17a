/*
 * Finds the leaders of three awards from the event's statistics, after board notes beyond the
 * score have been dropped. Each race ranks the eligible players by one number, and a race that
 * nobody has scored in is left out.
 */
import { compareTexts } from '../../shared/compareTexts';
import { cutText } from '../../shared/cutText';
import type { EventState } from '../model/event';
import type { AwardKey } from '../stats/awardCatalog';
import { eventStats } from '../stats/eventStats';
import type { StatsPlayer } from '../stats/statsModel';
import type { LiveAwardsRace } from './liveSnapshot';
import { trimUncountedBoards } from './liveTeamExtras';

const LEADERS = 2;
const NAME_MAX = 40;

const RACES: [key: AwardKey, valueOf: (player: StatsPlayer) => number][] = [
  ['league_mvp', (player) => player.all.points],
  ['xtreme_champion', (player) => player.all.finPts.xtreme],
  ['burst_god', (player) => player.all.finPts.burst],
];

/** Who leads for three of the awards while a team event runs. */
export function leagueAwardsRace(event: EventState): LiveAwardsRace | undefined {
  const players = eventStats(trimUncountedBoards(event)).players.filter((player) => player.eligible);
  const race = RACES.flatMap(([k, valueOf]) => {
    // Players at zero never lead. Equal values are ordered by name: with 12, 9 and 9 points the
    // third place goes to the later name and is cut.
    const leaders = players
      .filter((player) => valueOf(player) > 0)
      .sort((a, b) => valueOf(b) - valueOf(a) || compareTexts(a.name, b.name))
      .slice(0, LEADERS);
    const w = leaders.map((player) => ({ n: cutText(player.name, NAME_MAX), v: valueOf(player) }));
    return w.length > 0 ? [{ k, w }] : [];
  });
  // Undefined, not an empty list, lets the document drop the field.
  return race.length > 0 ? race : undefined;
}
