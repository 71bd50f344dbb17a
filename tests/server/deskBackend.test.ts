/*
 * Runs the cloud calls of a desk, and the player and team calls next to them, against a real test
 * backend. The first backend has one organizer, whose workspace all the upper tests share; the
 * describe for a verified community opens a second one with several people. signedIn.client
 * decides who asks and which backend answers, so a test that swaps it for another person, a
 * cut-down client or null has to put the organizer back for the next. The last tests need no
 * server: they feed odd replies, no client at all, and plain refusal messages.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import {
  CUP,
  CUP_POST,
  HARBOUR,
  INLAND_CUP,
  NORTH,
  openHall,
  SOUTH,
  TEAM_POST,
  type People,
} from '../../services/backend/test/hall';
import { testBackend, type Person, type TestBackend } from '../../services/backend/test/testBackend';
import { getBackend } from '../../src/backend/client/backendClient';
import { uploadImage } from '../../src/backend/client/uploads';
import { listTagDefs } from '../../src/backend/communities/listTagDefs';
import { fetchOrgDashboard } from '../../src/backend/communities/orgDashboard';
import { newPullMemory, PULL_PAGE_SIZE } from '../../src/backend/events/opLog';
import { uploadReceipt } from '../../src/backend/events/receipts';
import { fetchMyPlayerAccount } from '../../src/backend/players/myAccount';
import { listPartCatalog } from '../../src/backend/players/partCatalog';
import { listPlayerDecks, listPlayerLoadout } from '../../src/backend/players/playerDecks';
import { fetchMyTeam } from '../../src/backend/teams/myTeam';
import { createTeam, setTeamSize } from '../../src/backend/teams/playerTeams';
import { teamErrorMessage } from '../../src/backend/teams/teamRegistrations';
import { deskCloud } from '../../src/desk/store/context/deskCloud';
import { TEAM_SIZES } from '../../src/engine/model/event';
import type { Op } from '../../src/engine/ops/op';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { signedIn } from '../kit/signedInAs';

// Both mocks load the same kit module, so one change of signedIn.client is seen by everything that
// asks for a client.
vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);
vi.mock('../../src/backend/signIn/authClient', async () => (await import('../kit/signedInAs')).mockedAuthClient());

let backend: TestBackend;
let organizer: Person;
let orgId: string;
/**
 * The backend asks for the free space through a callback, so a test can fill or empty the disk
 * while the backend runs.
 */
const disk = { free: Infinity };
beforeAll(async () => {
  backend = await testBackend({ freeBytes: () => disk.free });
  organizer = await backend.signedUp('organizer');
  // Has to come before ensureMyWorkspace, which makes the workspace for whoever is signed in.
  signedIn.client = organizer;
  orgId = (await deskCloud.ensureMyWorkspace())!;
});
afterAll(() => backend.close());

let events = 0;
/**
 * uuid(7) ends in 000000000007. newEvent counts up from 1, so 0 and 999_999 stay free for the
 * tests that need an id no event has.
 */
const uuid = (nr: number) => `00000000-0000-4000-8000-${String(nr).padStart(12, '0')}`;

async function newEvent() {
  const id = uuid(++events);
  await deskCloud.upsertTournament(orgId, { id, name: 'Cup', config: defaultTournamentConfig() });
  return id;
}

/**
 * The same event and number give the same opId and content, so a second call can stand for the op
 * that was sent before.
 */
const opOf = (tournamentId: string, nr: number): Op => ({
  opId: `${tournamentId}-${nr}`,
  tournamentId,
  deviceId: 'desk',
  lamport: nr,
  type: 'RENAME_PLAYER',
  payload: { playerId: 'ana', newName: `Ana ${nr}` },
  wallClock: '2026-03-07T09:00:00.000Z',
});
const opsOf = (tournamentId: string, count: number) =>
  Array.from({ length: count }, (_, nr) => opOf(tournamentId, nr + 1));

