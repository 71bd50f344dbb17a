/*
 * Draws one registration as a list row: badges, warnings, and the buttons that fit its state.
 * deskFactsOf first compares the registration with the desk's own Teams list, and the flags
 * derived from that and from the event decide which notes appear and what control() offers. Undo,
 * drop and the paid mark go to the server through run, which is handed an action that answers with
 * the text to show. Marking, checking in, editing and managing are passed up through callbacks, so
 * the row keeps no state of its own.
 */
import { registrationStatusText, type EventTeams, type RegisteredTeam } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { findTeam, isOutOfEvent } from '../../../engine/model/findInEvent';
import { TEAM_FORMAT_3V3 } from '../../../engine/team/teamFormatPreset';
import { Button } from '../../../kit/controls/Button';
import { Badge } from '../../../kit/layout/Badge';
import { SavedTeamLogo } from '../../../kit/people/SavedTeamLogo';
import { mutedTextStyle, positiveTextStyle, warningTextStyle } from '../../../kit/style/styleTokens';
import { canonHandle } from '../../../shared/canonHandle';
import type { TournamentSession } from '../../store/deskStore';
import { checkInReadiness } from '../draft/checkInReadiness';
import { preregTeamDraft } from '../draft/serverTeamDraft';
import { rosterSize, TOO_LATE_TEXT } from '../draft/teamDraft';
import type { teamListHandles } from '../draft/teamMembers';
import type { ActionResult } from './PreregisteredPanel';
import { deskFactsOf, type Elsewhere } from './sameTeam';
import { unlinkRemoved } from './unlinkRemoved';

type RegisteredTeamRowProps = {
  t: EventState;
  store: TournamentSession;
  registration: RegisteredTeam;
  /**
   * downpayment brings up the receipt and paid controls; reserveRequired goes into the readiness
   * check.
   */
  gate: EventTeams['gate'];
  /** The entry that it is on the Teams list. */
  entryId: string | null;
  /**
   * Entry id to the number shown after the T. An entry without a number here is treated as not
   * standing on the list.
   */
  regNo: ReadonlyMap<string, number>;
  handles: ReturnType<typeof teamListHandles>;
  /**
   * Blocks the buttons that change something. Receipt, Edit and Manage team stay usable meanwhile.
   */
  busy: boolean;
  /**
   * The action may answer with a plain string for success or with an object whose ok is false, as
   * undo does when it declines.
   */
  run: (action: () => Promise<ActionResult>) => void;
  /** It stands on the Teams list already. */
  onMark: (entryId: string, label: string) => void;
  /**
   * Takes the handles to leave out; an empty array checks in the whole team.
   */
  onCheckIn: (without: string[]) => void;
  onEditEntry: (entryId: string) => void;
  onManage: () => void;
  onReceipt: (key: string) => void;
};

