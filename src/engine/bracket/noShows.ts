/*
 * Picks the entries that could be absent, which are those dropped, outside the round-robin groups
 * or in a bracket-only event, and keeps the ones that no match shows at a table. The result is
 * remembered through `rememberWith`.
 */
import { rememberWith } from '../../shared/rememberWith';
import { GHOST_ID, type EventState } from '../model/event';
import { isBracketOnly } from '../pairing/eventShape';
import { roundRobinGroups } from '../standings/roundRobinGroups';

/** Entries that never came to a table: they take no place, no points and no summary. */
export const noShows = rememberWith((event: EventState): ReadonlySet<string> => {
  const bracketOnly = isBracketOnly(event);
  const groups = roundRobinGroups(event);
  const inGroup = groups && new Set(groups.flat());
  const missing = event.players.filter(
    ({ id, droppedRound }) =>
      id !== GHOST_ID && (droppedRound != null || bracketOnly || (inGroup !== null && !inGroup.has(id))),
  );
  if (missing.length === 0) return new Set();

  const played = new Set<string | null>();
  for (const match of event.rounds.flatMap((round) => round.matches)) {
    // A walkover is no proof that anybody came. A bye does count, and its empty side adds null,
    // which equals no id.
    if (!match.wo) played.add(match.playerAId).add(match.playerBId);
  }
  return new Set(missing.map(({ id }) => id).filter((id) => !played.has(id)));
});
