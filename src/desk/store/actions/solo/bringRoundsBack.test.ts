/*
 * Plays whole events on two laptops, north and south, that share a cloud kept in memory. In the
 * usual course south goes offline and plays on while north takes rounds back; then both sync, and
 * bringRoundsBack has to restore what was lost. hallWhere sets up the event, pairNext and
 * finishRounds move it along, and meet brings the laptops together again. Rounds are compared
 * through playedIn, which leaves out fields that don't matter here. The order of going offline,
 * acting and meeting is what each test is about, so steps can't be swapped freely.
 */
import { expect, test } from 'vitest';
import { createHall, type Desk } from '../../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../../tests/kit/memoryCloud';
import type { EventConfig, EventState } from '../../../../engine/model/event';
import { hasKnockout, roundsInOrder } from '../../../../engine/model/findInEvent';
import { activeEntryIds } from '../../../../engine/pairing/drawGroups';
import { isSwissDone } from '../../../../engine/pairing/eventShape';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';

/**
 * Eight players make four matches a round, and seven rounds when everybody meets everybody.
 * Several numbers below rest on that.
 */
const NAMES = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal'];
/**
 * Three rounds are just enough for eight players, and a Top 4 adds a knockout of more than one
 * round.
 */
const SWISS = { swissRounds: 3, topCut: 4 };
const STRAIGHT = { bracketOnly: true, topCut: 0 };

/**
 * Reads the session anew on each call. Keep calling it instead of storing the event, or a test
 * compares an outdated state.
 */
const eventOf = ({ session }: Desk) => session.tournament!;

/** What people see of the rounds. */
const playedIn = (event: EventState) =>
  roundsInOrder(event).map(({ id, bracket, matches }) => ({
    id,
    bracket,
    matches: matches.map(({ playerAId, playerBId, status, winnerId, wo, finishesB, pointsA, pointsB, ...match }) => {
      // The id is taken from what is left of the match; everything else left there is dropped from
      // the comparison.
      return { id: match.id, playerAId, playerBId, status, winnerId, wo, finishesB, pointsA, pointsB };
    }),
  }));

/**
 * Ends each open match 1–4, so side b always wins and the course of an event depends on its
 * pairings alone. Finished matches are skipped, which keeps earlier corrections in place.
 */
function finishRounds(desk: Desk) {
  const { deskDelta, enterResult } = desk.session;
  for (const { id, status } of eventOf(desk).rounds.flatMap(({ matches }) => matches)) {
    if (status === 'final') continue;
    // The tap comes before the result because deskDelta ignores a match that is already final.
    deskDelta(id, { side: 'b', finish: 'burst' });
    // Not awaited: guardResult writes a first result before it waits for anything.
    void enterResult(id, 1, 4, true, undefined, { spin: 0, over: 0, burst: 2, xtreme: 0 });
  }
}

/** The next round, from this laptop alone if need be. */
async function pairNext({ session }: Desk) {
  const event = session.tournament;
  // Asked first, since a running knockout has to advance. Otherwise an event with only a bracket
  // would try to start it a second time.
  if (session.knockoutAdvanceable) return session.advanceKnockout({ force: true });
  if (event.config.bracketOnly) return session.bracket.start(activeEntryIds(event), { force: true });
  // Ends the Swiss stage with the cut once its rounds are done, and pairs another round until
  // then.
  return isSwissDone(event) ? session.startTopCut({ force: true }) : session.pairRound({ force: true });
}

async function playToTheCrown(desk: Desk) {
  finishRounds(desk);
  while (!desk.session.knockoutChampion) {
    // pairRound answers undefined when it worked and the others null, so both are read as null. A
    // refusal fails here at once instead of looping forever.
    expect((await pairNext(desk)) ?? null).toBeNull();
    finishRounds(desk);
  }
  const { crownChampion, knockoutChampion } = desk.session;
  // Forced, because the laptop that plays to the end is often offline and couldn't sync first.
  expect(await crownChampion(knockoutChampion!, { force: true })).toBeNull();
}

/**
 * Creates the event on north, runs prepare there and only then lets south open it. Both laptops
 * therefore start a test from the same state.
 */
async function hallWhere({ config, prepare }: { config: Partial<EventConfig>; prepare?: (desk: Desk) => unknown }) {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig(config));
  for (const name of NAMES) north.session.registerPlayer(name);
  await prepare?.(north);
  // Moves the clock on so that north's changes can reach the cloud before south opens the event by
  // its id.
  await hall.pass(5000);
  await south.session.openCloud(id);
  const meet = async () => {
    await south.setOnline(true);
    await hall.pass(1000);
    // South syncs twice: the first time hands over what it did offline, and the second fetches
    // what north had to tell.
    for (const { session } of [south, north, south]) expect(await session.syncNow({ deep: true })).toBe(true);
  };
  return { hall, north, south, meet };
}

