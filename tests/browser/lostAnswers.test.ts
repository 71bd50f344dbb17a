/*
 * Drives one browser page against one running server to check that the screen tells the truth when
 * the answer to a write is late, gets lost, or the write never arrives. Routes on the page stand
 * between the app and the server: a write is let through, its answer is thrown away, and then the
 * screen is read. Server and page are shared by all tests and the data is not set back in between,
 * so the tests and their rows have to run in the order written, one taking up the tab, deck or
 * team that an earlier one left behind.
 */
import type { Browser, Page, Route } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEMO_COMMUNITY, DEMO_POST, GRAND_POST } from '../../services/backend/demo/ids';
import { openAppTab, openBrowser, openPlayerApp, signUpPlayer, startKorvanta, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta({ demo: true }), openBrowser()]);
  page = await openPlayerApp(browser, korvanta.address, korvanta.administrator);
  // Playwright dismisses a dialog when nobody listens for it, which would answer each confirmation
  // with no. The listener stays for the whole file, so later presses can go straight on.
  page.on('dialog', (question) => void question.accept());
});
afterAll(async () => {
  // When the start-up failed, either of the two may still be unset, and the other one must be
  // closed all the same.
  await browser?.close();
  await korvanta?.end();
});

const openTab = (name: string) => openAppTab(page, name);
/**
 * The default place is worked out anew for each call, so it follows the visible tab. Without
 * first() a name that occurs twice would be an error in Playwright, so pass a narrower place when
 * it matters which one is pressed.
 */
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

/** The server does what it is asked, and nobody hears of it. */
const loseAnswer = (procedure: string, then = async () => {}) =>
  new Promise<void>((resolve) => {
    // The order matters: the fetch makes the server do the write, then comes whatever the caller
    // wants to happen before the page learns of the failure, and only the abort lets the page see
    // a broken connection.
    const lose = async (route: Route) => {
      await route.fetch();
      await then();
      await route.abort();
      resolve();
    };
    // Good for one request, so a repeated write or the next row gets through. The promise is
    // handed out at once, not after the request: call this before the press and await it
    // afterwards. If the press sends nothing, that wait never ends and the test runs into its time
    // limit.
    void page.route(`**/rpc/${procedure}`, lose, { times: 1 });
  });

