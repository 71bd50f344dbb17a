/*
 * Runs several desks against a cloud in memory, on a clock that moves when the hall lets time
 * pass. The long test has three laptops act at random under failures, then heals everything and
 * checks that they agree, that nothing stored was lost and that the rounds fit together. The
 * helpers compare the event on the screen with the ops in the cloud. The shorter tests play single
 * situations: a full disk, two tabs, a late start and an unreadable event.
 */
import { expect, test } from 'vitest';
import { replayMatch } from '../../src/engine/fold/replayOpLog';
import type { EventState } from '../../src/engine/model/event';
import { isTeamEvent, isWinnersRoundOne } from '../../src/engine/model/findInEvent';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { newMatch } from '../../src/engine/model/newMatch';
import { seededRandom } from '../../src/engine/model/seededRandom';
import { compareOps } from '../../src/engine/ops/compareOps';
import { checkedPayload } from '../../src/engine/ops/formats';
import type { Op } from '../../src/engine/ops/op';
import { isResultOp } from '../../src/engine/ops/opKinds';
import { isByeLike } from '../../src/engine/salvage/stepBack';
import { createHall, type Desk } from '../kit/deskWorld';
import { createMemoryCloud } from '../kit/memoryCloud';
import { ORGANIZERS } from '../kit/organizers';

/**
 * These seeds run whatever SEEDS says. With the default of 12, each kind of organizer gets 5 + 12
 * = 17 runs.
 */
const ONCE_FAILED = ['store 70', 'store 96', 'store 189', 'store 268', 'store 715'];
const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 12) }, (_, index) => `store ${index + 1}`);
const RUNS = Object.keys(ORGANIZERS).flatMap((kind) => [...ONCE_FAILED, ...SEEDS].map((seed) => ({ kind, seed })));

// A spy would remember what it was told, and with it whole laptops: thousands of seeds would fill the memory.
console.warn = () => {};

