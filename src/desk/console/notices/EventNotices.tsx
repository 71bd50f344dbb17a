/*
 * Picks the notices that apply to the open event and draws them in a fixed order. It first works
 * out which matches will come back with lost rounds, so that their results are not reported as
 * crossed or not counted as well. A deletion in the cloud silences the notices about the draw, the
 * lost rounds and the board post. The facts and actions come from the session, apart from the
 * sign-in and the shared link, which the caller passes in.
 */
import type { ReactNode } from 'react';
import type { AuthApi } from '../../../backend/signIn/useAuth';
import { isTeamEvent } from '../../../engine/model/findInEvent';
import type { SalvagedResult } from '../../../engine/salvage/salvageOrphanedResults';
import { QrCanvas } from '../../../kit/codes/QrCanvas';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import type { TournamentSession } from '../../store/deskStore';
import { isEventOver } from '../../store/log/eventFacts';
import type { useShareLink } from '../frame/useShareLink';
import { BoardPostPreparingBanner } from './BoardPostPreparingBanner';
import { ConflictReviewCard } from './ConflictReviewCard';
import { CrossedMatchesNotice } from './CrossedMatchesNotice';
import { DeletedInCloudNotice } from './DeletedInCloudNotice';
import { LateRegistrationsBanner } from './LateRegistrationsBanner';
import { LostRoundOneNotice } from './LostRoundOneNotice';
import { LostRoundsNotice } from './LostRoundsNotice';
import { NotCountedNotice } from './NotCountedNotice';
import { Notice } from './Notice';
import { PlayerModeCard } from './PlayerModeCard';
import { RefusedOpsNotice } from './RefusedOpsNotice';
import { TwoDrawsNotice } from './TwoDrawsNotice';
import { WronglyDrawnNotice } from './WronglyDrawnNotice';

type EventNoticesProps = {
  session: TournamentSession;
  auth: AuthApi;
  /**
   * The hook runs in the caller, where sharing is started; here its link is only shown and
   * dismissed.
   */
  share: ReturnType<typeof useShareLink>;
  /**
   * Offered only where sign-in is enabled and nobody is signed in.
   */
  onSignIn: () => void;
  /**
   * Passed on to the notice about a deleted event, which alone uses it.
   */
  onLeave: () => void;
};

