/*
 * Plays whole desks against an in-memory cloud on the hall's clock, which moves on with hall.pass.
 * A test acts through a desk's session, lets time pass, and then looks at what a second desk, the
 * backend or the disk holds. A restart is a new desk that gets the disk of a killed one, and two
 * desks on one Map are two tabs of the same device. Promises that are to overlap with a later step
 * are kept and awaited afterwards, so the order of the lines matters.
 */
import { expect, test, vi } from 'vitest';
import { createHall } from '../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../tests/kit/memoryCloud';
import { memoryTexts } from '../../../tests/kit/memoryTexts';
import type { Op } from '../../engine/ops/op';
import { defaultTournamentConfig } from '../../engine/presets/soloDefaults';

// The store warns whenever storage fails, and some tests here make it fail on purpose.
vi.spyOn(console, 'warn').mockImplementation(() => {});

test('what an action adds after its event was left still reaches the others', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  // Kept, not awaited: reset has to close the event while this action is still waiting for its
  // sync.
  const switched = north.session.soloPhases.setRoundRobin(true, { ko: true }); // syncs first
  north.session.reset();
  await hall.pass(5000);
  expect(await switched).toBeNull();
  await hall.pass(5000);
  // South has never held this event, so its phases can only have come by way of the cloud.
  await south.session.openCloud(id);
  expect(south.session.tournament!.phases).toMatchObject({ first: 'rr' });
});

test('what was changed signed out, and left, goes out with the next sign-in, even after a restart', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  north.account.setUser(null);
  // Entered without an account, so this op stays on the disk when the event is left.
  north.session.registerPlayer('Ana');
  north.session.reset();
  await hall.pass(20_000);

  // The new desk gets the old disk but starts signed out, so nothing can go out before the sign-in
  // below.
  const again = hall.createDesk('north', north.kill(), null);
  await again.start();
  await hall.pass(20_000);
  again.account.setUser('organizer');
  await hall.pass(5000);
  await south.session.openCloud(id);
  expect(south.session.tournament!.players).toMatchObject([{ displayName: 'Ana' }]);
});

test('what was entered a moment before signing out goes out with the next sign-in, though its event was left', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  north.session.registerPlayer('Ana');
  await hall.pass(1000); // the public document is out, the op is not
  north.account.setUser(null);
  north.session.reset();
  await hall.pass(20_000);
  // The same desk signs in again without a restart, unlike in the test before.
  north.account.setUser('organizer');
  await hall.pass(5000);
  await south.session.openCloud(id);
  expect(south.session.tournament!.players).toMatchObject([{ displayName: 'Ana' }]);
});

test('what was entered offline goes out after a restart that opens the event of another tab', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  // One Map for both north desks makes them two tabs of one device; south has a disk of its own.
  const disk = new Map<string, unknown>();
  const [friday, sunday, south] = [
    hall.createDesk('north', disk),
    hall.createDesk('north', disk),
    hall.createDesk('south'),
  ];
  for (const desk of [friday, sunday, south]) await desk.start();
  const id = friday.session.create('Friday Cup', defaultTournamentConfig());
  sunday.session.create('Sunday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  // Ana has to be entered after the connection is gone, or her op could reach the cloud before the
  // restart.
  await friday.setOnline(false);
  friday.session.registerPlayer('Ana');
  await hall.pass(2000);
  for (const tab of [friday, sunday]) tab.kill();

  const again = hall.createDesk('north', disk);
  await again.start();
  await hall.pass(5000);
  // The disk has one active id for all its tabs, and Sunday Cup was opened last. Friday Cup
  // therefore has to go out without being on the screen.
  expect(again.session.tournament!.name).toBe('Sunday Cup');
  await south.session.openCloud(id);
  expect(south.session.tournament!.players).toMatchObject([{ displayName: 'Ana' }]);
});

test('two tabs run two events, also after a reload', async () => {
  const hall = createHall();
  // The disk is shared, but the texts go to the first tab and its reload alone. The one active id
  // on the disk could not tell which tab had which event.
  const [disk, texts] = [new Map<string, unknown>(), memoryTexts()];
  const first = hall.createDesk('north', disk, null, texts);
  const second = hall.createDesk('north', disk, null);
  for (const desk of [first, second]) await desk.start();
  first.session.create('Friday Cup', defaultTournamentConfig());
  second.session.create('Sunday Cup', defaultTournamentConfig());
  await hall.pass(2000);
  first.kill();

  const reloaded = hall.createDesk('north', disk, null, texts);
  await reloaded.start();
  expect(reloaded.session.tournament!.name).toBe('Friday Cup');
});

