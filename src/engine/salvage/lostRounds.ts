import { hasMissedWalkovers } from '../fold/pairRound';
import { isRoundOnePairing } from '../fold/readConcurrency';
import { replayOpLog, type ReplayResult } from '../fold/replayOpLog';
import { isInPlay } from '../fold/roundOps';
import type { EventHeader, EventState, Match, Round } from '../model/event';
import {
  findMatch,
  hasKnockout,
  isTeamEvent,
  isWinnersRoundOne,
  latestSwissRound,
  roundOneId,
  walkoverIds,
} from '../model/findInEvent';
import { compareOps, isLaterOp } from '../ops/compareOps';
import { checkedPayload, type Payload } from '../ops/formats';
import type { Op } from '../ops/op';
import { isResultOp } from '../ops/opKinds';
import { isDrawPlayedOn } from './lostRoundOne';
import { playedWalkovers } from './playedWalkovers';
import { isByeLike } from './stepBack';

/** What one laptop took back, or replaced, while another one, without network, played on from it. */
export type LostRounds = {
  /** In the order in which they were paired. */
  rounds: Round[];
  /**
   * Of rounds that stand. Another laptop had dropped somebody who played them, and they are walkovers so far; or it had
   * brought their round back with an older score.
   */
  results: Match[];
  /** Rounds were brought back before, and another laptop played on without having heard of it. */
  isAgain: boolean;
  /** The event as it would be with them. */
  kept: ReplayResult;
  /** A new round 1 that nobody has played in: it gives way. */
  standIn: Round | null;
  /** The last op of what keeps them away; every laptop that knows as much names the same one. */
  pressId: string;
};

type Log = { fold: ReplayResult; ops: readonly Op[] };
type Pairing = { op: Op; pairing: Payload<'PAIR_ROUND'> };

/**
 * The rounds of a 1v1 event that can come back. The log without the press tells them: whoever collects them by what they
 * were built on mixes the rounds of two laptops that both played on.
 */
export function lostRounds(fold: ReplayResult, header: EventHeader, ops: readonly Op[]): LostRounds | null {
  const { tournament: event, audit, unpaired, stepBacks } = fold;
  const mayHaveLost = unpaired || stepBacks || audit.some(({ action }) => action === 'structural_conflict');
  if (isTeamEvent(event) || !mayHaveLost) return null;

  const original = withoutCopies({ fold, ops }, header);
  let kept: Log = original ?? { fold, ops };
  // Several laptops may each have taken something back, or have brought it back.
  for (let next: Log | null = kept; next; next = withoutPress(kept, header) ?? withoutCopies(kept, header)) kept = next;
  if (kept.fold === fold) return null;
  // Whoever was dropped meanwhile may have played on.
  const byId = new Map(kept.ops.map((op) => [op.opId, op]));
  const played = new Map(playedWalkovers(kept.fold, byId).map(({ match }) => [match.id, match]));
  const keptRounds = kept.fold.tournament.rounds.map((round) => ({
    ...round,
    matches: round.matches.map((match) => played.get(match.id) ?? match),
  }));
  const standing = new Set(event.rounds.map(({ id }) => id));
  const rounds = keptRounds.filter(({ id }) => !standing.has(id));
  const isRoundRobinOver = hasKnockout(event) || fold.championId !== null;
  const results = keptRounds.flatMap(({ matches }) =>
    matches.filter((match) => {
      const now = findMatch(event, match.id);
      return now && !(now.wo && isRoundRobinOver) && isOutdated(now, match);
    }),
  );
  if (rounds.length + results.length === 0) return null;
  const isRoundOneLost = rounds.some(({ id }) => id === roundOneId(kept.fold.tournament));
  const standIn = isRoundOneLost ? (event.rounds[0] ?? null) : null;
  const keptOps = new Set(kept.ops);
  const pressId = ops
    .filter((op) => !keptOps.has(op))
    .sort(compareOps)
    .at(-1)!.opId;
  return { rounds, results, isAgain: original !== null, kept: kept.fold, standIn, pressId };
}

/** A final never gives way to an open match. */
function isOutdated(now: Match, recorded: Match): boolean {
  const isReopened = now.status === 'final' && recorded.status !== 'final';
  const scoreOf = ({ status, pointsA = 0, pointsB = 0 }: Match) => [status === 'final', pointsA, pointsB].join();
  return !recorded.wo && !isReopened && scoreOf(now) !== scoreOf(recorded);
}

