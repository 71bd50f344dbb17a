/*
 * Decides what happens when a player answers an invitation or leaves their team. Each action gives
 * a new state and possibly a command to send or a question to ask; the outcome of a command comes
 * back as a reply or a refusal. Accepting can go out at once, or first open a step in which a deck
 * is chosen or a lost place is confirmed. Consent is stored in the command or the step, so that a
 * resend isn't met with the same question. While `busy` is set, further sends are dropped.
 */
import { parseRpcErrorCode } from '../../backend/client/backendErrors';
import type { PlayerTeam, ReceivedTeamInvite } from '../../backend/teams/myTeam';
import type { JoinReply } from '../../backend/teams/playerTeams';
import { parseOnTeamEventError, teamErrorMessage, type TeamEventConflict } from '../../backend/teams/teamRegistrations';
import { isMyWaitingPlace } from './teamRules';
import {
  declineQuestion,
  leaveQuestion,
  moveTeamPromptText,
  teamActionRefusal,
  teamRefusal,
  teamSwitchMessage,
  titlesOf,
} from './teamTexts';
import type { Next } from './useSteps';

/** An invitation that is being accepted and needs one more answer. */
export type InviteStep = {
  /**
   * Kept whole, because the joining command and the messages about its outcome take the team's
   * name and id from it.
   */
  invite: ReceivedTeamInvite;
  eventId: string;
  title: string;
  /** A deck must be chosen. */
  pick: boolean;
  /** The team whose place at the event is given up. */
  move: string | null;
  /** The joined team is already checked in there. */
  late: boolean;
};

/**
 * `step` and `message` are independent: a failed join can show its error while the step stays open
 * for another try.
 */
export type MyTeamState = {
  step: InviteStep | null;
  message: { ok: boolean; text: string } | null;
  /** The team whose invitation is being answered, or "leave". One thing at a time. */
  busy: string | null;
};

export const IDLE: MyTeamState = { step: null, message: null, busy: null };

/** `mine` is the player's team as they saw it when they pressed. */
type Answer = {
  call: 'respond';
  invite: ReceivedTeamInvite;
  mine: PlayerTeam | null;
  accept: boolean;
  /** The team that the player agreed to leave. */
  leaves?: string;
};
/**
 * Answers an invitation from within a step. `deck` is null when none was picked.
 */
type Join = {
  call: 'join';
  step: InviteStep;
  mine: PlayerTeam | null;
  deck: { id: string; name: string } | null;
  /**
   * Serves as the player's consent and as the name in the text after a refused join, so it must
   * not be empty once they agreed.
   */
  leaves?: string;
};
type Leave = { call: 'leave'; team: PlayerTeam };
export type MyTeamCommand = Answer | Join | Leave;

export type MyTeamAction =
  | { do: 'accept' | 'decline'; invite: ReceivedTeamInvite; mine: PlayerTeam | null }
  | { do: 'move'; invite: ReceivedTeamInvite; conflict: TeamEventConflict }
  | { do: 'leave'; team: PlayerTeam }
  | { do: 'send'; command: MyTeamCommand }
  | { do: 'back' }
  | { do: 'say'; ok: boolean; text: string }
  | { do: 'replied'; command: MyTeamCommand; reply: string | JoinReply }
  | { do: 'refused'; command: MyTeamCommand; error: unknown };

type Then = Next<MyTeamState, MyTeamAction, MyTeamCommand>;

