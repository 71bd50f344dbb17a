/*
 * These browser tests follow one player, Nia, through a phone-sized page: she signs up, edits her
 * profile, downloads her stat card and is found by somebody else. The tests run in order on one
 * server and one shared page, and each needs what those before it left behind, so none can run
 * alone. The same card check serves for her own page, for a reload with no answers, and for the
 * sheet that another player opens.
 */
import { readFileSync } from 'node:fs';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, signUpPlayer, startKorvanta, type Korvanta } from './kit';

const PICTURE = 'public/korvanta-mark.png';
/**
 * This is matched as plain text inside the card's style attribute, so the spaces after the commas
 * count.
 */
const TEAL = '40, 200, 180';

let korvanta: Korvanta;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  // `openApp` reads both variables, so the page can only be opened once server and browser are
  // there.
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
  page = await openApp();
});
afterAll(async () => {
  // If the setup fails, either variable can still be undefined; the question marks keep that first
  // error from being joined by a second one here.
  await browser?.close();
  await korvanta?.end();
});

async function openApp(): Promise<Page> {
  const opened = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage();
  await opened.goto(`${korvanta.address}/?shell=1`);
  return opened;
}

const press = (name: string, of = page) => of.getByRole('button', { name, exact: true }).click();
const openProfile = () =>
  page.getByRole('navigation', { name: 'Main' }).getByRole('button', { name: 'Profile' }).click();

/** What a player's card shows, here and on the sheet that others see. */
async function seesNia(card: ReturnType<Page['locator']>) {
  await card.getByRole('heading', { name: 'Nia Wałęsa' }).waitFor();
  await card.getByText('Dran Sword · 3-60 · Flat').waitFor();
  // Images with a `loading` attribute are left out, so that exactly two remain to be counted, her
  // photo and her banner.
  const pictures = card.locator('img:not([loading])');
  await expect.poll(() => pictures.count()).toBe(2);
  // An image element is in the page before its picture is. Its natural width stays 0 until the
  // data has loaded, and also when loading fails.
  const widths = () => pictures.evaluateAll((all) => all.map((image) => (image as HTMLImageElement).naturalWidth > 0));
  await expect.poll(widths).toEqual([true, true]);
  expect(await card.getAttribute('style')).toContain(TEAL);
}

test('who signs up picks a handle, and goes on to the app', async () => {
  await press('Need an account? Sign up');
  await page.getByLabel('Email').fill('nia@example.com');
  await page.getByLabel('Password').fill('three-two-one-rip');
  await press('Create account');
  await page.getByRole('heading', { name: 'Create your blader profile' }).waitFor();
  await page.getByLabel('Handle').fill('Nia_Spins');
  await page.getByLabel('Display name').fill('Nia Wałęsa');
  await press('Create profile & continue');
  await page.getByRole('heading', { name: 'Hi, Nia' }).waitFor();
});

test('photo, banner, colour and signature bey are there after a reload, before any answer is', async () => {
  await openProfile();
  await press('Edit profile');
  await page.getByLabel('Upload photo').setInputFiles(PICTURE);
  await page.getByLabel('Upload banner').setInputFiles(PICTURE);
  await press('teal');
  for (const [slot, part] of Object.entries({ Blade: 'Dran Sword', Ratchet: '3-60', Bit: 'Flat' })) {
    await page.getByRole('combobox', { name: `${slot} — signature bey` }).fill(part);
    await page.keyboard.press('Tab');
  }
  // The labels turn from "Upload" to "Change" once a picture is taken in. Going on earlier could
  // save the profile without it.
  await page.getByLabel('Change photo').waitFor();
  await page.getByLabel('Change banner').waitFor();
  // Back drops nothing without a word.
  page.once('dialog', (question) => void question.dismiss());
  // The listener above has to be in place first. Dismissing the question keeps the editor open, so
  // its save button can still be pressed.
  await page.goBack();
  await press('Save profile');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  await seesNia(page.locator('.kvt-me'));

  // The hall's Wi-Fi answers nothing.
  await page.route(/\/rpc\/|\/p\//, () => {});
  // The route's handler neither answers nor aborts, so those requests stay pending. What the card
  // shows now has to come without them.
  await page.reload();
  await seesNia(page.locator('.kvt-me'));
  await page.getByText(/^KVT-/).waitFor();
  await page.unroute(/\/rpc\/|\/p\//);
  await page.reload();
});

test('the stat card is a picture of 1200 by 1520', async () => {
  // The wait starts before the press, or a quick download could be missed.
  const [file] = await Promise.all([page.waitForEvent('download'), press('Download stat card')]);
  expect(file.suggestedFilename()).toBe('nia_spins-korvanta.png');
  const png = readFileSync(await file.path());
  // A PNG begins with 8 bytes of signature, then 4 of length and 4 of type for its header chunk.
  // Width therefore stands at byte 16 and height at byte 20, both big-endian.
  expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([1200, 1520]);
});

test('another player finds all of it, and follows', async () => {
  const { account } = await signUpPlayer(korvanta.address, 'omar');
  const other = await openApp();
  await other.getByLabel('Email or username').fill(account.username);
  await other.getByLabel('Password').fill(account.password);
  await press('Sign in', other);
  await other.getByLabel('Find a player or community').fill('nia');
  await other.getByRole('button', { name: /Nia Wałęsa/ }).click();
  const sheet = other.getByRole('dialog', { name: 'Blader Nia Wałęsa' });
  await seesNia(sheet.locator('.kvt-me'));
  await press('Follow', other);
  await sheet.getByText('1 follower', { exact: true }).waitFor();
  // It shows at once; when it has reached the server, it can be taken back.
  await expect.poll(() => sheet.getByRole('button', { name: 'Following ✓' }).isEnabled()).toBe(true);
  // Nobody searches again after this: the sheet has to come back by itself, with the follow still
  // in it.
  await other.reload();
  await sheet.getByRole('button', { name: 'Following ✓' }).waitFor();
});
