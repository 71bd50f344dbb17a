/*
 * Follows one player, Robin, through the app on a single page that the tests share, starting from
 * the demo data. What other people do, such as posting an event, following or asking to join, goes
 * through backend clients or a second browser context for the desk; the page then has to show it.
 * The order of the tests matters: the sign-up for the cup comes before its pairing, the pairing
 * yields the match alert that later tests look for, and deleting the tournament removes it.
 * Several tests end by going back to Home, since the next one starts from where the page stands.
 */
import type { Browser, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_COMMUNITY, DEMO_POST } from '../../services/backend/demo/ids';
import { todayLocalDate } from '../../src/shared/dates';
import {
  openAppTab,
  openBackend,
  openBrowser,
  openPlayerApp,
  press,
  signIn,
  signUpPlayer,
  startKorvanta,
  type Korvanta,
} from './kit';

let korvanta: Korvanta;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta({ demo: true }), openBrowser()]);
  page = await openPlayerApp(browser, korvanta.address, korvanta.administrator);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

const openTab = (name: string) => openAppTab(page, name);
const seesTitle = (name: string) => page.getByRole('heading', { level: 1, name, exact: true }).waitFor();
const cup = () => page.locator(`#ev-${DEMO_POST}`);
const nextMatch = () => page.getByRole('alert').filter({ hasText: 'Your match is up' });
/**
 * The exact match matters here: a name is otherwise matched as a part and without regard to case,
 * so Cancel would also hit Yes, cancel.
 */
const pressInCup = (name: string) => cup().getByRole('button', { name, exact: true }).click();

test('Back leads through tabs and sheets as one expects, also after a reload', async () => {
  await openTab('Events');
  await openTab('Ranks');
  await page.getByRole('button', { name: /Priya Nair 1 event/ }).click();
  const sheet = page.getByRole('dialog', { name: /^Blader/ });
  await sheet.getByRole('heading', { level: 2, name: 'Priya Nair' }).waitFor();
  await page.reload();
  await sheet.getByRole('heading', { level: 2, name: 'Priya Nair' }).waitFor();
  await page.goBack();
  await sheet.waitFor({ state: 'hidden' });
  await seesTitle('Rankings');

  // A notice leads on from its panel, which leaves no entry.
  await page.getByRole('button', { name: /^Notifications/ }).click();
  await page.getByRole('dialog', { name: 'Notifications' }).getByText('started following you').first().click();
  await sheet.waitFor();
  await sheet.getByRole('button', { name: 'Close' }).click();
  await sheet.waitFor({ state: 'hidden' });
  await seesTitle('Rankings');
  // The history is now Home, Events, Ranks: Ranks leads to Events and the next step to Home. An
  // entry left behind by the panel or by the sheet closed with its button would show up here as
  // one step too many.
  await page.goBack();
  await seesTitle('Events');
  await page.goBack();
  await seesTitle('Hi, Robin');
});

test('an event that is posted while the app is open can be joined from Home and from Events', async () => {
  // Loads the event list before the new event exists, so the checks below fail if a tab goes on
  // showing what it had.
  await openTab('Events');
  await openTab('Community');
  const desk = await openBackend(korvanta.address, korvanta.administrator);
  const late = { org_id: DEMO_COMMUNITY, title: 'Last-minute Cup', event_date: todayLocalDate() };
  expect((await desk.from('community_events').insert(late)).error).toBeNull();
  for (const tab of ['Home', 'Events']) {
    await openTab(tab);
    const card = page.locator('main:visible article').filter({ hasText: late.title });
    await card.getByRole('button', { name: /Pre-register/ }).waitFor();
  }
  await openTab('Home');
});

test('the profile shows what happened while the app was open', async () => {
  await openTab('Profile');
  const followers = page.locator('main:visible').getByText(/ followers?$/);
  const before = parseInt((await followers.innerText()).split('· ')[1]!);
  await openTab('Home');
  const fan = await signUpPlayer(korvanta.address, 'fan');
  expect((await fan.rpc('follow_by_ref', { p_type: 'player', p_ref: 'robin' })).error).toBeNull();
  await openTab('Profile');
  await expect.poll(() => followers.innerText()).toContain(`· ${before + 1} `);
  await openTab('Home');
});

