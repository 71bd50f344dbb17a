/*
 * Reads the signed-in player's team and received invitations with one RPC and turns the loose
 * reply into typed values. The parsers fill gaps with nulls, empty texts or defaults, and leave
 * out a team or invitation that has no usable team id. One remembered read backs the exported
 * fetch, peek and invalidate functions. Each time its loader gets an answer, it also hands that
 * answer to the callers queued through a shared set.
 */
import type { TeamSize } from '../../engine/model/event';
import { asTeamSize } from '../../engine/team/teamFormatPreset';
import { currentUserId } from '../client/backendClient';
import { nullWhenMissing } from '../client/backendErrors';
import { rememberedRead } from '../client/rememberedRead';
import { isRow, numberOf, readRpc, rowsOf, textOf, type Row } from '../client/request';
import { myRoleOf, parseLineup, parseTeamRef, type MyLineupEntry, type TeamRef } from './eventTeamStatus';
import {
  parsePlaysFor,
  parseTeamCounts,
  roleOf,
  type PlaysFor,
  type TeamRole,
  type TeamRosterCounts,
} from './teamRegistrations';

export type PlayerTeamMember = {
  pos: number;
  name: string;
  role: TeamRole;
  /** Null for somebody who is on the team by name only. */
  handle: string | null;
  displayName: string | null;
  avatarUrl: string | null;
  joinedAt: string | null;
};

/** An invitation that the team has sent. */
export type SentTeamInvite = {
  handle: string;
  displayName: string | null;
  role: 'player' | 'reserve';
  declined: boolean;
};

/** My team's place at one event. */
export type TeamEventRegistration = TeamRosterCounts & {
  /** The board post. */
  event: string;
  title: string;
  date: string | null;
  open: boolean;
  checkedIn: boolean;
  /** The organizer has the team's receipt, or noted that it has paid. */
  hasPayment: boolean;
  /**
   * Null also when the deck comes without an id; a deck that only lacks its name is kept with an
   * empty one.
   */
  myDeck: { id: string; name: string } | null;
  lineup: MyLineupEntry[] | null;
  onLineup: boolean;
  /** The desk put me on another team there. */
  moved: boolean;
  /** Null when the server does not say. */
  deckOpen: boolean | null;
};

/** The team that the player is on. */
export type PlayerTeam = Omit<TeamRef, 'teamSize'> & {
  /**
   * Required here, while a team reference has null for an official team: the parsers read the size
   * from the row again.
   */
  teamSize: TeamSize;
  /** Null without a place on it. */
  myRole: TeamRole | null;
  /**
   * Stays null when the server gives no number, whereas a member's missing position becomes 0.
   */
  myPos: number | null;
  canManage: boolean;
  members: PlayerTeamMember[];
  invites: SentTeamInvite[];
  registrations: TeamEventRegistration[];
  playsFor: PlaysFor | null;
};

type EventTitle = { id: string; title: string };

/** An invitation that the player has been sent. */
export type ReceivedTeamInvite = {
  team: Omit<TeamRef, 'teamSize'> & { teamSize: TeamSize; memberCount: number };
  invitedBy: string | null;
  invitedByName: string | null;
  role: 'player' | 'reserve';
  createdAt: string;
  /** Where the team is signed up and still waits. */
  events: (EventTitle & { date: string | null; open: boolean })[];
  checkedInEvents: EventTitle[];
};

/**
 * A signed-in player without a team still gets an object, with team null and perhaps invitations;
 * null in place of the whole object means that no reply row was read.
 */
export type MyTeam = { team: PlayerTeam | null; invites: ReceivedTeamInvite[] };

/**
 * Any other value, a missing one included, counts as a player, so "captain" gives "player".
 */
const playerOrReserve = (role: unknown) => (role === 'reserve' ? 'reserve' : 'player');
const titleOf = (row: Row): EventTitle => ({ id: String(row.id), title: textOf(row.title) ?? '' });