describe('the op log travels both ways', () => {
  test.each([
    { count: 0, because: 'an empty log' },
    { count: 1001, because: 'three batches out, two pages back' },
    { count: PULL_PAGE_SIZE, because: 'a full last page' },
  ])('$count ops: $because', async ({ count }) => {
    const id = await newEvent();
    const ops = opsOf(id, count);
    await deskCloud.pushOpsToCloud(ops);
    await deskCloud.pushOpsToCloud(ops.slice(0, 3)); // sent again after a lost answer
    const whole = await deskCloud.fetchAllOps(id);
    expect(whole.ops).toEqual(ops);
    const pulled = await deskCloud.pullOpsFromCloud(id, 0);
    expect(pulled).toMatchObject({ ops, maxSeq: whole.maxSeq, repaired: 0 });
    // The first three ops were sent twice. The count shows that they didn't become rows twice,
    // which the list alone could hide if the reader dropped repeats.
    expect(await deskCloud.countOpsUpToSeq(id, whole.maxSeq)).toBe(count);
  });

  test('an op that was numbered early and committed late is found below the cursor', async () => {
    const id = await newEvent();
    await deskCloud.pushOpsToCloud([opOf(id, 1)]);
    // The three pulls that follow share this memory. The cursor alone would never lead back to a
    // number below it.
    const mem = newPullMemory(0);
    const known = new Set([opOf(id, 1).opId]);
    const { maxSeq: first } = await deskCloud.pullOpsFromCloud(id, 0, { mem });
    // Takes a number without writing a row, like a transaction that is still open. Op 3 then gets
    // a higher number, and the cursor moves past the gap that op 2 fills later.
    const [taken] = await backend.sql<{ seq: number }>(`select nextval('op_log_seq') as seq`);
    await deskCloud.pushOpsToCloud([opOf(id, 3)]);
    const { maxSeq } = await deskCloud.pullOpsFromCloud(id, first, { mem });

    const late = opOf(id, 2);
    // Some hosts number rows when they are written, not when they become visible.
    await backend.sql('alter table op_log disable trigger user');
    await backend.sql(
      `insert into op_log (op_id, tournament_id, device_id, lamport, type, payload, wall_clock, seq)
       values ($1, $2, 'desk', 2, $3, $4, $5, $6)`,
      [late.opId, id, late.type, JSON.stringify(late.payload), late.wallClock, taken!.seq],
    );
    await backend.sql('alter table op_log enable trigger user');
    // Tells the pull what the desk holds already: ops 1 and 3. Only op 2 is left to be handed
    // over.
    const has = (opId: string) => known.has(opId) || opId === opOf(id, 3).opId;
    const repaired = await deskCloud.pullOpsFromCloud(id, maxSeq, { mem, has, force: true });
    // The cursor stays where it was, because the late op lies below it.
    expect(repaired).toEqual({ ops: [late], maxSeq, repaired: 1 });
    expect(await deskCloud.pullOpsFromCloud(id, maxSeq, { mem, has: () => true, force: true })).toMatchObject({
      ops: [],
    });
  });

  test('a log that comes back short is refused', async () => {
    const id = await newEvent();
    await deskCloud.pushOpsToCloud(opsOf(id, 3));
    const cut = {
      from: (table: string) => {
        const query = organizer.from(table);
        // Kept before select is replaced on the same object; the replacement would otherwise call
        // itself.
        const select = query.select.bind(query);
        // The request for the count, which asks for the head only, goes through untouched and says
        // 3. Reads of rows get at most two, and the lamport limit keeps op 3 out of any further
        // page too, so asking again can't make up the difference.
        query.select = ((columns: string, options?: { head?: boolean }) =>
          options?.head ? select(columns, options) : select(columns).limit(2).lt('lamport', 3)) as never;
        return query;
      },
    };
    signedIn.client = cut as never;
    await expect(deskCloud.fetchAllOps(id)).rejects.toThrow('Cloud read incomplete — got 2 of 3 ops for this event.');
    signedIn.client = organizer;
  });

  test('a log that nobody answered for says "offline", not the browser’s own words', async () => {
    const answer = Promise.resolve({ status: 0, data: null, count: null, error: { message: 'Failed to fetch' } });
    // Stands in for a query of any length: every property is a function that gives the same proxy
    // back, so calls can be chained at will. Only `then` leads to the answer, which is what await
    // looks for.
    const query: unknown = new Proxy(() => query, {
      get: (_target, key) => (key === 'then' ? answer.then.bind(answer) : () => query),
    });
    signedIn.client = { from: () => query } as never;
    await expect(deskCloud.fetchAllOps('t')).rejects.toThrow('offline');
    signedIn.client = organizer;
  });
});

