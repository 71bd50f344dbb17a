/*
 * Shows the player's own ladder standing as one wide button that leads to the rankings. The
 * standing comes in from the caller; nothing is fetched here.
 */
import type { LadderStanding } from '../../backend/players/publicProfile';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { playedLine } from './boardRows';

const SHEET = `
.kvt-ladder {
  display: flex; align-items: center; justify-content: space-between; gap: var(--space-3); width: 100%; padding: var(--space-4); cursor: pointer;
  border: 1px solid var(--accent-line); border-radius: var(--radius-lg); background: var(--accent-soft); color: var(--text-1); text-align: left;
}
.kvt-ladder small { display: block; color: var(--accent-text); font-size: var(--text-sm); font-weight: 600; }
.kvt-ladder strong { display: block; font-family: var(--font-display); font-size: var(--text-2xl); line-height: 1.3; }
.kvt-ladder span span { color: var(--text-2); font-size: var(--text-sm); }
`;

type MyLadderCardProps = { ladder: LadderStanding | null | undefined; onOpenRankings: () => void };

export function MyLadderCard({ ladder, onOpenRankings }: MyLadderCardProps) {
  injectStyleOnce('kvt-ladder-style', SHEET);
  // Null and undefined are treated alike: without a standing there is no card.
  if (!ladder) return null;
  // Both conditions are needed. A standing that is not provisional but has a null rank also reads
  // "Provisional", so "#null" is never printed, whereas the hint to keep playing depends on the
  // provisional flag alone.
  const isRanked = !ladder.provisional && ladder.rank !== null;
  return (
    <button type="button" className="kvt-ladder" onClick={onOpenRankings}>
      <span>
        <small>🏆 Top Bladers</small>
        <strong>
          {isRanked ? `#${ladder.rank}` : 'Provisional'} · {ladder.points} pts
        </strong>
        <span>
          {playedLine(ladder)}
          {ladder.provisional && ' · keep playing to rank'}
        </span>
      </span>
      Board →
    </button>
  );
}
