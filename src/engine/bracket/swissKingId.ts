/*
 * Finds an event's title holders from its standings and knockout results: the leader of the first
 * phase, whoever first beat that leader, and the lowest-ranked active player. All of them stay
 * null until the first phase is done, the slayer because it starts from the king.
 */
import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type EventState } from '../model/event';
import { roundsInOrder } from '../model/findInEvent';
import { isSwissDone } from '../pairing/eventShape';
import { matchResult } from '../standings/matchResult';
import { rankStandings } from '../standings/rankStandings';

/** Who leads the standings when the first phase is over. */
export const swissKingId = rememberWith((event: EventState): string | null => {
  if (!isSwissDone(event)) return null;
  return rankStandings(event, { exclude: [GHOST_ID] })[0]?.playerId ?? null;
});

/** Who first beat the Swiss King in the knockout. */
export const kingSlayerId = rememberWith((event: EventState): string | null => {
  const kingId = swissKingId(event);
  if (kingId === null) return null;
  // The first defeat found is the answer, so the order of the rounds matters: in a double
  // elimination the king can lose twice.
  for (const round of roundsInOrder(event)) {
    if (round.stage !== 'knockout') continue;
    for (const match of round.matches) {
      if (match.status !== 'final') continue;
      const { winnerId, loserId } = matchResult(match, event.config.scoring);
      if (loserId === kingId) return winnerId;
    }
  }
  return null;
});

/** The last of those who played. */
export function birdKingId(event: EventState): string | null {
  if (!isSwissDone(event)) return null;
  // Someone whose three played matches were all walkovers has 3 > 3 and drops out.
  const played = rankStandings(event, { exclude: [GHOST_ID] }).filter(
    ({ standing }) => standing.played > (standing.walkovers ?? 0),
  );
  // With a single player left, the last would also be the first.
  return played.length < 2 ? null : played.at(-1)!.playerId;
}