export function myTeamStep(state: MyTeamState, action: MyTeamAction): Then {
  // Ends the running answer and shows its outcome, but leaves the step alone. The "say" action
  // differs: it keeps `busy`, so an unrelated message doesn't release a command that is still
  // under way.
  const say = (ok: boolean, text: string): Then => ({ state: { ...state, busy: null, message: { ok, text } } });
  switch (action.do) {
    case 'accept':
      return state.busy ? { state } : accept(state, action.invite, action.mine);
    case 'decline': {
      const { invite, mine } = action;
      // The command is prepared now but sent after the player says yes. The busy check is made on
      // "send", not here.
      const command: Answer = { call: 'respond', invite, mine, accept: false };
      return ask(state, declineQuestion(invite.team.name, invite.invitedBy), { do: 'send', command });
    }
    case 'move': {
      const { invite, conflict } = action;
      const { event, title, team, deck, checkedIn } = conflict;
      // Reached after a yes to the first question. `pick` takes over whether the conflict calls
      // for a deck, and `late` whether the joined team is already checked in.
      const step = { invite, eventId: event, title, pick: deck, move: team, late: checkedIn };
      return { state: { ...state, message: null, step } };
    }
    case 'leave':
      return ask(state, leaveQuestion(action.team), { do: 'send', command: { call: 'leave', team: action.team } });
    case 'send': {
      const { command } = action;
      if (state.busy) return { state };
      const busy = command.call === 'leave' ? 'leave' : inviteOf(command).team.id;
      const isDeclined = command.call === 'respond' && !command.accept;
      // Declining closes an open step at once. Accepting, joining and leaving keep it, so that a
      // refusal can return the player to it.
      return { state: { step: isDeclined ? null : state.step, message: null, busy }, send: command };
    }
    case 'back':
      return { state: { ...state, step: null } };
    case 'say':
      return { state: { ...state, message: { ok: action.ok, text: action.text } } };
    case 'replied':
      return replied(state, action.command, action.reply, say);
    case 'refused':
      return refused(state, action.command, action.error, say);
  }
}

const ask = (state: MyTeamState, text: string, yes: MyTeamAction): Then => ({ state, ask: { text, yes } });
const inviteOf = (command: Answer | Join) => (command.call === 'join' ? command.step.invite : command.invite);

/**
 * Three ways on, in this order: a conflict that can be seen beforehand starts the move questions,
 * an open event starts the deck step, and anything else is sent right away. The conflict must go
 * first, since the deck step assumes that no place is given up.
 */
function accept(state: MyTeamState, invite: ReceivedTeamInvite, mine: PlayerTeam | null): Then {
  const conflict = mine && ownConflict(mine, invite);
  if (conflict) return move(state, invite, conflict);
  const open = invite.events.find((event) => event.open);
  // Goes through the "send" case rather than building the state here, so the busy check and the
  // reset of the message apply as usual.
  if (!open) return myTeamStep(state, { do: 'send', command: { call: 'respond', invite, mine, accept: true } });
  const step = { invite, eventId: open.id, title: open.title, pick: true, move: null, late: false };
  return { state: { ...state, message: null, step } };
}

/** What the server would answer: my team waits at an event where the other one is signed up too. */
function ownConflict(mine: PlayerTeam, invite: ReceivedTeamInvite): TeamEventConflict | null {
  // My team's place counts while it is neither checked in nor moved.
  const isShared = ({ id }: { id: string }) =>
    mine.registrations.some((place) => place.event === id && !place.checkedIn && !place.moved);
  const waiting = invite.events.filter(isShared);
  const checkedIn = invite.checkedInEvents.filter(isShared);
  const title = titlesOf([...waiting, ...checkedIn]);
  // One event is returned even if several are shared, and one that is open is preferred. Say both
  // teams wait at E1 and E2 and only E2 is open: the title names both, the event is E2 and a deck
  // is needed. With neither open, it is E1 without a deck.
  const next = waiting.find(({ open }) => open) ?? waiting[0];
  if (next) return { team: mine.name, title, event: next.id, deck: next.open, checkedIn: false };
  return checkedIn[0] ? { team: mine.name, title, event: checkedIn[0].id, deck: false, checkedIn: true } : null;
}

