import { replayMatch, type ReplayResult } from '../fold/replayOpLog';
import type { Match } from '../model/event';
import { newMatch } from '../model/newMatch';
import { isDeskJudge, liveTaps } from '../ops/liveTaps';
import type { Op } from '../ops/op';
import { isResultOrTapOp } from '../ops/opKinds';
import { matchResult } from '../standings/matchResult';
import { refusedPairingsByMatch, salvageCauseOf, type SalvageCause } from './refusedPairings';
import { isByeLike } from './stepBack';

/** A result that reached a match which the event doesn't hold. */
export type SalvagedResult = {
  matchId: string;
  kind: SalvageCause;
  roundNumber: number;
  playerAId: string;
  playerBId: string | null;
  a: number;
  b: number;
  final: boolean;
  judges: string[];
};

type Candidate = { kind: SalvageCause; roundNumber: number; start: Match; ops: Op[] };

const ORPHAN_PREFIX = 'no match ';

/** `opsById` needs only the ops that the audit reports as structural conflicts and orphans. */
export function salvageOrphanedResults(replay: ReplayResult, opsById: ReadonlyMap<string, Op>): SalvagedResult[] {
  const candidates = findCandidates(replay, opsById);
  if (candidates.size === 0) return [];
  for (const { opId, action, detail } of replay.audit) {
    if (action !== 'orphan' || !detail.startsWith(ORPHAN_PREFIX)) continue;
    const op = opsById.get(opId);
    if (op && isSalvageableResultOp(op)) candidates.get(detail.slice(ORPHAN_PREFIX.length))?.ops.push(op);
  }

  const { tournament } = replay;
  const salvaged: SalvagedResult[] = [];
  for (const [matchId, { kind, roundNumber, start, ops }] of candidates) {
    const match = ops.length > 0 ? replayMatch(tournament, start, ops) : start;
    const { aGamePoints: a, bGamePoints: b } = matchResult(match, tournament.config.scoring);
    const final = match.status === 'final';
    if (a <= 0 && b <= 0 && match.games.length === 0 && !final) continue;
    const { playerAId, playerBId } = match;
    salvaged.push({ matchId, kind, roundNumber, playerAId, playerBId, a, b, final, judges: judgeLabels(match) });
  }
  return salvaged;
}

function findCandidates(replay: ReplayResult, opsById: ReadonlyMap<string, Op>): Map<string, Candidate> {
  const { tournament, audit, steppedBack = {}, unpaired = {}, stepBacks } = replay;
  const present = new Set(tournament.rounds.flatMap((round) => round.matches.map((match) => match.id)));
  const candidates = new Map<string, Candidate>();
  // To whoever scored there a first round that was shuffled again is a round taken back.
  for (const [matchId, { match, roundNumber }] of Object.entries({ ...unpaired, ...steppedBack })) {
    if (present.has(matchId) || isByeLike(match)) continue;
    candidates.set(matchId, { kind: 'stepback', roundNumber, start: match, ops: [] });
  }
  for (const [matchId, refused] of refusedPairingsByMatch(audit, opsById, stepBacks)) {
    const { opId, roundNumber, playerAId, playerBId } = refused;
    if (candidates.has(matchId) || present.has(matchId) || playerBId === null || isByeLike(refused)) continue;
    const paired = { id: matchId, roundId: `refused:${opId}`, tableNo: null, playerAId, playerBId, isBye: false };
    const start = newMatch(tournament, paired);
    candidates.set(matchId, { kind: salvageCauseOf(refused), roundNumber, start, ops: [] });
  }
  return candidates;
}

/** Of live scores, only those that hold points. */
function isSalvageableResultOp({ type, payload }: Op): boolean {
  if (isResultOrTapOp(type, payload)) return true;
  if (type !== 'SET_RESULT') return false;
  const { claim, claimOnly, release, aPoints, bPoints } = payload;
  return (
    !claim && !claimOnly && !release && [aPoints, bPoints].some((points) => typeof points === 'number' && points > 0)
  );
}

function judgeLabels(match: Match): string[] {
  const labels = liveTaps(match).map(({ judgeId }) => {
    if (isDeskJudge(judgeId)) return 'a laptop desk';
    const { claimedBy } = match;
    return judgeId && claimedBy?.id === judgeId && claimedBy.name ? claimedBy.name : 'a phone judge';
  });
  return [...new Set(labels)];
}
