/*
 * Handles the ops that pair a round, take one back, close one or give a match its table number.
 * The handlers change the event in place, and the refusal helpers only look: they return a reason
 * as text, or null when the step may go ahead. Unpairing and stepping back both put the matches
 * into the fold, keyed by match id, before the round is removed, so that what was played can still
 * be found.
 */
import type { Match, Round } from '../model/event';
import { findTeamNote, hasKnockout, isWinnersRoundOne } from '../model/findInEvent';
import type { Payload } from '../ops/formats';
import { restoreChosenCut } from './configOps';
import type { Fold, OpHandlers } from './fold';
import { pairRound, roundPhrase } from './pairRound';

export const roundOps = {
  PAIR_ROUND: pairRound,
  UNPAIR_ROUND: unpairRound,
  STEP_BACK_ROUND: stepBackRound,
  CLOSE_ROUND: closeRound,
  ASSIGN_TABLE: assignTable,
  // Old logs announce the knockout with it; the pairing of the knockout is what counts.
  START_TOPCUT: () => {},
} satisfies Partial<OpHandlers>;

/** Shuffles round 1 again, or takes back the start of a knockout that nobody has played in. */
function unpairRound(fold: Fold, { roundId, team, bracket, ph }: Payload<'UNPAIR_ROUND'>): void {
  const { event } = fold;
  // Both sides must name the same first phase, or both none: an op without ph fits only an event
  // without phases, and an event with first 'rr' takes only ph 'rr'.
  if (ph !== event.phases?.first) {
    const cause = event.phases ? 'an older console?' : 'its format was changed';
    const detail = `unpair of round ${roundId} refused — not built for this event's format (${cause})`;
    return fold.report('structural_conflict', detail);
  }
  const round = fold.round(roundId);
  if (!round) return fold.report('orphan', `no round ${roundId}`);

  const isStart = isWinnersRoundOne(round);
  // The op must say which start it means: bracket for an event without a format, team for one with
  // a format. If the flag doesn't fit, the stricter reshuffleRefusal decides, which lets through
  // nothing but swiss round 1.
  const isStraightStart = isStart && bracket === true && !event.format;
  const isTeamStart = isStart && team === true && event.format !== undefined;
  const refusal = isStraightStart
    ? straightStartRefusal(fold, round)
    : isTeamStart
      ? teamStartRefusal(fold, round)
      : reshuffleRefusal(fold, round);
  if (refusal) return fold.report('structural_conflict', refusal);

  for (const match of round.matches) {
    const note = findTeamNote(event, match.id);
    // Paired and taken back again, a match may have the same id: what was played first is not lost for it.
    if (fold.unpaired.has(match.id) && !isInPlay(match) && !note?.boards) continue;
    // Reached on the first unpairing of an id, and later only for a match with play or board
    // notes. If r-1 was saved at 4:2 and its successor is taken back untouched, the 4:2 stays.
    fold.unpaired.set(match.id, { roundNumber: round.roundNumber, match, ...(note && { note }) });
  }
  fold.removeRound(round);
  if (isStart) fold.knockoutDraw = undefined;
  if (isStraightStart) restoreChosenCut(fold);
  // A new pairing may bring the same match ids back, and old notes left here would then count for
  // matches not yet played. The loop above has already saved the notes.
  for (const { id } of round.matches) {
    if (event.teamNotes) delete event.teamNotes[id];
    fold.boardWriters.delete(id);
  }
}

/**
 * A straight start can go only while it is the one round. Swiss rounds are tested first, because
 * they would also make the count exceed one and hide the more exact reason.
 */
function straightStartRefusal(fold: Fold, round: Round): string | null {
  const { rounds } = fold.event;
  const refused = (reason: string) => `knockout round ${round.id} can no longer be undone — ${reason}`;
  if (rounds.some(({ stage }) => stage === 'swiss')) return refused('the event has Swiss rounds');
  if (rounds.length > 1) return refused('a later round is paired');
  return round.matches.some(isInPlay) ? refused('a match is in play') : null;
}

