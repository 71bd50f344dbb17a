import type { Browser, BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, press, signIn, startKorvanta, type Korvanta } from './kit';

let korvanta: Korvanta;
let browser: Browser;

beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

type Way = keyof typeof CUT;
/** The sockets that don't open when only that way is there. */
const CUT = { 'the Wi-Fi alone': /\/realtime\/v1/, 'the internet alone': /\/rt\?/, 'both ways': null };

async function openDevice(way: Way, options: BrowserContextOptions): Promise<BrowserContext> {
  const device = await browser.newContext(options);
  const cut = CUT[way];
  if (cut) await device.routeWebSocket(cut, (socket) => void socket.close());
  return device;
}

/** A laptop whose event has its first round, with the link for judges. */
async function openDesk(players: string[], way: Way): Promise<{ page: Page; link: string }> {
  const laptop = await openDevice(way, { permissions: ['clipboard-read', 'clipboard-write'] });
  const page = await laptop.newPage();
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(korvanta.address);
  await signIn(page, korvanta.administrator);
  await page.getByLabel('Tournament name').fill('Friday Cup');
  await page.getByLabel('Swiss rounds').selectOption('3 rounds');
  await press(page, /^Create tournament/);
  await press(page, /Bulk add/);
  await page.keyboard.type(players.join('\n'));
  await press(page, 'Preview matches');
  await press(page, `Add ${players.length} players`);
  await press(page, /Review & start/);
  await press(page, /^Start Swiss/);
  await press(page, 'Start Swiss match');
  await page.getByRole('tab', { name: /Judges/ }).click();
  await press(page, 'Copy judge link');
  await page.getByText('Copied — it can score').waitFor();
  const link = await page.evaluate(() => navigator.clipboard.readText());
  // Not every machine that runs tests has an address of the kind that halls have.
  return { page, link: link.replace(/^http:\/\/[^/]+/, korvanta.address) };
}

const openPhone = (way: Way) =>
  openDevice(way, { viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true });
const tapOn = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().tap();
const finish = (page: Page, player: string, name: string) =>
  page.getByRole('group', { name: player }).getByRole('button', { name }).tap();

async function judge(phone: BrowserContext, link: string, name: string, player: string): Promise<Page> {
  const page = await phone.newPage();
  await page.goto(link);
  await page.getByLabel('Your name').fill(name);
  await tapOn(page, 'Connect →');
  await tapOn(page, new RegExp(player));
  await tapOn(page, '✓ Confirm — start judging');
  await page.getByRole('group', { name: player }).waitFor();
  return page;
}

test.each(Object.keys(CUT) as Way[])(
  'over %s a judge scores, takes back and confirms; the laptop has it, also after a reload in the middle',
  async (way) => {
    const { page: desk, link } = await openDesk(['Ana', 'Ben'], way);
    const phone = await openPhone(way);
    const pad = await judge(phone, link, 'Tobin', 'Ana');
    await desk.getByRole('listitem').filter({ hasText: 'Tobin' }).getByText(/ vs /).waitFor();
    await finish(pad, 'Ana', 'Xtreme');
    await finish(pad, 'Ben', 'Spin');
    await tapOn(pad, /^↶ Undo Spin/);
    await finish(pad, 'Ben', 'Over');

    await desk.reload();
    await desk.getByRole('tab', { name: /^Swiss/ }).click();
    await desk
      .getByText(/3\D2|2\D3/)
      .first()
      .waitFor();
    await finish(pad, 'Ana', 'Spin');
    await tapOn(pad, /^Confirm winner/);
    await pad.getByText('✓ Result recorded by the organizer').waitFor();
    await desk
      .getByText(/4\D2|2\D4/)
      .first()
      .waitFor();
    expect(await desk.getByRole('button', { name: 'Pair Round 2' }).isEnabled()).toBe(true);
    await phone.close();
    await desk.context().close();
  },
);
