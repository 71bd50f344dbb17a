/*
 * Takes Swiss round 2 back on two simulated laptops that share a cloud in memory. startedHall
 * brings both to the same point, with round 1 finished and round 2 paired, and hands out a
 * stepBack helper that sends the request and lets time pass. The tests cover what holds a step
 * back up, what later requests for the same round are told, and what force can do without a
 * network. Within a test the steps build on each other, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../../tests/kit/memoryCloud';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';
import type { HubStatus } from '../../judges/judgeRegistries';
import type { StepBackRequest, StepBackResult } from './stepBackRound';

vi.spyOn(console, 'warn').mockImplementation(() => {});

const eventOf = ({ session }: Desk) => session.tournament!;

function finishRound({ session }: Desk) {
  // Side A wins each match 4 to 1, so the later correction to 1 and 4 turns a winner around.
  for (const match of session.tournament!.rounds.at(-1)!.matches) void session.enterResult(match.id, 4, 1);
}

/** Two laptops at an event whose round 2 was just paired. */
async function startedHall() {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 3 }));
  await north.session.registerPlayers(['Ana', 'Ben', 'Cem', 'Dia'].map((displayName) => ({ displayName })));
  await north.session.pairRound();
  finishRound(north);
  await hall.pass(5000);
  await south.session.openCloud(id);
  expect(await north.session.pairRound()).toBeUndefined();
  // South needs round 2 as well before a test begins.
  await hall.pass(5000);
  const roundId = eventOf(north).rounds[1]!.id;
  /** The answer takes as long as the laptop needs to send the op. */
  const stepBack = async (desk: Desk, more: Partial<StepBackRequest> = {}) => {
    // Started here but awaited last, since time has to pass in between. The 15 seconds outlast the
    // 10 that a step back waits at most for its push.
    const answer = desk.session.stepBackRound({ roundId, ackOffline: [], ...more });
    await hall.pass(15_000);
    return answer;
  };
  return { hall, north, south, roundId, match: eventOf(north).rounds[1]!.matches[0]!, stepBack };
}

const QUIET: HubStatus = {
  meServing: false,
  otherServing: false,
  otherServingHubs: 0,
  oldConsoles: 0,
  oldFinalConsoles: 0,
  oldJudges: 0,
  silentHubs: [],
};

test('judges and other consoles hold a step back up until the organizer has seen them', async () => {
  const { north, match, stepBack } = await startedHall();
  const gone: string[] = [];
  north.session.judges.setRoundGoneHandler((id) => gone.push(id));
  const { tip } = north.session;

  // This judge is syncing and offline at once. Syncing is looked at first, and neither the
  // accepted offline judge nor force gets past it.
  north.session.judges.setMatchJudges(new Map([[match.id, { name: 'Jo', syncing: true, offline: true }]]));
  const waits = { scored: [match], pending: true, judges: { [match.id]: 'Jo' } };
  expect(await stepBack(north, { ackOffline: [match.id], force: true })).toEqual(waits);
  north.session.judges.setMatchJudges(new Map([[match.id, { name: 'Jo', syncing: false, offline: true }]]));
  expect(await stepBack(north)).toEqual({ offline: [{ matchId: match.id, name: 'Jo' }] });

  const seen = { ackOffline: [match.id], ackOldConsoles: true };
  // Two reasons apply here, and the serving console is the one that is answered. Only when north
  // serves too do the 2 old consoles come up.
  north.session.judges.setHubStatusSource(() => ({ ...QUIET, otherServing: true, oldConsoles: 2 }));
  expect(await stepBack(north, seen)).toEqual({ notHub: true });
  north.session.judges.setHubStatusSource(() => ({ ...QUIET, otherServing: true, meServing: true, oldConsoles: 2 }));
  expect(await stepBack(north, { ...seen, ackOldConsoles: false })).toEqual({ oldConsoles: 2 });
  // The refusals so far have left the tip as it was, and no round has been reported gone.
  expect({ tip: north.session.tip, gone }).toEqual({ tip, gone: [] });

  expect(await stepBack(north, seen)).toBe('sent');
  expect(gone).toEqual([match.roundId]);
  expect(north.session.pendingStepBack).toMatchObject({ roundNumber: 2, byMe: true });
});

test('what became of the round: taken back, corrected, paired again, played', async () => {
  const { hall, north, south, match, stepBack } = await startedHall();
  // The step back takes the lock before it first waits, so the pairRound that starts right behind
  // it finds the lock held.
  expect(await Promise.all([stepBack(north), north.session.pairRound()])).toEqual(['sent', 'busy']);
  expect(await stepBack(south)).toBe('already');

  const fixed = eventOf(south).rounds[0]!.matches[0]!;
  await south.session.enterResult(fixed.id, 1, 4);
  expect(south.session.stepBackFixes.map(({ id }) => id)).toEqual([fixed.id]);
  await hall.pass(100); // long before the ordinary sync
  // Round 2 is still pending as stepped back, so this pairs it again, now with the result that
  // south has corrected.
  expect(await north.session.pairRound()).toBeUndefined();
  expect(eventOf(north).rounds[0]!.matches[0]).toMatchObject({ pointsA: 1, pointsB: 4 });
  // The request still names the old round 2. Its successor has another id, so the old one counts
  // as repaired.
  expect(await stepBack(south)).toBe('repaired');
  // Round 1 is not the newest round and was never taken back itself.
  expect(await stepBack(south, { roundId: eventOf(south).rounds[0]!.id })).toBe('superseded');

  const newest = eventOf(south).rounds[1]!;
  // A single finish is enough for the round to count as scored; pending is false because no judge
  // is still delivering.
  south.session.deskDelta(newest.matches[0]!.id, { side: 'a', finish: 'spin' });
  const scored: StepBackResult = { scored: [eventOf(south).rounds[1]!.matches[0]!], pending: false };
  expect(await stepBack(south, { roundId: newest.id })).toEqual(scored);
  expect(newest.id).not.toBe(match.roundId);
});

test('without a network only a laptop that knows no other one steps back; nobody pairs again before all are heard', async () => {
  const { hall, north, south, stepBack } = await startedHall();
  await south.setOnline(false);
  // South's record holds the ops of north, so it is no solo desk and force does not help.
  expect(await stepBack(south, { force: true })).toBe('sync-failed');
  await north.setOnline(false);
  // North has seen no op of south yet, so force counts. Without a sync the push is not waited for,
  // and the answer is 'sent' all the same.
  expect(await stepBack(north, { force: true })).toBe('sent');

  // This op makes south known to north once both have synced. From then on force no longer lets
  // north pair the round again while offline.
  south.session.registerPlayer('Eva');
  for (const desk of [south, north]) await desk.setOnline(true);
  await hall.pass(15_000);
  await north.setOnline(false);
  expect(await north.session.pairRound({ force: true })).toBe('sync-failed');
});
