/*
 * Takes one installation and one browser through an organizer's whole way, from the account the
 * administrator makes to a finished bracket, then through two administrator pages that edit the
 * same data, and last through the entrance to the administration. Pages come from openLaptop,
 * while openBackend clients prepare data or check what was stored. The tests must run in this
 * order: the first one signs up ana, ben and cleo and changes the password in owner, the second
 * tags ben, and the third signs in as ana and as owner.
 */
import type { Browser, Page, Route } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  openBackend,
  openBrowser,
  press,
  signIn,
  signUpPlayer,
  startKorvanta,
  type Account,
  type Korvanta,
} from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/** Made by the administrator. */
const owner: Account = { username: 'night_owls', password: 'owls at night' };

/** Each laptop has a browser of its own, and says yes to every question. */
async function openLaptop(account: Account, path = '/'): Promise<Page> {
  const page = await (await browser.newContext({ viewport: { width: 1280, height: 800 } })).newPage();
  // Has to be in place before goto: Playwright dismisses a dialog that has no listener, which
  // would answer no.
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(korvanta.address + path);
  await signIn(page, account);
  return page;
}

test('a new organizer takes a password of their own, brands the community, posts an event, and two laptops run it as one', async () => {
  const admin = await openLaptop(korvanta.administrator, '/?admin');
  await admin.getByLabel('Username').fill('Night_Owls');
  await admin.getByLabel('Temp password').fill(owner.password);
  await admin.getByLabel('Organization name').fill('Night Owls');
  await press(admin, 'Create account');
  await admin.getByText('username: night_owls').waitFor();
  // Both the stored username and the password contain owls, so this catches either of them in the
  // address.
  expect(admin.url()).not.toContain('owls');

  const first = await openLaptop(owner);
  await press(first, 'Change password');
  // Changes the shared object, so each later sign-in with owner, also in the last test, uses the
  // new password.
  owner.password = 'nobody else knows';
  for (const label of ['New password', 'New password, again']) {
    await first.getByLabel(label, { exact: true }).fill(owner.password);
  }
  await press(first, 'Save password');
  await first.getByText('Saved', { exact: true }).waitFor();
  await press(first, 'Edit branding');
  await first.getByLabel('Organization name').fill('Night Owls Arena');
  await press(first, 'Save branding');
  await first.getByRole('heading', { name: 'Night Owls Arena' }).waitFor();
  await press(first, 'Post to board');
  await first.getByLabel('Event title').fill('First Light');
  await first.getByLabel('First phase').selectOption('Single elimination only');
  await press(first, 'Post event');
  await first.getByText('Your posted events').waitFor();
  await press(first, 'Close');

  const posts = await (await openBackend(korvanta.address, owner)).from('community_events').select('id');
  for (const name of ['ana', 'ben', 'cleo']) {
    const player = await signUpPlayer(korvanta.address, name);
    const { error } = await player.rpc('register_for_event', { p_event: posts.data![0]!.id });
    expect(error).toBeNull();
  }
  const second = await openLaptop(owner);
  await press(second, '3 going');
  await second.getByText('@cleo').waitFor();

  await Promise.all([press(first, 'Run →'), press(second, 'Run →')]);
  // Reads the short id in the header, such as #3fa9c1. Further down, slice(1) drops the # and
  // 3fa9c1 is compared with the start of the full tournament ids.
  const idOn = (page: Page) =>
    page
      .locator('.desk-header__event')
      .getByText(/^#[0-9a-f]{6}$/)
      .innerText();
  for (const page of [first, second]) await page.getByRole('heading', { name: 'First Light' }).waitFor();
  // Both presses may create a tournament, so the two ids can differ at first. The id is read for
  // later use only after the laptops agree.
  await expect.poll(async () => (await idOn(first)) === (await idOn(second))).toBe(true);
  const id = await idOn(first);

  await press(first, /Bulk add/);
  // The keys go to whatever has the focus, so Bulk add must have put it into its field. cleo is
  // going but is left out: two players make one match, and one confirmed winner ends the bracket.
  await first.keyboard.type('@ana\n@ben');
  await press(first, 'Preview matches');
  await press(first, 'Add 2 players');
  await press(first, /Review & start/);
  await press(first, /^Start the bracket/);
  await press(first, /Score$|Upcoming/);
  await press(first, /^Xtreme/);
  await press(first, /^Spin/);
  await press(first, /^Confirm winner/);
  await press(first, /^Crown & award/);
  await first.getByText('championship pts awarded').waitFor();
  await press(first, '← Dashboard');
  await first.getByRole('listitem').filter({ hasText: id }).getByRole('button', { name: 'Open →' }).click();
  await first.getByRole('tab', { name: /Bracket/ }).click();
  await first.getByText('championship pts awarded').waitFor();

  // The administrator of a new installation has no organization, and still gets at the event's points.
  const { data: events } = await (await openBackend(korvanta.address, owner)).from('tournaments').select('id');
  // The laptop that came second had made one, too.
  const played = events!.find((event) => event.id.startsWith(id.slice(1)))!;
  await admin.goto(`${korvanta.address}/?open=${played.id}`);
  await admin.getByRole('tab', { name: /Bracket/ }).click();
  await admin.getByRole('heading', { name: 'Season points' }).waitFor();
});

test('two administrators on old pages change one player and the points: both changes stand', async () => {
  const pages = await Promise.all([0, 1].map(() => openLaptop(korvanta.administrator, '/?admin')));
  for (const page of pages) {
    await page.getByLabel('Find a player').fill('@ben');
    await page.getByText('@ben', { exact: true }).waitFor();
    // The points have to be loaded before anything is typed, and both pages have to be loaded
    // before either saves, or neither would be old.
    await expect.poll(() => page.getByLabel('2nd').inputValue()).toBe('2');
  }
  const changes = [
    { tag: 'Add VIP', place: '1st', points: '10' },
    { tag: 'Add Staff', place: '2nd', points: '5' },
  ];
  for (const [nr, { tag, place, points }] of changes.entries()) {
    const page = pages[nr]!;
    // The server does it, and its answer gets lost.
    const lose = (route: Route) => route.fetch().then(() => route.abort());
    // With times: 1 a single answer is lost. The tag is stored although the request looks failed,
    // and the page must still come to offer Remove.
    await page.route('**/rpc/admin_set_player_tags', lose, { times: 1 });
    await page.getByTitle(tag).click();
    await page.getByTitle(tag.replace('Add', 'Remove')).waitFor();
    await page.getByLabel(place).fill('0.5');
    expect(await page.getByRole('button', { name: 'Save global scheme' }).isDisabled()).toBe(true);
    await page.getByLabel(place).fill(points);
    await press(page, 'Save global scheme');
    await page.getByText('Saved', { exact: true }).waitFor();
  }
  const backend = await openBackend(korvanta.address, korvanta.administrator);
  const { data: found } = await backend.rpc('admin_search_player_accounts', { p_query: 'ben' });
  expect(found).toMatchObject([{ handle: 'ben', tags: ['vip', 'staff'] }]);
  const { data: scheme } = await backend.rpc('get_global_points_scheme');
  // 10 comes from the first page and 5 from the second, whose own 1st place was still the old one;
  // had it sent its whole table, the 10 would be gone. 3rd place was not touched.
  expect(scheme).toMatchObject({ placements: { 1: 10, 2: 5, 3: 1 }, attendance: 1 });
});

test('the administration opens for administrators only', async () => {
  const organizer = await openLaptop(owner, '/?admin');
  const player = await openLaptop({ username: 'ana@players.test', password: 'ana plays here' }, '/?admin');
  const stranger = await browser.newPage();
  await stranger.goto(`${korvanta.address}/?admin`);
  await stranger.getByText('Continue as guest').click();
  for (const page of [organizer, player, stranger]) {
    // Waits for a console first, because count() does not wait and would be 0 on a page that is
    // still empty.
    await page.getByText('Organizer Console').or(page.getByText('Player Console')).waitFor();
    expect(await page.getByText(/^Admin/).count()).toBe(0);
  }
});