const startRoundRobin = async (desk: Desk) => {
  expect(await desk.session.soloPhases.setRoundRobin(true)).toBeNull();
  await pairNext(desk);
};

/**
 * Leaves round 2 paired and still open.
 */
const startRoundTwo = async (desk: Desk) => {
  await pairNext(desk);
  finishRounds(desk);
  await pairNext(desk);
};

/** It waits for the clock, so nobody waits for it. */
const stepBack = ({ session }: Desk) =>
  void session.stepBackRound({ roundId: session.tournament.rounds[1]!.id, ackOffline: [] });

const startAnew = async (desk: Desk) => {
  expect(desk.session.unpairRound1()).toBeNull();
  expect(await desk.session.pairRound()).toBeUndefined();
};

// The hooks run in a fixed order: prepare on north before south joins, act on north while south is
// offline, and leave on south after it has paired another round.
test.each<{
  press: string;
  config: Partial<EventConfig>;
  prepare?: (north: Desk) => unknown;
  leave?: (south: Desk) => unknown;
  act: (north: Desk) => unknown;
}>([
  {
    press: 'Re-shuffle round 1',
    config: SWISS,
    prepare: pairNext,
    act: ({ session }) => expect(session.unpairRound1()).toBeNull(),
  },
  {
    press: 'Re-shuffle round 1 for a late player, and start again',
    config: { ...SWISS, ghostPlayer: true },
    prepare: pairNext,
    // The late player joins only on north, so the new round 1 is drawn for a different field than
    // the one south plays on with.
    act: async (north) => {
      north.session.registerPlayer('Late');
      await startAnew(north);
    },
  },
  { press: 'Start where another laptop had started alone', config: SWISS, act: pairNext },
  {
    press: 'Re-shuffle a round robin that somebody left',
    config: {},
    prepare: startRoundRobin,
    // Here south loses a player after its first round, and north knows nothing of it.
    leave: (south) => south.session.dropPlayer(eventOf(south).players[0]!.id),
    act: startAnew,
  },
  {
    press: 'Re-shuffle a round robin and drop somebody who plays on elsewhere',
    config: {},
    prepare: startRoundRobin,
    // The other way round: north drops somebody whom south keeps pairing.
    act: async (north) => {
      north.session.dropPlayer(eventOf(north).players[0]!.id);
      await startAnew(north);
    },
  },
  {
    press: 'Undo start',
    config: { ...STRAIGHT, elimination: 'double' },
    prepare: pairNext,
    act: ({ session }) => expect(session.bracket.undoStart()).toBeNull(),
  },
  {
    press: 'Undo start, and draw anew',
    config: STRAIGHT,
    prepare: pairNext,
    // The event is read before the start is undone. Reversing its entries gives a draw in another
    // order.
    act: async ({ session: { bracket, tournament } }) => {
      expect(bracket.undoStart()).toBeNull();
      expect(await bracket.start(activeEntryIds(tournament).reverse())).toBeNull();
    },
  },
  {
    press: 'Back to round 1',
    config: SWISS,
    prepare: startRoundTwo,
    act: stepBack,
  },
])('$press: what another laptop played to the end comes back as it was', async ({ act, leave, ...day }) => {
  const { north, south, meet } = await hallWhere(day);
  await south.setOnline(false);
  await act(north);
  // Only in the case where neither laptop had paired before does south have to start by itself.
  if (eventOf(south).rounds.length === 0) await pairNext(south);
  finishRounds(south);
  await pairNext(south);
  await leave?.(south);
  await playToTheCrown(south);
  // Taken before the laptops meet, as the standard that both must match in the end.
  const before = playedIn(eventOf(south));
  await meet();

  // Rounds that north still has aren't lost, so only the ids it doesn't know are expected in its
  // notice.
  const standing = new Set(eventOf(north).rounds.map(({ id }) => id));
  const lost = before.filter(({ id }) => !standing.has(id));
  expect(north.session.lostRounds?.rounds.map(({ id }) => id)).toEqual(lost.map(({ id }) => id));
  expect(north.session.conflicts).toEqual([]);
  const press = ({ session }: Desk) => session.bringRoundsBack();
  // Both laptops press at the same time, which must not bring anything back twice or leave a
  // conflict.
  expect(await Promise.all([north, south].map(press))).toEqual([null, null]);
  await meet();
  for (const desk of [north, south]) {
    expect(playedIn(eventOf(desk))).toEqual(before);
    const { lostRounds, notCounted, conflicts } = desk.session;
    expect([lostRounds, notCounted, conflicts]).toEqual([null, [], []]);
  }
  // The restored knockout has to be complete enough to crown its winner again, this time without
  // force.
  const champion = north.session.knockoutChampion!;
  expect(await north.session.crownChampion(champion)).toBeNull();
  expect(north.session.championId).toBe(champion);
});

