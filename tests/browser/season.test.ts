import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { signedIn } from '../kit/signedInAs';
import { copyJudgeLink, joinAsJudge, openDevice, openPhone, startJudging, tapFinish, tapOn, WAYS } from './hall';
import { openBackend, openBrowser, press, signIn, startKorvanta, type Account, type Korvanta } from './kit';
import { recordsInLog, recordsInPublic } from './seasonRecords';
import { createPlayer, makeTeam, type Player } from './seasonPlayer';

const NAMES = 'Ana Ben Cem Dia Eva Fay Gil Hal Ivo Jon Kai Lea'.split(' ');
/** Who plays the 1v1 event; the teams need them all. */
const SOLO = NAMES.slice(0, 8);
const TEAMS = ['Harbor', 'Lantern', 'Magpie', 'Quarry'];
const ORGANIZER: Account = { username: 'night_owls', password: 'owls at night' };

vi.mock('../../src/backend/backendClient', async () => (await import('../kit/signedInAs')).mockedBackendClient());

let korvanta: Korvanta;
let browser: Browser;
let admin: Page;
/** The organizer's, on the day. */
let laptops: Page[];
const players: Player[] = [];
let posts: Record<'solo' | 'teams', string>;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/** Each has a browser of its own, and says yes to every question. */
async function openLaptop(account: Account, path = '/'): Promise<Page> {
  const permissions = ['clipboard-read', 'clipboard-write'];
  const page = await (await openDevice(browser, 'both ways', { permissions })).newPage();
  page.setDefaultTimeout(10_000);
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(korvanta.address + path);
  await signIn(page, account);
  return page;
}

const openTab = (page: Page, name: RegExp) => page.getByRole('tab', { name }).click();

async function sync(page: Page) {
  await press(page, 'Sync');
  await page.getByText('Saved ✓').waitFor();
}

test('an administrator makes an organizer, who posts two events', async () => {
  admin = await openLaptop(korvanta.administrator, '/?admin');
  await admin.getByLabel('Username').fill(ORGANIZER.username);
  await admin.getByLabel('Temp password').fill(ORGANIZER.password);
  await admin.getByLabel('Organization name').fill('Night Owls');
  await press(admin, 'Create account');
  await admin.getByText('username: night_owls').waitFor();

  const laptop = await openLaptop(ORGANIZER);
  laptops = [laptop];
  await press(laptop, 'Post to board');
  await laptop.getByLabel('Event title').fill('First Light');
  await laptop.getByRole('button', { name: '1 deck' }).click();
  await laptop.getByLabel('First phase').selectOption('Single elimination only');
  await press(laptop, 'Post event');
  await laptop.getByLabel('Event title').fill('Team Night');
  await laptop.getByRole('button', { name: /3v3/ }).click();
  await laptop.getByLabel('First phase').selectOption('Single elimination only');
  await press(laptop, 'Post event');
  const backend = await openBackend(korvanta.address, ORGANIZER);
  const read = () => backend.from('community_events').select('id, title, team_size').order('created_at');
  await expect.poll(async () => (await read()).data?.length).toBe(2);
  const { data } = await read();
  posts = { solo: data![0]!.id, teams: data![1]!.id };
  await press(laptop, 'Close');
});

test('players sign up, join the community, build decks, make teams and pre-register', async () => {
  players.push(...(await Promise.all(NAMES.map((name) => createPlayer(korvanta.address, name)))));
  const organizer = await openBackend(korvanta.address, ORGANIZER);
  const { data: orgId } = await organizer.rpc('get_my_org');
  for (const { call, deckId, handle, name } of players) {
    await call('join_community', { p_org: orgId });
    await organizer.rpc('set_community_member', { p_org: orgId, p_handle: handle, p_action: 'approve' });
    if (SOLO.includes(name))
      await call('register_for_event', { p_event: posts.solo, p_deck_count: 1, p_deck_ids: [deckId] });
  }
  for (const [nr, name] of TEAMS.entries()) await makeTeam(posts.teams, name, players.slice(nr * 3, nr * 3 + 3));
});

