import type { EventState } from '../model/event';
import { activeEntryIds } from '../pairing/drawGroups';

/** `random` gives numbers from 0 up to, but not including, 1. */
export function shuffleFiveTimes<Item>(list: readonly Item[], random: () => number): Item[] {
  const shuffled = [...list];
  for (let pass = 0; pass < 5; pass++) {
    for (let last = shuffled.length - 1; last > 0; last--) {
      const other = Math.floor(random() * (last + 1));
      [shuffled[last], shuffled[other]] = [shuffled[other]!, shuffled[last]!];
    }
  }
  return shuffled;
}

export function randomSeedOrder(event: EventState, random: () => number): string[] {
  return shuffleFiveTimes(activeEntryIds(event), random);
}
