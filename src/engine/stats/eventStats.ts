/*
 * Turns the tally of an event's matches into its finished statistics. The solo or team accumulator
 * adds up the matches; `finalizeStats` then ranks the players, works out their finish shares, has
 * the awards picked from the same tally and cuts the source list to its limit. `eventStats` stores
 * each result by event and champion. A stored result is handed out as the same object, so callers
 * must not change it.
 */
import { compareTexts } from '../../shared/compareTexts';
import { rememberWith } from '../../shared/rememberWith';
import type { EventState } from '../model/event';
import { isTeamEvent } from '../model/findInEvent';
import { accumulateSoloStats } from './accumulateSoloStats';
import { accumulateTeamStats } from './accumulateTeamStats';
import { finishShares } from './formatAverage';
import { pickAwards, publicSource } from './pickAwards';
import { STATS_RULES_VERSION, type EventStats, type StatsPlayer } from './statsModel';
import type { StatsTally } from './statsTally';

const SOURCES_MAX = 20;

const known = rememberWith((_event: EventState) => new Map<string | null, EventStats>());

/** Battle points of every player, and the awards they earn; of a team event, of every member. */
export function eventStats(event: EventState, { championId = null }: { championId?: string | null } = {}): EventStats {
  const isTeam = isTeamEvent(event);
  const ofEvent = known(event);
  // A solo event ignores the champion, so its result is stored under null whichever id is passed.
  const champion = isTeam ? championId : null;
  let stats = ofEvent.get(champion);
  if (!stats) {
    stats = finalizeStats(isTeam ? accumulateTeamStats(event, championId) : accumulateSoloStats(event));
    ofEvent.set(champion, stats);
  }
  return stats;
}

function finalizeStats(tally: StatsTally): EventStats {
  const tallied = [...tally.players.values()];
  // Only eligible players take up ranks; the others get a null rank and sort last.
  const points = tallied.filter((player) => player.eligible).map((player) => player.all.points);
  const rankOf = rankByPoints(points);
  const players = tallied.map(({ rival: _rival, ...player }): StatsPlayer => ({
    ...player,
    ko: tally.hasKnockoutUnits ? player.ko : null,
    pct: finishShares(player.all.fin),
    rank: player.eligible ? (rankOf.get(player.all.points) ?? null) : null,
  }));
  players.sort((a, b) => nullsLast(a.rank, b.rank) || nullsLast(a.seed, b.seed) || compareTexts(a.key, b.key));
  return {
    team: tally.team,
    rulesVersion: STATS_RULES_VERSION,
    players,
    awards: pickAwards(tally),
    points: tally.points,
    known: tally.points > 0 ? Math.floor((100 * tally.knownPoints) / tally.points) : 100,
    forfeitBoards: tally.forfeitBoards,
    missingBoards: tally.missingBoards,
    unnamedBoards: tally.unnamedBoards,
    incompleteBoards: tally.missingBoards + tally.boardsWithUnnamedSide,
    sources: tally.sources.slice(0, SOURCES_MAX).map(publicSource),
    sourceCount: tally.sources.length,
  };
}

/** Points to rank: 1 and how many have more, so equal points share a rank. */
function rankByPoints(points: number[]): Map<number, number> {
  const ranks = new Map<number, number>();
  // Only the first index of a value is stored: 9, 7, 7, 4 gives the ranks 1, 2, 2, 4. The sort
  // works in place, so the caller must pass an array of its own.
  points.sort((a, b) => b - a).forEach((value, index) => ranks.has(value) || ranks.set(value, index + 1));
  return ranks;
}

function nullsLast(a: number | null, b: number | null): number {
  // Null counts as Infinity and so sorts after every finite number; two nulls are level, and the
  // next sort key decides.
  return a === b ? 0 : (a ?? Infinity) - (b ?? Infinity);
}
