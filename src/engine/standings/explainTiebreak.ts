import { GHOST_ID, type EventState, type TiebreakKey } from '../model/event';
import { roundRobinGroups } from './roundRobinGroups';
import { scoreOf, standingsTable } from './standingsTable';
import { TIEBREAK_ABBREVIATIONS, TIEBREAK_NAMES, tiebreakValue } from './tiebreakValue';

export type TiebreakReason = { key: TiebreakKey; label: string; abbr: string; higher: number; lower: number };

/**
 * Why the first of two neighbours with equal scores stands higher; null when only seed, name or id decided.
 * Counts as the ranking does: head-to-head among all who are still level, not between the two alone.
 */
export function explainTiebreak(
  event: EventState,
  aId: string,
  bId: string,
  tiedIds?: readonly string[],
): TiebreakReason | null {
  const table = standingsTable(event);
  const score = scoreOf(table, aId);
  if (score !== scoreOf(table, bId)) return null;
  const known = tiedIds?.includes(aId) && tiedIds.includes(bId) ? tiedIds : rankedWith(event, aId, bId);
  let level = known.filter((id) => scoreOf(table, id) === score);

  for (const key of event.config.tiebreakerChain) {
    const tiedSet = new Set(level);
    const valueOf = (id: string) => tiebreakValue(key, table, id, level, tiedSet);
    const [higher, lower] = [valueOf(aId), valueOf(bId)];
    if (higher !== lower) {
      return { key, label: TIEBREAK_NAMES[key], abbr: TIEBREAK_ABBREVIATIONS[key], higher, lower };
    }
    level = level.filter((id) => valueOf(id) === higher);
  }
  return null;
}

/** Who is ranked in one list with both: their group, or everybody but the ghost. */
function rankedWith(event: EventState, aId: string, bId: string): readonly string[] {
  const group = roundRobinGroups(event)?.find((members) => members.includes(aId) && members.includes(bId));
  return group ?? [...standingsTable(event).keys()].filter((id) => id !== GHOST_ID);
}
