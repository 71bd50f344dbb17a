/*
 * Shows one registered team to the event's staff and lets them change it. The outer component
 * reads the team from the server and decides between loading, error and content; the inner one
 * derives lock, label and seats from that view and hands each action to useTeamChanges. The hook
 * gets the reading function too, so the view can be renewed while the dialog stays open. Lock and
 * seat count come from the view and the local event together, so both have to be passed in.
 */
import { useCallback, useEffect, useState } from 'react';
import { fetchStaffTeamView, teamErrorMessage, type StaffTeamView } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import { usePartsIndex } from '../../../gear/usePartsIndex';
import { Button } from '../../../kit/controls/Button';
import { ModalDialog } from '../../../kit/dialogs/ModalDialog';
import { injectStyleOnce } from '../../../kit/style/injectStyleOnce';
import { errorTextStyle, positiveTextStyle, subheadStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { InviteToTeam } from './InviteToTeam';
import { ManageMemberCard } from './ManageMemberCard';
import { TeamNameAndLogo } from './TeamNameAndLogo';
import { useTeamChanges } from './useTeamChanges';

const SHEET = `
.bx-seats { display: grid; gap: var(--space-2); margin: 0; padding: 0; list-style: none; }
.bx-seat { display: grid; gap: 6px; padding: var(--space-3); border: 1px solid var(--line); border-left: 3px solid var(--line-strong); border-radius: var(--radius-md); }
.bx-seat--captain { border-left-color: var(--accent-text); }
.bx-seat--player { border-left-color: var(--steel); }
`;

const TOO_OLD_TEXT = 'Managing a team here needs the latest server update (0145).';

type ManageTeamDialogProps = {
  t: EventState;
  store: TournamentSession;
  postId: string;
  teamId: string;
  /** The entry that it is on the Teams list. */
  entry: string | null;
  onClose: () => void;
  /**
   * The panel that opens the dialog shows this text as its message and reads its list again.
   */
  onChanged: (text: string) => void;
};

/** Changes of a team that signed up online, as its event's staff may make them. */
export function ManageTeamDialog(props: ManageTeamDialogProps) {
  const { postId, teamId, onClose } = props;
  // Undefined means that no read has finished yet, null that there is nothing to show. Null
  // without an error brings up the text about the server update.
  const [view, setView] = useState<StaffTeamView | null | undefined>();
  const [error, setError] = useState<string | null>(null);

  // The function stays the same for one post and team, so the effect below reads once per team and
  // not on each render. Both outcomes end in state, so callers need no error handling of their own
  // for a failed fetch.
  const read = useCallback(
    () =>
      fetchStaffTeamView(postId, teamId).then(
        (found) => {
          setView(found);
          // A good read also takes away the error of an earlier one.
          setError(null);
        },
        (reason: unknown) => {
          setError(teamErrorMessage(reason));
          // If the first read fails, undefined becomes null and the loading text goes. If a later
          // one fails, the known team stays on screen below the error.
          setView((known) => known ?? null);
        },
      ),
    [postId, teamId],
  );
  // The void matters: React would take a returned promise for a cleanup function.
  useEffect(() => void read(), [read]);

  return (
    <ModalDialog title={view ? `Manage team · ${view.team.name}` : 'Manage team'} width={720} onClose={onClose}>
      <div className="bx-stack">
        {view === undefined && <p className="bx-hint">Loading the team…</p>}
        {error && <p style={errorTextStyle}>{error}</p>}
        {view === null && !error && <p style={errorTextStyle}>{TOO_OLD_TEXT}</p>}
        {view && <ManagedTeam {...props} view={view} readAgain={read} />}
      </div>
    </ModalDialog>
  );
}

/**
 * Here readAgain is the dialog's own read, so a change replaces the same view that is being shown.
 */
type ManagedTeamProps = ManageTeamDialogProps & { view: StaffTeamView; readAgain: () => Promise<void> };

function ManagedTeam({ t, store, view, onClose, ...given }: ManagedTeamProps) {
  injectStyleOnce('bx-seats-style', SHEET);
  const { team, admin, teamSize, members, pendingInvites } = view;
  // The server's entry comes first. The one from the panel fills in when the server names none,
  // for example for a check-in that only this desk knows.
  const entryId = view.entryId ?? given.entry;
  // An entry that is not among the players has no number, and then the label is null too. Number 4
  // gives "T4".
  const no = entryId === null ? undefined : registrationNumbers(t.players).get(entryId);
  const label = no ? `T${no}` : null;
  const index = usePartsIndex();
  // One busy flag from the hook goes to the name form, the cards and the invitations alike, so a
  // change in one place holds up the others.
  const changes = useTeamChanges({ t, store, view, entryId, label, index, ...given });
  const { busy, error, result } = changes;

  // This goes by the server's time alone. A team can have an entry here and still read as
  // pre-registered.
  const checkedIn = view.checkedInAt !== null;
  // The local rounds count as well, because the view may have been read before round 1 was paired
  // on this laptop. A locked team loses its rename, invite and take-back controls.
  const locked = view.round1 || view.finished || t.rounds.length > 0;
  const official = team.status === 'active';
  // A player team has one seat more than its size, for the reserve: size 3 gives 4. An official
  // team has 6 whatever the event's size.
  const seats = official ? 6 : teamSize + 1;
  // Open invitations hold a seat. With 3 members and 1 invitation a team of size 3 stands at 4/4,
  // and the invite form gives way to the note that it is full.
  const taken = members.length + pendingInvites.length;
  return (
    <>
      <p className="bx-hint">
        {official ? 'Official community team' : 'Player team'} ·{' '}
        {checkedIn ? `checked in${label ? ` as ${label}` : ''}` : 'pre-registered'} ·{' '}
        {admin ? 'you are an admin' : 'you are staff of this event'}
      </p>
      {locked && (
        <p style={warningTextStyle}>
          {view.finished
            ? 'This event is finished — its records are locked.'
            : `Round 1 has started — change players with Edit on ${label ?? 'its entry'} (a substitution).`}
        </p>
      )}
      {!locked && checkedIn && (
        <p className="bx-hint">
          Checked in: a deck change keeps it checked in. Changing the ★, the reserve or adding a player sends it back to
          Pre-registered (you are asked first).
        </p>
      )}
      {error && <p style={errorTextStyle}>{error}</p>}
      {result && <p style={positiveTextStyle}>{result}</p>}
      {view.canRename && !locked && (
        <TeamNameAndLogo team={team} admin={admin} busy={busy} onRename={changes.rename} onLogo={changes.saveLogo} />
      )}
      <h4 style={subheadStyle}>
        Members · {taken}/{seats} seats{!official && ` (${teamSize} players + 1 reserve)`}
      </h4>
      <ul className="bx-seats">
        {members.map((member) => (
          <ManageMemberCard
            key={member.pos}
            member={member}
            checkedIn={checkedIn}
            locked={locked}
            label={label}
            busy={busy}
            index={index}
            onRole={(role) => changes.setRole(member, role)}
            onDeckPicker={() => void changes.toggleDecks(member.handle!)}
            decks={changes.decksOf(member)}
            onDeck={(deck) => changes.setDeck(member, deck)}
          />
        ))}
      </ul>
      {pendingInvites.map(({ handle, displayName, role }) => (
        <div key={handle} className="bx-row">
          <strong>{displayName || handle}</strong> @{handle}
          <span style={warningTextStyle}>⏳ invited{role === 'reserve' && ' as the reserve'} — not accepted</span>
          {!locked && (
            <Button size="sm" variant="ghost" disabled={busy} onClick={() => changes.takeBackInvite(handle)}>
              Take back
            </Button>
          )}
        </div>
      ))}
      {!locked && (
        <section className="bx-stack bx-stack--tight">
          <h4 style={subheadStyle}>{admin ? 'Invite or add a player' : 'Invite a player'}</h4>
          {taken >= seats ? (
            <p className="bx-hint">
              The team is full ({official ? '6 seats' : `${teamSize} players + a reserve`}). Take an invitation back to
              invite someone else.
            </p>
          ) : (
            <InviteToTeam
              view={view}
              search={store.cloudEnabled ? store.searchAccounts : null}
              busy={busy}
              onInvite={changes.invite}
            />
          )}
          <p className="bx-hint">
            An invited player joins when they accept (and picks their deck).
            {admin && ' Adding directly skips the acceptance — admins only.'}
          </p>
        </section>
      )}
      <div className="bx-card__actions">
        <span />
        <Button onClick={onClose}>Done</Button>
      </div>
    </>
  );
}
