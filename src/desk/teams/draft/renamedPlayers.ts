import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import type { TeamDraft } from './teamDraft';

/** A row whose name changed although its player stands on a board: nobody but the organizer knows what that means. */
export type RenamedPlayer = { row: number; mid: string; before: string; now: string };

export function renamedPlayers(event: EventState, { id, members }: TeamDraft): RenamedPlayer[] {
  const stored = id ? (findTeam(event, id)?.members ?? []) : [];
  const boards = Object.values(event.teamNotes ?? {}).flatMap((note) => Object.values(note.boards ?? {}));
  const hasPlayed = new Set(boards.flatMap(({ a, b }) => [a, b]));
  return members.flatMap(({ mid, name }, row) => {
    const before = stored.find((member) => member.mid === mid)?.name;
    const now = name.trim();
    return mid && before && now && before !== now && hasPlayed.has(mid) ? [{ row, mid, before, now }] : [];
  });
}
