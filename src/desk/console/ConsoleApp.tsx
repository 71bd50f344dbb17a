/*
 * Decides what a visitor sees: a profile that still has to be settled comes first, then the player
 * app, then the desk with either the open event or the dashboard. The session from the store and
 * the account feed these choices, and the address can ask for an event or for the administrators'
 * part. New events of whatever format end in `createEvent`, which asks about a title in use,
 * creates the event and, for teams, converts it. Opening or leaving an event changes the session,
 * and the next render shows the other screen.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { listOrgTournaments } from '../../backend/events/tournaments';
import { useAuth } from '../../backend/signIn/useAuth';
import type { EventConfig, TeamSize } from '../../engine/model/event';
import type { OpDraft } from '../../engine/ops/formats';
import { randomDrawId } from '../../engine/pairing/randomDrawId';
import { planEventFormat, type FormatPlanInput } from '../../engine/presets/planEventFormat';
import { defaultTournamentConfig } from '../../engine/presets/soloDefaults';
import { Button } from '../../kit/controls/Button';
import { useDoublePressGuard } from '../../kit/hooks/useDoublePressGuard';
import { lazyScreen } from '../../kit/layout/lazyScreen';
import { CenteredNote, PageFrame } from '../../kit/layout/PageFrame';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { openPage } from '../../platform/reloadPage';
import { askBeforeLinks } from '../../platform/siteLinks';
import { inTime } from '../../shared/inTime';
import { normalizeName } from '../../shared/texts';
import type { TeamEventChoice } from '../store/actions/team/teamRoster';
import { deskOfPage, useTournament } from '../store/useTournament';
import { CONSOLE_SHEET } from './consoleSheet';
import { CopyRosterDialog } from './dashboard/CopyRosterDialog';
import type { TeamKind } from './dashboard/NewTournamentScreen';
import { loadSeasonPoints, loadTeamWorkspace } from './eventParts';
import { signOutOfDesk } from './frame/signOutOfDesk';
import { KeptAsideNotice } from './notices/KeptAsideNotice';
import { StorageFailBanner } from './notices/StorageFailBanner';
import { openCloudEvent, useAddressRequests } from './useAddressRequests';
import { useOrgAccent } from './useOrgAccent';
import { usePlayerAppGate } from './usePlayerAppGate';
import { useProfileGate } from './useProfileGate';

/**
 * These screens come with a `load` of their own, so they can be fetched ahead of time as well as
 * when first drawn.
 */
const PlayerApp = lazyScreen(() => import('../../player/app/PlayerApp'));
const ProfileOnboarding = lazyScreen(() => import('../../player/profile/ProfileOnboarding'));
/** With the first screen of whoever signs up: the app has nearly all of it anyway. */
export const loadPlayerApp = () => Promise.all([PlayerApp.load(), ProfileOnboarding.load()]);
/** A player's phone starts without the screens of the desk. */
const Dashboard = lazyScreen(() => import('./dashboard/Dashboard'));
const EventWorkspace = lazyScreen(() => import('./EventWorkspace'));

/** All that an event may need, ahead of time: by then the hall's Wi-Fi may be gone. */
export const loadDesk = () =>
  Promise.allSettled([
    Dashboard.load(),
    EventWorkspace.load(),
    loadTeamWorkspace(),
    loadSeasonPoints(),
    import('../../player/profile/MyProfilePage'),
    import('qrcode'),
    import('jsqr'),
  ]);

/** What makes a new event more than its configuration. */
type NewEventFormat = { ops?: OpDraft[]; team?: TeamEventChoice };

/**
 * Keyed by the outcomes of `session.openLocal` other than 'ok'; a new outcome there needs its text
 * here.
 */
const NOT_OPENED_TEXTS = {
  unreadable: "This device's copy of that event can't be read. If the event was synced, open it from Event history.",
  others: 'That event belongs to another account. It opens for that account and for the staff of its community.',
};

type ConsoleAppProps = {
  /** Leaves local mode for the sign-in screen. */
  onSignIn: () => void;
  /** Opens the judge's screens in place of this one; an empty code is the event that was judged last. */
  onJudge: (code: string) => void;
};

