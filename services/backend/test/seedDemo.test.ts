/*
 * Fills an empty test backend with the demo data once, then reads it back the way people would:
 * signed in, as the organizer and as a visitor. The tests share one database, one upload folder
 * and one organizer account, which has to exist before the seeding. The first test hands out new
 * passwords; the last one seeds a second time and counts the accounts.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_FINISHED_EVENT, DEMO_POST } from '../demo/ids';
import { seedDemo } from '../demo/seedDemo';
import { newDemoPasswords } from '../demo/signIns';
import { LOGIN_DOMAIN, testBackend, type Person, type TestBackend } from './testBackend';

let backend: TestBackend;
let organizer: Person;
/**
 * This folder takes the place of the one testBackend makes, because the options are spread last
 * there. The backend's close() removes its own folder and not this one, so afterAll has to.
 */
const uploads = mkdtempSync(join(tmpdir(), 'korvanta-demo-'));
beforeAll(async () => {
  backend = await testBackend({ uploads });
  organizer = await backend.signedUp('first');
  // The pictures go below the folder that the backend got as uploads, since the first test fetches
  // them through that backend by their avatar_url.
  await seedDemo(backend.database, { loginDomain: LOGIN_DOMAIN, images: `${uploads}/images` });
});
afterAll(async () => {
  await backend.close();
  rmSync(uploads, { recursive: true });
});

test('an organizer and a player sign in with what the newest start printed, and everybody has a picture', async () => {
  await newDemoPasswords(backend.database, LOGIN_DOMAIN);
  // The passwords of the first call are dropped, so signing in below shows that a repeated call
  // still leaves the accounts with working passwords.
  const accounts = await newDemoPasswords(backend.database, LOGIN_DOMAIN);
  const homes = { organizer: 'get_my_org', player: 'get_my_player_account' };
  for (const { face, username, password } of accounts) {
    const client = backend.visitor();
    const { error } = await client.auth.signInWithPassword({ email: `${username}@${LOGIN_DOMAIN}`, password });
    expect(error).toBeNull();
    expect((await client.rpc(homes[face as keyof typeof homes])).data).toBeTruthy();
  }
  // Guards the loop above, which would pass with no accounts at all. The keys of homes double as
  // the expected order: organizer, then player.
  expect(accounts.map(({ face }) => face)).toEqual(Object.keys(homes));
  const others = await newDemoPasswords(backend.database, LOGIN_DOMAIN, 'Mika');
  expect(others.map(({ username }) => username)).toEqual(['harbour']);
  const people = await backend.sql<{ avatar_url: string }>('select avatar_url from player_accounts');
  for (const { avatar_url } of people) {
    const picture = await backend.fetch(`http://backend.test${avatar_url}`);
    expect(picture.headers.get('content-type')).toBe('image/png');
  }
});

test('the first account organizes a community with an event that is over, one that runs and two that take sign-ups', async () => {
  const { data: org } = await organizer.rpc('get_my_org');
  const { data: dashboard } = await organizer.rpc('org_dashboard', { p_org: org });
  expect(dashboard).toMatchObject({ events: 2, players: 12, upcoming: 2, rsvps: 24 });
  const { data: signUps } = await organizer.rpc('list_event_registrations', { p_event: DEMO_POST });
  expect((signUps as { decks: string[] }[])[0]!.decks).toEqual(['Main']);
});

test('everybody sees the result wherever results are shown', async () => {
  const visitor = backend.visitor();
  const { data: event } = await visitor.from('tournaments').select('snapshot').eq('id', DEMO_FINISHED_EVENT).single();
  const champion = (event!.snapshot as { champion: string }).champion;
  const { data: recent } = await visitor.rpc('public_recent');
  expect(recent).toMatchObject({ rows: [{ champion_name: champion, title: 'Harbour Cup' }] });

  // The profile is asked for by handle, while the snapshot names the champion. Quotes are doubled
  // for the SQL literal, so O'Neil becomes O''Neil.
  const { handle } = (
    await backend.sql<{ handle: string }>(
      `select handle from player_accounts where display_name = '${champion.replaceAll("'", "''")}'`,
    )
  )[0]!;
  const { data: profile } = await visitor.rpc('public_profile', { p_handle: handle });
  expect(profile).toMatchObject({
    stats: { championships: 1, bestPlacement: 1 },
    ladder: { rank: 1, titles: 1, provisional: false },
    results: [{ location: 'Pier 7', is_champion: true }],
    community: { tag: 'HB' },
  });
  const { data: qualifiers } = await visitor.rpc('public_qualifiers');
  // toMatchObject also compares the length of arrays, so there must be exactly two rows, the
  // champion first.
  expect(qualifiers).toMatchObject({ rows: [{ handle, rnk: 1 }, { rnk: 2 }] });
  const { data: page } = await visitor.rpc('public_community', { p_slug: 'harbour-bladers' });
  // Twelve places are expected, 1 + 11: the champion leads, and the empty objects accept whoever
  // follows.
  expect(page).toMatchObject({
    org: { member_count: 17 },
    season: { leaderboard: [{ handle }, ...Array(11).fill({})] },
  });
});

test('asked for again, nothing is added', async () => {
  await seedDemo(backend.database);
  expect(await backend.sql('select count(*)::int as count from player_accounts')).toEqual([{ count: 18 }]);
});