/** The first of two questions; the second one is the box in which the player sees what the old team loses. */
function move(state: MyTeamState, invite: ReceivedTeamInvite, conflict: TeamEventConflict): Then {
  const idle = { ...state, busy: null };
  // A conflict read from an error may lack its event. There is then nothing to open a step for, so
  // the player gets a general message instead of a question.
  if (!conflict.event) {
    return { state: { ...idle, message: { ok: false, text: teamErrorMessage('on_team_event: {}') } } };
  }
  return ask(idle, moveTeamPromptText(conflict, invite.team.name), { do: 'move', invite, conflict });
}

type Say = (ok: boolean, text: string) => Then;

function replied(state: MyTeamState, command: MyTeamCommand, reply: string | JoinReply, say: Say): Then {
  if (command.call === 'leave') return say(true, `You left ${command.team.name}.`);
  const team = inviteOf(command).team.name;
  if (command.call === 'join') {
    // A joining command is answered with an object, the other calls with a plain status. The type
    // can't express that link, so the cast relies on the command and its reply belonging together.
    const joined = reply as JoinReply;
    if (joined.status !== 'joined') return say(false, teamErrorMessage(joined.status));
    const left = joined.leftTeam ? ` and left ${joined.leftTeam}` : '';
    const text = `You joined ${team}${left} — ${deckPhrase(joined, command)} ✓`;
    // It may come late, when the player answers another team.
    const isOther = state.step?.invite.team.id !== command.step.invite.team.id;
    // Closes the step if it is still the one that was answered. If team A's reply arrives while
    // the step for team B is open, B's step stays.
    return { state: { step: isOther ? state.step : null, busy: null, message: { ok: true, text } } };
  }
  if (reply === 'declined') return say(true, `Declined ${team}.`);
  if (reply !== 'joined') return say(false, teamActionRefusal(reply));
  // A player who agreed to leave a team is told so, and this text goes before the note about the
  // lineup.
  if (command.leaves) return say(true, `You joined ${team} and left ${command.leaves}.`);
  const { checkedInEvents } = command.invite;
  const note =
    checkedInEvents.length > 0
      ? ` You're not in ${titlesOf(checkedInEvents)}'s lineup — the desk adds you if needed.`
      : '';
  return say(true, `You joined ${team}.${note}`);
}

function deckPhrase({ deck }: JoinReply, command: Join): string {
  if (deck === 'desk') return 'pick your deck below before the desk checks your team in (or your Deck 1 is used)';
  if (deck === 'not_in_lineup') return "you're not in that event's lineup (the desk adds you if needed)";
  // A join without a picked deck has no name to show, so the word "set" takes its place.
  return `your deck is “${command.deck?.name ?? 'set'}”. You can change it here until the desk checks your team in`;
}

function refused(state: MyTeamState, command: MyTeamCommand, error: unknown, say: Say): Then {
  if (command.call === 'leave') return say(false, teamActionRefusal(error));
  const invite = inviteOf(command);
  const isJoining = command.call === 'join' || command.accept;
  const conflict = isJoining ? parseOnTeamEventError(error) : null;
  // The player is asked about a place at most until they agreed to give it up. If a join whose
  // step already has a `move` meets the same conflict, it falls through to the messages below
  // instead of opening the questions again.
  if (conflict && !(command.call === 'join' && command.step.move)) return move(state, invite, conflict);
  const { code, detail } = parseRpcErrorCode(error);
  if (code === 'on_team' && isJoining && !command.leaves) {
    const text = teamSwitchMessage(command.mine, detail, invite.team.name);
    // `busy` is cleared first, or the "send" after a yes would be dropped. The fallback name keeps
    // `leaves` truthy when the error gives no team, which stops this question from being asked
    // twice.
    return ask({ ...state, busy: null }, text, { do: 'send', command: { ...command, leaves: detail || 'your team' } });
  }
  return say(false, command.call === 'join' ? teamRefusal(error) : teamActionRefusal(error));
}

/** Whether I play for my team there, so that its deck is mine to pick. */
export const deckPlaces = (team: PlayerTeam | null) =>
  team?.myRole ? team.registrations.filter(isMyWaitingPlace) : [];
