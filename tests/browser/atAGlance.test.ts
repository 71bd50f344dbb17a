import type { Browser, Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, press, startKorvanta, type Korvanta } from './kit';

const FAMILIES = ['Abel', 'Castro', 'Lund', 'Novak'];
const PLAYERS = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal', 'Ida', 'Jon', 'Kim'].flatMap((name) =>
  FAMILIES.map((family) => `${name} ${family}`),
);

let korvanta: Korvanta;
let browser: Browser;
/** A laptop at the desk, with 44 players in the first round. */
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
  await press(page, 'Add 44 players');
  await press(page, /Review & start/);
  await press(page, /^Start Swiss/);
  await press(page, 'Start Swiss match');
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

const boxOf = async (element: Locator) => (await element.boundingBox())!;

test('seven matches of a round are in view, and the way on stays there', async () => {
  const matches = page.getByRole('button', { name: /^R1·M/ });
  const seventh = await boxOf(matches.nth(6));
  expect(seventh.height).toBe(44);
  expect(seventh.y + seventh.height).toBeLessThanOrEqual(800);

  // An open match lies below what stays at the top.
  await matches.nth(18).click();
  await matches.nth(12).click();
  const search = await boxOf(page.getByLabel('Find a pair'));
  const pair = await boxOf(page.getByRole('button', { name: 'Pair Round 2' }));
  expect(pair.y).toBeGreaterThanOrEqual(0);
  expect(search.y).toBeGreaterThanOrEqual(pair.y + pair.height);
  expect((await boxOf(matches.nth(12))).y).toBeGreaterThanOrEqual(search.y + search.height);
});

test('a long roster has low rows, and long standings keep their header', async () => {
  await page.getByRole('tab', { name: 'Players' }).click();
  expect((await boxOf(page.getByRole('listitem').nth(20))).height).toBe(44);

  await page.getByRole('tab', { name: 'Standings' }).click();
  await page.mouse.wheel(0, 5000);
  await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(1000);
  expect((await boxOf(page.getByText('Rank', { exact: true }))).y).toBeGreaterThanOrEqual(0);
});

test('a running event opens on its round, also after a reload', async () => {
  await page.reload();
  await page.getByRole('tab', { name: 'Swiss 1', selected: true }).waitFor();
  await page.getByRole('button', { name: /^R1·M/ }).first().waitFor();
});
