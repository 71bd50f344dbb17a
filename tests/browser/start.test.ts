/*
 * Drives a real browser against a running server, from signing in to working offline. One server
 * and one browser are started for all tests, while the tests open contexts of their own, so that
 * storage and sign-ins don't leak from one to the next. Two tests kill the shared server and start
 * it again, so the tests must run one after another. The test with blocked storage needs a browser
 * with a prepared profile and closes that one itself.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { resolve } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { installFakeBridge, type FakeBridge } from '../kit/fakeBridge';
import { makeOld, openBrowser, openBrowserProfile, press, signIn, startKorvanta, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
// This also runs when the start has failed. The question marks keep a variable that was not set
// from hiding the first error behind a second one.
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/**
 * Each call makes a new context, so two pages opened this way share neither cookies nor storage.
 */
const open = async (options = {}) => {
  const page = await (await browser.newContext(options)).newPage();
  await page.goto(korvanta.address);
  return page;
};

test('the printed account signs in and stays signed in: after a reload and a restart', async () => {
  const page = await open();
  // A locator looks for its element at each use, so this one still works after the reloads.
  const signOut = page.getByRole('button', { name: 'Sign out' });
  await signIn(page, korvanta.administrator);
  await page.reload();
  await signOut.waitFor();

  // SIGKILL leaves the server no moment to save anything, so the session must have been stored
  // before. The page is then reloaded at its old address, where the restarted server has to answer
  // again.
  await korvanta.stop('SIGKILL');
  await korvanta.start();
  await page.reload();
  await signOut.click();
  await page.getByRole('button', { name: 'Sign in', exact: true }).waitFor();
});

test('on an old phone that has stood at the sign-in screen, a new player comes to the app without any further file', async () => {
  const phone = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });
  await makeOld(phone);
  const page = await phone.newPage();
  const files: string[] = [];
  // Listening starts before the page is opened, so that its first files are on the list too.
  page.on('requestfinished', (request) => files.push(request.url()));
  await page.goto(`${korvanta.address}/?shell=1`);
  // The app's code has to arrive while the phone still stands at the sign-in screen. Only when the
  // network is quiet are all further assets cut off; cutting earlier would break the loading that
  // this test relies on.
  await expect.poll(() => files.join()).toContain('/PlayerApp-');
  await page.waitForLoadState('networkidle');
  // From here on a screen that still had to load a file of its own would fail, and the sign-up
  // below would get stuck.
  await page.route('**/assets/**', (route) => route.abort());

  await press(page, /Sign up$/);
  await page.getByLabel('Email').fill('zoe@players.test');
  await page.getByLabel('Password').fill('zoe plays here');
  await press(page, 'Create account');
  await page.getByLabel('Handle').fill('zoe');
  await page.getByLabel('Display name').fill('Zoë');
  await press(page, 'Create profile & continue');
  await page.getByRole('heading', { name: 'Hi, Zoë' }).waitFor();
  // The phone of a player must not have fetched the code of these two screens either.
  expect(files.join()).not.toMatch(/\/(Dashboard|EventWorkspace)-/);
});

test('a file that breaks off is asked for again: Safari would keep it broken through every reload', async () => {
  const page = await (await browser.newContext()).newPage();
  const asked: string[] = [];
  await page.route('**/AppRoot-*', (route) => {
    asked.push(route.request().resourceType());
    // Only the first request breaks off. The list is filled before this line, so its length is 1
    // at the first request and 2 at the next, which goes through.
    return asked.length === 1 ? route.abort() : route.continue();
  });
  await page.goto(korvanta.address);
  // The resource type tells the page's second attempt from the first: a module that is imported
  // counts as a script, one that code asks for itself counts as a fetch.
  await expect.poll(() => asked).toContain('fetch');
});

test('a laptop remembers the hub that its address names before any event is open', async () => {
  const page = await open();
  await page.goto(`${korvanta.address}/?hub=10.0.0.2:7890`);
  await expect.poll(() => page.evaluate(() => sessionStorage.getItem('kvt_hub'))).toBe('10.0.0.2:7890');
});

