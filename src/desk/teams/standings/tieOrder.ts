import type { TeamFormat } from '../../../engine/model/event';
import { groupLetter } from '../../../engine/team/groupLetter';
import type { TeamStandingsGroup } from '../../../engine/team/teamStandings';

/** Changes to the orders in which the organizer put tied teams; null forgets one. */
type TieOrderPatch = Record<string, string[] | null>;

const forget = (format: TeamFormat, isStale: (key: string) => boolean): TieOrderPatch =>
  Object.fromEntries(
    Object.keys(format.tieOrder ?? {})
      .filter(isStale)
      .map((key) => [key, null]),
  );

/** Orders a tie of a group, and forgets orders of ties that the group no longer has. */
export function groupTieOrderPatch(
  format: TeamFormat,
  { group, rows }: TeamStandingsGroup,
  tieKey: string,
  ids: string[],
): TieOrderPatch {
  const current = new Set(rows.map((row) => row.tieKey));
  return { ...forget(format, (key) => key.startsWith(`${group}:`) && !current.has(key)), [tieKey]: ids };
}

/** Null when the organizer has ordered nothing in this group. */
export function clearedGroupOrder(format: TeamFormat, group: number): TieOrderPatch | null {
  // Older events kept one order for the whole group, under its number or its letter.
  const whole = [String(group), groupLetter(group)];
  const patch = forget(format, (key) => whole.includes(key) || key.startsWith(`${group}:`));
  return Object.keys(patch).length > 0 ? patch : null;
}

/** Orders a tie between groups, and forgets what was ordered before another result came in. */
export function overallTieOrderPatch(format: TeamFormat, tieKey: string, ids: string[]): TieOrderPatch {
  const records = tieKey.split(':')[0];
  return { ...forget(format, (key) => key.startsWith('o') && key.split(':')[0] !== records), [tieKey]: ids };
}

/** Orders the tie at the last place of the knockout: the only one between groups that matters there. */
export function cutTieOrderPatch(format: TeamFormat, tieKey: string, ids: string[]): TieOrderPatch {
  return { ...forget(format, (key) => key.startsWith('o')), [tieKey]: ids };
}
