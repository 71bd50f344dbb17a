/*
 * Checks in a team of the demo event at the desk and compares the lineup that the backend reports.
 * The page works as the organizer's desk, while a second client with the same account asks the
 * backend directly. The lineup is read twice, after the check-in and after a player was replaced,
 * so the second part needs the first.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_TEAM_POST } from '../../services/backend/demo/ids';
import { openBackend, openBrowser, press, signIn, startKorvanta, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta({ demo: true }), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

test('a team that signed up online plays with its own decks, and its lineup online follows the desk', async () => {
  const page = await browser.newPage();
  // Playwright dismisses dialogs when nobody listens, which would answer every question with no.
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(`${korvanta.address}/?prepare=${DEMO_TEAM_POST}`);
  await signIn(page, korvanta.administrator);
  const backend = await openBackend(korvanta.address, korvanta.administrator);
  // Asks the backend anew at each call and keeps the order of the lineup. It fails if no team has
  // this name.
  const lineupOf = async (name: string) => {
    const { data } = await backend.rpc('list_event_teams', { p_event: DEMO_TEAM_POST });
    const { teams } = data as { teams: { team: { name: string }; lineup: { name: string }[] }[] };
    return teams.find(({ team }) => team.name === name)!.lineup.map((player) => player.name);
  };

  await press(page, 'Check in');
  await press(page, 'Check in team');
  await page.getByText('Pier Pressure checked in ✓').waitFor();
  await page.getByText('1 of 1 present').waitFor();
  await page.getByText('decks 3/3', { exact: true }).waitFor();
  // Read once and without polling: when the desk reports the check-in, the lineup must already be
  // online.
  expect(await lineupOf('Pier Pressure')).toEqual(['Mika Sato', 'Noor Haddad', 'Leo Brandt']);

  // Somebody whose own team still waits takes the place of the third player.
  await press(page, 'Edit');
  await page.getByLabel('Player 3 name').fill('Emil');
  await page.getByRole('option', { name: /Emil Novak/ }).click();
  await press(page, 'Move them here…');
  await press(page, 'Save team');
  await page.getByText(/Moved @emil from The Anchor & Rope Company/).waitFor();
  // Emil takes the third place, where Leo Brandt was, and the first two keep theirs.
  expect(await lineupOf('Pier Pressure')).toEqual(['Mika Sato', 'Noor Haddad', 'Emil Novak']);
  await page.getByText('decks 3/3', { exact: true }).waitFor();
});
