import type { Browser, BrowserContext, BrowserContextOptions, Page } from 'playwright-core';
import { press } from './kit';

export type Way = keyof typeof CUT;
/** The sockets that don't open when only that way is there. */
const CUT = { 'the Wi-Fi alone': /\/realtime\/v1/, 'the internet alone': /\/rt\?/, 'both ways': null };
export const WAYS = Object.keys(CUT) as Way[];

/** A device on which judges and laptop have that way to each other. */
export async function openDevice(browser: Browser, way: Way, options: BrowserContextOptions): Promise<BrowserContext> {
  const device = await browser.newContext(options);
  const cut = CUT[way];
  if (cut) await device.routeWebSocket(cut, (socket) => void socket.close());
  return device;
}

export const openPhone = (browser: Browser, way: Way) =>
  openDevice(browser, way, { viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true });

/** The laptop must be allowed to read its clipboard. */
export async function copyJudgeLink(desk: Page): Promise<string> {
  await desk.getByRole('tab', { name: /Judges/ }).click();
  await press(desk, 'Copy judge link');
  await desk.getByText('Copied — it can score').waitFor();
  const link = await desk.evaluate(() => navigator.clipboard.readText());
  // Not every machine that runs tests has an address of the kind that halls have.
  return link.replace(/^http:\/\/[^/]+/, new URL(desk.url()).origin);
}

export const tapOn = (pad: Page, name: string | RegExp) => pad.getByRole('button', { name }).first().tap();

export async function joinAsJudge(phone: BrowserContext, link: string, name: string): Promise<Page> {
  const page = await phone.newPage();
  await page.goto(link);
  await page.getByLabel('Your name').fill(name);
  await tapOn(page, 'Connect →');
  return page;
}

/** Of the match with this player or team. */
export async function startJudging(pad: Page, match: string | RegExp) {
  await tapOn(pad, match);
  await tapOn(pad, '✓ Confirm — start judging');
}

export const tapFinish = (pad: Page, player: string, finish: string) =>
  pad.getByRole('group', { name: player }).getByRole('button', { name: finish }).tap();
