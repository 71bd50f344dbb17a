/*
 * Draws the console's start page: a header with actions, a stack of notices and one main view. The
 * session, the signed-in user and two flags from the owner decide what stands there: the
 * administration, a player's profile, an organization's dashboard, or the form for a new event
 * beside the known ones. No state is kept here, so each button reports to the owner or the session
 * and the page changes when new props arrive. The title and the header's buttons are chosen from
 * the same flags as the main view and have to stay in step with it.
 */
import { lazy } from 'react';
import type { AuthApi } from '../../../backend/signIn/useAuth';
import { COMMUNITY_HUB_URL, HANDLE_LOGIN_DOMAIN } from '../../../config';
import type { EventConfig, TeamSize } from '../../../engine/model/event';
import type { FormatPlanInput } from '../../../engine/presets/planEventFormat';
import { JudgeEntryButton } from '../../../judge/hub/card/JudgeEntryButton';
import { Button } from '../../../kit/controls/Button';
import { HubButton } from '../../../kit/controls/HubButton';
import { Badge } from '../../../kit/layout/Badge';
import { LoadGuard } from '../../../kit/layout/LoadGuard';
import { CenteredNote } from '../../../kit/layout/PageFrame';
import { mutedTextStyle } from '../../../kit/style/styleTokens';
import { EventHistoryCard } from '../../../organizer/EventHistory';
import { OrgDashboardScreen } from '../../../organizer/OrgDashboardScreen';
import { openPage } from '../../../platform/reloadPage';
import { MODERATOR_PAGE } from '../../../platform/sitePages';
import { PlayerCommunitySearch } from '../../../player/search/PlayerCommunitySearch';
import { errorMessage } from '../../../shared/errorMessage';
import type { DeskSession } from '../../store/deskStore';
import { BrandLine } from '../frame/BrandLine';
import { SessionButton } from '../frame/SessionButton';
import { Notice } from '../notices/Notice';
import { PlayerModeCard } from '../notices/PlayerModeCard';
import { AccountCard } from '../settings/AccountCard';
import { DeviceEventsCard } from './DeviceEventsCard';
import { MyProfileLinkButton } from './MyProfileLinkButton';
import { NewTournamentScreen, type TeamKind } from './NewTournamentScreen';

/**
 * Both pages are fetched when they are first rendered. A lazy component suspends while it loads
 * and throws if loading fails, which is why body() puts each of them inside a LoadGuard.
 */
const AdminTab = lazy(() => import('../../../organizer/admin/AdminTab'));
const MyProfilePage = lazy(() => import('../../../player/profile/MyProfilePage'));

type DashboardProps = {
  session: DeskSession;
  auth: AuthApi;
  onSignIn: () => void;
  /** The platform's administration stands in place of the dashboard. */
  isAdminOpen: boolean;
  /**
   * Just reports the click; the view switches once isAdminOpen comes back changed.
   */
  onToggleAdmin: () => void;
  /** Somebody makes a new event in place of their profile or the organization's dashboard. */
  isHosting: boolean;
  onHost: () => void;
  /**
   * Leads back to the profile or the organization's dashboard, whichever body() picks once
   * isHosting is false.
   */
  onStopHosting: () => void;
  onPlayerApp: () => void;
  onJudge: () => void;
  onCreate: (name: string, config: EventConfig) => Promise<void>;
  onCreatePhases: (name: string, plan: FormatPlanInput) => Promise<void>;
  onCreateTeams: (name: string, kind: TeamKind, size: TeamSize) => Promise<void>;
  onOpenLocal: (id: string) => Promise<void>;
  onOpenCloud: (id: string) => Promise<void>;
  onCopyRoster: (id: string, name: string) => void;
};

