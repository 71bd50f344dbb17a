import { replayMatch, type RecordedMatch, type ReplayResult } from '../fold/replayOpLog';
import { isRefusedByWalkover } from '../fold/walkovers';
import type { UnpairedMatch } from '../fold/fold';
import type { Match } from '../model/event';
import { newMatch } from '../model/newMatch';
import { checkedPayload } from '../ops/formats';
import { isDeskJudge, liveTaps } from '../ops/liveTaps';
import type { Op } from '../ops/op';
import { isResultOrTapOp } from '../ops/opKinds';
import { matchResult } from '../standings/matchResult';
import { boardTally, hasBoards } from '../team/boardRules';
import { playedWalkovers } from './playedWalkovers';
import { refusedPairingsByMatch, type SalvageCause } from './refusedPairings';
import { hasAnyScore, isByeLike } from './stepBack';

/** A result that reached a match which the event doesn't hold, or holds as a walkover. */
export type SalvagedResult = {
  matchId: string;
  /** "knockout": another laptop had paired the knockout, or its next round. */
  kind: SalvageCause | 'walkover' | 'knockout';
  roundNumber: number;
  playerAId: string;
  playerBId: string | null;
  a: number;
  b: number;
  final: boolean;
  judges: string[];
};

/** Such a match, with all that reached it. */
export type LostMatch = RecordedMatch & Pick<SalvagedResult, 'kind' | 'roundNumber'>;

const ORPHAN_PREFIX = 'no match ';

/** `opsById` needs only the ops that the audit reports as refused. */
export function salvageOrphanedResults(replay: ReplayResult, opsById: ReadonlyMap<string, Op>): SalvagedResult[] {
  const { scoring } = replay.tournament.config;
  const lost = [...lostMatches(replay, opsById), ...playedWalkovers(replay, opsById)];
  return lost.flatMap(({ match, note, kind, roundNumber }): SalvagedResult[] => {
    const { id: matchId, playerAId, playerBId, games } = match;
    const { aGamePoints, bGamePoints } = matchResult(match, scoring);
    const final = match.status === 'final';
    // Boards may be recorded before anybody sets the result.
    const tally = boardTally(note ?? {});
    const isTallied = !final && tally[0] + tally[1] > aGamePoints + bGamePoints;
    const [a, b] = isTallied ? tally : [aGamePoints, bGamePoints];
    if (a <= 0 && b <= 0 && games.length === 0 && !final) return [];
    return [{ matchId, kind, roundNumber, playerAId, playerBId, a, b, final, judges: judgeLabels(match) }];
  });
}

export function lostMatches(replay: ReplayResult, opsById: ReadonlyMap<string, Op>): LostMatch[] {
  const candidates = findCandidates(replay, opsById);
  if (candidates.size === 0) return [];
  const orphans = new Map<unknown, Op[]>();
  const refused = new Map<unknown, Op[]>();
  for (const record of replay.audit) {
    const op = opsById.get(record.opId);
    if (!op || !isSalvageableOp(op)) continue;
    const { matchId } = op.payload;
    if (record.detail === ORPHAN_PREFIX + String(matchId)) orphans.set(matchId, [...(orphans.get(matchId) ?? []), op]);
    else if (isRefusedByWalkover(record)) refused.set(matchId, [...(refused.get(matchId) ?? []), op]);
  }
  return [...candidates].map(([matchId, lost]) => {
    const { match } = lost;
    // Nobody played a walkover, unless a laptop that had not heard of it has the result.
    const start = match.wo ? { ...lost, match: newMatch(replay.tournament, match) } : lost;
    const ops = [...((match.wo && refused.get(matchId)) || []), ...(orphans.get(matchId) ?? [])];
    return ops.length > 0 ? { ...start, ...replayMatch(replay.tournament, start, ops) } : start;
  });
}

function findCandidates(replay: ReplayResult, opsById: ReadonlyMap<string, Op>): Map<string, LostMatch> {
  const { tournament, steppedBack = {}, unpaired = {} } = replay;
  const present = new Map(tournament.rounds.flatMap((round) => round.matches.map((match) => [match.id, match])));
  const candidates = new Map<string, LostMatch>();
  // Teams that are paired again have the match that they had. It holds nothing of the first one until somebody scores.
  const isScored = (matchId: string) => {
    const standing = present.get(matchId);
    return standing && !standing.wo && (hasAnyScore(standing) || hasBoards(tournament, standing));
  };
  // To whoever scored there a first round that was shuffled again is a round taken back.
  for (const [matchId, { match, roundNumber, note }] of Object.entries<UnpairedMatch>({
    ...unpaired,
    ...steppedBack,
  })) {
    if (isByeLike(match) || isScored(matchId)) continue;
    candidates.set(matchId, { kind: 'stepback', roundNumber, match, note });
  }
  for (const [matchId, refused] of refusedPairingsByMatch(replay, opsById)) {
    const { opId, stage, roundNumber, playerAId, playerBId, cause } = refused;
    if (candidates.has(matchId) || isScored(matchId) || playerBId === null || isByeLike(refused)) continue;
    const paired = { id: matchId, roundId: `refused:${opId}`, tableNo: null, playerAId, playerBId, isBye: false };
    const kind = stage === 'knockout' && cause === 'refused' ? stage : cause;
    candidates.set(matchId, { kind, roundNumber, match: newMatch(tournament, paired) });
  }
  return candidates;
}

/** Of live scores, only those that hold points. */
function isSalvageableOp(op: Op): boolean {
  if (isResultOrTapOp(op.type, op.payload) || op.type === 'TEAM_NOTE') return true;
  const score = op.type === 'SET_RESULT' ? checkedPayload(op, 'SET_RESULT') : null;
  if (!score || score.claim || score.claimOnly || score.release) return false;
  return score.aPoints + score.bPoints > 0;
}

function judgeLabels(match: Match): string[] {
  const labels = liveTaps(match).map(({ judgeId }) => {
    if (isDeskJudge(judgeId)) return 'a laptop desk';
    const { claimedBy } = match;
    return judgeId && claimedBy?.id === judgeId && claimedBy.name ? claimedBy.name : 'a phone judge';
  });
  return [...new Set(labels)];
}
