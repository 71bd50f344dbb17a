/*
 * Runs the calls of administrators and organizers against a test backend that is opened once for
 * all the tests here. What one test writes stays for the next, so the tests compare with counts or
 * rows they have read or written themselves. signedIn.client decides who is asking: it goes back
 * to Ada before each test, and a test that needs an organizer sets it to somebody else on the way.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { CUP, HARBOUR, INLAND, openHall, type People } from '../../services/backend/test/hall';
import type { TestBackend } from '../../services/backend/test/testBackend';
import {
  adminListAccounts,
  adminSearchPlayerAccounts,
  adminSetOrgVerified,
} from '../../src/backend/communities/administration';
import { computePointsAwards } from '../../src/backend/communities/computePointsAwards';
import { awardSeasonPoints } from '../../src/backend/communities/organizations';
import {
  fetchEventPointsStatus,
  listEventPointsLedger,
  recalcEventPoints,
} from '../../src/backend/communities/pointsLock';
import { fetchSiteSponsor, saveSiteSponsor } from '../../src/backend/communities/siteSponsor';
import { createBoardPost, listOrgBoardPosts } from '../../src/backend/events/orgBoardPosts';
import { changeTag } from '../../src/organizer/admin/changeTag';
import { buildPointsPreview } from '../../src/organizer/admin/pointsPreview';
import { formToEvent, NEW_BOARD_EVENT } from '../../src/organizer/boardEventForm';
import { eventWhere } from '../kit/eventWhere';
import { signedIn } from '../kit/signedInAs';

// vi.mock is moved above the imports, so the factory can't use an imported name and loads the kit
// itself.
vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);
vi.mock('../../src/backend/signIn/authClient', async () => (await import('../kit/signedInAs')).mockedAuthClient());

let backend: TestBackend;
let people: People;
beforeAll(async () => void ({ backend, people } = await openHall()));
afterAll(() => backend.close());
beforeEach(async () => {
  signedIn.client = people.ada;
});

/** Ana beats Ben in the final; who takes third place is what the test is about. */
function finishedCup(bronze: string) {
  // Ties each player to the account of the same name, for example ana to the handle 'ana', because
  // the points ledger is read by handle.
  const linked = ['ana', 'ben', 'cleo', 'dan'].map((name) => [name, { accountHandle: name }]);
  return {
    ...eventWhere({
      players: 'ana ben cleo dan',
      entries: Object.fromEntries(linked),
      knockout: ['winners 1: ana 4-1 dan, ben 4-1 cleo', 'winners 2: ana 4-1 ben', `bronze 2: ${bronze}`],
      config: { bracketOnly: true, placements: 3, topCut: 0 },
    }),
    id: CUP,
    orgId: HARBOUR,
  };
}

test('the bronze match is corrected after the points have locked: what the preview names is written', async () => {
  // Dan alone is not approved as a member. That is why he is missing from the ledger below even
  // when he wins the bronze match.
  await backend.sql(`insert into community_members (user_id, org_id, status)
    select user_id, '${HARBOUR}', 'approved' from player_accounts where handle <> 'dan'`);
  const record = async (bronze: string) => {
    signedIn.client = people.hal;
    const { eventOrg, seasonId, awards } = await computePointsAwards(finishedCup(bronze), HARBOUR);
    await awardSeasonPoints(eventOrg, CUP, seasonId, awards);
    signedIn.client = people.ada;
  };
  const points = async () =>
    Object.fromEntries((await listEventPointsLedger(CUP)).map((row) => [row.handle, row.points]));

  await record('dan 4-2 cleo');
  expect(await points()).toEqual({ ana: 5, ben: 3, cleo: 1 });
  // Puts the start of the lock 13 hours back instead of waiting. The next record call then goes
  // through without an error but leaves the ledger as it is.
  await backend.sql(`update event_points set locked_from = locked_from - interval '13 hours'`);
  await record('dan 2-4 cleo');
  expect(await points()).toEqual({ ana: 5, ben: 3, cleo: 1 });

  const { diff, awards, ...seasons } = await buildPointsPreview(finishedCup('dan 2-4 cleo'), HARBOUR);
  expect(diff.lines.filter((line) => line.before !== line.after)).toEqual([
    { handle: 'cleo', before: 1, after: 2, notMember: false },
  ]);
  expect(seasons).toEqual({
    membersUnknown: false,
    seasonNow: expect.stringMatching(/^Season \d{4}$/),
    seasonAfter: seasons.seasonNow,
    seasonMoves: false,
    ended: [],
  });
  await recalcEventPoints(CUP, 'bronze the wrong way round', false, awards);
  // The expected ledger is built from the preview's own lines, so the two can't drift apart. A
  // line whose `after` is 0 stands for a player without a row.
  expect(await points()).toEqual(
    Object.fromEntries(diff.lines.flatMap((line) => (line.after ? [[line.handle, line.after]] : []))),
  );
  expect(await fetchEventPointsStatus(CUP)).toMatchObject({
    settling: false,
    last: { action: 'recalculated', reason: 'bronze the wrong way round' },
  });
});

