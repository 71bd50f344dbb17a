import type { EventState } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import type { TeamDraft, TeamDraftMember } from './teamDraft';

const isSameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

/**
 * Boards and awards hang on a player, not on a row: the reserve who is typed into the row of somebody who left is still
 * the reserve.
 */
export function withKnownPlayers(event: EventState, draft: TeamDraft): TeamDraft {
  const stored = (draft.id && findTeam(event, draft.id)?.members) || [];
  const isUnchanged = (row: TeamDraftMember) =>
    stored.some(({ mid, name }) => mid === row.mid && isSameName(name, row.name));
  const taken = new Set(draft.members.filter(isUnchanged).map(({ mid }) => mid));
  const moved = new Map<TeamDraftMember, string>();
  for (const row of draft.members) {
    const known = stored.find(({ mid, name }) => !taken.has(mid) && isSameName(name, row.name));
    if (!known || isUnchanged(row)) continue;
    taken.add(known.mid);
    moved.set(row, known.mid);
  }
  const members = draft.members.map((row) => {
    const mid = moved.get(row);
    if (mid) return { ...row, mid };
    const { mid: _somebodyElses, ...newcomer } = row;
    return taken.has(row.mid) && !isUnchanged(row) ? newcomer : row;
  });
  return { ...draft, members };
}
