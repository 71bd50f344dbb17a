/*
 * Runs the official-teams part of a desk session in a test hall whose cloud answers ranking calls
 * from a script. `deskWith` takes a list of answers for each call name, starts a desk with a new
 * event and records the names called. The tests then check the resulting status, the note for the
 * organizer and how often a link was tried. Waiting is done on the hall's time, so retries need
 * `hall.pass`.
 */
import { expect, test } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import type { TopTeamsRpcResult } from '../../../backend/teams/topTeams';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';

const says = (data: object): TopTeamsRpcResult => ({ kind: 'ok', data });
const refuses = (message: string): TopTeamsRpcResult => ({ kind: 'refused', message });
const linkSays = (status: string) => says({ results: [{ entryId: 'red', status, otherEntryId: 'gone' }] });

async function deskWith(answers: Record<string, TopTeamsRpcResult[]>) {
  const calls: string[] = [];
  // Answers are used up in order and the last one stays, so a list of one answers every repeat. A
  // name without a list gets an empty ok answer.
  const callTopTeamsRpc = async (name: string) => {
    calls.push(name);
    const left = answers[name] ?? [];
    return (left.length > 1 ? left.shift() : left[0]) ?? says({});
  };
  const hall = createHall({ cloud: { ...createMemoryCloud(() => 1).cloud, callTopTeamsRpc } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  return { hall, desk, calls };
}

test.each([
  {
    answers: [refuses('unknown event'), says({ ranked: true })],
    status: { ranked: true },
    because: 'uploaded, then read',
  },
  { answers: [refuses(' Not Authorized ')], status: null, because: 'this account is no staff of the event' },
  { answers: [{ kind: 'unavailable' as const }], status: null, because: 'an older server has no ranking' },
  { answers: [{ kind: 'error' as const, message: 'x' }], status: undefined, because: 'a failed reading says nothing' },
])('the state of the ranking: $because', async ({ answers, status }) => {
  const { desk } = await deskWith({ team_event_status: answers });
  await desk.session.officialTeams.load();
  const { topTeams } = desk.session;
  // `toMatchObject` needs an object, so the two empty states are compared directly: null for read
  // without a ranking, undefined for never read.
  if (status) expect(topTeams.status).toMatchObject(status);
  else expect(topTeams.status).toBe(status);
  expect(topTeams).toMatchObject({ loading: false, offline: status === undefined });
});

test('a team whose entry was taken off the list is linked to its new one', async () => {
  const { hall, desk } = await deskWith({ link_official_teams: ['team_linked_elsewhere', 'linked'].map(linkSays) });
  desk.session.team.makeTeamEvent();
  desk.session.team.addTeams([{ id: 'gone', name: 'Red', members: [] }]);
  // Being off the list makes `gone` an entry whose link may be moved. That turns the first answer
  // into a second try instead of a final no.
  desk.session.team.removeBeforeStart('gone');
  // Not awaited yet: the promise waits on timers that run only when the hall's time is moved on.
  // The four waits add up to 8000 ms, within the 10,000 passed below.
  const linking = desk.session.officialTeams.linkNewTeam('red', { id: 't', name: 'Red' });
  await hall.pass(10_000);
  expect(await linking).toBe(true);
});

// Only `not_a_team_entry` is worth another try here, up to four in all. In the third case no entry
// was taken off, so the same answer that led to a move above ends after one try.
test.each([
  { answers: ['not_a_team_entry', 'not_a_team_entry', 'linked'], tries: 3, note: /^Linked to the saved team “Red”/ },
  { answers: ['not_a_team_entry'], tries: 4, note: /^Not linked yet/ },
  { answers: ['team_linked_elsewhere'], tries: 1, note: /already another entry here/ },
  { answers: ['some_new_word'], tries: 1, note: /^Not linked \(some new word\)\.$/ },
])('a new team is linked once the server knows it: $answers', async ({ answers, tries, note }) => {
  const { hall, desk, calls } = await deskWith({ link_official_teams: answers.map(linkSays) });
  const linking = desk.session.officialTeams.linkNewTeam('red', { id: 't', name: 'Red' });
  await hall.pass(10_000);
  expect(await linking).toBe(answers.at(-1) === 'linked');
  expect(calls.filter((name) => name === 'link_official_teams')).toHaveLength(tries);
  expect(desk.session.topTeams.note).toMatch(note);
});