test('what a desk saves comes back, and an update that the server refused is an error', async () => {
  const id = await newEvent();
  await deskCloud.saveEventSnapshot(id, { pv: 3 });
  await deskCloud.publishEventSlug(id);
  expect(await deskCloud.fetchCloudTournament(id)).toMatchObject({
    base: { id, orgId, config: defaultTournamentConfig() },
    ops: [],
  });
  expect(await deskCloud.listOrgTournaments(orgId)).toContainEqual(expect.objectContaining({ id, published: true }));
  await deskCloud.updateOrganization(orgId, { name: 'Harbour', sponsorUrl: 'https://sponsor.example', logoUrl: '' });
  // The logo was saved as an empty text and is read back as null.
  expect(await deskCloud.fetchOrganization(orgId)).toMatchObject({ name: 'Harbour', logoUrl: null, verified: false });

  const nobodys = uuid(999_999);
  // An update that matches no row is no error to the database, so each of these calls has to
  // notice it and throw. The read at the end gives null for the same id.
  await expect(deskCloud.saveEventSnapshot(nobodys, {})).rejects.toThrow('could not be saved in the cloud');
  await expect(deskCloud.updateOrganization(nobodys, { name: 'Mine' })).rejects.toThrow('may not edit it');
  await expect(deskCloud.updateBoardPost(nobodys, { status: 'live' })).rejects.toThrow("Couldn't save that event");
  expect(await deskCloud.fetchTournamentDeletedAt(nobodys)).toBeNull();
});

test('names are searched as typed, and two entries of one person are one', async () => {
  for (const name of ['Mia (2)', '100%', 'Le*o', 'Leo']) await deskCloud.createOrgPlayer(orgId, name);
  const find = async (text: string) => (await deskCloud.searchOrgPlayers(orgId, text)).map((player) => player.name);
  // The entry was made as 'Mia (2)'; the number in brackets is not part of the name that is shown.
  expect(await find('mia')).toEqual(['Mia']);
  // In a LIKE pattern % matches any text and would find all four names. The same goes for the *
  // below, which PostgREST reads as %: 'e*' would then find Leo as well as Le*o.
  expect(await find('%')).toEqual(['100%']);
  expect(await find('e*')).toEqual(['Le*o']);
  expect(await find('  ')).toEqual([]);
});

test('the post of an event: linked once, however many desks try', async () => {
  const [first, second] = [await newEvent(), await newEvent()];
  const [post] = await backend.sql<{ id: string }>(
    `insert into community_events (org_id, title, published) values ($1, 'Friday Cup', true) returning id`,
    [orgId],
  );
  expect(await deskCloud.fetchBoardPostFormat(post!.id)).toMatchObject({ teamSize: null, tournamentId: null });
  expect(await deskCloud.linkBoardPost(post!.id, first, false)).toBe('ok');
  // The post stays with the event that came first, and the answer names it. Linking that same
  // event once more is fine, so a desk may simply try again.
  expect(await deskCloud.linkBoardPost(post!.id, second, true)).toEqual({ linkedTo: first });
  expect(await deskCloud.linkBoardPost(post!.id, first, true)).toBe('ok');
  expect(await deskCloud.findBoardPostStrict(first)).toMatchObject({ id: post!.id, status: 'live' });
  expect(await deskCloud.fetchPreregDeskStatus(post!.id)).toMatchObject({ going: 0, open: true });
  expect(await deskCloud.setPostPreregLock(post!.id, true)).toMatchObject({ open: false });
  expect(await deskCloud.listEventRegistrations(post!.id)).toEqual([]);

  // The change has already started when it is passed in. Each call is awaited before the next line
  // starts another, so the changes can't overtake one another.
  const statusAfter = async (change: Promise<void>) => {
    await change;
    return (await deskCloud.findBoardPost(first))?.status;
  };
  expect(await statusAfter(deskCloud.markBoardPostCompleted(first))).toBe('completed');
  expect(await statusAfter(deskCloud.markBoardPostResumed(first))).toBe('live');
  // By hand
  expect(await statusAfter(deskCloud.updateBoardPost(post!.id, { status: 'completed' }))).toBe('completed');
  // The post was already completed by hand when the event completes it too. Resuming the event
  // then leaves it completed, whereas two steps earlier it undid what the event itself had done.
  await deskCloud.markBoardPostCompleted(first);
  expect(await statusAfter(deskCloud.markBoardPostResumed(first))).toBe('completed');
});

