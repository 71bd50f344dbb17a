/*
 * Applies game results, whole scores and single taps to a match that the fold holds. Each handler
 * finds the match first and reports an orphan if there is none, and refusals go out through
 * fold.report before the match itself is changed. Games settle a match by the points won in them,
 * a whole score brings its own outcome, and taps add up in a ledger on the match. Whole scores
 * also share fold.confirmFinals: resultRefusal reads the old record before noteConfirm replaces
 * it, so that order has to stay.
 */
import { noFinishes, type FinishCounts, type Game, type Match, type ScoringRules, type Tap } from '../model/event';
import { confirmFinalStatus, isKnownConfirm } from '../ops/finalConfirms';
import type { Payload } from '../ops/formats';
import { wonGamePoints } from '../standings/matchResult';
import { boardRules } from '../team/boardRules';
import { isKnockoutScore } from '../team/teamScoreLegality';
import type { Fold, OpHandlers } from './fold';
import { isWalkoverPairing, refusesResults } from './walkovers';

export const resultOps = {
  ENTER_GAME_RESULT: writeGame,
  AMEND_RESULT: writeGame,
  SET_RESULT: setResult,
  SCORE_DELTA: scoreDelta,
} satisfies Partial<OpHandlers>;

/**
 * Counts every ledger entry, undos and dead taps included. The duplicate check runs before this
 * limit, so a repeated tap on a full ledger is still reported as a duplicate.
 */
const MAX_TAPS = 256;

type GameResult = Payload<'ENTER_GAME_RESULT'>;
type Result = Payload<'SET_RESULT'>;
type TapPayload = Payload<'SCORE_DELTA'>;

/**
 * Entering and amending share this path: a game with a known gameNo takes the place of the old
 * one, and status and winner are then worked out again from the whole list.
 */
function writeGame(fold: Fold, result: GameResult): void {
  const match = fold.match(result.matchId);
  if (!match) return fold.report('orphan', `no match ${result.matchId}`);
  if (refusesResults(fold, match)) return;

  const { gameNo, winnerId, loserId, finishType, points } = result;
  const others = match.games.filter((game) => game.gameNo !== gameNo);
  const game: Game = { gameNo, winnerId, loserId: loserId ?? '', finishType, points };
  // A new array, so match.games stays as it was if the game is refused below.
  const games = [...others, game].sort((a, b) => a.gameNo - b.gameNo);
  const { scoring } = fold.event.config;
  // Such a result may be corrected but not left open. With firstTo 4, a change that takes 4-2 down
  // to 3-2 is refused, while one that still leaves somebody at 4 passes.
  if (match.status === 'final' && isWalkoverPairing(fold, match) && !isDecided(match, games, scoring)) {
    const detail = `match ${match.id}: game refused — it would reopen a played result of an entry that left with walkovers`;
    return fold.report('ignored', detail);
  }

  // Looked up before match.games is replaced, because the conflict report needs the old game. Only
  // another winner is a conflict; a new finish or new points for the same winner are not.
  const old = match.games.find((other) => other.gameNo === gameNo);
  const overwrites = fold.writeResult(match, gameNo);
  if (old && overwrites && old.winnerId !== winnerId) {
    const detail = `match ${match.id} game ${gameNo}: ${old.winnerId} → ${winnerId}`;
    fold.report('result_conflict', detail, { before: old, after: result });
  }
  match.games = games;
  settleByGames(match, scoring);
}

/**
 * Takes the games as an argument so that writeGame can test a list it has not stored yet.
 */
function isDecided({ playerAId, playerBId }: Match, games: readonly Game[], { firstTo }: ScoringRules): boolean {
  return Math.max(wonGamePoints(games, playerAId), wonGamePoints(games, playerBId)) >= firstTo;
}

function settleByGames(match: Match, scoring: ScoringRules): void {
  const { isBye, games, playerAId, playerBId } = match;
  const decided = isBye || isDecided(match, games, scoring);
  // Equal points fall to player A, and so does a bye, which needs no games at all. At 3-5 with
  // firstTo 4 the match is decided and goes to B.
  const aWins = isBye || wonGamePoints(games, playerAId) >= wonGamePoints(games, playerBId);
  match.status = decided ? 'final' : games.length > 0 ? 'live' : 'upcoming';
  match.winnerId = decided ? (aWins ? playerAId : playerBId) : null;
}

