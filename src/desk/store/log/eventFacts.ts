import type { AuditRecord, ReplayResult, StepBackMark } from '../../../engine/fold/replayOpLog';
import { isRefusedByWalkover } from '../../../engine/fold/walkovers';
import { GHOST_ID, type EventState } from '../../../engine/model/event';
import type { Op } from '../../../engine/ops/op';
import { knockoutDraw } from '../../../engine/ops/builtOnMarker';
import { compareOps } from '../../../engine/ops/compareOps';
import { isResultOp } from '../../../engine/ops/opKinds';
import { isOutOfEvent, isTeamEvent } from '../../../engine/model/findInEvent';
import { isDecidedWithoutKnockout } from '../../../engine/pairing/eventShape';
import { decidingMatch } from '../../../engine/bracket/championAndRunnerUp';
import { noShows } from '../../../engine/bracket/noShows';
import { rankStandings } from '../../../engine/standings/rankStandings';
import { matchesChangedByLateOps } from '../../../engine/salvage/matchesChangedByLateOps';
import { refusedPairingsByMatch, salvageKindOf, type SalvageKind } from '../../../engine/salvage/refusedPairings';
import { lostRounds, type LostRounds } from '../../../engine/salvage/lostRounds';
import { lostMatches, salvageOrphanedResults } from '../../../engine/salvage/salvageOrphanedResults';
import { rememberWith } from '../../../shared/rememberWith';
import type { LocalEventRecord } from '../device/eventRecord';

/**
 * It has its champion, or its standings have decided it. Teams end with their crown only: the organizer settles a tie.
 * Results can still be corrected, and one more round or a knockout makes it go on.
 */
export function isEventOver({ tournament, championId }: Pick<ReplayResult, 'tournament' | 'championId'>) {
  return Boolean(championId) || (!isTeamEvent(tournament) && isDecidedWithoutKnockout(tournament));
}

/** A Swiss round that was taken back and waits to be paired again. */
export type PendingStepBack = {
  roundNumber: number;
  roundId: string;
  byMe: boolean;
  opLamport: number;
  opId: string;
};

export function pendingStepBackOf(fold: ReplayResult, deviceId: string): PendingStepBack | null {
  const mark: StepBackMark | undefined = fold.stepBacks?.at(-1);
  const { rounds, config } = fold.tournament;
  if (!mark || fold.championId || mark.roundNumber > config.swissRounds) return null;
  const movedOn = rounds.some((round) => round.stage === 'knockout' || round.roundNumber === mark.roundNumber);
  if (movedOn) return null;
  const { roundNumber, roundId, lamport, opId } = mark;
  return { roundNumber, roundId, byMe: mark.deviceId === deviceId, opLamport: lamport, opId };
}

/** The standings that screens show: without the ghost and those who never played. */
export const rankedOf = rememberWith((event: EventState) =>
  rankStandings(event, { exclude: [GHOST_ID, ...noShows(event)] }),
);

/** Results of the newest round that were corrected after the step back. */
export function stepBackFixesOf(fold: ReplayResult, ops: Op[], deviceId: string) {
  const mark = fold.stepBacks?.at(-1);
  return mark && pendingStepBackOf(fold, deviceId) ? matchesChangedByLateOps(fold.tournament, ops, mark) : [];
}

/** Pairings that were refused, and results that reached no match, or a walkover. */
const isLost = (record: AuditRecord) =>
  record.action === 'structural_conflict' || record.action === 'orphan' || isRefusedByWalkover(record);

/** The ops that an audit reports as lost, by id. */
function reportedOps(fold: ReplayResult, ops: Op[]): Map<string, Op> {
  const reported = new Set(fold.audit.filter(isLost).map((record) => record.opId));
  return new Map(ops.filter((op) => reported.has(op.opId)).map((op) => [op.opId, op]));
}

const lostRoundsIn = rememberWith((fold: ReplayResult) => {
  let known: { lost: LostRounds | null } | null = null;
  return ({ base, ops }: LocalEventRecord) => (known ??= { lost: lostRounds(fold, base, ops) }).lost;
});

/** Rounds of a 1v1 event that another laptop played on from, and that can come back. Its log may be folded for it. */
export const lostRoundsOf = (fold: ReplayResult, record: LocalEventRecord) => lostRoundsIn(fold)(record);

export const lostMatchesOf = (fold: ReplayResult, ops: Op[]) => lostMatches(fold, reportedOps(fold, ops));

/** Battles that were scored and count nowhere. */
export function notCountedOf(fold: ReplayResult, ops: Op[]) {
  const hasLost = fold.audit.some((record) => record.action === 'structural_conflict' || isRefusedByWalkover(record));
  return fold.steppedBack || fold.unpaired || hasLost ? salvageOrphanedResults(fold, reportedOps(fold, ops)) : [];
}

const refusedPairings = rememberWith((ops: Op[]) => {
  let known: { fold: ReplayResult; refused: ReturnType<typeof refusedPairingsByMatch> } | null = null;
  return (fold: ReplayResult) => {
    if (known?.fold !== fold) {
      known = { fold, refused: refusedPairingsByMatch(fold, reportedOps(fold, ops)) };
    }
    return known.refused;
  };
});

