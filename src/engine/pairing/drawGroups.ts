import { rememberWith } from '../../shared/rememberWith';
import { shuffle } from '../../shared/shuffle';
import { GHOST_ID, type EventState } from '../model/event';
import { seededRandom } from '../model/seededRandom';
import { isRoundRobinGroups, roundRobinGroups } from '../standings/roundRobinGroups';
import { pairKey, samePersonPairsAmong } from './pairKey';
import { maxRoundRobinRounds, roundRobinSchedule } from './roundRobinSchedule';

export const MAX_GROUPS = 16;
const MAX_DRAWS = 50;

/** The groups of a 1v1 round robin: those being played, before round 1 the ones its draw id gives on every desk. */
export const eventGroups = rememberWith((event: EventState): string[][] => {
  if (!isRoundRobinGroups(event)) return [];
  const { brackets, drawId } = event.phases ?? {};
  return roundRobinGroups(event) ?? drawGroups(event, activeEntryIds(event), brackets, drawId ?? event.id);
});

export function plannedGroupRounds(event: EventState): number {
  return maxRoundRobinRounds(eventGroups(event));
}

/** Who plays: neither the ghost nor dropped, in roster order. */
export function activeEntryIds(event: EventState): string[] {
  return event.players.filter((player) => player.id !== GHOST_ID && player.droppedRound == null).map(({ id }) => id);
}

/** Shuffles by the seed and deals in turn; the order in which the ids come does not matter. */
export function drawGroupsSeeded(ids: readonly string[], groupCount: number, seed: string): string[][] {
  const entries = shuffle([...new Set(ids)].sort(), seededRandom(`draw|${seed}`));
  if (entries.length === 0) return [];
  const count = Math.min(Math.max(1, Math.floor(groupCount) || 1), entries.length);
  return Array.from({ length: count }, (_, group) => entries.filter((_id, index) => index % count === group));
}

/** Draws again, always in the same way, until the entries of one person sit as far apart as they can. */
export function drawGroups(
  event: EventState,
  ids: readonly string[],
  wanted: number | undefined,
  seed: string,
): string[][] {
  const entries = [...new Set(ids)];
  if (entries.length === 0) return [];
  const count = clampGroupCount(entries.length, wanted);
  const pairs = samePersonPairsAmong(event, entries);
  let best = drawGroupsSeeded(entries, count, seed);
  if (pairs.size === 0) return best;

  const fewest = minSamePersonPairs(pairs, entries, count);
  let [bestTogether, bestOpening] = countMeetings(best, pairs);
  for (let draw = 1; draw < MAX_DRAWS && (bestTogether > fewest || bestOpening > 0); draw++) {
    const groups = drawGroupsSeeded(entries, count, `${seed}#${draw}`);
    const [together, opening] = countMeetings(groups, pairs);
    if (together < bestTogether || (together === bestTogether && opening < bestOpening)) {
      [best, bestTogether, bestOpening] = [groups, together, opening];
    }
  }
  return best;
}

/** The pairs that share a group, and those of them that would meet in round 1 already. */
function countMeetings(groups: string[][], pairs: ReadonlySet<string>): [together: number, opening: number] {
  const count = (drawn: [string, string][]) => drawn.filter(([a, b]) => pairs.has(pairKey(a, b))).length;
  let [together, opening] = [0, 0];
  for (const group of groups) {
    const schedule = roundRobinSchedule(group);
    together += count(schedule.flat());
    opening += count(schedule[0] ?? []);
  }
  return [together, opening];
}

/** What stays together even when every person's entries are spread evenly over the groups. */
export function minSamePersonPairs(pairs: ReadonlySet<string>, ids: readonly string[], groupCount: number): number {
  const unplaced = new Set(ids);
  let total = 0;
  for (const first of ids) {
    if (!unplaced.delete(first)) continue;
    const person = [first];
    for (const id of person) {
      for (const other of unplaced) {
        if (pairs.has(pairKey(id, other))) {
          unplaced.delete(other);
          person.push(other);
        }
      }
    }
    const each = Math.floor(person.length / groupCount);
    const larger = person.length % groupCount;
    total += (larger * (each + 1) * each) / 2 + ((groupCount - larger) * each * (each - 1)) / 2;
  }
  return total;
}

/** At least two entries in a group, and at most 16 groups. */
export function clampGroupCount(entryCount: number, wanted = 1): number {
  const most = Math.min(MAX_GROUPS, Math.floor(entryCount / 2));
  return Math.max(1, Math.min(Math.floor(wanted) || 1, most));
}
