/*
 * Lays out a team from the server as a draft with a given number of rows: a captain on top, a
 * reserve in the last row. A saved team is placed directly, while an online registration also has
 * to fit in invites that nobody has accepted yet, and these rank behind the accepted members. Both
 * ways skip members without a name and report in `left` whoever found no row. Notes on the rows of
 * a registration say what is still unsettled about a person.
 */
import type { RegisteredMember, RegisteredTeam } from '../../../backend/teams/teamRegistrations';
import type { ServerTeam } from '../../../backend/teams/topTeams';
import { canonHandle } from '../../../shared/canonHandle';
import { cutText } from '../../../shared/cutText';
import { deckKey, normalizeDeck } from './memberDecks';
import { emptyTeamMember, MAX_NAME_LENGTH, type TeamDraft, type TeamDraftMember } from './teamDraft';

export const PENDING_INVITE_NOTE =
  "⏳ invited, not accepted — replace them or clear this row (they can't play until they accept)";
const NAME_ONLY_NOTE = 'name only — confirm at the desk';

const clipName = (name: string) => cutText(name.trim(), MAX_NAME_LENGTH);
const memberName = ({ displayName, name }: { displayName: string | null; name: string }) =>
  clipName(displayName || name);
/**
 * A roster has at least one whole row: 4.7 gives 4, while 0, -2 and NaN all give 1.
 */
const rowCount = (rows: number) => Math.max(1, Math.floor(rows) || 1);

/** Captain first, otherwise as they were. */
const captainFirst = <T extends { role: string }>(members: readonly T[]) => [
  ...members.filter(({ role }) => role === 'captain'),
  ...members.filter(({ role }) => role !== 'captain'),
];

/** A team that players saved on the server, laid out for this event. */
export function savedTeamDraft(team: ServerTeam, rows: number, link: boolean): TeamDraft {
  const members = Array.from({ length: rowCount(rows) }, emptyTeamMember);
  const named = team.members.filter(memberName);
  // With a single row there is no separate place for a reserve, so everybody competes for that
  // row. If several members have the role, the first gets the last row and the others queue with
  // the players.
  const reserve = members.length > 1 ? named.find(({ role }) => role === 'reserve') : undefined;
  const others = captainFirst(named.filter((member) => member !== reserve));
  const open = members.length - (reserve ? 1 : 0);
  const rowOf = (member: ServerTeam['members'][number]) => ({
    ...emptyTeamMember(),
    name: memberName(member),
    handle: member.handle ?? '',
  });
  others.slice(0, open).forEach((member, row) => (members[row] = rowOf(member)));
  if (reserve) members[members.length - 1] = rowOf(reserve);
  const { id: teamId, name, status, logoUrl } = team;
  // With 4 rows, a reserve and 5 others, `open` is 3: three others are seated, and the remaining
  // two names land here.
  const left = others.slice(open).map(memberName);
  return { name, logoUrl: logoUrl ?? '', members, captain: 0, saved: { teamId, name, status, left, link } };
}

type LabelOf = (handle: string) => string | null;

