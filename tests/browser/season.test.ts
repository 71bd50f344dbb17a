/*
 * A small season is played through the real pages: accounts and events are made, players sign up,
 * and a 1v1 and a 3v3 event are judged to their champions. The tests share one server, the
 * laptops, the players and the posts, so they must run in this order. Most players act through
 * backend calls, while Ana, the organizer and the judges use browsers. Winners are fixed by the
 * order of the name lists, so Ana and Harbor must come first. After the 1v1 event, after the
 * changes that follow it and after the 3v3 event, the public records are compared with those read
 * from the event's log.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { signedIn } from '../kit/signedInAs';
import { copyJudgeLink, joinAsJudge, openDevice, openPhone, startJudging, tapFinish, tapOn, WAYS } from './hall';
import { openBackend, openBrowser, press, signIn, startKorvanta, sync, type Account, type Korvanta } from './kit';
import { createPlayer, makeTeam, type Player } from './seasonPlayer';
import { recordsInLog, recordsInPublic, teamRecordsInLog, teamRecordsInPublic } from './seasonRecords';

/** SEASON=long brings twice as many people. */
const isLong = process.env.SEASON === 'long';
const NAMES = 'Ana Ben Cem Dia Eva Fay Gil Hal Ivo Jon Kai Lea Mia Noa Oki Pam Quy Rui Sam Tia Udo Vik Wes Xia'
  .split(' ')
  .slice(0, isLong ? 24 : 12);
/**
 * Three names to a team give 4 teams from 12 names, or 8 from 24. Both are powers of two, so the
 * team bracket halves evenly down to one.
 */
const TEAMS = 'Harbor Lantern Magpie Quarry Ridge Storm Tidal Velvet'.split(' ').slice(0, NAMES.length / 3);
/** Who plays the 1v1 event. Max plays in no team. */
const SOLO = [...NAMES.slice(0, isLong ? 24 : 7), 'Max'];
const ORGANIZER: Account = { username: 'night_owls', password: 'owls at night' };

// Vitest lifts this call above the imports, so the factory has to import its helper by itself.
vi.mock('../../src/backend/client/backendClient', async () =>
  (await import('../kit/signedInAs')).mockedBackendClient(),
);

let korvanta: Korvanta;
let browser: Browser;
let admin: Page;
/** The organizer's, on the day. */
let laptops: Page[];
/**
 * The order is that of NAMES with Max at the end. Others rely on it: Ana is `players[0]`, and each
 * three in a row are a team.
 */
const players: Player[] = [];
/** Ana does on her phone what the others' programs do. */
let anasPhone: Page;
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
  // Without a listener Playwright would dismiss the questions, and deleting or the like might not
  // go through.
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(korvanta.address + path);
  await signIn(page, account);
  return page;
}

const openTab = (page: Page, name: RegExp) => page.getByRole('tab', { name }).click();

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
  // Sorted by time of creation, the first row is First Light and the second Team Night, as they
  // were posted above.
  const read = () => backend.from('community_events').select('id, title, team_size').order('created_at');
  // The page may still be sending the second post, so both rows are awaited before their ids are
  // taken.
  await expect.poll(async () => (await read()).data?.length).toBe(2);
  const { data } = await read();
  posts = { solo: data![0]!.id, teams: data![1]!.id };
  await press(laptop, 'Close');
});