/** Each laptop checks in its half of those who signed up. */
async function checkIn(names: string[], checkInOne: (laptop: Page, name: string) => Promise<void>) {
  await Promise.all(
    laptops.map(async (laptop, nr) => {
      for (const name of names.filter((_, at) => at % laptops.length === nr)) await checkInOne(laptop, name);
    }),
  );
  for (const laptop of [...laptops, laptops[0]!]) await sync(laptop);
}

/** What goes wrong in the middle of a round; it is over when the answer is called. */
type Trouble = (pads: Page[]) => Promise<() => Promise<void>>;

const onePhoneIsOffline: Trouble = async (pads) => {
  await pads[0]!.context().setOffline(true);
  return () => pads[0]!.context().setOffline(false);
};
const theServerDies: Trouble = async () => {
  await korvanta.stop('SIGKILL');
  return korvanta.start;
};
const theLaptopReloads: Trouble = async () => {
  await laptops[0]!.reload();
  return async () => {};
};

/** Each judge takes a match, until none is open. Of two names the one that comes first in the alphabet wins. */
async function judgeRound(pads: Page[], trouble?: Trouble) {
  const open = pads[0]!.locator('.kvt-pair');
  await open.first().waitFor();
  while ((await open.count()) > 0) {
    const pairs = (await open.allInnerTexts()).map((text) => NAMES.filter((name) => text.includes(name)));
    const judged = pairs.slice(0, pads.length).map(([winner, loser], nr) => {
      return { pad: pads[nr]!, winner: winner!, loser: loser! };
    });
    await Promise.all(
      judged.map(async ({ pad, winner, loser }) => {
        await startJudging(pad, new RegExp(winner));
        await tapFinish(pad, loser, 'Over');
        await tapFinish(pad, winner, 'Xtreme');
      }),
    );
    const mend = await trouble?.(pads);
    trouble = undefined;
    await Promise.all(
      judged.map(async ({ pad, winner }) => {
        await tapFinish(pad, winner, 'Spin');
        await tapOn(pad, /^Confirm winner/);
      }),
    );
    // Each phone says so for a moment only.
    const recorded = judged.map(({ pad }) => pad.getByText('✓ Result recorded by the organizer').waitFor());
    await Promise.all([mend?.(), ...recorded]);
  }
}

test('the 1v1 event: two laptops, four judges, failures in between, one champion', async () => {
  laptops.push(await openLaptop(ORGANIZER));
  const [first, second] = laptops as [Page, Page];
  await second.reload();
  for (const laptop of laptops) {
    await laptop
      .getByRole('listitem')
      .filter({ hasText: 'First Light' })
      .getByRole('button', { name: /^(Run|Open) →/ })
      .first()
      .click();
    await laptop.getByRole('heading', { name: 'First Light' }).waitFor();
  }
  await checkIn(SOLO, async (laptop, name) => {
    await press(laptop, `Verify decks → ${name}`);
    await press(laptop, /Parts match/);
  });
  await press(first, /Review & start/);
  await press(first, /^Start the bracket/);
  await sync(first);
  await sync(second);
  const link = await copyJudgeLink(first);
  const pads = await Promise.all(
    ['Ida', 'Jon', 'Kim', 'Leo'].map(async (name, nr) =>
      joinAsJudge(await openPhone(browser, WAYS[nr % 3]!), link, name),
    ),
  );
  for (const trouble of [theServerDies, onePhoneIsOffline]) {
    await judgeRound(pads, trouble);
    await sync(first);
    await openTab(first, /Bracket|Knockout/);
    await press(first, /^Advance/);
  }
  await judgeRound(pads, theLaptopReloads);
  await openTab(first, /Bracket/);
  await press(first, /^Crown & award/);
  await first.getByText('championship pts awarded').waitFor();
  await sync(first);

  signedIn.client = await openBackend(korvanta.address, ORGANIZER);
  const { data } = await signedIn.client.from('community_events').select('tournament_id, org_id').eq('id', posts.solo);
  const { tournament_id: eventId, org_id: orgId } = data![0]!;
  const records = await recordsInLog(eventId);
  expect(records.places[0]).toBe('1 Ana');
  const handles = players.map(({ handle }) => handle);
  await expect
    .poll(() => recordsInPublic(korvanta.address, orgId, eventId, handles), { timeout: 20_000 })
    .toEqual(records);
});
