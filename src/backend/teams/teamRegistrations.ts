/*
 * Turns the server's loosely typed replies about teams at events into fixed shapes, and sends the
 * calls with which staff check in, move and edit those teams. A reply goes through firstRow, then
 * through small parsers shared by several views, so a missing field becomes null, an empty text,
 * false or a default. The two views read with readRpc and give null when there is nothing to show;
 * everything else uses callRpc and, apart from one retry at check-in, lets its errors reach the
 * caller. teamErrorMessage and parseOnTeamEventError turn such an error into a sentence or into
 * the details of a conflict. No state is kept between calls.
 */
import type { DeckCombo, EntryDeck, TeamSize } from '../../engine/model/event';
import { noticeTeamSize } from '../../engine/presets/acceptedCountSuffix';
import { errorCode, nullWhenMissing, parseRpcErrorCode } from '../client/backendErrors';
import { callRpc, firstRow, isRow, listOf, numberOf, readRpc, rowsOf, textOf, type Row } from '../client/request';

export type TeamRole = 'captain' | 'player' | 'reserve';

/** The community that a team stands for, and what makes it so. */
export type PlaysFor = { id: string; slug: string; name: string; logoUrl: string | null; why: string };

export type TeamRosterCounts = {
  players: number;
  reserves: number;
  placeholders: number;
  pending: number;
  needed: number;
  size: TeamSize;
  reserveRequired: boolean;
  /**
   * Taken from the server as it stands and never worked out here from the counts, so it can't be
   * assumed to follow from players and size.
   */
  complete: boolean;
};

/** "2/3 accepted · reserve needed" */
export function registrationStatusText({
  complete,
  players,
  reserves,
  size,
  reserveRequired,
}: TeamRosterCounts): string {
  // A complete team gets this text whatever its counts say, so the steps below only word what an
  // unfinished team has so far.
  if (complete) return 'ready ✓';
  // A player beyond the team size fills the reserve's place: with size 3, 4 players and 0
  // reserves, 4 >= 3 + 1 holds and the text becomes "3/3 accepted · reserve ✓". The cap on the
  // shown number keeps that from reading 4/3.
  const hasReserve = reserves > 0 || players >= size + 1;
  const reserve = reserveRequired ? ` · reserve ${hasReserve ? '✓' : 'needed'}` : '';
  return `${Math.min(players, size)}/${size} accepted${reserve}`;
}

export type LineupEntry = { name: string; handle: string | null; role: TeamRole };
export type DeckRef = { id: string; name: string; combos: DeckCombo[] };

export type RegisteredMember = {
  /**
   * staffSetTeamRole names a member by this number, since the handle can be null. parseMember
   * gives 0 when the server sends no position.
   */
  pos: number;
  name: string;
  role: TeamRole;
  handle: string | null;
  displayName: string | null;
  account: boolean;
  /**
   * Carries no id, only a name and combos. Views that need to tell decks apart by id leave this
   * field out and put a DeckRef in its place.
   */
  deck: EntryDeck | null;
};

export type RegisteredTeam = TeamRosterCounts & {
  team: {
    id: string;
    slug: string;
    name: string;
    logoUrl: string | null;
    status: string;
    registeredOrg: string | null;
  };
  playsFor: PlaysFor | null;
  registeredBy: { handle: string; displayName: string | null } | null;
  createdAt: string | null;
  receiptKey: string | null;
  receiptAt: string | null;
  paidAt: string | null;
  checkedInAt: string | null;
  /** The event's roster entry once the team is checked in. */
  entryId: string | null;
  members: RegisteredMember[];
  lineup: LineupEntry[];
  /**
   * A missing or null value from the server is read as true; only a falsy value that is really
   * sent makes this false.
   */
  lineupSaved: boolean;
  joinedAfter: { name: string; handle: string | null; joinedAt: string | null }[];
  pendingInvites: { handle: string; displayName: string | null; role: TeamRole }[];
  conflicts: { name: string; handle: string | null; team: string; moved: boolean }[];
};

