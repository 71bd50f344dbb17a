import { compareOps } from '../ops/compareOps';
import type { Op } from '../ops/op';

/**
 * Entries that left a round robin, the first one first. Of two who both left, the later one has won their match: whoever
 * lets them leave once more keeps to this order.
 */
export function inOrderOfLeaving(ids: readonly string[], ops: readonly Op[]): string[] {
  const left = new Set<unknown>();
  const leaving = ops.filter(({ type }) => type === 'WALKOVER' || type === 'DROP_PLAYER').sort(compareOps);
  for (const { type, payload } of leaving) {
    const { playerId, on, droppedRound } = payload;
    if (on === true) left.add(playerId);
    else if (type === 'WALKOVER' || droppedRound === null) left.delete(playerId);
  }
  const order = [...left];
  return ids.toSorted((a, b) => order.indexOf(a) - order.indexOf(b));
}
