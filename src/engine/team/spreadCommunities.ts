/*
 * Rearranges pairings so that teams of one community meet as rarely as their numbers allow. It
 * finds the lowest reachable count first, moving the bye if that lowers it, and returns the given
 * pairings untouched when they already reach it. Otherwise it pairs anew from the top of the
 * order, holding each choice to that count.
 */
import type { Pairing } from '../pairing/swissRoundPairings';

/** Pairs the order again so that as few teams as possible meet their own community; the bye may move for it. */
export function spreadCommunities(
  order: readonly string[],
  pairings: Pairing,
  communityOf: ReadonlyMap<string, string>,
): Pairing {
  const isInside = (a: string, b: string | null) => {
    const community = communityOf.get(a);
    return community !== undefined && b !== null && communityOf.get(b) === community;
  };
  const without = (id: string | undefined) => order.filter((other) => other !== id);

  const givenBye = pairings.find((pairing) => pairing.isBye)?.playerAId;
  let byeId = givenBye;
  let fewest = unavoidablePairs(without(byeId), communityOf);
  // Runs from the bottom of the order, and a tie keeps the earlier choice. For X X X Y Y with the
  // bye on a Y the count is 3 - 2 = 1; on the last X it is 2 - 2 = 0.
  for (let i = order.length - 1; givenBye !== undefined && fewest > 0 && i >= 0; i--) {
    const inside = unavoidablePairs(without(order[i]), communityOf);
    if (inside < fewest) [byeId, fewest] = [order[i], inside];
  }
  const insideNow = pairings.filter(({ playerAId, playerBId }) => isInside(playerAId, playerBId)).length;
  if (byeId === givenBye && insideNow === fewest) return pairings;

  const spread: Pairing = [];
  let inside = 0;
  let remaining = without(byeId);
  while (remaining.length >= 2) {
    const [first, ...others] = remaining as [string, ...string[]];
    // The first partner that keeps the total reachable wins. For X X Y Y the target is 0: X with X
    // costs 1 + 1, so the first Y is taken.
    const partner =
      others.find((id) => {
        const rest = others.filter((other) => other !== id);
        return inside + Number(isInside(first, id)) + unavoidablePairs(rest, communityOf) === fewest;
      }) ?? others[0]!;
    if (isInside(first, partner)) inside++;
    spread.push({ playerAId: first, playerBId: partner, isBye: false });
    remaining = others.filter((id) => id !== partner);
  }
  if (byeId !== undefined) spread.push({ playerAId: byeId, playerBId: null, isBye: true });
  return spread;
}

/** A community that holds more than half of the teams has to meet itself. */
function unavoidablePairs(ids: readonly string[], communityOf: ReadonlyMap<string, string>): number {
  // Teams without a community enlarge only the half: 4 of 6 from one community give 4 - 3 = 1.
  const sizes = new Map<string, number>();
  for (const id of ids) {
    const community = communityOf.get(id);
    if (community !== undefined) sizes.set(community, (sizes.get(community) ?? 0) + 1);
  }
  return Math.max(0, Math.max(0, ...sizes.values()) - Math.floor(ids.length / 2));
}