/**
 * The log as if nobody had brought anything back; null when nobody has. Rounds that came back are paired again at its end:
 * what another laptop enters before it hears of that comes before them, and reaches no match.
 */
function withoutCopies({ fold: { tournament }, ops }: Log, header: EventHeader): Log | null {
  const standing = new Set<unknown>(tournament.rounds.map(({ id }) => id));
  const placeOf = ({ stage, bracket = 'winners', roundNumber }: Round | Payload<'PAIR_ROUND'>) =>
    `${stage} ${bracket} ${roundNumber}`;
  const taken = new Set(tournament.rounds.map(placeOf));
  const paired = new Set<string>();
  const replaced = new Set<unknown>();
  const copies: Op[] = [];
  for (const { op, pairing } of pairingsOf(ops)) {
    const { roundId, after } = pairing;
    if (paired.has(roundId)) copies.push(op);
    paired.add(roundId);
    // The pairs of a round robin don't come from the round before.
    const isBuiltOnReplaced = !tournament.phases && replaced.has(after);
    const isReplaced = isRoundOnePairing(pairing) || taken.has(placeOf(pairing)) || isBuiltOnReplaced;
    if (isReplaced && !standing.has(roundId)) replaced.add(roundId);
  }
  if (!copies.some(({ payload }) => standing.has(payload.roundId))) return null;

  // All that one press wrote has the same time. Where only results were missing, it paired no round.
  const pressOf = ({ deviceId, wallClock }: Op) => `${deviceId} ${wallClock}`;
  const isResultAgain = ({ payload }: Op) =>
    String(payload?.fc).endsWith(confirmIdOfCopy('', String(payload?.matchId)));
  const presses = new Set([...copies, ...ops.filter(isResultAgain)].map(pressOf));
  const isLeftOut = (op: Op) => {
    const roundId = op.payload?.roundId;
    const isObsolete = op.type === 'PAIR_ROUND' ? replaced.has(roundId) : isTakingBack(op) && standing.has(roundId);
    return isObsolete || presses.has(pressOf(op));
  };
  const rest = ops.filter((op) => !isLeftOut(op));
  return { fold: replayOpLog(header, rest), ops: rest };
}

/** Tells a result that is written again from one that somebody entered. */
export const confirmIdOfCopy = (pressId: string, matchId: string) => `${pressId} ${matchId}`;

const isTakingBack = ({ type }: Op) => type === 'UNPAIR_ROUND' || type === 'STEP_BACK_ROUND';

const pairingsOf = (ops: readonly Op[]) =>
  ops
    .filter(({ type }) => type === 'PAIR_ROUND')
    .sort(compareOps)
    .flatMap((op): Pairing[] => {
      const pairing = checkedPayload(op, 'PAIR_ROUND');
      return pairing ? [{ op, pairing }] : [];
    });

/** Folds the log without the first press that a laptop had not heard of when it played on; null when there is none. */
function withoutPress(log: Log, header: EventHeader): Log | null {
  const { fold, ops } = log;
  const event = fold.tournament;
  const refused = new Set(fold.audit.map(({ opId }) => opId));
  const pairings = pairingsOf(ops);
  const checked = new Set(event.rounds.map(({ id }) => id));
  for (const start of pairings) {
    const { roundId } = start.pairing;
    if (checked.has(roundId)) continue;
    checked.add(roundId);
    const started = startedUnaware(start, log, header);
    if (started) return started;
    const lost = mayComeBack(event, start.pairing) && pressAgainst(start, pairings, ops, refused);
    if (!lost) continue;
    const rest = ops.filter((op) => !lost.leftOut.has(op));
    const kept = replayOpLog(header, rest);
    const round = kept.tournament.rounds.find(({ id }) => id === roundId);
    const isPlayedOn = lost.isPairedOn || round?.matches.every(({ status }) => status === 'final');
    if (round && isPlayedOn) return { fold: kept, ops: rest };
  }
  return null;
}

/**
 * A knockout after a round robin is refused when another laptop had dropped somebody before its start, who left open
 * matches. Once it was played it counts as if its laptop had known.
 */
