/*
 * Works out which group stages fit a number of entries and ranks them by a penalty, lowest first.
 * Each possible group count fixes the sizes, rounds and estimated time; each number of qualifiers
 * then turns it into a separate plan. Size and knockout limits drop a plan outright, while the
 * penalty only orders those that are left. The sentence shown for a plan is built from the same
 * numbers that were ranked.
 */
import { isPowerOfTwo, nextPowerOfTwo } from '../../shared/powersOfTwo';
import { plural } from '../../shared/texts';
import { roundRobinRoundCount } from './roundRobinSchedule';

export const MAX_GROUP_SIZE = 8;
export const DEFAULT_STADIUMS = 8;
const MAX_PLANS = 8;
const MAX_KNOCKOUT = 32;
const ADVANCE_COUNTS = [1, 2, 3, 4, 8];
const LONG_DAY_MINUTES = 300;

export type GroupPlan = {
  groups: number;
  /** Larger groups first. */
  sizes: number[];
  rounds: number;
  matchesPerRound: number;
  estMinutes: number;
  /** Qualifiers of each group. */
  advance: number;
  koSize: number;
  /** The plan as one sentence. */
  line: string;
  idleRounds: number;
};

/** Group stages for a number of teams, the most sensible first. */
export function suggestGroupFormats(
  entryCount: number,
  stadiums: number,
  { showTime = true, boards }: { showTime?: boolean; boards?: number } = {},
): GroupPlan[] {
  const entries = Math.floor(entryCount);
  const tables = Math.floor(stadiums);
  const plans: { plan: GroupPlan; penalty: number }[] = [];
  for (let groups = 1; groups <= entries / 2; groups++) {
    const small = Math.floor(entries / groups);
    const large = Math.ceil(entries / groups);
    // With 10 entries one group is too large, two give 5 and 5, three give 4, 3 and 3, and four or
    // five would leave groups of 2.
    if (large > MAX_GROUP_SIZE || (groups > 1 && small < 3)) continue;
    const sizes = Array.from({ length: groups }, (_, group) => (group < entries % groups ? large : small));
    const rounds = roundRobinRoundCount(large);
    // Odd and even sizes differ here: 9 entries in groups of 5 and 4 need 5 and 3 rounds, so the
    // smaller group idles for 2. Groups of 4 and 3 both need 3.
    const idleRounds = rounds - roundRobinRoundCount(small);
    const matchesPerRound = sizes.reduce((sum, size) => sum + Math.floor(size / 2), 0);
    // Matches beyond the number of tables wait for another wave: 4 matches on 3 tables take 2.
    // Without tables the estimate assumes that a round fits into one wave.
    const waves = tables > 0 ? Math.ceil(matchesPerRound / tables) : 1;
    const estMinutes = rounds * waves * matchMinutes(boards);
    for (const advance of ADVANCE_COUNTS) {
      const koSize = groups * advance;
      // Somebody has to go out even in the smallest group, and a knockout needs at least two
      // entries.
      if (advance >= small || koSize < 2 || koSize > MAX_KNOCKOUT) continue;
      const numbers = { groups, sizes, rounds, matchesPerRound, estMinutes, advance, koSize, idleRounds };
      const line = planLine(numbers, tables, showTime);
      plans.push({ plan: { ...numbers, line }, penalty: penaltyOf(numbers, entries) });
    }
  }
  // Equal penalties are settled by fewer groups, then by fewer qualifiers, which keeps the order
  // predictable.
  plans.sort((a, b) => a.penalty - b.penalty || a.plan.groups - b.plan.groups || a.plan.advance - b.plan.advance);
  return plans.slice(0, MAX_PLANS).map(({ plan }) => plan);
}

export function idealKnockoutSize(entryCount: number): number {
  if (entryCount >= 30) return 16;
  if (entryCount >= 12) return 8;
  return entryCount >= 6 ? 4 : 2;
}

export function matchMinutes(boards = 3): number {
  return boards >= 5 ? 35 : 20;
}

/**
 * Whole hours drop the minutes: 120 gives "2 h", 125 gives "2 h 5 min".
 */
export function formatMinutes(minutes: number): string {
  if (minutes < 60) return `${minutes} min`;
  const rest = minutes % 60;
  return `${Math.floor(minutes / 60)} h${rest > 0 ? ` ${rest} min` : ''}`;
}

type PlanNumbers = Omit<GroupPlan, 'line'>;

/**
 * For 12 entries, 8 tables and the default boards, four groups of 3 with two qualifiers cost 3 for
 * the small groups plus 0.06 for 60 minutes. Two groups of 6 with four qualifiers cost 4 plus 0.1,
 * so they rank lower.
 */
function penaltyOf({ groups, advance, koSize, estMinutes, idleRounds }: PlanNumbers, entries: number): number {
  const ideal = idealKnockoutSize(entries);
  const groupSize = entries / groups;
  let penalty = idleRounds * 3 + estMinutes / 1000;
  if (!isPowerOfTwo(koSize)) penalty += 50;
  if (koSize !== ideal) penalty += koSize === ideal * 2 || koSize === ideal / 2 ? 5 : 20;
  if (advance !== 2) penalty += advance === 1 || advance === 4 ? 4 : 8;
  if (koSize < 4 && entries >= 6) penalty += 30;
  if (groupSize < 4) penalty += (4 - groupSize) * 3;
  if (groupSize > 6) penalty += (groupSize - 6) * 3;
  if (estMinutes > LONG_DAY_MINUTES) penalty += ((estMinutes - LONG_DAY_MINUTES) / 60) * 3;
  return penalty;
}

function planLine(plan: PlanNumbers, tables: number, showTime: boolean): string {
  const { groups, sizes, rounds, matchesPerRound, estMinutes, advance, koSize, idleRounds } = plan;
  // Relies on sizes running from large to small.
  const [large, small] = [sizes[0]!, sizes.at(-1)!];
  const parts = [
    groups === 1
      ? `1 bracket of ${large} = everyone plays everyone`
      : `${groups} brackets of ${small === large ? large : `${small}–${large}`}`,
    plural(rounds, 'round'),
    `${plural(matchesPerRound, 'match', 'matches')} per round`,
  ];
  if (showTime) parts.push(`about ${formatMinutes(estMinutes)}${tables > 0 ? ` on ${plural(tables, 'stadium')}` : ''}`);
  // Three groups with two qualifiers each make 6, which go into a bracket of 8 with 2 byes.
  const bracket = nextPowerOfTwo(koSize);
  const knockout =
    bracket === koSize
      ? `${koSize}-team knockout`
      : `${koSize} qualify → ${bracket}-team knockout with ${plural(bracket - koSize, 'bye')}`;
  parts.push(`top ${advance}${groups > 1 ? ' per bracket' : ''} → ${knockout}`);
  if (idleRounds > 0) parts.push(`brackets of ${small} sit out ${plural(idleRounds, 'round')}`);
  return parts.join(' · ');
}