test('quick answers down the list of applicants reach exactly those people, whatever the Wi-Fi does', async () => {
  // Goes past the page, straight to the server, so the open list can only learn of the new
  // applicant by reading again.
  const apply = async (name: string) => {
    const player = await signUpPlayer(korvanta.address, `${name.toLowerCase()}_asks`, name);
    expect((await player.rpc('join_community', { p_org: DEMO_COMMUNITY })).data).toBe('pending');
  };
  const names = ['Abe', 'Ada', 'Amy', 'Ann', 'Ari'];
  await Promise.all(names.map(apply));
  const sent: unknown[] = [];
  // Counts the writes as they arrive: 1 is Abe, 2 is Ada, 3 is Amy. Abby applies while the answer
  // for Abe is under way, so a list read after it holds one more person than the one that was
  // measured.
  await page.route('**/rpc/set_community_member', async (route) => {
    const { p_handle, p_action } = route.request().postDataJSON() as Record<string, string>;
    sent.push(`${p_action} ${p_handle}`);
    // The first answer is late, the second one gets lost, and the third press never arrives.
    if (sent.length === 1) await apply('Abby');
    // Given up before the fetch, so the server still has Amy as an applicant. That sets her apart
    // from Ada, whose approval was carried out.
    if (sent.length === 3) return route.abort();
    const response = await route.fetch();
    // The count is read again after the waits, so it picks the right request as long as the app
    // sends the next write after the answer to the one before.
    return sent.length === 2 ? route.abort() : route.fulfill({ response });
  });

  await openTab('Community');
  const row = (name: string) => page.getByRole('listitem').filter({ hasText: `@${name.toLowerCase()}_asks` });
  await row('Ari').waitFor();
  const answers = ['Approve', 'Approve', 'Decline', 'Approve', 'Decline'];
  // All places are measured before the first tap. The taps then go to fixed points on the glass,
  // as a thumb would, and hit the wrong person if a row moves in the meantime.
  const places = await Promise.all(
    names.map((name, at) => row(name).getByRole('button', { name: answers[at]! }).boundingBox()),
  );
  for (const [at, place] of places.entries()) {
    // A thumb meets the lower edge of one button, and the upper edge of the next.
    const { x, y, width, height } = place!;
    // With a button at y 300 that is 40 high, an even turn taps at 338 and an odd one at 302. A
    // shift of a few pixels is enough to miss.
    await page.touchscreen.tap(x + width / 2, at % 2 ? y + 2 : y + height - 2);
  }

  // Ari is last, so once this shows, all five writes have been recorded and the list of them can
  // be compared.
  await sees('Off the list', row('Ari'));
  const asked = ['approve abe', 'approve ada', 'remove amy', 'approve ann', 'remove ari'];
  expect(sent).toEqual(asked.map((line) => `${line}_asks`));
  for (const name of ['Abe', 'Ada', 'Ann']) await sees('Approved ✓', row(name));
  await sees(/^Amy: Couldn't reach Korvanta/);
  // By now more than three writes were counted, so this one passes through the route unharmed.
  await press('Decline', row('Amy'));
  await sees('Off the list', row('Amy'));
  // count() does not wait, so it has to follow a wait for the text that replaces the complaint.
  expect(await page.getByText("Couldn't").count()).toBe(0);
  const handles = await page.getByText(/^@.*_asks$/).allInnerTexts();
  // Abby would come before Abe by name, yet she is expected at the end: whoever arrives late must
  // not push the others down.
  expect(handles).toEqual([...names, 'Abby'].map((name) => `@${name.toLowerCase()}_asks`));
  await page.unroute('**/rpc/set_community_member');
  // Abby has to be dealt with here, as the approval further down presses one button and then
  // expects "Join requests" to vanish.
  await press('Approve', row('Abby'));
  await sees('Approved ✓', row('Abby'));
});

/**
 * The first entry goes into the title of the test, the second names the call whose answer is lost.
 * The act runs on the screen as the row before left it, and the truth waits for what the server
 * really holds.
 */
type Row = [write: string, procedure: string, act: () => Promise<unknown>, truth: () => Promise<unknown>];

// An example of the chain: "Spare" is put in the loadout, renamed to "Second", taken off the wall
// and deleted under its new name. A row that is moved, left out or run alone breaks those after
// it.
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
    'a screenshot that goes with a sign-up',
    'set_my_receipt',
    async () => {
      // The sign-up from before is taken back first, so that a new one can carry the file along.
      // The sign-up itself is answered normally, and just the screenshot that follows it loses its
      // answer.
      await press('Cancel', inGrand());
      await press('Yes, cancel', inGrand());
      await press('Pre-register', inGrand());
      await inGrand().locator('input[type=file]').setInputFiles(receipt);
      await press('Confirm pre-registration', inGrand());
    },
    async () => {
      await sees("🎉 You're pre-registered!", inGrand());
      await sees('Receipt attached ✓', inGrand());
      expect(await page.getByText("didn't attach").count()).toBe(0);
    },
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
    'a changed profile',
    'upsert_my_player_account',
    async () => {
      await openTab('Profile');
      await press('Edit profile');
      await page.getByLabel('Tagline').fill('Plays on');
      await press('Save profile', page.getByRole('dialog'));
    },
    () => sees('Plays on'),
  ],
  [
    'a deck in the loadout',
    'set_my_loadout',
    async () => {
      await page.getByRole('tab', { name: 'Builds' }).click();
      await carried().selectOption({ label: 'Spare' });
    },
    async () => {
      // The choice is read once the field can be used again, since "Spare" is there from the
      // moment it is picked and would prove nothing while the write is still open.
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
  [
    'a new team',
    'create_team',
    async () => {
      await page.getByRole('tab', { name: 'Overview' }).click();
      await press('Create a team');
      await page.getByLabel('Team name').fill('Lost Owls');
      await press('Create the team');
    },
    () => page.getByRole('heading', { name: 'Team created' }).waitFor(),
  ],
  [
    'an invitation',
    'team_add_member',
    async () => {
      await press('Done');
      await page.getByLabel('Find a player', { exact: true }).fill('@kai');
      await page.getByRole('button', { name: '@kai' }).click();
    },
    () => sees('Invited @kai — they join when they accept.'),
  ],
  [
    'an invitation that is taken back',
    'team_cancel_invite',
    () => press('Take back the invitation to @kai'),
    () => sees('Invitation to @kai taken back.'),
  ],
  [
    'another team size',
    'team_set_size',
    () => page.getByRole('tab', { name: '5v5' }).click(),
    () => sees('Your team is a 5v5 team now.'),
  ],
  ['leaving a team', 'team_leave', () => press('Leave'), () => sees('You left Lost Owls.')],
  [
    'joining a team',
    'respond_team_invite',
    async () => {
      // The invitation has to come from another player's team. It is made past the page, which is
      // why the page is loaded again before its dialog can be answered.
      const otto = await signUpPlayer(korvanta.address, 'otto');
      const plain = { p_logo_url: null, p_home_org: null, p_override: false, p_admin_direct: false, p_official: false };
      const p_members = [{ handle: 'robin', role: 'player' }];
      expect((await otto.rpc('create_team', { p_name: 'Found Owls', p_members, ...plain })).error).toBeNull();
      await page.reload();
      await page.getByRole('dialog').getByRole('button', { name: 'Accept' }).click();
    },
    () => sees('You joined Found Owls.'),
  ],
])(
  '%s whose answer gets lost: the screen shows it, and no sentence says otherwise',
  async (_, procedure, act, truth) => {
    const lost = loseAnswer(procedure);
    await act();
    await lost;
    await truth();
    expect(await page.getByText("Couldn't").count()).toBe(0);
  },
);

