/*
 * Plays a whole 3v3 final in Chromium against one running Korvanta, with two phones that pass the
 * match between them while a laptop holds the event. openFinal yields the laptop and the judge
 * link, and judge turns that link into a phone that is already scoring. On the phone that holds
 * the match, askCaptains settles who plays before win can score those boards. Storm takes boards
 * 1, 3 and 5, Harbor 2 and 4, so the final needs its fifth board and ends 3–2.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, press, signIn, startKorvanta, type Korvanta } from './kit';

const TEAMS = ['Storm', 'Harbor'];
const members = (team: string) => [1, 2, 3].map((nr) => `${team} ${nr}`);

let korvanta: Korvanta;
let browser: Browser;
beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/** A laptop with the final of a 3v3 event, best of 5, and the link for its judges. */
async function openFinal(): Promise<{ desk: Page; link: string }> {
  const laptop = await browser.newContext({ permissions: ['clipboard-read', 'clipboard-write'] });
  const desk = await laptop.newPage();
  desk.on('dialog', (dialog) => void dialog.accept());
  await desk.goto(korvanta.address);
  await signIn(desk, korvanta.administrator);
  await desk.getByLabel('Tournament name').fill('Team Cup');
  await desk.getByRole('radio', { name: /^3v3/ }).click();
  await desk.getByRole('radio', { name: /^Single elimination only/ }).click();
  await press(desk, /^Create 3v3/);
  await press(desk, 'Paste a list');
  // One line per team, the team first and then its players: Storm; Storm 1; Storm 2; Storm 3.
  await desk.getByLabel('One team per line').fill(TEAMS.map((team) => [team, ...members(team)].join('; ')).join('\n'));
  await press(desk, 'Add 2 teams');
  await desk.getByRole('tab', { name: /^Knockout/ }).click();
  await press(desk, /^Start/);
  await press(desk, 'Best of 5');
  await desk.getByRole('tab', { name: /Judges/ }).click();
  await press(desk, 'Copy judge link');
  await desk.getByText('Copied — it can score').waitFor();
  const link = await desk.evaluate(() => navigator.clipboard.readText());
  // Only the scheme, host and port give way to the address this test uses; path and query stay,
  // and with them the judges' key.
  return { desk, link: link.replace(/^http:\/\/[^/]+/, korvanta.address) };
}

const tap = (pad: Page, name: string | RegExp) => pad.getByRole('button', { name }).first().tap();

async function judge(link: string, name: string): Promise<Page> {
  const phone = await browser.newContext({ viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true });
  const pad = await phone.newPage();
  await pad.goto(link);
  await pad.getByLabel('Your name').fill(name);
  await tap(pad, 'Connect →');
  await tap(pad, /Storm/);
  await tap(pad, '✓ Confirm — start judging');
  return pad;
}

/** Each captain in turn sets who plays, and hides it. */
async function askCaptains(pad: Page, question: string, players: (team: string) => string[]) {
  for (const team of TEAMS) {
    await tap(pad, `${question} ${team}`);
    for (const player of players(team)) await tap(pad, new RegExp(`^${player}`));
    await tap(pad, /^✓ Done/);
  }
  await tap(pad, /START/);
}

/**
 * An Xtreme counts 3 and a Spin 1, which makes 4–0 and ends the board. The button that follows
 * names the board, so a pad on another board would leave the tap waiting.
 */
async function win(pad: Page, board: number, player: string) {
  const side = pad.getByRole('group', { name: player });
  for (const finish of [/^Xtreme/, /^Spin/]) await side.getByRole('button', { name: finish }).tap();
  await tap(pad, new RegExp(`^Board ${board} to`));
}

test('a long final between two judges: captains pick in secret, and the laptop has every board', async () => {
  const { desk, link } = await openFinal();
  const tobin = await judge(link, 'Tobin');
  await askCaptains(tobin, 'Arrange', members);
  await win(tobin, 1, 'Storm 1');
  await win(tobin, 2, 'Harbor 2');

  const rosa = await judge(link, 'Rosa');
  await tap(rosa, '🤝 Take over this match');
  await rosa.getByText('their players are locked').waitFor();
  // Tobin's phone still looks at the match, and must not get it back.
  await rosa.reload();
  await rosa.getByText('their players are locked').waitFor();
  // Boards 1 and 2 are played and their players locked, so a captain has just the third name left
  // to give.
  await askCaptains(rosa, 'Arrange', (team) => [`${team} 3`]);
  await win(rosa, 3, 'Storm 3');
  await askCaptains(rosa, 'Pick board 4 for', (team) => [`${team} 2`]);
  await win(rosa, 4, 'Harbor 2');

  await tap(tobin, '🤝 Take over this match');
  await tap(tobin, 'Pick board 5 for Harbor');
  // Harbor 2 has played boards 2 and 4 by now. Cancel then leaves the choice open, so that
  // askCaptains can start with Storm.
  expect(await tobin.getByRole('button', { name: /^Harbor 2.*played twice/ }).isDisabled()).toBe(true);
  await tap(tobin, 'Cancel');
  await askCaptains(tobin, 'Pick board 5 for', (team) => [`${team} 1`]);
  await win(tobin, 5, 'Storm 1');
  await tap(tobin, /^Confirm result · 3–2/);
  await tobin.getByText('✓ Result recorded by the organizer').waitFor();
  await desk.getByRole('tab', { name: /^Knockout/ }).click();
  await desk.getByRole('button', { name: '🏆 Crown Storm' }).waitFor();
});
