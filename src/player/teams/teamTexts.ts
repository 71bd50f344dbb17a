import { refusalText } from '../../backend/client/refusalText';
import { OFFLINE } from '../../backend/client/request';
import type { MyLineupEntry } from '../../backend/teams/eventTeamStatus';
import type { PlayerTeam, ReceivedTeamInvite } from '../../backend/teams/myTeam';
import { teamErrorMessage, type PlaysFor, type TeamEventConflict } from '../../backend/teams/teamRegistrations';
import { errorMessageText } from '../../shared/errorMessage';
import { endsWithMe, lockedTeamRegistrations, nextCaptainCandidate } from './teamRules';

/** What a refused team call says to the player. */
export const teamRefusal = (error: unknown) =>
  errorMessageText(error) === OFFLINE ? refusalText(error) : teamErrorMessage(error);

/** The same where an invitation is answered or a team is left. */
export const teamActionRefusal = (error: unknown) =>
  errorMessageText(error) === null ? 'Could not answer — try again.' : teamRefusal(error);

const INVITE_TEXTS: Record<string, string> = {
  invited: 'invited ✓',
  added: 'added ✓',
  already_invited: 'already invited',
  already_member: 'already on the team',
  declined_recently: 'declined this week — try again later',
  team_full: 'the team is full',
  reserve_taken: 'the team already has a reserve',
  invite_limit: '30 invitations today — try tomorrow',
  not_found: 'no player with that handle',
};

/** What became of one invitation. */
export const inviteStatusText = (status: string) => INVITE_TEXTS[status] ?? teamErrorMessage(status);

export const asSentence = (text: string) =>
  text.charAt(0).toUpperCase() + text.slice(1) + (/[.!?]$/.test(text) ? '' : '.');

export const titlesOf = (events: readonly { title: string }[]) => events.map(({ title }) => title).join(', ');

/** What ends with me when I leave; null while somebody else on the team has an account. */
export function endingText(team: PlayerTeam | null, name = 'the team'): string | null {
  if (!team || !endsWithMe(team)) return null;
  const paid = team.registrations.filter(({ hasPayment, checkedIn }) => hasPayment && !checkedIn);
  const payment = paid.length > 0 ? ` Its payment for ${titlesOf(paid)} leaves the organizer's list with it.` : '';
  return `You're its only player with a Didovo ZE, so ${name} is disbanded.${payment}`;
}

/** Asked before a player leaves one team for another. */
export function teamSwitchMessage(mine: PlayerTeam | null, currentName: string, newName: string): string {
  const lines = [`You're on ${currentName} — joining ${newName} removes you from ${currentName}.`];
  const next = mine?.myRole === 'captain' ? nextCaptainCandidate(mine) : null;
  if (next) lines.push(`★ Captaincy of ${currentName} passes to ${next.displayName || next.name}.`);
  const ending = endingText(mine, currentName);
  if (ending) lines.push(ending);
  return [...lines, 'Continue?'].join('\n\n');
}

export function leaveQuestion(team: PlayerTeam): string {
  const next = team.myRole === 'captain' ? nextCaptainCandidate(team) : null;
  return [`Leave ${team.name}?`, next && `★ Captaincy passes to ${next.displayName || next.name}.`, endingText(team)]
    .filter(Boolean)
    .join('\n\n');
}

export const declineQuestion = (team: string, by: string | null) =>
  `Decline the invitation to ${team}?\n\n${team}${by ? ` (and @${by})` : ''} can't invite you again for 7 days.`;

/** The first of two questions before a player gives up a team's place at an event. */
export const moveTeamPromptText = ({ team, title }: Pick<TeamEventConflict, 'team' | 'title'>, newTeam: string) =>
  `You're on ${team} for ${title}.\n\nMove to ${newTeam}?`;

/** What stands beside the second one; `ending` is what ends with the player there. */
export const leaveTeamWarningText = (
  { team, title, checkedIn }: Pick<TeamEventConflict, 'team' | 'title' | 'checkedIn'>,
  newTeam: string,
  ending: string | null = null,
) =>
  `You leave ${team} and its pre-registration for ${title}. ${ending ?? `Its ★ captain and the player who registered it are told it lost a player; ${team} is incomplete until they replace you.`}` +
  (checkedIn
    ? ` ${newTeam} is already checked in there — you won't be in its lineup (the desk adds you if needed).`
    : '');

const LINEUP_ORDER = { captain: 0, player: 1, reserve: 2 };

/** "★ Cy · Ben (you) · Ana (R)" */
export const lineupSummaryText = (lineup: readonly MyLineupEntry[]) =>
  [...lineup]
    .sort((a, b) => LINEUP_ORDER[a.role] - LINEUP_ORDER[b.role])
    .map(
      ({ name, role, me }) =>
        `${role === 'captain' ? '★ ' : ''}${name}${me ? ' (you)' : ''}${role === 'reserve' ? ' (R)' : ''}`,
    )
    .join(' · ');

export const playsForReasonText = ({ why }: PlaysFor) =>
  ({ admin: 'set by an admin', official: 'its official team' })[why] ?? 'every player is a member';

/** Whom the desk holds the player to, and where; null when they are free to join. */
export function lockOf(mine: PlayerTeam | null, invite: ReceivedTeamInvite): { team: string; titles: string } | null {
  const locked = lockedTeamRegistrations(mine, invite);
  if (locked.length === 0) return null;
  const isMoved = locked.some(({ moved }) => moved);
  return { team: isMoved ? 'a team the desk put you on' : mine?.name || 'your team', titles: titlesOf(locked) };
}
