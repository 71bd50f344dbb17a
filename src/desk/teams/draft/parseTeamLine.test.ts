/*
 * Feeds single lines to parseTeamLine for a roster of four rows, three players and a reserve. The
 * first table covers lines that make a team, the second those that are refused, with the exact
 * error.
 */
import { expect, test } from 'vitest';
import { parseTeamLine } from './parseTeamLine';
import { LOGO_TOO_LONG } from './teamDraft';

const long = (length: number) => 'x'.repeat(length);

test.each([
  {
    line: 'Red; Ana; Ben; Cem',
    team: { members: ['Ana', 'Ben', 'Cem'], captain: 0, reserve: -1 },
    because: 'no reserve',
  },
  { line: 'Red; Ana; *Ben; Cem; Dia', team: { captain: 1, reserve: 3 }, because: 'a full line ends with the reserve' },
  {
    line: 'Red;; Ana ;Ben; Cem; HTTPS://x.org/a.png',
    team: { logoUrl: 'HTTPS://x.org/a.png' },
    because: 'the last address is the logo',
  },
  {
    line: 'Red; https://x.org; Ben; Cem',
    team: { members: ['https://x.org', 'Ben', 'Cem'] },
    because: 'elsewhere it is a name',
  },
  {
    line: 'Red; *Ana@a.b-c_1; Ben; Cem',
    team: { members: ['Ana @a.b-c_1', 'Ben', 'Cem'] },
    because: 'a handle needs no blank',
  },
  { line: `Red; ${long(41)}; Ben; Cem`, team: { members: [long(40), 'Ben', 'Cem'] }, because: 'a player name is cut' },
])('$line: $because', ({ line, team }) => {
  const read = parseTeamLine(line, 4);
  // Fails with the parser's own message and narrows the result to a team.
  if ('error' in read) throw new Error(read.error);
  // Joins name and handle again so that a member can be expected as one string. The match below
  // compares only the fields a case lists.
  const members = read.team.members.map(({ name, handle }) => (handle ? `${name} @${handle}` : name));
  expect({ ...read.team, members }).toMatchObject(team);
});

// Lengths sit just past the limit where they can: 41 characters for a team name that may have 40.
test.each([
  ['; Ana; Ben; Cem', 'no team name'],
  [`${long(41)}; Ana; Ben; Cem`, 'team name is longer than 40 characters'],
  ['Red; A; B; C; D; E', '5 names — at most 4 (3 players + 1 reserve)'],
  ['Red; A; B', 'only 2 players — a team needs 3'],
  ['Red; *A; *B; C', 'more than one ★ captain (*)'],
  ['Red; *; B; C', 'an empty player name'],
  // One such address made every desk refuse the whole roster.
  [`Red; A; B; C; https://${long(500)}`, LOGO_TOO_LONG],
])('%s is no team', (line, error) => {
  expect(parseTeamLine(line, 4)).toEqual({ error });
});