test('an event that was created on a full disk is listed and open after a restart', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north', new Map(), null);
  await desk.start();
  // Set before the event is created, so that the record, the list entry and the active id all meet
  // the full disk.
  desk.faults.full = true;
  const id = desk.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(10_000);
  // List changes that failed stay queued in their order and are tried again after a pause, so they
  // arrive without another action once there is space.
  desk.faults.full = false;
  await hall.pass(5000);
  const again = hall.createDesk('north', desk.kill(), null);
  await again.start();
  // The list comes from the index and the open event from the active id. They are separate keys,
  // so both are checked.
  expect(again.session.localEvents).toEqual([{ id, name: 'Friday Cup' }]);
  expect(again.session.tournament?.id).toBe(id);
});

test('an event that is forgotten here stays forgotten, whatever was under way', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north');
  await desk.start();
  const id = desk.session.create('Friday Cup', defaultTournamentConfig());
  desk.session.registerPlayer('Ana');
  // Not awaited, so the removal falls into a running sync with fresh changes still about to be
  // stored.
  void desk.session.sync();
  await desk.session.deleteLocal(id);
  await hall.pass(20_000);
  // The keys of the record, the journal and the last writer all contain the id, so a write that
  // ends after the removal would show up here.
  expect([...desk.disk.keys()].filter((key) => key.includes(id))).toEqual([]);
});

test('an event that was left and then forgotten does not come back with a late answer', async () => {
  const { cloud } = createMemoryCloud(() => 1);
  // Passes every call on until one answer is held back further down.
  const fetchAllOpsList = vi.fn(cloud.fetchAllOpsList);
  const hall = createHall({ cloud: { ...cloud, fetchAllOpsList } });
  const desk = hall.createDesk('north');
  await desk.start();
  const source = desk.session.create('Friday Cup', defaultTournamentConfig());
  const options = { name: 'Again', keepDrops: false, repointBoard: false, publishFeed: false, abandonSource: false };
  const id = await desk.session.copyRoster(await desk.session.previewRosterCopy(source), options);
  await desk.session.openLocal(source);
  // Entered in the source after the copy was made: this is the one late registration that the pull
  // finds, hence the 1 below.
  desk.session.registerPlayer('Ana');
  await desk.session.openLocal(id);
  await hall.pass(5000);

  // Replaced as soon as the held fetch begins. Calling it earlier would do nothing and leave the
  // fetch waiting for ever, so a turn of the real timer comes first.
  let answer = () => {};
  fetchAllOpsList.mockImplementationOnce(async (event) => {
    await new Promise<void>((resolve) => (answer = resolve));
    return cloud.fetchAllOpsList(event);
  });
  const late = desk.session.pullLateRegistrations();
  desk.session.reset();
  // The hall's own clock would wait for that answer, too.
  await new Promise((resolve) => void setTimeout(resolve));
  await desk.session.deleteLocal(id);
  // The answer arrives when the copy has been left and its keys are gone. Storing the pulled op
  // now would bring the event back.
  answer();
  expect(await late).toBe(1);
  await hall.pass(5000);
  expect([...desk.disk.keys()].filter((key) => key.includes(id))).toEqual([]);
});

