/*
 * Decides what the team panel of one event does next. Given the event, the present state and an
 * action, it returns the new state and, where needed, a question to put or a command to send, but
 * carries out neither itself. A question holds the action that a yes stands for, and that action
 * goes through the same function again. A sent command keeps the panel busy until its outcome
 * comes in as `replied` or `refused`, together with the command. Two separate checks tell whether
 * a box needs a deck and whether it still has a purpose.
 */
import { parseRpcErrorCode } from '../../backend/client/backendErrors';
import type { EventTeamStatus } from '../../backend/teams/eventTeamStatus';
import type { PlayerTeam } from '../../backend/teams/myTeam';
import type { JoinReply } from '../../backend/teams/playerTeams';
import { parseOnTeamEventError } from '../../backend/teams/teamRegistrations';
import { declineQuestion, moveTeamPromptText, teamRefusal, teamSwitchMessage } from './teamTexts';
import type { Next } from './useSteps';

type Team = { id: string; name: string };
type Deck = { id: string; name: string };

/** The event as its panel knows it at this moment. */
export type PanelEvent = {
  id: string;
  title: string;
  /** Teams can sign up now. */
  accepting: boolean;
  /** My signed-up team, while I can still leave it for another one. */
  current: string | null;
  invites: EventTeamStatus['invites'];
};

/** `move` names the team whose place is given up, `late` says that the joined one is already checked in. */
export type AcceptFlow = { name: 'accept'; team: Team; move: string | null; late: boolean; title: string };
export type Flow = { name: 'idle' | 'make' | 'register' | 'deck' } | AcceptFlow;

/**
 * `isBusy` is set when a command goes out. It blocks a second one and also tells a later reply
 * that this box was waiting for it.
 */
export type TeamPreregState = { flow: Flow; isBusy: boolean; error: string; message: string };
export const IDLE_PANEL: TeamPreregState = { flow: { name: 'idle' }, isBusy: false, error: '', message: '' };

type Accept = {
  call: 'accept';
  team: Team;
  deck: Deck | null;
  /** The player agreed to leave their team, and its place at this event. */
  override?: boolean;
  /**
   * Nothing in the step sets this one; it has to come with the `send` action. `override`, in
   * contrast, is added below after a yes.
   */
  leaveEvent?: boolean;
};
/**
 * Only `accept` may go out with a null deck; `register` and `deck` have to name one.
 */
export type TeamPreregCommand =
  | Accept
  | { call: 'register'; team: Team; deck: Deck }
  | { call: 'deck'; deck: Deck }
  | { call: 'decline' | 'leave' | 'cancel'; team: Team };

/** What the server said: to most commands that it was done is enough. */
export type TeamPreregReply = JoinReply | { status: string; complete?: boolean };

/**
 * The state doesn't keep which command is out, so `replied` and `refused` must bring it back: the
 * texts and the repeated attempt are built from it.
 */
export type TeamPreregAction =
  | { do: 'open'; flow: Flow }
  | { do: 'accept'; invite: PanelEvent['invites'][number] }
  | { do: 'decline'; team: Team }
  /** `ending` is what ends with the player. */
  | { do: 'leave'; team: Team; ending: string | null }
  | { do: 'cancel'; team: Team }
  | { do: 'send'; command: TeamPreregCommand }
  | { do: 'replied'; command: TeamPreregCommand; reply: TeamPreregReply }
  /** `mine` is the team that joining another one would cost. */
  | { do: 'refused'; command: TeamPreregCommand; error: unknown; mine?: PlayerTeam | null }
  | { do: 'say'; ok: boolean; text: string };

type Then = Next<TeamPreregState, TeamPreregAction, TeamPreregCommand>;

/** Whoever joins a team that waits picks their deck with the same press. */
export const needsDeck = (flow: Flow, { accepting }: PanelEvent) =>
  flow.name === 'register' || flow.name === 'deck' || (flow.name === 'accept' && accepting && !flow.late);

/** Whether the box would still have something to do. A teammate or another phone may have been faster. */
export function isStillOpen(flow: Flow, { invites }: PanelEvent, mine: EventTeamStatus | null): boolean {
  // Compared by team id, so the box closes once that invitation is gone from the event, whatever
  // the reason.
  if (flow.name === 'accept') return invites.some(({ team }) => team.id === flow.team.id);
  if (flow.name === 'deck') return mine?.registered === true;
  // The idle panel and the naming of a new team depend on nothing here and count as open.
  return flow.name !== 'register' || (!!mine?.team && !mine.registered);
}

