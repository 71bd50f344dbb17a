/*
 * Plays the life of a post on the events board with simulated laptops that share one in-memory
 * cloud, one clock and one mutable post object. Desks act through their sessions, the clock is
 * moved by hand to let syncs and retries happen, and the assertions compare the post with what the
 * desks show. Some tests write to the post directly, which plays a change made elsewhere that the
 * desks have to find out for themselves. Others queue failures on the mocked cloud calls or take a
 * desk off the network. The order of calls matters: a sync shows its effect once enough time has
 * been passed.
 */
import { expect, test, vi } from 'vitest';
import { createHall, type Desk } from '../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../tests/kit/memoryCloud';
import type { BoardPostFormat } from '../../backend/events/boardPosts';
import type { EventConfig } from '../../engine/model/event';
import { defaultTournamentConfig } from '../../engine/presets/soloDefaults';
import type { DeskCloud } from './context/deskCloud';

/** One post on the events board, and the laptops that may run it. */
function hallWithPost(first: Partial<BoardPostFormat> = {}) {
  // The one state that the cloud functions below and the tests share. Reading the format hands out
  // a copy, so a desk keeps what it read at that moment, while a test that changes this object
  // changes what the next read returns.
  const post: BoardPostFormat = {
    teamSize: null,
    eventFormat: 'swiss',
    tournamentId: null,
    status: 'upcoming',
    ...first,
  };
  // Both lookups go from the event to its post. Setting post.tournamentId to null therefore makes
  // them answer null, which is how the tests take a post away from its event.
  const links = (id: string) =>
    post.tournamentId === id ? { id: 'post', accepting: null, ...post, status: post.status as 'live' } : null;
  // Remembers whether the event itself ended the post. A test that sets the status to completed
  // directly leaves this false, and that is how a finish by hand is told apart.
  let endedByEvent = false;
  const backend = createMemoryCloud(() => 1).cloud;
  // The mocks pass through to working versions unless a test overrides them, so one test can let a
  // single call fail and leave the rest of the flow intact.
  const cloud = {
    ...backend,
    upsertTournament: vi.fn(backend.upsertTournament),
    fetchBoardPostFormat: vi.fn<DeskCloud['fetchBoardPostFormat']>(async () => ({ ...post })),
    findBoardPostStrict: async (id: string) => links(id),
    firstBoardPostId: async (id: string) => links(id)?.id ?? null,
    linkBoardPost: vi.fn<DeskCloud['linkBoardPost']>(async (_id, tournamentId, goLive) => {
      // Linking the same event again succeeds, so a repeated call does no harm; a different event
      // is refused with the id that came first. Link and live status change in one step, and a
      // false goLive adds nothing to the assignment.
      if (post.tournamentId && post.tournamentId !== tournamentId) return { linkedTo: post.tournamentId };
      Object.assign(post, { tournamentId }, goLive && { status: 'live' });
      return 'ok';
    }),
    fetchTournamentDeletedAt: vi.fn<DeskCloud['fetchTournamentDeletedAt']>(async () => null),
    undeleteTournament: async () => 'lifted' as const,
    markBoardPostCompleted: vi.fn<DeskCloud['markBoardPostCompleted']>(async () => {
      // A post that is already completed keeps the flag as it was: true if the event ended it
      // before, false if somebody did so by hand.
      if (post.status !== 'completed') endedByEvent = true;
      post.status = 'completed';
    }),
    markBoardPostResumed: async () => {
      // Resuming takes back an end that came from the event and leaves one set by hand. The flag
      // is cleared, so a second resume changes nothing.
      if (endedByEvent) post.status = 'live';
      endedByEvent = false;
    },
    checkinRegistrant: vi.fn<DeskCloud['checkinRegistrant']>(async () => {}),
    updateBoardPost: vi.fn<DeskCloud['updateBoardPost']>(async (_id, patch) => void Object.assign(post, patch)),
  };
  const hall = createHall({ cloud });
  return { post, cloud, hall, north: hall.createDesk('north'), south: hall.createDesk('south') };
}