/** Another laptop played two rounds while this one took the first back. */
async function hallWithLostRound(config: Partial<EventConfig> = SWISS) {
  const { north, south, meet } = await hallWhere({ config, prepare: pairNext });
  await south.setOnline(false);
  finishRounds(south);
  await pairNext(south);
  finishRounds(south);
  // An event with only a bracket takes back its start; the others unpair round 1.
  expect(config.bracketOnly ? north.session.bracket.undoStart() : north.session.unpairRound1()).toBeNull();
  await meet();
  return { north, south, meet };
}

/** One laptop takes round 1 back and brings it back again, and the other one has heard of neither. */
async function bringBackUnheard(north: Desk, south: Desk) {
  // North must be offline here, or south would hear that the round was taken back.
  await north.setOnline(false);
  expect(north.session.unpairRound1()).toBeNull();
  finishRounds(south);
  // South's results have to be in the cloud before it leaves, so that north finds them when it
  // brings the round back.
  await south.session.syncNow({ deep: true });
  await south.setOnline(false);
  await north.setOnline(true);
  expect(await north.session.bringRoundsBack()).toBeNull();
}

test.each<{ format: string; config: Partial<EventConfig>; prepare: (north: Desk) => unknown; leave?: boolean }>([
  { format: 'a Swiss', config: { swissRounds: 4, topCut: 0 }, prepare: pairNext },
  { format: 'a round robin that two left', config: { topCut: 0 }, prepare: startRoundRobin, leave: true },
])('$format: what another laptop plays before it hears of rounds that came back needs one more press', async (day) => {
  const { north, south, meet } = await hallWhere(day);
  await bringBackUnheard(north, south);

  const [corrected] = eventOf(south).rounds[0]!.matches;
  // Turns a 1–4 into a 4–0, so the test also shows that a correction survives.
  await south.session.enterResult(corrected!.id, 4, 0);
  await pairNext(south);
  if (day.leave) {
    // Both players of one match leave, so the winner of that match depends on who dropped first.
    const { playerAId, playerBId } = eventOf(south).rounds[1]!.matches[0]!;
    // Not in the order of their ids: the later one has won.
    for (const id of [playerAId, playerBId!].sort().reverse()) south.session.dropPlayer(id);
  }
  finishRounds(south);
  while (!isSwissDone(eventOf(south))) {
    await pairNext(south);
    finishRounds(south);
  }
  const played = playedIn(eventOf(south));
  await meet();
  // Makes sure that something is really missing on north; otherwise the press below would prove
  // nothing.
  expect(playedIn(eventOf(north))).not.toEqual(played);
  expect(await south.session.bringRoundsBack()).toBeNull();
  await meet();
  for (const { session } of [north, south]) {
    expect(playedIn(session.tournament)).toEqual(played);
    const { lostRounds, notCounted, conflicts } = session;
    expect([lostRounds, notCounted, conflicts]).toEqual([null, [], []]);
  }
});

test('a round that two laptops paired once round 1 was back is told as paired twice', async () => {
  const { north, south, meet } = await hallWhere({ config: SWISS, prepare: pairNext });
  await bringBackUnheard(north, south);
  for (const desk of [north, south]) {
    await pairNext(desk);
    finishRounds(desk);
  }
  await meet();
  // The set folds repeated entries together: there may be several, but all must be of the one
  // kind.
  expect(new Set(south.session.notCounted.map(({ kind }) => kind))).toEqual(new Set(['refused']));
});