test('players sign up, join the community, build decks, make teams and pre-register', async () => {
  // The sign-ups run at the same time, but `Promise.all` keeps the order of the names in its
  // result.
  players.push(...(await Promise.all([...NAMES, 'Max'].map((name) => createPlayer(korvanta.address, name)))));
  const organizer = await openBackend(korvanta.address, ORGANIZER);
  const { data: orgId } = await organizer.rpc('get_my_org');
  for (const { call, deckId, handle, name } of players) {
    await call('join_community', { p_org: orgId });
    // The organizer approves each player between joining and pre-registering, so the calls for one
    // player must stay in this order.
    await organizer.rpc('set_community_member', { p_org: orgId, p_handle: handle, p_action: 'approve' });
    // Ana is left out because she pre-registers on her phone below.
    if (SOLO.includes(name) && name !== 'Ana')
      await call('register_for_event', { p_event: posts.solo, p_deck_count: 1, p_deck_ids: [deckId] });
  }
  // Harbor gets players 0 to 2, Lantern 3 to 5, and so on. Max stands after the last three and is
  // never reached.
  for (const [nr, name] of TEAMS.entries()) await makeTeam(posts.teams, name, players.slice(nr * 3, nr * 3 + 3));

  anasPhone = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage();
  anasPhone.on('dialog', (dialog) => void dialog.accept());
  await anasPhone.goto(`${korvanta.address}/?shell=1`);
  await anasPhone.getByLabel('Email or username').fill(players[0]!.account.username);
  await anasPhone.getByLabel('Password').fill(players[0]!.account.password);
  await press(anasPhone, /^Sign in$/);
  await press(anasPhone, /^Events$/);
  const event = anasPhone.locator(`#ev-${posts.solo}`);
  await event.getByRole('button', { name: 'Pre-register' }).click();
  await event.getByRole('button', { name: 'Confirm pre-registration' }).click();
  await event.getByText("You're pre-registered!").waitFor();
});

/** Each laptop checks in its half of those who signed up. */
async function checkIn(names: string[], checkInOne: (laptop: Page, name: string) => Promise<void>) {
  await Promise.all(
    laptops.map(async (laptop, nr) => {
      // With two laptops and eight names the first takes those at 0, 2, 4 and 6, the second those
      // at 1, 3, 5 and 7. Each works through its own share one by one.
      for (const name of names.filter((_, at) => at % laptops.length === nr)) await checkInOne(laptop, name);
    }),
  );
  // The first laptop syncs again at the end, because the second may have sent its check-ins only
  // after the first had synced.
  for (const laptop of [...laptops, laptops[0]!]) await sync(laptop);
}

/** What goes wrong in the middle of a round; it is over when the answer is called. */
type Trouble = (pads: Page[]) => Promise<() => Promise<void>>;

const onePhoneIsOffline: Trouble = async (pads) => {
  // The first pad is hit because even a final with a single match is judged on it.
  await pads[0]!.context().setOffline(true);
  return () => pads[0]!.context().setOffline(false);
};
const theServerDies: Trouble = async () => {
  await korvanta.stop('SIGKILL');
  // The function is handed over uncalled: the server stays down until the round calls it to mend
  // things.
  return korvanta.start;
};
const theLaptopReloads: Trouble = async () => {
  // The reload is over before the judges go on, so nothing is left to mend.
  await laptops[0]!.reload();
  return async () => {};
};

/**
 * Either a pair or the sentence about no matches shows that the list is there. Without this, a
 * list still loading would look like one with no matches.
 */
const listOf = (pad: Page) => pad.locator('.kvt-pair').or(pad.getByText('No open matches right now'));

/** The open matches as this judge's list shows them, of two names the one first that comes first in the alphabet. */
async function openPairs(pad: Page, names: string[]): Promise<[string, string][]> {
  await listOf(pad).first().waitFor();
  const texts = await pad.locator('.kvt-pair').allInnerTexts();
  // Filtering `names` puts each pair in their order, whatever the row says first: a row with Ben
  // before Ana still gives Ana, Ben. No name may be part of another, or a row would give more than
  // two.
  return texts.map((text) => names.filter((name) => text.includes(name)) as [string, string]);
}

type JudgedMatch = { pad: Page; winner: string; loser: string };