export type EventTeams = {
  eventId: string;
  /**
   * When the reply has no gate, every flag here is false, the status is "upcoming" and the times
   * are null, so the event reads as closed for sign-up.
   */
  gate: {
    open: boolean;
    accepting: boolean;
    status: string;
    tournamentId: string | null;
    lockedAt: string | null;
    opensAt: string | null;
    closesAt: string | null;
    reserveRequired: boolean;
    downpayment: boolean;
  };
  teams: RegisteredTeam[];
};

export type TeamCheckinResult = {
  conflicts: { handle: string; team: string }[];
  moved: { handle: string; team: string }[];
  /**
   * Null when the reply holds no list of decks at all, which is different from an empty list.
   */
  decks: { handle: string; deck: DeckRef | null }[] | null;
  /** Decks that the server chose, since the player had picked none. */
  auto: { handle: string; deck: string; slot: number | null }[];
};

/**
 * Any value other than the two named roles, a missing one included, counts as a player, so an
 * unknown role from the server never breaks a roster.
 */
export const roleOf = (value: unknown): TeamRole => (value === 'captain' || value === 'reserve' ? value : 'player');

/**
 * Id and name are both required: without either one the whole community is null, while a missing
 * slug or reason only becomes an empty text.
 */
export function parsePlaysFor(value: unknown): PlaysFor | null {
  if (!isRow(value) || !textOf(value.id) || !textOf(value.name)) return null;
  return {
    id: String(value.id),
    slug: textOf(value.slug) ?? '',
    name: String(value.name),
    logoUrl: textOf(value.logo_url),
    why: textOf(value.why) ?? '',
  };
}

/**
 * Shared by the registration list, the staff view and the player's own event view, so a changed
 * default shows up in all three. Absent counts become 0.
 */
export function parseTeamCounts(row: Row): TeamRosterCounts {
  // Read ahead of the object because it is used twice: as a field of its own, and next to the
  // reported size, possibly null, when noticeTeamSize settles the team size. Without a number from
  // the server it is 3.
  const needed = numberOf(row.needed) ?? 3;
  return {
    players: numberOf(row.players) ?? 0,
    reserves: numberOf(row.reserves) ?? 0,
    placeholders: numberOf(row.placeholders) ?? 0,
    pending: numberOf(row.pending) ?? 0,
    needed,
    size: noticeTeamSize({ size: numberOf(row.size), needed }),
    reserveRequired: Boolean(row.reserve_required),
    complete: Boolean(row.complete),
  };
}

/**
 * A deck without an id is no deck, since callers compare decks and pick them by id. A missing name
 * is tolerated and becomes an empty text.
 */
export function parseDeckRef(value: unknown): DeckRef | null {
  if (!isRow(value) || !textOf(value.id)) return null;
  return { id: String(value.id), name: textOf(value.name) ?? '', combos: listOf(value.combos) };
}

/**
 * Leaves the deck out on purpose of its callers' types: the registration list adds one without an
 * id, while the staff view and the player's view add a DeckRef.
 */
export const parseMember = (member: Row) => ({
  pos: numberOf(member.pos) ?? 0,
  name: textOf(member.name) ?? '',
  role: roleOf(member.role),
  handle: textOf(member.handle),
  displayName: textOf(member.display_name),
  account: Boolean(member.account),
});

/**
 * An invitation without a handle is kept with an empty one instead of being dropped, so the list
 * still has an entry for it.
 */
export const parseInvites = (invites: unknown) =>
  rowsOf(invites).map((invite) => ({
    handle: textOf(invite.handle) ?? '',
    displayName: textOf(invite.display_name),
    role: roleOf(invite.role),
  }));

/**
 * Reads one entry of list_event_teams. Nothing is rejected here: a row without a team still gives
 * an entry, with empty id and name and the status "unofficial". The registered organisation may
 * arrive as a row with a name or as plain text, and both end up as text.
 */
