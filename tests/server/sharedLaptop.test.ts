/*
 * Several accounts sign in one after another on the same simulated laptop, against a real test
 * backend, to check which events each of them finds open and what reaches the cloud. The helpers
 * swap the client behind the mocked modules, tell the desk who is signed in, and let the hall's
 * simulated time pass so that syncing can happen. Backend and hall are shared by both tests. The
 * second expects the events that the first left in the cloud, so their order matters and it can't
 * run alone.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { testBackend, type Person, type TestBackend } from '../../services/backend/test/testBackend';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { createHall, type Desk } from '../kit/deskWorld';
import { signedIn } from '../kit/signedInAs';

// Vitest hoists these mocks above the imports, so the factory has to load the kit itself instead
// of using the imported binding.
vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);
vi.mock('../../src/backend/signIn/authClient', async () => (await import('../kit/signedInAs')).mockedAuthClient());
vi.spyOn(console, 'warn').mockImplementation(() => {});

let backend: TestBackend;
/** The staff of two communities, a player, and an administrator. */
let north: Person, south: Person, player: Person, admin: Person;
beforeAll(async () => {
  backend = await testBackend();
  // Promise.all keeps the order of the names, whichever sign-up ends first, so each person lands
  // in the right variable.
  [north, south, player, admin] = (await Promise.all(
    ['north', 'south', 'player', 'admin'].map((name) => backend.signedUp(name)),
  )) as [Person, Person, Person, Person];
  for (const [name, { userId }] of Object.entries({ North: north, South: south })) {
    await backend.sql(
      `with org as (insert into organizations (name, verified) values ($1, true) returning id)
       insert into org_staff (org_id, user_id) select id, $2 from org`,
      [name, userId],
    );
  }
  // The upsert works whether or not signing up has already created a profile row.
  await backend.sql(
    `insert into profiles (user_id, role) values ($1, 'admin') on conflict (user_id)
    do update set role = 'admin'`,
    [admin.userId],
  );
});
afterAll(() => backend.close());

const hall = createHall();

/**
 * The desk is signed out before the shared client changes hands, so it isn't left with one user's
 * id and another's client. With null it simply stays signed out.
 */
async function signIn(desk: Desk, person: Person | null) {
  desk.account.setUser(null);
  signedIn.client = person;
  desk.account.setUser(person?.userId ?? null);
  await hall.pass(1000);
}

/** The next morning: the same laptop, still signed in. */
async function restart(desk: Desk, { isSilent = false } = {}) {
  // What kill returns goes where a new laptop gets an empty Map: the next desk starts from what
  // the old one left. The name is the same, too.
  const again = hall.createDesk(desk.name, desk.kill(), signedIn.client?.userId ?? null);
  // This has to be set before the start, as start may already do what the silence is meant to
  // cover.
  again.keepSilent(isSilent);
  await again.start();
  await hall.pass(1000);
  return again;
}

const openOn = ({ session }: Desk) => session.tournament?.name ?? null;

/** Where the backend has events, by the name of their organization, and what is in their logs. */
const inCloud = () =>
  backend.sql(`select org.name as org, event.name, count(op.*)::int as ops from tournaments event
    join organizations org on org.id = event.org_id left join op_log op on op.tournament_id = event.id
    group by org.name, event.name order by event.name`);

