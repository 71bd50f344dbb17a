/*
 * Frames the open event with its header, notices and tabs, and hands the tabs to the team
 * workspace or to `SoloTabs`, depending on the event. The chosen tab lives at the top, because
 * both kinds and the judges' panel need it. What is shown is worked out from it on each render.
 * Ways out of the event pass through `mayLeave`, which asks about a started correction and unsaved
 * settings before it lets anything go.
 */
import { lazy, useState, useSyncExternalStore } from 'react';
import type { AuthApi } from '../../backend/signIn/useAuth';
import { GHOST_ID } from '../../engine/model/event';
import { hasKnockout, isTeamEvent } from '../../engine/model/findInEvent';
import { isBracketOnly, isDecidedWithoutKnockout } from '../../engine/pairing/eventShape';
import { PhoneJudgesPanel } from '../../judge/hub/card/PhoneJudgesPanel';
import { Button } from '../../kit/controls/Button';
import { ReadOnly } from '../../kit/controls/ReadOnly';
import { Tabs } from '../../kit/controls/Tabs';
import { useUnsavedParts, type OnUnsaved } from '../../kit/hooks/useUnsavedNotice';
import { LoadGuard } from '../../kit/layout/LoadGuard';
import { reloadPage } from '../../platform/reloadPage';
import { hasUnsavedWork, subscribeUnsavedWork } from '../../platform/unsavedWork';
import { KnockoutTab } from '../solo/knockout/KnockoutTab';
import { RosterTab } from '../solo/roster/RosterTab';
import { RoundsTab } from '../solo/rounds/RoundsTab';
import { StandingsTab } from '../solo/standings/StandingsTab';
import type { TournamentSession } from '../store/deskStore';
import { useLostCorrectionNotice } from '../views/score/correctionMemory';
import { mayGoOn } from '../views/score/mayLeaveCorrection';
import { goToStep } from '../views/stepHead';
import { FormatSwitchPanel } from './format/FormatSwitchPanel';
import { EventHeader } from './frame/EventHeader';
import { TabPanel } from './frame/TabPanel';
import { useShareLink } from './frame/useShareLink';
import { loadSeasonPoints, loadTeamWorkspace } from './eventParts';
import { openingTab, shownSoloTab, shownTeamTab, soloTabs, type WorkspaceTab } from './frame/workspaceTabs';
import { EventNotices } from './notices/EventNotices';
import { SettingsTab } from './settings/SettingsTab';

/**
 * The same loaders that `loadDesk` runs ahead of time, so these parts can be there before an event
 * first needs them.
 */
const TeamWorkspace = lazy(loadTeamWorkspace);
const SeasonPointsPanel = lazy(loadSeasonPoints);

type EventWorkspaceProps = {
  session: TournamentSession;
  auth: AuthApi;
  onSignIn: () => void;
  onCopyRoster: () => void;
  onLeave: () => void;
};

