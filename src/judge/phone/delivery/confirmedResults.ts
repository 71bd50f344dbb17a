const LASTS_MS = 30_000;

type Confirmed = { cid: string; a: number; b: number; ackAt?: number };

/** The results this judge confirmed, one for each match, while a list may still show the match open. */
export function createConfirmedResults() {
  const byMatch = new Map<string, Confirmed>();

  return {
    of: (matchId: string | null): Confirmed | null => (matchId && byMatch.get(matchId)) || null,
    sent: (matchId: string, result: Confirmed) => void byMatch.set(matchId, result),
    /** It did not count, or was refused. */
    drop(cid: string) {
      for (const [matchId, result] of byMatch) if (result.cid === cid) byMatch.delete(matchId);
    },
    acked(cid: string, now: number) {
      for (const result of byMatch.values()) if (result.cid === cid) result.ackAt ??= now;
    },
    /** A match that is open in a list from after its result was opened again at the desk, or by another judge. */
    listed(openIds: ReadonlySet<string>, now: number, isInList: (cid: string) => boolean | undefined) {
      for (const [matchId, { cid, ackAt }] of byMatch) {
        const isOver = ackAt !== undefined && (isInList(cid) ?? now - ackAt >= LASTS_MS);
        if (isOver || !openIds.has(matchId)) byMatch.delete(matchId);
      }
    },
    undone: (matchId: string) => void byMatch.delete(matchId),
  };
}
