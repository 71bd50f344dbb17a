import type { HubHash, PresentJudge } from '../../channel/messages';

export type OtherLaptop = { label: string; judges: number };

/** What people call a laptop: the QR card of each one shows its own. */
export const laptopLabel = (hash: HubHash) => hash.slice(0, 4).toUpperCase();

/** The other laptops that judges score on, the busiest first. `elsewhere`: the judges that aren't this desk's. */
export function otherLaptops(elsewhere: readonly PresentJudge[]): OtherLaptop[] {
  const reached = elsewhere.filter(({ own }) => own);
  const counts = new Map<HubHash, number>();
  for (const { hk } of reached.length > 0 ? reached : elsewhere) if (hk) counts.set(hk, (counts.get(hk) ?? 0) + 1);
  return [...counts]
    .map(([hash, judges]) => ({ label: laptopLabel(hash), judges }))
    .sort((x, y) => y.judges - x.judges);
}

/** The laptops whose judges don't reach them. */
export function absentLaptops(elsewhere: readonly PresentJudge[]): HubHash[] {
  return [...new Set(elsewhere.flatMap(({ hk, own }) => (hk && !own ? hk : [])))].sort();
}
