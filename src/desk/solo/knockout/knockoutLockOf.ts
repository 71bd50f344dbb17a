import type { EventState, Match } from '../../../engine/model/event';

export type KnockoutLock = 'played-on' | 'crowned';

/**
 * Why a knockout match can no longer be corrected; null while it can. Once one of its players was paired again, another
 * result would leave that later match with the wrong entry, or put one entry into it twice.
 */
export function knockoutLockOf(event: EventState, match: Match, isCrowned: boolean): KnockoutLock | null {
  const rounds = event.rounds.filter((round) => round.stage === 'knockout');
  const at = rounds.findIndex((round) => round.id === match.roundId);
  const players = new Set([match.playerAId, match.playerBId].filter((id) => id !== null));
  const later = rounds.slice(at + 1).flatMap((round) => round.matches);
  if (later.some(({ playerAId, playerBId }) => players.has(playerAId) || (playerBId && players.has(playerBId)))) {
    return 'played-on';
  }
  // The title is settled; the games for the places below it may still be going on.
  const bracket = rounds[at]?.bracket;
  return isCrowned && bracket !== 'bronze' && bracket !== 'placement' ? 'crowned' : null;
}