/** The organizer's console: the dashboard, or the workspace of the event that is open. */
export default function ConsoleApp({ onSignIn, onJudge }: ConsoleAppProps) {
  injectStyleOnce('desk-console-style', CONSOLE_SHEET);
  const auth = useAuth();
  const session = useTournament(auth.session?.user.id ?? null);
  const isStarting = useAddressRequests(session);
  // The address is read once, at mount, and says only what is wanted. Without `session.isAdmin`
  // nothing opens; if that right arrives later, the wish still holds and the part opens by itself.
  const [isAdminWanted, setAdminWanted] = useState(() => new URLSearchParams(location.search).has('admin'));
  const isAdminOpen = isAdminWanted && session.isAdmin;
  const playerApp = usePlayerAppGate(session, isAdminOpen);
  const profileGate = useProfileGate(auth.session?.user.id ?? null, session);
  // While the player app is open, null keeps the organization's accent off it.
  useOrgAccent(playerApp.isOpen ? null : session.accentColor);
  useEffect(askBeforeLinks, []);
  // At an open event, whoever presses twice means it: two finishes come fast.
  useDoublePressGuard(session.tournament === null);
  const { isHome, isWanted } = playerApp;
  // Loading ahead is a convenience, so a failed fetch of the player app is swallowed here.
  // `loadDesk` needs no catch, because `allSettled` does not reject. A page can do both.
  useEffect(() => {
    if (isHome) void loadPlayerApp().catch(() => {});
    if (!isWanted) void loadDesk();
  }, [isHome, isWanted]);
  // Kept above the workspace and the dashboard, as either can open the copy dialog, which is drawn
  // beside them.
  const [copySource, setCopySource] = useState<{ id: string; name: string } | null>(null);
  // A ref and not state: a second press before the next render must already find it set.
  const creating = useRef(false);
  const { tournament, cloudEnabled, orgId } = session;

  // The list that an event was opened from may have been long.
  const openId = tournament?.id;
  // A layout effect runs before the browser paints, so the new screen is not first seen scrolled
  // down. Leaving an event also changes the id, to undefined, and the dashboard starts at its top
  // too.
  useLayoutEffect(() => {
    window.scrollTo(0, 0);
  }, [openId]);

  // This device's events are looked at first, and a match there spares the request. In the cloud a
  // list that comes too late counts as empty: a slow network may cost the warning but not the
  // event.
  async function isTitleTaken(name: string): Promise<boolean> {
    const wanted = normalizeName(name);
    const isSame = (event: { name: string }) => normalizeName(event.name) === wanted;
    if (session.localEvents.some(isSame)) return true;
    if (!cloudEnabled || !orgId) return false;
    return (await inTime(listOrgTournaments(orgId), [])).some(isSame);
  }

  async function createEvent(name: string, config: EventConfig, { ops, team }: NewEventFormat = {}) {
    // Checking the title can take seconds, and a second press in that time would otherwise make a
    // second event.
    if (creating.current) return;
    creating.current = true;
    try {
      const question = `An event named “${name.trim()}” already exists. Events with the same title are easy to mix up — adding the date or a number keeps them apart.\n\nCreate it with this exact title anyway?`;
      if ((await isTitleTaken(name)) && !window.confirm(question)) return;
      session.create(name, config, ops);
      // The event's own actions: those of this render belong to the one before it.
      const opened = deskOfPage().store.getState();
      // A team event is first created like any other, with the default configuration, and then
      // converted. If nothing is open after `create`, there is nothing to convert.
      if (team && opened.tournament) opened.team.makeTeamEvent(config, team);
    } finally {
      // Reached also when the organizer declines the title or something throws; otherwise no
      // further event could be made until the console is mounted anew.
      creating.current = false;
    }
  }

  async function createPhasedEvent(name: string, input: FormatPlanInput) {
    // The plan draws its ids from the function passed in. Only a plan of kind 'phases' carries a
    // configuration and ops; any other ends in its reason and creates nothing.
    const plan = planEventFormat(input, () => randomDrawId(Math.random));
    if (plan.kind === 'phases') await createEvent(name, plan.config, { ops: plan.ops });
    else window.alert(plan.reason ?? 'That format cannot be created here.');
  }

  function createTeamEvent(name: string, kind: TeamKind, size: TeamSize) {
    return createEvent(name, defaultTournamentConfig(), { team: { koOnly: kind === 'ko', size } });
  }

  async function openLocal(id: string) {
    // For 'ok' there is nothing to do here, since the session then holds the event and the
    // workspace follows from it.
    const outcome = await session.openLocal(id);
    if (outcome !== 'ok') window.alert(NOT_OPENED_TEXTS[outcome]);
  }

  function leaveEvent() {
    session.newEvent();
    playerApp.stopHosting();
  }

  // The order of the checks counts. Until the session is loaded, a missing tournament says
  // nothing, and while the address is still being followed, the dashboard or an earlier event
  // would flash up before the one asked for.
  function screen() {
    if (!session.loaded) return <CenteredNote>Loading…</CenteredNote>;
    if (isStarting) return <CenteredNote>Opening the event…</CenteredNote>;
    if (session.tournament) {
      const { id, name } = session.tournament;
      return (
        <EventWorkspace
          key={id}
          session={session}
          auth={auth}
          onSignIn={onSignIn}
          onCopyRoster={() => setCopySource({ id, name })}
          onLeave={leaveEvent}
        />
      );
    }
    // The switch for administrators turns round what is shown, not what was wanted: with `?admin`
    // in the address but no right to it, the part is closed, and pressing asks for it again
    // instead of dropping the wish.
    return (
      <Dashboard
        session={session}
        auth={auth}
        onSignIn={onSignIn}
        isAdminOpen={isAdminOpen}
        onToggleAdmin={() => setAdminWanted(!isAdminOpen)}
        isHosting={playerApp.isHosting}
        onHost={playerApp.host}
        onStopHosting={playerApp.stopHosting}
        onPlayerApp={playerApp.open}
        onJudge={() => onJudge('')}
        onCreate={createEvent}
        onCreatePhases={createPhasedEvent}
        onCreateTeams={createTeamEvent}
        onOpenLocal={openLocal}
        onOpenCloud={(id) => openCloudEvent(session, id)}
        onCopyRoster={(id, name) => setCopySource({ id, name })}
      />
    );
  }

  // Stands before the player app and the desk, so neither is drawn until the profile is settled.
  // The wait for `session.loaded` leaves the gate out of account while the session is still
  // unknown.
  if (session.loaded && profileGate.stands) {
    return (
      <PageFrame>
        {profileGate.stands === 'onboarding' && (
          <ProfileOnboarding
            email={auth.user?.email ?? null}
            onDone={profileGate.open}
            onSignOut={() => void signOutOfDesk(session, auth)}
          />
        )}
        {profileGate.stands === 'loading' && <CenteredNote>Loading…</CenteredNote>}
        {profileGate.stands === 'unknown' && (
          <CenteredNote>
            <span className="bx-stack" style={{ alignItems: 'center' }}>
              Could not load your profile — check the connection.
              <Button size="sm" onClick={profileGate.retry}>
                Try again
              </Button>
            </span>
          </CenteredNote>
        )}
      </PageFrame>
    );
  }

  // While the address is being followed, the desk's frame below keeps its note on the page, even
  // for a player. The key mounts the app afresh for another account, so nothing of the previous
  // one's state carries over.
  if (playerApp.isOpen && !isStarting) {
    return (
      <PlayerApp
        key={auth.user?.id}
        canOrganize={session.isAdmin || session.orgId !== null}
        onHostEvent={playerApp.host}
        onJudge={onJudge}
        onSignIn={onSignIn}
        onSignOut={() => void signOutOfDesk(session, auth)}
        onOpenConsole={() => openPage('/?organize=1')}
      />
    );
  }

  // The copy dialog is drawn after the screen and apart from it, and goes when `copySource` is
  // cleared, whether the roster was copied or not.
  return (
    <>
      <StorageFailBanner />
      <PageFrame>
        <KeptAsideNotice />
        {screen()}
        {copySource && (
          <CopyRosterDialog
            source={copySource}
            cloudEnabled={cloudEnabled}
            loadPreview={session.previewRosterCopy}
            copy={session.copyRoster}
            onClose={() => setCopySource(null)}
            onCopied={() => setCopySource(null)}
          />
        )}
      </PageFrame>
    </>
  );
}