const pairedMatchIds = rememberWith((ops: Op[]) => {
  const ids = new Set<unknown>();
  for (const { type, payload } of ops) {
    if (type !== 'PAIR_ROUND' || !Array.isArray(payload.pairings)) continue;
    for (const pairing of payload.pairings as ({ matchId?: unknown } | null)[]) ids.add(pairing?.matchId);
  }
  return ids;
});

/** Whether some pairing, accepted or not, ever held the match. */
export const wasEverPaired = (ops: Op[], matchId: string) => pairedMatchIds(ops).has(matchId);

/** Why a match id that a phone still names is gone. */
export function matchGoneKindOf(fold: ReplayResult, ops: Op[], matchId: string): SalvageKind | null {
  const refused = refusedPairings(ops)(fold);
  return salvageKindOf(matchId, fold.steppedBack, refused, wasEverPaired(ops, matchId)) ?? null;
}

export const isSoloDesk = (ops: Op[], deviceId: string) => ops.every((op) => op.deviceId === deviceId);

export const isSoloRegistrar = (ops: Op[], deviceId: string) =>
  ops.every((op) => op.type !== 'REGISTER_PLAYER' || op.deviceId === deviceId);

/**
 * Whom a laptop crowned before the present champion: two may have done it in the same minute, each from its own final.
 * Null once the result of the final was saved after the last crown.
 */
export function rivalChampionOf({ championId, tournament, audit }: ReplayResult, ops: Op[]): string | null {
  if (championId === null) return null;
  const refused = new Set(audit.filter(({ action }) => action !== 'result_conflict').map(({ opId }) => opId));
  const finalId = decidingMatch(tournament)?.id;
  const isCrown = ({ type }: Op) => type === 'CROWN_CHAMPION';
  const isOfFinal = ({ type, payload }: Op) => isResultOp(type, payload) && payload.matchId === finalId;
  const kd = knockoutDraw(tournament);
  // Whose crown another laptop's correction has undone was cheered all the same, unless it had won another final.
  const hasCounted = (op: Op) => !refused.has(op.opId) || (isCrown(op) && op.payload.kd === kd);
  const decisions = ops.filter((op) => (isCrown(op) || isOfFinal(op)) && hasCounted(op)).sort(compareOps);
  if (!decisions.at(-1) || !isCrown(decisions.at(-1)!)) return null;
  const crown = decisions.findLast((op) => isCrown(op) && op.payload.playerId !== championId);
  const rivalId = crown ? String(crown.payload.playerId) : null;
  return rivalId !== null && isOutOfEvent(tournament, rivalId) ? null : rivalId;
}

/** What two laptops did not agree on: a result, a crown, or with neither of them a round that was refused. */
export type OpenConflict = Pick<AuditRecord, 'opId' | 'detail'> & {
  matchId: string | null;
  /** Whose crown doesn't stand, since another laptop had corrected or replaced what it rested on. */
  crownedId: string | null;
};

/**
 * A result that was saved after a conflict settles it, and the end of the event a crown that was refused. So does a round
 * that stands by now, or can come back: for its own refused pairing, and for what was built on it, as a crown. Who won a
 * knockout that gave way is told where another champion stands, too: they may have been crowned without knowing of it.
 */
export function openConflictsOf(fold: ReplayResult, ops: Op[], lost: LostRounds | null): OpenConflict[] {
  const records = fold.audit.filter(({ action }) => action === 'result_conflict' || action === 'structural_conflict');
  if (records.length === 0) return [];
  const byId = new Map(ops.map((op) => [op.opId, op]));
  const lastResults = new Map<unknown, string>();
  for (const opId of fold.appliedOpIds) {
    const op = byId.get(opId);
    if (op && isResultOp(op.type, op.payload)) lastResults.set(op.payload.matchId, opId);
  }
  // A first round that can come back replaces the one that stands.
  const rounds = [...(lost?.rounds ?? []), ...fold.tournament.rounds];
  const standing = new Set<unknown>(rounds.map(({ id }) => id));
  const kd = knockoutDraw({ ...fold.tournament, rounds });
  const { championId } = fold;
  return records.flatMap(({ opId, action, detail }) => {
    const { type, payload = {} } = byId.get(opId) ?? {};
    const roundId = type === 'PAIR_ROUND' ? payload.roundId : (payload.after ?? payload.r1);
    const isOtherDraw = payload.kd !== undefined && payload.kd !== kd;
    if (action === 'structural_conflict' && standing.has(roundId) && !isOtherDraw) return [];
    const matchId = action === 'result_conflict' ? String(payload.matchId) : null;
    const isCrown = type === 'CROWN_CHAMPION';
    const isOvertaken = isOtherDraw && championId !== null && championId !== payload.playerId;
    const isSettled = isCrown
      ? isEventOver(fold) && !isOvertaken
      : matchId !== null && lastResults.get(matchId) !== opId;
    return isSettled ? [] : [{ opId, detail, matchId, crownedId: isCrown ? String(payload.playerId) : null }];
  });
}