test('"Your builds" opens at its top, and Back leads to where it was pressed', async () => {
  await openTab('Profile');
  const link = page.getByRole('button', { name: /Your builds/ });
  // Scrolls before measuring, because click would otherwise scroll by itself and the box would no
  // longer tell where the link stood. The box counts from the viewport's edge, so an equal one
  // means an equal scroll position.
  await link.scrollIntoViewIfNeeded();
  const stood = await link.boundingBox();
  await link.click();
  await page.getByRole('heading', { name: 'Your loadout' }).waitFor();
  expect((await page.getByRole('tab', { name: 'Builds' }).boundingBox())!.y).toBeGreaterThan(60);
  await page.goBack();
  await expect.poll(() => link.boundingBox()).toEqual(stood);
  await openTab('Home');
});

test('Back leads from a community to where it stood in the list, with what was searched for', async () => {
  const rows = Array.from({ length: 60 }, (_, at) => ({
    slug: `club-${at}`,
    name: `Club ${at}`,
    events: 1,
    competed: 9,
  }));
  // Sixty rows make the list long enough to scroll. The server knows none of these clubs, hence
  // the error after the click. The route is not taken off again, so the page keeps getting this
  // list in later tests.
  await page.route(/\/communities$/, (route) => route.fulfill({ json: { rows } }));
  await openTab('Community');
  await page.getByRole('button', { name: 'Browse communities' }).click();
  await page.getByLabel('Search communities').fill('Club');
  const club = page.getByRole('button', { name: /Club 40/ });
  await club.scrollIntoViewIfNeeded();
  const stood = await club.boundingBox();
  await club.click();
  await page.getByText("Couldn't load that community right now.").waitFor();
  await page.goBack();
  await expect.poll(() => club.boundingBox()).toEqual(stood);
  expect(await page.getByLabel('Search communities').inputValue()).toBe('Club');
  await openTab('Home');
});

test('sign up with a deck, cancel, come back; the desk checks in, and the app says so', async () => {
  const desk = await openBackend(korvanta.address, korvanta.administrator);
  const expected = async () => {
    const { data } = await desk.rpc('list_event_registrations', { p_event: DEMO_POST });
    return (data as { handle: string; decks: string[] }[]).find(({ handle }) => handle === 'robin')?.decks;
  };

  await openTab('Events');
  await pressInCup('Pre-register');
  await cup().getByText('Main').waitFor();
  await pressInCup('Confirm pre-registration');
  await cup().getByText("You're pre-registered!").waitFor();
  expect(await expected()).toEqual(['Main']);

  await page.reload();
  await pressInCup('Cancel');
  await pressInCup('Yes, cancel');
  await cup().getByRole('button', { name: 'Pre-register', exact: true }).waitFor();
  expect(await expected()).toBeUndefined();

  await page.reload();
  await pressInCup('Pre-register');
  await pressInCup('Confirm pre-registration');
  await pressInCup('Done');
  await cup().getByText('✓ Pre-registered').waitFor();

  const { error } = await desk.rpc('checkin_registrant', { p_event: DEMO_POST, p_handle: 'robin' });
  expect(error).toBeNull();
  await page.evaluate(() => dispatchEvent(new Event('online')));
  await cup().getByText('✓ Checked in').waitFor();
});

