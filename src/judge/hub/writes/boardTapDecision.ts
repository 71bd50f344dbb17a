import type { Match } from '../../../engine/model/event';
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
};

/**
 * Two judges, or two pages of one, may both send who won a board: it counts once. "wait": the undo before it is still on
 * its way. "undone": the event takes it, and it never counts.
 */
export function boardTapDecision(
  { tapId, bn, ub }: NewTap,
  match: Pick<Match, 'taps'>,
  { boardTaps, seen, played, now }: Desk,
): 'wait' | 'undone' | 'count' | 'drop' {
  const { taps = [] } = match;
  if (ub && !seen.has(ub) && !taps.some(({ id }) => id === ub)) return 'wait';
  if (taps.some(({ undoOf, dead }) => undoOf === tapId && !dead)) return 'undone';

  const live = new Set(liveTaps(match).map(({ id }) => id));
  const known = boardTaps.get(bn);
  if (known && known.id !== tapId && now - known.at < SAME_BOARD_MS) return 'drop';
  const tapped = [...boardTaps.values()].filter(({ id }) => live.has(id)).length;
  const isDecided = played >= bn && ((known && live.has(known.id)) || tapped < played);
  return isDecided ? 'drop' : 'count';
}
