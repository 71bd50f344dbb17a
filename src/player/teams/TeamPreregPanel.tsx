/*
 * Runs a player's pre-registration at one team event, from the first offer to the outcome. The
 * feed item supplies the facts, and a step function holds the flow, the busy flag and the
 * messages; when a step asks for it, a command goes to the backend and its reply or error returns
 * as the next action. Depending on the flow the panel shows the form for a new team, the
 * confirmation box, or the resting view with invitations and offers. After each command the feed
 * is told that it changed, so that the facts can be read anew.
 */
import { parseRpcErrorCode } from '../../backend/client/backendErrors';
import { notifyFeedChanged, type EventFeedItem } from '../../backend/events/eventFeed';
import { fetchMyTeam } from '../../backend/teams/myTeam';
import * as teams from '../../backend/teams/playerTeams';
import { registrationStatusText } from '../../backend/teams/teamRegistrations';
import { asTeamSize } from '../../engine/team/teamFormatPreset';
import { Button } from '../../kit/controls/Button';
import { injectStyleOnce } from '../../kit/style/injectStyleOnce';
import { formatShortDateTime } from '../../shared/dates';
import { preregWindow } from '../events/preregState';
import { EventTeamInvite } from './EventTeamInvite';
import { MakeTeamForm } from './MakeTeamForm';
import { MySignedUpTeam } from './MySignedUpTeam';
import { TeamFlowBox } from './TeamFlowBox';
import {
  IDLE_PANEL,
  isStillOpen,
  teamPreregStep,
  type PanelEvent,
  type TeamPreregAction,
  type TeamPreregCommand,
  type TeamPreregReply,
} from './teamPreregSteps';
import { TEAMS_SHEET } from './teamsSheet';
import { useSteps } from './useSteps';

/**
 * Stands in as the reply for calls whose own result isn't used, so that the step function receives
 * a status for those commands too.
 */
const DONE = { status: 'done' };

/**
 * Translates a command into its backend call. Errors aren't handled here; they reject to the
 * caller, which turns them into a refusal.
 */
async function call(eventId: string, command: TeamPreregCommand): Promise<TeamPreregReply> {
  switch (command.call) {
    case 'accept': {
      // What remains of the command after team and deck, `leaveEvent` among it, goes along as the
      // player's consent. A flag added to this command later is passed on without a change here.
      const { team, deck, ...agreed } = command;
      return teams.acceptTeamInviteForEvent(team.id, eventId, deck?.id ?? null, agreed);
    }
    case 'register':
      return teams.registerTeamForEvent(eventId, command.team.id, command.deck.id);
    case 'deck':
      return teams.setTeamEventDeck(eventId, command.deck.id).then(() => DONE);
    case 'decline':
      return { status: await teams.respondTeamInvite(command.team.id, false) };
    case 'leave':
      return teams.leaveTeam(command.team.id).then(() => DONE);
    case 'cancel':
      return teams.cancelTeamRegistration(eventId, command.team.id).then(() => DONE);
  }
}