/** The console while no event is open: make one, or go back into one. */
export default function Dashboard(props: DashboardProps) {
  const { session, auth, onSignIn, onOpenLocal, onOpenCloud, onCopyRoster } = props;
  const { isAdminOpen, onToggleAdmin, isHosting, onHost, onStopHosting } = props;
  const { orgId, orgVerified, playerMode, localEvents, cloudEnabled, isAdmin } = session;
  // All three are needed: an organization that is not verified gets the form and its event history
  // instead, and player mode puts the profile first even for a verified one.
  const hasOrgDashboard = orgVerified && orgId !== null && !playerMode;
  /** From a new event two ways lead back: one of them is the community's page. */
  const isBesideDashboard = hasOrgDashboard && isHosting;
  // The header leaves out an address at the handle login domain. The test includes the "@", so an
  // address at a subdomain of it would still be shown.
  const email = auth.user?.email;
  // Opens the second column. An account with an organization gets it even with no events on this
  // device, because its history may hold some. In that case the value is orgId itself, so use it
  // only as a condition.
  const hasEvents = localEvents.length > 0 || (cloudEnabled && orgId);
  // Shared by the device list, the organization's dashboard and the event history. The promise is
  // dropped, so none of them can wait for the deletion or learn of a failure from it.
  const deleteLocal = (id: string) => void session.deleteLocal(id);
  // Built once and placed by body(): the organization's dashboard takes it as a prop, the plain
  // view puts it in the second column. The administration and the profile leave it out.
  const deviceEvents = (
    <DeviceEventsCard
      events={localEvents}
      cloudEnabled={cloudEnabled}
      onOpen={onOpenLocal}
      countUnsent={session.countUnsent}
      onDelete={deleteLocal}
      onCopyRoster={onCopyRoster}
    />
  );

  // The order of the checks is the order of precedence: administration covers everything, then
  // comes the profile, then the organization's dashboard, and the form is what remains. Hosting
  // switches off the two in the middle, so a player who hosts falls through to the form, yet still
  // sees the administration if that is open.
  function body() {
    if (isAdminOpen) {
      return (
        <LoadGuard key="admin">
          <AdminTab listAccounts={session.adminListAccounts} setOrgVerified={session.adminSetOrgVerified} />
        </LoadGuard>
      );
    }
    // This guard and the administration's would take the same place in the tree. Their different
    // keys make React mount a new one on a switch, so a load error held by one cannot carry over
    // to the other.
    if (playerMode && !isHosting) {
      return (
        <LoadGuard key="profile">
          <MyProfilePage onHostEvent={onHost} onOpenBoard={(id) => openPage(`/?shell=1&event=${id}`)} />
        </LoadGuard>
      );
    }
    // The key gives another organization a fresh screen instead of one holding the former's state.
    // Running and preparing an event go through orAlert: a failure ends in an alert, and the
    // promise the screen gets back resolves either way.
    if (hasOrgDashboard && !isHosting) {
      return (
        <OrgDashboardScreen
          key={orgId}
          orgId={orgId}
          orgName={session.orgName}
          verified={orgVerified}
          onSaveBranding={session.saveOrgSettings}
          onCreateEvent={onHost}
          onRunEvent={({ id, title, tournamentId, status }) =>
            orAlert(session.runCommunityEvent(id, title, tournamentId, status))
          }
          onPrepareEvent={({ id, title, tournamentId }) =>
            orAlert(session.prepareCommunityEvent(id, title, tournamentId))
          }
          onOpenEvent={onOpenCloud}
          onDeleteLocal={deleteLocal}
          onCopyRoster={onCopyRoster}
          deviceEvents={deviceEvents}
          account={<AccountCard />}
        />
      );
    }
    // Reached while hosting, or without a profile or dashboard to show. Until the account has been
    // read it is not known which of these applies, so a note holds the form's place; someone
    // already hosting keeps the form, since nothing will replace it.
    return (
      <div className={hasEvents ? 'desk-columns desk-columns--two' : 'desk-columns'}>
        {session.isAccountUnread && !isHosting ? (
          // What somebody typed into a new event would go when their own page takes its place.
          <CenteredNote>Loading…</CenteredNote>
        ) : (
          <NewTournamentScreen
            onCreate={props.onCreate}
            onCreatePhases={props.onCreatePhases}
            onCreateTeams={props.onCreateTeams}
          />
        )}
        {hasEvents && (
          <div className="bx-stack">
            {deviceEvents}
            {cloudEnabled && orgId && (
              <EventHistoryCard
                key={orgId}
                orgId={orgId}
                onOpenEvent={onOpenCloud}
                onDeleteLocal={deleteLocal}
                onCopyRoster={onCopyRoster}
              />
            )}
          </div>
        )}
      </div>
    );
  }

  // The two community links exclude each other. Beside a new event that covers the organization's
  // dashboard the link reads as a way back; for a verified organization elsewhere it reads as a
  // way out; in the administration neither appears.
  return (
    <>
      <header className="desk-header">
        <div className="desk-brand">
          <img src="/korvanta-mark.png" alt="Korvanta" width={46} height={46} />
          <div>
            <BrandLine
              consoleName={isAdminOpen ? 'Admin Console' : playerMode ? 'Player Console' : 'Organizer Console'}
            />
            <div className="bx-row">
              <h1 className="desk-header__title">{titleOf(props)}</h1>
              {orgVerified && (
                <Badge tone="accent" solid dot>
                  Verified org
                </Badge>
              )}
              {playerMode && <Badge>Player</Badge>}
            </div>
            {email && !email.endsWith(`@${HANDLE_LOGIN_DOMAIN}`) && <p style={mutedTextStyle}>Signed in as {email}</p>}
          </div>
        </div>
        <div className="desk-actions">
          {isBesideDashboard && !isAdminOpen && <ManageCommunityLink>← Manage community</ManageCommunityLink>}
          {(hasOrgDashboard || playerMode) && isHosting && !isAdminOpen && (
            <Button variant="secondary" size="sm" onClick={onStopHosting}>
              {playerMode ? '← My profile' : 'Run dashboard'}
            </Button>
          )}
          <HubButton />
          {auth.user && !isAdminOpen && COMMUNITY_HUB_URL && <PlayerCommunitySearch />}
          {!isAdminOpen && <JudgeEntryButton onJudge={props.onJudge} />}
          {isAdmin && (
            <Button variant="secondary" size="sm" onClick={onToggleAdmin}>
              {isAdminOpen ? '← Dashboard' : 'Admin Console'}
            </Button>
          )}
          {orgVerified && !isBesideDashboard && !isAdminOpen && (
            <ManageCommunityLink>Manage community ↗</ManageCommunityLink>
          )}
          {auth.user && (
            <Button variant="secondary" size="sm" onClick={props.onPlayerApp}>
              Player app
            </Button>
          )}
          {auth.user && !playerMode && !isAdminOpen && <MyProfileLinkButton />}
          <SessionButton auth={auth} session={session} onSignIn={onSignIn} />
        </div>
      </header>
      <div className="desk-notices">
        {auth.user && orgId && !isAdminOpen && <ActingAs name={session.orgName} verified={orgVerified} />}
        {session.closedEvent && (
          <Notice live="polite">
            <strong>{session.closedEvent}</strong> belongs to another account. It stays on this laptop as it was left,
            and opens again when that account signs in.
          </Notice>
        )}
        {session.isUnread && (
          <Notice live="alert" tone="loss">
            <b>⚠ The events on this laptop could not be read.</b> They appear here by themselves as soon as the
            browser’s storage answers. Until then, open a synced event from the event history, or start a new one.
          </Notice>
        )}
        {playerMode && isHosting && <PlayerModeCard email={email} />}
      </div>
      <main>{body()}</main>
    </>
  );
}

