import type { EventState, Match } from '../model/event';
import { hasKnockout, isTeamEvent, latestSwissRoundId } from '../model/findInEvent';
import { isRoundRobinGroups } from '../standings/roundRobinGroups';

export type ResultLock = 'played-on' | 'crowned';

/** Why a result can no longer be corrected, at the desk or by a judge; null while it can. */
export function resultLockOf(event: EventState, match: Match, isCrowned: boolean): ResultLock | null {
  const round = event.rounds.find(({ id }) => id === match.roundId);
  if (round?.stage === 'knockout') return knockoutLock(event, match, isCrowned);
  if (isCrowned) return 'crowned';
  // A round robin is one table: each of its results may change until the knockout is seeded from them.
  if (isRoundRobinGroups(event) || isTeamEvent(event)) return hasKnockout(event) ? 'played-on' : null;
  return match.roundId === latestSwissRoundId(event) ? null : 'played-on';
}

/**
 * Why a knockout match can no longer be corrected; null while it can. Once one of its players was paired again, another
 * result would leave that later match with the wrong entry, or put one entry into it twice.
 */
function knockoutLock(event: EventState, match: Match, isCrowned: boolean): ResultLock | null {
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
