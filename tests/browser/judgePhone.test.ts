import type { Browser, BrowserContext, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openScriptedDesk } from '../kit/scriptedDesk';
import { makeOld, openBrowser, startKorvanta, type Korvanta } from './kit';

const KEY = 'a1b2c3d4'.repeat(4);
const RECORDED = '✓ Result recorded by the organizer';

let korvanta: Korvanta;
let browser: Browser;
beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

const openPhone = () =>
  browser.newContext({ viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true, deviceScaleFactor: 2 });

async function scan(phone: BrowserContext, code: string): Promise<Page> {
  const page = await phone.newPage();
  await page.goto(`${korvanta.address}/?judge=${code}&k=${KEY}`);
  return page;
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().tap();

/** As a thumb does that doesn't look: the second press meets whatever the first one brought there. */
const pressTwice = (page: Page, name: string) =>
  page.getByRole('button', { name }).evaluate(async (button) => {
    const { x, y, width, height } = button.getBoundingClientRect();
    (button as HTMLElement).click();
    await new Promise((resolve) => setTimeout(resolve));
    (document.elementFromPoint(x + width / 4, y + height / 2) as HTMLElement).click();
  });

async function pick(page: Page, name: string) {
  // The second press of somebody who presses everything twice leaves the question open.
  await page.getByRole('button', { name: new RegExp(name) }).dblclick();
  await press(page, '✓ Confirm — start judging');
  await page.getByRole('group', { name }).waitFor();
}

const tap = (page: Page, player: string, finish: string) =>
  page
    .getByRole('group', { name: player })
    .getByRole('button', { name: new RegExp(`^${finish}`) })
    .tap();

/** A tap is done before its click arrives: what it changed is waited for. */
const score = async (page: Page) => (await page.locator('.kvt-pad__points').allInnerTexts()).join('–');

/** Where on the page the finish buttons are, however far it is scrolled. */
const places = (page: Page) =>
  page.locator('.kvt-pad__finish').evaluateAll(async (buttons) => {
    await document.fonts.ready;
    return buttons.map((button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      return { x, y: y + scrollY, width, height };
    });
  });

test('from the code to a recorded result on an old phone, on buttons that never move', async () => {
  const desk = await openScriptedDesk(korvanta.address, 'AAAAAA', KEY);
  desk.pair('m1', 'Maximiliana von Hohenstein-Übermut', 'Konstantinos Papadimitropoulos');
  desk.pair('m2', 'Cem', 'Dia', { judgedBy: 'Rosa', judgedById: 'j2' });
  const phone = await openPhone();
  await makeOld(phone);
  const page = await scan(phone, 'AAAAAA');
  expect(page.url()).not.toContain(KEY);
  await page.getByLabel('Your name').fill('Tobin');
  await press(page, 'Connect →');
  await pick(page, 'Maximiliana');

  const before = await places(page);
  // What a judge has scrolled moves when the page grows shorter.
  const pageHeight = () => page.evaluate(() => document.documentElement.scrollHeight);
  const heightBefore = await pageHeight();
  expect(Math.min(...before.map(({ height }) => height))).toBeGreaterThanOrEqual(56);
  expect(Math.max(...before.map(({ y, height }) => y + height))).toBeLessThan(640);
  await tap(page, 'Maximiliana', 'Xtreme');
  await tap(page, 'Konstantinos', 'Over');
  await press(page, /^↶ Undo Over \+2/);
  await tap(page, 'Maximiliana', 'Spin');
  await expect.poll(() => score(page)).toBe('4–0');
  // A pressed button springs back first.
  await expect.poll(() => places(page)).toEqual(before);
  expect(await pageHeight()).toBe(heightBefore);
  await press(page, /^Confirm winner/);
  await page.getByText(RECORDED).waitFor();
  expect(desk.finals.get('m1')).toBe('4–0');

  // Somebody else's match is taken over only when asked.
  await press(page, /Cem/);
  await page.getByText('Rosa is already scoring this match').waitFor();
  await press(page, '✓ Confirm — start judging');
  await page.getByText('Rosa is scoring this match').waitFor();
  await pressTwice(page, '🤝 Take over this match');
  await page.getByRole('group', { name: 'Cem' }).waitFor();
  await expect.poll(() => score(page)).toBe('0–0');
  await tap(page, 'Cem', 'Burst');
  await phone.close();
  await desk.close();
});

test('without network, reloaded, reopened and with Back pressed: everything counts once', async () => {
  const desk = await openScriptedDesk(korvanta.address, 'BBBBBB', KEY);
  desk.pair('m1', 'Ana', 'Ben');
  const phone = await openPhone();
  let page = await scan(phone, 'BBBBBB');
  await page.getByLabel('Your name').fill('Tobin');
  await press(page, 'Connect →');
  const pair = page.locator('.kvt-pair');
  const before = await pair.boundingBox();
  // Back closes the question that is open, and only that.
  await press(page, /Ana/);
  await page.goBack();
  await pick(page, 'Ana');
  await press(page, /Opp. penalty/);
  await page.goBack();
  await tap(page, 'Ana', 'Xtreme');

  await phone.setOffline(true);
  await tap(page, 'Ben', 'Over');
  await page.goBack();
  await page.getByText('pick the match').waitFor();
  await pick(page, 'Ana');
  await tap(page, 'Ana', 'Spin');
  await expect.poll(() => score(page)).toBe('4–2');
  await press(page, /^Confirm winner/);
  await page.getByText('💾 Saved on this phone — reconnecting to the organizer…').waitFor();
  await page.goBack();
  expect(await pair.boundingBox()).toEqual(before);
  await page.goBack();
  await page.getByText('The organizer doesn’t have everything yet.').waitFor();
  expect(desk.finals.size).toBe(0);
  await page.close();

  await phone.setOffline(false);
  page = await phone.newPage();
  await page.goto(`${korvanta.address}/?judge=`);
  await page.getByText(RECORDED).waitFor();
  expect(desk.finals.get('m1')).toBe('4–2');
  await phone.close();
  await desk.close();
});

test('a judge leaves an event without network, and what waits for it goes out from the next', async () => {
  const open = (code: string) => openScriptedDesk(korvanta.address, code, KEY);
  const away = await open('EEEEEE');
  away.pair('m1', 'Ana', 'Ben');
  const phone = await openPhone();
  const join = async (code: string) => {
    const page = await scan(phone, code);
    await page.getByLabel('Your name').fill('Tobin');
    await press(page, 'Connect →');
    return page;
  };
  const first = await join('EEEEEE');
  await pick(first, 'Ana');
  await away.close();
  await phone.setOffline(true);
  for (const finish of ['Xtreme', 'Spin']) await tap(first, 'Ana', finish);
  await press(first, /^Confirm winner/);
  await first.goBack();
  await press(first, 'Leave · judge another event');
  await press(first, /^Leave$/);
  await first.getByLabel('Enter code').waitFor();
  await first.close();
  await phone.setOffline(false);

  const [back, next] = [await open('EEEEEE'), await open('FFFFFF')];
  back.pair('m1', 'Ana', 'Ben');
  next.pair('m2', 'Cem', 'Dia');
  const page = await join('FFFFFF');
  await page.getByText('pick the match').waitFor();
  await expect.poll(() => back.finals.get('m1')).toBe('4–0');
  await phone.close();
  await Promise.all([back.close(), next.close()]);
});

test('a 3v3 match: hidden lineups, a board taken back, a missing player, and a page that was closed', async () => {
  const desk = await openScriptedDesk(korvanta.address, 'CCCCCC', KEY);
  const team = (...names: string[]) => ({ m: names.map((name) => ({ mid: name, name })) });
  const [ra, rb] = [team('Ana', 'Ben', 'Cem', 'Dia'), team('Eva', 'Finn', 'Gus')];
  desk.pair('m1', 'Hornets', 'Foxes', { tb: 1, boards: 3, toWin: 2, firstTo: 2, ra, rb });
  const phone = await openPhone();
  let page = await scan(phone, 'CCCCCC');
  await page.getByLabel('Your name').fill('Tobin');
  await press(page, 'Connect →');
  await press(page, /Hornets/);
  await press(page, '✓ Confirm — start judging');

  await press(page, 'Arrange Hornets');
  for (const name of ['Dia', 'Ana']) await press(page, name);
  await page.goBack();
  await press(page, 'Arrange Hornets');
  await press(page, 'Ben');
  await press(page, '✓ Done — hide the order');
  await press(page, 'Arrange Foxes');
  for (const name of ['Gus', 'Finn', 'Eva']) await press(page, name);
  await press(page, '✓ Done — hide the order');
  await expect.poll(() => page.getByText('Dia').count()).toBe(0);
  await press(page, '▶ START — Board 1');
  await page.getByRole('group', { name: 'Dia' }).waitFor();

  const before = await places(page);
  expect(Math.min(...before.map(({ height }) => height))).toBeGreaterThanOrEqual(56);
  for (const finish of ['Over', 'Over']) await tap(page, 'Dia', finish);
  await press(page, /^Board 1 to Dia 4–0/);
  await press(page, /^Undo$/);
  await press(page, /^↶ Undo Over/);
  await tap(page, 'Dia', 'Xtreme');
  await press(page, /^Board 1 to Dia 5–0/);
  await expect.poll(() => places(page)).toEqual(before);

  await phone.setOffline(true);
  await press(page, /^Player missing/);
  await press(page, 'Board to Foxes');
  await tap(page, 'Ben', 'Xtreme');
  await page.close();
  await phone.setOffline(false);
  page = await phone.newPage();
  await page.goto(`${korvanta.address}/?judge=`);
  await page.getByRole('group', { name: 'Ben' }).waitFor();
  await expect.poll(() => score(page)).toBe('3–0');
  await tap(page, 'Ben', 'Spin');
  await press(page, /^Board 3 to Ben/);
  await press(page, /^Confirm result · 2–1/);
  await page.getByText(RECORDED).waitFor();
  expect(desk.finals.get('m1')).toBe('2–1');
  expect(desk.notes.at(-1)!.lineup).toEqual({ a: ['Dia', 'Ana', 'Ben'], b: ['Gus', 'Finn', 'Eva'] });
  await phone.close();
  await desk.close();
});