/** A team that signed up online, laid out for its check-in. `labelOf` names the other team that has a handle here. */
export function preregTeamDraft(
  registration: RegisteredTeam,
  rows: number,
  link: boolean,
  labelOf: LabelOf = () => null,
): TeamDraft {
  const { team, reserveRequired, pendingInvites } = registration;
  const members = Array.from({ length: rowCount(rows) }, emptyTeamMember);
  const last = members.length - 1;
  // Sorting by `pos` comes before the captain is moved up, since `captainFirst` keeps the order
  // that it is given.
  const accepted = registration.members.filter(memberName).toSorted((a, b) => a.pos - b.pos);
  const invited = pendingInvites.filter(({ handle }) => handle);

  const reserve = last > 0 ? accepted.find(({ role }) => role === 'reserve') : undefined;
  // An invited reserve matters only while no accepted member holds that role. Otherwise the invite
  // stays among the ordinary invites below.
  const invitedReserve = last > 0 && !reserve ? invited.find(({ role }) => role === 'reserve') : undefined;
  const isOptional = !reserveRequired && last > 0;
  // Counts the rows that `people` may fill from the top. The last row is held back for an accepted
  // reserve, or for an invited one if the event requires a reserve: with 4 rows that gives 3,
  // otherwise 4.
  const open = reserve || (invitedReserve && !isOptional) ? last : last + 1;

  // Accepted members stand before invites, so when rows run short the invites are the first to go
  // without one.
  const people: { seat: TeamDraftMember; invite: boolean }[] = [
    ...captainFirst(accepted.filter((member) => member !== reserve)).map((member) => ({
      seat: acceptedRow(member, labelOf),
      invite: false,
    })),
    ...invited
      .filter((invite) => invite !== invitedReserve)
      .map((invite) => ({ seat: invitedRow(invite, labelOf), invite: true })),
  ];
  const left: string[] = [];
  const optionalLeft: string[] = [];
  // With 4 rows, no reserve and none required, an invite at index 3 goes to `optionalLeft` and the
  // row stays empty; an accepted member at index 3 is seated. Anybody from index 4 on goes to
  // `left`.
  people.forEach(({ seat, invite }, at) => {
    // Somebody who hasn't accepted doesn't take the place of a reserve whom the event can do without.
    if (isOptional && open === last + 1 && at === last && invite) optionalLeft.push(`@${seat.handle}`);
    else if (at < open) members[at] = seat;
    else left.push(seat.name);
  });
  // Runs after the loop, which has left the last row alone in both cases where it is written here.
  if (reserve) members[last] = acceptedRow(reserve, labelOf);
  else if (invitedReserve && isOptional) optionalLeft.push(`@${invitedReserve.handle}`);
  else if (invitedReserve) members[last] = invitedRow(invitedReserve, labelOf);

  // Keyed by the canonical handle, so that differently typed forms meet on one key. Members
  // without an account or a handle get no entry.
  const decks = accepted.flatMap(({ account, handle, deck }) =>
    account && handle ? [[canonHandle(handle), deckKey(deck?.combos)] as const] : [],
  );
  // `pending` takes in every invite with a handle, including those that got no row.
  return {
    name: team.name,
    logoUrl: team.logoUrl ?? '',
    members,
    captain: 0,
    reg: {
      teamId: team.id,
      name: team.name,
      status: team.status,
      left,
      link,
      pending: invited.map(({ handle }) => handle),
      reserveRequired,
      optionalLeft,
      decks: Object.fromEntries(decks),
    },
  };
}

function acceptedRow(member: RegisteredMember, labelOf: LabelOf): TeamDraftMember {
  const { account, handle, deck } = member;
  // A handle is looked up on other teams only if it belongs to an account; a name-only member gets
  // the desk note instead.
  const elsewhere = account && handle ? labelOf(canonHandle(handle)) : null;
  const note = elsewhere
    ? `also on ${elsewhere} — move them here, or clear / replace this row`
    : account
      ? undefined
      : NAME_ONLY_NOTE;
  return { name: memberName(member), handle: handle ?? '', deck: normalizeDeck(deck?.combos), ...(note && { note }) };
}

function invitedRow(invite: RegisteredTeam['pendingInvites'][number], labelOf: LabelOf): TeamDraftMember {
  const { handle, displayName } = invite;
  const elsewhere = labelOf(canonHandle(handle));
  // The invite note comes first in both forms, so a clash with another team adds to it and does
  // not hide that the person has yet to accept.
  const note = elsewhere ? `${PENDING_INVITE_NOTE} · also on ${elsewhere}` : PENDING_INVITE_NOTE;
  return { ...emptyTeamMember(), name: clipName(displayName || handle), handle, note };
}
