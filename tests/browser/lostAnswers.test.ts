import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_POST, GRAND_POST } from '../../services/backend/demo/ids';
import { openAppTab, openBrowser, openPlayerApp, startKorvanta, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta({ demo: true }), openBrowser()]);
  page = await openPlayerApp(browser, korvanta.address, korvanta.administrator);
  page.on('dialog', (question) => void question.accept());
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

const openTab = (name: string) => openAppTab(page, name);
const press = (name: string | RegExp, within = page.locator('main:visible')) =>
  within.getByRole('button', { name, exact: true }).first().click();
const sees = (text: string | RegExp, within = page.locator('main:visible')) =>
  within.getByText(text, { exact: true }).first().waitFor();
const inCup = () => page.locator(`#ev-${DEMO_POST}`);
const inGrand = () => page.locator(`#ev-${GRAND_POST}`);
/** One that can be pressed: what shows at once is on its way until then. */
const seesButton = (name: string | RegExp, within = page.locator('main:visible')) =>
  within.getByRole('button', { name, exact: true, disabled: false }).first().waitFor();
const carried = () => page.getByLabel('Deck 2 — pick which deck you carry');
const deck = (name: string) => page.getByRole('listitem').filter({ hasText: `🧩 ${name}` });

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const receipt = { name: 'receipt.png', mimeType: 'image/png', buffer: PICTURE };

type Row = [write: string, procedure: string, act: () => Promise<unknown>, truth: () => Promise<unknown>];

test.each<Row>([
  [
    'a sign-up',
    'register_for_event',
    async () => {
      await openTab('Events');
      await press('Pre-register', inCup());
      await press('Confirm pre-registration', inCup());
    },
    () => sees("🎉 You're pre-registered!", inCup()),
  ],
  [
    'its cancellation',
    'unregister_from_event',
    async () => {
      await press('Done', inCup());
      await press('Cancel', inCup());
      await press('Yes, cancel', inCup());
    },
    () => seesButton('Pre-register', inCup()),
  ],
  [
    'a payment screenshot',
    'set_my_receipt',
    () => inGrand().locator('input[type=file]').setInputFiles(receipt),
    () => sees('Receipt attached ✓', inGrand()),
  ],
  [
    'an approval',
    'set_community_member',
    async () => {
      await openTab('Community');
      await press('Approve');
    },
    () => page.getByText('Join requests').waitFor({ state: 'hidden' }),
  ],
  [
    'leaving a community',
    'leave_community',
    async () => {
      await press('Leave');
      await press('Yes, leave');
    },
    () => seesButton('Apply to join'),
  ],
  ['an application', 'join_community', () => press('Apply to join'), () => sees('Applied — pending approval')],
  ['following', 'follow_by_ref', () => press(/^☆ Follow/), () => seesButton(/^★ Following/)],
  [
    'a deck in the loadout',
    'set_my_loadout',
    async () => {
      await openTab('Profile');
      await page.getByRole('tab', { name: 'Builds' }).click();
      await carried().selectOption({ label: 'Spare' });
    },
    async () => {
      await expect.poll(() => carried().isEnabled()).toBe(true);
      expect(await carried().locator('option:checked').textContent()).toBe('Spare');
    },
  ],
  [
    'a changed deck',
    'upsert_deck',
    async () => {
      await press('Edit', deck('Spare'));
      await page.getByLabel('Deck name').fill('Second');
      await press('Save deck');
    },
    () => sees('🧩 Second'),
  ],
  [
    'a deck that leaves the wall',
    'unpublish_deck',
    () => press('Take off the wall', deck('Second')),
    () => seesButton('Post to the wall', deck('Second')),
  ],
  [
    'a deleted deck',
    'delete_deck',
    async () => {
      await press('Delete', deck('Second'));
      await press('Yes, delete');
    },
    () => deck('Second').waitFor({ state: 'detached' }),
  ],
  [
    'a like',
    'toggle_deck_like',
    async () => {
      await press('Build wall');
      await press('Like this build');
    },
    () => seesButton('Remove your like'),
  ],
  ['a copied deck', 'upsert_deck', () => press('⧉ Copy to my decks'), () => sees('Copied to your decks ✓')],
])(
  '%s whose answer gets lost: the screen shows it, and no sentence says otherwise',
  async (_, procedure, act, truth) => {
    let isLost = false;
    const lose = async (route: Parameters<Parameters<Page['route']>[1]>[0]) => {
      await route.fetch();
      isLost = true;
      await route.abort();
    };
    await page.route(`**/rpc/${procedure}`, lose, { times: 1 });
    await act();
    await expect.poll(() => isLost).toBe(true);
    await truth();
    expect(await page.getByText("Couldn't").count()).toBe(0);
  },
);
