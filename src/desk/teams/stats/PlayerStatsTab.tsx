import type { EventState } from '../../../engine/model/event';
import { teamMemberStats } from '../../../engine/stats/teamMemberStats';
import { Card } from '../../../kit/Card';

type PlayerStatsTabProps = {
  t: EventState;
  crowned: string | null;
  /** Champion by the results, before somebody crowns it. */
  decided: string | null;
};

export function PlayerStatsTab({ t }: PlayerStatsTabProps) {
  const rows = teamMemberStats(t);
  return (
    <Card title={`Player stats · ${rows.length}`}>
      {rows.map(({ teamId, mid, name, boardsWon, boardsLost, points }) => (
        <div key={`${teamId} ${mid}`}>
          {name} · {boardsWon}–{boardsLost} boards · {points} pts
        </div>
      ))}
    </Card>
  );
}