test('only who may have an event finds it open on a shared laptop, and as it was left', async () => {
  let laptop = hall.createDesk('shared', new Map(), null);
  await laptop.start();
  await signIn(laptop, north);
  const id = laptop.session.create('Friday Cup', defaultTournamentConfig());
  await hall.pass(5000);
  // Ana is entered offline, and the laptop is online again only after north has signed out. Her
  // registration is therefore still unsent when the next accounts arrive.
  await laptop.setOnline(false);
  laptop.session.registerPlayer('Ana');
  await signIn(laptop, null);
  await laptop.setOnline(true);

  await signIn(laptop, player);
  expect(laptop.session).toMatchObject({ loaded: true, tournament: null, closedEvent: 'Friday Cup' });
  expect(await laptop.session.openLocal(id)).toBe('others');
  expect(await laptop.session.sendUnsent(0)).toEqual([]);
  await expect(laptop.session.previewRosterCopy(id)).rejects.toThrow('belongs to another account');
  laptop = await restart(laptop, { isSilent: true });
  expect(await laptop.session.sendUnsent(0), 'nobody is asked about what others left').toEqual([]);
  laptop = await restart(laptop);
  expect(openOn(laptop)).toBeNull();

  await signIn(laptop, south);
  expect(openOn(laptop)).toBeNull();
  laptop.session.create('Sunday Cup', defaultTournamentConfig({ swissRounds: 1, topCut: 0 }));
  await hall.pass(5000);
  // Friday Cup still has only the op of its creation: Ana's waits on the laptop, although two
  // other accounts have been online there since.
  expect(await inCloud()).toEqual([
    { org: 'North', name: 'Friday Cup', ops: 1 },
    { org: 'South', name: 'Sunday Cup', ops: 1 },
  ]);
  await signIn(laptop, admin);
  // The administrator is on no staff, hence no orgId, but may go on with the event that south left
  // open.
  expect(laptop.session).toMatchObject({ tournament: { name: 'Sunday Cup' }, cloudEnabled: true, orgId: null });
  await laptop.session.registerPlayers(['Sol', 'Ray'].map((displayName) => ({ displayName })));
  await laptop.session.pairRound();
  // One Swiss round, no top cut and two players: this is the only match of the event.
  void laptop.session.enterResult(laptop.session.tournament.rounds[0]!.matches[0]!.id, 4, 1);
  await hall.pass(5000);
  // The left join keeps the event's row even without points, so a missing award shows as counts:
  // false and not as a missing row.
  const [live] = await backend.sql(`select snapshot->'org'->>'name' as org, first_awarded_at is not null as counts
    from tournaments left join event_points on tournament_id = id where name = 'Sunday Cup'`);
  expect(live, 'it counts, and under the name of the community').toEqual({ org: 'South', counts: true });

  await signIn(laptop, north);
  expect(laptop.session.tournament).toMatchObject({ id, players: [{ displayName: 'Ana' }] });
  await hall.pass(5000);
  // One op for the creation and one for Ana, sent now that north is back.
  expect(await inCloud()).toContainEqual({ org: 'North', name: 'Friday Cup', ops: 2 });
  await signIn(laptop, south);
  expect(openOn(laptop)).toBe('Sunday Cup');
});

test('what a guest made waits for whom it belongs to: a player has to take it, a community has it at once', async () => {
  const laptop = hall.createDesk('guests', new Map(), null);
  await laptop.start();
  for (const name of ['Home Cup', 'Hall Cup']) {
    await signIn(laptop, null);
    laptop.session.create(name, defaultTournamentConfig());
    const { bracket } = laptop.session;
    await laptop.session.registerPlayers(['Ana', 'Ben'].map((displayName) => ({ displayName })));
    await signIn(laptop, player);
    // Nobody is asked to sync with laptops that don't know the event.
    expect(await bracket.setShape('single')).toBeNull();
    await hall.pass(20_000);
    expect(laptop.session).toMatchObject({ tournament: { name }, isUnclaimed: true, cloudEnabled: false });
    expect((await inCloud()).map((event) => event.name)).not.toContain(name);
    // Only Home Cup is taken by the player. Hall Cup stays unclaimed, for north to find below.
    if (name === 'Home Cup') laptop.session.saveInAccount();
    await hall.pass(5000);
  }
  await signIn(laptop, north);
  await hall.pass(5000);
  expect(laptop.session).toMatchObject({ tournament: { name: 'Hall Cup' }, isUnclaimed: false, cloudEnabled: true });
  // Sorted by event name. Friday Cup and Sunday Cup come from the test before.
  expect(await inCloud()).toMatchObject([
    { org: 'North', name: 'Friday Cup' },
    { org: 'North', name: 'Hall Cup', ops: 4 },
    { org: 'player', name: 'Home Cup', ops: 4 },
    { org: 'South', name: 'Sunday Cup' },
  ]);
});