/** A player's place at a team event: with their team, with one that invites them, or with a new one. */
export function TeamPreregPanel({ item }: { item: EventFeedItem }) {
  injectStyleOnce('kvt-teams-style', TEAMS_SHEET);
  const size = asTeamSize(item.teamSize);
  const mine = item.myTeam ?? null;
  const time = preregWindow(item);
  // The three conditions must hold together: the item says team pre-registration is open, the time
  // lies within the window, and the event isn't completed. A missing `teamPreregOpen` counts as
  // closed.
  const accepting = item.teamPreregOpen === true && time === 'inside' && item.status !== 'completed';
  const closedText =
    time === 'before'
      ? `Team pre-registration opens ${formatShortDateTime(item.preregOpensAt)}`
      : 'Pre-registration closed — your team registers at the desk';
  // A place can be given up while it is registered, the player is part of it, and it is neither
  // checked in nor moved.
  const canMove = mine?.registered && mine.member && !mine.checkedIn && !mine.moved;
  // What the step function needs to know of the event. It is built again on each render, and
  // `current` names the team whose place could be given up, or is null if none can.
  const event: PanelEvent = {
    id: item.id,
    title: item.title,
    accepting,
    current: (canMove && mine?.team?.name) || null,
    invites: mine?.invites ?? [],
  };

  const [state, take] = useSteps(
    IDLE_PANEL,
    teamPreregStep(event),
    async (command, takeLate): Promise<TeamPreregAction> => {
      try {
        // The `await` matters: without it a rejected call would leave this block before the catch
        // could see it, and no refusal would be made.
        return { do: 'replied', command, reply: await call(item.id, command) };
      } catch (error) {
        // The call may turn out to have worked after all. Such a reply arrives through `takeLate`,
        // after the refusal below has been taken, and counts as an ordinary reply to the same
        // command.
        teams.whenFound(error, (reply: TeamPreregReply) => takeLate({ do: 'replied', command, reply }));
        const isOnTeam = parseRpcErrorCode(error).code === 'on_team';
        // Being on another team is the one error for which the player's team is read, so that the
        // step can tell which one it is. If that read fails too, `mine` stays undefined and the
        // original error is still reported.
        const my = isOnTeam ? await fetchMyTeam().catch(() => null) : null;
        return { do: 'refused', command, error, mine: my?.team };
      } finally {
        // Runs after success and after refusal alike, because a call that failed here may still
        // have changed something.
        notifyFeedChanged();
      }
    },
  );
  const { flow, isBusy, error, message } = state;
  const open = (name: 'idle' | 'make' | 'register') => take({ do: 'open', flow: { name } });

  // The form replaces the whole panel. Its result is therefore told after the flow goes back to
  // idle, where the resting view prints the message.
  if (flow.name === 'make') {
    return (
      <MakeTeamForm
        event={{ id: item.id, title: item.title, reserveRequired: item.reserveRequired ?? false, teamSize: size }}
        currentTeam={null}
        onClose={() => open('idle')}
        onDone={(text) => {
          open('idle');
          take({ do: 'say', ok: true, text });
        }}
      />
    );
  }
  // What was refused, or came late, says why there is nothing left to do.
  if (flow.name !== 'idle' && !((error || message) && !isStillOpen(flow, event, mine))) {
    // With an error and a flow that is still open, the box stays and prints the error itself, so
    // the player can try again from there.
    return <TeamFlowBox flow={flow} event={event} size={size} mine={mine} state={state} take={take} />;
  }

  const team = mine?.team ?? null;
  const isSignedUp = team !== null && mine?.registered === true;
  // Set when the team's size is known and differs from the event's. It replaces the pre-register
  // button with an explanation and also hides the note that registration is closed. A team of 3 at
  // an event for 3 gives null.
  const otherSize = team?.teamSize && team.teamSize !== size ? team.teamSize : null;
  return (
    <div className="bx-stack">
      {isSignedUp && <MySignedUpTeam item={item} mine={mine} team={team} event={event} isBusy={isBusy} take={take} />}
      {event.invites.map((invite) => (
        <EventTeamInvite key={invite.team.id} invite={invite} event={event} mine={mine} isBusy={isBusy} take={take} />
      ))}
      {!isSignedUp && team && mine?.member && (
        <>
          <p>
            <strong>{team.name}</strong> · {registrationStatusText(mine)}
          </p>
          {otherSize ? (
            <p className="kvt-formnote">
              {team.name} is a {otherSize}v{otherSize} team — this is a {size}v{size} event.
              {mine.myRole === 'captain'
                ? ' Switch its size on your team card (while it isn’t signed up for another event).'
                : ' Its ★ captain can switch its size on the team card.'}
            </p>
          ) : (
            accepting && (
              <Button disabled={isBusy} onClick={() => open('register')}>
                Pre-register {team.name}
              </Button>
            )
          )}
        </>
      )}
      {!team && accepting && (
        <>
          <p className="kvt-formnote">
            {event.invites.length > 0
              ? 'Or make your own team:'
              : `No team yet? You're player 1 — invite the others.${item.reserveRequired ? ' A reserve is required.' : ''}`}
          </p>
          <Button
            variant={event.invites.length > 0 ? 'secondary' : 'primary'}
            disabled={isBusy}
            onClick={() => open('make')}
          >
            Make a team
          </Button>
        </>
      )}
      {!isSignedUp && !otherSize && !accepting && <p className="kvt-formnote">{closedText}</p>}
      {message && (
        <output key={message} className="kvt-said kvt-said--ok">
          {message}
        </output>
      )}
      {error && (
        <p role="alert" className="kvt-said">
          {error}
        </p>
      )}
    </div>
  );
}
