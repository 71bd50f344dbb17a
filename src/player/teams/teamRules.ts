import type { Deck } from '../../backend/players/playerDecks';
import type {
  PlayerTeam,
  PlayerTeamMember,
  ReceivedTeamInvite,
  TeamEventRegistration,
} from '../../backend/teams/myTeam';
import type { TeamRole } from '../../backend/teams/teamRegistrations';
import type { TeamSize } from '../../engine/model/event';
import { deckPartErrors } from '../../gear/findDeckPartClashes';
import type { PartsIndex } from '../../gear/partsIndex';
import { cutText } from '../../shared/cutText';
import { deckInSlot } from '../builds/loadout';

/* What the team screens know of the rules. The server decides; the screens offer nothing that it would refuse. */

const OFFICIAL_SEATS = 6;
const MAX_TEAM_NAME = 40;

/** Made by players; every other team is an official one of a community. */
export const isPlayerTeam = ({ status }: { status: string }) => status === 'unofficial';

/** As the server keeps it. */
export const cleanName = (typed: string) => cutText(typed.trim().replace(/\s+/g, ' '), MAX_TEAM_NAME).trim();
export const isTeamName = (name: string) => (cleanName(name).match(/[a-z0-9]/gi)?.length ?? 0) >= 2;

export type TeamCapacity = { official: boolean; full: boolean; nextIsReserve: boolean };

/** `roles` are those of the members and of the invitations that wait for an answer. */
export function teamCapacity(status: string, roles: readonly TeamRole[], size: TeamSize = 3): TeamCapacity {
  if (!isPlayerTeam({ status })) {
    return { official: true, full: roles.length >= OFFICIAL_SEATS, nextIsReserve: false };
  }
  const reserves = roles.filter((role) => role === 'reserve').length;
  const hasPlayers = roles.length - reserves >= size;
  const full = roles.length > size || (hasPlayers && reserves > 0);
  return { official: false, full, nextIsReserve: !full && hasPlayers };
}

/** Who leads the team after the captain has left: a player before the reserve, then whoever joined first. */
export function nextCaptainCandidate({ members, myPos }: PlayerTeam): PlayerTeamMember | null {
  const others = members.filter(({ handle, pos }) => handle && pos !== myPos);
  const order = (a: PlayerTeamMember, b: PlayerTeamMember) =>
    Number(a.role === 'reserve') - Number(b.role === 'reserve') ||
    (a.joinedAt ?? '').localeCompare(b.joinedAt ?? '') ||
    a.pos - b.pos;
  return others.sort(order)[0] ?? null;
}

/** A player team ends with the last person who has an account. */
export const endsWithMe = (team: PlayerTeam) =>
  isPlayerTeam(team) && !team.members.some(({ handle, pos }) => handle && pos !== team.myPos);

/** My places at events that only the desk can change, where the inviting team is signed up too. */
export function lockedTeamRegistrations(team: PlayerTeam | null, { events }: ReceivedTeamInvite) {
  return (team?.registrations ?? []).filter(
    ({ event, checkedIn, onLineup, moved }) =>
      ((checkedIn && onLineup) || moved) && events.some(({ id }) => id === event),
  );
}

/** As far as the invited player can see. */
export const isInviteFull = ({ team }: ReceivedTeamInvite) => isPlayerTeam(team) && team.memberCount > team.teamSize;

type DeckDoor = Pick<TeamEventRegistration, 'deckOpen' | 'open' | 'checkedIn' | 'onLineup' | 'moved'>;

/** Whether I can still change the deck that I play there. */
export const isDeckOpen = ({ deckOpen, open, checkedIn, onLineup, moved }: DeckDoor) =>
  deckOpen ?? (open && !checkedIn && onLineup && !moved);

/** I play for my team there, and the desk has not taken over yet. */
export const isMyWaitingPlace = ({ checkedIn, moved, onLineup }: TeamEventRegistration) =>
  !checkedIn && !moved && onLineup;

/** Teammates may share parts; only the player's own deck must not repeat one. */
export const isPlayableDeck = (deck: Deck | null | undefined, index: PartsIndex): deck is Deck =>
  !!deck && deckPartErrors(deck.combos, index).length === 0;

/** What a player most likely plays: Deck 1, unless it repeats a part. */
export function defaultDeckId(decks: readonly Deck[], index: PartsIndex): string | null {
  const first = deckInSlot(decks, 1);
  return isPlayableDeck(first, index) ? first.id : null;
}
