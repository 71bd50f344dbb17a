/*
 * Plays a two-player event on simulated desks up to its last result and checks when the results
 * reach the cloud. The shared setup returns the hall with its clock, the mocked cloud and a finish
 * function; each test makes some cloud calls fail, lets time pass and then looks at the call
 * counts and the banner text. A test that is interested in the timing has its mock call note,
 * which collects the seconds since the first finish.
 */
import { expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../tests/kit/memoryCloud';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { DeskCloud } from '../context/deskCloud';
import { STATS_GAVE_UP_TEXT, STATS_RETRYING_TEXT } from './failureBanner';

vi.spyOn(console, 'warn').mockImplementation(() => {});

const VERIFIED = { verified: true, name: 'North', verificationRequestedAt: null } as Awaited<
  ReturnType<DeskCloud['fetchOrganization']>
>;

/** A laptop whose event needs one more result; `seconds` are those after it at which the backend was asked. */
async function beforeTheLastResult() {
  // The memory cloud serves the rest, while these calls are replaced by mocks so that a test can
  // count them and make single ones fail.
  const cloud = {
    ...createMemoryCloud(() => 1).cloud,
    resolveHandles: vi.fn<DeskCloud['resolveHandles']>(async () => new Map()),
    fetchOrganization: async () => VERIFIED,
    awardSeasonPoints: vi.fn<DeskCloud['awardSeasonPoints']>(async () => {}),
    recordCareerRows: vi.fn<DeskCloud['recordCareerRows']>(async () => {}),
    recordMatchRecords: vi.fn<DeskCloud['recordMatchRecords']>(async () => {}),
    recordPlayerAwards: vi.fn<DeskCloud['recordPlayerAwards']>(async () => 'ok'),
    saveEventSnapshot: vi.fn<DeskCloud['saveEventSnapshot']>(async () => {}),
    fetchTournamentDeletedAt: vi.fn<DeskCloud['fetchTournamentDeletedAt']>(async () => null),
    undeleteTournament: async () => 'lifted' as const,
  };
  const hall = createHall({ cloud });
  const desk = hall.createDesk('north');
  await desk.start();
  // One Swiss round without a top cut gives two players a single match, so one result decides the
  // event.
  const id = desk.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 1, topCut: 0 }));
  for (const name of ['Ana', 'Ben']) desk.session.registerPlayer(name, name, { handle: name.toLowerCase() });
  await desk.session.pairRound();
  await hall.pass(20_000);
  let start = 0;
  const finish = async (points = 4) => {
    // Only the first finish sets the start, so a later correction is still measured from the first
    // result.
    start ||= hall.time.now();
    void desk.session.enterResult(desk.session.tournament!.rounds[0]!.matches[0]!.id, points, 1);
    await hall.settle();
  };
  const seconds: number[] = [];
  const note = () => void seconds.push(Math.round((hall.time.now() - start) / 1000));
  return { hall, cloud, desk, id, finish, seconds, note };
}

// Covers the whole life of a failure: timed retries, giving up, a pressed retry that succeeds, and
// a correction afterwards.
test('results that cannot be written are tried ten more times, and again when somebody presses Retry', async () => {
  const { hall, cloud, desk, finish, seconds, note } = await beforeTheLastResult();
  let isDown = true;
  cloud.awardSeasonPoints.mockImplementation(async () => {
    note();
    if (isDown) throw new Error('no');
  });
  await finish();
  expect(desk.session.statsWriteFailed).toBe(STATS_RETRYING_TEXT);
  await hall.pass(3_600_000);
  // The waits double from 20 seconds to 40, 80 and 160, then stay at the cap of 300: 20, 60, 140,
  // 300, 600 and so on up to 2100. With the first attempt at 0 that makes eleven calls.
  expect(seconds).toEqual([0, 20, 60, 140, 300, 600, 900, 1200, 1500, 1800, 2100]);
  expect(desk.session.statsWriteFailed).toBe(STATS_GAVE_UP_TEXT);

  isDown = false;
  desk.session.retryRecordStats();
  await hall.settle();
  expect(desk.session.statsWriteFailed).toBeNull();
  await hall.pass(600_000);
  // The pressed retry was the twelfth call; ten more minutes add none, because a success leaves no
  // timer behind.
  expect(seconds).toHaveLength(12);
  await finish(5); // a correction is written, too
  expect(seconds).toHaveLength(13);
  expect(cloud.awardSeasonPoints.mock.lastCall![3]).toEqual(
    expect.arrayContaining([expect.objectContaining({ handle: 'ana' })]),
  );
});

test('season points do not count as written while nobody could say who has a new handle', async () => {
  const { hall, cloud, desk, finish } = await beforeTheLastResult();
  // Null stands for a failed lookup, unlike the empty map of the setup, which says that no handle
  // has changed.
  cloud.resolveHandles.mockResolvedValue(null);
  await finish();
  expect(desk.session.statsWriteFailed).toBe(STATS_RETRYING_TEXT);
  const renamed = { handle: 'ana_v', avatarUrl: null, auraColor: null };
  cloud.resolveHandles.mockResolvedValue(new Map([['ana', renamed]]));
  // The first retry is due after 20 seconds, so it falls within these 30 and finds the lookup
  // answering again.
  await hall.pass(30_000);
  expect(desk.session.statsWriteFailed).toBeNull();
  expect(cloud.awardSeasonPoints.mock.lastCall![3]).toContainEqual(expect.objectContaining({ handle: 'ana_v' }));
});

