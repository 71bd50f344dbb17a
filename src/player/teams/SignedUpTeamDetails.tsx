/*
 * Shows a signed-up team as it stands at one event, from a view read by the item's id and read
 * again on feed changes. Check-in is the dividing line: before it members are listed with their
 * decks, and invitations, leaving and cancelling are offered as the view allows; after it the
 * lineup comes first and those controls are gone. Leaving, cancelling and messages are passed to
 * the parent's steps as actions, so nothing is left or cancelled here directly.
 */
import { useCallback } from 'react';
import { notifyFeedChanged, type EventFeedItem } from '../../backend/events/eventFeed';
import type { TeamRef } from '../../backend/teams/eventTeamStatus';
import { fetchMyTeam } from '../../backend/teams/myTeam';
import { fetchTeamEventView, type TeamEventView } from '../../backend/teams/playerTeams';
import { AsyncButton } from '../../kit/controls/AsyncButton';
import { Button } from '../../kit/controls/Button';
import { useRead } from '../../kit/hooks/useRead';
import { ReadTrouble } from '../../kit/layout/ReadTrouble';
import { SavedTeamLogo } from '../../kit/people/SavedTeamLogo';
import { useReadOnFeedChange } from '../app/useReadOnFeedChange';
import { PendingInviteText, TeamInviteManager } from './TeamInviteManager';
import type { PanelEvent, TeamPreregAction } from './teamPreregSteps';
import { endingText, playsForReasonText, teamRefusal } from './teamTexts';

/**
 * The view is read here, while the steps belong to the parent: isBusy comes down from it, and take
 * sends actions up to it.
 */
type SignedUpTeamDetailsProps = {
  item: EventFeedItem;
  team: TeamRef;
  event: PanelEvent;
  isBusy: boolean;
  take: (action: TeamPreregAction) => void;
};

/** Who plays for the team at this event and with what; before check-in also the ways to change it. */
export function SignedUpTeamDetails({ item, team, event, isBusy, take }: SignedUpTeamDetailsProps) {
  // The callback keeps its identity until the id changes. Written inline, useRead would be handed
  // a new function on each render.
  const read = useRead(useCallback(() => fetchTeamEventView(item.id), [item.id]));
  useReadOnFeedChange(read.reload);

  /** Others may have left since: whoever is the last player is told what leaving does to the team. */
  async function leave() {
    try {
      // Read fresh, since the ending depends on who is still in the team at this moment. If this
      // fails, no leave action is sent, only a message, so nobody is asked to confirm on old
      // facts.
      const my = await fetchMyTeam({ fresh: true });
      take({ do: 'leave', team, ending: endingText(my?.team ?? null) });
    } catch (error) {
      take({ do: 'say', ok: false, text: teamRefusal(error) });
    }
  }

  const view = read.data;
  // An error fills the whole place only while there is no view yet. Once one has been read, a
  // failed reload is reported above it and the older view remains.
  if (!view) {
    if (read.error) return <ReadTrouble read={read} text="Couldn't read the team — check your connection." />;
    return <p className="kvt-formnote">Loading the team…</p>;
  }
  const isCheckedIn = view.checkedInAt !== null;
  // The view's permission alone is not enough: check-in and a completed event each end managing.
  // For a completed event whose team never checked in, the invitations are therefore listed as
  // plain text without the manager.
  const canManage = view.canManage && !isCheckedIn && item.status !== 'completed';
  return (
    <div className="kvt-group">
      <ReadTrouble read={read} />
      {view.playsFor && (
        <div className="kvt-teamhead">
          {team.logoUrl && <SavedTeamLogo url={team.logoUrl} name={team.name} size={28} />}
          {view.playsFor.logoUrl && <SavedTeamLogo url={view.playsFor.logoUrl} name={view.playsFor.name} size={28} />}
          <span className="kvt-teamline">
            Plays for {view.playsFor.name} · {playsForReasonText(view.playsFor)}
          </span>
        </div>
      )}
      {view.registeredBy && <p className="kvt-formnote">Pre-registered by @{view.registeredBy}</p>}
      {isCheckedIn && <Lineup lineup={view.lineup ?? []} title={event.title} />}
      {view.members.map((member) => (
        <MemberLine key={member.pos} member={member} isCheckedIn={isCheckedIn} />
      ))}
      {canManage ? (
        <TeamInviteManager
          team={team}
          size={view.size}
          members={view.members}
          invites={view.pendingInvites}
          accepting={event.accepting}
          onChanged={(text, ok) => {
            // The manager has changed something on the server, or tried to; the notice makes this
            // view read again, and the message goes to the parent, which shows it.
            notifyFeedChanged();
            take({ do: 'say', ok, text });
          }}
        />
      ) : (
        view.pendingInvites.map((invite) => (
          <div key={invite.handle} className="kvt-member">
            <PendingInviteText {...invite} />
          </div>
        ))
      )}
      {!isCheckedIn && (view.member || view.canCancel) && (
        <div className="bx-row">
          {view.member && (
            // With a shorter text, the next button would come up beside it, under the thumb.
            <AsyncButton variant="secondary" busyText="Leave team" disabled={isBusy} onClick={leave}>
              Leave team
            </AsyncButton>
          )}
          {view.canCancel && (
            <Button
              variant="secondary"
              style={{ color: 'var(--loss-300)' }}
              disabled={isBusy}
              onClick={() => take({ do: 'cancel', team })}
            >
              Cancel pre-registration
            </Button>
          )}
        </div>
      )}
      {!isCheckedIn && view.member && !view.canCancel && (
        <p className="kvt-formnote">
          Only the ★ captain or the player who pre-registered can cancel — you can change your deck or leave.
        </p>
      )}
    </div>
  );
}

