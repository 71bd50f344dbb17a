/*
 * Plays decks and teams through with four signed-in players, each on a page of their own, and a
 * fifth, gina, who acts through a backend client alone. The tests go on from what earlier ones
 * left: the decks built at the start serve for the sign-ups, the team made for the event is the
 * one that elsa leaves and dino is checked in with, and gina's team is the one that ends. openApp
 * hooks up the dialogs of its pages: they are noted in asked and answered as saysYes stands at
 * that moment, so tests set these around the step they check.
 */
import type { Browser, Dialog, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_POST, DEMO_TEAM_POST } from '../../services/backend/demo/ids';
import {
  openAppTab,
  openBackend,
  openBrowser,
  openPlayerApp,
  signUpPlayer,
  startKorvanta,
  type Account,
  type Korvanta,
} from './kit';

const NAMES = ['cara', 'dino', 'elsa', 'fred'] as const;
type Name = (typeof NAMES)[number];

let korvanta: Korvanta;
let browser: Browser;
const accounts = {} as Record<Name, Account>;
const pages = {} as Record<Name, Page>;
/** Plays without a page. */
let gina: Awaited<ReturnType<typeof signUpPlayer>>;
/** Every question that a page has asked since the last look. */
let asked: string[] = [];
let saysYes = true;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta({ demo: true }), openBrowser()]);
  for (const name of NAMES) {
    accounts[name] = (await signUpPlayer(korvanta.address, name)).account;
    pages[name] = await openApp(accounts[name]);
  }
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

