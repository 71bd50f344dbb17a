import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type EventState } from '../model/event';
import { cutStandings } from '../standings/rankStandings';
import { roundRobinGroups } from '../standings/roundRobinGroups';
import { bracketSeedPositions } from './bracketSeedPositions';
import { seedByGroups } from './seedByGroups';

/** Who plays the knockout, or would if the first phase ended now. */
export function knockoutEntrants(event: EventState): Set<string> {
  const drawn = drawnSeeds(event);
  if (drawn.length > 0) return new Set(drawn);
  if (event.phases?.ko === false) return new Set();
  return new Set(projectedCut(event));
}

/** In seed order. Once round 1 is drawn its field stays, whoever drops and however the standings change. */
export const projectedCut = rememberWith((event: EventState): readonly string[] => {
  const drawn = drawnSeeds(event);
  if (drawn.length > 0) return drawn;
  const ranked = cutStandings(event);
  const topCut = Math.max(0, event.config.topCut);
  const groupCount = severalGroups(event)?.length;
  if (groupCount === undefined) return ranked.slice(0, topCut).map((row) => row.playerId);
  if (topCut === 0) return [];

  const perGroup = cutPerGroup(event, groupCount);
  // The ranking holds all group winners first, then all runners-up, and so on.
  const chosen = ranked.filter((row) => row.groupRank !== undefined && row.groupRank <= perGroup).slice(0, topCut);
  const groups = Array.from({ length: groupCount }, (_, group) =>
    chosen.filter((row) => row.group === group).map((row) => row.playerId),
  );
  const overallOrder = ranked.map((row) => row.playerId);
  return seedByGroups(groups, Math.max(1, ...groups.map((group) => group.length)), overallOrder);
});

/** How many places earn the points of the top cut. */
export function effectiveCutSize(event: EventState): number {
  const topCut = Math.max(0, event.config.topCut);
  const groups = severalGroups(event);
  if (!groups || topCut === 0) return topCut;
  const perGroup = cutPerGroup(event, groups.length);
  return Math.min(
    topCut,
    groups.reduce((sum, group) => sum + Math.min(group.length, perGroup), 0),
  );
}

function drawnSeeds(event: EventState): string[] {
  const seeds = [...bracketSeedPositions(event)].filter(([id]) => id !== GHOST_ID);
  return seeds.sort(([, a], [, b]) => a - b).map(([id]) => id);
}

function severalGroups(event: EventState): string[][] | null {
  const groups = roundRobinGroups(event);
  return groups && groups.length > 1 ? groups : null;
}

function cutPerGroup(event: EventState, groupCount: number): number {
  return Math.max(1, event.phases?.advance ?? Math.ceil(event.config.topCut / groupCount));
}