test.each(RUNS)('$kind: three laptops, a bad network and sudden deaths lose nothing, $seed', async ({ kind, seed }) => {
  const { create, act, end } = ORGANIZERS[kind]!;
  // The cloud, the organizer and the dice all draw from this one sequence, so a seed repeats its
  // run exactly. One more or one fewer draw anywhere gives every seed another story.
  const random = seededRandom(seed);
  const backend = createMemoryCloud(random);
  const hall = createHall({ seed, cloud: backend.cloud });
  const desks = ['north', 'south', 'west'].map((name) => hall.createDesk(name));
  for (const desk of desks) await desk.start();
  const id = create(desks[0]!, random);
  // The event must have reached the cloud before the other two can open it.
  await hall.pass(5000);
  for (const desk of desks.slice(1)) expect(await desk.session.openCloud(id)).toBe('ok');

  /** Ops whose writing to the device had finished when their laptop died. */
  const promised = new Set<string>();
  for (let step = 0; step < 80; step++) {
    const at = Math.floor(random() * 3);
    const desk = desks[at]!;
    act(desk, random);
    const dice = random();
    // The limits add up, so each branch has the width between its limit and the one before: a dice
    // of 0.22 loses answers, one of 0.35 kills the laptop. From 0.6 on, nothing happens besides
    // the organizer's action. A new branch in the middle shifts the meaning of the seeds.
    if (dice < 0.08) await desk.setOnline(false);
    else if (dice < 0.2) await desk.setOnline(true);
    else if (dice < 0.24) desk.loseAnswers(true);
    else if (dice < 0.3) desk.loseAnswers(false);
    else if (dice < 0.33) backend.commitLateRows();
    else if (dice < 0.36) {
      // Writing that is under way may finish first, so that the disk handed over by kill() shows
      // what the laptop really stored.
      await hall.settle();
      const disk = desk.kill();
      // Values under both kinds of key carry a list of ops, and an op in either counts as
      // promised.
      const stored = [...disk].filter(([key]) => /^osterwyn:[tj]:/.test(key));
      for (const [, value] of stored)
        for (const op of (value as { ops: { opId: string }[] }).ops) promised.add(op.opId);
      // The new desk has the name and the disk of the dead one and takes its place in the list, so
      // later steps meet the living one.
      desks[at] = hall.createDesk(desk.name, disk);
      await desks[at].start();
      // After a sudden death the laptop must come back to the event by itself, without anybody
      // opening it.
      expect(desks[at].session.tournament?.id).toBe(id);
    } else if (dice < 0.4) desk.account.setUser(null);
    else if (dice < 0.46) desk.account.setUser('organizer');
    else if (dice < 0.5) {
      desk.session.reset();
      await hall.pass(random() * 2000);
      await desk.session.openLocal(id);
    } else if (dice < 0.53) desk.keepSilent(true);
    else if (dice < 0.6) desk.keepSilent(false);
    await hall.pass(random() * 4000);
  }

  // All failures end here, on every laptop. What still differs after this would differ for good.
  for (const desk of desks) {
    desk.loseAnswers(false);
    desk.keepSilent(false);
    desk.account.setUser('organizer');
    await desk.setOnline(true);
  }
  await hall.pass(90_000); // a silent connection is given up after a minute
  backend.commitLateRows();
  // The late rows are in the cloud by now, so this thorough sync can find them.
  for (const desk of desks) await desk.session.syncNow({ deep: true });
  await hall.pass(30_000);

  // Equal texts fall together in a set, so a size of 1 means that all three show the same event
  // and the same audit.
  const screens = new Set(desks.map((desk) => JSON.stringify([desk.session.tournament, desk.session.audit])));
  expect(screens.size).toBe(1);
  const { tournament } = desks[0]!.session;
  expect(knockoutFaults(tournament)).toEqual([]);
  // Lists the promised ops that the cloud doesn't have; a failing run names them.
  expect([...promised].filter((opId) => !backend.opIds().has(opId))).toEqual([]);
  expect(backend.snapshots.has(id)).toBe(true);
  // From here on the first desk plays the event to its end, and the checks below look at that desk
  // alone.
  expect(await end(desks[0]!)).toBeNull();
  await hall.pass(5000);
  backend.commitLateRows();
  expect(roundsWithoutOneBefore(desks[0]!.session.tournament)).toEqual([]);
  const ops = await backend.cloud.fetchAllOpsList(id);
  expect(missingMatches(desks[0]!, ops)).toEqual([]);
  expect(wrongResults(desks[0]!.session.tournament, ops)).toEqual([]);
});

/** Rounds of a stage that stand although the one before them is missing. */
function roundsWithoutOneBefore({ rounds }: EventState): string[] {
  // A round without a bracket counts as winners, so that rounds of such a stage are compared with
  // each other.
  const places = rounds.map(({ stage, bracket = 'winners', roundNumber }) => ({
    of: `${stage} ${bracket}`,
    roundNumber,
  }));
  return places.flatMap(({ of, roundNumber }) => {
    // If a Swiss stage has rounds 1 and 3, round 3 is reported because 2 is missing. A first round
    // needs none before it, and rounds that are neither Swiss nor winners are not checked.
    const hasOneBefore = places.some((other) => other.of === of && other.roundNumber === roundNumber - 1);
    return hasOneBefore || roundNumber === 1 || !/swiss|winners/.test(of) ? [] : [`${of} ${roundNumber}`];
  });
}

