import { pairKey } from './pairKey';
import { PartnerSearch } from './PartnerSearch';

/**
 * Pairs the whole list from the top, each entry with the nearest one below it that is allowed and leaves the others
 * pairable; null when no pairing avoids every forbidden pair.
 * Trying out every branch could take for ever; a complete pairing of the rest kept at hand tells which branch succeeds.
 */
export function pairWithoutRepeats(
  order: readonly string[],
  forbidden: ReadonlySet<string>,
): [a: string, b: string][] | null {
  if (order.length % 2 === 1) return null;
  const search = new PartnerSearch(order.length, allowedPairs(order, forbidden));
  if (!search.pairEverybody()) return null;
  return search.settleFromTheTop().map(([a, b]) => [order[a]!, order[b]!]);
}

/** Positions instead of ids, and each pair looked up once: a search asks for the same pairs again and again. */
function allowedPairs(order: readonly string[], forbidden: ReadonlySet<string>): (a: number, b: number) => boolean {
  const size = order.length;
  const known = new Int8Array(size * size);
  return (a, b) => {
    const cell = a * size + b;
    if (known[cell] === 0) {
      const answer = a !== b && !forbidden.has(pairKey(order[a]!, order[b]!)) ? 1 : -1;
      known[cell] = known[b * size + a] = answer;
    }
    return known[cell] === 1;
  };
}