function startedUnaware({ op, pairing }: Pairing, { fold, ops }: Log, header: EventHeader): Log | null {
  const { roundId } = pairing;
  const isRefused = fold.audit.some((record) => record.opId === op.opId && hasMissedWalkovers(record));
  if (!isRefused || !isDrawPlayedOn(fold, pairing) || fold.tournament.rounds.some(isWinnersRoundOne)) return null;
  const before = ops.filter((other) => isLaterOp(op, other));
  const wo = walkoverIds(replayOpLog(header, before).tournament);
  const aware = ops.map((other) => (other === op ? { ...op, payload: { ...op.payload, wo } } : other));
  const kept = replayOpLog(header, aware);
  const started = kept.tournament.rounds.find(({ id }) => id === roundId);
  const isPlayedOn = hasKnockout(fold.tournament) || started?.matches.every(({ status }) => status === 'final');
  return started && isPlayedOn ? { fold: kept, ops: aware } : null;
}

/** Round 1 as long as nobody has played in another one, a later round until it is paired again. */
function mayComeBack(event: EventState, pairing: Payload<'PAIR_ROUND'>): boolean {
  const { rounds } = event;
  if (isRoundOnePairing(pairing)) {
    const isPlayed = (match: Match) => isInPlay(match) && !match.wo && !isByeLike(match);
    return rounds.length === 0 || (rounds.length === 1 && !rounds[0]!.matches.some(isPlayed));
  }
  const isNext = latestSwissRound(event)?.roundNumber === pairing.roundNumber - 1;
  return pairing.stage === 'swiss' && isNext && !hasKnockout(event);
}

/**
 * Only "Re-shuffle" is there for a round with results. Whoever pressed it may have typed much before, so that what others
 * entered later stands before it in the event's order: the clocks tell.
 */
function mayHaveKnown(press: Op, result: Op): boolean {
  const isReshuffle = press.type === 'UNPAIR_ROUND' && press.payload.bracket !== true;
  const isEnteredLater = Date.parse(result.wallClock) > Date.parse(press.wallClock);
  return isReshuffle && isLaterOp(press, result) && !isEnteredLater;
}

/** The order for another round 1, and whether a knockout follows a round robin. */
function isSetBeforeRounds(op: Op): boolean {
  if (op.type === 'RESEED') return !op.payload?.round;
  return op.type === 'SET_PHASES' && checkedPayload(op, 'SET_PHASES')?.patch.ko !== undefined;
}

/** What took a round away, or stands in its place, if a laptop went on with that round without having heard of it. */
function pressAgainst({ op: start, pairing }: Pairing, pairings: Pairing[], ops: readonly Op[], refused: Set<string>) {
  const { roundId } = pairing;
  const isRoundOne = isRoundOnePairing(pairing);
  const stood = pairings.findLast((one) => one.pairing.roundId === roundId && !refused.has(one.op.opId));
  const takenBack = ops
    .filter(isTakingBack)
    .filter((op) => op.payload?.roundId === roundId && (!stood || isLaterOp(op, stood.op)));
  // A round that never stood was taken back where its laptop still saw it.
  const press = takenBack.sort(compareOps).find(({ opId }) => !stood || !refused.has(opId));
  if (!press && !isRoundOne) return null;

  const isUnheard = (op: Op) => !press || (op.deviceId !== press.deviceId && !mayHaveKnown(press, op));
  const isPairedOn = pairings.some(({ op, pairing: { roundId: id, r1, after } }) => {
    const isBuiltOnIt = id !== roundId && (r1 === roundId || after === roundId);
    return isBuiltOnIt && refused.has(op.opId) && isUnheard(op);
  });
  const matchIds = new Set<unknown>(pairing.pairings.map(({ matchId }) => matchId));
  const isScored = (op: Op) => matchIds.has(op.payload?.matchId) && isResultOp(op.type, op.payload) && isUnheard(op);
  if (!isPairedOn && !ops.some(isScored)) return null;

  const leftOut = new Set(takenBack);
  if (isRoundOne) {
    for (const other of pairings) {
      if (isRoundOnePairing(other.pairing) && other.pairing.roundId !== roundId) leftOut.add(other.op);
    }
    for (const op of ops) if (isLaterOp(op, start) && isSetBeforeRounds(op)) leftOut.add(op);
  }
  return { leftOut, isPairedOn };
}