test('a picture that finds no room on the server says so, and goes in once there is room', async () => {
  // The uploads ask for a path without a host, which only a browser can resolve, so the stub adds
  // one and hands the request to the test backend.
  vi.stubGlobal('fetch', (path: string, init: RequestInit) => backend.fetch(`http://backend.test${path}`, init));
  await backend.sql('insert into community_events (id, org_id, title) values ($1, $2, $3)', [uuid(0), orgId, 'Cup']);
  const picture = new File(['GIF89a'], 'paid.gif', { type: 'image/gif' });
  // allSettled keeps both outcomes, so one refused upload doesn't hide the other.
  const upload = () => Promise.allSettled([uploadImage(picture, 'logos'), uploadReceipt(picture, uuid(0))]);
  disk.free = 9e8;
  const refused = { status: 'rejected', reason: { message: expect.stringContaining('no room') } };
  expect(await upload()).toMatchObject([refused, refused]);
  disk.free = Infinity;
  expect(await upload()).toMatchObject([{ status: 'fulfilled' }, { status: 'fulfilled' }]);
  // One receipt went in above, once there was room, and these are 19 more. The next would be the
  // 21st and is refused; the one that found no room hasn't counted.
  for (let nr = 2; nr <= 20; nr++) await uploadReceipt(picture, uuid(0));
  await expect(uploadReceipt(picture, uuid(0))).rejects.toThrow('enough for today');
  vi.unstubAllGlobals();
});

test('the parts catalog is read once for all who ask', async () => {
  const rpc = vi.spyOn(organizer, 'rpc');
  // The second call starts before the first has its answer, and both get the same array. The one
  // rpc counted below covers the third call too, so no earlier test here may read the catalog.
  const [first, second] = await Promise.all([listPartCatalog(), listPartCatalog()]);
  expect(first).toBe(second);
  expect(first).toContainEqual(expect.objectContaining({ partType: 'bit', name: 'Ball' }));
  expect(await listPartCatalog()).toBe(first);
  expect(rpc).toHaveBeenCalledTimes(1);
  rpc.mockRestore();
});

