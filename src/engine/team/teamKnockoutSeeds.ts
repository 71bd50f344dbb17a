import { firstRoundPairings } from '../bracket/bracketSeedOrder';
import { seedByGroups } from '../bracket/seedByGroups';
import type { TeamEvent } from '../model/event';
import { DEFAULT_KNOCKOUT_SIZE } from './teamFormatPreset';
import { groupIndexOf, isTeamSwiss } from './teamGroups';
import { activeRows, capQualifiers, overallTeamOrder, teamStandings, type OverallTie } from './teamStandings';

export type TeamKnockoutSeeds = {
  /** All teams in overall order. */
  overall: string[];
  /** The qualifiers of each group. */
  quals: string[][];
  /** The qualifiers in bracket seed order. */
  seeds: string[];
  /** The tie that the end of the knockout field runs through. */
  cutTie: OverallTie | null;
  /** Pairs of round 1 that already met in their group. */
  rematches: [a: string, b: string][];
};

export function teamKnockoutSeeds(event: TeamEvent): TeamKnockoutSeeds {
  const standings = teamStandings(event);
  const { order: overall, ties } = overallTeamOrder(event);
  const { advance, koSize = DEFAULT_KNOCKOUT_SIZE } = event.format;
  if (isTeamSwiss(event)) {
    const rows = standings.flatMap(activeRows).slice(0, koSize);
    const seeds = rows.map((row) => row.teamId);
    return { overall, quals: [seeds], seeds, cutTie: null, rematches: [] };
  }

  const quals = capQualifiers(standings, advance, koSize, overall);
  const groupOf = groupIndexOf(quals);
  const cutTie = ties.find(({ ids }) => ids.some((id) => groupOf.has(id)) && !ids.every((id) => groupOf.has(id)));
  const seeds = seedByGroups(quals, Math.max(1, ...quals.map((ids) => ids.length)), overall);
  const rematches: [string, string][] = [];
  for (const { playerAId, playerBId } of firstRoundPairings(seeds)) {
    if (playerBId !== null && groupOf.get(playerAId) === groupOf.get(playerBId)) rematches.push([playerAId, playerBId]);
  }
  return { overall, quals, seeds, cutTie: cutTie ?? null, rematches };
}
