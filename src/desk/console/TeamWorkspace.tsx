/*
 * Renders a team event as a row of tabs with one panel below. The requested tab is first resolved
 * against the event and the presence of judges; that one result then marks the selected tab, picks
 * the panel's content and decides whether the panel shows. No tab state lives here: every move
 * goes back to the owner through onTab.
 */
import type { TeamEvent } from '../../engine/model/event';
import { isTeamSwiss } from '../../engine/team/teamGroups';
import { teamChampionFromStandings } from '../../engine/team/teamStageSummary';
import { ReadOnly } from '../../kit/controls/ReadOnly';
import { Tabs } from '../../kit/controls/Tabs';
import type { TournamentSession } from '../store/deskStore';
import { GroupsTab } from '../teams/phases/GroupsTab';
import { SwissTab } from '../teams/phases/SwissTab';
import { TeamKnockoutTab } from '../teams/phases/TeamKnockoutTab';
import { TeamsTab } from '../teams/roster/TeamsTab';
import { PlayerStatsTab } from '../teams/stats/PlayerStatsTab';
import { goToStep } from '../views/stepHead';
import { TabPanel } from './frame/TabPanel';
import { firstPhaseLabel, shownTeamTab, teamTabs, type TeamTab, type WorkspaceTab } from './frame/workspaceTabs';

type TeamWorkspaceProps = {
  session: TournamentSession;
  tab: WorkspaceTab;
  onTab: (tab: TeamTab) => void;
  hasJudges: boolean;
};

/** The tabs of a team event. */
export default function TeamWorkspace({ session, tab, onTab, hasJudges }: TeamWorkspaceProps) {
  // The cast checks nothing at run time, so this may be mounted only while the session holds a
  // team event.
  const event = session.tournament as TeamEvent;
  const { championId, knockoutChampion, deletedInCloud } = session;
  const shown = shownTeamTab(event, tab, hasJudges);
  const goKnockout = () => goToStep(() => onTab('tko'));

  function shownTab() {
    switch (shown) {
      case 'teams': {
        // An event with nothing but a knockout skips the first phase, so the roster's next step
        // leads straight to 'tko' instead of 'groups'.
        const onNext = event.format?.koOnly
          ? { label: 'Knockout', go: goKnockout }
          : { label: firstPhaseLabel(event), go: () => goToStep(() => onTab('groups')) };
        return <TeamsTab t={event} store={session} onNext={onNext} />;
      }
      case 'groups': {
        // Swiss rounds and groups share the tab id 'groups'; the event decides which component
        // stands there.
        const FirstPhase = isTeamSwiss(event) ? SwissTab : GroupsTab;
        return <FirstPhase t={event} store={session} onGoKnockout={goKnockout} />;
      }
      case 'tko':
        return <TeamKnockoutTab t={event} store={session} />;
      case 'pstats': {
        // The standings are asked only when the session names no knockout champion.
        const decided = knockoutChampion ?? teamChampionFromStandings(event);
        return <PlayerStatsTab t={event} crowned={championId} decided={decided} />;
      }
      case 'judge':
        // Its panel stays when the tab changes, and so stands beside the tabs.
        return null;
    }
  }

  return (
    <>
      <div className="desk-tabs">
        <Tabs items={teamTabs(event, hasJudges)} value={shown} hasPanels onChange={(id) => onTab(id as TeamTab)} />
      </div>
      <TabPanel tab={shown} isShown={shown !== 'judge'}>
        {/* Nothing can be written to a deleted event, so nothing may look as if it could; all of it can be read. */}
        <ReadOnly value={deletedInCloud !== null}>{shownTab()}</ReadOnly>
      </TabPanel>
    </>
  );
}
