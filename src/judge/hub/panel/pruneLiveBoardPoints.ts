import type { LiveNow } from '../../../desk/store/judges/liveNow';
import { boardsPlayed } from '../../../engine/feed/liveBoards';
import type { EventState } from '../../../engine/model/event';
import { findMatch, isTeamEvent } from '../../../engine/model/findInEvent';

/** Points of a board are shown as long as the judge who sent them holds the match and the board is still played. */
export function pruneLiveBoardPoints(
  liveNow: LiveNow,
  event: EventState,
  holderOf: (matchId: string) => string | undefined,
) {
  if (!isTeamEvent(event)) return;
  liveNow.filterLiveBoardPoints(event.id, (matchId, board, judgeId) => {
    const match = findMatch(event, matchId);
    if (!match || match.status === 'final' || match.isBye || match.wo) return false;
    return holderOf(matchId) === judgeId && board === boardsPlayed(event, match) + 1;
  });
}
