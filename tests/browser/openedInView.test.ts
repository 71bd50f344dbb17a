/*
 * Checks that what a player looks at keeps its place in a scrolling tab while late answers change
 * the page around it. The usual course is to hold an answer back, bring something into view and
 * measure it, let the answer in, wait for a text that proves it was used, and measure again; a
 * difference below two pixels counts as staying. Server and browser are shared, while the tests
 * sign up players of their own and open their own pages, so sign-ups and scroll places do not get
 * mixed up.
 */
import type { Browser, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_POST, DEMO_TEAM_POST } from '../../services/backend/demo/ids';
import { openAppTab, openBrowser, openPlayerApp, signUpPlayer, startKorvanta, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta({ demo: true }), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/** Answers from there wait until the returned function is called. */
async function holdBack(page: Page, address: RegExp): Promise<() => void> {
  // The resolver is in place before the route is set, as a promise runs its function at once.
  let letGo = () => {};
  const isFree = new Promise<void>((resolve) => (letGo = resolve));
  // The route stays for the life of the page. Requests that come after the release find the
  // promise settled and pass without delay.
  await page.route(address, async (route) => {
    await isFree;
    // Hands the request to routes set earlier, such as the made-up events, before it goes to the
    // network. With continue() those would be skipped, so set the made-up answers first and hold
    // back afterwards.
    await route.fallback();
  });
  return letGo;
}

/** Safari leaves it to the page to keep the place of what is seen, and there all cards are laid out. */
const likeSafari = (page: Page) =>
  page.addStyleTag({ content: '* { overflow-anchor: none !important; content-visibility: visible !important; }' });

/** How far the box begins below the upper edge of its tab, and how far its middle is from the tab's. */
const placeOf = (box: Locator) =>
  box.evaluate((element) => {
    const { top, height } = element.getBoundingClientRect();
    // Measured against the tab and not the window, so the box has to lie inside an element with
    // this class.
    const tab = element.closest('.kvt-tab')!.getBoundingClientRect();
    // With a tab at 100 that is 600 high and a box at 350 that is 100 high, top is 250 and
    // offCentre is 0, as both middles lie at 400.
    return { top: Math.round(top - tab.top), offCentre: Math.abs(top + height / 2 - tab.top - tab.height / 2) };
  });

const post = (at: number) => ({
  id: `00000000-0000-4000-8000-${String(at).padStart(12, '0')}`,
  title: `Saturday Cup ${at}`,
  blurb: 'Bring one deck of three beys. '.repeat(at % 9),
  event_date: `2030-01-${String(1 + at).padStart(2, '0')}`,
  status: 'upcoming',
  prereg_open: true,
  going_count: at,
});
/**
 * Thirty at most fit: the last one, number 29, falls on 2030-01-30, and two more would run past
 * the end of January. Their texts are repeated 0 to 8 times, so the cards differ in height and a
 * wrong sum of heights shows.
 */
const POSTS = Array.from({ length: 30 }, (_, at) => post(at));
const cardOf = (page: Page, at: number) => page.locator(`#ev-${post(at).id}`);
/**
 * Has to be called inside a test, because the address is known only after the server has started.
 */
const linkTo = (at: number) => `${korvanta.address}/?shell=1&event=${post(at).id}`;
/**
 * Used as the sign that the held answer has reached the card, so places are compared after the
 * page has grown and not before.
 */
const getsPanel = (card: Locator) => card.getByRole('button', { name: 'Pre-register' }).waitFor();
/**
 * Asks repeatedly, as scrolling may take a few frames.
 */
const isInTheMiddle = (card: Locator) => expect.poll(async () => (await placeOf(card)).offCentre).toBeLessThan(2);

/**
 * The list and the player's own feed get the same rows, so the order stays the same whichever
 * answer comes first.
 */
async function postMany(page: Page) {
  await page.route(/\/events$/, (route) => route.fulfill({ json: POSTS }));
  await page.route(/player_event_feed/, (route) => route.fulfill({ json: POSTS }));
}

test.each([true, false])(
  'what a link opens stays in view while the board grows (like Safari: %s)',
  async (isSafari) => {
    const { account } = await signUpPlayer(korvanta.address, isSafari ? 'sam' : 'chris');
    const page = await openPlayerApp(browser, korvanta.address, account);
    await postMany(page);
    const follow = async (at: number) => {
      const letFeedIn = await holdBack(page, /player_event_feed/);
      await page.goto(linkTo(at));
      // The style belongs to the loaded document and is lost with the next one, so it is added
      // again after each visit.
      if (isSafari) await likeSafari(page);
      // The card has to be in the middle before the feed is in, and the caller checks that it
      // still is afterwards.
      await isInTheMiddle(cardOf(page, at));
      return letFeedIn;
    };

    const letFeedIn = await follow(20);
    letFeedIn();
    await getsPanel(cardOf(page, 20));
    await isInTheMiddle(cardOf(page, 20));

    // The same again after the view has moved to another card: once with the tab in sight when the
    // answer comes, once with it hidden behind Home.
    for (const isAway of [false, true]) {
      // As a screen reader moves on: without a key or a finger on the page.
      const letFeedInLater = await follow(20);
      const other = cardOf(page, 10);
      await other.evaluate(async (card) => {
        card.scrollIntoView();
        // A few frames give the page time to notice the scroll before the place is measured and
        // the answer let in.
        for (const _frame of [1, 2, 3]) await new Promise(requestAnimationFrame);
      });
      const { top } = await placeOf(other);
      if (isAway) await openAppTab(page, 'Home');
      letFeedInLater();
      if (isAway) {
        // Home showing the first cup means the answer was used while the Events tab was away.
        // Going back sooner would test the first case twice.
        await page.locator('[data-tab=home]').getByText('Saturday Cup 0').waitFor();
        await openAppTab(page, 'Events');
      }
      await getsPanel(other);
      // Card 10 counts now, not card 20 from the link: the place last looked at wins over the one
      // first asked for.
      expect(Math.abs((await placeOf(other)).top - top)).toBeLessThan(2);
    }
    await page.close();
  },
);

test('a notice leads to its event, whatever was searched for before', async () => {
  const page = await openPlayerApp(browser, korvanta.address, (await signUpPlayer(korvanta.address, 'kim')).account);
  await postMany(page);
  const notice = { id: '1', type: 'event', meta: {}, link: `/?event=${post(20).id}`, read: true };
  await page.route(/list_notifications$/, (route) => route.fulfill({ json: [notice] }));
  await openAppTab(page, 'Events');
  // "Saturday Cup 20" does not contain "Cup 3", so the card that the notice leads to is hidden at
  // first.
  await page.getByLabel('Search events').fill('Cup 3');
  await cardOf(page, 20).waitFor({ state: 'hidden' });
  await page.getByRole('button', { name: /^Notifications/ }).click();
  await page.getByRole('dialog').getByText('posted a new event').click();
  // A card hidden by the search has no place to measure, so this also shows that the search no
  // longer stands in the way.
  await isInTheMiddle(cardOf(page, 20));
  await page.close();
});

test.each([
  ['toni', 'scrolls on, in a browser that never tells that a scroll has ended,', false],
  ['pat', 'scrolls on and presses something else', true],
])('%s %s and is not fetched back by a late answer', async (handle, _, presses) => {
  const { account } = await signUpPlayer(korvanta.address, handle);
  const phone = await browser.newContext({ viewport: { width: 390, height: 844 } });
  // Runs before the page's own scripts and catches the event on its way down, so listeners added
  // later never hear of it. It needs a fresh context, since it must be there before the page
  // loads.
  await phone.addInitScript(() => addEventListener('scrollend', (event) => event.stopImmediatePropagation(), true));
  const page = await openPlayerApp(browser, korvanta.address, account, phone);
  const letAnswerIn = await holdBack(page, /register_for_event/);
  await openAppTab(page, 'Events');
  const [tab, cup] = [page.locator('[data-tab=events]'), page.locator(`#ev-${DEMO_POST}`)];
  const scroll = async (by: number) => {
    const before = await tab.evaluate((box) => box.scrollTop);
    // The wheel turns whatever lies under the mouse, so the mouse goes over the tab first.
    await tab.hover();
    await page.mouse.wheel(0, by);
    // Expects the full distance, so the tab must have at least that much left to scroll.
    await expect.poll(() => tab.evaluate((box) => box.scrollTop)).toBe(before + by);
  };
  await cup.getByRole('button', { name: 'Pre-register' }).click();
  await scroll(50);
  await cup.getByRole('button', { name: 'Confirm pre-registration' }).click();
  // The player moves on while the answer to the sign-up is still held.
  await scroll(1000);
  const last = tab.getByRole('article').last();
  if (presses) await last.getByRole('heading').click();
  const { top } = await placeOf(last);
  letAnswerIn();
  // Being in the document is enough here: the card is meant to stay out of view.
  await cup.getByText("You're pre-registered!").waitFor({ state: 'attached' });
  expect(Math.abs((await placeOf(last)).top - top)).toBeLessThan(2);
  await phone.close();
});

test('a touch beside the cards leaves the player at what they asked for', async () => {
  const page = await openPlayerApp(browser, korvanta.address, (await signUpPlayer(korvanta.address, 'uma')).account);
  const letAnswerIn = await holdBack(page, /register_for_event/);
  await openAppTab(page, 'Events');
  const [tab, cup] = [page.locator('[data-tab=events]'), page.locator(`#ev-${DEMO_POST}`)];
  await cup.getByRole('button', { name: 'Pre-register' }).click();
  const confirm = cup.getByRole('button', { name: 'Confirm pre-registration' });
  await tab.hover();
  // Brings the button to about 100 below the upper edge: from 620 the wheel turns by 520.
  await page.mouse.wheel(0, (await placeOf(confirm)).top - 100);
  // The next card has more of the view by then.
  await expect.poll(async () => (await placeOf(confirm)).top).toBeLessThan(200);
  await confirm.click();
  // Four pixels from the left edge there is no card, so this touch chooses nothing else and must
  // not count as moving on.
  await tab.click({ position: { x: 4, y: 400 } });
  letAnswerIn();
  // The focus has to land on the outcome of the sign-up, in spite of the touch in between.
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe("🎉 You're pre-registered!");
  await page.close();
});

test('on Home an event stays under the thumb when the answer gives it another place in the list', async () => {
  const page = await openPlayerApp(browser, korvanta.address, (await signUpPlayer(korvanta.address, 'max')).account);
  const cup = page.locator('[data-tab=home]').getByRole('article').filter({ hasText: 'Lantern Rookie Cup' });
  // Signs up and goes as far as the question whether to cancel, so that one last press changes the
  // event's place in the list.
  for (const name of ['Pre-register', 'Confirm pre-registration', 'Done', 'Cancel']) {
    await cup.getByRole('button', { name, exact: true }).click();
  }
  const yes = cup.getByRole('button', { name: 'Yes, cancel' });
  await yes.scrollIntoViewIfNeeded();
  // The whole card is measured, not the button, because the button is gone after the press.
  const { top } = await placeOf(cup);
  await yes.click();
  await getsPanel(cup);
  await expect.poll(async () => Math.abs((await placeOf(cup)).top - top)).toBeLessThan(2);
  await page.close();
});

test('the last event stays in view when the posters above it are missing', async () => {
  const page = await openPlayerApp(browser, korvanta.address, (await signUpPlayer(korvanta.address, 'lee')).account);
  // The two cards right above the last one get a poster that cannot be loaded, and lose its height
  // when it fails.
  const posts = POSTS.map((row, at) => ({ ...row, poster_url: at === 27 || at === 28 ? '/missing.png' : null }));
  await page.route(/\/events$/, (route) => route.fulfill({ json: posts }));
  const letPostersFail = await holdBack(page, /missing/);
  await page.goto(linkTo(29));
  const posters = page.locator('.kvt-event__poster');
  // The failure is held until a poster is in the page, so the card is first placed with that space
  // above it.
  await posters.first().waitFor();
  letPostersFail();
  await expect.poll(() => posters.count()).toBe(0);
  expect((await placeOf(cardOf(page, 29))).top).toBeLessThan(700);
  await page.close();
});

test('a link still leads to its event when the app starts again after the sign-in', async () => {
  const { account } = await signUpPlayer(korvanta.address, 'alex');
  // Opened without the helper, as the sign-in itself is part of what is tested and has to happen
  // on the linked page.
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  await postMany(page);
  const letAnswersIn = await holdBack(page, /\/rest\//);
  await page.goto(linkTo(20));
  await page.getByLabel('Email or username').fill(account.username);
  await page.getByLabel('Password').fill(account.password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  // Must hold while the answers are still out, and once more after they came in.
  await isInTheMiddle(cardOf(page, 20));
  // Only now it is known that this is a player, whose profile has to be looked up first.
  letAnswersIn();
  await getsPanel(cardOf(page, 20));
  await isInTheMiddle(cardOf(page, 20));
  await page.close();
});

test('"My team" and the deck that was asked for stay in view while the profile above them grows', async () => {
  const captain = await signUpPlayer(korvanta.address, 'captain');
  const guest = await signUpPlayer(korvanta.address, 'guest');
  const { error } = await captain.rpc('create_team_and_register', {
    p_event: DEMO_TEAM_POST,
    p_name: 'Night Shift',
    p_members: [{ name: 'guest', handle: 'guest', role: 'player' }],
    p_deck_id: null,
    p_override: false,
    p_switch: false,
  });
  expect(error).toBeNull();

  // The two see different dialogs for the same team: the guest still has to accept, the captain
  // just picks a deck. Each answer leads to another box.
  for (const [account, answer, box] of [
    [guest.account, 'Accept & pick deck', '.bx-card:has(h5)'],
    [captain.account, 'Pick my deck', '.kvt-teamplace .kvt-slot:has(h4)'],
  ] as const) {
    const page = await openPlayerApp(browser, korvanta.address, account);
    const letCareerIn = await holdBack(page, /\/p\//);
    // Loaded again so that the request for the profile runs into the hold, which was set after the
    // page had opened.
    await page.reload();
    await likeSafari(page);
    await page.getByRole('dialog').getByRole('button', { name: answer }).click();
    const { top } = await placeOf(page.locator(box));
    letCareerIn();
    // This text shows that the part above the box has been filled in, so the second measurement
    // comes after the growth.
    await page.getByText('No events yet').waitFor();
    expect(Math.abs((await placeOf(page.locator(box))).top - top)).toBeLessThan(2);
    await page.close();
  }

  // Their team is read again first, and nobody waits for that without moving.
  const page = await openPlayerApp(browser, korvanta.address, captain.account);
  const pick = page.getByRole('dialog').getByRole('button', { name: 'Pick my deck' });
  await pick.waitFor();
  // Held after the dialog is there, so that just the reading caused by the press has to wait.
  const letTeamIn = await holdBack(page, /my_team/);
  await pick.click();
  const tab = page.locator('[data-tab=profile]');
  await tab.getByText('Your builds').waitFor();
  await tab.hover();
  await page.mouse.wheel(0, -3000);
  // The player has gone up to the very top before the team arrives.
  await expect.poll(() => tab.evaluate((box) => box.scrollTop)).toBe(0);
  letTeamIn();
  await tab.getByText('Your deck for').waitFor();
  // The deck they asked for is on the page now, yet the tab must not jump down to it after they
  // moved by themselves.
  expect(await tab.evaluate((box) => box.scrollTop)).toBe(0);
  await page.close();
});

test('what became of a press at the end of a long card is in view once the card is short', async () => {
  const owner = await signUpPlayer(korvanta.address, 'owner');
  const { error } = await owner.rpc('create_team_and_register', {
    p_event: DEMO_TEAM_POST,
    p_name: 'Early Birds',
    p_members: ['One', 'Two', 'Three'].map((name, at) => ({ name, role: at < 2 ? 'player' : 'reserve' })),
    p_deck_id: null,
    p_override: false,
    p_switch: false,
  });
  expect(error).toBeNull();
  const page = await openPlayerApp(browser, korvanta.address, owner.account);
  // Cancelling asks for confirmation, and Playwright would say no without a listener.
  page.on('dialog', (question) => void question.accept());
  await page.getByRole('dialog').getByRole('button', { name: 'Later' }).click();
  await openAppTab(page, 'Events');
  const cup = page.locator(`#ev-${DEMO_TEAM_POST}`);
  await cup.getByRole('button', { name: 'Team ▸' }).click();
  const cancel = cup.getByRole('button', { name: 'Cancel pre-registration' });
  // Puts the end of the long card in the middle of the view, so that its beginning can lie above
  // the edge.
  await cancel.evaluate((button) => button.scrollIntoView({ block: 'center' }));
  await cancel.click();
  // Once the button is gone the card has become short, and what was on screen before may have been
  // pulled away upwards.
  await cancel.waitFor({ state: 'detached' });
  const answer = cup.getByText('Pre-registration cancelled.');
  // Above zero means below the upper edge of the tab. A negative value would mean that the message
  // stands above what can be seen.
  await expect.poll(async () => (await placeOf(answer)).top).toBeGreaterThan(0);
  await page.close();
});