describe('the desk of a verified community', () => {
  let hall: TestBackend;
  let people: People;
  beforeAll(async () => {
    ({ backend: hall, people } = await openHall());
    signedIn.client = people.hal;
  });
  // The tests further down use the first backend again, so the organizer is put back before this
  // one closes.
  afterAll(async () => {
    signedIn.client = organizer;
    await hall.close();
  });

  const ana = { handle: 'ana', displayName: 'Ana' };

  test('finds players by name, handle and code, with their decks, and checks them in', async () => {
    // The code is found in small letters and with a space in place of the hyphen.
    expect(await deskCloud.searchPlayerAccounts('kvt an22')).toEqual([expect.objectContaining(ana)]);
    expect(await deskCloud.searchPlayerAccounts('@ana')).toEqual([expect.objectContaining(ana)]);
    const resolved = await deskCloud.resolveHandles(['@Ana', 'ana', 'nobody']);
    expect([...resolved!]).toEqual([['ana', expect.objectContaining({ handle: 'ana' })]]);
    // Fails a single request for the client. null then means that nobody could be asked, which an
    // empty map would not tell apart from handles that don't exist.
    vi.mocked(getBackend).mockRejectedValueOnce(new Error('the client library did not arrive'));
    expect(await deskCloud.resolveHandles(['ana'])).toBeNull();
    // Here each input keeps its place in the answer, with a null handle where no account fits.
    expect(await deskCloud.resolvePlayerAccounts(['@ana', 'Nobody'])).toMatchObject([
      { input: '@ana', ...ana },
      { input: 'Nobody', handle: null },
    ]);
    expect(await listPlayerLoadout('ana')).toMatchObject([{ name: "ana's deck", combos: [{ blade: 'Dran Sword' }] }]);
    await hall.sql('update decks set is_public = true');
    expect(await listPlayerDecks('ana')).toMatchObject([{ name: "ana's deck", loadoutSlot: 1 }]);

    for (const player of [people.ana, people.ben]) await player.rpc('register_for_event', { p_event: CUP_POST });
    await deskCloud.checkinRegistrant(CUP_POST, 'ana');
    // The code is used with the id of the event, while the check-in by handle above goes by its
    // post. Both end up in the same list of registrations.
    expect(await deskCloud.checkinPlayerByCode(CUP, 'KVT-BE22')).toMatchObject({
      handle: 'ben',
      registered: true,
      deckSource: 'loadout',
      decks: [{ name: "ben's deck" }],
    });
    expect(await deskCloud.checkinPlayerByCode(CUP, 'KVT-ZZ99')).toBeNull();
    const registered = await deskCloud.listEventRegistrations(CUP_POST);
    expect(registered).toMatchObject([{ ...ana, deckCount: 1 }, { handle: 'ben' }]);
    expect(registered.every((player) => player.checkedInAt)).toBe(true);
  });

  test('checks teams in and out', async () => {
    const teams = async () => (await deskCloud.listEventTeams(TEAM_POST))!.teams;
    expect(await teams()).toMatchObject([
      { team: { id: NORTH, name: 'North' }, players: 3, size: 3, complete: true, checkedInAt: null, lineup: [] },
      { team: { id: SOUTH } },
    ]);
    const lineup = ['Ana', 'Dan', 'Zed'].map((name) => ({ name, handle: name.toLowerCase(), role: 'player' as const }));
    const checkIn = (options: object) =>
      deskCloud.checkinTeamRegistration(TEAM_POST, NORTH, 'entry', ['ana', 'dan'], { lineup, ...options });
    // Dan is on South, so the first try only reports the conflict. Naming him in `move`, as the
    // next call does, takes him over and reports where he came from.
    expect(await checkIn({})).toMatchObject({
      conflicts: [{ handle: 'dan', team: 'South' }],
      moved: [],
      auto: [{ handle: 'ana', deck: "ana's deck", slot: 1 }],
    });
    expect(await checkIn({ move: ['dan'], deskDecked: ['ana'] })).toMatchObject({
      conflicts: [],
      moved: [{ handle: 'dan', team: 'South' }],
    });
    await deskCloud.markTeamPaid(TEAM_POST, NORTH, true);
    const [north] = await teams();
    expect(north).toMatchObject({ entryId: 'entry', paidAt: expect.any(String), lineup: [{ name: 'Ana' }, {}, {}] });
    expect(await deskCloud.moveTeamEventPlayer(TEAM_POST, 'ana', 'Desk team')).toEqual({
      status: 'moved',
      from: 'North',
    });
    // Finn is on no team here, which is an answer of its own and not an error.
    expect(await deskCloud.moveTeamEventPlayer(TEAM_POST, 'finn', 'Desk team')).toEqual({ status: 'none', from: null });
    await deskCloud.undoTeamCheckin(TEAM_POST, NORTH);
    await deskCloud.cancelTeamEntry(TEAM_POST, SOUTH);
    expect(await teams()).toMatchObject([{ team: { id: NORTH }, checkedInAt: null, entryId: null }]);
  });

  test('records what a decided event means beyond itself, until the event is deleted', async () => {
    await people.ana.rpc('join_community', { p_org: HARBOUR });
    await hall.sql(`update community_members set status = 'approved'`);
    await deskCloud.awardOrgPoints(HARBOUR, CUP, [{ playerId: 'p1', handle: 'ana', points: 4 }]);
    expect(await deskCloud.listOrgPointsTotals(HARBOUR)).toEqual([{ id: 'ana', name: 'Ana', points: 4 }]);

    const flags = { madeCut: true, swissKing: false, kingSlayer: false, birdKing: false };
    const finishes = { spin: 1, over: 0, burst: 0, xtreme: 2 };
    const champion = { placement: 1, wins: 3, losses: 0, isChampion: true, isRunnerUp: false, ...flags, ...finishes };
    await deskCloud.recordCareerRows(HARBOUR, CUP, 'Cup', '2026-03-07', [{ handle: 'ana', ...champion }]);
    const match = { matchId: 'm1', winnerHandle: 'ana', loserHandle: 'ben', isDraw: false, stage: 'swiss' as const };
    await deskCloud.recordMatchRecords(HARBOUR, CUP, null, [match]);
    const awards = [{ handle: 'ana', award: 'league_mvp', provisional: false, value: 3 }];
    expect(await deskCloud.recordPlayerAwards(CUP, '2026-03-07', awards, 0, 1)).toBe('ok');
    // The same awards with 9 in place of 0 are turned away, and the count below still finds a
    // single row.
    expect(await deskCloud.recordPlayerAwards(CUP, '2026-03-07', awards, 9, 1)).toBe('behind');
    // Reads the tables directly, since the calls above return little or nothing. count gives a
    // bigint, and the cast to int makes it compare as a plain number.
    const [recorded] = await hall.sql(`select placement, xtreme, (select count(*)::int from match_records) as matches,
      (select count(*)::int from player_awards) as awards from career_results`);
    expect(recorded).toEqual({ placement: 1, xtreme: 2, matches: 1, awards: 1 });

    expect(await deskCloud.notifyRound(CUP, 'r1', 1, 'Round 1', [])).toBe('not_paired');
    expect(await deskCloud.callTopTeamsRpc('team_event_status', { p_tournament_id: CUP })).toMatchObject({
      kind: 'ok',
    });
    // The event of another community: the refusal comes back as a value, not as a thrown error, so
    // the caller has to look at `kind`.
    expect(await deskCloud.callTopTeamsRpc('team_event_status', { p_tournament_id: INLAND_CUP })).toMatchObject({
      kind: 'refused',
      message: 'not authorized',
    });

    await deskCloud.deleteOrgTournament(CUP);
    expect(await deskCloud.fetchTournamentDeletedAt(CUP)).toEqual(expect.any(String));
    await expect(deskCloud.pushOpsToCloud([opOf(CUP, 1)])).rejects.toMatchObject({
      message: expect.stringContaining('TOURNAMENT_DELETED'),
    });
    expect(await deskCloud.undeleteTournament(CUP)).toBe('restored');
    expect(await deskCloud.undeleteTournament(CUP)).toBe('none');
    // Deleting the event took its points away, and restoring it doesn't bring them back.
    expect(await deskCloud.listOrgPointsTotals(HARBOUR)).toEqual([]);
  });

  test('knows itself: organization, role, posts, tags and pictures', async () => {
    expect(await deskCloud.fetchMyOrg()).toBe(HARBOUR);
    expect(await deskCloud.fetchMyRole()).toBeNull();
    expect(await fetchMyPlayerAccount()).toBeNull();
    expect(await deskCloud.fetchPointsScheme()).toBeNull();
    await deskCloud.requestOrgVerification(HARBOUR);
    expect((await deskCloud.fetchOrganization(HARBOUR))?.verificationRequestedAt).toEqual(expect.any(String));
    const player = await deskCloud.createOrgPlayer(HARBOUR, 'Ana');
    await deskCloud.renameOrgPlayer(HARBOUR, player, 'Anna');
    expect(await deskCloud.searchOrgPlayers(HARBOUR, 'anna')).toEqual([{ id: player, name: 'Anna', points: 0 }]);
    expect((await fetchOrgDashboard(HARBOUR))?.eventsList).toContainEqual(
      expect.objectContaining({ id: TEAM_POST, title: 'Team Cup', teamSize: 3, teamsCount: 1 }),
    );
    await hall.sql(`insert into tag_defs (slug, label) values ('coach', 'Coach')`);
    // Only the slug and the label were inserted; the emoji and the hue are defaults.
    expect(await listTagDefs()).toContainEqual({ slug: 'coach', label: 'Coach', emoji: '🏷', hue: '#8AA0B6' });

    vi.stubGlobal('fetch', (path: string, init: RequestInit) => hall.fetch(`http://backend.test${path}`, init));
    // latin1 writes \x89 as the single byte that a PNG file begins with. UTF-8 would make two
    // bytes of it, and the signature would be wrong.
    const png = new File([Buffer.from('\x89PNG\r\n\x1a\n and so on', 'latin1')], 'logo.png', { type: 'image/png' });
    expect(await uploadImage(png, 'logos')).toMatch(/^\/images\/logos\/.+\.png$/);
    await expect(uploadImage(png, 'elsewhere')).rejects.toThrow('Image upload failed');
    // The limit depends on the folder: a GIF went into 'logos' in the test about room.
    await expect(uploadImage(new File(['gif'], 'me.gif', { type: 'image/gif' }), 'avatars')).rejects.toThrow(
      'JPG or PNG',
    );
    vi.unstubAllGlobals();
  });

  test('its players make teams of every size, and switch between the sizes', async () => {
    signedIn.client = people.cleo;
    // Asks for a fresh answer each time, because the team changes between the calls.
    const myTeam = async () => (await fetchMyTeam({ fresh: true }))!.team!;
    for (const size of TEAM_SIZES) {
      expect(await createTeam(`Team of ${size}`, [], size, true)).toMatchObject({ status: 'created' });
      expect(await myTeam()).toMatchObject({ name: `Team of ${size}`, teamSize: size });
    }
    const { id } = await myTeam();
    // The id is checked along with the size, so switching has to change the team itself and not
    // make a new one.
    for (const size of TEAM_SIZES) {
      await setTeamSize(id, size);
      expect(await myTeam()).toMatchObject({ id, teamSize: size });
    }
  });
});