test('two taps where one was meant open the notices or a form, and let one applicant in', async () => {
  // The middle of the button is worked out once, so the second tap lands on the same spot even if
  // something else lies there by then.
  const tapTwice = async (button: Locator) => {
    const { x, y, width, height } = (await button.boundingBox())!;
    const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2);
    await tap();
    await page.waitForTimeout(150);
    await tap();
  };
  await tapTwice(page.getByRole('button', { name: /^Notifications/ }));
  const notices = page.getByRole('dialog', { name: 'Notifications' });
  await notices.getByText('started following you').first().waitFor();
  await notices.getByRole('button', { name: 'Close' }).click();

  await openTab('Profile');
  await page.getByRole('tab', { name: 'Builds' }).click();
  const newDeck = page.getByRole('button', { name: '+ New deck' });
  await newDeck.scrollIntoViewIfNeeded();
  // The second tap hits the form that has opened. An input has no textContent, so if the focus
  // were in a field, the check below would get an empty string instead of New deck.
  await tapTwice(newDeck);
  // Not in the field that has come under the thumb.
  expect(await page.evaluate(() => document.activeElement?.textContent)).toBe('New deck');
  await page.goBack();

  for (const handle of ['lars', 'nils']) {
    const player = await signUpPlayer(korvanta.address, handle);
    expect((await player.rpc('join_community', { p_org: DEMO_COMMUNITY })).data).toBe('pending');
  }
  await openTab('Community');
  await page.getByText('Join requests · 3').waitFor();
  let answers = 0;
  // Number turns the match into 1 or 0, so this counts the calls that answer a join request. It
  // must listen before the taps.
  page.on('request', (request) => (answers += Number(request.url().endsWith('/set_community_member'))));
  // Once the first applicant is gone, the next one's button can move under the finger; the second
  // tap must not approve that one.
  await tapTwice(page.getByRole('button', { name: 'Approve' }).first());
  await page.getByText('Join requests · 2').waitFor();
  expect(answers).toBe(1);
});

test('a bell that is closed while it still loads has shown nothing: its notices stay new', async () => {
  const bell = page.getByRole('button', { name: /^Notifications/ });
  const notices = page.getByRole('dialog', { name: 'Notifications' });
  const follower = await signUpPlayer(korvanta.address, 'bell_fan');
  expect((await follower.rpc('follow_by_ref', { p_type: 'player', p_ref: 'robin' })).error).toBeNull();
  let answer = () => {};
  // Keeps the request waiting: the handler only stores how to let it go on, so the panel stays at
  // Loading… until answer() runs. With times: 1 the second opening loads normally.
  await page.route('**/rpc/list_notifications', (route) => void (answer = () => void route.continue()), { times: 1 });
  await bell.click();
  await notices.getByText('Loading…').waitFor();
  await notices.getByRole('button', { name: 'Close' }).click();
  await notices.waitFor({ state: 'hidden' });
  // Let go only after the panel is closed; had this late answer marked the notices as seen, New
  // would be missing below.
  answer();
  await bell.click();
  await notices.getByRole('listitem').filter({ hasText: 'bell_fan started following you' }).getByTitle('New').waitFor();
  await notices.getByRole('button', { name: 'Close' }).click();
  await notices.waitFor({ state: 'hidden' });
});

test('the desk pairs, and the phone says against whom', async () => {
  const desk = await (await browser.newContext({ viewport: { width: 1280, height: 800 } })).newPage();
  desk.on('dialog', (question) => void question.accept());
  await desk.goto(korvanta.address);
  await signIn(desk, korvanta.administrator);
  const event = desk.getByRole('listitem').filter({ hasText: 'Harbour Open' });
  await event.getByRole('button', { name: 'Run →' }).click();
  await press(desk, /Bulk add/);
  await desk.keyboard.type('@robin\n@mika');
  await press(desk, 'Preview matches');
  await press(desk, 'Add 2 players');
  await press(desk, /Review & start/);
  await press(desk, /^Start Swiss/);
  // The hall's Wi-Fi loses an answer.
  const lost = new Promise((resolve) => {
    // Has to be set up before the match starts. Awaiting lost further down makes sure that an
    // answer was really dropped, so the alert came from a later look.
    void page.route('**/rpc/list_notifications', (route) => route.abort().then(resolve), { times: 1 });
  });
  await press(desk, 'Start Swiss match');

  const next = page.getByRole('alert').filter({ hasText: 'Your match is up — Round 1: vs Mika Sato — Harbour Open' });
  // By itself it looks every 20 seconds.
  const look = () => page.evaluate(() => void dispatchEvent(new Event('online')));
  // Each round of the poll asks the app to look again, since the first look is the one that fails.
  // The count must be 1, so a repeated look may not add a second alert.
  await expect.poll(() => look().then(() => next.count())).toBe(1);
  await lost;
  await openTab('Events');
  await cup().getByText('Live', { exact: true }).waitFor();
  await next.getByRole('button', { name: 'Hide' }).click();
  await page.reload();
  await cup().getByText('Live', { exact: true }).waitFor();
  expect(await next.count()).toBe(0);
});

