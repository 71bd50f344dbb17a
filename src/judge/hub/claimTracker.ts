/** So long a judge keeps a match after a write that the app sent around the closed page. */
export const CLAIM_WRITE_LIFE_MS = 120_000;
const MAX_ENTRIES = 512;

type ClaimWrite = { m: string; j: string; t: number };
/** Match, judge, time of the last write. */
export type SavedClaimWrite = [matchId: string, judgeId: string, at: number];

const isId = (value: unknown): value is string => typeof value === 'string' && value !== '';
const keyOf = (m: string, j: string) => JSON.stringify([m, j]);

/**
 * When each judge's app last wrote for a match while the judge's page was closed. Such a phone isn't on the channel, yet
 * its judge is still at the table.
 */
export function createClaimTracker(life = CLAIM_WRITE_LIFE_MS, cap = MAX_ENTRIES) {
  /** The oldest first. */
  let writes = new Map<string, ClaimWrite>();

  function prune(now: number) {
    for (const [key, { t }] of writes) {
      if (writes.size <= cap && now - t < life) return;
      writes.delete(key);
    }
  }

  function pruneAboveCap(now: number) {
    if (writes.size > cap) prune(now);
  }

  return {
    note(m: string, j: string, now: number) {
      if (!isId(m) || !isId(j)) return;
      const key = keyOf(m, j);
      writes.delete(key);
      writes.set(key, { m, j, t: now });
      pruneAboveCap(now);
    },

    /** How long the judge still keeps the match, in ms. */
    left(m: string, j: string, now: number): number {
      const write = writes.get(keyOf(m, j));
      return write ? Math.max(0, life - (now - write.t)) : 0;
    },

    dump: (now: number): SavedClaimWrite[] =>
      [...writes.values()].filter(({ t }) => now - t < life).map(({ m, j, t }) => [m, j, t]),

    /** Adds what was saved before a reload; the newer write of a pair counts. */
    load(saved: unknown, now: number) {
      if (!Array.isArray(saved)) return;
      const merged = new Map(writes);
      for (const item of saved as unknown[]) {
        if (!Array.isArray(item)) continue;
        const [m, j, at] = item as unknown[];
        if (!isId(m) || !isId(j) || typeof at !== 'number' || !Number.isFinite(at)) continue;
        const t = Math.min(at, now);
        const key = keyOf(m, j);
        if (now - t < life && t > (merged.get(key)?.t ?? -Infinity)) merged.set(key, { m, j, t });
      }
      writes = new Map([...merged].sort(([, x], [, y]) => x.t - y.t));
      pruneAboveCap(now);
    },
  };
}

export type ClaimTracker = ReturnType<typeof createClaimTracker>;

/** Whether the judge counts as offline on the match. */
export function isClaimWriteExpired(isPresent: boolean, tracker: ClaimTracker, m: string, j: string, now: number) {
  return !isPresent && tracker.left(m, j, now) === 0;
}
