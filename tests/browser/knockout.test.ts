/*
 * Plays events from their creation to the crown as an organizer does, on one laptop or on two that
 * share an event, with corrections and lost connections on the way. The helpers build on one
 * another: openConsole gives a laptop with storage of its own, addPlayers fills the field,
 * scoreNext plays the next open match to 4–0, and placings reads the outcome. With two laptops the
 * order of the sync calls matters: the one with news goes first, then the other fetches it. The
 * tests share one server, so a second laptop finds its event by name.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { makeOld, openBrowser, press, signIn, startKorvanta, sync, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

async function openConsole({ isOld = false } = {}): Promise<Page> {
  // browser.newPage makes a new context each time, so two calls give two laptops that share
  // nothing but the server.
  const page = await browser.newPage();
  // The script acts on pages loaded after it is added, so it has to come before goto.
  if (isOld) await makeOld(page.context());
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(korvanta.address);
  return page;
}

async function addPlayers(page: Page, names: string[]) {
  await press(page, /Bulk add/);
  await page.keyboard.type(names.join('\n'));
  await press(page, 'Preview matches');
  await press(page, `Add ${names.length} players`);
}

/** Three rounds, then a top 4. */
async function startSwissOf8(page: Page, name: string) {
  await signIn(page, korvanta.administrator);
  await page.getByLabel('Tournament name').fill(name);
  await page.getByLabel('Swiss rounds').selectOption('3 rounds');
  await press(page, /^Create tournament/);
  await addPlayers(page, ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal']);
  await press(page, /Review & start/);
  await press(page, /^Start Swiss/);
  await press(page, 'Start Swiss match');
}

/** Opens a match that waits for its score and plays it to 4–0. */
async function scoreNext(page: Page, winner: 'upper' | 'lower' = 'upper') {
  const side = winner === 'upper' ? 0 : 1;
  // Takes the first match that offers a score, so repeated calls work through a round from the
  // top. The caller has to know that one is open: with none left, the press waits until it times
  // out.
  await press(page, /Score$|Upcoming/);
  await page
    .getByRole('button', { name: /^Xtreme/ })
    .nth(side)
    .click();
  await page.getByRole('button', { name: /^Spin/ }).nth(side).click();
  await press(page, /^Confirm winner/);
}

/** The places as the tab lists them, best first. */
async function placings(page: Page): Promise<string[]> {
  const decided = page.getByRole('listitem').filter({ hasText: 'Decided' });
  // allInnerTexts does not wait and would return an empty list while the tab is still drawing.
  await decided.first().waitFor();
  const rows = await decided.allInnerTexts();
  return rows.map((row) => row.split('\n')[1]!);
}

test('a Swiss of 8 with top 4 on a laptop with an old browser, from the new event to the crown', async () => {
  const page = await openConsole({ isOld: true });
  await startSwissOf8(page, 'Friday Cup');
  const laptop = page.viewportSize()!;
  await page.setViewportSize({ width: 360, height: 740 });
  for (let match = 1; match <= 4; match++) await scoreNext(page);
  // Nothing stays at the top of a phone: the last result of a round leads back up there.
  const pairRound2 = page.getByRole('button', { name: 'Pair Round 2' });
  // y is measured from the top of the window and falls below 0 when the button is scrolled out
  // above. The poll gives the page time to get there.
  await expect.poll(async () => (await pairRound2.boundingBox())!.y).toBeGreaterThan(0);
  await page.setViewportSize(laptop);
  for (let round = 2; round <= 3; round++) {
    await press(page, `Pair Round ${round}`);
    for (let match = 1; match <= 4; match++) await scoreNext(page);
  }

  await press(page, 'Proceed to knockout →');
  await press(page, 'Start Top 4');
  await press(page, 'Called');
  await page.getByText('1 / 2 called').waitFor();
  await press(page, 'Start knockout rounds →');
  await scoreNext(page);
  await scoreNext(page);
  // Whoever saved the last result of a round is at the button that goes on.
  await pressEnterFor(page, '3rd place game');
  // The final stands on this result now.
  await press(page, /^M1/);
  await page.getByText('Locked — the next round has started.').waitFor();
  await press(page, 'Close');

  await scoreNext(page);
  await scoreNext(page);
  // The game for third place, scored last below the bracket, leads to the crown.
  await pressEnterFor(page, '+4 championship pts awarded');
  const champion = await page.locator('strong').first().textContent();
  expect(await placings(page)).toEqual([champion, expect.any(String), expect.any(String)]);
});

/** At first it counts as the second half of a double press on what led here. */
const pressEnterFor = (page: Page, text: string) =>
  expect
    .poll(async () => {
      // Enter goes to the focused element, so this passes only if the page itself put the focus on
      // the right button. It is pressed again at each poll until the text stands there once.
      await page.keyboard.press('Enter');
      return page.getByText(text).count();
    })
    .toBe(1);

test('a double elimination of 4 that needs the bracket reset', async () => {
  const page = await openConsole();
  await press(page, /Continue as guest/);
  await page.getByLabel('Tournament name').fill('Sunday Cup');
  await page.getByRole('radio', { name: /Double elimination/ }).click();
  await press(page, /^Create double/);
  await addPlayers(page, ['Ana', 'Ben', 'Cem', 'Dia']);
  await press(page, /Review & start/);
  await press(page, /^Start the bracket/);

  // First meets last in the order of entry, and scoreNext lets the upper side win unless told
  // otherwise; the results named here follow from that.
  await scoreNext(page); // Ana beats Dia
  await scoreNext(page); // Ben beats Cem
  await press(page, 'Advance');
  await scoreNext(page); // Ana beats Ben
  await scoreNext(page); // Dia beats Cem
  await press(page, 'Advance');
  await scoreNext(page, 'lower'); // Ben comes back
  await press(page, 'Advance');
  await scoreNext(page, 'lower'); // … and beats Ana, who had not lost yet
  await press(page, 'Advance');
  await page.getByText('Bracket Reset').waitFor();
  // Ben and Ana have one loss each now, so the final decides nothing yet and nobody may be called
  // champion.
  expect(await page.getByText('Champion', { exact: true }).count()).toBe(0);
  await scoreNext(page);
  await press(page, 'Crown & award 4 pts');
  expect(await placings(page)).toEqual(['Ana', 'Ben', 'Dia', 'Cem']);
});

/** The loser of the first semifinal wins it now; "Save correction" is still to be pressed. */
async function turnFirstSemifinal(page: Page) {
  await press(page, /^M1/);
  const takeBack = page.getByRole('button', { name: /^Take back/ });
  await takeBack.first().waitFor();
  // In a 4–0 the loser has no point to take back, so the enabled button shows the winner. Reading
  // it from the page lets the same helper turn the match a second time, back to where it was.
  const winner = (await takeBack.first().isEnabled()) ? 0 : 1;
  // One press takes one point, so a 4–0 needs four before the button goes dead; the finishes below
  // then make it 0–4.
  while (await takeBack.nth(winner).isEnabled()) await takeBack.nth(winner).click();
  for (const finish of [/^Xtreme/, /^Spin/]) {
    await page
      .getByRole('button', { name: finish })
      .nth(1 - winner)
      .click();
  }
}

test('a correction that waits for its second press is not passed over', async () => {
  const page = await browser.newPage();
  const asked: string[] = [];
  // Dismissing means staying with the correction. Other questions are accepted, since a dialog
  // that nobody answers stops the page.
  page.on('dialog', (dialog) => {
    const isAboutScore = dialog.message().startsWith("The corrected score isn't saved yet.");
    if (isAboutScore) asked.push(dialog.message());
    void (isAboutScore ? dialog.dismiss() : dialog.accept());
  });
  await page.goto(korvanta.address);
  await press(page, /Continue as guest/);
  await page.getByLabel('Tournament name').fill('Tuesday Cup');
  await page.getByRole('radio', { name: 'Single elimination only' }).click();
  await press(page, /^Create single/);
  await addPlayers(page, ['Ana', 'Ben', 'Cem', 'Dia']);
  await press(page, /Review & start/);
  await press(page, /^Start the bracket/);
  await scoreNext(page);
  await scoreNext(page);

  await press(page, /^M1/);
  // Two presses bring Ana from 4 to 2. Xtreme and Spin on the lower side then give Dia 4, hence
  // the 2–4 on the button.
  for (let point = 4; point > 2; point--) await press(page, /^Take back Ana/);
  await page
    .getByRole('button', { name: /^Xtreme/ })
    .last()
    .click();
  await page.getByRole('button', { name: /^Spin/ }).last().click();
  await press(page, 'Save correction · 2–4');
  const secondPress = page.getByRole('button', { name: "⚠ Confirm anyway — 2 pts won't reach stats" });
  await secondPress.waitFor();

  const waysOut = [
    page.getByRole('button', { name: 'Advance' }),
    page.getByRole('button', { name: /^M2/ }),
    page.getByRole('tab', { name: /^Players/ }),
    page.getByRole('button', { name: 'New', exact: true }),
  ];
  for (const way of waysOut) await way.click();
  // Four ways out, four questions: one that left without asking, or asked twice, would change the
  // count.
  expect(asked).toHaveLength(waysOut.length);
  await secondPress.click();
  await press(page, 'Advance');
  // Dia plays the final in Ana's place.
  await page.getByRole('button', { name: /Dia.*Ben/ }).waitFor();
});

/** One event on two laptops; its semifinals are played: Ana beat Dia, Ben beat Cem. */
async function openOnTwoLaptops(name: string): Promise<[Page, Page]> {
  const [north, south] = [await openConsole(), await openConsole()];
  await signIn(north, korvanta.administrator);
  await north.getByLabel('Tournament name').fill(name);
  await north.getByRole('radio', { name: 'Single elimination only' }).click();
  await press(north, /^Create single/);
  await addPlayers(north, ['Ana', 'Ben', 'Cem', 'Dia']);
  await press(north, /Review & start/);
  await press(north, /^Start the bracket/);
  await scoreNext(north);
  await scoreNext(north);
  await sync(north);
  await signIn(south, korvanta.administrator);
  const event = south.getByRole('listitem').filter({ hasText: name });
  await event.getByRole('button', { name: 'Open →' }).click();
  await south.getByRole('button', { name: /^M1/ }).waitFor();
  return [north, south];
}

test('a semifinal is not corrected any more once another laptop has pressed "Advance"', async () => {
  const [north, south] = await openOnTwoLaptops('Saturday Cup');
  // The south laptop hears of it only when it asks.
  const log = '**/rest/v1/op_log*';
  // Only the requests for the log fail; the rest of the page stays online. So the semifinal can be
  // typed over while Advance is unknown here, and once the block is lifted, saving runs into it.
  await south.route(log, (route) => route.abort());
  await press(north, 'Advance');
  await sync(north);
  await turnFirstSemifinal(south);
  await south.unroute(log);
  await press(south, /^Save correction/);
  await south.getByText(/^The event changed while syncing/).waitFor();
});

test('a semifinal corrected offline is named on both laptops until its result fits', async () => {
  const [north, south] = await openOnTwoLaptops('Monday Cup');
  await south.context().setOffline(true);
  await press(north, 'Advance');
  // South does not know of Advance and gives M1 to Dia, 0–4, while north has already put Ana in
  // the final. Both changes stand after the sync, which is the contradiction the notice names.
  await turnFirstSemifinal(south);
  await press(south, /^Save correction/);
  await south.context().setOffline(false);
  await sync(south);
  await sync(north);
  const notice = (page: Page) => page.getByText(/Ana plays on after a loss/);
  for (const page of [north, south]) await notice(page).waitFor();

  await scoreNext(north); // Ana beats Ben
  await scoreNext(north);
  await press(north, /^Crown/);
  await north.getByText(/^First the results have to fit/).waitFor();

  // Dia is the winner on record now, so the helper takes those points back and gives M1 to Ana
  // again.
  await turnFirstSemifinal(south);
  await press(south, /^Save correction/);
  await notice(south).waitFor({ state: 'detached' });
  await sync(south);
  await sync(north);
  await notice(north).waitFor({ state: 'detached' });
  await press(north, /^Crown/);
  expect(await placings(north)).toEqual(['Ana', 'Ben', expect.any(String)]);
});

/** One Swiss on two laptops, in round 1. */
async function startSwissOnTwoLaptops(name: string): Promise<[Page, Page]> {
  const [north, south] = [await openConsole(), await openConsole()];
  await startSwissOf8(north, name);
  await north.getByText('Round 1 · to play').waitFor();
  await sync(north);
  await signIn(south, korvanta.administrator);
  const event = south.getByRole('listitem').filter({ hasText: name });
  await event.getByRole('button', { name: 'Open →' }).click();
  await south.getByText('Round 1 · to play').waitFor();
  return [north, south];
}

test('what a laptop plays before it hears that round 1 came back is there after one more press', async () => {
  const [north, south] = await startSwissOnTwoLaptops('Wednesday Cup');
  await north.context().setOffline(true);
  await press(north, '↺ Re-shuffle round 1');
  // Four matches make a round of eight. South plays them and pairs round 2 without knowing that
  // north has dropped round 1.
  for (let match = 1; match <= 4; match++) await scoreNext(south);
  await press(south, 'Pair Round 2');
  await south.getByText('Round 2 · to play').waitFor();
  await sync(south);
  // South goes offline before north sends its re-shuffle, so it plays round 2 below without
  // hearing that round 1 went and came back.
  await south.context().setOffline(true);
  await north.context().setOffline(false);
  await sync(north);
  await press(north, 'Bring round 1 back');
  await north.getByText('Round 2 · to play').waitFor();

  for (let match = 1; match <= 4; match++) await scoreNext(south);
  await south.context().setOffline(false);
  await sync(south);
  await sync(north);
  const notices = [north, south].map((page) => page.getByText(/Rounds were brought back on one laptop/));
  for (const notice of notices) await notice.waitFor();
  // The first press restored what north knew then; the four results of round 2 came later and need
  // this second one.
  await press(north, 'Bring the rest back');
  await sync(north);
  await sync(south);
  for (const notice of notices) await notice.waitFor({ state: 'detached' });
  await press(south, 'Pair Round 3');
  await south.getByText('Round 3 · to play').waitFor();
});

test('a Swiss with a top 4, played offline while another laptop started anew, comes back with one press', async () => {
  const [north, south] = await startSwissOnTwoLaptops('Tuesday Cup');
  await south.context().setOffline(true);
  for (let round = 1; round <= 3; round++) {
    if (round > 1) await press(south, `Pair Round ${round}`);
    for (let match = 1; match <= 4; match++) await scoreNext(south);
  }
  await press(south, 'Proceed to knockout →');
  await press(south, 'Start Top 4');
  await press(south, 'Start knockout rounds →');
  for (let match = 1; match <= 2; match++) await scoreNext(south);
  await press(south, 'Advance');
  for (let match = 1; match <= 2; match++) await scoreNext(south);
  await press(north, '↺ Re-shuffle round 1');
  await press(north, 'Start Swiss match');
  await north.getByText('Round 1 · to play').waitFor();
  await sync(north);

  // The final is typed over when its round goes.
  await south.getByRole('button', { name: /^M1/ }).last().click();
  // Leaves an unsaved 3–0 behind in place of the final's 4–0, which the dialog below has to name.
  await press(south, /^Take back/);
  // The wait is set up before the laptop goes online, or the dialog could come and go unseen.
  const told = south.waitForEvent('dialog', (dialog) => dialog.message().endsWith('correction to 3–0 was not saved.'));

  await south.context().setOffline(false);
  await Promise.all([sync(south), told]);
  await sync(north);
  for (const page of [north, south]) {
    // Three Swiss rounds of 4 matches give 12 results, the semifinals 2, the final and the game
    // for third place 2: 5 rounds and 16 results.
    await page.getByText(/5 rounds and 16 results can come back/).waitFor();
    expect(await page.getByText('Not counted').count()).toBe(0);
  }
  // Both laptops press at about the same time, so the same rounds are brought back twice, and the
  // two must still end with the same places.
  await Promise.all([north, south].map((page) => press(page, 'Bring round 1 back')));
  await sync(south);
  await sync(north);
  await north.getByRole('tab', { name: /Knockout/ }).click();
  await press(north, /^Crown/);
  await sync(north);
  await sync(south);
  await south.getByRole('tab', { name: /Knockout/ }).click();
  expect(await placings(north)).toEqual(await placings(south));
});
