/*
 * Checks who is told of a paired round, when, and with what, using a mocked `notifyRound` in a
 * test hall. `pairedRound` builds the usual start: two desks on one event, with round 1 just
 * paired by the north one. The tests then move the hall's time on and look at the calls the mock
 * received. Together they cover late table changes, rounds paired offline, a knockout seeded twice
 * and the retry times.
 */
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { DeskCloud } from '../context/deskCloud';

/**
 * The mock gives `answer` to each call and notes the seconds since the pairing. Five players make
 * two matches and one bye.
 */
async function pairedRound(answer: string) {
  const seconds: number[] = [];
  const notifyRound = vi.fn<DeskCloud['notifyRound']>(async () => {
    // `hall` and `pairedAt` are declared further down. That works because the mock first runs
    // after the pairing; a call before then would throw.
    seconds.push((hall.time.now() - pairedAt) / 1000);
    return answer;
  });
  const hall = createHall({ cloud: { ...createMemoryCloud(() => 1).cloud, notifyRound } });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig());
  for (const name of ['Ana', 'Ben', 'Cem', 'Dia', 'Eva'])
    north.session.registerPlayer(name, name, { handle: name.toLowerCase() });
  await hall.pass(5000);
  // The second desk holds the same event, so a single call later on shows that it stayed silent.
  await south.session.openCloud(id);
  await hall.settle();
  const pairedAt = hall.time.now();
  await north.session.pairRound();
  return { hall, north, south, notifyRound, seconds };
}

test('players learn opponent and table once, from the laptop that paired', async () => {
  const { hall, north, notifyRound } = await pairedRound('sent');
  const [match] = north.session.tournament!.rounds[0]!.matches;
  // The table is given after the pairing but still reaches the notice, because the items are built
  // again once the sync is done.
  north.session.assignTable(match!.id, 7); // in the moment after the pairing
  await hall.pass(60_000);
  expect(notifyRound).toHaveBeenCalledOnce();
  const [, , number, label, items] = notifyRound.mock.lastCall!;
  expect([number, label]).toEqual([1, 'Round 1']);
  // Ids serve as names here, and the handles are the same names in lower case. The second match
  // isn't spelled out, so the list need only contain these items.
  expect(items).toEqual(
    expect.arrayContaining([
      { h: [match!.playerAId.toLowerCase()], vs: match!.playerBId, table: 7, bye: false },
      { h: [expect.any(String)], vs: null, table: null, bye: true },
    ]),
  );
});

test('nobody is called to a match that was played before the notice could go out', async () => {
  const { hall, north, notifyRound } = await pairedRound('sent');
  const open = () => north.session.tournament!.rounds.at(-1)!.matches.filter(({ status }) => status !== 'final');
  // Lets the notice for round 1 go out before the network is cut.
  await hall.pass(5000);
  await north.setOnline(false);
  for (let round = 2; round <= 3; round++) {
    // Each pass finishes the round before and pairs the next: first round 1 is played and round 2
    // paired, then round 2 is played and round 3 paired.
    for (const { id } of open()) void north.session.enterResult(id, 4, 0);
    expect(await north.session.pairRound({ force: true })).toBeUndefined();
  }
  // One of round 3's two matches is played offline as well, which leaves two players to call.
  void north.session.enterResult(open()[0]!.id, 4, 0);
  const waiting = open().flatMap(({ playerAId, playerBId }) => [playerAId, playerBId!]);
  await north.setOnline(true);
  await hall.pass(60_000);
  // Sides with an opponent are counted: round 1 has two matches and so 4, round 3 has one open
  // match and so 2. Round 2 was over and is missing.
  const told = notifyRound.mock.calls.map(([, , , label, items]) => [label, items.filter(({ bye }) => !bye).length]);
  expect(told).toEqual([
    ['Round 1', 4],
    ['Round 3', 2],
  ]);
  const called = notifyRound.mock.lastCall![4].filter(({ bye }) => !bye).flatMap(({ h }) => h);
  expect(called.toSorted()).toEqual(waiting.map((id) => id.toLowerCase()).toSorted());
});

test('a knockout that was taken back and seeded anew tells the teams their new opponents', async () => {
  const notifyRound = vi.fn<DeskCloud['notifyRound']>(async () => 'sent');
  const hall = createHall({ cloud: { ...createMemoryCloud(() => 1).cloud, notifyRound } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Team Cup', defaultTournamentConfig());
  const { team } = desk.session;
  team.makeTeamEvent(undefined, { size: 3, koOnly: true });
  const names = ['red', 'blue', 'green', 'gold'];
  team.addTeams(names.map((name) => ({ name, members: [{ name, handle: name }] })));
  const [red, blue, green, gold] = desk.session.tournament!.players.map(({ id }) => id);
  const opponentsOf = async (seeds: string[]) => {
    expect(await team.startStraightKnockout(seeds)).toBeNull();
    await hall.pass(5000);
    return Object.fromEntries(notifyRound.mock.lastCall![4].map(({ h, vs }) => [h[0], vs]));
  };
  // First meets fourth and second meets third, so red gets gold and blue gets green.
  expect(await opponentsOf([red!, blue!, green!, gold!])).toMatchObject({ red: 'gold', blue: 'green' });
  expect(team.undoKnockout()).toBeNull();
  // With gold and blue swapped in the seeding, red now meets blue. The notice goes out only
  // because taking the round back made the notifier forget it.
  expect(await opponentsOf([red!, gold!, green!, blue!])).toMatchObject({ red: 'blue', gold: 'green' });
  expect(notifyRound).toHaveBeenCalledTimes(2);
});

test('a notice that is not taken is tried four more times, however busy the desk is', async () => {
  const { hall, north, seconds } = await pairedRound('not_paired');
  // A registration each second keeps the desk busy while a retry waits; none of them may cause an
  // extra call.
  for (let second = 0; second < 70; second++) {
    north.session.registerPlayer(`Late ${second}`);
    await hall.pass(1000);
  }
  await hall.pass(50_000);
  // The waits of 4, 8, 16 and 32 s add up to these times. The test runs for 120 s, so a sixth try
  // would show.
  expect(seconds).toEqual([0, 4, 12, 28, 60]);
});
