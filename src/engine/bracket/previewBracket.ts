/*
 * Works out the bracket that the current roster would give, without changing the event. The active
 * entries are put in order, moved where one person would meet themselves, and then paired for
 * round 1. The preview is filled in even when `problem` says that this bracket can't start.
 */
import type { EventState } from '../model/event';
import { activeEntryIds } from '../pairing/drawGroups';
import { entryIdentity } from '../roster/entryIdentity';
import { registrationNumbers } from '../roster/registrationNumbers';
import { avoidSeedClashes } from './avoidSeedClashes';
import { bracketPlacements } from './bracketPlacements';
import { firstRoundPairings, type KnockoutPairing } from './bracketSeedOrder';
import { eliminationMode, isDoubleElimSize, nearestBracketSizes } from './eliminationMode';

export type BracketPreview = {
  elimination: 'single' | 'double';
  seeds: string[];
  round1: KnockoutPairing[];
  /** Opponents in round 1 who are one person. */
  clashes: [string, string][];
  placements: number;
  /** Why the bracket can't start. */
  problem: string | null;
};

/** A straight bracket as it would start now, seeded by `order`, then by desk number. */
export function previewBracket(event: EventState, order: readonly string[] = []): BracketPreview {
  const numbers = registrationNumbers(event.players);
  const byNumber = activeEntryIds(event).sort((a, b) => numbers.get(a)! - numbers.get(b)!);
  const active = new Set(byNumber);
  // The set keeps the first mention of an id, so `order` leads and the rest follow by number. With
  // a, b and c active, an order of c, x, a gives c, a, b: x is dropped and b is added.
  const field = [...new Set([...order.filter((id) => active.has(id)), ...byNumber])];

  const identities = new Map(event.players.map((player) => [player.id, entryIdentity(player)]));
  // An entry without a known identity gets null.
  const { seeds, clashes } = avoidSeedClashes(field, (id) => identities.get(id) ?? null);
  const elimination = eliminationMode(event.config);
  return {
    elimination,
    seeds,
    round1: firstRoundPairings(seeds),
    clashes,
    placements: bracketPlacements(event.config, seeds.length, elimination),
    problem: problemOf(seeds.length, elimination),
  };
}

/**
 * Too few entries is checked first, as it holds for both kinds of elimination.
 */
function problemOf(entryCount: number, elimination: 'single' | 'double'): string | null {
  if (entryCount < 2) return 'Add at least 2 players to start a bracket.';
  if (elimination === 'single' || isDoubleElimSize(entryCount)) return null;
  const { below, above } = nearestBracketSizes(entryCount);
  // One neighbour may be null at the ends of the range and is left out, so the text names one size
  // or two: 6 entries read "4 or 8".
  const sizes = [below, above].filter((size) => size !== null).join(' or ');
  return `Double elimination needs exactly 4, 8, 16, 32 or 64 players — this roster has ${entryCount} (nearest: ${sizes}). Add or remove players, or switch to single elimination.`;
}
