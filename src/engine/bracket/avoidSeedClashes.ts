/*
 * Tries trades of positions in a copy of the seed list, so that entries with equal keys do not
 * meet in round 1. Who faces whom is worked out once by position and stays fixed; only the ids
 * move. A null key clashes with nobody.
 */
import { nextPowerOfTwo } from '../../shared/powersOfTwo';
import { pairAdjacent } from '../pairing/swissRoundPairings';
import { bracketSeedOrder } from './bracketSeedOrder';

/** Swaps near seeds until no two with one key meet in round 1. What can't be helped is listed, better seed first. */
export function avoidSeedClashes(
  seeds: readonly string[],
  keyOf: (id: string) => string | null,
): { seeds: string[]; clashes: [string, string][] } {
  const result = [...seeds];
  if (result.length < 2) return { seeds: result, clashes: [] };

  // Everything below counts in positions: seed 1 stands at 0.
  const opponent = new Map<number, number>();
  for (const [a, b] of pairAdjacent(bracketSeedOrder(nextPowerOfTwo(result.length)))) {
    // A seed beyond the field is a bye, so the position facing it gets no opponent and cannot
    // clash.
    if (b > result.length) continue;
    opponent.set(a - 1, b - 1);
    opponent.set(b - 1, a - 1);
  }
  const clashes = (at: number) => {
    const other = opponent.get(at);
    const key = keyOf(result[at]!);
    return other !== undefined && key !== null && key === keyOf(result[other]!);
  };
  const swap = (a: number, b: number) => ([result[a], result[b]] = [result[b]!, result[a]!]);

  const separate = (at: number): boolean => {
    // The worse seed of the pair moves, to the nearest position that leaves both traded places
    // without a clash. If a and d share a key in a b c d, position 3 trades with 2: a b d c.
    const moving = Math.max(at, opponent.get(at)!);
    const nearest = result
      .map((_, other) => other)
      .filter((other) => other !== moving && other !== opponent.get(moving))
      .sort((a, b) => Math.abs(a - moving) - Math.abs(b - moving) || a - b);
    return nearest.some((other) => {
      swap(moving, other);
      if (!clashes(moving) && !clashes(other)) return true;
      swap(moving, other);
      return false;
    });
  };
  // One trade may open the way for another, so passes repeat until nothing moves; the cap
  // guarantees an end.
  for (let pass = 0, moved = true; moved && pass < result.length; pass++) {
    moved = false;
    for (let at = 0; at < result.length; at++) if (clashes(at) && separate(at)) moved = true;
  }

  const left = result.flatMap((id, at): [string, string][] => {
    const other = opponent.get(at);
    return other !== undefined && at < other && clashes(at) ? [[id, result[other]!]] : [];
  });
  return { seeds: result, clashes: left };
}
