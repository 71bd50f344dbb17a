import type { EventState, Match } from '../model/event';
import { hasKnockout, isTeamEvent, latestSwissRoundId } from '../model/findInEvent';
import { isRoundRobinGroups } from '../standings/roundRobinGroups';
import { crossedMatches, wentOnByMatch } from './crossedMatches';
import { finalToPassOn } from './finalToPassOn';
import { knockoutChampionOf } from './nextKnockoutRounds';

export type ResultLock = 'played-on' | 'crowned';

/**
 * Why a result can no longer be corrected, at the desk or by a judge; null while it can. What has no result, or one that
 * doesn't fit the rounds after it, can always be set right.
 */
export function resultLockOf(event: EventState, match: Match, championId: string | null): ResultLock | null {
  if (match.status !== 'final') return null;
  const round = event.rounds.find(({ id }) => id === match.roundId);
  if (round?.stage === 'knockout') {
    if (crossedMatches(event).some((crossed) => crossed.match.id === match.id)) return null;
    if (finalToPassOn(event)?.id === match.id) return null;
    // Once one of its players was paired again, another result would leave that later match with the wrong entry.
    if (wentOnByMatch(event).get(match.id)) return 'played-on';
    // The games for the places below the title may still be going on.
    if (round.bracket === 'bronze' || round.bracket === 'placement') return null;
    // Another laptop may have corrected the final, rightly or not, while this one was crowned.
    return championId !== null && championId === knockoutChampionOf(event) ? 'crowned' : null;
  }
  if (championId !== null) return 'crowned';
  // A round robin is one table: each of its results may change until the knockout is seeded from them.
  if (isRoundRobinGroups(event) || isTeamEvent(event)) return hasKnockout(event) ? 'played-on' : null;
  return match.roundId === latestSwissRoundId(event) ? null : 'played-on';
}
