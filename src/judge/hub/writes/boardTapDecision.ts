import type { Match } from '../../../engine/model/event';
import { PENDING_TAP_HOLD_MS } from '../../../engine/ops/finalConfirms';
import { liveTaps } from '../../../engine/ops/liveTaps';

const SAME_BOARD_MS = 5000;

/** `at`: when the desk took it. */
export type BoardTap = { id: string; at: number };

type NewTap = {
  tapId: string;
  /** The board that it decides. */
  bn: number;
  /** The undo that cleared the board before. */
  ub?: string;
};
type Desk = {
  /** By board number. */
  boardTaps: ReadonlyMap<number, BoardTap>;
  seen: ReadonlySet<string>;
  /** Boards won so far, by either side. */
  played: number;
  now: number;
  /** When the tap came for the first time. */
  since: number;
};

/**
 * Two judges, or two pages of one, may both send who won a board: it counts once. "wait": an undo before it is still on
 * its way. "undone": the event takes it, and it never counts.
 */
export function boardTapDecision(
  { tapId, bn, ub }: NewTap,
  match: Pick<Match, 'taps'>,
  { boardTaps, seen, played, now, since }: Desk,
): 'wait' | 'undone' | 'count' | 'drop' {
  const { taps = [] } = match;
  const isKnown = (id: string) => seen.has(id) || taps.some((tap) => tap.id === id);
  if (ub && !isKnown(ub)) return 'wait';
  // What that undo took back may itself stand on an undo that has not come. Another desk may have answered it, though.
  const undone = taps.find(({ id }) => id === ub)?.undoOf;
  if (undone && !isKnown(undone) && now - since < PENDING_TAP_HOLD_MS) return 'wait';
  if (taps.some(({ undoOf, dead }) => undoOf === tapId && !dead)) return 'undone';

  const live = new Set(liveTaps(match).map(({ id }) => id));
  const known = boardTaps.get(bn);
  if (known && known.id !== tapId && now - known.at < SAME_BOARD_MS) return 'drop';
  const tapped = [...boardTaps.values()].filter(({ id }) => live.has(id)).length;
  const isDecided = played >= bn && ((known && live.has(known.id)) || tapped < played);
  return isDecided ? 'drop' : 'count';
}