// The shapes are partial and name what tells the formats apart: a bracket-only config, a first
// phase of groups without a knockout, or a team format of 5 that is knockout only.
test.each([
  { format: 'double' as const, teamSize: null, shape: { config: { bracketOnly: true, elimination: 'double' } } },
  { format: 'groups_only' as const, teamSize: null, shape: { phases: { first: 'rr', ko: false } } },
  { format: 'single' as const, teamSize: 5, shape: { format: { teamSize: 5, koOnly: true } } },
])('a post for $format (team size $teamSize) becomes such an event', async ({ format, teamSize, shape }) => {
  const { post, cloud, hall, north } = hallWithPost({ eventFormat: format, teamSize });
  await north.start();
  const run = () => north.session.runCommunityEvent('post', 'Friday Cup', null, 'upcoming');
  // The second call finds the post's id still in flight and returns without doing anything.
  // Without that guard two events would be created and the count of local events below would be 2.
  await Promise.all([run(), run()]); // a double click
  await hall.pass(5000);
  expect(north.session.tournament).toMatchObject({ name: 'Friday Cup', ...shape });
  expect(north.session.localEvents).toHaveLength(1);
  expect(post).toMatchObject({ tournamentId: north.session.tournament!.id, status: 'live', eventFormat: format });
  expect(north.session.boardPost).toMatchObject({ id: 'post', status: 'live' });
  // The event was built from the post's own format, so there is no difference to write back to the
  // board.
  expect(cloud.updateBoardPost).not.toHaveBeenCalled();
});

test('a prepared event goes live later, the board follows its format, and the other laptop learns of it', async () => {
  const { post, hall, north, south } = hallWithPost();
  await north.start();
  await south.start();
  await north.session.prepareCommunityEvent('post', 'Friday Cup');
  await hall.pass(5000);
  // South passes no event id. The post already links north's event by now, so south reads that
  // link from the board and opens the same event instead of making a second one.
  await south.session.prepareCommunityEvent('post', 'Friday Cup');
  await hall.settle();
  expect(south.session.boardPost!.status).toBe('upcoming');
  // The post started as 'swiss'. Changing the shape on the desk must reach the post, or the board
  // would announce a format that is not played.
  await north.session.bracket.setShape('single');
  await hall.pass(5000);
  expect(post.eventFormat).toBe('single');
  await north.session.goLive();
  expect(post.status).toBe('live');
  // South makes no call of its own here; a minute on the clock has to be enough for it to notice
  // the new status.
  await hall.pass(60_000);
  expect(south.session.boardPost!.status).toBe('live');
});

test('who was checked in without network is checked in with the next sync, and asked for once', async () => {
  const { cloud, hall, north } = hallWithPost();
  await north.start();
  await north.session.prepareCommunityEvent('post', 'Friday Cup');
  await hall.pass(5000);
  // The two rejections are used up in order: the first hits ana, the second ben. Later calls reach
  // the working default.
  cloud.checkinRegistrant.mockRejectedValueOnce(new Error('offline'));
  cloud.checkinRegistrant.mockRejectedValueOnce(new Error('not authorized'));
  await expect(north.session.checkinExpected('ana')).rejects.toThrow('offline');
  await expect(north.session.checkinExpected('ben')).rejects.toThrow('not authorized');
  await hall.pass(60_000);
  // Ana's check-in is repeated because it failed for lack of network, and once it succeeds it is
  // not sent again. Ben's was refused by the backend, so repeating it would not help. That makes
  // three calls.
  expect(cloud.checkinRegistrant.mock.calls.map(([, handle]) => handle)).toEqual(['ana', 'ben', 'ana']);
});

test('a champion crowned without network ends the post as soon as there is one', async () => {
  const { post, hall, north } = hallWithPost();
  await north.start();
  await north.session.runCommunityEvent('post', 'Friday Cup', null, 'upcoming');
  north.session.registerPlayer('Ada');
  await hall.pass(5000);
  await north.setOnline(false);
  // Only Ada is registered and no round was played, hence the force option. The event is decided
  // on this desk at once, while the post stays live until the network is back.
  await north.session.crownChampion(north.session.tournament!.players[0]!.id, { force: true });
  expect((await north.session.previewRosterCopy(north.session.tournament!.id)).isOver).toBe(true);
  await hall.pass(5000);
  expect(post.status).toBe('live');
  await north.setOnline(true);
  await hall.pass(60_000);
  expect(post.status).toBe('completed');
  expect(north.session.boardPost!.status).toBe('completed');
});

