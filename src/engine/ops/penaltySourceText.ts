/*
 * Sorts one side's live penalty taps by the device they came from and words the distinct sources
 * as one phrase: named phones first, then unnamed ones, other laptops and this laptop.
 */
import { joinWithAnd } from '../../shared/joinWithAnd';
import type { Match, Side } from '../model/event';
import { isDeskJudge, liveTaps } from './liveTaps';

/** Who gave a side its penalties, for the warning before the next one. */
export function penaltySourceText(
  match: Pick<Match, 'taps'>,
  side: Side,
  myJudgeId: string,
  nameOf: (judgeId: string) => string | null | undefined,
): { where: string; fromPhone: boolean; fromOtherLaptop: boolean } {
  const named = new Set<string>();
  const phones = new Set<string>();
  const laptops = new Set<string>();
  let here = false;
  for (const tap of liveTaps(match)) {
    if (!tap.penalty || tap.side !== side) continue;
    const { judgeId } = tap;
    // Has to come before the desk check, or this laptop's own desk id would be counted among the
    // other laptops.
    if (judgeId === myJudgeId) {
      here = true;
    } else if (judgeId && isDeskJudge(judgeId)) {
      laptops.add(judgeId);
    } else {
      const name = judgeId && nameOf(judgeId)?.trim();
      // Two judges with the same name merge into one entry here. Without a judge id, the tap's id
      // keeps each tap a separate phone.
      if (name) named.add(`${name}'s phone`);
      else phones.add(judgeId || `anon:${tap.id}`);
    }
  }
  const parts = [...named];
  // "Other" only makes sense after a named phone.
  const other = named.size > 0;
  if (phones.size === 1) parts.push(other ? "another judge's phone" : "a judge's phone");
  if (phones.size > 1) parts.push(`${phones.size} ${other ? 'other ' : ''}judges' phones`);
  if (laptops.size > 0) parts.push(laptops.size === 1 ? 'another laptop' : `${laptops.size} other laptops`);
  if (here) parts.push('this laptop');
  return {
    where: joinWithAnd(parts),
    fromPhone: named.size + phones.size > 0,
    fromOtherLaptop: laptops.size > 0,
  };
}