/**
 * Lives in the window of the page. The tests reach it through evaluate, and the handlers of the
 * channel write into it.
 */
type Room = { heard: string[]; present: string[]; subscribed: number; say: (text: string) => Promise<string> };

/** Joins a channel through the published client library, with the session that the page stored. */
async function join(page: Page, name: string): Promise<void> {
  // Puts the library on the page as the global `supabase`. The path is relative to the working
  // directory, so the tests have to be started from the folder that holds node_modules.
  await page.addScriptTag({ path: 'node_modules/@supabase/supabase-js/dist/umd/supabase.js' });
  // This function runs inside the page and can't see variables of the test, so the name is handed
  // over as an argument.
  await page.evaluate((person) => {
    type Library = typeof import('@supabase/supabase-js');
    const { createClient } = (window as unknown as { supabase: Library }).supabase;
    const key = document.querySelector<HTMLMetaElement>('meta[name="korvanta-backend"]')!.content;
    const channel = createClient(location.origin, key).channel('hall', { config: { presence: { key: person } } });
    const room: Room = {
      heard: [],
      present: [],
      subscribed: 0,
      say: (text) => channel.send({ type: 'broadcast', event: 'say', payload: { text } }),
    };
    Object.assign(window, { room });
    channel
      .on('broadcast', { event: 'say' }, ({ payload }) => room.heard.push((payload as { text: string }).text))
      .on('presence', { event: 'sync' }, () => (room.present = Object.keys(channel.presenceState()).sort()))
      .subscribe((status) => {
        if (status !== 'SUBSCRIBED') return;
        // Counts every successful subscription, so a reconnection shows as 2. The presence is
        // announced again each time, because the server that knew of it may be gone.
        room.subscribed++;
        void channel.track({ person });
      });
  }, name);
}

test('two browsers, one signed in, talk on a channel and see each other, also after the server was killed', async () => {
  const [organizer, visitor] = [await open(), await open()];
  await signIn(organizer, korvanta.administrator);
  await join(organizer, 'organizer');
  await join(visitor, 'visitor');
  // Waits until both pages have subscribed exactly this many times and both see both names. The
  // names are sorted when they are stored, so the joined text doesn't depend on who came first.
  const everybodyIsThere = (times: number) =>
    Promise.all(
      [organizer, visitor].map((page) =>
        page.waitForFunction((subscriptions) => {
          const { room } = window as unknown as { room: Room };
          return room.subscribed === subscriptions && room.present.join() === 'organizer,visitor';
        }, times),
      ),
    );
  const say = (page: Page, text: string) =>
    page.evaluate((words) => (window as unknown as { room: Room }).room.say(words), text);
  const hears = (page: Page, text: string) =>
    page.waitForFunction((words) => (window as unknown as { room: Room }).room.heard.includes(words), text);

  // A broadcast reaches those who are subscribed at that moment, so nobody speaks before both are
  // there.
  await everybodyIsThere(1);
  // Everything heard stays in the list, so it doesn't matter whether the waiting begins before or
  // after the words arrive.
  await Promise.all([say(visitor, 'Tisch 4: 2–1 für Zoë'), hears(organizer, 'Tisch 4: 2–1 für Zoë')]);

  await korvanta.stop('SIGKILL');
  await korvanta.start();
  // One subscription from before the kill and one after it make 2. Waiting for 1 again could not
  // tell a new connection from the old one.
  await everybodyIsThere(2);
  await Promise.all([say(organizer, 'Runde 2'), hears(visitor, 'Runde 2')]);
});