test('a reply of any shape is read or refused, never a crash', async () => {
  // Functions and not promises, so that each read runs again for every reply, after the client
  // that gives it has been set.
  const reads = [
    () => deskCloud.fetchOrganization('o'),
    () => fetchMyPlayerAccount(),
    () => deskCloud.searchPlayerAccounts('ana'),
    () => deskCloud.resolveHandles(['ana']),
    () => deskCloud.resolvePlayerAccounts(['ana']),
    () => deskCloud.listEventRegistrations('p'),
    () => deskCloud.checkinPlayerByCode('t', 'KVT-AB12'),
    () => deskCloud.fetchPreregDeskStatus('p'),
    () => deskCloud.listEventTeams('p'),
    () => deskCloud.checkinTeamRegistration('p', 't', 'e', []),
    () => deskCloud.fetchBoardPostFormat('p'),
    () => deskCloud.findBoardPostStrict('t'),
    () => deskCloud.listOrgPointsTotals('o'),
    () => deskCloud.fetchPointsScheme(),
    () => deskCloud.notifyRound('t', 'r', 1, 'Round 1', []),
    () => deskCloud.recordPlayerAwards('t', '2026-03-07', [], 1, 1),
  ];
  // Among them are the right kinds with wrong contents: an object whose `teams` is a text, and a
  // list whose only team is null.
  const odd = [null, 7, 'text', [], {}, [null], [7], [{}], { teams: 'none', gate: 3 }, [{ team: null, members: {} }]];
  for (const data of odd) {
    const answer = Promise.resolve({ data, error: null, count: null });
    const query: unknown = new Proxy(() => query, {
      get: (_target, key) => (key === 'then' ? answer.then.bind(answer) : () => query),
    });
    signedIn.client = { rpc: () => answer, from: () => query, userId: 'u' } as never;
    // Whatever a read makes of the reply, the word 'read' takes its place, so the test asks only
    // that nothing is thrown. The second argument of expect names the reply that failed.
    for (const read of reads)
      await expect(
        read().then(() => 'read'),
        JSON.stringify(data),
      ).resolves.toBe('read');
  }
  signedIn.client = organizer;
});