/** Matches that somebody scored, and that stand neither in the event nor under "Not counted". */
function missingMatches({ session }: Desk, ops: Op[]): string[] {
  const event = session.tournament!;
  const matches = event.rounds.flatMap((round) => round.matches);
  // Walkovers are not taken as kept, so a match that was played and now stands as a walkover is
  // looked at below, unless it is listed as not counted.
  const kept = new Set([
    ...matches.flatMap(({ id, wo }) => (wo ? [] : [id])),
    ...session.notCounted.map(({ matchId }) => matchId),
  ]);
  const left = new Set<unknown>(ops.flatMap(({ type, payload }) => (type === 'WALKOVER' ? [payload.playerId] : [])));
  // Every pairing that was ever made, also of rounds that no longer stand. A payload that doesn't
  // pass the check adds nothing.
  const paired = ops
    .filter(({ type }) => type === 'PAIR_ROUND')
    .flatMap((op) => checkedPayload(op, 'PAIR_ROUND')?.pairings ?? []);
  return paired.flatMap(({ matchId, playerAId, playerBId, isBye }) => {
    if (kept.has(matchId) || isByeLike({ playerAId, playerBId, isBye })) return [];
    // The match is rebuilt from its pairing, since the event may not contain it any more. Round
    // and table are left blank, as only the score and the status are read.
    const sides = { id: matchId, roundId: '', tableNo: null, playerAId, playerBId, isBye };
    const ofMatch = ops.filter(({ payload }) => payload.matchId === matchId);
    // Plays the match's own ops on the empty match, which tells how far it had come. A match at
    // 2–0 that wasn't finished counts as begun; it is reported unless one of the two players left.
    const { match, note } = replayMatch(event, { match: newMatch(event, sides) }, ofMatch);
    const { status, pointsA = 0, pointsB = 0 } = match;
    const isBegun = pointsA + pointsB > 0 || note?.boards !== undefined;
    // Whoever left in the middle of a match has lost it.
    return status === 'final' || (isBegun && !left.has(playerAId) && !left.has(playerBId)) ? [matchId] : [];
  });
}

/** Matches of players that show another result than the one entered last. A match of teams refuses illegal ones. */
function wrongResults(event: EventState, ops: Op[]): string[] {
  if (isTeamEvent(event)) return [];
  const entered = new Map<unknown, string>();
  // Sorted in the order of the ops, not in the order of arrival, so that the last entry is the
  // same one that the desks take as last.
  for (const { type, payload } of ops.toSorted(compareOps)) {
    const { matchId, aPoints, bPoints, reopen, fc = '' } = payload;
    // Results of rounds that were brought back are copies.
    if (type !== 'SET_RESULT' || String(fc).endsWith(String(matchId))) continue;
    // Reopening a match takes back its result. Until another is entered there is nothing to
    // compare.
    if (reopen) entered.delete(matchId);
    else if (isResultOp(type, payload)) entered.set(matchId, [aPoints, bPoints].join('–'));
  }
  return event.rounds.flatMap(({ matches }) =>
    matches.flatMap(({ id, wo, pointsA, pointsB }) => {
      const shown = [pointsA, pointsB].join('–');
      // Without an entered result the shown one is compared with itself and passes. If 4–2 was
      // entered last and 4–3 is shown, the report reads "4–3 instead of 4–2". Walkovers are
      // exempt, because nobody entered their score.
      const last = entered.get(id) ?? shown;
      return wo || last === shown ? [] : [`${id}: ${shown} instead of ${last}`];
    }),
  );
}

/** Rounds that the drawn knockout cannot have: it stays what it is, whatever is saved in the settings. */
function knockoutFaults({ rounds }: EventState): string[] {
  // The first round of the drawn knockout decides what may follow. If it names a bracket, rounds
  // for bronze and placement are foreign to it; if it names none, those of a losers bracket and a
  // grand final are. A round without a bracket is not reported.
  const drawn = rounds.find(isWinnersRoundOne);
  const foreign = drawn?.bracket ? ['bronze', 'placement'] : ['losers', 'grand_final'];
  return rounds.flatMap(({ bracket = '', roundNumber }) =>
    foreign.includes(bracket) ? [`${bracket} ${roundNumber}`] : [],
  );
}

test('a full disk: scoring goes on, the desk says so, and later everything is saved', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north', new Map(), null);
  await desk.start();
  const id = desk.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(2000);
  // The disk fills up only after the event itself was saved, so it is the two registrations that
  // can't be written.
  desk.faults.full = true;
  desk.session.registerPlayer('Ana');
  desk.session.registerPlayer('Ben');
  await hall.pass(10_000);
  expect(desk.session.tournament!.players).toHaveLength(2);
  expect(desk.device.getHealth().failing?.message).toContain('disk full');
  // Leaving and reopening must not lose the players, although the disk never took them.
  desk.session.reset();
  await desk.session.openLocal(id);
  expect(desk.session.tournament!.players).toHaveLength(2);

  desk.faults.full = false;
  await hall.pass(5000); // nobody touches anything
  expect(desk.device.getHealth().failing).toBeNull();
  // A new desk that gets nothing but the disk shows whether the players were really written.
  const again = hall.createDesk('north', desk.kill(), null);
  await again.start();
  expect(again.session.tournament).toMatchObject({ id, players: [{ displayName: 'Ana' }, { displayName: 'Ben' }] });
});