test('without an organization nothing counts as saved', async () => {
  // Neither looking up an organization nor setting one up yields any, so the event has nowhere to
  // go.
  const none = async () => null;
  const { cloud } = createMemoryCloud(() => 1);
  const hall = createHall({ cloud: { ...cloud, fetchMyOrg: none, ensureMyWorkspace: none } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig());
  // An event is open, so false and 'fail' come from its own sync, not from what the store answers
  // when none is open.
  expect(await desk.session.syncNow()).toBe(false);
  expect(await desk.session.syncOutcome(hall.time.now(), 1000)).toBe('fail');
  expect(desk.session.syncTroubleSince).toBeNull();
});

test('a full disk where Korvanta runs is told from a lost connection, and what waited goes out by itself', async () => {
  const backend = createMemoryCloud(() => 1);
  let isFull = true;
  const pushOpsToCloud: typeof backend.cloud.pushOpsToCloud = async (ops) => {
    // Thrown before anything is passed on, so the backend holds none of these ops until isFull is
    // turned off.
    if (isFull) throw Object.assign(new Error('The disk is full.'), { code: '53100' });
    await backend.cloud.pushOpsToCloud(ops);
  };
  const hall = createHall({ cloud: { ...backend.cloud, pushOpsToCloud } });
  const desk = hall.createDesk('north');
  await desk.start();
  const id = desk.session.create('Friday Cup', defaultTournamentConfig());
  await desk.session.registerPlayers([{ displayName: 'Ana' }]);
  expect(await desk.session.syncOutcome(hall.time.now(), 1000)).toBe('full');
  isFull = false;
  // Nobody asks for a sync here; time alone has to bring the next attempt.
  await hall.pass(20_000);
  expect(await backend.cloud.fetchAllOpsList(id)).not.toEqual([]);
});

test('what the backend has lost is sent again', async () => {
  const backend = createMemoryCloud(() => 1);
  let isForgetful = false;
  const pushOpsToCloud: typeof backend.cloud.pushOpsToCloud = async (ops) => {
    // While forgetful it resolves without storing anything, so the desk takes the ops for
    // received.
    if (!isForgetful) await backend.cloud.pushOpsToCloud(ops);
  };
  const hall = createHall({ cloud: { ...backend.cloud, pushOpsToCloud } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  const before = backend.opIds().size;
  isForgetful = true;
  desk.session.registerPlayer('Ana');
  await hall.pass(5000);
  isForgetful = false;
  await hall.pass(5000);
  // The backend stores again, but the ordinary rounds do not resend what was once accepted. That
  // takes the deep sync below.
  expect(backend.opIds().size).toBe(before);
  await desk.session.syncNow({ deep: true });
  await hall.settle();
  expect(backend.opIds().size).toBe(before + 1);
});

test('a connection that died without a word holds up the laptop for a minute at most', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  desk.keepSilent(true);
  void desk.session.sync();
  await hall.settle();
  // New requests get answers again, but the sync that began in the silence still waits for its
  // own.
  desk.keepSilent(false);
  await hall.pass(50_000);
  // After 50 seconds the last success is more than 45 seconds old, so the hanging sync still
  // blocks. After 65 it is less than 10 seconds old, so the block ended and a sync succeeded in
  // between, later than second 55.
  expect(hall.time.now() - desk.session.lastSyncOkAt()).toBeGreaterThan(45_000);
  await hall.pass(15_000);
  expect(hall.time.now() - desk.session.lastSyncOkAt()).toBeLessThan(10_000);
});

test('an event that opens late does not take the place of what was opened meanwhile', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north');
  await desk.start();
  const first = desk.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  desk.session.reset();
  // Not awaited, so Sunday Cup is created while this one is still loading.
  const late = desk.session.openCloud(first);
  desk.session.create('Sunday Cup', defaultTournamentConfig());
  expect(await late).toBe('ok');
  expect(desk.session.tournament!.name).toBe('Sunday Cup');
});

test('half an emoji does not cut a laptop off; what the cloud refuses all the same is named and holds up nothing', async () => {
  const backend = createMemoryCloud(() => 1);
  const pushOpsToCloud: typeof backend.cloud.pushOpsToCloud = async (ops) => {
    const text = JSON.stringify(ops);
    // One bad op refuses the whole batch, so the desk has to find out which one it was for the
    // others to get through.
    if (/\\\\ud83d(?!\\\\ud)|\\\\u0000|Refused/i.test(text)) throw Object.assign(new Error('no'), { code: '22P05' });
    await backend.cloud.pushOpsToCloud(ops);
  };
  const hall = createHall({ cloud: { ...backend.cloud, pushOpsToCloud } });
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig());
  // The first name ends in half of a surrogate pair and the last in a NUL character; the one in
  // the middle is well formed but refused by this backend.
  for (const name of ['🔥 Ana \ud83d', 'Refused', 'Ben\0']) desk.session.registerPlayer(name);
  await hall.pass(5000);
  expect(desk.session.tournament!.players.map((player) => player.displayName)).toEqual(['🔥 Ana ', 'Refused', 'Ben']);
  expect(desk.session.refusedOps.map(({ payload }) => payload.displayName)).toEqual(['Refused']);
  // The creation, Ana and Ben make three; the refused op is not among them.
  expect(backend.opIds().size).toBe(3);
  expect(desk.session.syncTroubleSince).toBeNull();
});

