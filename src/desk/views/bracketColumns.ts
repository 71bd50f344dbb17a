import type { EventState, Match, Round } from '../../engine/model/event';
import { statsRoundLabel } from '../../engine/stats/statsRoundLabel';

/** A cell keeps the place that its match has in the round, wherever the cell is drawn. */
export type BracketCell = { match: Match; number: number };

export type BracketColumn = {
  key: string;
  label: string;
  /** The half of a folded tree that the column stands in. */
  side: 'left' | 'final' | 'right';
  cells: BracketCell[];
  /** What feeds the next column: two cells one match, or each cell its own. */
  feeds: 'pairs' | 'single' | 'nothing';
  hasFeeders: boolean;
};

export function bracketColumns(
  event: EventState,
  rounds: readonly Round[],
): { mirror: boolean; columns: BracketColumn[] } {
  const sorted = rounds.toSorted((a, b) => a.roundNumber - b.roundNumber);
  const mirror = isFoldable(sorted);
  const lastIndex = sorted.length - 1;

  const columnOf = (round: Round, index: number, side: BracketColumn['side']): BracketColumn => {
    const cells = round.matches.map((match, place) => ({ match, number: place + 1 }));
    const half = cells.length / 2;
    const next = sorted[index + 1];
    return {
      key: `${round.id}-${side}`,
      label: roundLabel(event, round),
      side,
      cells: !mirror || side === 'final' ? cells : side === 'left' ? cells.slice(0, half) : cells.slice(half),
      feeds: !next ? 'nothing' : next.matches.length < cells.length && (!mirror || half > 1) ? 'pairs' : 'single',
      hasFeeders: index > 0,
    };
  };
  if (!mirror) return { mirror, columns: sorted.map((round, index) => columnOf(round, index, 'left')) };

  const before = sorted.slice(0, lastIndex);
  return {
    mirror,
    columns: [
      ...before.map((round, index) => columnOf(round, index, 'left')),
      columnOf(sorted[lastIndex]!, lastIndex, 'final'),
      ...before.map((round, index) => columnOf(round, index, 'right')).reverse(),
    ],
  };
}

/** A long tree is folded around its final, so that it fits the screen in both directions. */
function isFoldable(sorted: readonly Round[]): boolean {
  return (
    sorted.length >= 5 &&
    sorted.at(-1)!.matches.length === 1 &&
    sorted.slice(0, -1).every(({ matches }) => matches.length >= 2 && matches.length % 2 === 0)
  );
}

function roundLabel(event: EventState, round: Round): string {
  return round.bracket === 'bronze' ? '3rd Place' : statsRoundLabel(event, round);
}