test.each([
  { ends: 'the next crown', isEndedByStandings: false },
  { ends: 'the standings, without a knockout', isEndedByStandings: true },
])('a crown from rounds that no longer count ends nothing, and says so until $ends', async ({ isEndedByStandings }) => {
  const { hall, north, south, meet } = await hallWhere({ config: SWISS, prepare: startRoundTwo });
  await south.setOnline(false);
  // The step back is only started here; the clock has to move on the next line for it to finish.
  stepBack(north);
  await hall.pass(1000);
  await pairNext(north);
  await playToTheCrown(south);
  const { championId: crownedId } = south.session;
  await meet();
  for (const { session } of [north, south]) {
    // South's crown rested on a round 2 that north had replaced, so it counts for nobody and is
    // listed as a conflict instead.
    expect([session.championId, session.lostRounds]).toEqual([null, null]);
    expect(session.conflicts.filter((conflict) => conflict.crownedId)).toMatchObject([{ crownedId }]);
  }
  if (isEndedByStandings) {
    // Without a cut there is no further crown to wait for, so finishing the Swiss rounds has to
    // clear the conflict.
    north.session.updateConfig({ ...eventOf(north).config, topCut: 0 });
    while (!isSwissDone(eventOf(north))) {
      finishRounds(north);
      await pairNext(north);
    }
  } else await playToTheCrown(north);
  expect(north.session.conflicts.filter((conflict) => conflict.crownedId)).toEqual([]);
});

test('what somebody took back knowingly stays away, results included', async () => {
  const { north, south, meet } = await hallWhere({ config: SWISS, prepare: pairNext });
  // Unlike in the tests above, the results reach north before it takes the round back, so it knew
  // what it gave up.
  finishRounds(south);
  await meet();
  expect(north.session.unpairRound1()).toBeNull();
  await meet();
  // The four results of round 1 are still listed as not counted, one for each match.
  expect([north.session.lostRounds, north.session.notCounted.length]).toEqual([null, 4]);
});

test.each<{ press: string; prepare: (north: Desk) => unknown; act: (north: Desk) => unknown }>([
  { press: 'Re-shuffle round 1', prepare: pairNext, act: ({ session }) => session.unpairRound1() },
  {
    press: 'Back to round 1',
    prepare: startRoundTwo,
    act: stepBack,
  },
])('$press: whoever typed much before had not heard of a round that ended elsewhere', async ({ prepare, act }) => {
  const { hall, north, south, meet } = await hallWhere({ config: SWISS, prepare });
  await south.setOnline(false);
  // South is offline and hears none of these. They put forty changes in north's log before the
  // step back, and such a lead must not pass for having known of south's results.
  for (let typed = 0; typed < 40; typed++) north.session.renamePlayer(eventOf(north).players[0]!.id, `Ana ${typed}`);
  void act(north);
  await hall.pass(1000);
  finishRounds(south);
  // Only the last round is compared, as it is the one that north took back while south finished
  // it.
  const played = playedIn(eventOf(south)).at(-1);
  await meet();
  expect(await north.session.bringRoundsBack()).toBeNull();
  expect(playedIn(eventOf(north)).at(-1)).toEqual(played);
});

test('of two first rounds that a laptop started alone, only the one that it kept comes back', async () => {
  const { north, south, meet } = await hallWhere({ config: SWISS });
  await south.setOnline(false);
  await pairNext(north);
  await pairNext(south);
  finishRounds(south);
  // South gives up its own first draw deliberately, so that one has to stay away even though it
  // was played.
  expect(south.session.unpairRound1()).toBeNull();
  // Draws a new round 1, finishes it and pairs round 2. This is the version that should come back.
  await startRoundTwo(south);
  const before = playedIn(eventOf(south));
  await meet();
  expect(await north.session.bringRoundsBack()).toBeNull();
  expect(playedIn(eventOf(north))).toEqual(before);
});

test('a new round 1 keeps the old one away while somebody has played in it', async () => {
  const { north, south, meet } = await hallWithLostRound();
  await pairNext(north);
  expect(north.session.lostRounds?.standIn).toEqual(eventOf(north).rounds[0]);
  // A single tap is enough to count as played.
  north.session.deskDelta(eventOf(north).rounds[0]!.matches[0]!.id, { side: 'a', finish: 'spin' });
  // Pressing now answers null but changes nothing, as the single round on the next line shows.
  expect([north.session.lostRounds, await north.session.bringRoundsBack()]).toEqual([null, null]);
  expect(eventOf(north).rounds).toHaveLength(1);
  // Once the new round is gone, the two old ones are offered again.
  north.session.unpairRound1();
  await meet();
  expect(south.session.lostRounds?.rounds).toHaveLength(2);
});

// In each row, shape is a format that the lost rounds don't fit, and back is the one they were
// played in.
test.each([
  { config: SWISS, shape: 'single', back: 'swiss', names: 'Swiss rounds → single elimination' },
  { config: STRAIGHT, shape: 'swiss_only', back: 'single', names: 'Single elimination only' },
] as const)('in another format nothing comes back until "$names" is chosen', async ({ config, shape, back, names }) => {
  const { north } = await hallWithLostRound(config);
  expect(await north.session.bracket.setShape(shape)).toBeNull();
  expect(await north.session.bringRoundsBack()).toBe(`First choose “${names}” on the Players tab.`);
  // The refusal must leave the event untouched, without a part of the rounds restored.
  expect(eventOf(north).rounds).toEqual([]);
  expect(await north.session.bracket.setShape(back)).toBeNull();
  expect(await north.session.bringRoundsBack()).toBeNull();
  // More than one, because south had paired a second round before the laptops met.
  expect(eventOf(north).rounds.length).toBeGreaterThan(1);
});

