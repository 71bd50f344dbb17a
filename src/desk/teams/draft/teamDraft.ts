import type { DeckCombo, EventState } from '../../../engine/model/event';
import { findEntry, findTeam } from '../../../engine/model/findInEvent';
import { TEAM_FORMAT_3V3 } from '../../../engine/team/teamFormatPreset';

/* An event's log refuses what is longer. */
export const MAX_NAME_LENGTH = 40;
export const MAX_LOGO_LENGTH = 500;
export const LOGO_TOO_LONG = `the logo address is longer than ${MAX_LOGO_LENGTH} characters`;

export const TOO_LATE_TEXT = 'Round 1 has started — new teams can no longer join.';

export type TeamDraftMember = {
  /** The stored member: boards and awards hang on it. */
  mid?: string;
  name: string;
  /** As typed, perhaps with its @. */
  handle: string;
  /** Always three beys; an empty one is an empty record. */
  deck: DeckCombo[];
  /** Shown under the row until its name or handle is edited. */
  note?: string;
};

/** The team on the server that a draft was filled from. */
type ServerTeam = {
  teamId: string;
  name: string;
  /** "active" for an official team. */
  status: string;
  /** Names that didn't fit the rows. */
  left: string[];
  /** The ranking of teams takes a link to it. */
  link: boolean;
};

/** A team that signed up online. */
export type PreregisteredTeam = ServerTeam & {
  /** Handles that were invited and have not accepted. */
  pending: string[];
  reserveRequired: boolean;
  /** An invited reserve that was left out, since the event needs none. */
  optionalLeft: string[];
  /** Handle to the deck that the member picked online, as `deckKey` writes it. */
  decks: Record<string, string>;
};

/** A team while somebody types it: a row for each player, the last one for the reserve. */
export type TeamDraft = {
  /** The entry that it belongs to; a new team has none yet. */
  id?: string;
  name: string;
  logoUrl: string;
  members: TeamDraftMember[];
  /** Position of the captain's row. */
  captain: number;
  saved?: ServerTeam;
  reg?: PreregisteredTeam;
};

export const emptyTeamMember = (): TeamDraftMember => ({ name: '', handle: '', deck: [{}, {}, {}] });

/** How many rows a roster has: the players and the reserve. */
export function rosterSize({ format = TEAM_FORMAT_3V3 }: EventState): number {
  return format.teamSize + format.reserves;
}

export function teamDraftOf(event: EventState, entryId?: string): TeamDraft {
  const rows = Array.from({ length: rosterSize(event) }, emptyTeamMember);
  const name = (entryId && findEntry(event, entryId)?.displayName) || '';
  const id = entryId === undefined ? {} : { id: entryId };
  const team = entryId === undefined ? undefined : findTeam(event, entryId);
  if (!team) return { ...id, name, logoUrl: '', members: rows, captain: 0 };

  const { members, reserveMid, captainMid, logoUrl = '' } = team;
  const stored = members.map(({ mid, name: memberName, handle = '', deck = [] }): TeamDraftMember => ({
    mid,
    name: memberName,
    handle,
    deck: [0, 1, 2].map((bey) => deck[bey] ?? {}),
  }));
  const reserve = stored.find(({ mid }) => mid === reserveMid);
  const players = stored.filter((member) => member !== reserve);
  // More than the format has rows for can only come from another build: they get rows of their own.
  const playerRows = Math.max(players.length, rows.length - (reserve ? 1 : 0));
  const filled = Array.from({ length: playerRows }, (_, row) => players[row] ?? emptyTeamMember());
  if (reserve) filled.push(reserve);
  return {
    ...id,
    name,
    logoUrl,
    members: filled,
    captain: Math.max(
      0,
      filled.findIndex(({ mid }) => mid && mid === captainMid),
    ),
  };
}