/**
 * Swiss rounds don't stand in the way here, only another knockout round does. Rounds are compared
 * by identity, so this needs the very object held in event.rounds, not a copy.
 */
function teamStartRefusal(fold: Fold, round: Round): string | null {
  const refused = (reason: string) => `knockout round ${round.id} has a ${reason} — it can no longer be undone`;
  if (fold.event.rounds.some((other) => other !== round && other.stage === 'knockout')) return refused('later round');
  return round.matches.some(isInPlay) ? refused('match in play') : null;
}

/**
 * Results are no obstacle here: a round with played matches may be reshuffled, as the caller keeps
 * those matches in fold.unpaired.
 */
function reshuffleRefusal(fold: Fold, round: Round): string | null {
  if (round.stage !== 'swiss' || round.roundNumber !== 1) {
    return `round ${round.id} is ${roundPhrase(round)} — only swiss round 1 may be unpaired`;
  }
  if (fold.event.rounds.length === 1) return null;
  return `round ${round.id} is not the only round — round 2+ is paired, the event is locked`;
}

/** With such a match in it, the start of a knockout stands. */
export function isInPlay({ isBye, status, games, pointsA = 0, pointsB = 0, taps = [] }: Match): boolean {
  // A bye never counts, whatever its status. Otherwise one trace of play is enough, but undone
  // taps are none: an upcoming match at 0:0 whose two taps are both dead is not in play.
  if (isBye) return false;
  return status !== 'upcoming' || games.length > 0 || pointsA > 0 || pointsB > 0 || taps.some((tap) => !tap.dead);
}

/** Takes the newest Swiss round back so that it can be paired again. Its matches are kept beside the event. */
function stepBackRound(fold: Fold, { roundId, roundNumber }: Payload<'STEP_BACK_ROUND'>): void {
  const round = fold.round(roundId);
  if (!round) return fold.report('orphan', `no round ${roundId}`);
  const reason = stepBackRefusal(fold, round, roundNumber);
  if (reason) return fold.report('structural_conflict', `step-back of round ${roundId} refused — ${reason}`);

  const { opId, deviceId, lamport, wallClock } = fold.op;
  const mark = { roundId, roundNumber, opId, deviceId, lamport, wallClock };
  // Each match is saved with the stamp of the op that took it back, while stepBacks gets the stamp
  // once per round, even for a round without matches.
  for (const match of round.matches) fold.steppedBack.set(match.id, { ...mark, match });
  fold.stepBacks.push(mark);
  fold.removeRound(round);
}

function stepBackRefusal(fold: Fold, round: Round, roundNumber: number): string | null {
  const { format, phases, rounds } = fold.event;
  if (format) return 'a team event never steps back';
  if (phases?.first === 'rr') return 'a round robin never steps back';
  if (round.stage !== 'swiss') return `it is ${roundPhrase(round)} — only a swiss round steps back`;
  if (round.roundNumber !== roundNumber) {
    return `it is swiss round ${round.roundNumber}, the op names round ${roundNumber}`;
  }
  if (hasKnockout(fold.event)) return 'a knockout round exists';
  // The list holds at least the round itself, so Math.max has a number to return. With rounds 1, 2
  // and 3 an op for round 2 finds 3 as the newest and is refused.
  const newest = Math.max(...rounds.map((other) => other.roundNumber));
  if (newest > roundNumber) return `swiss round ${newest} is newer — only the newest swiss round steps back`;
  if (fold.championId !== null) return 'the event is completed';
  return fold.broadcast === null ? null : 'the cut was announced';
}

function closeRound(fold: Fold, { roundId }: Payload<'CLOSE_ROUND'>): void {
  // An unknown round is passed over without a report, unlike an unknown match in assignTable.
  const round = fold.round(roundId);
  if (round) round.status = 'closed';
}

function assignTable(fold: Fold, { matchId, tableNo }: Payload<'ASSIGN_TABLE'>): void {
  const match = fold.match(matchId);
  if (!match) return fold.report('orphan', `no match ${matchId}`);
  match.tableNo = tableNo;
}