/** Everything around the open event. Needs a key: what it remembers belongs to one event. */
export default function EventWorkspace(props: EventWorkspaceProps) {
  const { session, auth } = props;
  // Read without a check, so this may be mounted only while an event is open; the console sees to
  // that.
  const event = session.tournament;
  // Decided once: nobody's tab changes because another laptop pairs.
  const [tab, setTab] = useState(() => openingTab(event, session.completed));
  // Unsaved work is tracked outside React. It takes away the reload button further down, because
  // reloading would lose that work.
  const isUnsaved = useSyncExternalStore(subscribeUnsavedWork, hasUnsavedWork);
  const share = useShareLink(event.id, session.publish);
  // Judging by phone needs an account, a console that can read the newest ops and an event that
  // still exists in the cloud. If one of these falls away, both the tab and its panel go.
  const hasJudges = auth.session !== null && !session.staleBundle && !session.deletedInCloud;
  const { onUnsaved, mayDiscard } = useUnsavedParts();
  // Asks in order: if the organizer stays with the correction, the second question is not put.
  const mayLeave = () => mayGoOn() && mayDiscard('Leave the settings? What you changed there is not saved yet.');
  // These three take the place of the props of the same name, so that the header and the notices
  // cannot leave without the question.
  const onSignIn = () => mayLeave() && props.onSignIn();
  const onLeave = () => mayLeave() && props.onLeave();
  const onCopyRoster = () => mayLeave() && props.onCopyRoster();
  // `tab` stays as it was chosen, and the one to show is derived from it. `SoloTabs` derives it
  // with the same function, so the judges' panel here and the tab bar there agree.
  const shownTab = isTeamEvent(event) ? shownTeamTab(event, tab, hasJudges) : shownSoloTab(event, tab, hasJudges);
  return (
    <>
      <EventHeader
        session={session}
        auth={auth}
        mayLeave={mayLeave}
        onSignIn={onSignIn}
        onShare={() => void share.share()}
        onCopyRoster={onCopyRoster}
        onLeave={onLeave}
      />
      <EventNotices session={session} auth={auth} share={share} onSignIn={onSignIn} onLeave={onLeave} />
      {isTeamEvent(event) ? (
        <LoadGuard>
          <TeamWorkspace session={session} tab={tab} onTab={setTab} hasJudges={hasJudges} />
        </LoadGuard>
      ) : (
        <SoloTabs {...{ session, tab, hasJudges, mayLeave, onUnsaved }} onTab={setTab} />
      )}
      {hasJudges && (
        <TabPanel tab="judge" isShown={shownTab === 'judge'}>
          <PhoneJudgesPanel session={session} visible={shownTab === 'judge'} />
        </TabPanel>
      )}
      {session.staleBundle && (
        <div role="alert" className="desk-out-of-date">
          ⚠️ This console is OUT OF DATE — newer devices are writing ops it can't read, so scores here are incomplete
          and this laptop has stopped publishing the live feed.
          {!isUnsaved && (
            <Button variant="secondary" size="sm" onClick={() => void reloadPage()}>
              Reload now
            </Button>
          )}
        </div>
      )}
    </>
  );
}

/** For administrators, once the event is decided. */
function SeasonPoints({ session }: { session: TournamentSession }) {
  // Two conditions must hold: an administrator with a working cloud copy, and an event that is
  // decided. Being marked completed is enough for the second, but so is a knockout champion, or a
  // format that is decided without a knockout.
  const { isAdmin, cloudEnabled, orgId, staleBundle, deletedInCloud, completed, knockoutChampion } = session;
  const event = session.tournament;
  if (!isAdmin || !cloudEnabled || staleBundle || deletedInCloud) return null;
  if (!completed && !knockoutChampion && !isDecidedWithoutKnockout(event)) return null;
  // Nothing is shown while the panel loads. The session's organization goes before the one noted
  // in the event.
  return (
    <LoadGuard waiting={null}>
      <SeasonPointsPanel eventId={event.id} sessionOrgId={orgId ?? event.orgId} readEvent={session.freshEvent} />
    </LoadGuard>
  );
}

type SoloTabsProps = {
  session: TournamentSession;
  tab: WorkspaceTab;
  onTab: (tab: WorkspaceTab) => void;
  hasJudges: boolean;
  mayLeave: () => boolean;
  onUnsaved: OnUnsaved;
};

