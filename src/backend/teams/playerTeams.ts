import type { TeamSize } from '../../engine/model/event';
import { teamSizeLabel } from '../../engine/team/teamSizeLabel';
import { errorMessageText } from '../../shared/errorMessage';
import { isRpcMissing, nullWhenMissing } from '../client/backendErrors';
import { callRpc, firstRow, isRow, OFFLINE, readRpc, rowsOf, textOf, type Row } from '../client/request';
import { invalidateEventFeed } from '../events/eventFeed';
import { uploadReceipt } from '../events/receipts';
import { parseLineup, parseTeamRef, type MyLineupEntry, type TeamRef } from './eventTeamStatus';
import { fetchMyTeam, invalidateMyTeam, nextMyTeam, type MyTeam } from './myTeam';
import {
  parseDeckRef,
  parseInvites,
  parseMember,
  parsePlaysFor,
  parseTeamCounts,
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

/** Nobody knows yet whether the change went through: the team could not be read either. */
class LostAnswer extends Error {
  constructor(readonly found: Promise<unknown>) {
    super(OFFLINE);
  }
}

/** Calls with what would have been answered, as soon as the team shows that the change went through all the same. */
export function whenFound<Reply>(error: unknown, then: (reply: Reply) => void): void {
  if (error instanceof LostAnswer) void error.found.then((reply) => reply !== null && then(reply as Reply));
}

/**
 * An answer that got lost is neither yes nor no: the team decides. `found` is what the server would have answered, or
 * null where the team doesn't show the change. Team and events are read anew afterwards.
 */
async function changeTeam<Reply>(
  procedure: string,
  args: Row,
  parse: (reply: Row) => Reply,
  found: (my: MyTeam) => Row | null = () => null,
): Promise<Reply> {
  const look = (my: MyTeam | null) => {
    const reply = my && found(my);
    return reply && parse(reply);
  };
  try {
    return parse(firstRow(await callRpc(procedure, args)) ?? {});
  } catch (error) {
    if (errorMessageText(error) !== OFFLINE) throw error;
    const reply = await fetchMyTeam({ fresh: true }).then(look, () => {
      throw new LostAnswer(nextMyTeam().then(look));
    });
    if (reply === null) throw error;
    return reply;
  } finally {
    invalidateMyTeam();
    invalidateEventFeed();
  }
}

const isOn = ({ team }: MyTeam, teamId: string) => team?.id === teamId;
const placeAt = ({ team }: MyTeam, postId: string) => team?.registrations.find(({ event }) => event === postId);
const isInvited = ({ team }: MyTeam, asked: string) =>
  team?.invites.some(({ handle, declined }) => handle === asked && !declined) ?? false;

const nothing = () => {};
const statusOf = (reply: Row) => textOf(reply.status) ?? '';
const leftTeamOf = ({ left_team }: Row) => (isRow(left_team) ? textOf(left_team.name) : null);

export const respondTeamInvite = (teamId: string, accept: boolean, override = false) =>
  changeTeam('respond_team_invite', { p_team: teamId, p_accept: accept, p_override: override }, statusOf, (my) => {
    if (accept) return isOn(my, teamId) ? { status: 'joined' } : null;
    return my.invites.some(({ team }) => team.id === teamId) ? null : { status: 'declined' };
  });

export type JoinReply = { status: string; deck: string; leftTeam: string | null };

const parseJoined = (reply: Row): JoinReply => ({
  status: statusOf(reply),
  deck: textOf(reply.deck) ?? '',
  leftTeam: leftTeamOf(reply),
});

/** Joins a team that is signed up for an event, with the deck for it. */
export function acceptTeamInviteForEvent(
  teamId: string,
  postId: string,
  deckId: string | null,
  { override = false, leaveEvent = false } = {},
): Promise<JoinReply> {
  const args = { p_team: teamId, p_event: postId, p_deck_id: deckId, p_override: override, p_switch: leaveEvent };
  return changeTeam('accept_team_invite_for_event', args, parseJoined, (my) => {
    const place = placeAt(my, postId);
    const deck = place?.myDeck ? 'set' : place?.onLineup ? 'desk' : 'not_in_lineup';
    return isOn(my, teamId) ? { status: 'joined', deck } : null;
  });
}

export const leaveTeam = (teamId: string) =>
  changeTeam('team_leave', { p_team: teamId }, nothing, (my) => (isOn(my, teamId) ? null : {}));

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

export function createTeam(name: string, members: NewMember[], size: TeamSize, override = false) {
  const args = {
    p_name: name,
    p_logo_url: null,
    p_home_org: null,
    p_members: members,
    p_override: override,
    p_admin_direct: false,
    p_official: false,
    ...(size !== 3 && { p_team_size: size }),
  };
  const made = changeTeam('create_team', args, parseCreated);
  return size === 3 ? made : made.catch(refuseSize(size));
}

export const createTeamAndRegister = (
  postId: string,
  name: string,
  members: NewMember[],
  deckId: string,
  { override = false, leaveEvent = false } = {},
) =>
  changeTeam(
    'create_team_and_register',
    {
      p_event: postId,
      p_name: name,
      p_members: members,
      p_deck_id: deckId,
      p_override: override,
      p_switch: leaveEvent,
    },
    parseCreated,
  );

export const setTeamSize = (teamId: string, size: TeamSize) =>
  changeTeam('team_set_size', { p_team: teamId, p_size: size }, nothing, ({ team }) =>
    team?.teamSize === size ? {} : null,
  ).catch(refuseSize(size));

/** A handle is invited, a name alone is on the team at once. */
export function addTeamMember(teamId: string, { name, handle, role }: Partial<NewMember>): Promise<string> {
  const args = {
    p_team: teamId,
    p_name: handle ? null : (name ?? null),
    p_handle: handle ?? null,
    p_role: role ?? 'player',
    p_move: false,
    p_direct: false,
  };
  return changeTeam('team_add_member', args, statusOf, (my) => {
    if (handle) return isInvited(my, handle) ? { status: 'invited' } : null;
    return my.team?.members.some((member) => member.name === name) ? { status: 'added' } : null;
  });
}

export const cancelTeamInvite = (teamId: string, handle: string) =>
  changeTeam('team_cancel_invite', { p_team: teamId, p_handle: handle }, statusOf, (my) =>
    isInvited(my, handle) ? null : { status: 'cancelled' },
  );

const parseRegistered = (reply: Row) => ({ status: statusOf(reply), complete: Boolean(reply.complete) });

export function registerTeamForEvent(postId: string, teamId: string, deckId: string) {
  const args = { p_event: postId, p_team: teamId, p_deck_id: deckId };
  return changeTeam('register_team_for_event', args, parseRegistered, (my) => {
    const place = placeAt(my, postId);
    return place ? { status: 'registered', complete: place.complete } : null;
  });
}

export const setTeamEventDeck = (postId: string, deckId: string) =>
  changeTeam('set_team_event_deck', { p_event: postId, p_deck_id: deckId }, nothing, (my) =>
    placeAt(my, postId)?.myDeck?.id === deckId ? {} : null,
  );

export const cancelTeamRegistration = (postId: string, teamId: string) =>
  changeTeam('cancel_team_registration', { p_event: postId, p_team: teamId }, nothing, (my) =>
    placeAt(my, postId) ? null : {},
  );

/** What the team paid; it never waits on the device, where it could end up on somebody's own sign-up. */
export async function setTeamReceipt(file: File, postId: string, teamId: string): Promise<void> {
  const key = await uploadReceipt(file, postId);
  await changeTeam('set_team_receipt', { p_event: postId, p_team: teamId, p_key: key }, nothing);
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
  const row = firstRow(await readRpc('team_event_view', { p_event: postId }).catch(nullWhenMissing));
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
