import { FINISH_TYPES, type EventState, type FinishType, type MatchStatus, type Stage } from '../model/event';
import { matchResult, wonGamePoints } from '../standings/matchResult';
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

/** An entry's matches, one a round, in the order in which the rounds were paired. */
export function playerHistory(event: EventState, entryId: string): PlayerHistoryRow[] {
  return event.rounds.flatMap((round): PlayerHistoryRow[] => {
    const match = round.matches.find(({ playerAId, playerBId }) => playerAId === entryId || playerBId === entryId);
    if (!match) return [];
    const { stage } = round;
    const { status } = match;
    const roundLabel = historyRoundLabel(event, round);
    if (match.isBye) {
      return [{ roundLabel, stage, opponentId: null, pointsFor: 0, pointsAgainst: 0, result: 'bye', status }];
    }
    const { aId, bId, aGamePoints, bGamePoints, winnerId } = matchResult(match, event.config.scoring);
    const isA = aId === entryId;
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
  const row = playerHistory(event, entryId).findLast(
    ({ stage, status, opponentId }) => stage === 'knockout' && status === 'final' && opponentId !== null,
  );
  if (!row || row.opponentId === null) return null;
  return { scoreFor: row.pointsFor, scoreAgainst: row.pointsAgainst, opponentId: row.opponentId };
}

export function knockoutRecord(event: EventState, entryId: string): { wins: number; losses: number } {
  const results = playerHistory(event, entryId).filter((row) => row.stage === 'knockout');
  return {
    wins: results.filter((row) => row.result === 'win').length,
    losses: results.filter((row) => row.result === 'loss').length,
  };
}

/** The finishes an entry scored in its final matches. */
export function playerFinishCounts(event: EventState, entryId: string): Record<FinishType, number> {
  const counts = { spin: 0, over: 0, burst: 0, xtreme: 0 };
  for (const match of event.rounds.flatMap((round) => round.matches)) {
    const isA = match.playerAId === entryId;
    if (match.status !== 'final' || (!isA && match.playerBId !== entryId)) continue;
    const finishes = isA ? match.finishesA : match.finishesB;
    if (finishes) {
      for (const type of FINISH_TYPES) counts[type] += finishes[type];
      continue;
    }
    // A score corrected by hand is no longer explained by the games under it.
    const points = isA ? match.pointsA : match.pointsB;
    if (points != null && points !== wonGamePoints(match.games, entryId)) continue;
    for (const game of match.games) if (game.winnerId === entryId) counts[game.finishType]++;
  }
  return counts;
}
