/*
 * Mixes a list with five passes of the shared shuffle, and uses that to draw a random seed order
 * from an event's active entries.
 */
import { shuffle } from '../../shared/shuffle';
import type { EventState } from '../model/event';
import { activeEntryIds } from '../pairing/drawGroups';

/** `random` gives numbers from 0 up to, but not including, 1. */
export function shuffleFiveTimes<Item>(list: readonly Item[], random: () => number): Item[] {
  // Starts from a copy, so the passes never work on the caller's own list.
  let shuffled = [...list];
  for (let pass = 0; pass < 5; pass++) shuffled = shuffle(shuffled, random);
  return shuffled;
}

export function randomSeedOrder(event: EventState, random: () => number): string[] {
  return shuffleFiveTimes(activeEntryIds(event), random);
}
