/*
 * Draws the tabs and, over them, at most one sheet, both taken from the single place that
 * useShellHistory holds. What the player presses, a tapped phone notice and the popups that come
 * by themselves mostly end in a call of go, which changes that place; the open helpers only wrap
 * it. Account, profile, community and feed are read here and handed down, so the tabs share the
 * same reads. The profile read hangs on the handle that the account read brings. Popups are held
 * back while a sheet is open, since there is one slot for both.
 */
import { lazy, useCallback, useEffect, useState } from 'react';
import { currentUserId } from '../../backend/client/backendClient';
import { fetchMyCommunity } from '../../backend/communities/communities';
import { notifyFeedChanged, type EventFeedItem } from '../../backend/events/eventFeed';
import { fetchMyPlayerAccount, peekMyPlayerAccount } from '../../backend/players/myAccount';
import { setPushOpenHandler } from '../../backend/players/nativePush';
import type { PlayerNotification } from '../../backend/players/notifications';
import type { PlayerAccount } from '../../backend/players/playerAccounts';
import { fetchPublicProfile } from '../../backend/players/publicProfile';
import { COMMUNITY_HUB_URL } from '../../config';
import { useRead } from '../../kit/hooks/useRead';
import { LoadGuard, NotLoaded } from '../../kit/layout/LoadGuard';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { deviceTexts } from '../../platform/pageStorage';
import { openPage } from '../../platform/reloadPage';
import { NotificationBell } from '../notifications/NotificationBell';
import { NotificationsPanel } from '../notifications/NotificationsPanel';
import { PushAskPopup, usePushAsk } from '../notifications/PushAskPopup';
import { routeNotificationLink, type NotificationRoute } from '../notifications/routeNotificationLink';
import { useNotices } from '../notifications/useNotices';
import { mayReplaceForm } from '../profile/useLeaveQuestion';
import { TeamPopupDialog } from '../teams/TeamPopupDialog';
import { askTeamCard, type TeamRequest } from '../teams/teamRequests';
import { useTeamPopups } from '../teams/useTeamPopups';
import { AppTabBar } from './AppTabBar';
import { FullSheet } from './FullSheet';
import { HomeTab } from './HomeTab';
import { NextMatchStrip } from './NextMatchStrip';
import { PLAYER_SHEET } from './playerSheet';
import { profilePartOf, type ProfilePart } from './ProfileSubTabs';
import type { AppTab } from './shellHistory';
import { TabPanel } from './TabPanel';
import { useEventDay, useEventFeed } from './useEventFeed';
import { useShellHistory } from './useShellHistory';

/**
 * Each loader serves twice: lazy calls it when the screen is first drawn, and the timer in
 * PlayerApp calls it ahead of that. A module is loaded once, so the early call shortens the later
 * one. A screen added here is fetched ahead without further work.
 */
const loadScreens = {
  events: () => import('../events/EventsBoard'),
  community: () => import('../communities/CommunityTab'),
  rankings: () => import('../rankings/RankingsTab'),
  profile: () => import('./ProfileTab'),
  player: () => import('../profile/PublicPlayerSheet'),
  match: () => import('../profile/MatchSheet'),
  editProfile: () => import('../profile/EditProfileSheet'),
  scanJudgeQr: () => import('./JudgeQrSheet'),
};
/**
 * These stand outside the component because a lazy made while rendering would be a new component
 * each time, and its screen would lose its state. Each module has to have its screen as the
 * default export.
 */
const EventsBoard = lazy(loadScreens.events);
const CommunityTab = lazy(loadScreens.community);
const RankingsTab = lazy(loadScreens.rankings);
const ProfileTab = lazy(loadScreens.profile);
const PublicPlayerSheet = lazy(loadScreens.player);
const MatchSheet = lazy(loadScreens.match);
const EditProfileSheet = lazy(loadScreens.editProfile);
const JudgeQrSheet = lazy(loadScreens.scanJudgeQr);

/**
 * One array for all renders: a literal in its place would be a new value each time to a hook that
 * compares it.
 */
const NO_EVENTS: EventFeedItem[] = [];

/**
 * The callbacks lead to what lies outside the players' app. canOrganize is merely passed on to the
 * profile tab, where it decides whether the console button is drawn.
 */
