import { noFinishes, type FinishCounts, type Game, type Match, type ScoringRules, type Side } from '../model/event';

export type MatchResult = {
  aId: string;
  bId: string | null;
  aGamePoints: number;
  bGamePoints: number;
  winnerId: string | null;
  loserId: string | null;
  isDraw: boolean;
  isBye: boolean;
};

/** Reads the score as it stands. A live match has a winner here as soon as one side leads: check its status. */
export function matchResult(match: Match, scoring: ScoringRules): MatchResult {
  const { playerAId: aId, playerBId: bId, pointsA, pointsB } = match;
  if (match.isBye) {
    const { firstTo, byeAsGhost } = scoring;
    const [aGamePoints, bGamePoints] = byeAsGhost ? [firstTo, Math.max(0, firstTo - 2)] : [0, 0];
    return { aId, bId: null, aGamePoints, bGamePoints, winnerId: aId, loserId: null, isDraw: false, isBye: true };
  }
  const scored = pointsA != null && pointsB != null;
  const aGamePoints = scored ? pointsA : wonGamePoints(match.games, aId);
  const bGamePoints = scored ? pointsB : wonGamePoints(match.games, bId);
  const leaderId = aGamePoints > bGamePoints ? aId : aGamePoints < bGamePoints ? bId : null;
  const winnerId = match.winnerId ?? leaderId;
  return {
    aId,
    bId,
    aGamePoints,
    bGamePoints,
    winnerId,
    loserId: winnerId === null ? null : winnerId === aId ? bId : aId,
    isDraw: winnerId === null && aGamePoints === bGamePoints,
    isBye: false,
  };
}

export function wonGamePoints(games: readonly Game[], entryId: string | null): number {
  let points = 0;
  for (const game of games) if (game.winnerId === entryId) points += game.points;
  return points;
}

/** The finishes of one side of a 1v1 match; null when nothing explains its score. */
export function matchFinishCounts(match: Match, side: Side, entryId: string): FinishCounts | null {
  const stored = side === 'a' ? match.finishesA : match.finishesB;
  if (stored) return stored;
  if (match.games.length === 0) return null;
  const points = side === 'a' ? match.pointsA : match.pointsB;
  // A score corrected by hand is no longer explained by the games under it.
  if (points != null && points !== wonGamePoints(match.games, entryId)) return null;
  const counts = noFinishes();
  for (const game of match.games) if (game.winnerId === entryId) counts[game.finishType]++;
  return counts;
}

/** The entry that goes on: decided matches only, so a live lead moves nobody. */
export function matchWinner(event: { config: { scoring: ScoringRules } }, match: Match): string | null {
  if (match.isBye) return match.playerAId;
  return match.status === 'final' ? matchResult(match, event.config.scoring).winnerId : null;
}

export function matchLoser(event: { config: { scoring: ScoringRules } }, match: Match): string | null {
  if (match.isBye || match.status !== 'final') return null;
  return matchResult(match, event.config.scoring).loserId;
}
