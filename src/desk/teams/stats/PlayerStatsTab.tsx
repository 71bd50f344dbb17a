import type { EventState } from '../../../engine/model/event';
import { AwardsPanel } from '../../views/AwardsPanel';
import { TeamAwardsToProfiles } from './TeamAwardsToProfiles';
import { TeamMemberTable } from './TeamMemberTable';

type PlayerStatsTabProps = {
  t: EventState;
  crowned: string | null;
  /** Champion by the results, before somebody crowns it. */
  decided: string | null;
};

/** What single players did on their boards, and the awards that come of it. */
export function PlayerStatsTab({ t, crowned, decided }: PlayerStatsTabProps) {
  const mode = crowned ? 'final' : decided ? 'preview' : 'race';
  return (
    <div className="bx-stack">
      <AwardsPanel t={t} championId={crowned ?? decided} mode={mode} />
      {crowned && <TeamAwardsToProfiles key={t.id} t={t} championId={crowned} />}
      <TeamMemberTable t={t} />
    </div>
  );
}
