/*
 * Lists the teams that signed up online and lets staff check them in, manage them and lock or
 * reopen sign-up. The list comes from the registered prop; the panel matches each team with an
 * entry of the local event and sorts it into waiting or checked in. Row and lock actions go
 * through one runner that sets the busy state, shows the outcome and reads the list again. The
 * check-in form and the entry editor belong to the caller, while the manage and receipt dialogs
 * open from here.
 */
import { useState } from 'react';
import { teamErrorMessage, type EventTeams, type RegisteredTeam } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { findEntry, isOutOfEvent } from '../../../engine/model/findInEvent';
import { registrationNumbers } from '../../../engine/roster/registrationNumbers';
import type { PartsIndex } from '../../../gear/partsIndex';
import { Button } from '../../../kit/controls/Button';
import { Card } from '../../../kit/layout/Card';
import { errorTextStyle, mutedTextStyle, positiveTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import type { TournamentSession } from '../../store/deskStore';
import { teamListHandles } from '../draft/teamMembers';
import { checkInEntry } from './checkInEntry';
import { ManageTeamDialog } from './ManageTeamDialog';
import { ReceiptDialog } from './ReceiptDialog';
import { linksInEvent } from './onlineSeats';
import { RegisteredTeamRow } from './RegisteredTeamRow';
import type { RegisteredTeams } from './useRegisteredTeams';

type PreregisteredPanelProps = {
  t: EventState;
  store: TournamentSession;
  index: PartsIndex;
  registered: RegisteredTeams;
  /** Opens the form on the team, without the players of these handles. */
  onCheckIn: (registration: RegisteredTeam, without: string[]) => void;
  onEditEntry: (entryId: string) => void;
  /** The way on, once sign-up is locked; not where the tab itself leads on. */
  onNext?: { label: string; go: () => void };
};

/** What an action answers when it is done. */
export type ActionResult = { ok: boolean; text: string } | string;

/** The teams that signed up online, on their way onto the Teams list. */
export function PreregisteredPanel(props: PreregisteredPanelProps) {
  const { t, store, index, registered, onCheckIn, onEditEntry, onNext } = props;
  const { list, error, refresh } = registered;
  // One message serves the whole panel, so each new outcome replaces the last.
  const [message, setMessage] = useState<{ ok: boolean; text: string } | null>(null);
  // Holds 'lock' or the id of a team, so only the controls that belong to the running action are
  // disabled.
  const [busyKey, setBusyKey] = useState<string | null>(null);
  // Only the id is kept. The registration is looked up on each render, so an open dialog follows
  // the list when it is read again.
  const [managed, setManaged] = useState<string | null>(null);
  const [receipt, setReceipt] = useState<{ team: string; receiptKey: string } | null>(null);
  const reload = (
    <Button size="sm" variant="ghost" aria-label="Refresh the pre-registered teams" onClick={() => void refresh()}>
      ↻
    </Button>
  );
  // Without a list there are no teams to draw, so an error gets a card of its own. Once a list is
  // there, an error shows above the teams instead.
  if (!list) {
    // An event without a post has no sign-ups to speak of.
    return error && store.boardPost ? (
      <Card title="Pre-registered" action={reload}>
        <p style={errorTextStyle}>{error}</p>
      </Card>
    ) : null;
  }

  const { gate, teams, eventId } = list;
  const started = t.rounds.length > 0;
  const regNo = registrationNumbers(t.players);
  const handles = teamListHandles(t);
  // Finds the entry of a registration in three places: the server's record, then a link to an
  // official team, then a check-in this desk could not send. Null means that the team has yet to
  // come onto the list.
  const entryOf = ({ entryId, team }: RegisteredTeam) => {
    // Both say who the team is only while that entry is in.
    const link = linksInEvent(t, store.topTeams.status).find((one) => one.team.id === team.id);
    // A check-in that didn't reach the server is known here only.
    const unsent = store.eventTeams
      .getUnsentCheckins()
      .find((one) => one.team === team.id && findEntry(t, one.entryId) && !isOutOfEvent(t, one.entryId));
    // The server's entry is returned even when it is out of the event; only the other two are
    // tested for being in. An unsent check-in whose entry was removed gives null here, which makes
    // the team free again.
    return entryId ?? link?.entryId ?? unsent?.entryId ?? null;
  };

  // A plain string counts as success. An action can also answer with ok: false, which shows as an
  // error but still leads to a new read; one that throws skips that read.
  async function run(key: string, action: () => Promise<ActionResult>) {
    setBusyKey(key);
    setMessage(null);
    try {
      const result = await action();
      setMessage(typeof result === 'string' ? { ok: true, text: result } : result);
      // The key stays busy until the new list is in, so the row offers nothing more on the
      // strength of the old one.
      await refresh();
    } catch (reason) {
      setMessage({ ok: false, text: teamErrorMessage(reason) });
    } finally {
      // This runs after a failure too; without it the row would stay disabled.
      setBusyKey(null);
    }
  }

  const setLock = (locked: boolean) =>
    run('lock', async () => {
      await store.setPreregLock(locked);
      return `Online team sign-up ${locked ? 'locked' : 'reopened'}.`;
    });

  // Both lists below use this, so a team keeps the same actions when it moves between them.
  const rowOf = (registration: RegisteredTeam) => (
    <RegisteredTeamRow
      key={registration.team.id}
      t={t}
      store={store}
      registration={registration}
      gate={gate}
      entryId={entryOf(registration)}
      regNo={regNo}
      handles={handles}
      busy={busyKey === registration.team.id}
      run={(action) => void run(registration.team.id, action)}
      onMark={(entryId, label) =>
        void run(registration.team.id, () =>
          checkInEntry({ t, store, index, registered: list, registration, entryId, label }),
        )
      }
      onCheckIn={(without) => {
        // The tab says what comes of it.
        setMessage(null);
        onCheckIn(registration, without);
      }}
      onEditEntry={onEditEntry}
      onManage={() => setManaged(registration.team.id)}
      onReceipt={(receiptKey) => setReceipt({ team: registration.team.name, receiptKey })}
    />
  );

  // Taken off the Teams list, a team still holds its players: that is for somebody to settle.
  const isSettled = ({ checkedInAt, entryId }: RegisteredTeam) =>
    checkedInAt && (started || !entryId || !isOutOfEvent(t, entryId));
  // A team that is checked in but whose entry was removed waits here before round 1, where it is
  // in plain view. Once a round exists it counts as settled, and so does a checked-in team without
  // an entry id.
  const waiting = teams.filter((registration) => !isSettled(registration));
  const checkedIn = teams.filter(isSettled);
  // Gives one line per player who joined after the check-in, so a team with two such players
  // appears twice.
  const late = teams.flatMap((registration) =>
    registration.joinedAfter.map(({ name, handle }) => {
      const entry = entryOf(registration);
      // Without an entry there is no number either, and then both the "(T3)" part and the Edit
      // button are left out.
      return { team: registration.team.name, who: handle ? `@${handle}` : name, entry, no: entry && regNo.get(entry) };
    }),
  );
  // If the team is gone from a newer list nothing is found, and the dialog closes by itself.
  const managedTeam = teams.find(({ team }) => team.id === managed);
  return (
    <Card
      title={`Pre-registered · ${teams.length}`}
      action={
        <div className="bx-row bx-teams__ways">
          {gate.tournamentId && (
            <>
              <span style={mutedTextStyle}>{gateText(gate)}</span>
              {gate.open && (
                <Button size="sm" variant="secondary" disabled={busyKey === 'lock'} onClick={() => void setLock(true)}>
                  🔒 Lock
                </Button>
              )}
              {!gate.open && gate.lockedAt && !started && (
                <Button size="sm" variant="ghost" disabled={busyKey === 'lock'} onClick={() => void setLock(false)}>
                  Reopen
                </Button>
              )}
              {!gate.open && gate.lockedAt && onNext && (
                <Button size="sm" variant="secondary" onClick={onNext.go}>
                  Next: {onNext.label} →
                </Button>
              )}
            </>
          )}
          {reload}
        </div>
      }
    >
      <div className="bx-stack">
        <p className="bx-hint">
          Teams signed up online{gate.reserveRequired && ' (this event needs a reserve)'}. Check one in to add it —
          replace anyone who has not accepted, or add a player, right in the form (your own pick needs no acceptance). A
          team checks in only when it is complete.
        </p>
        {error && <p style={errorTextStyle}>{error}</p>}
        {message && <output style={message.ok ? positiveTextStyle : errorTextStyle}>{message.text}</output>}
        {late.map(({ team, who, entry, no }) => (
          <div key={`${team} ${who}`} className="bx-row">
            <span style={warningTextStyle}>
              ⏳ {who} joined {team} after its check-in{no && ` (T${no})`} — not on its lineup. Add them if they play.
            </span>
            {entry && (
              <Button size="sm" variant="ghost" onClick={() => onEditEntry(entry)}>
                Edit {no ? `T${no}` : team}
              </Button>
            )}
          </div>
        ))}
        {teams.length === 0 && <p className="bx-hint">No teams pre-registered yet.</p>}
        {waiting.length > 0 && <ul className="bx-teams">{waiting.map(rowOf)}</ul>}
        {checkedIn.length > 0 && (
          <details>
            <summary className="bx-teams__fold">Checked in · {checkedIn.length}</summary>
            <ul className="bx-teams">{checkedIn.map(rowOf)}</ul>
          </details>
        )}
      </div>
      {receipt && <ReceiptDialog postId={eventId} {...receipt} onClose={() => setReceipt(null)} />}
      {managedTeam && (
        <ManageTeamDialog
          t={t}
          store={store}
          postId={eventId}
          teamId={managedTeam.team.id}
          entry={entryOf(managedTeam)}
          onClose={() => setManaged(null)}
          onChanged={(text) => {
            // The dialog has made its change already, so this skips the runner: the text is shown
            // at once and the list follows.
            setMessage({ ok: true, text });
            void refresh();
          }}
        />
      )}
    </Card>
  );
}

/**
 * An open gate is judged first, so a lock time counts only when the gate is closed. Closed without
 * a lock time reads "Closed", with one "Locked".
 */
function gateText({ open, accepting, lockedAt }: EventTeams['gate']): string {
  if (open) return accepting ? 'Online sign-up open' : 'Open (outside its window)';
  return lockedAt ? 'Locked' : 'Closed';
}
