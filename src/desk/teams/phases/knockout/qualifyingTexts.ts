/*
 * Words the way from the first phase into the knockout: who qualifies, what is still to be played
 * and which ties need a decision. The functions take the event and turn it into sentences without
 * changing it. Each splits on whether the first phase is a Swiss, with one table and one line, or
 * groups, with a line in each.
 */
import type { TeamEvent } from '../../../../engine/model/event';
import { inertBoardDiffMatters } from '../../../../engine/team/rankChain';
import { DEFAULT_KNOCKOUT_SIZE } from '../../../../engine/team/teamFormatPreset';
import { groupLetter } from '../../../../engine/team/groupLetter';
import { isTeamSwiss } from '../../../../engine/team/teamGroups';
import type { TeamStandingsEntry } from '../../../../engine/team/teamStandings';
import { ordinal } from '../../../../shared/ordinal';
import { plural } from '../../../../shared/texts';
import type { FirstPhaseProgress } from '../firstPhaseProgress';
import { finalSeriesNote } from './finalSeries';

export const firstPhaseTab = (event: TeamEvent) => (isTeamSwiss(event) ? 'Swiss' : 'Groups');

/**
 * The default steps in only when no size is set, and plan and tie texts share it so that they name
 * the same line.
 */
const koSizeOf = ({ format }: TeamEvent) => format.koSize ?? DEFAULT_KNOCKOUT_SIZE;

/**
 * Used for groups alone, since a Swiss is seeded straight from its table. The last sentence covers
 * each advance count other than 1 and 2.
 */
function seedingText({ format: { advance } }: TeamEvent): string {
  if (advance === 1) return 'Group winners are seeded by the overall ranking.';
  if (advance === 2) {
    return 'Group winners meet runners-up from other groups, and two teams from the same group sit in opposite halves — they can only meet in the final.';
  }
  return 'Group winners meet lower-placed teams from other groups, and two teams from the same group never meet in round 1.';
}

/** Who goes through, how they are seeded, and how long a match lasts. */
export function knockoutPlanText(event: TeamEvent): string {
  const size = koSizeOf(event);
  // The pairs are worded from both ends of the table: a size of 8 gives 1st v 8th, 2nd v 7th.
  const who = isTeamSwiss(event)
    ? `Top ${size} of the Swiss table, seeded by it: 1st v ${ordinal(size)}, 2nd v ${ordinal(size - 1)}, …`
    : `Top ${event.format.advance} of each group, knockout of ${size}. ${seedingText(event)}`;
  return `${who} Single elimination, first to ${event.format.toWin} boards${finalSeriesNote(event)}; the 3rd-place match is added at the semifinals.`;
}

/** What is still missing before the table is final; the start asks with it, too. */
export function unfinishedText(event: TeamEvent, { rounds, total, unfinished }: FirstPhaseProgress): string | null {
  const kind = isTeamSwiss(event) ? 'Swiss' : 'group';
  // Open matches are reported before missing rounds. With 3 of 5 rounds played and all their
  // matches final, the second text comes; with all rounds there as well, the answer is null.
  if (unfinished.length > 0)
    return `${plural(unfinished.length, `${kind} match is`, `${kind} matches are`)} not final yet.`;
  return rounds.length < total ? `Only ${rounds.length} of ${plural(total, 'round')} were played.` : null;
}

/** The tie that runs through the last place of a group which leads on. */
export function lineTieText(
  event: TeamEvent,
  { group, rows, open }: { group: number; rows: TeamStandingsEntry[]; open: boolean },
  isComplete: boolean,
): string {
  const isSwiss = isTeamSwiss(event);
  const size = koSizeOf(event);
  // A decided tie only gets a note of how it was settled; the group letter is read for groups
  // alone.
  if (!open) {
    const line = isSwiss ? `The top-${size} line` : `Group ${groupLetter(group)}'s qualifying line`;
    return `${line} was decided by the TO (▲▼ to change it).`;
  }
  const line = isSwiss
    ? `Tied across the top-${size} line`
    : `Group ${groupLetter(group)}: tied across the qualifying line`;
  // Explains teams that look different in the table yet count as tied: their board difference
  // comes after point difference in a way that leaves it without effect.
  const but = inertBoardDiffMatters(event.format, rows)
    ? ` but board difference (not counted after point difference in this event — set the tiebreak order on the ${firstPhaseTab(event)} tab to make it count)`
    : '';
  // Until the first phase is complete the tie may still dissolve, hence the words "so far".
  return `${line} — the same on everything${but}${isComplete ? '' : ' so far'}. TO decides — put them in order with ▲▼ before you start.`;
}