function parseRegisteredTeam(row: Row): RegisteredTeam {
  const team = isRow(row.team) ? row.team : {};
  // Stays null instead of becoming an empty row, so that the result can tell an unknown registrant
  // from one whose handle is missing.
  const registeredBy = isRow(row.registered_by) ? row.registered_by : null;
  return {
    ...parseTeamCounts(row),
    team: {
      id: textOf(team.id) ?? '',
      slug: textOf(team.slug) ?? '',
      name: textOf(team.name) ?? '',
      logoUrl: textOf(team.logo_url),
      status: textOf(team.status) ?? 'unofficial',
      registeredOrg: isRow(team.registered_org) ? textOf(team.registered_org.name) : textOf(team.registered_org),
    },
    playsFor: parsePlaysFor(row.plays_for),
    registeredBy: registeredBy && {
      handle: textOf(registeredBy.handle) ?? '',
      displayName: textOf(registeredBy.display_name),
    },
    createdAt: textOf(row.created_at),
    receiptKey: textOf(row.receipt_key),
    receiptAt: textOf(row.receipt_at),
    paidAt: textOf(row.paid_at),
    checkedInAt: textOf(row.checked_in_at),
    entryId: textOf(row.entry_id),
    members: rowsOf(row.members).map((member) => ({
      ...parseMember(member),
      deck: isRow(member.deck)
        ? { name: textOf(member.deck.name) ?? '', combos: listOf<DeckCombo>(member.deck.combos) }
        : null,
    })),
    lineup: rowsOf(row.lineup).map((item) => ({
      name: textOf(item.name) ?? '',
      handle: textOf(item.handle),
      role: roleOf(item.role),
    })),
    lineupSaved: row.lineup_saved == null || Boolean(row.lineup_saved),
    joinedAfter: rowsOf(row.joined_after).map((member) => ({
      name: textOf(member.name) ?? '',
      handle: textOf(member.handle),
      joinedAt: textOf(member.joined_at),
    })),
    pendingInvites: parseInvites(row.pending_invites),
    conflicts: rowsOf(row.conflicts).map((conflict) => ({
      name: textOf(conflict.name) ?? '',
      handle: textOf(conflict.handle),
      team: textOf(conflict.team) ?? '',
      moved: Boolean(conflict.moved),
    })),
  };
}

/** The teams that pre-registered for a post; null on a server without team registration. */
export async function listEventTeams(postId: string): Promise<EventTeams | null> {
  // The catch is attached to the read alone, so an error thrown while the reply is parsed further
  // down is not taken for a missing procedure.
  const row = firstRow(await readRpc('list_event_teams', { p_event: postId }).catch(nullWhenMissing));
  if (!row) return null;
  const gate = isRow(row.gate) ? row.gate : {};
  return {
    eventId: textOf(row.event_id) ?? postId,
    gate: {
      open: Boolean(gate.open),
      accepting: Boolean(gate.accepting),
      status: textOf(gate.status) ?? 'upcoming',
      tournamentId: textOf(gate.tournament_id),
      lockedAt: textOf(gate.locked_at),
      opensAt: textOf(gate.opens_at),
      closesAt: textOf(gate.closes_at),
      reserveRequired: Boolean(gate.reserve_required),
      downpayment: Boolean(gate.downpayment),
    },
    teams: rowsOf(row.teams).map(parseRegisteredTeam),
  };
}

/**
 * The three options reach the server differently when left empty. An empty move list is sent as
 * null, an empty lineup is sent as an empty list, and deskDecked is left out of the call only when
 * it is undefined.
 */
export type TeamCheckinOptions = { move?: string[]; lineup?: LineupEntry[]; deskDecked?: string[] };

/**
 * Checks a team in under the given roster entry. The call is first made with all arguments and,
 * where the server doesn't know the newest one, once more without it; both replies are read the
 * same way.
 */