/** Each judge takes a match, until none is open; the first of a pair wins. */
async function judgeRound(pads: Page[], names: string[], judge: (matches: JudgedMatch[]) => Promise<unknown>) {
  // Here a real pair is awaited. The sentence about no matches may still stand from before the
  // round, and would end the loop before anything is judged.
  await pads[0]!.locator('.kvt-pair').first().waitFor();
  for (let pairs = await openPairs(pads[0]!, names); pairs.length > 0; pairs = await openPairs(pads[0]!, names)) {
    // Six open pairs and four pads would make two turns, of four matches and then two. Pads
    // without a match only follow the list.
    const matches = pairs.slice(0, pads.length).map(([winner, loser], nr) => ({ pad: pads[nr]!, winner, loser }));
    await judge(matches);
    for (const pad of pads) {
      await listOf(pad).first().waitFor();
      // Each pad has to lose the judged matches first. Otherwise the next reading could bring up a
      // finished match again.
      for (const { winner } of matches)
        await pad.locator('.kvt-pair', { hasText: winner }).waitFor({ state: 'hidden' });
    }
  }
}

async function judgePlayers(matches: JudgedMatch[], pads: Page[], trouble: Trouble) {
  await Promise.all(
    matches.map(async ({ pad, winner, loser }) => {
      // The loser scores once, so the match isn't one-sided, and all matches have come this far
      // before the trouble starts.
      await startJudging(pad, new RegExp(winner));
      await tapFinish(pad, loser, 'Over');
      await tapFinish(pad, winner, 'Xtreme');
    }),
  );
  const mend = await trouble(pads);
  await Promise.all(
    matches.map(async ({ pad, winner }) => {
      // The last finish and the confirmation are entered while the trouble lasts, so the pad has
      // to keep them until they can be sent.
      await tapFinish(pad, winner, 'Spin');
      await tapOn(pad, /^Confirm winner/);
    }),
  );
  // Mended before returning, since `judgeRound` then waits for every pad to drop the judged
  // matches.
  await mend();
}

/** Both laptops open the posted event: one makes it. */
async function runEvent(title: string) {
  // One after the other, not at once: the first laptop makes the event and syncs, so that the
  // second finds it made and opens it. The button's name may be "Run" or "Open" accordingly.
  for (const laptop of laptops) {
    await laptop.reload();
    const row = laptop.getByRole('listitem').filter({ hasText: title });
    await row
      .getByRole('button', { name: /^(Run|Open) →/ })
      .first()
      .click();
    await laptop.getByRole('heading', { name: title }).waitFor();
    await sync(laptop);
  }
}

/** Four judges, on the ways that their phones have. */
async function openPads(): Promise<Page[]> {
  const link = await copyJudgeLink(laptops[0]!);
  // The joins run side by side, but the pads come back in the order of the names. The ways are
  // taken in turn and start over when there are fewer than judges.
  const judges = ['Ida', 'Jon', 'Kim', 'Leo'].map(async (name, nr) =>
    joinAsJudge(await openPhone(browser, WAYS[nr % WAYS.length]!), link, name),
  );
  return Promise.all(judges);
}

test('the 1v1 event: two laptops, four judges, failures in between, one champion', async () => {
  // The organizer's second laptop joins the one that posted the events, and from now on `checkIn`
  // and `runEvent` use both.
  laptops.push(await openLaptop(ORGANIZER));
  const [first, second] = laptops as [Page, Page];
  await runEvent('First Light');
  await checkIn(SOLO, async (laptop, name) => {
    await press(laptop, `Verify decks → ${name}`);
    await press(laptop, /Parts match/);
  });
  await press(first, /Review & start/);
  await press(first, /^Start the bracket/);
  await sync(first);
  await sync(second);
  const pads = await openPads();
  const troubles = [theServerDies, onePhoneIsOffline, theLaptopReloads];
  // Eight players give rounds at 8, 4 and 2. The long season's 25 go 25, 13, 7, 4, 2, rounded up
  // because somebody without an opponent stays in.
  for (let left = SOLO.length; left > 1; left = Math.ceil(left / 2)) {
    const trouble = troubles.shift()!;
    // The trouble used goes to the back of the queue, so three rounds meet each once and a fourth
    // would begin again with the server.
    troubles.push(trouble);
    await judgeRound(pads, SOLO, (matches) => judgePlayers(matches, pads, trouble));
    await sync(first);
    await openTab(first, /Bracket/);
    // After the final nobody is left to advance, and the champion is crowned below instead.
    if (left > 2) await press(first, /^Advance/);
  }
  await press(first, /^Crown & award/);
  await first.getByText('championship pts awarded').waitFor();
  await sync(first);

  await recordsAgree(players.map(({ handle }) => handle));
});

