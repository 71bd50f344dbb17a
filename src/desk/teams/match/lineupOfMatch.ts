import type { EventState, Side, TeamNote } from '../../../engine/model/event';
import { findTeam } from '../../../engine/model/findInEvent';
import { boardOf } from '../../../engine/team/boardRules';

/** The members a side plays, by board. */
export type Lineup = Record<Side, string[]>;

export function memberName(event: EventState, teamId: string | null, mid: string | undefined): string {
  const members = (teamId && findTeam(event, teamId)?.members) || [];
  return members.find((member) => member.mid === mid)?.name ?? '—';
}

/** Who played a side's first boards, or is named for them: only they may play the boards after. Null while one is unknown. */
export function firstBoardsOfSide(note: TeamNote | undefined, side: Side, lineupBoards: number): string[] | null {
  const mids = Array.from(
    { length: lineupBoards },
    (_, index) => boardOf(note, index + 1)?.[side] || note?.lineup?.[side][index] || '',
  );
  return mids.every(Boolean) ? mids : null;
}

/** The later lineup names more boards and changes none of those that were named before. */
export function extendsLineup(lineup: Lineup, later: Lineup): boolean {
  return (['a', 'b'] as const).every(
    (side) =>
      later[side].length > lineup[side].length && lineup[side].every((mid, index) => mid === later[side][index]),
  );
}