test('without a backend reads are empty, and only a write whose answer matters says "offline"', async () => {
  signedIn.client = null;
  // The calls have already started when they arrive here. Each has to give the same answer, so a
  // new function belongs in the group of its empty value.
  const allGive = async (answer: unknown, ...calls: Promise<unknown>[]) =>
    expect(await Promise.all(calls)).toEqual(calls.map(() => answer));
  await allGive(
    null,
    deskCloud.fetchOrganization('o'),
    deskCloud.fetchMyOrg(),
    deskCloud.ensureMyWorkspace(),
    deskCloud.fetchMyRole(),
    fetchMyPlayerAccount(),
    deskCloud.resolveHandles(['ana']),
    deskCloud.fetchTournamentDeletedAt('t'),
    deskCloud.fetchTournamentSeasonId('t'),
    deskCloud.fetchCloudTournament('t'),
    deskCloud.findBoardPostStrict('t'),
    deskCloud.listEventTeams('p'),
    deskCloud.checkinPlayerByCode('t', 'c'),
    deskCloud.fetchPointsScheme(),
    fetchOrgDashboard('o'),
  );
  await allGive(
    [],
    deskCloud.fetchAllOpsList('t'),
    deskCloud.listOrgTournaments('o'),
    deskCloud.listCloudTournaments(null),
    deskCloud.searchOrgPlayers('o', 'ana'),
    deskCloud.listOrgPointsTotals('o'),
    deskCloud.searchPlayerAccounts('ana'),
    deskCloud.resolvePlayerAccounts(['ana']),
    deskCloud.listEventRegistrations('p'),
    listPlayerDecks('ana'),
    listPlayerLoadout('ana'),
    listTagDefs(),
  );
  // These writes end quietly without a backend, so a caller can't tell from the answer that
  // nothing was saved.
  await allGive(
    undefined,
    deskCloud.pushOpsToCloud([opOf('t', 1)]),
    deskCloud.upsertTournament('o', { id: 't', name: 'Cup', config: defaultTournamentConfig() }),
    deskCloud.saveEventSnapshot('t', {}),
    deskCloud.deleteOrgTournament('t'),
    deskCloud.updateOrganization('o', { name: 'Mine' }),
    deskCloud.renameOrgPlayer('o', 'p', 'Ana'),
    deskCloud.awardOrgPoints('o', 't', []),
    deskCloud.updateBoardPost('p', { status: 'live' }),
    deskCloud.markBoardPostCompleted('t'),
    deskCloud.markBoardPostResumed('t'),
    deskCloud.checkinRegistrant('p', 'ana'),
  );
  // The cursor comes back as it was given. A 0 here would make the next pull start from the
  // beginning.
  expect(await deskCloud.pullOpsFromCloud('t', 7)).toEqual({ ops: [], maxSeq: 7, repaired: 0 });
  expect(await deskCloud.createOrgPlayer('o', 'Ana', 'p1')).toBe('p1');
  expect(await deskCloud.undeleteTournament('t')).toBe('none');
  expect(await deskCloud.linkBoardPost('p', 't', true)).toBe('ok');
  expect(await deskCloud.notifyRound('t', 'r', 1, 'Round 1', [])).toBe('unavailable');
  expect(await deskCloud.recordPlayerAwards('t', '2026-03-07', [], 1, 1)).toBe('done');
  expect(await deskCloud.callTopTeamsRpc('team_event_status', {})).toEqual({ kind: 'unavailable' });

  // Here a person waits for the outcome, so a missing backend must not look like success.
  // allSettled waits for all six, even though the first has already been rejected.
  const offline = [
    deskCloud.fetchPreregDeskStatus('p'),
    deskCloud.setPostPreregLock('p', true),
    deskCloud.checkinTeamRegistration('p', 't', 'e', []),
    deskCloud.moveTeamEventPlayer('p', 'ana', 'North'),
    deskCloud.cancelTeamEntry('p', 't'),
    uploadImage(new File([], 'logo.png'), 'logos'),
  ];
  for (const outcome of await Promise.allSettled(offline)) {
    expect(outcome).toMatchObject({ status: 'rejected', reason: { message: 'offline' } });
  }
  signedIn.client = organizer;
});

// The part before the colon picks the sentence and the part behind it fills it in: 'on_team:
// North' puts North into the text, and on_team_event carries its team and title as JSON. For
// not_ready the rest becomes the sentence itself, with a capital and a full stop.
test.each([
  ['team_full', 'That team is full now.'],
  ['suspended', 'This account is suspended.'],
  ['on_team: North', "You're on North"],
  [
    'on_team_event: {"team":"North","title":"Cup"}',
    "You're on North for Cup — moving needs your OK twice; try again from the invitation.",
  ],
  ['not_ready: two players are missing', 'Two players are missing.'],
  ['', 'Something went wrong — try again.'],
])('a refusal "%s" reads "%s"', (message, sentence) => {
  expect(teamErrorMessage({ message })).toBe(sentence);
});
