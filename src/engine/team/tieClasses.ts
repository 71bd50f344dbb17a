import { activeRows, type TeamStandingsEntry, type TeamStandingsGroup } from './teamStandings';

/** What hangs on a tie: the title, a seed, a place in the knockout, or only the places below. */
export type TieClass = 'first' | 'seed' | 'cut' | 'places';

/** The tie that spans places k and k + 1 of the group, counted from 1. */
export function tieAcross(
  group: TeamStandingsGroup,
  k: number,
): { key: string; rows: TeamStandingsEntry[]; open: boolean } | null {
  const rows = activeRows(group);
  const [above, below] = [rows[k - 1], rows[k]];
  const key = above?.tieKey;
  if (!below || key === undefined || below.tieKey !== key) return null;
  return { key, rows: rows.filter((row) => row.tieKey === key), open: Boolean(above?.tied && below.tied) };
}

export function isOpenTieAt(group: TeamStandingsGroup, k: number): boolean {
  return tieAcross(group, k)?.open ?? false;
}

/** `cutPlace`: the first place (from 0) that only some groups send to the knockout. */
export function tieClasses(
  group: TeamStandingsGroup,
  perGroup: number,
  singleTable: boolean,
  cutPlace: number | null = null,
): Map<string, TieClass> {
  const ties = new Map<string, { first: number; last: number; qualifying: boolean[] }>();
  activeRows(group).forEach(({ tieKey, qualifies }, index) => {
    if (tieKey === undefined) return;
    const tie = ties.get(tieKey) ?? { first: index, last: index, qualifying: [] };
    tie.last = index;
    tie.qualifying.push(qualifies);
    ties.set(tieKey, tie);
  });
  return new Map(
    [...ties].map(([key, { first, last, qualifying }]): [string, TieClass] => {
      if (singleTable) return [key, first === 0 ? 'first' : 'places'];
      const all = qualifying.every(Boolean);
      const some = qualifying.some(Boolean);
      if (some && !all) return [key, 'cut'];
      if (last >= perGroup) return [key, first < perGroup ? 'cut' : 'places'];
      if (!some) return [key, 'places'];
      return [key, cutPlace !== null && last >= cutPlace ? 'cut' : 'seed'];
    }),
  );
}
