import { FINISH_TYPES } from '../model/event';
import { sumFinishes } from './splitBattlePoints';
import type { FinishNumbers } from './statsModel';

/** Whole hundredths, halves up, without the rounding errors of fractions. */
export function averageHundredths(sum: number, count: number): number | null {
  return count === 0 ? null : Math.floor((200 * Math.max(0, sum) + count) / (2 * count));
}

export function formatAverage(sum: number, count: number): string {
  const hundredths = averageHundredths(sum, count);
  return hundredths === null ? '—' : (hundredths / 100).toFixed(2);
}

/** Whole percentages that add up to 100: what rounding down leaves goes to the largest remainders. */
export function finishShares(counts: FinishNumbers): FinishNumbers | null {
  const total = sumFinishes(counts);
  if (total === 0) return null;
  const shares = { ...counts };
  for (const type of FINISH_TYPES) shares[type] = Math.floor((100 * counts[type]) / total);
  const remainder = (type: (typeof FINISH_TYPES)[number]) => (100 * counts[type]) % total;
  const byRemainder = [...FINISH_TYPES].sort((a, b) => remainder(b) - remainder(a));
  for (const type of byRemainder.slice(0, 100 - sumFinishes(shares))) shares[type]++;
  return shares;
}
