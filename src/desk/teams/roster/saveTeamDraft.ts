import type { LineupEntry } from '../../../backend/teams/teamRegistrations';
import type { DeckCombo, EventState, EventTeamMember } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import type { IntegratedSets } from '../../../gear/partsIndex';
import { newUuid } from '../../../platform/newUuid';
import { canonHandle } from '../../../shared/canonHandle';
import { cutText } from '../../../shared/cutText';
import { formatPlayerCount } from '../../../shared/texts';
import type { TournamentSession } from '../../store/deskStore';
import { cleanMemberDeck } from '../draft/memberDecks';
import type { TeamDraft, TeamDraftMember } from '../draft/teamDraft';
import { lineupFromDraft, rosterHandles, teamLabel } from '../draft/teamMembers';

/** A player whom the organizer takes from another team: an entry here, or one that waits online. */
export type ConfirmedMove = { handle: string; label: string; entry?: string; reg?: string };

/** What a saved roster means for teams that signed up online. */
export type RosterMoves = {
  /** Handles that come from elsewhere. */
  move: string[];
  lineup: LineupEntry[];
  /** What the teams they left must know. */
  notes: string[];
};

/** The decks as the form was filled with them, and as it was saved. */
export type SentDecks = { prefill: Record<string, string>; sent: { handle: string; deck: DeckCombo[] }[] };

/** What the server is told once a roster stands. */
export type ServerFollowUp = {
  onRegSaved: (saved: {
    teamId: string;
    entryId: string;
    handles: string[];
    name: string;
    moves: RosterMoves;
    /** The team's name on the server, when the ranking takes a link to it. */
    linkName?: string;
    decks: SentDecks;
  }) => void;
  onEntryEdited: (entryId: string, name: string, moves: RosterMoves) => void;
  onWalkInMoves: (moves: RosterMoves, name: string) => void;
};

type SaveOptions = {
  t: EventState;
  store: TournamentSession;
  draft: TeamDraft;
  moves: ConfirmedMove[];
  /** Entries that signed up online: their teams are told by the server. */
  regEntries: ReadonlyMap<string, string>;
  /** Rows in which somebody else plays now. */
  substitutes: ReadonlySet<number>;
  integrated: IntegratedSets | null;
  followUp: ServerFollowUp;
};

/** Brings a checked form into the event, then tells the server what follows from it. */
export function saveTeamDraft({ t, store, draft, moves, regEntries, substitutes, integrated, followUp }: SaveOptions) {
  const { id, members, captain, saved, reg } = draft;
  const name = draft.name.trim();
  const logoUrl = draft.logoUrl.trim();
  const notes = takeFromTheirTeams(t, store, moves, regEntries);
  const bundle = { move: moves.map(({ handle }) => handle), lineup: lineupFromDraft(members, captain), notes };
  const hasMoves = bundle.move.length > 0 || notes.length > 0;

  if (id) {
    const isStored = findTeam(t, id) !== undefined;
    const byRow = members.map((member, row) => storedMember(member, integrated, substitutes.has(row)));
    const marks = { captainMid: byRow[captain]?.mid, reserveMid: byRow.at(-1)?.mid, logoUrl: logoUrl || undefined };
    // A first roster has nothing to take away.
    const patch = Object.entries(marks).filter(([, value]) => isStored || value);
    store.team.updateTeam(
      id,
      {
        members: byRow.filter((member) => member !== null),
        ...Object.fromEntries(patch.map(([key, value]) => [key, value ?? null])),
      },
      name,
    );
    if (isStored) followUp.onEntryEdited(id, name, bundle);
    else if (hasMoves) followUp.onWalkInMoves(bundle, name);
    return;
  }

  const entryId = newUuid();
  store.team.addTeams([
    {
      id: entryId,
      name,
      ...(logoUrl && { logoUrl }),
      members: members.map((member) => ({ ...member, deck: cleanMemberDeck(member.deck, integrated) })),
      captain,
      reserve: members.at(-1)?.name.trim() ? members.length - 1 : -1,
    },
  ]);
  if (saved?.link) void store.officialTeams.linkNewTeam(entryId, { id: saved.teamId, name: saved.name });
  if (reg) {
    // Who is checked in stands at the desk.
    store.team.setPresent(entryId, true);
    followUp.onRegSaved({
      teamId: reg.teamId,
      entryId,
      handles: rosterHandles(members),
      name,
      moves: bundle,
      ...(reg.link && { linkName: reg.name }),
      decks: {
        prefill: reg.decks,
        sent: members.filter((member) => member.name.trim() && canonHandle(member.handle)),
      },
    });
  } else if (hasMoves) followUp.onWalkInMoves(bundle, name);
}

function storedMember(
  { mid, name, handle, deck }: TeamDraftMember,
  integrated: IntegratedSets | null,
  isSubstitute: boolean,
): EventTeamMember | null {
  if (!name.trim()) return null;
  const account = handle.trim().replace(/^@/, '').trim().slice(0, 40);
  const beys = cleanMemberDeck(deck, integrated);
  return {
    mid: mid && !isSubstitute ? mid : newUuid(),
    name: cutText(name.trim(), 40),
    ...(account && { handle: account }),
    ...(beys.length > 0 && { deck: beys }),
  };
}

/** Moved players come off the entries they were on. Answers what the desk has to do about those teams. */
function takeFromTheirTeams(
  t: EventState,
  store: TournamentSession,
  moves: ConfirmedMove[],
  regEntries: ReadonlyMap<string, string>,
): string[] {
  const sources = new Set(moves.flatMap(({ entry }) => entry ?? []));
  return [...sources].flatMap((entry) => {
    const team = findTeam(t, entry);
    if (!team) return [];
    const leaving = moves.filter((move) => move.entry === entry).map(({ handle }) => handle);
    const kept = team.members.filter(({ handle }) => !leaving.includes(canonHandle(handle ?? '')));
    const isGone = (mid?: string) => mid !== undefined && !kept.some((member) => member.mid === mid);
    store.team.updateTeam(entry, {
      members: kept,
      ...(isGone(team.captainMid) && { captainMid: null }),
      ...(isGone(team.reserveMid) && { reserveMid: null }),
    });
    if (regEntries.has(entry)) return [];
    const who = leaving.map((handle) => `@${handle}`).join(', ');
    return [
      `Moved ${who} from ${teamLabel(t, entry)} — it has ${formatPlayerCount(kept.length)} now; add a replacement there.`,
    ];
  });
}