/** Reads as the organizer from here on. */
async function eventOf(post: keyof typeof posts): Promise<string> {
  // The client stays set after this function returns, and `recordsAgree` makes its own call
  // through it.
  signedIn.client = await openBackend(korvanta.address, ORGANIZER);
  const { data } = await signedIn.client
    .from('community_events')
    .select('tournament_id')
    .eq('id', posts[post])
    .single();
  return data!.tournament_id;
}

/** Players' pages, the season's points and the live document of the 1v1 event say what its log says. */
async function recordsAgree(handles: string[]) {
  const eventId = await eventOf('solo');
  const { data: orgId } = await signedIn.client!.rpc('get_my_org');
  const records = await recordsInLog(eventId, handles);
  expect(records.places[0]).toBe('1 Ana');
  // The log is read once and is the measure. The public side is asked repeatedly, since it may
  // follow a little later.
  await expect.poll(() => recordsInPublic(korvanta.address, orgId, eventId, handles)).toEqual(records);
}

test('between the events a handle changes, a profile and a test event go, and a newer build comes', async () => {
  const [first, second] = laptops as [Page, Page];
  for (const laptop of laptops) await press(laptop, '← Dashboard');
  await anasPhone.reload();
  await press(anasPhone, /^Profile$/);
  await press(anasPhone, 'Edit profile');
  await anasPhone.getByLabel('Handle').fill('ana_blaze');
  await press(anasPhone, 'Save profile');
  await anasPhone.getByText('@ana_blaze').first().waitFor();
  // The records are looked up by handle, so the list has to follow the change.
  players[0]!.handle = 'ana_blaze';

  await admin.reload();
  await admin.getByLabel('Find a player').fill('@max');
  const max = admin.getByRole('listitem').filter({ hasText: 'max@players.test' });
  await max.getByRole('button', { name: 'Delete' }).click();
  await max.waitFor({ state: 'hidden' });
  // Max's account is gone, so his handle is no longer asked for. SOLO still names him, and the
  // roster copied next counts his entry too.
  players.splice(
    players.findIndex(({ handle }) => handle === 'max'),
    1,
  );

  await press(first, 'Copy roster →');
  const copyText = `Copy ${SOLO.length} entries`;
  // The box can be unticked once the roster is read.
  await first.getByRole('button', { name: copyText }).waitFor();
  // The post should go on leading to the first event: `eventOf` finds the event through it, and
  // the copy is deleted a few lines below.
  await first.getByLabel('Repoint the board link').uncheck();
  await press(first, copyText);
  await first.getByRole('heading', { name: 'First Light (restart)' }).waitFor();
  await sync(first);
  await press(first, '← Dashboard');
  const copy = first.getByRole('listitem').filter({ hasText: 'First Light (restart)' });
  await copy.getByRole('button', { name: 'Delete' }).click();
  await expect.poll(() => copy.count()).toBe(0);

  // The page looks for a newer build when somebody is at it, at most once a minute.
  await second.route('**/version.json', (route) => route.fulfill({ json: { id: 'newer' } }));
  await second.evaluate(() => {
    // 61 seconds ahead is just past the minute between two looks. The page's clock then stands
    // still at that value until the reload.
    const now = Date.now() + 61_000;
    Date.now = () => now;
  });
  // A key that types nothing is enough to show that somebody is there.
  await second.keyboard.press('Shift');
  await second.getByText('A newer console version is live').waitFor();
  await press(second, 'Reload');
  await second.waitForURL(/v=newer/);
  await second.getByRole('button', { name: 'Sign out' }).waitFor();
  await recordsAgree(players.map(({ handle }) => handle));
});