/** One team that signed up online: how ready it is, and the way onto the Teams list. */
export function RegisteredTeamRow(props: RegisteredTeamRowProps) {
  const { t, store, registration, gate, entryId, regNo, handles, busy, run, onMark, onCheckIn, onEditEntry } = props;
  const { team, members, pendingInvites, placeholders, checkedInAt, registeredBy, receiptKey, paidAt } = registration;
  // One existing round is enough to close Check in and Undo. Drop, the paid mark and marking an
  // existing entry don't depend on it.
  const started = t.rounds.length > 0;
  // Truthy only when there is an entry and it has a number. With number 7 the label becomes T7;
  // otherwise the texts fall back to "its entry".
  const no = entryId && regNo.get(entryId);
  const entryLabel = no ? `T${no}` : 'its entry';
  const { sameTeam, otherName, elsewhere } = deskFactsOf(registration, entryId, handles);
  // Name-only members have no account and so can't pick a deck online. Leaving them out keeps the
  // count fair: three members, one of them name only, show at most "decks 2/2".
  const accounts = members.filter(({ account }) => account);

  // Shared by the first check-in and by "Send lineup" further down, since both hand the same entry
  // and label to onMark.
  const mark = (entry: string, label: string, text: string) => (
    <Button size="sm" disabled={busy} onClick={() => onMark(entry, label)}>
      {text}
    </Button>
  );

  // Reads isRemoved, which is declared further down. That works because undo runs on a click,
  // after the render has set it; calling it during render above that line would throw.
  function undo() {
    const question = `Undo ${team.name}'s check-in?\n\nUse this when the wrong team was checked in, or ${entryLabel} was withdrawn. The registration waits again and its players are free to be checked in again. The entry on the Teams list is not changed — withdraw or edit it yourself.`;
    if (!window.confirm(question)) return;
    run(async () => {
      // An entry that is out has its link dealt with before the check-in is undone. When
      // unlinkRemoved answers false, the server's undo is not called and the organizer reads why
      // the team stays checked in.
      if (isRemoved && !(await unlinkRemoved(store, t, { teamId: team.id, entryId }))) {
        return { ok: false, text: `${entryLabel} is on the Teams list again, so ${team.name} stays checked in.` };
      }
      await store.eventTeams.undo(team.id);
      return `${team.name}'s check-in undone.`;
    });
  }

  // Offered only in the last branch of control(), for a team with no numbered entry, no check-in
  // and no matching desk entry. Cancelling the question leaves before run is called.
  function drop() {
    if (!window.confirm(dropQuestion(team.name, elsewhere))) return;
    run(async () => {
      await store.eventTeams.drop(team.id);
      return `${team.name} dropped.`;
    });
  }

  // Receives the wanted state, not a toggle: the button passes the opposite of what the row shows
  // now.
  const setPaid = (paid: boolean) =>
    run(async () => {
      await store.eventTeams.markPaid(team.id, paid);
      return paid ? `${team.name} marked paid.` : 'Paid mark removed.';
    });

  // Worked out only where a plain check-in is on offer. In the other states it is empty, which
  // also hides the "Not ready" note.
  const missing = !no && !checkedInAt && !sameTeam ? missingOf(t, registration, gate) : [];
  // Undefined while the link status isn't there, which counts as not linked.
  const isLinked = store.topTeams.status?.links.some((link) => link.team.id === team.id);
  // Needs both a check-in and an entry that is out of the event. It switches the badge to "is out"
  // and makes Undo available even to a linked team.
  const isRemoved = checkedInAt !== null && entryId !== null && isOutOfEvent(t, entryId);

  // The order of the branches matters. An entry on the list that waits for its check-in comes
  // first, then a finished check-in, then a desk entry that looks like this team, and only then a
  // fresh check-in. Moving the last one up would offer to add a team that is on the list already.
  function control() {
    if (no && !checkedInAt) return mark(entryId, entryLabel, `Mark checked in as ${entryLabel}`);
    // Undo needs a removed entry or a team without a link, and no round yet. A linked team whose
    // T7 still plays therefore shows its badge alone.
    if (checkedInAt) {
      return (
        <>
          {isRemoved ? (
            <Badge tone="loss">{entryLabel} is out</Badge>
          ) : (
            <Badge tone="win">✓ {no ? entryLabel : 'checked in'}</Badge>
          )}
          {(isRemoved || !isLinked) && !started && (
            <Button size="sm" variant="ghost" disabled={busy} onClick={undo}>
              Undo
            </Button>
          )}
        </>
      );
    }
    if (sameTeam) {
      // The button needs the short number only: "T7 Night Owls" becomes "T7".
      const label = firstWord(sameTeam.label);
      return mark(sameTeam.entry, label, `Mark checked in as ${label}`);
    }
    // Missing requirements don't disable the check-in button, they only reword it and fill its
    // tooltip, because they are fixed in the step that it opens. Only a running action or a
    // started event disables it.
    return (
      <>
        <Button
          size="sm"
          variant={missing.length > 0 ? 'secondary' : 'primary'}
          disabled={busy || started}
          title={started ? TOO_LATE_TEXT : missing.length > 0 ? `Not ready: ${missing.join(' · ')}` : undefined}
          onClick={() => onCheckIn([])}
        >
          {missing.length > 0 ? 'Fix & check in' : 'Check in'}
        </Button>
        <Button size="sm" variant="ghost" disabled={busy} onClick={drop}>
          Drop
        </Button>
      </>
    );
  }

  // A player whom the desk moved and who is also in elsewhere is left out here, since
  // ElsewhereText has its own wording for that case. Conflicts that are not moves always stay.
  // Both sides must be canonical handles, or the same player would fail to match.
  const conflicts = registration.conflicts.filter(
    ({ moved, handle }) => !moved || !elsewhere.some((one) => one.handle === canonHandle(handle ?? '')),
  );
  return (
    <li className="bx-teams__row">
      <SavedTeamLogo url={team.logoUrl} name={team.name} size={48} />
      <div className="bx-teams__who">
        <div className="bx-row">
          <strong>{team.name}</strong>
          <Badge tone={team.status === 'active' ? 'win' : 'neutral'}>
            {team.status === 'active' ? 'Official' : 'Player team'}
          </Badge>
          <span style={registration.complete ? positiveTextStyle : warningTextStyle}>
            {registrationStatusText(registration)}
          </span>
          {pendingInvites.length > 0 && (
            <span style={warningTextStyle}>⏳ {pendingInvites.map(({ handle }) => `@${handle}`).join(', ')}</span>
          )}
        </div>
        <span style={mutedTextStyle}>
          {[
            placeholders > 0 && `${placeholders} name only`,
            `decks ${accounts.filter(({ deck }) => deck).length}/${accounts.length}`,
            registeredBy && `by @${registeredBy.handle}`,
          ]
            .filter(Boolean)
            .join(' · ')}
        </span>
        {missing.length > 0 && !started && (
          <span style={warningTextStyle}>Not ready to check in: {missing.join(' · ')}.</span>
        )}
        {no && !checkedInAt && (
          <span style={warningTextStyle}>
            {isLinked ? `Linked to ${entryLabel}` : `On the Teams list as ${entryLabel}`}, but not checked in yet
            {isLinked && ' — the link checks in only a team whose players have all accepted'}. Mark it checked in to
            send {entryLabel}'s lineup (your own picks count), or fix {entryLabel} with Edit first.
          </span>
        )}
        {isRemoved && !started && (
          <span style={warningTextStyle}>
            {entryLabel} was taken off the Teams list, but its players still count as checked in. Undo frees them;
            Restore on the Teams list brings {entryLabel} back.
          </span>
        )}
        {sameTeam && (
          <span style={positiveTextStyle}>
            Its players are already on {sameTeam.label} (added at the desk) — mark the registration checked in.
          </span>
        )}
        {!no &&
          elsewhere.map((one) => (
            <div key={one.handle} className="bx-row">
              <ElsewhereText registration={registration} place={one} />
              <Button size="sm" variant="ghost" disabled={started || busy} onClick={() => onCheckIn([one.handle])}>
                Check in without @{one.handle}
              </Button>
              <Button size="sm" variant="ghost" onClick={() => onEditEntry(one.entry)}>
                Edit {firstWord(one.label)}
              </Button>
            </div>
          ))}
        {otherName && (
          <div className="bx-row">
            <span>Is {otherName.label} this team, added at the desk under another name?</span>
            <Button
              size="sm"
              variant="secondary"
              disabled={busy}
              onClick={() => {
                const { entry, label } = otherName;
                // The players match but the name doesn't, so the organizer has to confirm with the
                // full label in view. A wrong yes would count another team's result for this one.
                const question = `Mark ${team.name}'s pre-registration checked in as ${label}?\n\nOnly if ${label} IS ${team.name} — its result then counts for ${team.name}.`;
                if (window.confirm(question)) onMark(entry, firstWord(label));
              }}
            >
              Same team — mark checked in as {firstWord(otherName.label)}
            </Button>
          </div>
        )}
        {conflicts.map(({ name, handle, team: other, moved }) => {
          // Conflicts without a handle are shown by name. The same text is the React key.
          const who = handle ? `@${handle}` : name;
          return moved ? (
            <span key={who} style={mutedTextStyle}>
              ↪ {who} was moved to {other} at the desk — replace them at check-in.
            </span>
          ) : (
            <span key={who} style={warningTextStyle}>
              ⚠ {who} is on {other}'s checked-in lineup here — replace them at check-in.
            </span>
          );
        })}
        {checkedInAt && !registration.lineupSaved && no && findTeam(t, entryId) && (
          <div className="bx-row">
            <span style={warningTextStyle}>
              Its players don't see {entryLabel}'s lineup yet (checked in by linking).
            </span>
            {mark(entryId, entryLabel, `Send ${entryLabel}'s lineup`)}
          </div>
        )}
        {checkedInAt && registration.lineup.length > 0 && (
          <span style={mutedTextStyle}>
            Lineup:{' '}
            {registration.lineup
              .map(({ name, role }) => `${role === 'captain' ? '★ ' : ''}${name}${role === 'reserve' ? ' (R)' : ''}`)
              .join(' · ')}
          </span>
        )}
      </div>
      <fieldset className="bx-row bx-teams__actions" aria-label={team.name}>
        {gate.downpayment && (
          <>
            {receiptKey ? (
              <Button size="sm" variant="ghost" onClick={() => props.onReceipt(receiptKey)}>
                Receipt ✓ view
              </Button>
            ) : (
              <span style={warningTextStyle}>No receipt</span>
            )}
            <Button
              size="sm"
              variant={paidAt ? 'primary' : 'secondary'}
              aria-pressed={paidAt !== null}
              disabled={busy}
              onClick={() => setPaid(!paidAt)}
            >
              {paidAt ? 'Paid ✓' : 'Mark paid'}
            </Button>
          </>
        )}
        {control()}
        <Button size="sm" variant="ghost" onClick={props.onManage}>
          Manage team
        </Button>
      </fieldset>
    </li>
  );
}

