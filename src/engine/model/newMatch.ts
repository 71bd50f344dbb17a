import type { EventState, Match } from './event';

type PairedMatch = Pick<Match, 'id' | 'roundId' | 'tableNo' | 'playerAId' | 'playerBId' | 'isBye'>;

/** A match as its pairing makes it: nothing is played, and a bye is won. */
export function newMatch({ id: tournamentId, config }: EventState, paired: PairedMatch): Match {
  const { id, roundId, tableNo, playerAId, playerBId, isBye } = paired;
  return {
    id,
    tournamentId,
    roundId,
    tableNo,
    playerAId,
    playerBId,
    isBye,
    bestOf: 2 * config.scoring.firstTo - 1,
    status: isBye ? 'final' : 'upcoming',
    winnerId: isBye ? playerAId : null,
    games: [],
  };
}
