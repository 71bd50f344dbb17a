import type { TeamSize } from '../../engine/model/event';
import { asTeamSize } from '../../engine/team/teamFormatPreset';
import { isRow, rowsOf, textOf, type Row } from '../client/request';
import { parseTeamCounts, roleOf, type LineupEntry, type TeamRole } from './teamRegistrations';

export type TeamRef = {
  id: string;
  slug: string;
  name: string;
  logoUrl: string | null;
  status: string;
  /** Null for an official team, which plays events of every size. */
  teamSize: TeamSize | null;
};

export function parseTeamRef(value: unknown): TeamRef | null {
  if (!isRow(value) || !textOf(value.id)) return null;
  const status = textOf(value.status) ?? 'unofficial';
  return {
    id: String(value.id),
    slug: textOf(value.slug) ?? '',
    name: textOf(value.name) ?? '',
    logoUrl: textOf(value.logo_url),
    status,
    teamSize: status === 'unofficial' ? asTeamSize(value.team_size) : null,
  };
}

export type MyLineupEntry = LineupEntry & { me: boolean };

/** Null until the desk has checked the team in. */
export const parseLineup = (value: unknown): MyLineupEntry[] | null =>
  Array.isArray(value)
    ? rowsOf(value).map((item) => ({
        name: textOf(item.name) ?? '',
        handle: textOf(item.handle),
        role: roleOf(item.role),
        me: Boolean(item.me),
      }))
    : null;

/** Null without a place on the team. */
export const myRoleOf = (value: unknown): TeamRole | null => (textOf(value) ? roleOf(value) : null);

/** The signed-in player's team at one event, with the invitations of teams that are signed up for it. */
export function parseEventTeamStatus(row: Row) {
  return {
    ...parseTeamCounts(row),
    team: parseTeamRef(row.team),
    myRole: myRoleOf(row.my_role),
    member: Boolean(row.member),
    registered: Boolean(row.registered),
    registeredByMe: Boolean(row.registered_by_me),
    canCancel: Boolean(row.can_cancel),
    canManage: Boolean(row.can_manage),
    myDeckId: textOf(row.my_deck_id),
    /** Null when the server does not say. */
    deckOpen: row.deck_open == null ? null : Boolean(row.deck_open),
    onLineup: Boolean(row.on_lineup),
    checkedIn: Boolean(row.checked_in),
    receiptAt: textOf(row.receipt_at),
    paid: Boolean(row.paid),
    lineup: parseLineup(row.lineup),
    moved: Boolean(row.moved),
    invites: rowsOf(row.invites).flatMap((invite) => {
      const team = parseTeamRef(invite.team);
      const role = invite.role === 'reserve' ? ('reserve' as const) : ('player' as const);
      return team ? [{ team, by: textOf(invite.by), role, checkedIn: Boolean(invite.checked_in) }] : [];
    }),
  };
}

export type EventTeamStatus = ReturnType<typeof parseEventTeamStatus>;
