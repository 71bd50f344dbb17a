import { compareTexts } from '../../shared/compareTexts';
import type { Op } from './op';

type Placed = Pick<Op, 'lamport' | 'deviceId' | 'opId'>;

/** The one order in which every desk folds a log, however the ops arrived. */
export function compareOps(a: Placed, b: Placed): number {
  return a.lamport - b.lamport || compareTexts(a.deviceId, b.deviceId) || compareTexts(a.opId, b.opId);
}

export function isLaterOp(a: Placed, b: Placed): boolean {
  return compareOps(a, b) > 0;
}

/** An op without a sound clock has no place in the order. */
export function hasSoundClock(op: Pick<Op, 'lamport'>): boolean {
  return Number.isSafeInteger(op.lamport) && op.lamport >= 0;
}