/** A 1v1 event of one round without a knockout, up to its last result. */
async function beforeTheLastResult() {
  const { hall, north, south, ...rest } = hallWithPost({ eventFormat: 'swiss_only' });
  await north.start();
  await south.start();
  await north.session.runCommunityEvent('post', 'Club Night', null, 'upcoming');
  const event = north.session.tournament!;
  // With one Swiss round and no knockout, the results of the first round decide the event.
  north.session.updateConfig({ ...event.config, swissRounds: 1 });
  for (const name of ['Ada', 'Bea', 'Cleo', 'Dora']) north.session.registerPlayer(name);
  await north.session.pairRound();
  await hall.pass(20_000);
  // South joins after the round has been paired and synced, so both desks hold the same open
  // matches.
  await south.session.openCloud(event.id);
  // Splits 4 points per match, so 4 gives 4:0 and 0 gives 0:4. Calling it again on the same round
  // overwrites the results, which is how a correction is played. The wait lets the other desk and
  // the board catch up.
  const finish = async (desk: Desk, aPoints = 4) => {
    for (const { id } of desk.session.tournament.rounds.at(-1)!.matches) {
      await desk.session.enterResult(id, aPoints, 4 - aPoints);
    }
    await hall.pass(20_000);
  };
  // Merges over the config that this desk holds now, so a change made earlier on the other desk is
  // kept if it has been synced.
  const change = async (desk: Desk, config: Partial<EventConfig>) => {
    desk.session.updateConfig({ ...desk.session.tournament.config, ...config });
    await hall.pass(20_000);
  };
  return { ...rest, hall, north, south, id: event.id, finish, change };
}

test('the standings end the post; one more round or a top cut puts it live again, whoever adds it', async () => {
  const { post, hall, north, south, id, finish, change } = await beforeTheLastResult();
  await finish(north);
  expect(post.status).toBe('completed');
  // Each result flips from 4:0 to 0:4. The winner changes, but the event is still decided, so the
  // post must not go live in between and stay there.
  await finish(south, 0); // corrected
  expect(post.status).toBe('completed');
  // One of two rounds is played now, so the event is open again. North ended the post and south
  // reopens it: the right to resume belongs to the event, not to the desk that reported the end.
  await change(south, { swissRounds: 2 });
  expect(post.status).toBe('live');
  await south.session.pairRound();
  await finish(south);
  expect([north, south].map(({ session }) => session.boardPost!.status)).toEqual(['completed', 'completed']);

  south.kill();
  // The new desk is built from what kill() returns, like a laptop that restarts. Opening the
  // finished event again must leave the post completed, and a top cut added after the restart must
  // still reopen it.
  const again = hall.createDesk('north', north.kill());
  await again.start();
  await again.session.openLocal(id);
  await hall.pass(20_000);
  expect(post.status).toBe('completed');
  await change(again, { topCut: 2 });
  expect(post.status).toBe('live');
});

test('a post that somebody finished by hand stays so, whatever its event does', async () => {
  const { post, north, finish, change } = await beforeTheLastResult();
  // Written past markBoardPostCompleted, so the event does not count as the one that ended the
  // post. The extra round below therefore has nothing to take back.
  post.status = 'completed';
  await finish(north);
  await change(north, { swissRounds: 2 });
  expect(post.status).toBe('completed');
});

test('where one post was finished by hand, another one of the same event still ends with it', async () => {
  const { post, cloud, hall, north, south, id, finish } = await beforeTheLastResult();
  // With south gone, the single expected call can come from one desk only.
  south.kill();
  post.status = 'completed';
  const again = hall.createDesk('north', north.kill());
  await again.start();
  // The restarted desk reads a post that is completed before the last result is in. It must still
  // report the end of the event, because a second post linked to the same event would otherwise
  // stay live.
  await again.session.openLocal(id);
  await hall.pass(20_000);
  await finish(again);
  expect(cloud.markBoardPostCompleted).toHaveBeenCalledOnce();
});