/** A whole score: live or final, a claim, a release, or a final taken back. */
function setResult(fold: Fold, result: Result): void {
  const match = fold.match(result.matchId);
  if (!match) return fold.report('orphan', `no match ${result.matchId}`);
  if (refusesResults(fold, match)) return;

  const { aPoints, bPoints, final = true, claim } = result;
  // Only names who holds a live match. It returns before the refusal checks, so a claim on a match
  // that is not live passes without a report.
  if (result.claimOnly && claim && !final) {
    if (match.status === 'live') match.claimedBy = claim;
    return;
  }
  const reopens = !final && result.reopen === true;
  // Asked before anything is written, so a refused result leaves the match as it was.
  const refusal = resultRefusal(fold, match, result, reopens);
  if (refusal) return fold.report('ignored', `match ${match.id}: ${refusal}`);

  // No points need clearing here: resultRefusal has already turned down a release with points or
  // games on the board.
  if (!final && result.release) {
    match.status = 'upcoming';
    match.winnerId = null;
    delete match.claimedBy;
    return;
  }
  if (claim && !final && !reopens) {
    // A claim doesn't overwrite a score: a match at 2-1 that is claimed with 0-0 stays at 2-1.
    match.pointsA ??= aPoints;
    match.pointsB ??= bPoints;
    match.status = 'live';
    match.winnerId = null;
    match.claimedBy = claim;
    return;
  }

  // A desk build from before taps sends absolute scores that know nothing of them.
  const overTaps = !result.v2 && (match.taps?.some((tap) => !tap.dead) ?? false);
  if (overTaps && !final && !reopens) {
    return fold.report('ignored', `match ${match.id}: pre-V2 absolute tick on a tap-scored match`);
  }

  const { pointsA = 0, pointsB = 0 } = match;
  // Stays null for a live score and for a final with equal points.
  const winnerId = final && aPoints !== bPoints ? (aPoints > bPoints ? match.playerAId : match.playerBId) : null;
  const change = {
    before: { pointsA: match.pointsA, pointsB: match.pointsB, winnerId: match.winnerId },
    after: result,
  };
  const overwrites = fold.writeResult(match, 'result');
  // A final of 4-2 changed to 4-3 keeps its winner and is no conflict; changed to 2-4 it is one.
  if (match.status === 'final' && !reopens && overwrites && match.winnerId !== winnerId) {
    fold.report('result_conflict', `match ${match.id}: ${match.winnerId} → ${winnerId}`, change);
  }
  const samePoints = aPoints === pointsA && bPoints === pointsB;
  if (overTaps && final && !samePoints) {
    const detail = `match ${match.id}: pre-V2 final ${aPoints}-${bPoints} over tapped ${pointsA}-${pointsB}`;
    fold.report('result_conflict', detail, change);
  }

  const { finishesA, finishesB } = result;
  // When such a final agrees with the tapped score, the finishes counted from the taps are still
  // right and stay. Tapped 4-2 and final 4-2 keeps them; a final of 4-3 without counts sets both
  // to null.
  const keepsFinishes = overTaps && final && samePoints && !finishesA && !finishesB;
  if (!keepsFinishes) {
    // Own copies: later taps count on in them.
    match.finishesA = finishesA ? { ...finishesA } : null;
    match.finishesB = finishesB ? { ...finishesB } : null;
  }
  match.pointsA = aPoints;
  match.pointsB = bPoints;
  match.winnerId = winnerId;
  match.status = final ? 'final' : 'live';
  if (reopens && claim) match.claimedBy = claim;
  noteConfirm(fold, match, result, final, reopens);
}

/**
 * Gives the first reason that applies, or null, and changes nothing.
 */
function resultRefusal(fold: Fold, match: Match, result: Result, reopens: boolean): string | null {
  const { aPoints, bPoints, final = true, fc, uf } = result;
  const isFinal = match.status === 'final';
  const record = fold.confirmFinals.get(match.id);

  const rules = boardRules(fold.event, fold.roundOf(match));
  if (final && rules.repick && !isKnockoutScore(rules, aPoints, bPoints)) {
    return `final result ${aPoints}–${bPoints} refused — the final is best of 5 (3–0, 3–1 or 3–2)`;
  }
  if (isFinal && !final && !reopens) return 'stale live tick after final';
  if (isFinal && reopens && isWalkoverPairing(fold, match)) {
    return 'reopen refused — a played result of an entry that left with walkovers stands (correct it instead)';
  }
  // uf names the confirm that a reopen wants to undo, so a reopen meant for another final doesn't
  // take this one back.
  if (reopens) {
    const status = confirmFinalStatus(isFinal, record, uf);
    if (status === 'other') return `reopen of ${uf} — the final it holds is not that confirm’s`;
    if (status === 'gone') return `reopen of ${uf} — that final is already undone`;
  }
  // A repeat from the confirm that holds the final now passes; one from a known confirm that no
  // longer holds it does not.
  if (final && fc && record && record.by !== fc && isKnownConfirm(record, fc)) {
    const past = record.undone?.includes(fc) ? 'that confirm was undone' : 'that confirm finalized it before';
    return `final of ${fc} — ${past}`;
  }
  if (!final && result.release) {
    const onTheBoard = aPoints || bPoints || match.pointsA || match.pointsB || match.games.length > 0;
    if (onTheBoard) return 'release refused — points on the board';
  }
  return null;
}

