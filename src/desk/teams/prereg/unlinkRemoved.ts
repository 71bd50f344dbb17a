import type { EventState } from '../../../engine/model/event';
import { isOutOfEvent } from '../../../engine/model/findInEvent';
import type { TournamentSession } from '../../store/deskStore';
import { eventNow } from './applyOnlineDecks';

/** The server undoes no check-in of a linked team. False when another laptop has put the entry back meanwhile. */
export async function unlinkRemoved(
  store: TournamentSession,
  t: EventState,
  { teamId, entryId }: { teamId: string; entryId: string },
): Promise<boolean> {
  if (!isOutOfEvent((await eventNow(store, t)) ?? t, entryId)) return false;
  const { status } = await store.officialTeams.refresh();
  const link = status?.links.find(({ team }) => team.id === teamId);
  if (link) await store.officialTeams.link([{ entryId: link.entryId, teamId: null }]);
  return true;
}
