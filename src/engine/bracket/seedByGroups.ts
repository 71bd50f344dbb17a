import { nextPowerOfTwo } from '../../shared/powersOfTwo';
import { bracketSeedOrder } from './bracketSeedOrder';

const FULL_BUDGET = 200_000;
const SWAP_BUDGET = 5_000;

type Qualifier = { id: string; group: number };

/**
 * Seeds qualifiers so that members of one group meet as late as possible. Group winners take the best seeds, then come
 * all runners-up, and so on: within such a tier the entries only exchange seeds among themselves.
 */
export function seedByGroups(
  groups: readonly (readonly string[])[],
  perGroup: number,
  overallOrder: readonly string[],
): string[] {
  const seen = new Set<string>();
  const qualified = groups.map((group) => group.filter((id) => !seen.has(id) && seen.add(id)).slice(0, perGroup));
  const tiers = tiersOf(qualified, overallOrder);
  const total = tiers.flat().length;
  if (total === 0) return [];

  const size = nextPowerOfTwo(total);
  /** Where in the bracket seed 1, 2, … stands. */
  const lines: number[] = [];
  bracketSeedOrder(size).forEach((seed, line) => (lines[seed - 1] = line));
  const sections = qualified.map((members) => size / nextPowerOfTwo(members.length));
  const deepest = Math.max(...sections.map((section) => Math.ceil(Math.log2(Math.max(2, section) / 2))));
  const [leaders = [], ...followers] = tiers;

  /** At each level a group's members may come half as close to each other. */
  const trySeats = (arrangement: Qualifier[], budget: number): string[] | null => {
    for (let level = 0; level <= deepest; level++) {
      const blocks = sections.map((section) => Math.max(2, Math.floor(section / 2 ** level)));
      const seats = seatApart(arrangement, followers, lines, blocks, budget);
      if (seats) return seats;
    }
    return null;
  };

  const natural = trySeats(leaders, FULL_BUDGET);
  if (natural) return natural;
  for (let distance = 1; distance < leaders.length; distance++) {
    for (let first = 0; first + distance < leaders.length; first++) {
      const arrangement = [...leaders];
      [arrangement[first], arrangement[first + distance]] = [leaders[first + distance]!, leaders[first]!];
      const seats = trySeats(arrangement, SWAP_BUDGET);
      if (seats) return seats;
    }
  }
  return tiers.flat().map(({ id }) => id);
}

/** Tier 0 holds the group winners, tier 1 the runners-up, each in overall order. */
function tiersOf(qualified: string[][], overallOrder: readonly string[]): Qualifier[][] {
  const position = new Map(overallOrder.map((id, index) => [id, index]));
  const positionOf = ({ id }: Qualifier) => position.get(id) ?? Infinity;
  const tiers: Qualifier[][] = [];
  qualified.forEach((members, group) => members.forEach((id, tier) => (tiers[tier] ??= []).push({ id, group })));
  for (const tier of tiers) {
    tier.sort((a, b) => (positionOf(a) === positionOf(b) ? a.group - b.group : positionOf(a) - positionOf(b)));
  }
  return tiers;
}

/**
 * Everybody takes the best free seed of the tier whose block of lines holds nobody of the same group.
 * `blocks` has each group's block size.
 */
function seatApart(
  leaders: Qualifier[],
  followers: Qualifier[][],
  lines: readonly number[],
  blocks: readonly number[],
  budget: number,
): string[] | null {
  const seats: (Qualifier | undefined)[] = [...leaders];
  const takenBlocks = blocks.map(() => new Set<number>());
  const blockOf = (group: number, seat: number) => Math.floor(lines[seat]! / blocks[group]!);
  leaders.forEach(({ group }, seat) => takenBlocks[group]!.add(blockOf(group, seat)));

  const waiting: { member: Qualifier; from: number; to: number }[] = [];
  let from = leaders.length;
  for (const tier of followers) {
    for (const member of tier) waiting.push({ member, from, to: from + tier.length });
    from += tier.length;
  }

  const place = (next: number): boolean => {
    const turn = waiting[next];
    if (!turn) return true;
    if (budget-- <= 0) return false;
    const { member, from, to } = turn;
    const taken = takenBlocks[member.group]!;
    for (let seat = from; seat < to; seat++) {
      const block = blockOf(member.group, seat);
      if (seats[seat] || taken.has(block)) continue;
      seats[seat] = member;
      taken.add(block);
      if (place(next + 1)) return true;
      seats[seat] = undefined;
      taken.delete(block);
    }
    return false;
  };
  return place(0) ? seats.flatMap((member) => (member ? [member.id] : [])) : null;
}
