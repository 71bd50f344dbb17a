/*
 * Draws the head of the console: the event's name, stage and organization on one side, and the
 * buttons for the event as a whole on the other. It keeps no state. What appears is decided by the
 * session, by whether the event is the user's own and by whether the page runs in the app.
 * Sharing, syncing and the trouble chip need an event that is in the cloud, whereas a backup file
 * is offered everywhere but in the app, and copying the roster is offered for everything but team
 * events.
 */
import type { AuthApi } from '../../../backend/signIn/useAuth';
import { LIVE_SITE_URL } from '../../../config';
import { isTeamEvent } from '../../../engine/model/findInEvent';
import { JudgeEntryButton } from '../../../judge/hub/card/JudgeEntryButton';
import { Button } from '../../../kit/controls/Button';
import { HubButton } from '../../../kit/controls/HubButton';
import { Badge } from '../../../kit/layout/Badge';
import { monoDigitsStyle, mutedTextStyle } from '../../../kit/style/styleTokens';
import { isInApp } from '../../../platform/isInApp';
import { shortId } from '../../../shared/texts';
import type { TournamentSession } from '../../store/deskStore';
import { isEventOver } from '../../store/log/eventFacts';
import { exportEventBackup } from '../../store/device/eventBackup';
import { BrandLine } from './BrandLine';
import { DeskSyncButton } from './DeskSyncButton';
import { SessionButton } from './SessionButton';
import { SyncTroubleChip } from './SyncTroubleChip';
import { stageOf } from './workspaceTabs';

type EventHeaderProps = {
  session: TournamentSession;
  auth: AuthApi;
  /**
   * Only handed on to the sign-out button. The button that calls `onLeave` doesn't ask it, so a
   * question needed there has to be asked by `onLeave` itself.
   */
  mayLeave: () => boolean;
  onSignIn: () => void;
  onShare: () => void;
  onCopyRoster: () => void;
  /**
   * One callback behind three labels: back to the dashboard for a verified organization, back to
   * the profile in player mode, and "New" otherwise. The verified organization is tested first and
   * wins when both apply.
   */
  onLeave: () => void;
};

/** Which event this is, how far it is, and what can be done with it as a whole. */
export function EventHeader(props: EventHeaderProps) {
  const { session, auth, mayLeave, onSignIn, onShare, onCopyRoster, onLeave } = props;
  const event = session.tournament;
  // The organization fields describe who is using the console, not who owns the event. They are
  // therefore shown only together with `isOwn`; otherwise another organization's event would carry
  // this one's name and badge.
  const { deletedInCloud, orgVerified, orgName, orgId, cloudEnabled, syncTroubleSince } = session;
  // This is about the event and not the network: it stays true when the Wi-Fi drops, so the share
  // and sync buttons don't vanish then. A deleted event loses them, along with the trouble chip,
  // and gets the "Deleted" badge beside its stage.
  const isOnline = cloudEnabled && !deletedInCloud;
  /** An administrator may have another organization's event open. */
  const isOwn = event.orgId === 'local' || event.orgId === orgId;
  return (
    <header className="desk-header">
      <div className="desk-header__event">
        <div className="desk-header__brand">
          <BrandLine consoleName="Organizer Console" />
          {/* Here it moves nothing when the Wi-Fi comes and goes. */}
          {isOnline && <SyncTroubleChip troubleSince={syncTroubleSince} />}
        </div>
        <div className="desk-header__line">
          <h1 className="desk-header__title">{event.name}</h1>
          {isEventOver(session) ? (
            <Badge tone="win" solid>
              Completed
            </Badge>
          ) : (
            <Badge>{stageOf(event)}</Badge>
          )}
          {deletedInCloud && (
            <Badge tone="loss" solid>
              Deleted
            </Badge>
          )}
          <span
            title="Event id — tells same-title events apart"
            style={{ ...monoDigitsStyle, color: 'var(--text-quiet)', fontSize: 'var(--text-xs)' }}
          >
            {shortId(event.id)}
          </span>
          {isOwn && orgVerified && (
            <Badge tone="accent" dot>
              Verified org
            </Badge>
          )}
          {isOwn && cloudEnabled && orgName && (
            <span style={mutedTextStyle}>
              {orgName}
              {!orgVerified && ' · personal workspace'}
            </span>
          )}
        </div>
      </div>
      <div className="desk-actions">
        <HubButton variant="ghost" />
        <JudgeEntryButton variant="ghost" />
        {isOnline && LIVE_SITE_URL && (
          <Button size="sm" onClick={onShare}>
            Share & view live
          </Button>
        )}
        {isOnline && <DeskSyncButton syncOutcome={session.syncOutcome} />}
        {!isInApp && (
          <Button
            variant="secondary"
            size="sm"
            title="Download this event's full record (every result and tap) as a file — do it at every round end and keep it on a USB stick. Changes nothing."
            onClick={exportEventBackup}
          >
            Save backup
          </Button>
        )}
        {!isTeamEvent(event) && (
          <Button
            variant="secondary"
            size="sm"
            title="Copy this event's roster into a fresh event — desk numbers stay put; nothing here is deleted"
            onClick={onCopyRoster}
          >
            Copy roster
          </Button>
        )}
        <Button variant="secondary" size="sm" onClick={onLeave}>
          {orgVerified ? '← Dashboard' : session.playerMode ? '← My profile' : 'New'}
        </Button>
        <SessionButton {...{ auth, session, mayLeave, onSignIn }} />
      </div>
    </header>
  );
}