/** Everything that the desk should know before it goes on, the gravest first. */
export function EventNotices({ session, auth, share, onSignIn, onLeave }: EventNoticesProps) {
  const event = session.tournament;
  // deletedInCloud serves as a switch here; the notice it brings up reads it from the session
  // again to show the date.
  const { completed, deletedInCloud, copiedFrom, statsWriteFailed, isRoundOneLost, lostRounds } = session;
  // What was scored in lost rounds comes back with them.
  const { rounds = [], results = [] } = lostRounds ?? {};
  // One set of match ids from two sources: all matches of rounds that are lost whole, and single
  // lost results. A lost round with m1 and m2 and a lost result for m3 give three ids; an id found
  // in both counts once.
  const comingBack = new Set([...rounds.flatMap(({ matches }) => matches), ...results].map(({ id }) => id));
  // With round one lost, its results are recognised by the round number, so they count as coming
  // back even if their match ids are not in the set.
  const isComingBack = ({ roundNumber, matchId }: SalvagedResult) =>
    comingBack.has(matchId) || (isRoundOneLost && roundNumber === 1);
  // Keeps the results that nothing will bring back. It also steers the conflicts below: while a
  // row is left, conflicts with neither a match nor a crown are dropped from the review card; with
  // no row left, all conflicts go there.
  const notCounted = session.notCounted.filter((lost) => !isComingBack(lost));
  // Refused rounds are told with what was scored in them.
  const conflicts = session.conflicts.filter(
    ({ matchId, crownedId }) => notCounted.length === 0 || matchId !== null || crownedId !== null,
  );
  // Null until a feed has been published, and again after a dismissal, so the notice with the QR
  // code comes and goes with it.
  const { shared } = share;
  // Refused entries, conflicts, uncounted results and failed stats are shown even for a deleted
  // event. The notice about two draws also goes once the event is completed, and the board
  // reminder once it is over. Late registrations are offered only if this event is the target of
  // the copy. ConflictReviewCard is keyed by the event id because it reads what was put away only
  // when it mounts; without the key, another event would inherit the list.
  return (
    <div className="desk-notices">
      {deletedInCloud && (
        <DeletedInCloudNotice session={session} isSignedIn={auth.session !== null} onLeave={onLeave} />
      )}
      {!deletedInCloud && isRoundOneLost && <LostRoundOneNotice session={session} />}
      {!deletedInCloud && lostRounds && <LostRoundsNotice session={session} lost={lostRounds} />}
      {!deletedInCloud && <CrossedMatchesNotice event={event} comingBack={comingBack} />}
      {!deletedInCloud && <WronglyDrawnNotice event={event} />}
      {!deletedInCloud && !completed && <TwoDrawsNotice event={event} />}
      <RefusedOpsNotice event={event} ops={session.refusedOps} />
      {auth.authEnabled && !auth.session && (
        <LocalModeNotice action="Sign in" onAction={onSignIn}>
          sign in to sync across devices, share a live feed, and keep a season leaderboard.
        </LocalModeNotice>
      )}
      {session.isUnclaimed && !session.isAccountUnread && (
        <LocalModeNotice action="Save in my account" onAction={session.saveInAccount}>
          save it in your account to sync across devices. A community’s event waits here for the community’s account.
        </LocalModeNotice>
      )}
      {session.playerMode && <PlayerModeCard email={auth.user?.email} />}
      {!isEventOver(session) && !deletedInCloud && (
        <BoardPostPreparingBanner
          post={session.boardPost}
          started={event.rounds.length > 0}
          team={isTeamEvent(event)}
          goLive={session.goLive}
        />
      )}
      {copiedFrom?.targetId === event.id && (
        <LateRegistrationsBanner sourceName={copiedFrom.sourceName} pull={session.pullLateRegistrations} />
      )}
      {shared && (
        <Notice
          live="polite"
          tone="accent"
          actions={
            <Button variant="ghost" size="sm" onClick={share.dismiss}>
              Dismiss
            </Button>
          }
        >
          <div className="desk-share">
            <QrCanvas text={shared.link} size={132} />
            <div>
              Public live feed{shared.copied ? ' — link copied' : ''}. Point this QR at the crowd, or share:
              <br />
              <a href={shared.link} target="_blank" rel="noopener noreferrer" style={{ color: 'var(--accent-text)' }}>
                {shared.link}
              </a>
            </div>
          </div>
        </Notice>
      )}
      <ConflictReviewCard key={event.id} event={event} conflicts={conflicts} championId={session.settledChampionId} />
      {notCounted.length > 0 && <NotCountedNotice tournament={event} rows={notCounted} />}
      {statsWriteFailed && (
        <Notice
          live="alert"
          tone="loss"
          actions={
            <Button variant="secondary" size="sm" onClick={() => session.retryRecordStats()}>
              Retry now
            </Button>
          }
        >
          ⚠ {statsWriteFailed}
        </Notice>
      )}
    </div>
  );
}

/**
 * The children go on with a sentence that the notice begins, so they start in lower case.
 */
type LocalModeNoticeProps = { action: string; onAction: () => void; children: ReactNode };

/**
 * Shared by two cases that differ in remedy: nobody is signed in, or the event belongs to no
 * account yet. Each caller brings its own button text and action.
 */
function LocalModeNotice({ action, onAction, children }: LocalModeNoticeProps) {
  // The escaped character is a no-break space, which keeps the badge on the same line as the first
  // word after it.
  return (
    <Notice
      actions={
        <Button variant="secondary" size="sm" onClick={onAction}>
          {action}
        </Button>
      }
    >
      <Badge>Local mode</Badge>
      {'\u00a0'}
      Running on this device only — {children}
    </Notice>
  );
}