/**
 * Turns "T7 Night Owls" into "T7". split with a separator string always returns at least one
 * element, so the assertion holds even for an empty label, which gives an empty string.
 */
const firstWord = (label: string) => label.split(' ')[0]!;

/**
 * Builds the draft from the registration and puts it through checkInReadiness with the event's
 * team size, so the row lists what is missing before anyone opens the form. An event without a
 * format is measured by the 3v3 preset. The pending part is read from the draft's reg, which is
 * asserted to be there for a draft made from a registration.
 */
function missingOf(t: EventState, registration: RegisteredTeam, { reserveRequired }: EventTeams['gate']): string[] {
  const { members, reg } = preregTeamDraft(registration, rosterSize(t), false);
  const { teamSize } = t.format ?? TEAM_FORMAT_3V3;
  return checkInReadiness(members, { players: teamSize, reserveRequired, pending: reg!.pending }).missing;
}

function ElsewhereText({ registration, place }: { registration: RegisteredTeam; place: Elsewhere }) {
  // place.handle was made canonical by deskFactsOf, so the conflict's handle has to go through
  // canonHandle too. A match with moved set turns the warning into a muted note that also suggests
  // checking in without the player.
  const wasMoved = registration.conflicts.some(
    ({ moved, handle }) => moved && canonHandle(handle ?? '') === place.handle,
  );
  return wasMoved ? (
    <span style={mutedTextStyle}>
      ↪ @{place.handle} was moved to {place.label} at the desk — check in without them, or replace them.
    </span>
  ) : (
    <span style={warningTextStyle}>
      ⚠ @{place.handle} is also on {place.label}.
    </span>
  );
}

function dropQuestion(name: string, elsewhere: readonly Elsewhere[]): string {
  const question = `Drop ${name}'s pre-registration (a no-show)?\n\nThe team is told. They can still be added at the desk.`;
  if (elsewhere.length === 0) return question;
  const who = elsewhere.map(({ handle }) => `@${handle}`).join(', ');
  const where = [...new Set(elsewhere.map(({ label }) => label))].join(', ');
  return `${question}\n\n⚠ ${who} already ${elsewhere.length === 1 ? 'plays' : 'play'} here (${where}) — they are told their pre-registration was cancelled.`;
}
