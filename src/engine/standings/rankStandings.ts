/*
 * Turns the standings table into a ranking without shared ranks, for the whole field or for the
 * cut. Entries are first split by score, then each tied band is split again by one tiebreaker
 * after another, and seed, name and id settle the rest. With several round-robin groups each group
 * is ranked alone, and the lists are then merged by the place in the group. Rankings are kept for
 * each event and set of excluded ids, so callers share the returned rows and must not change them.
 */
import { bandsByValue } from '../../shared/bandsByValue';
import { compareTexts } from '../../shared/compareTexts';
import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type EventState, type PlayerEntry, type TiebreakKey } from '../model/event';
import { roundRobinGroups } from './roundRobinGroups';
import { scoreOf, standingsTable, type Standing, type StandingsTable } from './standingsTable';
import { tiebreakValue } from './tiebreakValue';

export type StandingsEntry = {
  /** 1 to n, never shared. */
  rank: number;
  playerId: string;
  standing: Standing;
  /** One value for each key of the event's tiebreaker chain. */
  tiebreakers: Partial<Record<TiebreakKey, number>>;
  /** Index of the round-robin group and the rank in it, when there are several groups. */
  group?: number;
  groupRank?: number;
};

type RankInfo = { id: string; seed?: number | null; displayName?: string };

/**
 * This works only as long as the same event gives back the same map, since rankStandings stores
 * its results in it.
 */
const rankings = rememberWith((_event: EventState) => new Map<string, readonly StandingsEntry[]>());

/** The ranking before the knockout. Callers that show or award results exclude the ghost entry. */
export function rankStandings(
  event: EventState,
  { exclude = [] }: { exclude?: readonly string[] } = {},
): readonly StandingsEntry[] {
  const known = rankings(event);
  // The order of the ids is part of the key: the same ids in another order are ranked again, with
  // the same outcome.
  const key = JSON.stringify(exclude);
  let ranking = known.get(key);
  if (!ranking) {
    const table = standingsTable(event);
    const groups = roundRobinGroups(event) ?? [];
    const chain = event.config.tiebreakerChain;
    // A single group is ranked as a plain table, so its rows carry no `group` or `groupRank`.
    ranking =
      groups.length > 1
        ? rankGroupedTable(table, event.players, chain, groups, exclude)
        : rankTable(table, event.players, chain, exclude);
    known.set(key, ranking);
  }
  return ranking;
}

/** The ranking from which the top cut is taken: without the ghost, who left, and who plays in no group. */
export function cutStandings(event: EventState): readonly StandingsEntry[] {
  const grouped = roundRobinGroups(event);
  const inGroup = grouped && new Set(grouped.flat());
  // Without groups nobody is left out for lacking one.
  const isOut = (player: PlayerEntry) => player.droppedRound != null || (inGroup !== null && !inGroup.has(player.id));
  const out = event.players.filter((player) => player.id !== GHOST_ID && isOut(player)).map((player) => player.id);
  return rankStandings(event, { exclude: [GHOST_ID, ...out] });
}

export function rankTable(
  table: StandingsTable,
  infos: readonly RankInfo[],
  chain: readonly TiebreakKey[],
  exclude: readonly string[] = [],
): StandingsEntry[] {
  const infoById = new Map(infos.map((info) => [info.id, info]));
  const excluded = new Set(exclude);
  // Excluded entries are gone before ties are broken, so results against them no longer count in
  // head-to-head. The rows of the others stay as they are, with the points and wins from those
  // matches.
  const ids = [...table.keys()].filter((id) => !excluded.has(id));
  const level = bandsByValue(ids, (id) => scoreOf(table, id));
  const ranked = level.flatMap(({ items }) => orderTiedByChain(items, chain, 0, table, infoById));

  const rankedSet = new Set(ranked);
  return ranked.flatMap((playerId, index) => {
    const standing = table.get(playerId);
    if (!standing) return [];
    const tiebreakers: StandingsEntry['tiebreakers'] = {};
    // Computed against everybody ranked, not against the tied ones alone. A head-to-head value
    // shown here can therefore differ from the one that set the order.
    for (const key of chain) tiebreakers[key] = tiebreakValue(key, table, playerId, ranked, rankedSet);
    return [{ rank: index + 1, playerId, standing, tiebreakers }];
  });
}

