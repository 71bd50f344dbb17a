/*
 * Reads the seeds back from the order of the round 1 matches, without needing the original seed
 * list; with no such round the map is empty.
 */
import { nextPowerOfTwo } from '../../shared/powersOfTwo';
import type { EventState } from '../model/event';
import { bracketSeedOrder } from './bracketSeedOrder';
import { knockoutRounds } from './knockoutRounds';

/** The seeds with which round 1 of the bracket was drawn. */
export function bracketSeedPositions(event: EventState): Map<string, number> {
  const matches = knockoutRounds(event, 'winners')[0]?.matches ?? [];
  // Four matches make 8 lines, so the match at index 1 holds seeds 4 and 5.
  const lines = bracketSeedOrder(nextPowerOfTwo(2 * matches.length));
  const seeds = new Map<string, number>();
  matches.forEach((match, index) => {
    if (match.playerAId) seeds.set(match.playerAId, lines[2 * index]!);
    if (match.playerBId && !match.isBye) seeds.set(match.playerBId, lines[2 * index + 1]!);
  });
  return seeds;
}