/**
 * Harbor is at 0 and gets Ana, Ben and Cem; Lantern is at 1 and gets Dia, Eva and Fay. This
 * matches how the teams were made from `players`.
 */
const membersOf = (team: string) => NAMES.slice(TEAMS.indexOf(team) * 3).slice(0, 3);

/** Lineups as the captains set them, then both boards that it takes to the winner. */
async function judgeTeams({ pad, winner, loser }: JudgedMatch) {
  await startJudging(pad, new RegExp(winner));
  for (const team of [winner, loser]) {
    await tapOn(pad, `Arrange ${team}`);
    for (const name of membersOf(team)) await tapOn(pad, new RegExp(`^${name}`));
    await tapOn(pad, '✓ Done — hide the order');
  }
  await tapOn(pad, '▶ START — Board 1');
  // Two boards won decide a match of three, so the third member is arranged in the lineup but
  // never plays.
  for (const name of membersOf(winner).slice(0, 2)) {
    await tapFinish(pad, name, 'Xtreme');
    await tapFinish(pad, name, 'Spin');
    await tapOn(pad, /^Board \d to/);
  }
  await tapOn(pad, /^Confirm result · 2–0/);
}

test('the 3v3 event: teams check in as they signed up, and judges carry it to its champion', async () => {
  const [first, second] = laptops as [Page, Page];
  await runEvent('Team Night');
  await checkIn(TEAMS, async (laptop, name) => {
    await laptop.getByRole('listitem').filter({ hasText: name }).getByRole('button', { name: 'Check in' }).click();
    await press(laptop, 'Check in team');
    await laptop.getByText(`${name} checked in ✓`).waitFor();
  });
  await openTab(first, /^Knockout/);
  await press(first, 'Start knockout');
  await first
    .getByText(/^Knockout · /)
    .first()
    .waitFor();
  await sync(first);
  await sync(second);
  const pads = await openPads();
  for (let left = TEAMS.length; left > 1; left /= 2) {
    await judgeRound(pads, TEAMS, (matches) => Promise.all(matches.map(judgeTeams)));
    await openTab(first, /^Knockout/);
    // Four teams play at 4 and at 2: the first round ends with advancing, the second with the
    // crown. Harbor is first in TEAMS and so wins whenever it plays.
    await press(first, left > 2 ? /^Advance/ : '🏆 Crown Harbor');
  }
  await first.getByText('Ana · Ben · Cem').waitFor();
  await sync(first);

  // Taken before the event is deleted; the same id serves for the readings after deletion and
  // after restoring.
  const eventId = await eventOf('teams');
  const records = await teamRecordsInLog(eventId);
  expect(records.places[0]).toBe('1 Harbor');
  await openTab(first, /stats$/);
  const confirm = first.getByRole('button', { name: 'Put on profile' });
  await confirm.first().waitFor();
  for (let left = await confirm.count(); left > 0; left--) {
    await confirm.first().click();
    // Each click takes one button away. Waiting for the lower count keeps the next click from
    // landing on the button just used.
    await expect.poll(() => confirm.count()).toBe(left - 1);
  }
  const handles = players.map(({ handle }) => handle);
  const readPublic = () => teamRecordsInPublic(korvanta.address, eventId, handles);
  await expect.poll(readPublic).toEqual(records);

  // Deleted by mistake
  await press(second, '← Dashboard');
  await second.getByRole('listitem').filter({ hasText: 'Team Night' }).getByRole('button', { name: 'Delete' }).click();
  await expect.poll(readPublic).toEqual({ places: [], awards: {} });
  // The first laptop still has the event open and learns of the deletion by syncing. Restoring
  // from there has to bring back the same places and awards.
  await press(first, 'Sync');
  await first.getByText('deleted from the cloud').waitFor();
  await press(first, 'Restore this event');
  await expect.poll(readPublic).toEqual(records);
});