test('two tabs of one laptop show the same, and keep what either of them entered', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const first = hall.createDesk('north', new Map(), null);
  // Both desks work on the same disk, as two tabs of one browser do.
  const second = hall.createDesk('north', first.disk, null);
  await first.start();
  await second.start();
  second.session.create('Sunday Cup', defaultTournamentConfig());
  await hall.pass(2000);
  const id = first.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(2000);
  await second.session.openLocal(id);
  // The tabs take turns, with a short time between, so each entry is made on top of one from the
  // other tab.
  for (const [desk, name] of [
    [first, 'Ana'],
    [second, 'Ben'],
    [first, 'Cem'],
    [second, 'Dia'],
  ] as const) {
    desk.session.registerPlayer(name);
    await hall.pass(300);
  }
  await hall.pass(3000);
  // The third desk starts from the disk alone and shows that it holds the entries of both tabs, in
  // their order.
  const third = hall.createDesk('north', first.disk, null);
  await third.start();
  for (const { session } of [first, second, third]) {
    expect(session.tournament!.players.map((player) => player.displayName)).toEqual(['Ana', 'Ben', 'Cem', 'Dia']);
  }
  expect(third.session.localEvents.map(({ name }) => name).sort()).toEqual(['Friday Cup', 'Sunday Cup']);
});

test('a laptop that starts, or signs in, knows at once what the others did', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const north = hall.createDesk('north');
  const south = hall.createDesk('south');
  await north.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig());
  for (const name of ['Ana', 'Ben']) north.session.registerPlayer(name);
  await north.session.pairRound({ force: true });
  await hall.pass(3000);
  await south.start();
  await south.session.openCloud(id);
  await hall.pass(2000);

  // South dies before the result exists, so its disk holds the match without a score.
  const disk = south.kill();
  const match = north.session.tournament!.rounds[0]!.matches[0]!;
  void north.session.enterResult(match.id, 4, 2);
  await hall.pass(3000);
  const again = hall.createDesk('south', disk);
  await again.start();
  // No time passes between the start and this line: the result must be there when start() is done,
  // not after some later sync.
  expect(again.session.tournament!.rounds[0]!.matches[0]!.pointsA).toBe(4);

  again.account.setUser(null);
  void north.session.enterResult(match.id, 4, 3);
  await hall.pass(3000);
  again.account.setUser('organizer');
  // Pending work may finish, but the clock stands still, so signing in itself has to fetch the
  // corrected 4–3.
  await hall.settle();
  expect(again.session.tournament!.rounds[0]!.matches[0]!.pointsB).toBe(3);
});

test('an event that was left still reaches the others; one that cannot be read is kept aside', async () => {
  const backend = createMemoryCloud(() => 1);
  const hall = createHall({ cloud: backend.cloud });
  const desk = hall.createDesk('north');
  await desk.start();
  const id = desk.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  // Ana is entered offline and the event is left, so at this point she exists on this laptop
  // alone.
  await desk.setOnline(false);
  desk.session.registerPlayer('Ana');
  desk.session.reset();
  await hall.pass(2000);

  const again = hall.createDesk('north', desk.kill());
  await again.start();
  // An event that was left isn't opened again at the start. Its unsent ops must reach the cloud
  // all the same, within the minute below.
  expect(again.session.tournament).toBeNull();
  await hall.pass(60_000);
  expect(JSON.stringify(backend.snapshots.get(id))).toContain('Ana');

  // The ops are a text instead of a list, so the event can't be read, although its id and name
  // still can.
  const broken = { base: { id, name: 'Friday Cup' }, ops: 'burnt' };
  again.disk.set(`osterwyn:t:${id}`, broken);
  await again.session.openLocal(id);
  expect(again.device.getHealth().keptAside).toEqual({ id, name: 'Friday Cup' });
  // The damaged value must still be somewhere on the disk, unchanged; under which key doesn't
  // matter here.
  expect([...again.disk.values()]).toContainEqual(broken);
});
