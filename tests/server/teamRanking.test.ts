/*
 * An event of eight teams is played to the crown on one desk, and what the public sees of it is
 * then read through the visitor's client. The setup returns the desk, the teams' entries, the
 * match for third place and a reader for the ranking. The tests change a result, or delete and
 * restore the whole event, and compare the ranking before and after. Locks are set straight in the
 * database. Each test builds its own backend and closes it at its end.
 */
import { expect, test, vi } from 'vitest';
import { openHall } from '../../services/backend/test/hall';
import { confirmTeamAward } from '../../src/backend/players/playerAwards';
import type { PublicProfile } from '../../src/backend/players/publicProfile';
import { deskCloud } from '../../src/desk/store/context/deskCloud';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { createHall } from '../kit/deskWorld';
import { signedIn } from '../kit/signedInAs';

vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);
vi.mock('../../src/backend/signIn/authClient', async () => (await import('../kit/signedInAs')).mockedAuthClient());

/** Harbour's organizer, who is an administrator, too, has crowned an event of eight official teams. */
async function playTeamCup() {
  const { backend, people } = await openHall();
  // The client has to be in place before the desk starts, since the mocked modules take the
  // signed-in person from here.
  signedIn.client = people.hal;
  await backend.sql(`insert into profiles (user_id, role) values ($1, 'admin')`, [people.hal.userId]);
  const hall = createHall();
  const desk = hall.createDesk('north');
  // The ranking is that of the server's year.
  desk.setClockWrong((Date.now() - hall.time.now()) / 60_000);
  // The clock is set before the start, so that the event is created on the server's date. The gap
  // in milliseconds divided by 60,000 gives minutes: a hall that is one hour behind makes 60.
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team, officialTeams } = desk.session;
  await team.convertToTeams({ size: 3, koOnly: true });
  team.addTeams(
    ['Ash', 'Bay', 'Cod', 'Dew', 'Elk', 'Fir', 'Gem', 'Hay'].map((name) => ({ name, members: [{ name: 'One' }] })),
  );
  await hall.pass(5000);
  const entries = desk.session.tournament!.players.map(({ id, displayName: name }) => ({ id, name }));
  // Official teams are tied to the event by the ids of its entries, so the entries have to exist
  // first.
  await officialTeams.create(entries.map(({ id, name }) => ({ entryId: id, name, members: [] })));

  expect(await team.startStraightKnockout(entries.map(({ id }) => id))).toBeNull();
  // Read anew at each call, because advancing adds rounds to the tournament.
  const rounds = () => desk.session.tournament!.rounds;
  const playAll = () => {
    // Walks all rounds but skips what is final, so it can be called after each advance. Side A
    // wins every match 2:0.
    for (const { id, status } of rounds().flatMap((round) => round.matches)) {
      if (status !== 'final') void team.setResult(id, 2, 0);
    }
  };
  // Eight teams leave four, then two: two advances. The call after the loop plays what the second
  // one added, the final and the match for third place.
  for (const _round of ['quarterfinals', 'semifinals']) {
    playAll();
    expect(await team.advanceKnockout()).toBeNull();
  }
  playAll();
  await desk.session.crownChampion(desk.session.knockoutChampion!);
  await hall.settle();

  return {
    backend,
    people,
    hall,
    desk,
    entries,
    bronze: rounds().find(({ bracket }) => bracket === 'bronze')!.matches[0]!,
    async readRanking() {
      // Results are entered without being awaited. Settling first lets them reach the server
      // before the ranking is read.
      await hall.settle();
      const { data } = await people.visitor.rpc('public_leaderboard', { p_metric: 'teams' });
      return (data as { rows: { name: string; points: number }[] }).rows;
    },
  };
}

test('a corrected result reaches the public ranking of teams, one that met a lock when it is opened again', async () => {
  const { backend, desk, entries, bronze, readRanking } = await playTeamCup();
  const { team, officialTeams } = desk.session;
  // Side A won the match for third place 2:0, so the pair is already in the order of the ranking.
  const both = [bronze.playerAId, bronze.playerBId].map((entry) => entries.find(({ id }) => id === entry)!.name);
  /** The two who played for the third place, the better one first. */
  const ranked = async () => (await readRanking()).map(({ name }) => name).filter((name) => both.includes(name));
  // toReversed returns a copy, so both keeps the first order for the later checks.
  const turned = both.toReversed();
  expect(await ranked()).toEqual(both);
  void team.setResult(bronze.id, 1, 2);
  expect(await ranked()).toEqual(turned);

  // A lock that began a minute ago is already in force for the next correction.
  await backend.sql(`update team_events set locked_from = now() - interval '1 minute'`);
  void team.setResult(bronze.id, 2, 1);
  // The desk has 2:1 by now, but the ranking keeps the order of the 1:2 that came before the lock.
  expect(await ranked()).toEqual(turned);
  expect(desk.session.topTeams.record.state).toBe('locked');
  // Nothing is entered again: the 2:1 that met the lock is what now reaches the ranking.
  expect(await officialTeams.reopenResults()).toBe(true);
  expect(await ranked()).toEqual(both);
  await backend.close();
});

test('a deleted team event counts nowhere; restored, it counts as before, and its results are open again', async () => {
  const { backend, people, hall, desk, readRanking } = await playTeamCup();
  const id = desk.session.tournament!.id;
  const rookie = { handle: 'ana', award: 'rookie', value: 3, provisional: false, rulesVersion: 1, on: true };
  await confirmTeamAward({ tournamentId: id, ...rookie });
  await backend.sql(`update team_events set locked_from = now() - interval '1 minute'`);
  // The lock was set behind the desk's back, so the desk has to read it anew.
  await desk.session.officialTeams.refresh();
  const read = async () => {
    const { data } = await people.visitor.rpc('public_profile', { p_handle: 'ana' });
    return { ranking: await readRanking(), awards: (data as PublicProfile).other_awards };
  };
  const before = await read();
  // An empty object matches any row, so this checks that there are eight of them. Their content is
  // compared below, against this same reading.
  expect(before).toMatchObject({ ranking: Array(8).fill({}), awards: [{ t: id, k: 'rookie' }] });

  await deskCloud.deleteOrgTournament(id);
  await hall.pass(1000);
  await desk.session.syncOutcome(hall.time.now(), 1000);
  expect(desk.session.deletedInCloud).not.toBeNull();
  expect(await read()).toEqual({ ranking: [], awards: [] });

  expect(await desk.session.restoreDeleted()).toBe(true);
  await hall.pass(5000);
  expect(await read()).toEqual(before);
  const { status, record } = desk.session.topTeams;
  // All eight links are back, and the lock set above is gone.
  expect([status?.links.length, status?.locked, record.state]).toEqual([8, false, 'saved']);
  await backend.close();
});
