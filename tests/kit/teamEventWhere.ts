import type {
  BoardNote,
  EventState,
  EventTeam,
  FinishCounts,
  TeamFormat,
  TeamNote,
} from '../../src/engine/model/event';
import { TEAM_FORMAT_3V3 } from '../../src/engine/team/teamFormatPreset';
import { eventWhere, type Story } from './eventWhere';

type TeamStory = Omit<Story, 'players'> & {
  /** The members of each team, ids and names in one: { red: 'ron rio ria' }. */
  teams: Record<string, string>;
  /** What is special about single teams. */
  records?: Record<string, Partial<EventTeam>>;
  format?: Partial<TeamFormat>;
  /**
   * The boards of a match, in order: "ron 4-1 ben" by points, "ron xs:o ben" by finishes (p is a penalty), "ron > ben"
   * given without a battle, "? 4-1 ben" with nobody named, "" not recorded.
   */
  boards?: Record<string, string[]>;
  forfeits?: Record<string, TeamNote['forfeit']>;
};

/** A folded 3v3 event as somebody would tell it, without a log. */
export function teamEventWhere(story: TeamStory): EventState & { format: TeamFormat } {
  const { teams, records = {}, format, boards = {}, forfeits = {}, ...rest } = story;
  const event = eventWhere({ players: Object.keys(teams).join(' '), phases: { first: 'rr', ko: true }, ...rest });
  const notes = Object.entries(boards).map(([matchId, lines]): [string, TeamNote] => {
    const played = lines.flatMap((line, index) => (line ? [[String(index + 1), boardOf(line)] as const] : []));
    return [matchId, { boards: Object.fromEntries(played) }];
  });
  return {
    ...event,
    format: { ...TEAM_FORMAT_3V3, ...format },
    teams: Object.fromEntries(
      Object.entries(teams).map(([id, members]) => [
        id,
        { members: members.split(' ').map((mid) => ({ mid, name: mid })), ...records[id] },
      ]),
    ),
    teamNotes: Object.fromEntries([...notes, ...Object.entries(forfeits).map(([id, forfeit]) => [id, { forfeit }])]),
  };
}

function boardOf(line: string): BoardNote {
  const [a = '', result = '', b = ''] = line.split(' ').map((word) => (word === '?' ? '' : word));
  if (result === '>') return { a, b, winner: 'a' };
  const [left = '', right = ''] = result.split(/[-:]/);
  if (result.includes('-')) return { a, b, pa: Number(left), pb: Number(right) };
  return { a, b, finA: finishesOf(left), finB: finishesOf(right) };
}

/** "xss" is one xtreme finish and two spin finishes. */
export function finishesOf(letters: string): FinishCounts {
  const count = (letter: string) => letters.split(letter).length - 1;
  const penalty = count('p');
  return { spin: count('s'), over: count('o'), burst: count('b'), xtreme: count('x'), ...(penalty > 0 && { penalty }) };
}
