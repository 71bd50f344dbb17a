import { expect, test, vi } from 'vitest';
import { openHall } from '../../services/backend/test/hall';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { createHall } from '../kit/deskWorld';
import { signedIn } from '../kit/signedInAs';

vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);
vi.mock('../../src/backend/signIn/authClient', async () => (await import('../kit/signedInAs')).mockedAuthClient());

test('a corrected result reaches the public ranking of teams, one that met a lock when it is opened again', async () => {
  const { backend, people } = await openHall();
  signedIn.client = people.hal;
  await backend.sql(`insert into profiles (user_id, role) values ($1, 'admin')`, [people.hal.userId]);
  const hall = createHall();
  const desk = hall.createDesk('north');
  // The ranking is that of the server's year.
  desk.setClockWrong((Date.now() - hall.time.now()) / 60_000);
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team, officialTeams } = desk.session;
  await team.convertToTeams({ size: 3, koOnly: true });
  team.addTeams(
    ['Ash', 'Bay', 'Cod', 'Dew', 'Elk', 'Fir', 'Gem', 'Hay'].map((name) => ({ name, members: [{ name: 'One' }] })),
  );
  await hall.pass(5000);
  const entries = desk.session.tournament!.players.map(({ id, displayName: name }) => ({ id, name }));
  await officialTeams.create(entries.map(({ id, name }) => ({ entryId: id, name, members: [] })));

  expect(await team.startStraightKnockout(entries.map(({ id }) => id))).toBeNull();
  const rounds = () => desk.session.tournament!.rounds;
  const playAll = () => {
    for (const { id, status } of rounds().flatMap((round) => round.matches)) {
      if (status !== 'final') team.setResult(id, 2, 0);
    }
  };
  for (const _round of ['quarterfinals', 'semifinals']) {
    playAll();
    expect(await team.advanceKnockout()).toBeNull();
  }
  playAll();
  await desk.session.crownChampion(desk.session.knockoutChampion!);

  const bronze = rounds().find(({ bracket }) => bracket === 'bronze')!.matches[0]!;
  const both = [bronze.playerAId, bronze.playerBId].map((entry) => entries.find(({ id }) => id === entry)!.name);
  /** The two who played for the third place, the better one first. */
  const ranked = async () => {
    await hall.settle();
    const { data } = await people.visitor.rpc('public_leaderboard', { p_metric: 'teams' });
    return (data as { rows: { name: string }[] }).rows.map(({ name }) => name).filter((name) => both.includes(name));
  };
  const turned = both.toReversed();
  expect(await ranked()).toEqual(both);
  team.setResult(bronze.id, 1, 2);
  expect(await ranked()).toEqual(turned);

  await backend.sql(`update team_events set locked_from = now() - interval '1 minute'`);
  team.setResult(bronze.id, 2, 1);
  expect(await ranked()).toEqual(turned);
  expect(desk.session.topTeams.record.state).toBe('locked');
  expect(await officialTeams.reopenResults()).toBe(true);
  expect(await ranked()).toEqual(both);
  await backend.close();
});
