import { GHOST_ID, type PlayerEntry } from '../../../engine/model/event';
import { nameKey, nameSuffix } from '../../../engine/roster/entryIdentity';
import { maybeSamePerson } from '../../../engine/roster/maybeSamePerson';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { canonHandle } from '../../../shared/canonHandle';

export const MAX_DUPLICATE_PAIRS = 10;

/** Two entries, by desk number and name, that could be one person. */
export type DuplicatePair = { aDesk: number; aName: string; bDesk: number; bName: string };

/** At most ten: the list asks the organizer to look, it doesn't have to be complete. */
export function duplicatePairs(players: readonly PlayerEntry[]): DuplicatePair[] {
  const numbers = registrationNumbers(players);
  const active = players.filter(
    ({ id, droppedRound, displayName }) => id !== GHOST_ID && droppedRound == null && nameKey(displayName),
  );
  const pairs: DuplicatePair[] = [];
  for (const [index, a] of active.entries()) {
    for (const b of active.slice(index + 1)) {
      if (!maybeSamePerson(a, b) && !isOneAccountTwice(a, b)) continue;
      pairs.push({
        aDesk: numbers.get(a.id) ?? 0,
        aName: a.displayName,
        bDesk: numbers.get(b.id) ?? 0,
        bName: b.displayName,
      });
      if (pairs.length === MAX_DUPLICATE_PAIRS) return pairs;
    }
  }
  return pairs;
}

/** Two desks entered the same account at once; decks of one person are numbered "(1)" and "(2)". */
function isOneAccountTwice(a: PlayerEntry, b: PlayerEntry): boolean {
  if (!a.accountHandle || canonHandle(a.accountHandle) !== canonHandle(b.accountHandle ?? '')) return false;
  const suffixes = [nameSuffix(a.displayName), nameSuffix(b.displayName)];
  return suffixes.includes(null) || suffixes[0] === suffixes[1];
}

export function duplicatePairText({ aDesk, aName, bDesk, bName }: DuplicatePair): string {
  return `#${aDesk} ${aName} ↔ #${bDesk} ${bName}`;
}