test('an event that was left after its last result ends its post, however often that fails at first', async () => {
  const { post, cloud, hall, north, south } = await beforeTheLastResult();
  south.kill();
  // Five failures are queued, so the sixth attempt is the first that can succeed.
  for (let tries = 0; tries < 5; tries++) cloud.markBoardPostCompleted.mockRejectedValueOnce(new Error('offline'));
  for (const { id } of north.session.tournament.rounds[0]!.matches) await north.session.enterResult(id, 4, 0);
  // The event is left before the clock has moved. Reporting its end must therefore go on, retries
  // included, while the event is no longer on the screen.
  north.session.newEvent();
  await hall.pass(120_000);
  expect(post.status).toBe('completed');
});

test('a laptop that comes back after the event went on does not end its post', async () => {
  const { post, cloud, hall, north, south, id, finish, change } = await beforeTheLastResult();
  // Cut off from north, south enters the last results itself. Its own log then says that the event
  // is over, which stops being true once north adds a second round.
  await south.setOnline(false);
  await finish(south);
  await finish(north);
  await change(north, { swissRounds: 2 });
  // North's finish has already called this mock. Clearing it makes the assertion below speak about
  // the returning laptop alone.
  cloud.markBoardPostCompleted.mockClear();
  const again = hall.createDesk('south', south.kill());
  await again.start();
  await again.session.openLocal(id);
  await hall.pass(20_000);
  expect(cloud.markBoardPostCompleted).not.toHaveBeenCalled();
  expect(post.status).toBe('live');
});

test('who runs a post whose event the standings have decided reads that it has finished', async () => {
  const { north, id, finish } = await beforeTheLastResult();
  await finish(north);
  // The status handed in is outdated: it says upcoming although the post is completed. The desk
  // opens the event, sees from its log that it is over and refuses to put the post live.
  const run = north.session.runCommunityEvent('post', 'Club Night', id, 'upcoming');
  await expect(run).rejects.toThrow('"Club Night" has already finished, so it was opened but NOT put live.');
});

test('a laptop that was opened without network finds the post once there is one', async () => {
  const { hall, north } = hallWithPost();
  await north.start();
  await north.session.prepareCommunityEvent('post', 'Friday Cup');
  await hall.pass(2000);
  const again = hall.createDesk('north', north.kill());
  // Taken offline before the start, so the desk has no chance to read the post. It shows none for
  // a whole minute and must look again by itself once it is online.
  await again.setOnline(false);
  await again.start();
  await hall.pass(60_000);
  expect(again.session.boardPost).toBeNull();
  await again.setOnline(true);
  await hall.pass(5000);
  expect(again.session.boardPost).toMatchObject({ id: 'post', status: 'upcoming' });
});

test('a post that another laptop has deleted is forgotten, one that can only not be read stays', async () => {
  const { post, cloud, hall, north, south } = hallWithPost();
  await north.start();
  await south.start();
  await north.session.prepareCommunityEvent('post', 'Friday Cup');
  await hall.pass(5000);
  await south.session.prepareCommunityEvent('post', 'Friday Cup');
  // First both desks are online, then south is cut off for a minute. A failed read says nothing
  // about the post, so south must keep what it knew.
  for (const [desk, isOnline] of [
    [north, true],
    [south, false],
  ] as const) {
    await desk.setOnline(isOnline);
    await hall.pass(60_000);
    expect(desk.session.boardPost).toMatchObject({ status: 'upcoming' });
  }

  // Now the lookup succeeds and answers that no post links this event. Unlike a failed read, that
  // is a reason to forget the post.
  post.tournamentId = null;
  cloud.updateBoardPost.mockRejectedValue(new Error('it may have been deleted'));
  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes. Awaiting it right here could wait for a clock that nobody moves.
  const goesLive = expect(north.session.goLive()).rejects.toThrow('not linked to a board post');
  await hall.pass(60_000);
  await goesLive;
  await south.setOnline(true);
  await hall.pass(60_000);
  expect([north, south].map(({ session }) => session.boardPost)).toEqual([null, null]);
});