test('a preview without the points scheme is no preview: wrong points would be locked in', async () => {
  // Bound before the spy is set: a call through people.ada.rpc inside the mock would end up in the
  // mock again, without end.
  const ask = people.ada.rpc.bind(people.ada);
  const rpc = vi.spyOn(people.ada, 'rpc');
  // Only the call for the scheme is sent to a function that doesn't exist, so the error is the
  // backend's real answer. Every other call goes through as usual.
  rpc.mockImplementation((name, ...rest) => ask(name === 'get_global_points_scheme' ? 'away' : name, ...rest));
  await expect(buildPointsPreview(finishedCup('dan 4-2 cleo'), HARBOUR)).rejects.toMatchObject({ code: 'PGRST202' });
  rpc.mockRestore();
});

test('two administrators tag a player, one of them on an old page: both tags stand', async () => {
  // This account is read once and handed to all four calls, so its own tags stay as old as the
  // page they stand for.
  const [ana] = await adminSearchPlayerAccounts('ana');
  expect(await changeTag(ana!, 'vip', true)).toEqual(['vip']);
  expect(await changeTag(ana!, 'staff', true)).toEqual(['vip', 'staff']);
  // On the old page the tag looks as if it were missing.
  expect(await changeTag(ana!, 'vip', true)).toEqual(['vip', 'staff']);
  expect(await changeTag(ana!, 'vip', false)).toEqual(['staff']);
});

test('a post whose answer was lost is sent again: one post, as it was entered last', async () => {
  signedIn.client = people.hal;
  const before = (await listOrgBoardPosts(HARBOUR)).length;
  // The id is chosen by the caller, which is what lets the second call meet the first post instead
  // of making another.
  const id = '00000000-0000-4000-8000-00000000beef';
  const form = { ...NEW_BOARD_EVENT, title: 'Spring Cup', eventDate: '2030-03-01' };
  await createBoardPost(HARBOUR, formToEvent(form), id);
  await createBoardPost(HARBOUR, formToEvent({ ...form, title: 'Summer Cup' }), id);
  const posts = await listOrgBoardPosts(HARBOUR);
  expect(posts).toHaveLength(before + 1);
  expect(posts[0]).toMatchObject({ id, title: 'Summer Cup', eventDate: '2030-03-01', decksPlayed: 2 });

  signedIn.client = people.ida;
  await expect(createBoardPost(INLAND, formToEvent(form), INLAND)).rejects.toThrow('You need a verified organization');
});

test('what touched no row has failed', async () => {
  await saveSiteSponsor({ name: 'Spin Street', url: 'https://spin.example' });
  expect(await fetchSiteSponsor()).toEqual({ name: 'Spin Street', logo: null, url: 'https://spin.example' });
  // CUP is the id of an event, not of an organization, so the update finds nothing to change and
  // has to say so.
  await expect(adminSetOrgVerified(CUP, true)).rejects.toMatchObject({
    message: 'This organization no longer exists.',
  });

  signedIn.client = people.hal;
  await expect(saveSiteSponsor({ name: 'Mine' })).rejects.toThrow('only administrators');
  await expect(adminListAccounts()).rejects.toMatchObject({ message: 'not authorized' });
});
