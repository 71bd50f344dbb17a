/*
 * Shows one player leaderboard, chosen by the metric it is given, as a list of buttons that open a
 * player. The rows are read from the server and drawn in the order in which they come; place,
 * medal and bar all follow from that order and from the points of the first row. The ladder
 * differs from the other boards in that its rows can be provisional and its notes get the whole
 * row.
 */
import { useCallback, type CSSProperties } from 'react';
import { boardRowsOf, fetchJsonCached } from '../../backend/client/publicJson';
import { useRead } from '../../kit/hooks/useRead';
import { Card } from '../../kit/layout/Card';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { AuraAvatar } from '../../kit/people/AuraAvatar';
import { auraPalette, GOLD_AURA } from '../../kit/people/auraPalette';
import { classNames } from '../../kit/style/classNames';
import { barWidth, medalOf, playedLine } from './boardRows';
import type { LeaderboardMetric } from './leaderboardMetrics';

/**
 * Apart from the handle everything may be missing, so each use below brings its own fallback.
 */
type LeaderboardRow = {
  handle: string;
  name?: string | null;
  avatar_url?: string | null;
  aura_color?: string | null;
  points?: number;
  /** Some boards call the points so. */
  value?: number;
  events?: number;
  titles?: number;
  provisional?: boolean;
};

/**
 * Points of 0 are kept, because ?? passes over only null and undefined; a row with neither field
 * counts as 0.
 */
const pointsOf = ({ points, value }: LeaderboardRow) => points ?? value ?? 0;

type PlayerBoardProps = {
  metric: LeaderboardMetric;
  myHandle: string | null;
  onOpenPlayer: (handle: string) => void;
};

export function PlayerBoard({ metric: { id, unit }, myHandle, onOpenPlayer }: PlayerBoardProps) {
  // The reader changes only when the metric's id does. An inline function would be a new one on
  // every render.
  const board = useRead(
    useCallback(async () => boardRowsOf<LeaderboardRow>(await fetchJsonCached(`/leaderboard?metric=${id}&v=2`)), [id]),
  );
  const rows = board.data;
  // Trouble takes the whole place only while there are no rows. Once there are some, it is shown
  // above them and the list stays.
  if (!rows) return board.error ? <ReadTrouble read={board} /> : <p className="kvt-empty">Loading…</p>;
  if (rows.length === 0) {
    return <p className="kvt-empty">No data yet — this board fills in as bladers compete at verified events.</p>;
  }
  const isLadder = id === 'ladder';
  // The empty list has returned above, so a first row exists. Its points are the measure for every
  // bar, which relies on the server sending the leader first, as nothing is sorted here.
  const first = pointsOf(rows[0]!);
  return (
    <>
      <ReadTrouble read={board} />
      <Card padded={false} style={{ overflow: 'hidden' }}>
        <ol className="kvt-list">
          {rows.map((row, at) => {
            // An empty name falls back to the handle too, which ?? would not do.
            const name = row.name || row.handle;
            // The flag counts on the ladder alone; elsewhere such a row keeps its place and looks
            // like any other.
            const isProvisional = isLadder && Boolean(row.provisional);
            // Handles are compared without regard to case. For a null myHandle the right side is
            // undefined, so no row is marked.
            const isMine = row.handle.toLowerCase() === myHandle?.toLowerCase();
            const { rgb } = auraPalette(row.aura_color) ?? GOLD_AURA;
            const bar: CSSProperties = {
              width: `${barWidth(pointsOf(row), first, 6)}%`,
              background: `linear-gradient(90deg, rgba(${rgb}, 0.16), rgba(${rgb}, 0.02))`,
            };
            return (
              <li key={row.handle}>
                <button
                  type="button"
                  className={classNames(
                    'kvt-line kvt-rank',
                    isMine && 'kvt-rank--mine',
                    isProvisional && 'kvt-rank--provisional',
                  )}
                  onClick={() => onOpenPlayer(row.handle)}
                >
                  <span className="kvt-rank__bar" style={bar} />
                  <span className={classNames('kvt-rank__place', at < 3 && !isProvisional && 'kvt-rank__place--medal')}>
                    {isProvisional ? '—' : medalOf(at)}
                  </span>
                  <AuraAvatar src={row.avatar_url} name={name} aura={row.aura_color || 'gold'} size={34} />
                  <span className="kvt-line__text">
                    <span className="kvt-line__name">
                      {name}
                      {isMine && ' · you'}
                    </span>
                    <span className="kvt-line__note">
                      {playedLine(isLadder ? row : { events: row.events })}
                      {isProvisional && ' · provisional'}
                    </span>
                  </span>
                  <span className={classNames('kvt-line__value', pointsOf(row) < 0 && 'kvt-rank__negative')}>
                    {pointsOf(row)}
                    <small>{unit}</small>
                  </span>
                </button>
              </li>
            );
          })}
        </ol>
      </Card>
    </>
  );
}