test('an event that is restored after its deletion has lost its post', async () => {
  const { post, cloud, hall, north } = hallWithPost();
  await north.start();
  await north.session.runCommunityEvent('post', 'Friday Cup', null, 'upcoming');
  await hall.pass(5000);
  post.tournamentId = null;
  // One read reports the deletion date; later reads answer null again, as for an event that is not
  // deleted.
  cloud.fetchTournamentDeletedAt.mockResolvedValueOnce('2026-03-07');
  await hall.pass(65_000);
  expect(north.session.deletedInCloud).not.toBeNull();
  expect(await north.session.restoreDeleted()).toBe(true);
  await hall.settle();
  expect(north.session.boardPost).toBeNull();
});

test('a post whose event opens too late leaves the one opened meanwhile alone', async () => {
  const { post, hall, north, south } = hallWithPost();
  await north.start();
  await south.start();
  await north.session.prepareCommunityEvent('post', 'Friday Cup');
  await hall.pass(5000);
  // With the event id given, the run goes straight to opening it from the cloud. The next line
  // creates another event while that is still under way, so the event on screen is no longer the
  // one asked for, and the post is not put live.
  const run = south.session.runCommunityEvent('post', 'Friday Cup', post.tournamentId, 'upcoming');
  south.session.create('Sunday Cup', defaultTournamentConfig());
  await run;
  await hall.pass(5000);
  expect(south.session).toMatchObject({ boardPost: null, tournament: { name: 'Sunday Cup' } });
  expect(post.status).toBe('upcoming');
});

test('a post that is read too late makes no event over the one opened meanwhile', async () => {
  const { post, north } = hallWithPost();
  await north.start();
  const run = north.session.runCommunityEvent('post', 'Friday Cup', null, 'upcoming');
  // Runs while the format is still being read. The desk compares the event on screen before and
  // after that read, finds a new one and stops before it creates or links anything.
  north.session.create('Sunday Cup', defaultTournamentConfig());
  await run;
  expect(north.session).toMatchObject({ tournament: { name: 'Sunday Cup' }, localEvents: [{ name: 'Sunday Cup' }] });
  expect(post).toMatchObject({ status: 'upcoming', tournamentId: null });
});

