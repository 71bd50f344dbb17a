/*
 * Follows one event from its creation in December through play in January to deletion and
 * restoring a year later, reading the community's public table after the steps that matter. Two
 * clocks have to agree: the mocked `Date.now` that the database asks, and the desk's own clock,
 * which runs on the hall's time plus an offset. `setDate` moves both.
 */
import { expect, test, vi } from 'vitest';
import { HARBOUR, openHall } from '../../services/backend/test/hall';
import { deskCloud } from '../../src/desk/store/context/deskCloud';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { createHall } from '../kit/deskWorld';
import { signedIn } from '../kit/signedInAs';

// Vitest hoists `vi.mock` above the imports, so the factory has to import its helper itself.
vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);
vi.mock('../../src/backend/signIn/authClient', async () => (await import('../kit/signedInAs')).mockedAuthClient());

test('an event made in December is played in January: it counts for the new season, for good', async () => {
  // The database asks this process what time it is.
  const serverClock = vi.spyOn(Date, 'now').mockReturnValue(Date.parse('2026-12-05'));
  const { backend, people } = await openHall();
  signedIn.client = people.hal;
  await backend.sql(`insert into community_members (user_id, org_id, status)
    select user_id, '${HARBOUR}', 'approved' from player_accounts`);
  // `readTable` finds the community by this slug.
  await backend.sql(`update organizations set slug = 'harbour' where id = '${HARBOUR}'`);
  const hall = createHall();
  const desk = hall.createDesk('north');
  const setDate = (day: string) => {
    const now = Date.parse(`${day}T10:00:00Z`);
    serverClock.mockReturnValue(now);
    // The offset is in minutes and worked out anew each time, because the hall's time moves on:
    // two hours ahead gives 120.
    desk.setClockWrong((now - hall.time.now()) / 60_000);
  };
  await desk.start();

  const create = (name: string, players: string[]) => {
    // One round and no top cut, so a single result completes the event.
    const id = desk.session.create(name, defaultTournamentConfig({ swissRounds: 1, topCut: 0 }));
    for (const player of players) desk.session.registerPlayer(player, player, { handle: player });
    return id;
  };
  const play = async () => {
    await desk.session.pairRound();
    // Not awaited; the five seconds that pass next let the result reach the database.
    void desk.session.enterResult(desk.session.tournament!.rounds[0]!.matches[0]!.id, 4, 1);
    await hall.pass(5000);
  };
  /** The season on the community's page, with everybody who has points there. */
  const readTable = async () => {
    const { data } = await people.visitor.rpc('public_community', { p_slug: 'harbour' });
    const { name, leaderboard } = (data as { season: { name: string; leaderboard: { handle: string }[] } }).season;
    return [name, ...leaderboard.map(({ handle }) => handle).toSorted()];
  };

  setDate('2026-12-20');
  create('Last of the Year', ['ana', 'ben']);
  await play();
  expect(await readTable()).toEqual(['Season 2026', 'ana', 'ben']);
  const id = create('New Year Cup', ['dan', 'eva']);
  await hall.pass(5000);

  setDate('2027-01-03');
  // The new year alone changes nothing: the table turns to 2027 only when the cup is played.
  expect(await readTable()).toEqual(['Season 2026', 'ana', 'ben']);
  await play();
  expect(await readTable()).toEqual(['Season 2027', 'dan', 'eva']);

  // With the clock in 2028, restoring must still give Season 2027, so the season cannot come from
  // today's date.
  setDate('2028-01-20');
  await deskCloud.deleteOrgTournament(id);
  await hall.pass(1000);
  await desk.session.syncOutcome(hall.time.now(), 1000);
  expect(await readTable()).toEqual(['Season 2026', 'ana', 'ben']);
  expect(await desk.session.restoreDeleted()).toBe(true);
  await hall.pass(5000);
  expect(await readTable()).toEqual(['Season 2027', 'dan', 'eva']);
  await backend.close();
  serverClock.mockRestore();
});