/**
 * Shared by lineup and roster so that both mark people alike. A captain called Dino who is looking
 * at the list reads '★ Dino (you)', a reserve 'Dino · reserve'.
 */
const nameLine = (name: string, { role, me }: { role: string; me: boolean }) =>
  `${role === 'captain' ? '★ ' : ''}${name}${me ? ' (you)' : ''}${role === 'reserve' ? ' · reserve' : ''}`;

/**
 * A lineup that is null arrives here as an empty list and gives the sentence about the desk. Rows
 * are keyed by position because an entry may have no handle and names can repeat. The closing
 * heading belongs to the member lines that the parent draws right after this.
 */
function Lineup({ lineup, title }: { lineup: NonNullable<TeamEventView['lineup']>; title: string }) {
  return (
    <>
      <h5>Lineup at {title}</h5>
      {lineup.length === 0 && <p className="kvt-formnote">The desk has the lineup.</p>}
      {lineup.map((entry, at) => (
        <div key={at} className="kvt-member">
          <span>✓ {nameLine(entry.name, entry)}</span>
          <span className="kvt-formnote">{entry.handle ? `@${entry.handle}` : 'name only'}</span>
        </div>
      ))}
      <p className="kvt-formnote">
        The desk's final lineup for this event. The saved roster below doesn't change — a one-event substitute isn't a
        team member.
      </p>
      <h5>Team roster</h5>
    </>
  );
}

/**
 * One roster line. The mark in front tells whether the member has an account, not whether a deck
 * was picked.
 */
function MemberLine({ member, isCheckedIn }: { member: TeamEventView['members'][number]; isCheckedIn: boolean }) {
  const { account, displayName, name, movedTo, deck } = member;
  // Without an account there is no deck to name, so the line asks for confirmation at the desk.
  // Being moved outranks this text, before and after check-in; otherwise it disappears once the
  // team is checked in, because false renders nothing.
  const brings = account ? (deck?.name ?? 'deck not picked') : 'name only — confirm at the desk';
  return (
    <div className="kvt-member">
      <span>
        <span style={{ color: account ? 'var(--win)' : 'var(--accent-text)' }}>{account ? '✓' : '?'}</span>{' '}
        {nameLine(displayName || name, member)}
      </span>
      <span className="kvt-formnote" style={{ flex: 'none', maxWidth: '50%', textAlign: 'right' }}>
        {movedTo ? `moved to ${movedTo} at the desk` : !isCheckedIn && brings}
      </span>
    </div>
  );
}
