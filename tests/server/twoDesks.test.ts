/*
 * Two simulated laptops, signed in as the same organizer, work on one event through a real test
 * backend and must end up with the same state. Each test creates its own hall and desks, acts on
 * one or both, lets simulated time pass so that changes travel, and compares a printout of the two
 * sessions. The backend and its adjustable free space are shared by the whole file, so events of
 * earlier tests stay in the database.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { testBackend, type TestBackend } from '../../services/backend/test/testBackend';
import { deskCloud } from '../../src/desk/store/context/deskCloud';
import type { TeamEvent } from '../../src/engine/model/event';
import { findEntry } from '../../src/engine/model/findInEvent';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { teamKnockoutSeeds } from '../../src/engine/team/teamKnockoutSeeds';
import { createHall, type Desk } from '../kit/deskWorld';
import { signedIn } from '../kit/signedInAs';

vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);
vi.mock('../../src/backend/signIn/authClient', async () => (await import('../kit/signedInAs')).mockedAuthClient());

let backend: TestBackend;
/**
 * An object and not a plain number, so that a test can change the free space while the backend
 * runs: freeBytes reads it at each call.
 */
const disk = { free: Infinity };
beforeAll(async () => {
  backend = await testBackend({ freeBytes: () => disk.free });
  signedIn.client = await backend.signedUp('organizer');
});
afterAll(() => backend.close());

/** Everything that two screens must agree on. */
function print({ session }: Desk) {
  const event = session.tournament!;
  // Names make a failed comparison readable. An id without an entry is printed as it is, and no id
  // as a dash.
  const name = (id: string | null) => (id ? (findEntry(event, id)?.displayName ?? id) : '—');
  return {
    roster: event.players.map((player) => [player.displayName, player.droppedRound ?? null]),
    rounds: event.rounds.map((round) => [
      round.stage,
      round.bracket ?? null,
      round.roundNumber,
      round.matches.map(
        (match) =>
          `${name(match.playerAId)} ${match.pointsA}:${match.pointsB} ${name(match.playerBId)} ${match.status}`,
      ),
    ]),
    ranked: session.ranked.map((row) => name(row.playerId)),
    champion: name(session.championId),
    audit: session.audit.map((record) => record.detail),
  };
}

function finishRound(desk: Desk, matches = desk.session.tournament!.rounds.at(-1)!.matches) {
  // Byes and final matches are skipped, so a list may include rounds that are already played. Side
  // A wins the others 4:1. The results aren't awaited here: callers let time pass or await a later
  // step.
  for (const match of matches) {
    if (match.isBye || match.status === 'final') continue;
    desk.session.deskDelta(match.id, { side: 'a', finish: 'xtreme' });
    void desk.session.enterResult(match.id, 4, 1);
  }
}