// Leaving the event or signing out between the failure and its retry must not lose the results.
test.each<{ meanwhile: string; act: (desk: Desk) => void }>([
  { meanwhile: 'signs out and in again', act: ({ account }) => account.setUser(null) },
  { meanwhile: 'goes to the dashboard', act: ({ session }) => session.reset() },
])('the results are written although somebody $meanwhile', async ({ act }) => {
  const { hall, cloud, desk, finish } = await beforeTheLastResult();
  cloud.awardSeasonPoints.mockRejectedValueOnce(new Error('no'));
  await finish();
  act(desk);
  await hall.pass(30_000);
  desk.account.setUser('organizer');
  await hall.settle();
  expect(cloud.awardSeasonPoints).toHaveBeenCalledTimes(2);
  // Only the points failed, yet the match records are written twice as well: a retry repeats them
  // along with the points.
  expect(cloud.recordMatchRecords).toHaveBeenCalledTimes(2);
});

// Two desks disagree about the same match, and the merged state decides whether anything may be
// written.
test('a last result that another laptop took back writes nothing until it stands', async () => {
  const { hall, cloud, desk, id, finish } = await beforeTheLastResult();
  const south = hall.createDesk('south');
  await south.start();
  await south.session.openCloud(id);
  const matchId = south.session.tournament!.rounds[0]!.matches[0]!.id;
  await south.setOnline(false);
  await south.session.enterResult(matchId, 4, 1);
  // Reopening takes back the result that south has just entered, and all of this happens offline,
  // so the other desk cannot know of it yet.
  await south.session.enterResult(matchId, 4, 1, false, undefined, undefined, { reopen: true });
  await south.setOnline(true);
  await finish();
  await hall.pass(20_000);
  // After the sync the reopening wins over the first finish, the match is open again and the event
  // is undecided.
  expect(desk.session.tournament!.rounds[0]!.matches[0]!.status).toBe('live');
  expect(cloud.awardSeasonPoints).not.toHaveBeenCalled();
  // Entered on top of the merged state, the result stands this time and the points go out.
  await finish();
  expect(cloud.awardSeasonPoints).toHaveBeenCalled();
});

test('results that could not be written are no trouble any more once they were taken back', async () => {
  const { hall, cloud, desk, finish } = await beforeTheLastResult();
  cloud.awardSeasonPoints.mockRejectedValueOnce(new Error('no'));
  await finish();
  expect(desk.session.statsWriteFailed).toBe(STATS_RETRYING_TEXT);
  // Without its only round the event has no result left to save, so the banner clears although no
  // write has succeeded since.
  desk.session.unpairRound1();
  await hall.settle();
  expect(desk.session.statsWriteFailed).toBeNull();
});

// Award failures are kept apart from the banner: they have their own shorter schedule and never
// show a text to the organizer.
test('the awards follow in the background, six times at most', async () => {
  const { hall, cloud, desk, finish, seconds, note } = await beforeTheLastResult();
  cloud.recordPlayerAwards.mockImplementation(async () => {
    note();
    return 'error';
  });
  await finish();
  await hall.pass(600_000);
  // Waits of 3, 6, 12, 24 and 48 seconds add up to these times; the sixth failure ends the series
  // well before the ten minutes are over.
  expect(seconds).toEqual([0, 3, 9, 21, 45, 93]);
  expect(desk.session.statsWriteFailed).toBeNull();
});

// The first result equals what was last written with success, but the failed correction may still
// have landed, so going back to it has to be written and not skipped as known.
test('a correction whose answer was lost, taken back, leaves the first result on the server', async () => {
  const { hall, cloud, desk, finish } = await beforeTheLastResult();
  await finish(4);
  cloud.recordCareerRows.mockRejectedValueOnce(new Error('no'));
  cloud.recordPlayerAwards.mockResolvedValueOnce('error');
  await finish(5);
  // Drops the calls counted so far, so that the checks below see only what the return to 4 points
  // causes.
  vi.clearAllMocks();
  await finish(4);
  await hall.pass(60_000);
  expect(cloud.recordCareerRows).toHaveBeenCalledOnce();
  // The timer left by the failed correction also fires within the 60 seconds; it finds the rows
  // recorded and sends nothing.
  expect(cloud.recordPlayerAwards).toHaveBeenCalledOnce();
  expect(desk.session.statsWriteFailed).toBeNull();
});

test('an event that was deleted and restored gets its results and its live page back', async () => {
  const { hall, cloud, desk, id, finish } = await beforeTheLastResult();
  await finish();
  cloud.fetchTournamentDeletedAt.mockResolvedValueOnce('2026-03-07');
  // Long enough for the desk to ask the cloud and learn of the deletion, which the mock reports a
  // single time.
  await hall.pass(65_000);
  expect(desk.session.deletedInCloud).not.toBeNull();
  // A registration on a deleted event must not take hold; the check for exactly two players below
  // depends on it.
  desk.session.registerPlayer('Too late');
  vi.clearAllMocks();

  expect(await desk.session.restoreDeleted()).toBe(true);
  await hall.pass(5000);
  expect(desk.session.tournament).toMatchObject({ id, players: [{}, {}] });
  const results = ['awardSeasonPoints', 'recordCareerRows', 'recordMatchRecords', 'recordPlayerAwards'] as const;
  // The same results were already written before the deletion, so a desk that still counted them
  // as recorded would skip them here.
  for (const write of [...results, 'saveEventSnapshot'] as const) expect(cloud[write], write).toHaveBeenCalledOnce();
  expect(desk.session.statsWriteFailed).toBeNull();
});
