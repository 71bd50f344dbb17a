/*
 * Measures in a real browser what is in view on a laptop of 1280 by 800 and on a phone 360 wide.
 * The tests share one page and one guest tournament, which beforeAll fills with 44 players, and
 * they build on each other: the second one starts the Swiss rounds whose matches the later ones
 * open and measure. A test that narrows the window has to set it back to the laptop's size,
 * because the next one counts on it.
 */
import type { Browser, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, press, startKorvanta, type Korvanta } from './kit';

const FAMILIES = ['Abel', 'Castro', 'Lund', 'Novak'];
const PLAYERS = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal', 'Ida', 'Jon', 'Kim'].flatMap((name) =>
  FAMILIES.map((family) => `${name} ${family}`),
);
PLAYERS[42] = 'Maximiliana Papadimitropoulos';
// One letter away from "Ana Abel" at index 0, which brings up the question whether both are the
// same person. It takes the last of the 11 × 4 = 44 places.
PLAYERS[43] = 'Ana Abell';

let korvanta: Korvanta;
let browser: Browser;
/** A laptop at the desk, with 44 players; two of them may be one person. */
let page: Page;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
  page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  await page.goto(korvanta.address);
  await press(page, /Continue as guest/);
  await page.getByLabel('Tournament name').fill('Friday Cup');
  await press(page, /^Create tournament/);
  await press(page, /Bulk add/);
  await page.keyboard.insertText(PLAYERS.join('\n'));
  // A double press adds nobody: the list can be looked at.
  await page.getByRole('button', { name: 'Preview matches' }).dblclick();
  // Must be registered before the press that raises the question: without a listener Playwright
  // dismisses a dialog by itself.
  page.once('dialog', (isSamePerson) => isSamePerson.accept());
  await press(page, 'Add 44 players');
  await page.getByRole('button', { name: 'Decks of Ana Abell' }).waitFor();
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/**
 * Positions count from the top of the viewport, so on the laptop a bottom edge of at most 800 is
 * in view.
 */
const boxOf = async (element: Locator) => (await element.boundingBox())!;
const bottomOf = ({ y, height }: { y: number; height: number }) => y + height;

test('the decks of a player open in view, down to the button that saves them', async () => {
  const decks = page.getByRole('button', { name: /^Decks of/ });
  // The last row that begins above 780 px sits at the lower edge of the window, where an editor
  // opening below it would be cut off unless the page scrolls.
  const atTheEdge = await decks.evaluateAll((all) => all.findLastIndex((row) => row.getBoundingClientRect().top < 780));
  await decks.nth(atTheEdge).click();
  const save = page.getByRole('button', { name: 'Save decks' });
  await expect.poll(async () => bottomOf(await boxOf(save))).toBeLessThanOrEqual(800);
  await press(page, 'Cancel');
});

test('whoever opens the review sees on a phone, too, that two players may be one person', async () => {
  await page.setViewportSize({ width: 360, height: 740 });
  await press(page, /Review & start/);
  const start = page.getByRole('button', { name: /^Start Swiss/ });
  const warning = page.getByText(/^One human entered twice/);
  // The warning has to end above the start button, so nobody reaches the button without passing
  // it.
  await expect.poll(async () => bottomOf(await boxOf(warning)) < (await boxOf(start)).y).toBe(true);
  await page.setViewportSize({ width: 1280, height: 800 });
  await start.click();
  await press(page, 'Start Swiss match');
});

test('seven matches of a round are in view, and the way on stays there', async () => {
  const matches = page.getByRole('button', { name: /^R1·M/ });
  const seventh = await boxOf(matches.nth(6));
  expect(seventh.height).toBe(44);
  expect(bottomOf(seventh)).toBeLessThanOrEqual(800);

  // An open match lies below what stays at the top.
  await matches.nth(18).click();
  // Another match was opened first, further down. The double press must leave this one open, not
  // open and close it again.
  await matches.nth(12).dblclick();
  expect(await matches.nth(12).getAttribute('aria-expanded')).toBe('true');
  // From top to bottom the pair button, the search field and the open match must follow one
  // another without overlapping.
  const search = await boxOf(page.getByLabel('Find a pair'));
  const pair = await boxOf(page.getByRole('button', { name: 'Pair Round 2' }));
  expect(pair.y).toBeGreaterThanOrEqual(0);
  expect(search.y).toBeGreaterThanOrEqual(bottomOf(pair));
  expect((await boxOf(matches.nth(12))).y).toBeGreaterThanOrEqual(bottomOf(search));
  await press(page, 'Close');
});

test('on a phone a finish moves nothing, and a long name keeps its words', async () => {
  await page.setViewportSize({ width: 360, height: 740 });
  await page.getByRole('button', { name: /^R1·M.*Papadimitropoulos/ }).click();
  const panel = page.locator('.bx-score');
  // offsetTop doesn't change when the page scrolls, so a difference means that the layout itself
  // has moved.
  const placesOf = () =>
    panel.getByRole('button').evaluateAll((all) => all.map((one) => (one as HTMLElement).offsetTop));
  const before = await placesOf();
  const side = panel.getByRole('group', { name: /Papadimitropoulos/ });
  for (const _ of 'two') await side.getByRole('button', { name: 'Xtreme +3', exact: true }).click();
  await side.getByText('Win').waitFor();
  expect(await placesOf()).toEqual(before);
  const name = side.getByText('Maximiliana Papadimitropoulos', { exact: true });
  expect((await boxOf(name)).height).toBe(22);
  await press(page, 'Close');
  await page.setViewportSize({ width: 1280, height: 800 });
});

test('a long roster has low rows, and long standings keep their header', async () => {
  await page.getByRole('tab', { name: 'Players' }).click();
  expect((await boxOf(page.getByRole('listitem').nth(20))).height).toBe(44);

  await page.getByRole('tab', { name: 'Standings' }).click();
  await page.mouse.wheel(0, 5000);
  // The wheel call returns before the scrolling is done. Only beyond 1000 px does a visible header
  // prove that it stays in place.
  await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(1000);
  expect((await boxOf(page.getByText('Rank', { exact: true }))).y).toBeGreaterThanOrEqual(0);
});

test('a running event opens on its round, also after a reload', async () => {
  await page.reload();
  await page.getByRole('tab', { name: 'Swiss 1', selected: true }).waitFor();
  // Scrolls down to the nineteenth match, since the button would be in view at the top anyway.
  await page.getByRole('button', { name: /^R1·M/ }).nth(18).scrollIntoViewIfNeeded();
  expect((await boxOf(page.getByRole('button', { name: 'Pair Round 2' }))).y).toBeGreaterThanOrEqual(0);
});