function SoloTabs({ session, tab, onTab, hasJudges, mayLeave, onUnsaved }: SoloTabsProps) {
  // Kept here because the roster sets it and the rounds read it, and those two are not mounted
  // together.
  const [startReviewed, setStartReviewed] = useState(false);
  const event = session.tournament;
  const shown = shownSoloTab(event, tab, hasJudges);
  const { completed, deletedInCloud, cloudEnabled } = session;
  // Once a round exists its pairings rest on the format, so the choice goes with the first one,
  // and also when the event is completed or deleted.
  const canChangeFormat = event.rounds.length === 0 && !completed && !deletedInCloud;
  useLostCorrectionNotice(event);

  function changeTab(id: string) {
    // Pressing the tab that is already shown leaves nothing, so it asks nothing. For another tab,
    // a refusal keeps the current one mounted with its entries.
    if (id === shown || mayLeave()) onTab(id as WorkspaceTab);
  }

  function proceedToKnockout() {
    // Only on the first way to the knockout: once there is one, coming back to it leaves the
    // broadcast as it is.
    if (!hasKnockout(event)) session.setBroadcast('cut');
    goToStep(() => onTab('knockout'));
  }

  // Builds the content of one tab at a time. Changing tabs unmounts the last one with its local
  // state, which is why `changeTab` asks first.
  function shownTab() {
    switch (shown) {
      case 'players':
        // The ghost does not count as a player: a roster with nobody in it, or with the ghost
        // alone, is empty.
        return (
          <div className="bx-stack">
            {canChangeFormat && (
              <FormatSwitchPanel
                t={event}
                rosterEmpty={event.players.every((player) => player.id === GHOST_ID)}
                setShape={session.bracket.setShape}
                setRoundRobin={session.soloPhases.setRoundRobin}
                teams={{
                  convertToTeams: session.team.convertToTeams,
                  setPhases: session.team.setPhases,
                  // After the conversion this component gives way to the team workspace, which
                  // finds the tab already set to its teams.
                  onConverted: () => onTab('teams'),
                }}
              />
            )}
            <RosterTab
              session={session}
              onPrepareRounds={() => {
                // Set along with the change of tab, so the rounds are told from the start that the
                // review was asked for.
                setStartReviewed(true);
                goToStep(() => onTab('swiss'));
              }}
              onBracketStarted={() => goToStep(() => onTab('knockout'))}
            />
          </div>
        );
      case 'swiss':
        return <RoundsTab session={session} preStartReviewed={startReviewed} onProceedKnockout={proceedToKnockout} />;
      case 'knockout':
        // An event that is nothing but a bracket ends on this tab, so its season points are
        // offered here. Other events have them under the standings.
        return (
          <div className="bx-stack">
            <KnockoutTab session={session} onGoStart={() => goToStep(() => onTab('players'))} />
            {isBracketOnly(event) && <SeasonPoints session={session} />}
          </div>
        );
      case 'standings':
        return (
          <div className="bx-stack">
            <StandingsTab
              tournament={event}
              ranked={session.ranked}
              completed={completed}
              historyEnabled={cloudEnabled}
            />
            <SeasonPoints session={session} />
          </div>
        );
      case 'settings':
        return (
          <SettingsTab
            tournament={event}
            cloudEnabled={cloudEnabled}
            newestEvent={session.newestEvent}
            onSaveConfig={(config) => {
              // Saved to the store before the sync, so that there is something new to send. The
              // sync is not awaited, and a slow network does not hold up the form.
              session.updateConfig(config);
              // The others should have it before they save.
              void session.sync();
            }}
            getOrgSettings={session.getOrgSettings}
            saveOrgSettings={session.saveOrgSettings}
            onUnsaved={onUnsaved}
          />
        );
      case 'judge':
        // Its panel stays when the tab changes, and so stands beside the tabs.
        return null;
    }
  }

  // On the judges' tab the bar stays, while this panel is hidden and empty; the parent shows the
  // judges' own panel below it.
  return (
    <>
      <div className="desk-tabs">
        <Tabs items={soloTabs(event, hasJudges)} value={shown} hasPanels onChange={changeTab} />
      </div>
      <TabPanel tab={shown} isShown={shown !== 'judge'}>
        {/* Nothing can be written to a deleted event, so nothing may look as if it could; all of it can be read. */}
        <ReadOnly value={deletedInCloud !== null}>{shownTab()}</ReadOnly>
      </TabPanel>
    </>
  );
}
