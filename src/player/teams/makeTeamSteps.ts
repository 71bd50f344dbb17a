/*
 * Decides what happens next while a player makes a team, without calling the backend itself. Each
 * step returns the new state and, where needed, a command to send or a question with the action
 * that follows a yes. A refusal because the player is already on a team leads to a question, and a
 * yes sends the same command again with the consent added. Those consent flags also keep the same
 * question from coming back in a loop.
 */
import { parseRpcErrorCode } from '../../backend/client/backendErrors';
import type { CreateTeamReply, NewMember } from '../../backend/teams/playerTeams';
import { parseOnTeamEventError, type TeamEventConflict } from '../../backend/teams/teamRegistrations';
import type { TeamSize } from '../../engine/model/event';
import { leaveTeamWarningText, moveTeamPromptText, teamRefusal } from './teamTexts';
import type { Next } from './useSteps';

export type MakeTeamState = { isBusy: boolean; error: string; made: CreateTeamReply | null };
export const NOT_MADE: MakeTeamState = { isBusy: false, error: '', made: null };

export type MakeTeamCommand = {
  name: string;
  members: NewMember[];
  size: TeamSize;
  /** To be signed up at once. */
  event: { id: string; deckId: string } | null;
  /** The player agreed to leave their team, and its place at the event. */
  override?: boolean;
  leaveEvent?: boolean;
};

export type MakeTeamAction =
  | { do: 'send'; command: MakeTeamCommand }
  | { do: 'move'; command: MakeTeamCommand; conflict: TeamEventConflict }
  | { do: 'made'; command: MakeTeamCommand; reply: CreateTeamReply }
  | { do: 'refused'; command: MakeTeamCommand; error: unknown };

type Then = Next<MakeTeamState, MakeTeamAction, MakeTeamCommand>;

export function makeTeamStep(state: MakeTeamState, action: MakeTeamAction): Then {
  const { command } = action;
  const { name } = command;
  const refuse = (error: string): Then => ({ state: { ...state, isBusy: false, error } });
  // Frees the busy flag along with the question. Otherwise the "send" that follows a yes would be
  // ignored as a second press.
  const ask = (text: string, yes: MakeTeamAction): Then => ({ state: { ...state, isBusy: false }, ask: { text, yes } });
  switch (action.do) {
    case 'send':
      if (state.isBusy) return { state };
      return { state: { ...state, isBusy: true, error: '' }, send: command };
    // Second of two questions for a player whose current team holds a place at the event. A yes
    // here sets both flags, since leaving the team and giving up the place are agreed together.
    case 'move': {
      const text = `Yes, move me to ${name}?\n\n${leaveTeamWarningText(action.conflict, name)}`;
      return ask(text, { do: 'send', command: { ...command, override: true, leaveEvent: true } });
    }
    case 'made': {
      const { status } = action.reply;
      if (status === 'created') return { state: { isBusy: false, error: '', made: action.reply } };
      if (status === 'name_taken') {
        return refuse(`“${name}” already belongs to a team on Korvanta — pick another name.`);
      }
      return refuse(status === 'name_invalid' ? 'The name needs at least 2 letters or digits.' : teamRefusal(status));
    }
    case 'refused': {
      // This conflict can arise only when the team is to be signed up at once. After `leaveEvent`
      // was agreed it is no longer looked for, so a repeated refusal ends as an error text.
      const conflict = command.event && !command.leaveEvent ? parseOnTeamEventError(action.error) : null;
      if (conflict) return ask(moveTeamPromptText(conflict, name), { do: 'move', command, conflict });
      const { code, detail } = parseRpcErrorCode(action.error);
      // Being on a team without such a conflict needs one question and sets `override` alone. If
      // the backend refuses again with the flag set, the check fails and the refusal is shown.
      if (code === 'on_team' && !command.override) {
        const text = `You're on ${detail || 'a team'} — making ${name} removes you from it.\n\nContinue?`;
        return ask(text, { do: 'send', command: { ...command, override: true } });
      }
      if (code === 'create_limit') return refuse('You made 3 teams today — try again tomorrow.');
      return refuse(teamRefusal(action.error));
    }
  }
}