test('two laptops run one event to the crown, one of them offline for a round', async () => {
  const hall = createHall();
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();

  const id = north.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 3, topCut: 4 }));
  await north.session.registerPlayers(['Ana', 'Ben', 'Cem', 'Dia', 'Eva'].map((displayName) => ({ displayName })));
  await hall.pass(5000);
  expect((await south.session.listCloud()).map((event) => event.name)).toEqual(['Friday Cup']);
  expect(await south.session.openCloud(id)).toBe('ok');
  // Five players from north and three from south make the eight that north must see.
  await south.session.registerPlayers(['Fay', 'Gil', 'Hal'].map((displayName) => ({ displayName })));
  await hall.pass(5000);
  expect(north.session.tournament!.players).toHaveLength(8);

  expect(await north.session.pairRound()).toBeUndefined();
  await hall.pass(16_000);
  finishRound(north);
  await hall.pass(16_000);
  // Round 2 is paired on the laptop that didn't enter the results of round 1, so it depends on
  // their having arrived.
  expect(await south.session.pairRound()).toBeUndefined();
  await hall.pass(16_000);
  expect(print(south)).toEqual(print(north));

  await south.setOnline(false);
  // Eight players make four matches. North finishes the first two online and south the last two
  // offline, so no match gets a result from both sides.
  const { matches } = north.session.tournament!.rounds[1]!;
  finishRound(north, matches.slice(0, 2));
  finishRound(south, matches.slice(2));
  await hall.pass(60_000);
  await south.setOnline(true);
  await hall.pass(20_000);
  expect(print(south)).toEqual(print(north));
  // Two laptops could also agree on a round that is half played. This makes sure that the results
  // from both of them got through.
  expect(
    north.session.tournament!.rounds.flatMap((round) => round.matches).every((match) => match.status === 'final'),
  ).toBe(true);

  // Both press "Pair" in the same moment: one round 3 exists, and the other laptop's is reported.
  await Promise.all([north.session.pairRound({ force: true }), south.session.pairRound({ force: true })]);
  await hall.pass(20_000);
  expect(print(south)).toEqual(print(north));
  // Without this, the comparison above would also pass if both laptops held the same two versions
  // of round 3.
  expect(north.session.tournament!.rounds).toHaveLength(3);
  finishRound(south);
  await hall.pass(20_000);

  expect(await north.session.startTopCut()).toBeNull();
  await hall.pass(20_000);
  // South plays the semifinals that north has started, and south advances as well: each step
  // builds on what the other laptop sent.
  finishRound(south);
  expect(await south.session.advanceKnockout()).toBeNull();
  await hall.pass(20_000);
  // The last two rounds are taken, so that a match for third place is played along with the final.
  // Anything already final in them is skipped.
  finishRound(
    north,
    north.session.tournament!.rounds.slice(-2).flatMap((round) => round.matches),
  );
  expect(await north.session.crownChampion(north.session.knockoutChampion!)).toBeNull();
  await hall.pass(20_000);
  expect(print(south)).toEqual(print(north));
  expect(south.session.completed).toBe(true);
  // There is no condition because this is the first test, and its event is still the only one in
  // the backend. A test put before it that creates events would break this.
  const [row] = await backend.sql<{ snapshot: { championId?: string } }>('select snapshot from tournaments');
  // The server's snapshot only has to contain the champion's name somewhere. The name is looked up
  // on south, which didn't do the crowning.
  expect(JSON.stringify(row!.snapshot)).toContain(
    findEntry(south.session.tournament!, south.session.championId!)!.displayName,
  );
});

test('two laptops run a team event: brackets, a forfeit, the knockout and the crown', async () => {
  const hall = createHall({ seed: 'teams' });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Team Cup', defaultTournamentConfig());
  expect(await north.session.team.convertToTeams({ size: 3 })).toBeNull();
  const members = ['One', 'Two', 'Three'].map((name) => ({ name }));
  north.session.team.addTeams(['Red', 'Blue', 'Green', 'Gold'].map((name) => ({ name, members, captain: 0 })));
  // With four teams, all of them go on to the knockout.
  north.session.team.setFormat({ advance: 4 });
  north.session.team.draw(1);
  await hall.pass(5000);
  expect(await south.session.openCloud(id)).toBe('ok');

  // Both start at once: the ids are the same, so it is one round.
  const started = await Promise.all([north, south].map((desk) => desk.session.team.startRoundRobin()));
  // At least one of the two starts must succeed. The other may report a refusal, so neither laptop
  // is expected to win.
  expect(started).toContain(null);
  // Four teams meet each other in three rounds of two matches. The first round has been started
  // above, so south pairs only the second and third.
  for (const round of [1, 2, 3]) {
    if (round > 1) expect(await south.session.team.pairNextRound({ round })).toBeNull();
    await hall.pass(16_000);
    const [first, second] = north.session.tournament!.rounds.at(-1)!.matches;
    void north.session.team.setResult(first!.id, 3, 0);
    // In the last round, the second match is forfeited by side b instead of played, so the seeds
    // below are also drawn from a forfeit.
    if (round === 3) void south.session.team.forfeit(second!.id, 'b', 'Late');
    else void south.session.team.setResult(second!.id, 2, 1);
    await hall.pass(16_000);
    expect(print(south)).toEqual(print(north));
  }
  const { seeds } = teamKnockoutSeeds(north.session.tournament as TeamEvent);
  expect(await south.session.team.startKnockout(seeds)).toBeNull();
  await hall.pass(16_000);
  for (const match of north.session.tournament!.rounds.at(-1)!.matches)
    void north.session.team.setResult(match.id, 2, 0);
  // No time has to pass here: north entered the results itself and needs nothing from south.
  expect(await north.session.team.advanceKnockout()).toBeNull();
  // Advancing adds two rounds, the final first and then the match for third place. So last[0] is
  // the final, and its side A is the champion expected below.
  const last = north.session.tournament!.rounds.slice(-2).flatMap((round) => round.matches);
  for (const match of last) void north.session.team.setResult(match.id, 2, 1);
  expect(await north.session.crownChampion(north.session.knockoutChampion!)).toBeNull();
  await hall.pass(16_000);
  expect(print(south)).toEqual(print(north));
  expect(south.session.championId).toBe(last[0]!.playerAId);
});