test('before an event leaves this laptop, what exists only here is sent, or counted', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north');
  await desk.start();
  const id = desk.session.create('Friday Cup', defaultTournamentConfig());
  desk.session.registerPlayer('Ana');
  // No time has passed since Ana was entered, so the count itself has to send her op first.
  expect(await desk.session.countUnsent(id)).toBe(0);
  await desk.setOnline(false);
  for (const name of ['Ben', 'Cem']) desk.session.registerPlayer(name);
  desk.session.reset();
  // Ben and Cem are counted although the event is no longer open.
  expect(await desk.session.countUnsent(id)).toBe(2);
  // Waits on the hall's clock, so it must be started before time passes and awaited after.
  const left = desk.session.sendUnsent(3000);
  await hall.pass(3000);
  expect(await left).toEqual(['Friday Cup']);
  await desk.setOnline(true);
  const sent = desk.session.sendUnsent(3000);
  await hall.pass(3000);
  expect(await sent).toEqual([]);

  const guest = hall.createDesk('guest', new Map(), null);
  await guest.start();
  const own = guest.session.create('Home Cup', defaultTournamentConfig());
  guest.session.reset();
  await hall.pass(2000);
  // Without an account nothing can be sent, so the op that created the event counts.
  expect(await guest.session.countUnsent(own)).toBe(1);
});

test('an out-of-date laptop has nothing left to send: a newer one publishes', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north');
  await desk.start();
  const id = desk.session.create('Friday Cup', defaultTournamentConfig());
  const newer = { opId: 'newer', tournamentId: id, deviceId: 'newer', lamport: 9, wallClock: '', payload: {} };
  // Merged into the log as if another tab had stored it, which works only while this desk holds
  // the event. The cast is needed because this build does not know the type.
  desk.store.takeForeignOps(id, [{ ...newer, type: 'SOMETHING_NEW' } as unknown as Op]);
  desk.session.registerPlayer('Ana');
  await hall.pass(5000);
  expect(desk.session.staleBundle).toBe(true);
  // Ana was entered after the unknown op came in, yet the event is not named as unsent.
  expect(await desk.session.sendUnsent(0)).toEqual([]);
});

test('a dead connection closes nobody’s event; the answer "not yours" does, however late', async () => {
  const { cloud } = createMemoryCloud(() => 1);
  const hall = createHall({ cloud });
  const first = hall.createDesk('north');
  await first.start();
  first.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);

  const again = hall.createDesk('north', first.kill());
  again.keepSilent(true);
  await again.start();
  // The same account as before, so its event opens without waiting for the backend.
  expect(again.session).toMatchObject({ loaded: true, tournament: { name: 'Friday Cup' } });

  const colleague = hall.createDesk('north', again.kill(), 'colleague');
  colleague.keepSilent(true);
  await colleague.start();
  // Start has finished, but loaded stays false while the desk is still asking whether the event
  // belongs to this account.
  expect(colleague.session.loaded).toBe(false);
  await hall.pass(4000);
  expect(colleague.session).toMatchObject({ loaded: true, tournament: { name: 'Friday Cup' } });
  colleague.keepSilent(false); // and the backend shows them no organization
  await hall.pass(60_000);
  // The late answer takes the event off the screen and leaves its name, so the console can say
  // what was closed.
  expect(colleague.session).toMatchObject({ tournament: null, closedEvent: 'Friday Cup' });
});

test('ops carry the time of the laptop, also after its clock was set right', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const desk = hall.createDesk('north', new Map(), null);
  await desk.start();
  desk.setClockWrong(24 * 60);
  desk.session.create('Friday Cup', defaultTournamentConfig());
  desk.setClockWrong(0);
  desk.session.registerPlayer('Ana');
  // The event was created under the wrong clock. A time that still ran ahead from there would
  // exceed this bound, which leaves one second of slack.
  expect(Date.parse(desk.session.tournament!.players[0]!.registeredAt!)).toBeLessThan(hall.time.now() + 1000);
});

test('storage that does not answer leaves the console usable; a late answer brings its events', async () => {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const before = hall.createDesk('north', new Map(), null);
  await before.start();
  before.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(2000);
  const desk = hall.createDesk('north', before.kill(), null);
  const answer = desk.holdStorage();
  // Not awaited, because start ends only when storage has answered.
  const started = desk.store.start();
  // As long as the store's patience: its timer then opens the console with the events marked as
  // unread.
  await hall.pass(4000);
  expect(desk.session).toMatchObject({ loaded: true, isUnread: true, localEvents: [] });
  desk.session.create('Sunday Cup', defaultTournamentConfig());
  answer();
  await started;
  expect(desk.session.isUnread).toBe(false);
  // The last opened comes first. Friday Cup from the late answer joins the list behind Sunday Cup
  // and does not replace it on the screen.
  expect(desk.session.localEvents.map(({ name }) => name)).toEqual(['Sunday Cup', 'Friday Cup']);
  expect(desk.session.tournament!.name).toBe('Sunday Cup');
});