/**
 * Renders nothing when no moderator page is configured, so the header can place it without
 * checking.
 */
function ManageCommunityLink({ children }: { children: string }) {
  if (!MODERATOR_PAGE) return null;
  return (
    <a className="bx-btn bx-btn--secondary bx-btn--sm" href={MODERATOR_PAGE}>
      {children}
    </a>
  );
}

/**
 * Follows the precedence of body(): administration first, then player mode. A verified organizer
 * who is hosting still reads "Dashboard", because hosting changes the title only for players;
 * without a user it is "Get started".
 */
function titleOf({ isAdminOpen, isHosting, session, auth }: DashboardProps): string {
  if (isAdminOpen) return 'Admin';
  if (session.playerMode) return isHosting ? 'Host event' : 'My Profile';
  return auth.user ? 'Dashboard' : 'Get started';
}

/** The desk's own sentences say what went wrong and what to do. */
const orAlert = (work: Promise<unknown>) => work.then(() => {}).catch((error) => window.alert(errorMessage(error)));

/**
 * While the name is null an ellipsis stands in for it and the sentence about the account's
 * standing is held back, so an organization whose data is still on its way is not described as a
 * personal workspace.
 */
function ActingAs({ name, verified }: { name: string | null; verified: boolean }) {
  return (
    <p className="bx-hint">
      Acting as <strong>{name ?? '…'}</strong>
      {name !== null &&
        (verified
          ? ' — organization account. Events you run here are official: they run a realtime live feed and count toward player records. Players find an event once it is posted, with “Post to board” on the dashboard.'
          : " — your personal workspace. Cloud events sync + share a results page, but don't count toward player records until you're verified.")}
    </p>
  );
}