/** Every group leader stands above every runner-up; within a tier the better record of different opponents decides. */
export function rankGroupedTable(
  table: StandingsTable,
  infos: readonly RankInfo[],
  chain: readonly TiebreakKey[],
  groups: readonly (readonly string[])[],
  exclude: readonly string[] = [],
): StandingsEntry[] {
  const infoById = new Map(infos.map((info) => [info.id, info]));
  const infoOf = (id: string) => infoById.get(id) ?? { id };
  const excluded = new Set(exclude);
  const subTable = (ids: Iterable<string>) => {
    const rows = new Map<string, Standing>();
    for (const id of ids) {
      const row = table.get(id);
      if (row && !excluded.has(id)) rows.set(id, row);
    }
    return rows;
  };

  // subTable has already removed the excluded, so places close up: when the second of a group is
  // out, the third gets `groupRank` 2 and competes in that tier.
  const grouped = groups.flatMap((members, group) =>
    rankTable(subTable(members), infos, chain).map((row) => ({ ...row, group, groupRank: row.rank })),
  );
  // Rates are used because groups may differ in size: 2 wins of 2 stand above 2 wins of 3. The
  // group index comes last and only matters when all else is equal.
  grouped.sort(
    (a, b) =>
      a.groupRank - b.groupRank ||
      winRate(b.standing) - winRate(a.standing) ||
      gameDiffPerMatch(b.standing) - gameDiffPerMatch(a.standing) ||
      compareBySeedNameId(infoOf(a.playerId), infoOf(b.playerId)) ||
      a.group - b.group,
  );

  const inGroup = new Set(groups.flat());
  const others = [...table.keys()].filter((id) => !inGroup.has(id));
  const merged: StandingsEntry[] = [...grouped, ...rankTable(subTable(others), infos, chain)];
  // Until here `rank` was the place within a group or among those without one; now it runs through
  // the whole list.
  return merged.map((row, index) => ({ ...row, rank: index + 1 }));
}

/** Head-to-head counts only among the ids still tied at this level. */
export function orderTiedByChain(
  ids: readonly string[],
  chain: readonly TiebreakKey[],
  level: number,
  table: StandingsTable,
  infoById: ReadonlyMap<string, RankInfo>,
): string[] {
  const infoOf = (id: string) => infoById.get(id) ?? { id };
  const key = chain[level];
  if (ids.length < 2 || key === undefined) return [...ids].sort((a, b) => compareBySeedNameId(infoOf(a), infoOf(b)));
  const tiedSet = new Set(ids);
  // Each band goes on with the next key and only its own ids. If four are tied and one drops out
  // on the first key, head-to-head as the second key counts just the matches among the other
  // three.
  const bands = bandsByValue(ids, (id) => tiebreakValue(key, table, id, ids, tiedSet));
  return bands.flatMap(({ items }) => orderTiedByChain(items, chain, level + 1, table, infoById));
}

/** What decides when everything else is equal; entries without a seed come last. */
export function compareBySeedNameId(a: RankInfo, b: RankInfo): number {
  const [seedA, seedB] = [a.seed ?? Infinity, b.seed ?? Infinity];
  // Compared before subtracting, because Infinity - Infinity is NaN, and two entries without a
  // seed would never reach the names.
  if (seedA !== seedB) return seedA - seedB;
  return compareTexts(a.displayName ?? a.id, b.displayName ?? b.id) || compareTexts(a.id, b.id);
}

/**
 * A draw adds to the matches but not to the wins: one win and one draw give 0.5, the same as one
 * win and one loss.
 */
function winRate({ wins, losses, draws }: Standing): number {
  const counted = wins + losses + draws;
  return counted === 0 ? 0 : wins / counted;
}

function gameDiffPerMatch(standing: Standing): number {
  const { wins, losses, draws, walkovers = 0, gamePointsFor, gamePointsAgainst } = standing;
  // Walkovers are in the wins and losses but don't count as matches here. With 3 wins, one of them
  // a walkover, and a difference of +6 the result is 3, not 2. Whoever has nothing but walkovers
  // gets 0 instead of a division by zero.
  const counted = wins + losses + draws - walkovers;
  return counted <= 0 ? 0 : (gamePointsFor - gamePointsAgainst) / counted;
}