export async function checkinTeamRegistration(
  postId: string,
  teamId: string,
  entryId: string,
  handles: string[],
  { move, lineup, deskDecked }: TeamCheckinOptions = {},
): Promise<TeamCheckinResult> {
  const args: Row = {
    p_event: postId,
    p_team: teamId,
    p_entry_id: entryId,
    p_handles: handles,
    p_move: move?.length ? move : null,
    p_lineup: lineup ?? null,
  };
  // The argument is added only when the caller gave a list, because PostgREST picks a function by
  // its argument names and an unknown one makes the call fail. An empty list counts as given.
  const newest = deskDecked ? { ...args, p_desk_decked: deskDecked } : args;
  const reply = await callRpc('checkin_team_registration', newest).catch((error: unknown) => {
    // PGRST202 is PostgREST's code for finding no function with this name and these arguments. The
    // first call therefore ran nothing, and the second can't check the team in twice. Without
    // deskDecked both calls would be identical, so the error is passed on.
    if (deskDecked && errorCode(error) === 'PGRST202') return callRpc('checkin_team_registration', args);
    throw error;
  });
  // An empty reply is not an error: it is read as a row without fields, which leaves decks null.
  const row = firstRow(reply) ?? {};
  const handleAndTeam = (item: Row) => ({ handle: textOf(item.handle) ?? '', team: textOf(item.team) ?? '' });
  return {
    conflicts: rowsOf(row.conflicts).map(handleAndTeam),
    moved: rowsOf(row.moved).map(handleAndTeam),
    decks: Array.isArray(row.decks)
      ? rowsOf(row.decks).map((item) => ({ handle: textOf(item.handle) ?? '', deck: parseDeckRef(item.deck) }))
      : null,
    auto: rowsOf(row.auto).map((item) => ({
      handle: textOf(item.handle) ?? '',
      deck: textOf(item.deck) ?? '',
      slot: numberOf(item.slot),
    })),
  };
}

/**
 * Gives an empty status when the server sends none, and a null origin when it doesn't name where
 * the player was before.
 */
export async function moveTeamEventPlayer(
  postId: string,
  handle: string,
  toLabel: string,
): Promise<{ status: string; from: string | null }> {
  const args = { p_event: postId, p_handle: handle, p_to_label: toLabel };
  const row = firstRow(await callRpc('move_team_event_player', args)) ?? {};
  return { status: textOf(row.status) ?? '', from: textOf(row.from) };
}

/**
 * Calls the same procedure as cancelTeamRegistration in playerTeams, but doesn't look the team up
 * after a lost answer and clears no cached team or events. A caller that shows those has to
 * refresh them.
 */
export async function cancelTeamEntry(postId: string, teamId: string): Promise<void> {
  await callRpc('cancel_team_registration', { p_event: postId, p_team: teamId });
}

/**
 * Works in both directions: passing false for paid goes through the same procedure as passing
 * true.
 */
export async function markTeamPaid(postId: string, teamId: string, paid: boolean): Promise<void> {
  await callRpc('mark_team_paid', { p_event: postId, p_team: teamId, p_paid: paid });
}

export async function undoTeamCheckin(postId: string, teamId: string): Promise<void> {
  await callRpc('undo_team_checkin', { p_event: postId, p_team: teamId });
}

/** A signed-up team as the event's staff manages it. */
export type StaffTeamView = TeamRosterCounts & {
  team: { id: string; slug: string; name: string; logoUrl: string | null; status: string; logoFollowsOrg: boolean };
  admin: boolean;
  /**
   * Follows admin when the server sends no value of its own. A false that is sent counts, even for
   * an admin.
   */
  canRename: boolean;
  /**
   * Read from its own field and separate from size in the roster counts. A missing number and 0
   * both become 3.
   */
  teamSize: number;
  checkedInAt: string | null;
  entryId: string | null;
  /** Round 1 is paired, as far as the server knows. */
  round1: boolean;
  finished: boolean;
  members: (Omit<RegisteredMember, 'deck'> & { onLineup: boolean; deck: DeckRef | null })[];
  pendingInvites: RegisteredTeam['pendingInvites'];
};