function parseRegistration(row: Row): TeamEventRegistration {
  return {
    ...parseTeamCounts(row),
    event: String(row.event),
    title: textOf(row.title) ?? '',
    date: textOf(row.date),
    open: Boolean(row.open),
    checkedIn: Boolean(row.checked_in),
    hasPayment: Boolean(row.has_payment),
    myDeck:
      isRow(row.my_deck) && textOf(row.my_deck.id)
        ? { id: String(row.my_deck.id), name: textOf(row.my_deck.name) ?? '' }
        : null,
    lineup: parseLineup(row.lineup),
    onLineup: Boolean(row.on_lineup),
    moved: Boolean(row.moved),
    deckOpen: row.deck_open == null ? null : Boolean(row.deck_open),
  };
}

function parsePlayerTeam(value: unknown): PlayerTeam | null {
  const team = parseTeamRef(value);
  // parseTeamRef has already turned down anything that isn't a row; the second check lets
  // TypeScript read further fields from the value.
  if (!team || !isRow(value)) return null;
  // The spread has to come first: for an official team it carries a null teamSize, which the next
  // property replaces.
  return {
    ...team,
    teamSize: asTeamSize(value.team_size),
    myRole: myRoleOf(value.my_role),
    myPos: numberOf(value.my_pos),
    canManage: Boolean(value.can_manage),
    members: rowsOf(value.members).map((member) => ({
      pos: numberOf(member.pos) ?? 0,
      name: textOf(member.name) ?? '',
      role: roleOf(member.role),
      handle: textOf(member.handle),
      displayName: textOf(member.display_name),
      avatarUrl: textOf(member.avatar_url),
      joinedAt: textOf(member.joined_at),
    })),
    invites: rowsOf(value.invites).map((invite) => ({
      handle: textOf(invite.handle) ?? '',
      displayName: textOf(invite.display_name),
      role: playerOrReserve(invite.role),
      declined: Boolean(invite.declined),
    })),
    registrations: rowsOf(value.registrations).map(parseRegistration),
    playsFor: parsePlaysFor(value.plays_for),
  };
}

/**
 * Returns a list of one or none, so that flatMap drops an invitation whose team can't be read.
 */
function parseReceivedInvite(row: Row): ReceivedTeamInvite[] {
  const team = parseTeamRef(row.team);
  if (!team || !isRow(row.team)) return [];
  // An empty row in place of a missing inviter makes both of the inviter's fields null and keeps
  // the invitation.
  const inviter = isRow(row.invited_by) ? row.invited_by : {};
  return [
    {
      team: {
        ...team,
        teamSize: asTeamSize(row.team.team_size),
        memberCount: numberOf(row.team.member_count) ?? 0,
      },
      invitedBy: textOf(inviter.handle),
      invitedByName: textOf(inviter.display_name) || null,
      role: playerOrReserve(row.role),
      createdAt: textOf(row.created_at) ?? '',
      events: rowsOf(row.events).map((event) => ({
        ...titleOf(event),
        date: textOf(event.date),
        open: Boolean(event.open),
      })),
      checkedInEvents: rowsOf(row.checked_in_events).map(titleOf),
    },
  ];
}

/** Who wants to hear of the next answer. */
const waiting = new Set<(my: MyTeam | null) => void>();
/**
 * Starts no read itself: the promise settles when the loader below next gets an answer, which may
 * be null.
 */
export const nextMyTeam = () => new Promise<MyTeam | null>((resolve) => void waiting.add(resolve));

const myTeam = rememberedRead(async (): Promise<MyTeam | null> => {
  // A guest costs no request, but the loader still runs on, so those waiting are told null.
  const reply = currentUserId() ? await readRpc('my_team').catch(nullWhenMissing) : null;
  const my = isRow(reply)
    ? { team: parsePlayerTeam(reply.team), invites: rowsOf(reply.invites).flatMap(parseReceivedInvite) }
    : null;
  // Reached only when the read didn't throw; after a failure the callers stay in the set for a
  // later answer. Resolving runs their continuations after this synchronous stretch, so one that
  // waits again at once is added after the clear and gets the next answer.
  for (const tell of waiting) tell(my);
  waiting.clear();
  return my;
});

/** Null for a guest, and on a server without teams. */
export const fetchMyTeam = myTeam.read;
export const peekMyTeam = myTeam.peek;
export const invalidateMyTeam = myTeam.drop;