test('a laptop that only looks on learns that its event was deleted, and how it came back', async () => {
  const hall = createHall({ seed: 'deleted' });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Gone Cup', defaultTournamentConfig());
  await north.session.registerPlayers([{ displayName: 'Ana' }]);
  await hall.pass(5000);
  await south.session.openCloud(id);
  // South goes offline before Cem is entered, so it knows only Ana when the event is deleted.
  await south.setOnline(false);
  await north.session.registerPlayers([{ displayName: 'Cem' }]);
  await hall.pass(5000);

  // The deletion goes straight to the cloud, past both sessions, so each laptop has to find out by
  // syncing.
  await deskCloud.deleteOrgTournament(id);
  await south.setOnline(true);
  // South asks at once and learns it. North hasn't synced since, so it still knows nothing.
  await south.session.syncOutcome(hall.time.now(), 1000);
  expect(south.session.deletedInCloud).not.toBeNull();
  expect(north.session.deletedInCloud).toBeNull();
  // North does nothing of its own here: a little over a minute is enough for it to notice.
  await hall.pass(65_000);
  expect(north.session.deletedInCloud).not.toBeNull();

  expect(await south.session.restoreDeleted()).toBe(true);
  // Entered after the restoring, to show that the event takes new changes again.
  await south.session.registerPlayers([{ displayName: 'Ben' }]);
  await hall.pass(5000);
  // South has already brought the event back. Restoring it on north as well must succeed and clear
  // the notice there.
  expect(await north.session.restoreDeleted()).toBe(true);
  expect(north.session.deletedInCloud).toBeNull();
  await hall.pass(20_000);
  expect(print(north)).toEqual(print(south));
  // Ana, Cem and Ben: what was entered before the deletion is kept, even though the laptop that
  // restored the event had missed Cem.
  expect(print(south).roster).toHaveLength(3);
});

test('what finds no room on the server waits on the laptop, and nothing is said against its content', async () => {
  const hall = createHall();
  const desk = hall.createDesk('north');
  await desk.start();
  const id = desk.session.create('Full Cup', defaultTournamentConfig());
  // The creation is sent while there is still room, so that Ana's registration is the only op left
  // waiting.
  await hall.pass(5000);
  // A million free bytes already count as too few for the backend to accept the op.
  disk.free = 1e6;
  desk.session.registerPlayer('Ana');
  await hall.pass(60_000);
  // One op is unsent and none is refused. A full server must not look like a rejected change,
  // which would put the blame on the entry.
  expect([await desk.session.countUnsent(id), desk.session.refusedOps]).toEqual([1, []]);
  expect(desk.session.syncTroubleSince).not.toBeNull();
  expect(await desk.session.syncOutcome(hall.time.now(), 1000)).toBe('full');
  // Nobody presses anything once there is room: the laptop tries again by itself and sends the op
  // within twenty seconds.
  disk.free = Infinity;
  await hall.pass(20_000);
  expect([await desk.session.countUnsent(id), desk.session.syncTroubleSince]).toEqual([0, null]);
});