test('two laptops run one post at once: the slower one opens the other’s event and says so', async () => {
  const { post, hall, north, south } = hallWithPost();
  await north.start();
  await south.start();
  // Both desks read the post before either has linked it, so each creates its own event. The first
  // link wins and the other desk is told which event the post has. allSettled keeps both outcomes,
  // since one of them rejects.
  const outcomes = await Promise.allSettled(
    [north, south].map(({ session }) => session.runCommunityEvent('post', 'Friday Cup', null, 'upcoming')),
  );
  await hall.pass(5000);
  expect(outcomes.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const lost = outcomes.find((outcome) => outcome.status === 'rejected')!;
  expect(String(lost.reason)).toContain('Another desk opened "Friday Cup" at the same moment');
  // The desk that lost has switched events, so both end up on the one the board links to.
  for (const { session } of [north, south]) expect(session.tournament!.id).toBe(post.tournamentId);
});

/**
 * Its message reappears in brackets at the end of the texts below, which shows that the cause is
 * passed on to the organizer.
 */
const offline = new Error('no network');
test.each<{
  when: string;
  fail: (cloud: ReturnType<typeof hallWithPost>['cloud']) => void;
  text: string;
  events: number;
}>([
  {
    when: 'the post cannot be read',
    fail: (cloud) => cloud.fetchBoardPostFormat.mockRejectedValue(offline),
    text: `Couldn't read "Friday Cup" from the board, so nothing was created. Check your connection and press Run again. (no network)`,
    events: 0,
  },
  {
    when: 'the post is gone',
    fail: (cloud) => cloud.fetchBoardPostFormat.mockResolvedValue(null),
    text: '"Friday Cup" is no longer on the board',
    events: 0,
  },
  {
    when: 'the event cannot be saved',
    // Saving comes after creating, so the event already exists on this device: one local event is
    // left, and the post stays without a link.
    fail: (cloud) => cloud.upsertTournament.mockRejectedValue(offline),
    text: 'so it is not linked to the board yet. Check your connection, then link it on the dashboard with Edit → Link tournament. (no network)',
    events: 1,
  },
  {
    when: 'the link fails three times',
    fail: (cloud) => cloud.linkBoardPost.mockRejectedValue(offline),
    text: '"Friday Cup" is running, but it could not be linked to its board post',
    events: 1,
  },
])('$when: the organizer reads what to do', async ({ fail, text, events }) => {
  const { post, cloud, hall, north } = hallWithPost();
  fail(cloud);
  await north.start();
  // Turning the rejection into text at once gives it a handler while the clock is moved, and the 2
  // seconds let the waits between link attempts run out.
  const run = north.session.runCommunityEvent('post', 'Friday Cup', null, 'upcoming').catch(String);
  await hall.pass(2000);
  expect(await run).toContain(text);
  expect(north.session.localEvents).toHaveLength(events);
  expect(post.tournamentId).toBeNull();
});

test('a roster copy keeps numbers and format, takes over the post, and takes in who comes late', async () => {
  const { post, hall, north, south } = hallWithPost();
  await north.start();
  await south.start();
  await north.session.prepareCommunityEvent('post', 'Friday Cup');
  const source = north.session.tournament!.id;
  // The second argument fixes the player's id, so players can be named by it later, as in dropping
  // Ben. He leaves before the first round, which the copy keeps as droppedRound 0.
  for (const name of ['Ana', 'Ben', 'Cem']) north.session.registerPlayer(name, name);
  north.session.dropPlayer('Ben');
  await north.session.bracket.setShape('double');
  await hall.pass(5000);
  await south.session.openCloud(source);

  const preview = await north.session.previewRosterCopy(source);
  expect(preview).toMatchObject({ cloudState: 'ok', linkedEventId: 'post', straight: 'double', isOver: false });
  // A blank name falls back to the source's name with "(restart)" added. abandonSource renames the
  // source, so the two cannot be confused in the list.
  const options = { name: ' ', keepDrops: true, repointBoard: true, publishFeed: false, abandonSource: true };
  const copy = await north.session.copyRoster(preview, options);
  expect(north.session.tournament).toMatchObject({
    id: copy,
    name: 'Friday Cup (restart)',
    config: { bracketOnly: true, elimination: 'double' },
    players: [{ id: 'Ana' }, { id: 'Ben', droppedRound: 0 }, { id: 'Cem' }],
  });
  expect(post.tournamentId).toBe(copy);
  expect(north.session.localEvents.map(({ name }) => name)).toEqual(['Friday Cup (restart)', '(ABANDONED) Friday Cup']);

  // South still has the source open, so Dia registers there and not in the copy.
  south.session.registerPlayer('Dia', 'Dia');
  await hall.pass(5000);
  // With true, the call counts who would come and adds nobody: 1 is returned while the copy still
  // has 3 players. The next call takes Dia in, and a further one finds nobody new.
  expect(await north.session.pullLateRegistrations(true)).toBe(1);
  expect(north.session.tournament!.players).toHaveLength(3);
  expect(await north.session.pullLateRegistrations()).toBe(1);
  expect(north.session.tournament!.players.at(-1)).toMatchObject({ id: 'Dia' });
  expect(await north.session.pullLateRegistrations()).toBe(0);

  await north.session.openLocal(source);
  await hall.pass(5000);
  expect(north.session.tournament!.name).toBe('(ABANDONED) Friday Cup');
  // The post links the copy now, so the source must not show it or change it any more.
  expect(north.session.boardPost).toBeNull();
});

test('a copy that cannot take over the post is not made', async () => {
  const { cloud, hall, north } = hallWithPost();
  await north.start();
  await north.session.prepareCommunityEvent('post', 'Friday Cup');
  const source = north.session.tournament!.id;
  const preview = await north.session.previewRosterCopy(source);
  // Taking over the post fails, and that must stop the copy as a whole: no new event in the list,
  // and the source keeps its name although abandonSource was set.
  cloud.updateBoardPost.mockRejectedValue(offline);
  const options = { name: '', keepDrops: false, repointBoard: true, publishFeed: false, abandonSource: true };
  const copy = north.session.copyRoster(preview, options).catch(String);
  await hall.pass(2000);
  expect(await copy).toContain('so nothing was copied — the board still shows "Friday Cup"');
  expect(north.session.localEvents).toEqual([{ id: source, name: 'Friday Cup' }]);
  // An event that was not made as a copy has no source to take late players from, so the answer is
  // 0.
  north.session.create('Other Cup', defaultTournamentConfig());
  expect(await north.session.pullLateRegistrations()).toBe(0);
});
