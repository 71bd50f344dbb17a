/*
 * Retells an event from the side of one entry. `playerHistory` turns the rounds, in order of play,
 * into rows with the entry's own points first, and the two knockout helpers read their answers
 * from those rows. `playerFinishCounts` goes to the matches directly, since a sum needs no order.
 */
import {
  FINISH_TYPES,
  noFinishes,
  type EventState,
  type FinishType,
  type MatchStatus,
  type Stage,
} from '../model/event';
import { roundsInOrder } from '../model/findInEvent';
import { matchFinishCounts, matchResult } from '../standings/matchResult';
import { historyRoundLabel } from './roundLabels';

export type PlayerHistoryRow = {
  roundLabel: string;
  stage: Stage;
  opponentId: string | null;
  pointsFor: number;
  pointsAgainst: number;
  result: 'win' | 'loss' | 'draw' | 'pending' | 'bye';
  status: MatchStatus;
  wo?: true;
};

/** An entry's matches, one a round, in the order of play. */
export function playerHistory(event: EventState, entryId: string): PlayerHistoryRow[] {
  return roundsInOrder(event).flatMap((round): PlayerHistoryRow[] => {
    const match = round.matches.find(({ playerAId, playerBId }) => playerAId === entryId || playerBId === entryId);
    if (!match) return [];
    const { stage } = round;
    const { status } = match;
    const roundLabel = historyRoundLabel(event, round);
    // A bye returns before `matchResult` is asked, so it shows no points and no opponent, whatever
    // its status.
    if (match.isBye) {
      return [{ roundLabel, stage, opponentId: null, pointsFor: 0, pointsAgainst: 0, result: 'bye', status }];
    }
    const { aId, bId, aGamePoints, bGamePoints, winnerId } = matchResult(match, event.config.scoring);
    const isA = aId === entryId;
    // Holds for final matches only: an open match may have no winner yet either and would read as
    // a draw, so `result` checks the status first.
    const decided = winnerId === null ? 'draw' : winnerId === entryId ? 'win' : 'loss';
    return [
      {
        roundLabel,
        stage,
        opponentId: isA ? bId : aId,
        pointsFor: isA ? aGamePoints : bGamePoints,
        pointsAgainst: isA ? bGamePoints : aGamePoints,
        result: status === 'final' ? decided : 'pending',
        status,
        ...(match.wo && { wo: true }),
      },
    ];
  });
}

export function lastKnockoutResult(
  event: EventState,
  entryId: string,
): { scoreFor: number; scoreAgainst: number; opponentId: string } | null {
  // Rows run in order of play, so the last fit is the latest match. Byes have no opponent and are
  // passed over.
  const row = playerHistory(event, entryId).findLast(
    ({ stage, status, opponentId }) => stage === 'knockout' && status === 'final' && opponentId !== null,
  );
  // The search has ruled out a null opponent already; repeating the check narrows the type for the
  // return below.
  if (!row || row.opponentId === null) return null;
  return { scoreFor: row.pointsFor, scoreAgainst: row.pointsAgainst, opponentId: row.opponentId };
}

/**
 * Byes, draws and pending matches count on neither side.
 */
export function knockoutRecord(event: EventState, entryId: string): { wins: number; losses: number } {
  const results = playerHistory(event, entryId).filter((row) => row.stage === 'knockout');
  return {
    wins: results.filter((row) => row.result === 'win').length,
    losses: results.filter((row) => row.result === 'loss').length,
  };
}

/** The finishes an entry scored in its final matches. */
export function playerFinishCounts(event: EventState, entryId: string): Record<FinishType, number> {
  const counts = noFinishes();
  for (const match of event.rounds.flatMap((round) => round.matches)) {
    const isA = match.playerAId === entryId;
    if (match.status !== 'final' || (!isA && match.playerBId !== entryId)) continue;
    const finishes = matchFinishCounts(match, isA ? 'a' : 'b', entryId);
    // A match without finish counts adds 0, so the totals stay numbers.
    for (const type of FINISH_TYPES) counts[type] += finishes?.[type] ?? 0;
  }
  return counts;
}