/** Null when the team is not signed up, and on a server without this. */
export async function fetchStaffTeamView(postId: string, teamId: string): Promise<StaffTeamView | null> {
  const row = firstRow(await readRpc('staff_team_view', { p_event: postId, p_team: teamId }).catch(nullWhenMissing));
  if (!row) return null;
  // A missing team row still gives a usable view, because the id then falls back to the one that
  // was asked for.
  const team = isRow(row.team) ? row.team : {};
  return {
    ...parseTeamCounts(row),
    team: {
      id: textOf(team.id) ?? teamId,
      slug: textOf(team.slug) ?? '',
      name: textOf(team.name) ?? '',
      logoUrl: textOf(team.logo_url),
      status: textOf(team.status) ?? 'unofficial',
      logoFollowsOrg: Boolean(team.logo_follows_org),
    },
    admin: Boolean(row.admin),
    canRename: Boolean(row.can_rename ?? row.admin),
    teamSize: numberOf(row.team_size) || 3,
    checkedInAt: textOf(row.checked_in_at),
    entryId: textOf(row.entry_id),
    round1: Boolean(row.round1),
    finished: Boolean(row.finished),
    members: rowsOf(row.members).map((member) => ({
      ...parseMember(member),
      onLineup: Boolean(member.on_lineup),
      deck: parseDeckRef(member.deck),
    })),
    pendingInvites: parseInvites(row.pending_invites),
  };
}

/**
 * Decks that parseDeckRef rejects become an empty list, which flatMap removes, so the result holds
 * only decks with an id. Unlike the views, this doesn't turn a missing procedure into null: the
 * call fails.
 */
export async function listStaffTeamMemberDecks(postId: string, teamId: string, handle: string): Promise<DeckRef[]> {
  const reply = await callRpc('staff_team_member_decks', { p_event: postId, p_team: teamId, p_handle: handle });
  return rowsOf(firstRow(reply)?.decks).flatMap((deck) => parseDeckRef(deck) ?? []);
}

export type StaffTeamResult = {
  status: string;
  /** The team was checked in and waits again; with the entry that it had. */
  unchecked: { entry: string | null } | null;
  deck: DeckRef | null;
  /** The team that an invited player is on now. */
  onTeam: string | null;
};

/**
 * One reader for all the staff edits below. Each procedure fills only the fields that concern it,
 * and the others come out null. A row in unchecked gives an object even when its entry is null, so
 * test the object, not the entry, to learn whether the check-in was undone.
 */
async function callStaffTeamRpc(name: string, args: Row): Promise<StaffTeamResult> {
  const row = firstRow(await callRpc(name, args)) ?? {};
  return {
    status: textOf(row.status) ?? '',
    unchecked: isRow(row.unchecked) ? { entry: textOf(row.unchecked.entry) } : null,
    deck: parseDeckRef(row.deck),
    onTeam: textOf(row.on_team),
  };
}

export const staffSetTeamDeck = (postId: string, teamId: string, handle: string, deckId: string) =>
  callStaffTeamRpc('staff_team_deck', { p_event: postId, p_team: teamId, p_handle: handle, p_deck_id: deckId });

/**
 * The member is named by position and not by handle, so members without an account handle can be
 * changed too. The position must come from a current view.
 */
export const staffSetTeamRole = (postId: string, teamId: string, pos: number, role: TeamRole) =>
  callStaffTeamRpc('staff_team_role', { p_event: postId, p_team: teamId, p_pos: pos, p_role: role });

/**
 * Unless direct is passed as true, the server is told explicitly that this is not a direct one.
 */
export const staffInviteToTeam = (postId: string, teamId: string, handle: string, role: TeamRole, direct = false) =>
  callStaffTeamRpc('staff_team_invite', {
    p_event: postId,
    p_team: teamId,
    p_handle: handle,
    p_role: role,
    p_direct: direct,
  });

export const staffCancelTeamInvite = (postId: string, teamId: string, handle: string) =>
  callStaffTeamRpc('staff_team_cancel_invite', { p_event: postId, p_team: teamId, p_handle: handle });

