import { AWARD_CATALOG, type AwardKey } from '../../engine/stats/awardCatalog';

/** An award as it comes with a player's profile. */
export type AwardRow = {
  /** The award's key; a newer server may know more of them than this page. */
  k: string;
  /** The event: its key, name and date. */
  t: string;
  e: string;
  d: string | null;
  /** Not final yet. */
  p: boolean;
};

export type AwardGroup = { key: string; e: string; d: string | null; aw: { k: AwardKey; p: boolean }[] };

export function isAwardKey(key: string): key is AwardKey {
  return Object.hasOwn(AWARD_CATALOG, key);
}

/** The awards event by event, in the order in which the events first appear. */
export function groupAwards(rows: readonly AwardRow[] | null | undefined): AwardGroup[] {
  const groups = new Map<string, AwardGroup>();
  for (const { k, t, e, d, p } of rows ?? []) {
    if (!isAwardKey(k)) continue;
    const group = groups.get(t) ?? { key: t, e, d, aw: [] };
    groups.set(t, group);
    group.aw.push({ k, p });
  }
  return [...groups.values()];
}