async function openApp(account: Account): Promise<Page> {
  const page = await openPlayerApp(browser, korvanta.address, account);
  // One listener per page, but one list for them all, in the order of asking. A listener has to
  // answer the dialog itself, or the page would hang.
  page.on('dialog', (dialog: Dialog) => {
    asked.push(dialog.message());
    void (saysYes ? dialog.accept() : dialog.dismiss());
  });
  return page;
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
const cup = (page: Page) => page.locator(`#ev-${DEMO_TEAM_POST}`);
const card = (page: Page) => page.locator('.bx-card', { has: page.getByRole('heading', { name: 'My team' }) });

async function buildDeck(page: Page, name: string, blades: string[]) {
  await press(page, '+ New deck');
  await page.getByLabel('Deck name').fill(name);
  for (const [bey, blade] of blades.entries()) {
    // For Attack the first bey gets Alpha, 1-60 and Attack 1. Ratchets depend on the position
    // alone, so two decks built here share 1-60, 2-60 and 3-60: the 3 clashes that the first test
    // waits for between Attack and Stamina, whose blades and bits differ.
    for (const [slot, part] of Object.entries({ Blade: blade, Ratchet: `${bey + 1}-60`, Bit: `${name} ${bey + 1}` })) {
      await page.getByRole('combobox', { name: `${slot} — Bey ${bey + 1}` }).fill(part);
      await page.keyboard.press('Tab');
    }
  }
  await press(page, 'Create deck');
  await page.getByRole('heading', { name: `🧩 ${name}` }).waitFor();
}

test('two decks become the loadout, and a reload keeps it', async () => {
  const { cara } = pages;
  await press(cara, 'Manage builds →');
  await buildDeck(cara, 'Attack', ['Alpha', 'Beta', 'Gamma']);
  // The first one is carried by itself.
  const carried = (slot: number) => cara.getByLabel(`Deck ${slot} — pick which deck you carry`);
  const carries = (slot: number) => carried(slot).locator('option:checked').textContent();
  await expect.poll(() => carries(1)).toBe('Attack');
  await buildDeck(cara, 'Stamina', ['Delta', 'Epsilon', 'Zeta']);
  await carried(2).selectOption({ label: 'Stamina' });
  await cara.getByText(/can't enter with this — 3 clashes/).waitFor();
  // It shows before it is saved.
  await expect.poll(() => carried(2).isEnabled()).toBe(true);
  // The field is usable again once the choice is saved; a reload before that could cut the request
  // off.
  await cara.reload();
  await expect.poll(() => carries(2)).toBe('Stamina');
  expect(await carries(1)).toBe('Attack');
});

test('Back does not drop a deck that is being put together', async () => {
  const { cara } = pages;
  await press(cara, '+ New deck');
  await cara.getByLabel('Deck name').fill('Half done');
  saysYes = false;
  await cara.goBack();
  await expect.poll(() => asked).toHaveLength(1);
  expect(await cara.getByLabel('Deck name').inputValue()).toBe('Half done');
  saysYes = true;
  await cara.goBack();
  await cara.getByRole('heading', { name: 'Your loadout' }).waitFor();
  expect(asked).toEqual(Array(2).fill('Close without saving your changes?'));
});

test('of two phones neither undoes what the other one did to the decks', async () => {
  const { cara } = pages;
  const place = (phone: Page, slot: number) => phone.getByLabel(`Deck ${slot} — pick which deck you carry`);
  const carries = (phone: Page) =>
    Promise.all([1, 2].map((slot) => place(phone, slot).locator('option:checked').textContent()));
  for (const slot of [1, 2]) await place(cara, slot).selectOption('');
  const second = await openApp(accounts.cara);
  await press(second, 'Manage builds →');
  await place(second, 2).waitFor();

  await place(cara, 1).selectOption({ label: 'Attack' });
  await expect.poll(() => place(cara, 2).isEnabled()).toBe(true);
  // This phone still shows place 1 as empty. If it sent both places, Attack would be wiped out;
  // only place 2 may change.
  await place(second, 2).selectOption({ label: 'Stamina' });
  await expect.poll(() => carries(second)).toEqual(['Attack', 'Stamina']);
  await cara.reload();
  await expect.poll(() => carries(cara)).toEqual(['Attack', 'Stamina']);

  // What one of them leaves alone in a form stays as the other has saved it since.
  const stamina = (phone: Page) => phone.getByRole('listitem').filter({ hasText: 'Delta' });
  await stamina(second).getByRole('button', { name: 'Edit' }).click();
  await stamina(cara).getByRole('button', { name: 'Edit' }).click();
  await cara.getByLabel('Deck name').fill('Defense');
  await press(cara, 'Save deck');
  await stamina(cara).getByRole('heading', { name: 'Defense' }).waitFor();
  // Both forms were opened before either save, so this one still holds the name Stamina. Saving
  // may change only the ratchet, 3-60 to 9-80, and has to leave Defense as it is.
  await second.getByRole('combobox', { name: 'Ratchet — Bey 3' }).fill('9-80');
  await second.keyboard.press('Tab');
  await press(second, 'Save deck');
  await stamina(second).getByRole('heading', { name: 'Defense' }).waitFor();
  await stamina(second).getByText('9-80').waitFor();

  for (const phone of [cara, second]) await press(phone, 'Build wall');
  const wallButton = (phone: Page, name: string) => phone.getByRole('button', { name, disabled: false }).first();
  for (const phone of [cara, second]) {
    // Both walls were loaded before either press, so the second phone offers a like that the same
    // player has already given; its press must end in a like, not take it back.
    await wallButton(phone, 'Like this build').click();
    await wallButton(phone, 'Remove your like').waitFor();
  }
  await second.reload();
  await press(second, 'Build wall');
  await wallButton(second, 'Remove your like').waitFor();
  for (const phone of [cara, second]) await press(phone, 'My decks');

  // Deleted on one phone, it is still open in a form of the other, and in a sign-up.
  const deck = (phone: Page) => phone.getByRole('listitem').filter({ hasText: '🧩 Attack' });
  await openAppTab(cara, 'Events');
  const open = cara.locator(`#ev-${DEMO_POST}`);
  await open.getByRole('button', { name: 'Pre-register' }).click();
  await open.getByText('🧩 Attack').waitFor();
  const third = await openApp(accounts.cara);
  await press(third, 'Manage builds →');
  await deck(third).getByRole('button', { name: 'Edit' }).click();
  await deck(second).getByRole('button', { name: 'Delete' }).click();
  await press(second, 'Yes, delete');
  await deck(second).waitFor({ state: 'detached' });

  // The form still names Attack, which is deleted by now. This press therefore signs nobody up but
  // brings the form to Defense, and it takes a second press to agree to that deck.
  await open.getByRole('button', { name: 'Confirm pre-registration' }).click();
  await open.getByText('🧩 Defense').waitFor();
  await open.getByRole('button', { name: 'Confirm pre-registration' }).click();
  await open.getByText("You're pre-registered!").waitFor();
  await press(third, 'Save deck');
  await third.getByText('This deck is gone — save it as a new one.').waitFor();
  // The form keeps its contents after the refusal, so the deck can be made again under the same
  // name.
  await press(third, 'Create deck');
  await deck(third).waitFor();
  await cara.goBack();
  await cara.reload();
  await place(cara, 1).selectOption({ label: 'Attack' });
});

test('a deck or a team that is begun waits for its player; after a reload one press closes the form', async () => {
  const { cara } = pages;
  const deckName = cara.getByLabel('Deck name');
  await press(cara, '+ New deck');
  await deckName.fill('Half done');
  // Leaves the form without closing it; so does each change of tab below, and what was typed must
  // still be there on return.
  await press(cara, 'Build wall');
  await cara.getByRole('tab', { name: 'Overview' }).click();
  await press(cara, 'Create a team');
  await cara.getByLabel('Team name').fill('Half a team');
  await cara.getByRole('tab', { name: 'Builds' }).click();
  await press(cara, 'My decks');
  expect(await deckName.inputValue()).toBe('Half done');
  await cara.getByRole('tab', { name: 'Overview' }).click();
  expect(await cara.getByLabel('Team name').inputValue()).toBe('Half a team');
  await press(cara, 'Cancel');

  await openAppTab(cara, 'Events');
  await cup(cara).getByRole('button', { name: 'Make a team' }).click();
  await cup(cara).getByLabel('Team name').fill('Half a team');
  const search = cara.getByLabel('Search events');
  // Open does not occur in Harbour Team Cup, so the card with the half-filled form is filtered out
  // and comes back when the search is emptied.
  await search.fill('Open');
  await cup(cara).waitFor({ state: 'hidden' });
  await search.fill('');
  expect(await cup(cara).getByLabel('Team name').inputValue()).toBe('Half a team');
  await cup(cara).getByRole('button', { name: 'Cancel' }).click();

  await openAppTab(cara, 'Profile');
  await cara.getByRole('tab', { name: 'Builds' }).click();
  await press(cara, 'Cancel');
  await press(cara, '+ New deck');
  await cara.reload();
  await press(cara, '+ New deck');
  // The form was opened both before and after the reload; one press has to close it, not only step
  // back to the earlier opening.
  await press(cara, 'Cancel');
  await cara.getByRole('heading', { name: 'Your loadout' }).waitFor();
});

test('a team for an event: two players and a reserve accept with a deck, then the captain leaves', async () => {
  for (const name of ['dino', 'elsa', 'fred'] as const) {
    await press(pages[name], 'Manage builds →');
    await buildDeck(pages[name], `${name}s deck`, ['Alpha', 'Beta', 'Gamma']);
  }
  const { cara, dino, elsa, fred } = pages;
  await openAppTab(cara, 'Events');
  await cup(cara).getByRole('button', { name: 'Make a team' }).click();
  await cup(cara).getByLabel('Team name').fill('Pier Spinners');
  const invite = async (handle: string, finder: number) => {
    const field = cup(cara).getByLabel('Find a player').nth(finder);
    await field.fill(`@${handle}`);
    // It only searches: the team is not made yet.
    await field.press('Enter');
    await cup(cara)
      .getByRole('button', { name: `@${handle}` })
      .click();
  };
  // Takes the first finder on the form each time: the order of the calls settles the places, and
  // fred, who comes third, ends up as the reserve.
  await invite('dino', 0);
  await invite('elsa', 0);
  await invite('fred', 0);
  await cup(cara).getByRole('button', { name: 'Make + pre-register + invite' }).click();
  await cup(cara).getByRole('button', { name: 'Done' }).click();
  // Making the team counts as the captain's yes, hence 1. The 3 are the places in play without the
  // reserve, whereas the list below has three who have not accepted: dino, elsa and fred.
  await cup(cara).getByText('1/3 accepted').waitFor();
  await cup(cara).getByRole('button', { name: 'Team ▸' }).click();
  const waiting = cup(cara).getByText('not accepted yet');
  await expect.poll(() => waiting.count()).toBe(3);

  // The invitation comes up by itself, once.
  for (const page of [dino, elsa, fred]) await page.reload();
  await dino.getByRole('dialog').getByRole('button', { name: 'Accept & pick deck' }).click();
  await press(dino, 'Join with this deck');
  await card(dino).getByText('You joined Pier Spinners').waitFor();
  // Putting the dialog off does not decline: elsa then accepts at the event and fred on the
  // profile, so with dino's dialog three ways are tried.
  for (const page of [elsa, fred]) await page.getByRole('dialog').getByRole('button', { name: 'Not now' }).click();
  await openAppTab(elsa, 'Events');
  await cup(elsa).getByRole('button', { name: 'Accept & pick deck' }).click();
  await cup(elsa).getByRole('button', { name: 'Accept + join' }).click();
  await cup(elsa).getByText('ready ✓').waitFor();
  await openAppTab(fred, 'Profile');
  await card(fred).getByRole('button', { name: 'Accept & pick deck' }).click();
  await press(fred, 'Join with this deck');
  await card(fred).getByText('★ cara · dino · elsa · fred (R)').waitFor();
  // Stands in for a push message; cara's open page must then load the answers without a reload,
  // and 3 goes down to 0.
  await cara.evaluate(() => void dispatchEvent(new Event('kvt:push')));
  await expect.poll(() => waiting.count()).toBe(0);

  asked = [];
  await openAppTab(cara, 'Profile');
  await card(cara).getByRole('button', { name: 'Leave' }).click();
  await card(cara).getByText('You left Pier Spinners.').waitFor();
  expect(asked).toEqual(['Leave Pier Spinners?\n\n★ Captaincy passes to dino.']);
  await dino.reload();
  // Of the four, cara is gone: dino, elsa and fred make the 3 players, the reserve included.
  await card(dino).getByText('3v3 · ★ Captain · 3 players').waitFor();
});

test('moving to another signed-up team asks exactly twice; a checked-in player stays', async () => {
  const { dino, elsa } = pages;
  gina = await signUpPlayer(korvanta.address, 'gina');
  // The client hands errors back instead of throwing; this turns them into a failure at the call
  // that caused it.
  const call = async (client: Pick<typeof gina, 'rpc'>, procedure: string, args: object) => {
    const { data, error } = await client.rpc(procedure, args);
    if (error) throw error;
    return data as { id: string; team: { id: string } };
  };
  const beys = ['Alpha', 'Beta', 'Gamma'].map((blade) => ({ system: 'BX', blade, ratchet: '1-60', bit: blade }));
  const deck = await call(gina, 'upsert_deck', { p_id: null, p_name: 'Main', p_combos: beys, p_public: false });
  // Inviting dino and elsa works although both are on Pier Spinners; they stay there until they
  // accept.
  await call(gina, 'create_team_and_register', {
    p_event: DEMO_TEAM_POST,
    p_name: 'Night Shift',
    p_members: ['dino', 'elsa'].map((handle) => ({ name: handle, handle, role: 'player' })),
    p_deck_id: deck.id,
    p_override: false,
    p_switch: false,
  });

  await elsa.reload();
  await elsa.getByRole('dialog').getByRole('button', { name: 'Not now' }).click();
  asked = [];
  await cup(elsa).getByRole('button', { name: 'Move to Night Shift…' }).click();
  await cup(elsa).getByText('You leave Pier Spinners and its pre-registration').waitFor();
  expect(asked).toEqual(["You're on Pier Spinners for Harbour Team Cup.\n\nMove to Night Shift?"]);
  await cup(elsa).getByRole('button', { name: 'Yes, move me' }).click();
  await cup(elsa).getByText('You joined Night Shift and left Pier Spinners').waitFor();
  // The first question is a browser dialog, the second a button in the page, so asked stays at 1.
  expect(asked).toHaveLength(1);

  const desk = await openBackend(korvanta.address, korvanta.administrator);
  const { data } = await desk.rpc('list_event_teams', { p_event: DEMO_TEAM_POST });
  const { teams } = data as { teams: { team: { id: string; name: string } }[] };
  // The desk fills elsa's place with walk-in, who has no account: at 2 the condition is false,
  // spreading false adds nothing, and the entry has a name and a role but no handle. The captain
  // is dino, at 0.
  await call(desk, 'checkin_team_registration', {
    p_event: DEMO_TEAM_POST,
    p_team: teams.find(({ team }) => team.name === 'Pier Spinners')!.team.id,
    p_entry_id: 'entry-1',
    p_handles: [],
    p_lineup: ['dino', 'fred', 'walk-in'].map((name, at) => ({
      name,
      ...(at < 2 && { handle: name }),
      role: at === 0 ? 'captain' : 'player',
    })),
  });
  await dino.reload();
  const popup = dino.getByRole('dialog');
  await popup.getByText("you can't join Night Shift until that event is over").waitFor();
  await popup.getByRole('button', { name: 'Open my team' }).click();
  await card(dino).getByText('only the desk can change your team there').waitFor();
  // Counted only after the text above is there, because count() does not wait. The ^ belongs to
  // Accept alone, so Change deck is found anywhere in a name.
  expect(
    await card(dino)
      .getByRole('button', { name: /^Accept|Change deck/ })
      .count(),
  ).toBe(0);
  await openAppTab(dino, 'Events');
  await cup(dino).getByText('only the desk can change your team for this event').waitFor();
  expect(
    await cup(dino)
      .getByRole('button', { name: /Accept|Move to|Change deck/ })
      .count(),
  ).toBe(0);
});

test('whoever has just become the last player is told at the event that the team ends with them', async () => {
  const { elsa } = pages;
  await cup(elsa).getByRole('button', { name: 'Team ▸' }).click();
  await cup(elsa).getByText('★ gina').waitFor();
  // Done behind the page's back: it has just shown gina as captain, and no reload follows. The
  // question must still go by the state after she left, where elsa is the last one.
  const { data } = await gina.rpc('my_team');
  await gina.rpc('team_leave', { p_team: (data as { team: { id: string } }).team.id });
  asked = [];
  await cup(elsa).getByRole('button', { name: 'Leave team' }).click();
  await cup(elsa).getByText('You left Night Shift.').waitFor();
  expect(asked).toEqual([expect.stringContaining('so the team is disbanded')]);
});
