import { FINISH_TYPES, type FinishCounts } from '../model/event';
import type { FinishCode } from './liveSnapshot';

/** Absent when the side scored nothing at all; penalty points alone give "0000". */
export function matchFinishCode(counts: FinishCounts | null | undefined): FinishCode | undefined {
  return counts?.penalty ? codeOf(counts) : boardFinishCode(counts);
}

export function boardFinishCode(counts: FinishCounts | null | undefined): FinishCode | undefined {
  return counts && FINISH_TYPES.some((type) => counts[type] > 0) ? codeOf(counts) : undefined;
}

/** One digit each, so ten finishes of a type read as nine. */
function codeOf(counts: FinishCounts): FinishCode {
  return FINISH_TYPES.map((type) => Math.max(0, Math.min(9, counts[type]))).join('');
}
