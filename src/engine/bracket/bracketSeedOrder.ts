import { nextPowerOfTwo } from '../../shared/powersOfTwo';
import { pairAdjacent } from '../pairing/swissRoundPairings';

/** Without a second player it is a bye. */
export type KnockoutPairing = { playerAId: string; playerBId: string | null };

/** The seeds line by line: 1 4 2 3 for a bracket of 4. Two neighbouring lines meet, the better seed on top. */
export function bracketSeedOrder(size: number): number[] {
  let order = size < 2 ? [1] : [1, 2];
  while (order.length < size) order = order.flatMap((seed) => [seed, 2 * order.length + 1 - seed]);
  return order;
}

/** Round 1 of any field; the byes fall to the top seeds. */
export function firstRoundPairings(seeds: readonly string[]): KnockoutPairing[] {
  return pairAdjacent(bracketSeedOrder(nextPowerOfTwo(seeds.length))).map(([seedA, seedB]) => ({
    playerAId: seeds[seedA - 1]!,
    playerBId: seeds[seedB - 1] ?? null,
  }));
}
