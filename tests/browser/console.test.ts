/*
 * Plays the console end to end in a real browser against one started server, including lost
 * networks and a killed server. Each laptop or phone is a browser context of its own, so two of
 * them share nothing but what went through the server. The events stay there from test to test,
 * which is why each test names its event differently and the later ones find theirs by that name.
 * Before a second laptop looks for something, the first has to sync or sign out.
 */
import type { Browser, Dialog, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBackend, openBrowser, press, signIn, signUpPlayer, startKorvanta, sync, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/**
 * The name matches as a part, so "Players" also finds the tab once it reads "Players 2".
 */
const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

async function openLaptop(options = {}): Promise<Page> {
  const page = await (await browser.newContext(options)).newPage();
  await page.goto(korvanta.address);
  await signIn(page, korvanta.administrator);
  return page;
}

/** After three seconds it asks whether to go although not everything has been sent: who stays can go once it has. */
async function signOut(page: Page) {
  // Each question is declined, the rest is sent and the button pressed again. This repeats until a
  // sign-out goes through without a question.
  const stay = async (question: Dialog) => {
    await question.dismiss();
    await sync(page);
    await press(page, 'Sign out');
  };
  page.on('dialog', stay);
  await press(page, 'Sign out');
  await page.getByRole('button', { name: 'Sign in', exact: true }).waitFor();
  // Left in place, it would also answer the dialog that a test later handles itself on the same
  // page, and a dialog can be answered only once.
  page.off('dialog', stay);
}

test('two laptops on one event: players and settings arrive, and spare what is being typed', async () => {
  const first = await openLaptop();
  await first.getByLabel('Tournament name').fill('Two Laptops');
  await first.keyboard.press('Enter');
  await sync(first);

  const second = await openLaptop();
  // Names no event, so it counts on this one being alone in the list; later tests filter the list
  // by name.
  await press(second, 'Open →');
  await openTab(second, 'Settings');
  await second.getByLabel('Champion points').fill('9');

  await press(first, /Bulk add/);
  await first.keyboard.type('Ana\nBen');
  await press(first, 'Preview matches');
  await press(first, 'Add 2 players');
  await openTab(first, 'Settings');
  await first.getByLabel('Swiss rounds').selectOption('7');
  await press(first, 'Save setup');

  // Once the 7 has arrived, the other laptop's settings have been applied here, so a single look
  // is enough to see that the unsaved 9 survived.
  await expect.poll(() => second.getByLabel('Swiss rounds').inputValue()).toBe('7');
  expect(await second.getByLabel('Champion points').inputValue()).toBe('9');
  await second.getByRole('tab', { name: 'Players 2' }).waitFor();

  const asked: string[] = [];
  second.on('dialog', (dialog) => {
    asked.push(dialog.message());
    // The message is already counted here: questions 1 to 3 are declined and the fourth is
    // accepted. That is why "Copy roster" stands twice in the list below, first refused, then
    // carried out.
    void (asked.length < 4 ? dialog.dismiss() : dialog.accept());
  });
  for (const name of ['New', 'Sign out', 'Copy roster', 'Copy roster']) {
    await second.getByRole('button', { name, exact: true }).click();
  }
  expect(asked).toEqual(Array.from({ length: 4 }, () => expect.stringMatching(/^Leave the settings\?/)));
  await press(second, 'Copy 2 entries →');
  await second.getByRole('heading', { name: 'Two Laptops (restart)' }).waitFor();
  await second.getByRole('tab', { name: 'Players 2', selected: true }).waitFor();
});

test('what is entered just before signing out reaches the other laptop; a dead server is no reason to lose it', async () => {
  const first = await openLaptop();
  await first.getByLabel('Tournament name').fill('Last Minute');
  await first.keyboard.press('Enter');
  await sync(first);
  const addPlayer = async (name: string) => {
    await first.getByLabel('Player name').fill(name);
    await first.keyboard.press('Enter');
    await press(first, 'Add without a deck');
  };
  await addPlayer('Ana');
  // No sync comes between entering Ana and this call, so signing out has to see to it that she is
  // sent.
  await signOut(first);
  const second = await openLaptop();
  const lastMinute = second.getByRole('listitem').filter({ hasText: 'Last Minute' });
  await lastMinute.getByRole('button', { name: 'Open →' }).click();
  await second.getByRole('tab', { name: 'Players 1' }).waitFor();
  await second.close();

  await signIn(first, korvanta.administrator);
  // Unlike a page set offline, the browser keeps its network here and only the server is gone,
  // killed without a chance to finish anything.
  await korvanta.stop('SIGKILL');
  await addPlayer('Ben');
  // Waiting starts before the press, so the question can't slip by; it is declined by hand below,
  // because the server must first be back.
  const asked = first.waitForEvent('dialog');
  await press(first, 'Sign out');
  const question = await asked;
  expect(question.message()).toContain('Not everything of “Last Minute” has been sent yet.');
  await question.dismiss();
  await korvanta.start();
  await signOut(first);
});

test('the Wi-Fi goes before the first event: a guest runs it all the same', async () => {
  const page = await (await browser.newContext()).newPage();
  // Set up before the page loads, or the response could be missed. Going offline before this
  // script has fully arrived would test a broken load, not a lost network.
  const loaded = page.waitForResponse(/TeamWorkspace.*js/);
  await page.goto(korvanta.address);
  await (await loaded).finished();
  await page.waitForLoadState('networkidle');
  await page.context().setOffline(true);
  await press(page, /Continue as guest/);
  await page.getByLabel('Tournament name').fill('No Wi-Fi Cup');
  await page.keyboard.press('Enter');
  await page.getByRole('heading', { name: 'No Wi-Fi Cup' }).waitFor();
});

test('without a network a player comes back from their own event, and no press takes the page away', async () => {
  const page = await (await browser.newContext()).newPage();
  await page.goto(korvanta.address);
  await signIn(page, (await signUpPlayer(korvanta.address, 'pia')).account);
  await press(page, /^Host a casual event/);
  await page.getByLabel('Tournament name').fill('Garage Cup');
  await page.keyboard.press('Enter');
  await sync(page);
  // Nothing is left of the screens that led here.
  await (await page.context().newCDPSession(page)).send('Network.clearBrowserCache');
  // With the browser's cache emptied, the way back can use only what this load fetches before the
  // network goes.
  await page.reload({ waitUntil: 'networkidle' });
  await page.context().setOffline(true);
  await press(page, '← My profile');
  await page.getByRole('heading', { name: 'Run an event' }).waitFor();
  // The dialog is accepted within the chain and not after the press, because a click that opens a
  // dialog may not return until it is answered.
  const said = page.waitForEvent('dialog').then((dialog) => dialog.accept().then(() => dialog.message()));
  await press(page, 'Player app');
  expect(await said).toContain("Korvanta can't be reached right now");
  await press(page, /^Host a casual event/);
});

test('an event that was deleted elsewhere can be read here, and restored', async () => {
  const page = await openLaptop();
  page.on('dialog', (dialog) => void dialog.accept());
  await page.getByLabel('Tournament name').fill('Gone Cup');
  await page.keyboard.press('Enter');
  await sync(page);

  const backend = await openBackend(korvanta.address, korvanta.administrator);
  // single() gives data only for exactly one row, so no other event may have this name. The
  // deletion goes past the open page, which learns of it by the sync.
  const { data } = await backend.from('tournaments').select('id').eq('name', 'Gone Cup').single();
  await backend.rpc('delete_org_tournament', { p_tid: data!.id });
  await press(page, 'Sync');
  await page.getByText('This event was deleted from the cloud').waitFor();
  const nameField = page.getByLabel('Player name');
  expect(await nameField.isDisabled()).toBe(true);
  await press(page, 'Restore this event');
  await expect.poll(() => nameField.isEnabled()).toBe(true);
});

test('who signs out without a network is warned, goes on as a guest, and loses nothing', async () => {
  const page = await openLaptop();
  await page.getByLabel('Tournament name').fill('Cellar Cup');
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Players' }).waitFor();
  await page.context().setOffline(true);
  await page.getByText('Results are safe on this laptop').waitFor();
  const warning = page.waitForEvent('dialog').then(async (dialog) => {
    // Accepting means leaving all the same, the opposite of what signOut does with its question.
    await dialog.accept();
    return dialog.message();
  });
  await press(page, 'Sign out');
  expect(await warning).toContain('Every result stays safe on this laptop');

  await press(page, /Continue as guest/);
  await press(page, /Bulk add/);
  await page.keyboard.type('Ana\nBen\nCem');
  await press(page, 'Preview matches');
  await press(page, 'Add 3 players');
  await page.getByRole('tab', { name: 'Players 3' }).waitFor();
  // The three players were entered as a guest and offline. Signing in again has to take them along
  // into the account's event.
  await page.context().setOffline(false);
  await press(page, 'Sign in');
  await signIn(page, korvanta.administrator);
  await sync(page);

  // A fresh context has no local copy, so the three players it shows can only have come from the
  // server.
  const other = await openLaptop();
  const cup = other.getByRole('listitem').filter({ hasText: 'Cellar Cup' });
  await cup.getByRole('button', { name: 'Open →' }).click();
  await other.getByRole('heading', { name: 'Cellar Cup' }).waitFor();
  await other.getByRole('tab', { name: 'Players 3' }).waitFor();
});

test('no screen of the console scrolls sideways on a phone', async () => {
  const page = await openLaptop({ viewport: { width: 360, height: 740 } });
  // The document's scroll width is never below the window's, so 360 means that nothing sticks out.
  const width = () => page.evaluate(() => document.documentElement.scrollWidth);
  expect(await width()).toBe(360);
  // One long word without a place to break, the hardest case for a narrow screen.
  await page.getByLabel('Tournament name').fill('Donaudampfschifffahrtsgesellschaftsmeisterschaft 2026');
  await page.keyboard.press('Enter');
  for (const tab of ['Players', 'Swiss', 'Knockout', 'Standings', 'Settings']) {
    await openTab(page, tab);
    // The tab is compared along with the width so that a failure tells which screen is too wide.
    expect([tab, await width()]).toEqual([tab, 360]);
  }
});
