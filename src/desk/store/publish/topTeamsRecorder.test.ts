import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import type { TopTeamsRpcResult } from '../../../backend/teams/topTeams';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { DeskCloud } from '../context/deskCloud';
import { TOP_TEAMS_GAVE_UP_TEXT, TOP_TEAMS_RETRYING_TEXT } from './failureBanner';

const says = (data: object): TopTeamsRpcResult => ({ kind: 'ok', data });

/** A final of two teams is played and crowned; `seconds` are those after it at which the result was sent. */
async function crowned(answer: TopTeamsRpcResult) {
  const seconds: number[] = [];
  const callTopTeamsRpc = vi.fn<DeskCloud['callTopTeamsRpc']>(async () => {
    seconds.push((hall.time.now() - start) / 1000);
    return answer;
  });
  const hall = createHall({ cloud: { ...createMemoryCloud(() => 1).cloud, callTopTeamsRpc } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  await team.convertToTeams({ size: 3, koOnly: true });
  team.addTeams(['Red', 'Blue'].map((name) => ({ name, members: [{ name: `${name} One`, handle: `@${name}` }] })));
  await hall.pass(5000);
  const teams = desk.session.tournament!.players.map((player) => player.id);
  expect(await team.startKnockout(teams)).toBeNull();
  const final = desk.session.tournament!.rounds.at(-1)!.matches[0]!.id;
  void team.setResult(final, 2, 0);
  const start = hall.time.now();
  await desk.session.crownChampion(desk.session.knockoutChampion!);
  await hall.settle();
  return { hall, desk, final, seconds, callTopTeamsRpc };
}

test('a team result is saved at once, and again after a correction', async () => {
  const { hall, desk, final, callTopTeamsRpc } = await crowned(says({ recorded: true }));
  expect(desk.session.topTeams.record).toMatchObject({ state: 'saved' });
  expect(callTopTeamsRpc.mock.lastCall![1]).toMatchObject({
    p_rows: [
      { name: 'Red', placement: 1, boardDiff: 2, roster: [{ handle: 'red' }] },
      { name: 'Blue', placement: 2 },
    ],
    p_team_size: 3,
    p_event_date: '2026-03-07',
  });
  await hall.pass(60_000);
  expect(callTopTeamsRpc).toHaveBeenCalledOnce();
  void desk.session.team.setResult(final, 2, 1);
  await hall.settle();
  expect(callTopTeamsRpc).toHaveBeenCalledTimes(2);

  // Taken back before an answer came: the server may have the one or the other.
  callTopTeamsRpc.mockResolvedValueOnce({ kind: 'error', message: 'offline' });
  for (const lost of [0, 1]) {
    void desk.session.team.setResult(final, 2, lost);
    await hall.settle();
  }
  expect(callTopTeamsRpc).toHaveBeenCalledTimes(4);
  expect(desk.session.topTeams.record.state).toBe('saved');
});

test('a server that has not seen everything is asked six times, then by the banner’s clock', async () => {
  const { hall, desk, seconds } = await crowned(says({ reason: 'behind' }));
  expect(desk.session.topTeams.record).toEqual({ state: 'behind', tries: 1 });
  await hall.pass(93_000);
  expect(seconds).toEqual([0, 3, 9, 21, 45, 93]);
  expect(desk.session.statsWriteFailed).toBe(TOP_TEAMS_RETRYING_TEXT);
  await hall.pass(3_600_000);
  expect(seconds.slice(6)).toEqual([113, 153, 233, 393, 693, 993, 1293, 1593, 1893, 2193]);
  expect(desk.session.statsWriteFailed).toBe(TOP_TEAMS_GAVE_UP_TEXT);
});

test.each<{ answer: TopTeamsRpcResult; state: string }>([
  { answer: { kind: 'unavailable' }, state: 'unavailable' },
  { answer: { kind: 'refused', message: 'Not authorized.' }, state: 'not_staff' },
  { answer: says({ reason: 'unverified' }), state: 'unverified' },
  { answer: says({ locked: true, locked_from: '2026-03-07' }), state: 'locked' },
])('$state is an answer: nothing is tried again', async ({ answer, state }) => {
  const { hall, desk, seconds } = await crowned(answer);
  await hall.pass(600_000);
  expect(seconds).toEqual([0]);
  expect(desk.session.topTeams.record?.state).toBe(state);
  expect(desk.session.statsWriteFailed).toBeNull();
});
