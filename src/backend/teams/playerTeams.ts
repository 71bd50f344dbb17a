import type { TeamSize } from '../../engine/model/event';
import { teamSizeLabel } from '../../engine/team/teamSizeLabel';
import { isRpcMissing } from '../client/backendErrors';
import { callRpc, firstRow, isRow, rowsOf, textOf, type Row } from '../client/request';
import { invalidateEventFeed } from '../events/eventFeed';
import { uploadReceipt } from '../events/receipts';
import { parseLineup, parseTeamRef, type MyLineupEntry, type TeamRef } from './eventTeamStatus';
import { invalidateMyTeam } from './myTeam';
import {
  parseDeckRef,
  parseInvites,
  parseMember,
  parsePlaysFor,
  parseTeamCounts,
  readOrNull,
  type DeckRef,
  type PlaysFor,
  type RegisteredMember,
  type RegisteredTeam,
  type TeamRosterCounts,
} from './teamRegistrations';

/*
 * What players do with their teams. `override` says that the player agreed to leave the team they are on, `leaveEvent`
 * that they agreed to give up its place at the same event; without them the server refuses and names what is lost.
 */

/** The team and its events read anew afterwards, also after a failure: its answer may have got lost. */
async function changeTeam(procedure: string, args: Row): Promise<Row> {
  try {
    return firstRow(await callRpc(procedure, args)) ?? {};
  } finally {
    invalidateMyTeam();
    invalidateEventFeed();
  }
}

const statusOf = (reply: Row) => textOf(reply.status) ?? '';
const leftTeamOf = ({ left_team }: Row) => (isRow(left_team) ? textOf(left_team.name) : null);

export const respondTeamInvite = async (teamId: string, accept: boolean, override = false) =>
  statusOf(await changeTeam('respond_team_invite', { p_team: teamId, p_accept: accept, p_override: override }));

export type JoinReply = { status: string; deck: string; leftTeam: string | null };

/** Joins a team that is signed up for an event, with the deck for it. */
export async function acceptTeamInviteForEvent(
  teamId: string,
  postId: string,
  deckId: string | null,
  { override = false, leaveEvent = false } = {},
): Promise<JoinReply> {
  const reply = await changeTeam('accept_team_invite_for_event', {
    p_team: teamId,
    p_event: postId,
    p_deck_id: deckId,
    p_override: override,
    p_switch: leaveEvent,
  });
  return { status: statusOf(reply), deck: textOf(reply.deck) ?? '', leftTeam: leftTeamOf(reply) };
}

export const leaveTeam = (teamId: string) => changeTeam('team_leave', { p_team: teamId });

export type NewMember = { name: string; handle?: string; role: 'player' | 'reserve' };

export type CreateTeamReply = {
  status: string;
  teamName: string;
  members: { handle: string | null; name: string; status: string }[];
  leftTeam: string | null;
};

const parseCreated = (reply: Row): CreateTeamReply => ({
  status: statusOf(reply),
  teamName: (isRow(reply.team) && textOf(reply.team.name)) || '',
  members: rowsOf(reply.members).map((member) => ({
    handle: textOf(member.handle),
    name: textOf(member.name) ?? '',
    status: statusOf(member),
  })),
  leftTeam: leftTeamOf(reply),
});

/** An older server knows teams of three only. */
const refuseSize = (size: TeamSize) => (error: unknown) => {
  const text = `${teamSizeLabel(size)} isn't on the server yet (it ships with the next update) — make a 3v3 team for now.`;
  throw isRpcMissing(error) ? new Error(text) : error;
};

export async function createTeam(name: string, members: NewMember[], size: TeamSize, override = false) {
  const made = changeTeam('create_team', {
    p_name: name,
    p_logo_url: null,
    p_home_org: null,
    p_members: members,
    p_override: override,
    p_admin_direct: false,
    p_official: false,
    ...(size !== 3 && { p_team_size: size }),
  });
  return parseCreated(await (size === 3 ? made : made.catch(refuseSize(size))));
}

export const createTeamAndRegister = async (
  postId: string,
  name: string,
  members: NewMember[],
  deckId: string,
  { override = false, leaveEvent = false } = {},
) =>
  parseCreated(
    await changeTeam('create_team_and_register', {
      p_event: postId,
      p_name: name,
      p_members: members,
      p_deck_id: deckId,
      p_override: override,
      p_switch: leaveEvent,
    }),
  );

export const setTeamSize = (teamId: string, size: TeamSize) =>
  changeTeam('team_set_size', { p_team: teamId, p_size: size }).catch(refuseSize(size));

/** A handle is invited, a name alone is on the team at once. */
export const addTeamMember = async (teamId: string, { name, handle, role }: Partial<NewMember>) =>
  statusOf(
    await changeTeam('team_add_member', {
      p_team: teamId,
      p_name: handle ? null : (name ?? null),
      p_handle: handle ?? null,
      p_role: role ?? 'player',
      p_move: false,
      p_direct: false,
    }),
  );

export const cancelTeamInvite = async (teamId: string, handle: string) =>
  statusOf(await changeTeam('team_cancel_invite', { p_team: teamId, p_handle: handle }));

export async function registerTeamForEvent(postId: string, teamId: string, deckId: string) {
  const args = { p_event: postId, p_team: teamId, p_deck_id: deckId };
  const reply = await changeTeam('register_team_for_event', args);
  return { status: statusOf(reply), complete: Boolean(reply.complete) };
}

export const setTeamEventDeck = (postId: string, deckId: string) =>
  changeTeam('set_team_event_deck', { p_event: postId, p_deck_id: deckId });

export const cancelTeamRegistration = (postId: string, teamId: string) =>
  changeTeam('cancel_team_registration', { p_event: postId, p_team: teamId });

/** What the team paid; it never waits on the device, where it could end up on somebody's own sign-up. */
export async function setTeamReceipt(file: File, postId: string, teamId: string): Promise<void> {
  const key = await uploadReceipt(file, postId);
  await changeTeam('set_team_receipt', { p_event: postId, p_team: teamId, p_key: key });
}

/** The player's team at one event, with who brings what. */
export type TeamEventView = TeamRosterCounts & {
  team: TeamRef | null;
  playsFor: PlaysFor | null;
  member: boolean;
  registered: boolean;
  canCancel: boolean;
  canManage: boolean;
  registeredBy: string | null;
  checkedInAt: string | null;
  members: (Omit<RegisteredMember, 'deck'> & { me: boolean; deck: DeckRef | null; movedTo: string | null })[];
  lineup: MyLineupEntry[] | null;
  pendingInvites: RegisteredTeam['pendingInvites'];
};

export async function fetchTeamEventView(postId: string): Promise<TeamEventView | null> {
  const row = firstRow(await readOrNull('team_event_view', { p_event: postId }));
  return (
    row && {
      ...parseTeamCounts(row),
      team: parseTeamRef(row.team),
      playsFor: parsePlaysFor(row.plays_for),
      member: Boolean(row.member),
      registered: Boolean(row.registered),
      canCancel: Boolean(row.can_cancel),
      canManage: Boolean(row.can_manage),
      registeredBy: textOf(row.registered_by),
      checkedInAt: textOf(row.checked_in_at),
      members: rowsOf(row.members).map((member) => ({
        ...parseMember(member),
        me: Boolean(member.me),
        deck: parseDeckRef(member.deck),
        movedTo: textOf(member.moved_to),
      })),
      lineup: parseLineup(row.lineup),
      pendingInvites: parseInvites(row.pending_invites),
    }
  );
}