export type PlayerAppProps = {
  canOrganize: boolean;
  onHostEvent: () => void;
  /** Opens the judge's screens; an empty code is the event that was judged last. */
  onJudge: (code: string) => void;
  onSignIn: () => void;
  onSignOut: () => void;
  onOpenConsole: () => void;
};

/** The players' app: five tabs, one sheet at most over them, and what the phone's Back button makes of it. */
export default function PlayerApp(props: PlayerAppProps) {
  // Asked for while rendering, not in an effect, so that the rules are requested before the first
  // markup that needs them is on the page.
  injectStyleOnce('kvt-player-style', PLAYER_SHEET);
  const { canOrganize, onHostEvent, onJudge, onSignIn, onSignOut, onOpenConsole } = props;
  // The only source for which tab and sheet are open. A second copy in local state would fall out
  // of step when the player goes back.
  const [place, go] = useShellHistory();
  const { kvtTab: tab, kvtSheet: sheet } = place;
  // Tabs opened so far. One that isn't in here isn't mounted, so its screen does no work before
  // the first visit.
  const [visited, setVisited] = useState<readonly AppTab[]>([]);
  // The function itself is passed, so the address is read at mount only; later values come from
  // openEvent.
  const [focusEvent, setFocusEvent] = useState(eventOfAddress);

  const [known] = useState(peekMyPlayerAccount);
  const account = useRead(fetchMyPlayerAccount, known);
  // Null both while the account is unread and when there is none. Whoever must tell these apart
  // has to look at account.data, as ProfileTab does.
  const handle = account.data?.handle ?? null;
  // useCallback keeps the function the same until the handle changes; otherwise useRead would get
  // a new one at every render. Without a handle it answers null and asks for nothing.
  const profile = useRead(useCallback(async () => (handle ? fetchPublicProfile(handle) : null), [handle]));
  const community = useRead(fetchMyCommunity);
  const feed = useEventFeed();

  const isFree = sheet === undefined;
  const notices = useNotices(() => {
    notifyFeedChanged();
    window.dispatchEvent(new Event('kvt:news'));
  });
  // Once the feed shows the event as completed or no longer has it, the call to the match is
  // dropped. This also lets team invitations through again.
  const nextMatch = notices.nextMatch && !isOver(notices.nextMatch, feed.data) ? notices.nextMatch : null;
  useTeamPopups({
    isKnown: handle !== null,
    // The news that calls a player to a match must not bring up an invitation in its place.
    isFree: isFree && nextMatch === null,
    feed: feed.data ?? NO_EVENTS,
    // Handed over as a popup, it comes back in the place as the sheet named teamInvite, and the
    // dialog near the end of the markup draws it.
    open: (popup) => go({ popup: { name: 'teamInvite', popup } }),
  });
  useEventDay(feed, nextMatch !== null);
  // Whoever has just answered a team is busy with that.
  const [hasAnswered, setAnswered] = useState(false);
  // The second argument is false while a sheet is open, and stays false once a team was answered,
  // as nothing sets hasAnswered back before the next mount.
  usePushAsk(handle !== null, isFree && !hasAnswered, () => go({ popup: { name: 'pushAsk' } }));

  // Setting state while rendering makes React start over at once, before anything is painted, so
  // no empty body flashes up. The check ends the loop: [] becomes ['home'], and the next pass
  // finds the tab in the list.
  if (!visited.includes(tab)) setVisited([...visited, tab]);
  // What is open in a tab stays so behind the others.
  const [openAt, setOpenAt] = useState<Partial<Record<AppTab, string>>>({});
  // Only the entry of the current tab is written. With community at 'north', going to events
  // leaves { community: 'north' } as it was, so the hidden panel keeps its page. The comparison
  // stops the repeated render here too.
  if (openAt[tab] !== place.kvtAt) setOpenAt({ ...openAt, [tab]: place.kvtAt });

  const close = () => go('close');
  const openTab = (next: AppTab) => go({ tab: next });
  // Also serves a player opened from another player's sheet: the sheet is keyed by handle, so a
  // fresh one is mounted and nothing of the former player stays.
  const openPlayer = (player: string) => go({ sheet: { name: 'player', handle: player } });
  const openCommunity = (slug: string) => go({ tab: 'community', at: slug });
  // The overview is named by leaving out the place, which profilePartOf reads as overview.
  // Spreading false adds no property.
  const openProfile = (part: ProfilePart) => go({ tab: 'profile', ...(part !== 'overview' && { at: part }) });
  // The request is left before the tab changes, because the team card stands in the profile's
  // overview, which may not be mounted yet.
  const openTeam = (request: TeamRequest) => {
    askTeamCard(request);
    openProfile('overview');
  };
  // The id is wrapped in a new object, so asking for the same event a second time still counts as
  // a change.
  const openEvent = (id: string) => {
    setFocusEvent({ id });
    openTab('events');
  };
  // Shared by the notifications panel and the phone's notices. What remains after the first three
  // kinds is a path on the community hub; with no hub configured, only the sheet is closed. Null
  // is excluded, so callers check the route first.
  const follow = (route: Exclude<NotificationRoute, null>) => {
    if (route.kind === 'event') openEvent(route.id);
    else if (route.kind === 'player') openPlayer(route.handle);
    else if (route.kind === 'team') openTeam({ show: true });
    else if (COMMUNITY_HUB_URL) openPage(COMMUNITY_HUB_URL + route.path);
    else close();
  };

  // The saved account goes straight into the read, so name and handle change without another
  // request. The public profile is a read of its own and has to be asked for again.
  const takeSaved = (saved: PlayerAccount) => {
    account.setData(() => saved);
    void profile.reload();
  };

  // A tapped notice of the phone.
  useEffect(() =>
    setPushOpenHandler(({ type, link }) => {
      // The effect has no dependency list, so each render sets a handler that knows the current
      // sheet. While the edit form is open, mayReplaceForm has the last word; without a route or a
      // form it isn't asked.
      const route = routeNotificationLink({ type, link }, { team: true, event: true, player: true });
      if (route && (sheet?.name !== 'editProfile' || mayReplaceForm())) follow(route);
    }),
  );

  // Runs once per mount. A failed fetch ahead is swallowed, since nothing waits for it and lazy
  // makes its own call later. Leaving within the 1500 ms clears the timer.
  useEffect(() => {
    // Inside the phone's app, later starts come straight here.
    deviceTexts.set('kvt_app_home', '1');
    // Ahead of the first tap, and of the hall's bad Wi-Fi.
    const timer = setTimeout(() => Object.values(loadScreens).forEach((load) => void load().catch(() => {})), 1500);
    return () => clearTimeout(timer);
  }, []);

  // With || an empty display name falls through to the handle as well. 'Sky Rider' gives 'Sky';
  // split returns at least one piece, so the assertion holds.
  const firstName = (account.data?.displayName || handle || 'Blader').split(' ')[0]!;
  const own = community.data;
  // All titles are built but only the current tab's is read, so place.kvtAt may stand in the
  // community line. With own slug 'north', no place or 'north' gives the community's name, and
  // 'south' gives 'Community'.
  const titles: Record<AppTab, string> = {
    home: `Hi, ${firstName}`,
    events: 'Events',
    community: own && (place.kvtAt ?? own.slug) === own.slug ? own.name : 'Community',
    rankings: 'Rankings',
    profile: 'Didovo ZE',
  };
  // The page comes from openAt, not from place, which speaks for the open tab alone.
  const panel = (id: AppTab) => ({ id, isOpen: tab === id, at: openAt[id] });

  return (
    <div className="kvt-app">
      <header className="kvt-app__head">
        <h1>{titles[tab]}</h1>
        {currentUserId() && (
          <NotificationBell count={notices.count} onOpen={() => go({ sheet: { name: 'notices' } })} />
        )}
        <img src="/korvanta-mark.png" alt="Korvanta" width={30} height={30} />
      </header>
      <div className="kvt-app__body">
        {visited.includes('home') && (
          <TabPanel {...panel('home')}>
            <HomeTab
              account={account}
              feed={feed}
              onFindEvents={() => openTab('events')}
              onHostEvent={onHostEvent}
              onJudge={() => go({ sheet: { name: 'scanJudgeQr' } })}
              onResumeJudging={() => onJudge('')}
              onOpenPlayer={openPlayer}
              onOpenCommunity={openCommunity}
              onManageBuilds={() => openProfile('builds')}
            />
          </TabPanel>
        )}
        {visited.includes('events') && (
          <TabPanel {...panel('events')}>
            <EventsBoard account={account} feed={feed} focusEvent={focusEvent} />
          </TabPanel>
        )}
        {visited.includes('community') && (
          <TabPanel {...panel('community')}>
            <CommunityTab
              community={community}
              at={openAt.community}
              onOpen={(at) => go({ tab: 'community', at })}
              onOpenPlayer={openPlayer}
            />
          </TabPanel>
        )}
        {visited.includes('rankings') && (
          <TabPanel {...panel('rankings')}>
            <RankingsTab
              community={community.data ?? null}
              myHandle={handle}
              onOpenCommunity={openCommunity}
              onOpenPlayer={openPlayer}
            />
          </TabPanel>
        )}
        {visited.includes('profile') && (
          <TabPanel {...panel('profile')}>
            <ProfileTab
              account={account}
              profile={profile}
              part={profilePartOf(openAt.profile)}
              onOpenPart={openProfile}
              community={community.data ?? null}
              canOrganize={canOrganize}
              onEdit={() => go({ sheet: { name: 'editProfile' } })}
              onSaved={takeSaved}
              onOpenMatch={(match) => go({ sheet: { name: 'match', match } })}
              onOpenPlayer={openPlayer}
              onOpenRankings={() => openTab('rankings')}
              onOpenConsole={onOpenConsole}
              onSignIn={onSignIn}
              onSignOut={onSignOut}
            />
          </TabPanel>
        )}
        {nextMatch && !sheet && (
          <NextMatchStrip
            notice={nextMatch}
            onOpen={() => go({ sheet: { name: 'notices' } })}
            onHide={notices.hideMatch}
          />
        )}
      </div>
      <AppTabBar value={tab} onChange={openTab} />
      <LoadGuard
        key={sheet?.name}
        waiting={
          <FullSheet title="Loading…" onClose={close}>
            {null}
          </FullSheet>
        }
        missing={
          <FullSheet title="Not loaded" onClose={close}>
            <NotLoaded />
          </FullSheet>
        }
      >
        {sheet?.name === 'player' && (
          <PublicPlayerSheet
            key={sheet.handle}
            handle={sheet.handle}
            myHandle={handle}
            onClose={close}
            onOpenPlayer={openPlayer}
          />
        )}
        {sheet?.name === 'match' && (
          <MatchSheet
            match={sheet.match}
            me={account.data?.displayName || handle || 'You'}
            onClose={close}
            onOpenPlayer={openPlayer}
          />
        )}
        {sheet?.name === 'editProfile' && <EditProfileSheet onClose={close} onSaved={takeSaved} />}
        {sheet?.name === 'scanJudgeQr' && <JudgeQrSheet onClose={close} onJudge={onJudge} />}
      </LoadGuard>
      {sheet?.name === 'teamInvite' && (
        <TeamPopupDialog
          popup={sheet.popup}
          onClose={close}
          onAnswer={(request) => {
            // When the dialog is gone the slot is free again, and without this flag the push
            // question could follow at once.
            setAnswered(true);
            openTeam(request);
          }}
        />
      )}
      {sheet?.name === 'pushAsk' && <PushAskPopup onClose={close} />}
      {sheet?.name === 'notices' && (
        <FullSheet title="Notifications" flush onClose={close}>
          <NotificationsPanel onClose={close} onOpen={follow} />
        </FullSheet>
      )}
    </div>
  );
}

/** The event that the notice is about has ended, or was deleted. */
function isOver(notice: PlayerNotification, feed: EventFeedItem[] | undefined): boolean {
  // Only event links are let through. With no feed yet, or a notice about something else, the
  // answer is false, so the notice is kept in doubt.
  const route = routeNotificationLink(notice, { team: false, event: true, player: false });
  if (!feed || route?.kind !== 'event') return false;
  // One test covers both endings: 'a' listed as completed finds no match, nor does a 'b' that
  // isn't listed, and both count as over.
  return !feed.some(({ id, status }) => id === route.id && status !== 'completed');
}

/**
 * An address with ?event=42 gives { id: '42' }; without the parameter there is nothing to focus.
 */
function eventOfAddress(): { id: string } | null {
  const id = new URLSearchParams(location.search).get('event');
  return id ? { id } : null;
}