test('a judge’s phone opens the app without network; a browser keeps nothing behind the page', async () => {
  const plain = await open();
  expect(await plain.evaluate(async () => (await navigator.serviceWorker.getRegistrations()).length)).toBe(0);

  const context = await browser.newContext({ userAgent: 'Android KorvantaApp', viewport: { width: 360, height: 740 } });
  // Runs in every page of this context before the page's own scripts, so the pages opened offline
  // further down find the bridge too.
  await context.addInitScript(installFakeBridge, { 'App.getInfo': { build: '4' } });
  const phone = await context.newPage();
  // A judge's link marks the device.
  await phone.goto(`${korvanta.address}/?judge=D4FT8B&k=secret`);
  // The key has left the address, while the judge's code stays in it.
  expect(phone.url()).toBe(`${korvanta.address}/?judge=D4FT8B`);
  const isKept = () => phone.evaluate(async () => Boolean(await caches.match('/__kvt_shell__/state')));
  // What the app needs offline is stored in the background. Going offline before this entry exists
  // would test a phone that isn't ready yet.
  await expect.poll(isKept).toBe(true);
  await phone.getByLabel('Your name').fill('Tobin');
  await press(phone, 'Connect →');
  await phone.getByText('Waiting for the organizer…').waitFor();

  await context.setOffline(true);
  await phone.goto(korvanta.address);
  await phone.getByRole('heading', { name: 'What are you here to do?' }).waitFor();
  // Three signs that the offline page is complete: the style sheet gives the accent colour, the
  // image has its real width (a broken one would have 0), and the calls to the native side were
  // made.
  const seen = () =>
    phone.evaluate(() => ({
      ground: getComputedStyle(document.body).getPropertyValue('--accent'),
      mark: document.querySelector('img')!.naturalWidth,
      native: (window as unknown as { fakeBridge: FakeBridge }).fakeBridge.calls.map(([name]) => name),
    }));
  await expect.poll(seen).toEqual({
    ground: '#f5b524',
    mark: 256,
    native: expect.arrayContaining(['StatusBar.setStyle', 'App.getInfo', 'SplashScreen.hide']),
  });

  // Started anew, the app goes straight back to the tables, and from there to its first question.
  const startedAnew = await context.newPage();
  // The context is still offline, so this page too has to come from what the phone kept.
  await startedAnew.goto(korvanta.address);
  await startedAnew.getByText('Waiting for the organizer…').waitFor();
  await startedAnew.goBack();
  await startedAnew.getByRole('button', { name: 'Leave', exact: true }).click();
  await startedAnew.getByRole('heading', { name: 'What are you here to do?' }).waitFor();
});

test('a browser that blocks the storage of sites still runs an event, under a bar that says it is not saved', async () => {
  const folder = mkdtempSync(resolve(tmpdir(), 'korvanta-profile-'));
  mkdirSync(resolve(folder, 'Default'));
  // In Chromium the setting for cookies also governs the other storage of a site, so this one
  // entry blocks localStorage as well. The file must be there before the browser first opens the
  // profile.
  const blocked = { profile: { default_content_setting_values: { cookies: 2 } } };
  writeFileSync(resolve(folder, 'Default', 'Preferences'), JSON.stringify(blocked));
  const profile = await openBrowserProfile(folder);
  try {
    const page = await profile.newPage();
    await page.goto(korvanta.address);
    await press(page, 'Continue as guest');
    await page.getByLabel('Tournament name').fill('Friday Cup');
    await press(page, 'Create tournament');
    await press(page, /Bulk add/);
    // The keys go to whatever has the focus, so the dialog must have put it into its text field.
    await page.keyboard.type('Ana\nBen');
    await press(page, 'Preview matches');
    await press(page, 'Add 2 players');
    await press(page, /Review & start/);
    await press(page, /^Start Swiss/);
    await press(page, 'Start Swiss match');
    await press(page, /^R1·M1/);
    // 3 points and 1 point for the same side make the 4–0 that is awaited below.
    for (const finish of ['Xtreme +3', 'Spin +1']) await press(page, finish);
    await press(page, /^Confirm winner/);
    await page.getByText('4–0').first().waitFor();
    await page.getByRole('alert').filter({ hasText: 'THIS LAPTOP IS NOT SAVING' }).waitFor();
  } finally {
    // The browser goes first, since it still uses the files in the folder.
    await profile.close();
    rmSync(folder, { recursive: true, force: true });
  }
});