test('a knockout that was played comes back, though the round robin was to end without one', async () => {
  const { north, south, meet } = await hallWhere({ config: {}, prepare: startRoundRobin });
  await south.setOnline(false);
  await playToTheCrown(south);
  const before = playedIn(eventOf(south));
  north.session.unpairRound1();
  const { setRoundRobin } = north.session.soloPhases;
  // Now the event is set to end without a knockout, while south has already played one.
  await setRoundRobin(true, { ko: false });
  await meet();
  // The refusal names the format to choose, and choosing it below makes the same press work.
  expect(await north.session.bringRoundsBack()).toContain('“Round robin → single elimination”');
  await setRoundRobin(true, { ko: true });
  expect(await north.session.bringRoundsBack()).toBeNull();
  expect(playedIn(eventOf(north))).toEqual(before);
});

test('a second press, made without network, undoes nothing that was corrected since', async () => {
  const { north, south, meet } = await hallWithLostRound();
  await south.setOnline(false);
  expect(await north.session.bringRoundsBack()).toBeNull();
  // Corrected after the rounds came back; this is the score that south's late press must not
  // overwrite.
  await north.session.enterResult(eventOf(north).rounds[1]!.matches[0]!.id, 4, 2);
  // Its press comes later in the event's order.
  for (let late = 0; late < 20; late++) south.session.registerPlayer(`Late ${late}`);
  // South is still offline, so it needs force and decides on what it knew before the correction.
  expect(await south.session.bringRoundsBack({ force: true })).toBeNull();
  await meet();
  for (const desk of [north, south])
    expect(eventOf(desk).rounds[1]!.matches[0]).toMatchObject({ pointsA: 4, pointsB: 2 });
});

test.each([
  { drops: 'dropped somebody', areTwo: false },
  { drops: 'started another one, and each had dropped somebody', areTwo: true },
])('a knockout that started while another laptop $drops keeps its first round', async ({ areTwo }) => {
  const { north, south, meet } = await hallWhere({ config: {}, prepare: startRoundRobin });
  await south.setOnline(false);
  north.session.dropPlayer(eventOf(north).players[7]!.id);
  if (areTwo) {
    // Somebody else than on north, so the two knockouts start from different fields.
    south.session.dropPlayer(eventOf(south).players[6]!.id);
    // North plays its own round robin to the end and starts a knockout that competes with south's.
    while (!hasKnockout(eventOf(north))) {
      finishRounds(north);
      await pairNext(north);
    }
    finishRounds(north);
  }
  await playToTheCrown(south);
  // The first seven rounds are the round robin of eight players, so what follows is the knockout.
  const knockout = () => [north, south].map((desk) => playedIn(eventOf(desk)).slice(7));
  const [, played] = knockout();
  await meet();
  expect(north.session.lostRounds?.rounds).toMatchObject([{ stage: 'knockout', roundNumber: 1 }]);
  expect(await north.session.bringRoundsBack()).toBeNull();
  await meet();
  // Both laptops end with south's knockout, also where north had begun one itself.
  expect(knockout()).toEqual([played, played]);
  expect(south.session.lostRounds).toBeNull();
});

test('what was played by somebody dropped elsewhere counts when the knockout after it comes back', async () => {
  const { north, south, meet } = await hallWhere({ config: {}, prepare: startRoundRobin });
  await south.setOnline(false);
  north.session.dropPlayer(eventOf(north).players[7]!.id);
  // South plays the whole round robin with all eight, as it hasn't heard that one of them was
  // dropped.
  while (!hasKnockout(eventOf(south))) {
    finishRounds(south);
    await pairNext(south);
  }
  finishRounds(south);
  const played = playedIn(eventOf(south));
  await meet();
  // The dropped player met each of the seven others once, so seven results are missing on north.
  expect(north.session.lostRounds?.results).toHaveLength(7);
  expect(await Promise.all([north, south].map(({ session }) => session.bringRoundsBack()))).toEqual([null, null]);
  await meet();
  for (const desk of [north, south]) {
    expect(playedIn(eventOf(desk))).toEqual(played);
    // Nothing may be left over: the seven results count again along with the knockout built on
    // them.
    expect(desk.session.notCounted).toEqual([]);
  }
});
