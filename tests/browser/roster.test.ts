/*
 * Two independent stories about filling a tournament's roster run here against a server with demo
 * data, each on a page of its own. The first is a guest who works mostly by keyboard, from a
 * pasted list to the start of the Swiss rounds. The second is the administrator, who prepares a
 * posted event and meets declared decks, a lost answer, a locked sign-up and two names that look
 * alike. Both reload midway and compare the roster's names with what was entered before.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_POST } from '../../services/backend/demo/ids';
import { openBrowser, signIn, signUpPlayer, startKorvanta, storedOps, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta({ demo: true }), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

const rosterOf = (page: Page) => page.locator('.bx-roster__row .bx-team__name').allInnerTexts();

test('a guest pastes a list, adds a walk-in by keyboard, drops one, reviews, and finds it all after a reload', async () => {
  const page = await browser.newPage();
  const questions: string[] = [];
  // Playwright dismisses dialogs that nobody listens to. Here each is accepted, and its text kept
  // to be checked later.
  page.on('dialog', (dialog) => {
    questions.push(dialog.message());
    void dialog.accept();
  });
  const refused: string[] = [];
  // Listening starts before the first page load, so the list covers the guest's whole way. The
  // test ends by asking that it is empty.
  page.on('response', (response) => {
    if (response.status() >= 400) refused.push(response.url());
  });
  await page.goto(korvanta.address);
  await page.getByText('Continue as guest').click();
  await page.getByLabel('Tournament name').fill('Friday Cup');
  await page.getByRole('button', { name: /^Create/ }).click();

  await page.getByRole('button', { name: /Bulk add/ }).click();
  // Of these four lines the third can't be read, which leaves three players. Lea stays beside Léa
  // because the question about them is accepted.
  await page.keyboard.type('Léa\nLea\n@\nBen Okafor');
  await page.getByRole('button', { name: 'Preview matches' }).click();
  await page.getByText("Can't read line 3").waitFor();
  // No button is named here: the preview itself has to hold the focus so that Enter confirms it.
  await page.keyboard.press('Enter');
  await page.getByText('3 players added — ready to seed.').waitFor();
  expect(questions[0]).toContain('Lea — looks like Léa in this same paste.');

  await page.getByLabel('Player name').fill('Ivo');
  await page.keyboard.press('Enter');
  // Ivo takes a second Enter and no parts, which puts him on the roster without a deck. For
  // Marisol there is only one, and then her parts.
  await page.keyboard.press('Enter');
  await page.getByText('Ivo is on the roster ✓').waitFor();
  // Nothing is clicked before typing, so this also needs the focus to be back in the name field.
  await page.keyboard.type('Marisol');
  await page.keyboard.press('Enter');
  // Past "remove" to the first part.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  // Blade, ratchet and bit follow each other for three beys. Rush is the ninth part, so it's the
  // bit of bey 3, which is looked up after the reload.
  const parts = ['Dran Sword', '3-60', 'Flat', 'Wizard Rod', '5-60', 'Ball', 'Shark Edge', '9-60', 'Rush'];
  for (const part of parts) {
    await page.keyboard.type(part);
    await page.keyboard.press('Enter');
    await page.keyboard.press('Tab');
  }
  await page.getByRole('button', { name: /add to roster/ }).click();
  await page.getByText('Marisol verified + on the roster ✓').waitFor();
  await page.getByRole('button', { name: 'Drop: Lea' }).click();
  // The drop has to be in the page's store before the reload, or it might be lost with the page.
  await expect.poll(() => storedOps(page)).toContain('DROP_PLAYER');

  await page.reload();
  await page.getByText('4 players added — ready to seed.').waitFor();
  // Three pasted names and two walk-ins make five rows. Lea is still listed after her drop, but
  // the line above counts only four players.
  expect(await rosterOf(page)).toEqual(['Léa', 'Lea', 'Ben Okafor', 'Ivo', 'Marisol']);
  await page.getByRole('button', { name: 'Decks of Marisol' }).click();
  await expect.poll(() => page.getByLabel('Bit — deck 1 bey 3').inputValue()).toBe('Rush');

  await page.getByRole('button', { name: /Review & start/ }).click();
  await page.getByRole('button', { name: /Start Swiss/ }).click();
  await expect.poll(() => page.getByRole('tab', { selected: true }).innerText()).toMatch(/^SWISS/i);
  expect(refused).toEqual([]);
});

test('from a posted event: a declared deck is checked, a second one needs other parts, sign-up is locked', async () => {
  const page = await browser.newPage();
  await page.goto(korvanta.address);
  await signIn(page, korvanta.administrator);
  await page.goto(`${korvanta.address}/?prepare=${DEMO_POST}`);

  // Too high for a phone: the card begins with whose decks they are, not with the button that adds them.
  const laptop = page.viewportSize()!;
  await page.setViewportSize({ width: 390, height: 740 });
  await page.getByRole('button', { name: 'Verify decks → Priya Nair' }).click();
  const card = page.getByRole('region', { name: 'Verify Priya Nair' });
  await expect.poll(async () => Math.round((await card.boundingBox())!.y)).toBe(12);
  // Back to the first size, whose height also serves as the limit at the end of this test.
  await page.setViewportSize(laptop);
  await page.getByRole('button', { name: '✓ Parts match — add to roster' }).click();
  await page.getByText('Priya Nair (@priya) verified + on the roster ✓').waitFor();
  await page.getByRole('button', { name: 'Add 2nd deck → Priya Nair' }).click();
  await page.getByRole('button', { name: '🧩 Spare · Deck 2' }).click();
  const bit = page.getByRole('combobox', { name: 'Bit — deck 1 bey 1' });
  const add = page.getByRole('button', { name: /add their 2nd deck/ });
  await bit.fill('Flat');
  await bit.press('Enter');
  await page.getByText(/^Flat is in Main and Spare/).waitFor();
  // Flat is already in Priya's main deck, so the spare deck can't be added until its bit is
  // changed to Point.
  expect(await add.isDisabled()).toBe(true);
  await bit.fill('Point');
  await bit.press('Enter');
  await add.click();
  await page.getByText('Priya Nair (@priya) second deck added ✓').waitFor();

  // One lost answer makes no walk-in of a player who signed up.
  const gina = await signUpPlayer(korvanta.address, 'gina');
  await gina.rpc('register_for_event', { p_event: DEMO_POST });
  const { data: code } = await gina.rpc('get_my_join_code');
  // Only the first lookup fails. It has to be set up before the code is entered, and the card must
  // still come up with gina's name and her RSVP.
  await page.route('**/rpc/checkin_player_by_code', (route) => route.abort(), { times: 1 });
  await page.getByLabel('Player name').fill(code);
  await page.keyboard.press('Enter');
  const found = page.getByRole('region', { name: 'Verify gina' });
  await found.getByText("RSVP'd").waitFor();
  // Closed without adding her, so gina is not among the names expected below.
  await found.getByRole('button', { name: 'Close' }).click();

  await page.getByRole('button', { name: /Lock pre-registration/ }).click();
  await page.getByText('Only the desk can add players.').waitFor();
  await page.reload();
  await page.getByText('Only the desk can add players.').waitFor();
  // A player with two decks has one row for each, and the number in brackets tells them apart.
  expect(await rosterOf(page)).toEqual(['Priya Nair (1)', 'Priya Nair (2)']);

  // "Same person?" is asked about somebody: both names are in view.
  await page.getByLabel('Player name').fill('Hana Kin');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Add without a deck' }).click();
  const verify = page.getByRole('button', { name: 'Verify decks → Hana Kim' });
  // This brings the button to the top edge where it can, a position from which the opened card
  // could easily end up partly out of view.
  await verify.evaluate((button) => button.scrollIntoView());
  await verify.click();
  const hana = page.getByRole('region', { name: 'Verify Hana Kim' });
  const question = hana.getByText('Looks like #3 Hana Kin — same person?');
  await expect.poll(async () => (await hana.getByText('Hana Kim').boundingBox())!.y).toBeGreaterThan(0);
  // The name has to start below the top edge and the question at least 50 pixels above the bottom
  // one, so both can be read without scrolling.
  await expect.poll(async () => (await question.boundingBox())!.y).toBeLessThan(laptop.height - 50);
});