/** Remembers whose confirmation holds the final, so that a late copy of an undone one can't bring it back. */
function noteConfirm(fold: Fold, match: Match, { fc, uf }: Result, final: boolean, reopens: boolean): void {
  const { by, all = [], undone } = fold.confirmFinals.get(match.id) ?? {};
  const kept = { all, ...(undone && { undone }) };
  if (final && fc) {
    // After c1 and then c2 the record is by c2 with all c1 and c2. The Set keeps a repeated
    // confirm from being listed twice.
    fold.confirmFinals.set(match.id, { by: fc, ...kept, all: [...new Set([...all, fc])] });
  } else if (reopens && uf) {
    // Leaves out by, since nobody holds the final now. Undoing c2 gives all c1 and c2, undone c2.
    fold.confirmFinals.set(match.id, { all, undone: [...new Set([...(undone ?? []), uf])] });
  } else if (by) {
    // A result without a confirm takes over the final, but the earlier confirms stay known.
    fold.confirmFinals.set(match.id, kept);
  }
}

/** One finish or penalty, or the undo of one. All stay in the ledger, so the score is the same in any order. */
function scoreDelta(fold: Fold, payload: TapPayload): void {
  const { matchId, tapId, undoOf, judgeId } = payload;
  const match = fold.match(matchId);
  if (!match) return fold.report('orphan', `no match ${matchId}`);
  const taps = (match.taps ??= []);
  // An undo may arrive before its tap, which then never counts.
  let undoneBefore = false;
  for (const tap of taps) {
    if (tap.id === tapId) return fold.report('ignored', `match ${matchId}: duplicate tap ${tapId}`);
    if (tap.undoOf === tapId) undoneBefore = true;
  }
  if (taps.length >= MAX_TAPS) return fold.report('invalid', `match ${matchId}: tap ledger full`);

  const isFinal = match.status === 'final';
  if (undoOf !== undefined) {
    // Undos are left out as targets, so the undo of an undo is stored and changes no score.
    const target = taps.find((tap) => tap.id === undoOf && !tap.undoOf);
    // A second undo of the same tap is stored dead, or its points would come off twice.
    const undone = taps.some((tap) => tap.undoOf === undoOf && !tap.dead);
    const dead = isFinal || undone || target?.dead === true;
    taps.push({ id: tapId, undoOf, ...(judgeId !== undefined && { judgeId }), ...(dead && { dead }) });
    if (isFinal) fold.report('ignored', `match ${matchId}: undo after final`);
    if (!dead && target) applyTapEffect(match, target, -1);
    return;
  }

  const dead = undoneBefore || isFinal;
  const tap = newTap(payload, dead);
  // Dead taps are stored too, so that a repeat of one is recognized by its id.
  taps.push(tap);
  if (dead) {
    if (!undoneBefore) fold.report('ignored', `match ${matchId}: tap after final`);
    return;
  }
  applyTapEffect(match, tap, 1);
  // A tap doesn't decide a match, whatever the score becomes.
  match.status = 'live';
  match.winnerId = null;
}

function newTap({ tapId, side, pts, finish, penalty, judgeId }: TapPayload, dead: boolean): Tap {
  const tap: Tap = { id: tapId, side, pts };
  if (finish) tap.finish = finish;
  if (penalty) tap.penalty = true;
  if (judgeId !== undefined) tap.judgeId = judgeId;
  if (dead) tap.dead = true;
  return tap;
}

function applyTapEffect(match: Match, { side, pts = 0, finish, penalty }: Tap, sign: 1 | -1): void {
  const [points, finishes] = side === 'b' ? (['pointsB', 'finishesB'] as const) : (['pointsA', 'finishesA'] as const);
  match.pointsA ??= 0;
  match.pointsB ??= 0;
  // Stops at zero: taking a tap of 2 back from a score of 1 gives 0.
  match[points] = Math.max(0, match[points]! + sign * pts);
  if (!finish && !penalty) return;
  const counts: FinishCounts = (match[finishes] ??= noFinishes());
  // A tap with both a finish and a penalty counts as the finish only.
  if (finish) {
    counts[finish] = Math.max(0, counts[finish] + sign);
  } else {
    counts.penalty = Math.max(0, (counts.penalty ?? 0) + sign);
    if (counts.penalty === 0) delete counts.penalty;
  }
}
