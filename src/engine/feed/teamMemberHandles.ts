import { canonHandle } from '../../shared/canonHandle';
import { compareTexts } from '../../shared/compareTexts';
import type { EventState } from '../model/event';
import { isTeamEvent } from '../model/findInEvent';

/** The accounts on the rosters of a team event, each once and in order; none in a 1v1 event. */
export function teamMemberHandles(event: EventState): string[] {
  if (!isTeamEvent(event)) return [];
  const members = Object.values(event.teams ?? {}).flatMap((team) => team.members);
  const handles = new Set(members.map(({ handle = '' }) => canonHandle(handle)));
  handles.delete('');
  return [...handles].sort(compareTexts);
}
