/*
 * Plays a whole 3v3 event on two laptops with the same account: groups, a withdrawal, a knockout
 * and the crown. The laptops take turns at pairing and advancing and share the matches of each
 * round. What one has done reaches the other through explicit syncs, so their order matters: first
 * the laptop that did something, then the one that has to know it. A fixed rule for who wins makes
 * the champion known beforehand.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, press, signIn, startKorvanta, sync, type Korvanta } from './kit';

const TEAMS = ['Storm', 'Harbor', 'Lantern', 'Magpie', 'Quarry', 'Ridge', 'Tidal', 'Velvet'];

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/** A laptop of its own, whose organizer says yes to every question. */
async function openLaptop(): Promise<Page> {
  const page = await (await browser.newContext()).newPage();
  // Without a listener Playwright would dismiss the dialogs, and the steps that ask for
  // confirmation would not happen.
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(korvanta.address);
  await signIn(page, korvanta.administrator);
  return page;
}

const openTab = (page: Page, name: RegExp) => page.getByRole('tab', { name }).click();

const openMatches = (page: Page) => page.getByRole('button', { name: / vs / });

/** Both laptops at once, each its half of the round. Of two teams the one that comes first in the alphabet wins. */
async function playRound(laptops: Page[], matches: number) {
  // Both laptops must show the round in full before either starts, or they would divide different
  // lists.
  for (const page of laptops) await expect.poll(() => openMatches(page).count()).toBe(matches);
  // The pairs are read once, before the first result changes the list. Sorting puts the winner
  // first: a match of Storm and Magpie becomes Magpie, Storm.
  const pairs = (await openMatches(laptops[0]!).allInnerTexts()).map((text) =>
    TEAMS.filter((name) => text.includes(name)).toSorted(),
  );
  await Promise.all(
    laptops.map(async (page, nr) => {
      const dialog = page.getByRole('dialog');
      // Of three matches the first laptop takes the first and the third, the second laptop the one
      // between.
      for (const [winner, loser] of pairs.filter((_, index) => index % 2 === nr)) {
        await openMatches(page).filter({ hasText: winner }).filter({ hasText: loser }).click();
        await dialog.getByRole('button', { name: `${winner} 2–1` }).click();
        await dialog.getByRole('button', { name: 'Close' }).click();
      }
    }),
  );
  // The first laptop syncs twice. At its first turn the results of the second have not been sent
  // yet; they are fetched in the last turn.
  for (const page of [...laptops, laptops[0]!]) await sync(page);
}

test('a 3v3 event with groups and a knockout, on two laptops: from the pasted list to the crown', async () => {
  const laptops = await Promise.all([openLaptop(), openLaptop()]);
  const [first, second] = laptops as [Page, Page];
  await first.getByLabel('Tournament name').fill('Team Cup');
  await first.getByRole('radio', { name: /^3v3 teams/ }).click();
  await first.getByRole('radio', { name: /^Round robin/ }).click();
  await press(first, 'Create 3v3 team event');
  await press(first, 'Paste a list');
  await first
    .getByLabel('One team per line')
    .fill(TEAMS.map((name) => `${name}; *${name} One; ${name} Two; ${name} Three`).join('\n'));
  await press(first, 'Add 8 teams');
  await press(first, 'Next: Groups →');
  // Eight teams in two brackets make four in each. Everybody meets three opponents, hence three
  // rounds with four matches each.
  await press(first, 'Draw 2 brackets');
  await press(first, 'Start round robin');
  await first.getByText('Round 1 of 3').waitFor();
  // The new event has to be sent before the second laptop reloads and looks for it.
  await sync(first);
  await second.reload();
  await press(second, 'Open →');
  await openTab(second, /^Groups/);

  await playRound(laptops, 4);
  await press(first, 'Pair round 2');
  await first.getByText('Round 2 of 3').waitFor();
  await sync(first);
  await sync(second);

  // What a team that leaves has not played is won by its opponents.
  await openTab(second, /^Teams/);
  // Round 2 is already paired at this point. The match of Storm is decided by the withdrawal, so
  // three of its four matches are left to play, and three again in round 3.
  await second.getByRole('listitem').filter({ hasText: 'Storm One' }).getByRole('button', { name: 'Withdraw' }).click();
  await second.getByLabel('Type the team name to confirm: Storm').fill('Storm');
  await press(second, 'Withdraw Storm');
  await openTab(second, /^Groups/);
  await sync(second);
  await sync(first);
  await playRound(laptops, 3);
  await press(second, 'Pair round 3');
  await second.getByText('Round 3 of 3').waitFor();
  await sync(second);
  await sync(first);
  await playRound(laptops, 3);

  await press(second, 'Go to Knockout →');
  await press(second, 'Start knockout');
  await second.getByText('Knockout · Semifinals').waitFor();
  await sync(second);
  await openTab(first, /^Knockout/);
  await sync(first);
  // Two semifinals. The last round below has two matches as well, so the final isn't the only one
  // there.
  await playRound(laptops, 2);
  await press(first, 'Advance → Final');
  await first.getByText('Knockout · Final').waitFor();
  await sync(first);
  await sync(second);
  await playRound(laptops, 2);
  // Harbor comes first in the alphabet among the eight teams, so by the rule of playRound it wins
  // all its matches.
  await press(second, '🏆 Crown Harbor');
  await sync(second);
  await sync(first);
  for (const page of laptops) await page.getByText('Harbor One · Harbor Two · Harbor Three').waitFor();
});