/** The name that holds now comes back with the status. */
export async function patchTeam(
  teamId: string,
  patch: { name?: string; logoUrl?: string | null },
): Promise<{ status: string; name: string | null }> {
  // The patch is sent with its keys unchanged, so logoUrl keeps its camel case here, unlike the
  // logo_url that the replies use.
  const row = firstRow(await callRpc('team_update', { p_team: teamId, p_patch: patch })) ?? {};
  return { status: textOf(row.status) ?? '', name: textOf(row.name) };
}

/**
 * Keyed by the code that parseRpcErrorCode takes from the error. A sentence added here shows only
 * when the server sends no detail, except for already_registered.
 */
const REFUSALS: Record<string, string> = {
  no_invite: 'That invitation is no longer open.',
  team_full: 'That team is full now.',
  team_retired: 'That team was disbanded.',
  already_member: "You're already on that team.",
  already_registered: 'This team is already pre-registered for the event.',
  not_registered: 'Your team is not pre-registered for this event.',
  suspended: 'This account is suspended.',
  'not signed in': 'Sign in first.',
};

/** The sentence that a person reads when a team call was refused. */
export function teamErrorMessage(error: unknown): string {
  // The order decides the wording: the two codes whose detail has a special meaning come first,
  // then the fixed sentences, then the server's own detail, and last the bare code.
  const { code, detail } = parseRpcErrorCode(error);
  if (code === 'on_team') return `You're on ${detail || 'another team'}`;
  if (code === 'on_team_event') {
    // For this code the detail is JSON and not a sentence, so it must be handled before the
    // general steps below would print it.
    const { team, title } = parseMove(detail);
    return `You're on ${textOf(team) || 'another team'} for ${textOf(title) || 'that event'} — moving needs your OK twice; try again from the invitation.`;
  }
  // A detail says more than the fixed sentence and normally wins; already_registered keeps its
  // sentence either way. Object.hasOwn keeps a code such as "constructor" from matching something
  // inherited.
  if (Object.hasOwn(REFUSALS, code) && (!detail || code === 'already_registered')) return REFUSALS[code]!;
  if (!detail) return code || 'Something went wrong — try again.';
  // The detail is not empty at this point, so its first character exists. For example, "deck is
  // locked" becomes "Deck is locked.", while a text that already ends in a full stop, exclamation
  // or question mark gets no second one.
  const sentence = detail[0]!.toUpperCase() + detail.slice(1);
  return /[.!?]$/.test(sentence) ? sentence : `${sentence}.`;
}

/** Who plays for one team at an event can't join another one there without giving up that place. */
export type TeamEventConflict = {
  /** The team that would be left. */
  team: string;
  /** The board post; empty when the server named none. */
  event: string;
  title: string;
  /** The joined team still waits there, so it needs the player's deck. */
  deck: boolean;
  /** The joined team is already checked in there. */
  checkedIn: boolean;
};

/** Null for every other refusal. */
export function parseOnTeamEventError(error: unknown): TeamEventConflict | null {
  // Decides by the code alone. A conflict whose detail can't be read still gives a result, with
  // general words for team and title and both flags false, so the caller can ask the player all
  // the same.
  const { code, detail } = parseRpcErrorCode(error);
  if (code !== 'on_team_event') return null;
  const { team, event, title, deck, checked_in } = parseMove(detail);
  return {
    team: textOf(team) || 'your team',
    event: textOf(event) ?? '',
    title: textOf(title) || 'this event',
    deck: Boolean(deck),
    checkedIn: Boolean(checked_in),
  };
}

/**
 * Never throws: a detail that is no JSON, or is JSON but no row, such as a number, gives an empty
 * row, and both callers then use their own fallback words.
 */
function parseMove(detail: string): Row {
  try {
    const move: unknown = JSON.parse(detail);
    return isRow(move) ? move : {};
  } catch {
    return {};
  }
}