export const teamPreregStep =
  (event: PanelEvent) =>
  (state: TeamPreregState, action: TeamPreregAction): Then => {
    // It closes what waits for it, or still shows the refusal before it, and nothing that was opened since.
    const done = (message: string): Then => ({
      state: { ...(state.isBusy || state.error ? IDLE_PANEL : state), message },
    });
    const refuse = (error: string): Then => ({ state: { ...state, isBusy: false, error } });
    // `isBusy` has to be cleared: after a refusal the panel may still be busy, and the `send`
    // behind the yes would then be dropped. The flow stays, so a no leaves the same box open.
    const ask = (text: string, yes: TeamPreregAction): Then => ({
      state: { ...state, isBusy: false },
      ask: { text, yes },
    });
    const open = (flow: Flow): TeamPreregAction => ({ do: 'open', flow });

    switch (action.do) {
      case 'open':
        // Starting from the idle panel drops the error and message of whatever was open before.
        return { state: { ...IDLE_PANEL, flow: action.flow } };
      case 'accept': {
        const { team, checkedIn } = action.invite;
        const flow: AcceptFlow = { name: 'accept', team, move: event.current, late: checkedIn, title: event.title };
        if (event.current !== null) {
          // The yes opens the box and sends nothing yet, so giving up a place takes a second
          // confirmation there, even when no deck is needed.
          return ask(moveTeamPromptText({ team: event.current, title: event.title }, team.name), open(flow));
        }
        if (needsDeck(flow, event)) return { state: { ...IDLE_PANEL, flow } };
        // Reached when sign-up is closed or the inviting team is already checked in. Going through
        // `send` keeps the busy check in force.
        return teamPreregStep(event)(state, { do: 'send', command: { call: 'accept', team, deck: null } });
      }
      case 'decline': {
        // Null when the invitation has left the list in the meantime; the question then names only
        // the team.
        const by = event.invites.find(({ team }) => team.id === action.team.id)?.by ?? null;
        const command = { call: 'decline', team: action.team } as const;
        return ask(declineQuestion(action.team.name, by), { do: 'send', command });
      }
      case 'leave':
      case 'cancel': {
        const { name } = action.team;
        const told = 'Your captain and whoever invited you are told.';
        const text =
          action.do === 'leave'
            ? `Leave ${name}?\n\nYou come off the team and its pre-registration for ${event.title}. ${action.ending ?? told}`
            : `Cancel ${name}'s pre-registration for ${event.title}?\n\nEvery teammate is told. The team itself stays.`;
        // Both actions are named like their commands, so `action.do` serves as the call.
        return ask(text, { do: 'send', command: { call: action.do, team: action.team } });
      }
      case 'send': {
        // A second press while an answer is due changes nothing and sends nothing.
        if (state.isBusy) return { state };
        // Declining closes the box at once. Other commands keep theirs, so a refusal shows up in
        // the box it belongs to.
        const flow: Flow = action.command.call === 'decline' ? { name: 'idle' } : state.flow;
        return { state: { flow, isBusy: true, error: '', message: '' }, send: action.command };
      }
      case 'say':
        // Flow and `isBusy` stay untouched, since this text may concern something other than the
        // command that is out.
        return { state: { ...state, error: action.ok ? '' : action.text, message: action.ok ? action.text : '' } };
      case 'replied': {
        const { command, reply } = action;
        // A join can fail without an error being thrown: `team_full`, for example, arrives as an
        // ordinary reply. The box stays open with the reason.
        if (command.call === 'accept' && reply.status !== 'joined') return refuse(teamRefusal(reply.status));
        return done(doneText(event, command, reply));
      }
      case 'refused': {
        const { command, error } = action;
        if (command.call !== 'accept') return refuse(teamRefusal(error));
        const { team } = command;
        // With `leaveEvent` the player has already agreed to give up the place, so the same
        // conflict must not open the move again.
        const conflict = command.leaveEvent ? null : parseOnTeamEventError(error);
        if (conflict) {
          // The event's own invitation decides, even when it says false; the server's word counts
          // only when the invitation is not in the list.
          const late = event.invites.find((invite) => invite.team.id === team.id)?.checkedIn ?? conflict.checkedIn;
          const flow: AcceptFlow = { name: 'accept', team, move: conflict.team, late, title: conflict.title };
          return ask(moveTeamPromptText(conflict, team.name), open(flow));
        }
        const { code, detail } = parseRpcErrorCode(error);
        // Asked once at most: the repeated command carries `override`, so another `on_team` ends
        // here as an error instead of a loop of questions.
        if (code !== 'on_team' || command.override) return refuse(teamRefusal(error));
        // `detail` serves as the name of the present team. Without `mine` the lines about
        // captaincy and disbanding are left out.
        const text = teamSwitchMessage(action.mine ?? null, detail, team.name);
        return ask(text, { do: 'send', command: { ...command, override: true } });
      }
    }
  };

function doneText(event: PanelEvent, command: TeamPreregCommand, reply: TeamPreregReply): string {
  switch (command.call) {
    case 'accept':
      // The type of the reply doesn't follow from the command, hence the cast. Only a reply with
      // the status `joined` gets this far.
      return joinedText(event, command, reply as JoinReply);
    case 'register': {
      if (reply.status === 'already_registered') return 'Already pre-registered.';
      // A reply without `complete` counts as still waiting for teammates.
      const isComplete = 'complete' in reply && reply.complete;
      return `${command.team.name} is pre-registered${isComplete ? ' — everyone has accepted ✓' : ' — waiting for your teammates'}.`;
    }
    case 'deck':
      return 'Deck updated ✓';
    case 'decline':
      return `Declined ${command.team.name}.`;
    case 'leave':
      return `You left ${command.team.name}.`;
    case 'cancel':
      return 'Pre-registration cancelled.';
  }
}

/**
 * Two different decks meet here: `picked` is the one sent with the command and may be null, `deck`
 * is the server's word on what became of it.
 */
function joinedText(event: PanelEvent, { team, deck: picked }: Accept, { deck, leftTeam }: JoinReply): string {
  const joined = `You joined ${team.name}`;
  if (deck === 'not_in_lineup') {
    return `${joined} — you're not in ${event.title}'s lineup (it was already checked in). The desk adds you if needed.`;
  }
  const left = leftTeam ? ` and left ${leftTeam}` : '';
  return deck === 'desk'
    ? `${joined}${left} — pick your deck here before the desk checks your team in (or your Deck 1 is used).`
    : `${joined}${left} with “${picked?.name ?? 'your deck'}” ✓ — you can change it here or on your team card until the desk checks your team in.`;
}
