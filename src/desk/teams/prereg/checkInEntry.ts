import type { RegisteredTeam } from '../../../backend/teamRegistrations';
import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import type { PartsIndex } from '../../../gear/partsIndex';
import { canonHandle } from '../../../shared/canonHandle';
import type { TournamentSession } from '../../store/deskStore';
import { deckHasParts } from '../draft/memberDecks';
import { lineupFromEntry } from '../draft/teamMembers';
import { applyOnlineDecks } from './applyOnlineDecks';

type CheckIn = {
  t: EventState;
  store: TournamentSession;
  index: PartsIndex;
  registration: RegisteredTeam;
  entryId: string;
  /** "T7" */
  label: string;
};

/** Tells the server that a team which signed up online is this entry of the Teams list. Answers what to show. */
export async function checkInEntry({ t, store, index, registration, entryId, label }: CheckIn) {
  const { team } = registration;
  const members = findTeam(t, entryId)?.members ?? [];
  const handlesOf = (of: typeof members) => [
    ...new Set(of.map(({ handle }) => canonHandle(handle ?? '')).filter(Boolean)),
  ];
  const result = await store.eventTeams.checkin(team.id, entryId, handlesOf(members), {
    lineup: lineupFromEntry(t, entryId),
    deskDecked: handlesOf(members.filter(({ deck }) => deckHasParts(deck))),
  });
  const { status } = store.topTeams;
  if (status?.canEdit && !status.links.some((link) => link.entryId === entryId)) {
    void store.officialTeams.linkNewTeam(entryId, { id: team.id, name: team.name });
  }
  const decks = await applyOnlineDecks({ store, t, entryId, result, index });
  if (result.conflicts.length === 0) return { ok: true, text: `${team.name} checked in as ${label} ✓${decks}` };
  const who = result.conflicts.map((one) => `@${one.handle} (on ${one.team})`).join(', ');
  return {
    ok: false,
    text: `${team.name} is checked in as ${label} — but ${who} could not be put on its lineup.${decks}`,
  };
}