test('without network what was seen stays, with a retry, and is fresh again afterwards', async () => {
  await openTab('Events');
  await page.context().setOffline(true);
  await page.evaluate(() => dispatchEvent(new Event('online')));
  await page.getByText("Couldn't refresh").waitFor();
  await cup().getByRole('heading', { name: 'Harbour Open' }).waitFor();
  await page.context().setOffline(false);
  await page.getByText("Couldn't refresh").waitFor({ state: 'hidden' });
});

test('the next match does not cover what became of a press', async () => {
  // Hide was pressed in an earlier test and is remembered under this key; without removing it the
  // alert would stay away after the reload.
  await page.evaluate(() => localStorage.removeItem('kvt_hidden_match'));
  await page.reload();
  await openTab('Profile');
  await press(page, 'Create a team');
  await page.getByLabel('Team name').fill('Pier Watch');
  await press(page, 'Create the team');
  await press(page, 'Done');
  await page.getByRole('heading', { name: 'My team' }).evaluate((title) => title.scrollIntoView({ block: 'center' }));
  const said = (await page.locator('.kvt-said').boundingBox())!;
  // Compares the lower edge of the message with the upper edge of the alert: 600 + 40 = 640 passes
  // against an alert at 650 and fails against one at 630.
  expect(said.y + said.height).toBeLessThanOrEqual((await nextMatch().boundingBox())!.y);
  await openTab('Home');
});

test('a match of an event that was deleted calls nobody any more; an invitation has waited for it', async () => {
  await nextMatch().waitFor();
  const captain = await signUpPlayer(korvanta.address, 'captain');
  const made = await captain.rpc('create_team', {
    p_name: 'Night Shift',
    p_logo_url: null,
    p_home_org: null,
    p_members: [{ name: 'Robin', handle: 'robin', role: 'player' }],
    p_override: false,
    p_admin_direct: false,
    p_official: false,
  });
  expect(made.error).toBeNull();
  // Starts waiting before the event goes out, because an answer that came sooner would be missed.
  // Once it is there the page knows of the invitation, and the alert must still be visible.
  const hasHeard = page.waitForResponse(/rpc\/my_team/);
  await page.evaluate(() => void dispatchEvent(new Event('kvt:push')));
  await hasHeard;
  await openTab('Events');
  await openTab('Home');
  expect(await nextMatch().isVisible()).toBe(true);
  const staff = await openBackend(korvanta.address, korvanta.administrator);
  const { data } = await staff.from('community_events').select('tournament_id').eq('title', 'Harbour Open').single();
  await staff.rpc('delete_org_tournament', { p_tid: data!.tournament_id });
  await page.evaluate(() => dispatchEvent(new Event('online')));
  await nextMatch().waitFor({ state: 'hidden' });
  await page.getByRole('dialog').getByText('invited you to Night Shift').waitFor();
  await press(page, 'Not now');
});

test('the new-version bar covers neither the title nor the way out of a sheet', async () => {
  await page.route('**/version.json', (route) => route.fulfill({ json: { id: 'newer' } }));
  // The page looks at most once a minute.
  await page.evaluate(() => {
    // Fixed 61 seconds ahead, past the one-minute limit; from here on Date.now() returns this same
    // number.
    const now = Date.now() + 61_000;
    Date.now = () => now;
  });
  await page.keyboard.press('Shift');
  await page.getByText('A newer console version is live').waitFor();
  // At 0 the document is just as high as the window: the bar has not pushed the page beyond it.
  expect(await page.evaluate(() => document.documentElement.scrollHeight - innerHeight)).toBe(0);
  await press(page, /^Notifications/);
  const notices = page.getByRole('dialog', { name: 'Notifications' });
  // A click needs the button to be the topmost element at that point, so a bar lying over it ends
  // in a timeout.
  await notices.getByRole('button', { name: 'Close' }).click({ timeout: 5000 });
  await notices.waitFor({ state: 'hidden' });
});
