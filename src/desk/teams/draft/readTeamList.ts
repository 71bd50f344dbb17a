/*
 * Gives each non-blank line of a pasted text its own result, in the pasted order: the parsed team,
 * or the reason why that line was refused.
 */
import type { EventState } from '../../../engine/model/event';
import type { NewTeam } from '../../store/actions/team/teamRoster';
import { parseTeamLine } from './parseTeamLine';
import { teamNamesIn } from './teamMembers';

export type PastedTeam = { text: string } & ({ team: NewTeam } | { error: string });

/** A team a line; two teams of one name could not be told apart. */
export function readTeamList(event: EventState, text: string, size: number): PastedTeam[] {
  const onRoster = teamNamesIn(event);
  const inList = new Set<string>();
  const lines = text
    .split(/\r\n|[\r\n]/)
    .map((line) => line.trim())
    .filter(Boolean);
  return lines.map((line): PastedTeam => {
    const read = parseTeamLine(line, size);
    if ('error' in read) return { text: line, ...read };
    const name = read.team.name.toLowerCase();
    if (onRoster.has(name)) return { text: line, error: 'a team with this name is already on the roster' };
    if (inList.has(name)) return { text: line, error: 'this team name appears twice in the list' };
    // Reached by accepted lines alone, so with "Red" pasted twice the first passes and the second
    // is refused, while a line that failed earlier reserves no name.
    inList.add(name);
    return { text: line, ...read };
  });
}
