import { listOf, rowsOf, textOf } from '../../../backend/client/request';
import type { PageTexts } from '../../../platform/pageStorage';

/** A registered team that plays as an entry of the event, and the players who come to it from other teams. */
type UnsentCheckin = { entryId: string; team: string; move: string[] };

/** Check-ins that the server has not taken yet. They outlive the page: somebody was told to try again. */
export function createUnsentCheckins(local: PageTexts, eventId: string) {
  const key = `kvt_unsent_checkins:${eventId}`;
  let unsent = readUnsent(local.get(key));

  function change(next: UnsentCheckin[]) {
    unsent = next;
    local.set(key, next.length > 0 ? JSON.stringify(next) : null);
  }

  return {
    getAll: (): readonly UnsentCheckin[] => unsent,
    ofEntry: (entryId: string) => unsent.find((one) => one.entryId === entryId),
    remember: (next: UnsentCheckin) => change([...unsent.filter(({ entryId }) => entryId !== next.entryId), next]),
    forgetEntry: (id: string) => change(unsent.filter(({ entryId }) => entryId !== id)),
    forgetTeam: (id: string) => change(unsent.filter(({ team }) => team !== id)),
  };
}

function readUnsent(stored: string | null): UnsentCheckin[] {
  try {
    return rowsOf(JSON.parse(stored ?? '[]')).map(({ entryId, team, move }) => ({
      entryId: textOf(entryId) ?? '',
      team: textOf(team) ?? '',
      move: listOf<string>(move),
    }));
  } catch {
    return [];
  }
}