// These two rows need what came before: the membership in Found Owls, and the deck "Main", which
// becomes "First" here and is looked up by that name in the last test.
test.each<Row>([
  ['a team that is left', 'team_leave', () => press('Leave'), () => sees('You left Found Owls.')],
  [
    'a changed deck',
    'upsert_deck',
    async () => {
      await page.getByRole('tab', { name: 'Builds' }).click();
      await press('Edit', deck('Main'));
      await page.getByLabel('Deck name').fill('First');
      await press('Save deck');
    },
    () => sees('Saved ✓'),
  ],
])('%s, and nothing can be read either: the sentence goes as soon as it can', async (_, procedure, act, truth) => {
  const phone = page.context();
  // The phone goes offline after the server has done the write and before the page hears of the
  // failure, so the app cannot find out the truth by reading either.
  const lost = loseAnswer(procedure, () => phone.setOffline(true));
  await act();
  await lost;
  await sees(/^Couldn't reach Korvanta/);
  await phone.setOffline(false);
  // Nothing is pressed after the connection is back: the app has to read again by itself and take
  // the sentence away.
  await truth();
  expect(await page.getByText("Couldn't").count()).toBe(0);
});

test('a late "saved" closes only the form that was saved', async () => {
  /** Gives the answer that is held back. */
  const holdAnswer = async (procedure: string) => {
    // A promise runs its function at once, so the real resolver is in place before it is returned.
    let give = () => {};
    const isGiven = new Promise<void>((resolve) => (give = resolve));
    // The request itself is held, not just its answer: the server writes nothing until the
    // returned function is called.
    await page.route(`**/rpc/${procedure}`, (route) => isGiven.then(() => route.continue()), { times: 1 });
    return give;
  };
  const sheet = page.getByRole('dialog');
  await page.reload();
  await openTab('Profile');
  await page.getByRole('tab', { name: 'Overview' }).click();
  await press('Edit profile');
  await sheet.getByLabel('Tagline').fill('Comes late');
  const profileSaved = await holdAnswer('upsert_my_player_account');
  await press('Save profile', sheet);
  await press('Close', sheet);
  await sheet.waitFor({ state: 'hidden' });
  await press('Edit profile');
  // The form is now a second one, opened while the save of the first is still open.
  await sheet.getByLabel('Tagline').fill('Still typing');
  profileSaved();
  // The saved tagline behind the form shows that the late answer has arrived. Without this wait
  // the next line could pass too early.
  await sees('Comes late');
  expect(await sheet.getByLabel('Tagline').inputValue()).toBe('Still typing');
  // Closing with unsaved text has to ask first. The wait starts together with the press, or the
  // question could come and go unheard.
  await Promise.all([page.waitForEvent('dialog'), press('Close', sheet)]);

  await page.getByRole('tab', { name: 'Builds' }).click();
  const deckSaved = await holdAnswer('upsert_deck');
  await press('Edit', deck('First'));
  await page.getByLabel('Deck name').fill('Late');
  await press('Save deck');
  await press('Back');
  // As much as Safari leaves of an iPhone 8.
  await page.setViewportSize({ width: 375, height: 553 });
  const newDeck = page.getByRole('button', { name: '+ New deck' });
  await newDeck.scrollIntoViewIfNeeded();
  // Taken after scrolling, so the button must be found at this very spot when the form is left
  // again.
  const stood = await newDeck.boundingBox();
  await newDeck.click();
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe('New deck');
  expect((await page.getByText('New deck', { exact: true }).boundingBox())!.y).toBeGreaterThan(60);
  // Listening starts before the save is let go, otherwise the reading that follows it could be
  // missed.
  const isRead = page.waitForResponse('**/rpc/my_decks');
  deckSaved();
  await isRead;
  // The list has been read again by now. If that had closed the new form, there would be no field
  // left to fill.
  await page.getByLabel('Deck name').fill('Another');
  await press('Back');
  await sees('🧩 Late');
  expect(await newDeck.boundingBox()).toEqual(stood);
});
