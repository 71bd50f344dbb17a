import { replayMatch, type ReplayResult } from '../fold/replayOpLog';
import { isRefusedByWalkover } from '../fold/walkovers';
import { newMatch } from '../model/newMatch';
import type { Op } from '../ops/op';
import type { LostMatch } from './salvageOrphanedResults';

/**
 * Matches that were played to the end while another laptop dropped one of the two: they stand as walkovers, until that
 * entry is back and somebody enters the result again.
 */
export function playedWalkovers({ tournament, audit }: ReplayResult, opsById: ReadonlyMap<string, Op>): LostMatch[] {
  const refused = new Map<unknown, Op[]>();
  for (const record of audit) {
    const op = isRefusedByWalkover(record) ? opsById.get(record.opId) : undefined;
    if (op) refused.set(op.payload.matchId, [...(refused.get(op.payload.matchId) ?? []), op]);
  }
  if (refused.size === 0) return [];
  return tournament.rounds.flatMap(({ roundNumber, matches }) =>
    matches.flatMap((match): LostMatch[] => {
      const ops = refused.get(match.id);
      if (!ops || (match.status === 'final' && !match.wo)) return [];
      const played = replayMatch(tournament, { match: newMatch(tournament, match) }, ops);
      return played.match.status === 'final' ? [{ ...played, kind: 'walkover', roundNumber }] : [];
    }),
  );
}
