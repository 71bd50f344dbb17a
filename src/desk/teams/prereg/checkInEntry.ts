import type { EventTeams, RegisteredTeam } from '../../../backend/teams/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import type { PartsIndex } from '../../../gear/partsIndex';
import { canonHandle } from '../../../shared/canonHandle';
import type { TournamentSession } from '../../store/deskStore';
import { deckHasParts } from '../draft/memberDecks';
import { lineupFromEntry } from '../draft/teamMembers';
import { applyOnlineDecks, eventNow } from './applyOnlineDecks';
import { movedByDesk } from './onlineSeats';

type Desk = {
  t: EventState;
  store: TournamentSession;
  index: PartsIndex;
  /** The sign-ups as they were last read. */
  registered: EventTeams | null;
};
type SendLineup = Desk & {
  teamId: string;
  entryId: string;
  /** Handles that come from other teams. */
  move?: string[];
  /** Handles whose deck was settled when their lineup was sent before. */
  seated?: string[];
};

/** The registered team plays with the entry's lineup from now on; members without a deck get theirs from online. */
export async function sendLineup({ t, store, index, teamId, entryId, move = [], seated, registered }: SendLineup) {
  const event = (await eventNow(store, t)) ?? t;
  const members = findTeam(event, entryId)?.members ?? [];
  const handlesOf = (of: typeof members) => [
    ...new Set(of.map(({ handle }) => canonHandle(handle ?? '')).filter(Boolean)),
  ];
  const result = await store.eventTeams.checkin(teamId, entryId, handlesOf(members), {
    move: [...move, ...movedByDesk(registered)],
    lineup: lineupFromEntry(event, entryId),
    deskDecked: handlesOf(members.filter(({ deck }) => deckHasParts(deck))),
  });
  return { ...result, deckText: await applyOnlineDecks({ store, t, entryId, result, index, seated }) };
}

type CheckIn = Desk & { registration: RegisteredTeam; entryId: string; /** "T7" */ label: string };

/** Tells the server that a team which signed up online is this entry of the Teams list. Answers what to show. */
export async function checkInEntry({ registration: { team }, entryId, label, ...desk }: CheckIn) {
  const { topTeams, officialTeams } = desk.store;
  const { conflicts, deckText } = await sendLineup({ ...desk, teamId: team.id, entryId });
  if (topTeams.status?.canEdit && !topTeams.status.links.some((link) => link.entryId === entryId)) {
    void officialTeams.linkNewTeam(entryId, { id: team.id, name: team.name });
  }
  if (conflicts.length === 0) return { ok: true, text: `${team.name} checked in as ${label} ✓${deckText}` };
  const who = conflicts.map((one) => `@${one.handle} (on ${one.team})`).join(', ');
  const text = `${team.name} is checked in as ${label} — but ${who} could not be put on its lineup.${deckText}`;
  return { ok: false, text };
}
