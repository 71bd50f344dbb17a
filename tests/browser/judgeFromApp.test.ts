import { toDataURL } from 'qrcode';
import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { installFakeBridge, type FakeBridge } from '../kit/fakeBridge';
import { openScriptedDesk } from '../kit/scriptedDesk';
import { openBrowser, openPlayerApp, signUpPlayer, startKorvanta, type Korvanta } from './kit';

const KEY = 'a1b2c3d4'.repeat(4);
const PHONE: BrowserContextOptions = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

let korvanta: Korvanta;
let browser: Browser;
beforeAll(async () => {
  [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
});
afterAll(async () => {
  await browser?.close();
  await korvanta?.end();
});

/** The phone's camera sees whatever `window.cameraSees` answers with: the address of a picture, or nothing. */
function installCamera() {
  const { cameraSees } = window as unknown as { cameraSees: () => Promise<string> };
  navigator.mediaDevices.getUserMedia = async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 400 });
    const picture = new Image();
    setInterval(async () => {
      picture.src = await cameraSees();
      canvas.getContext('2d')!.drawImage(picture, 0, 0);
    }, 50);
    return canvas.captureStream(20);
  };
}

const SCREENS = {
  home: (page: Page) => page.getByRole('heading', { name: /^Hi, / }),
  host: (page: Page) => page.getByRole('heading', { name: 'Host event' }),
  scanner: (page: Page) => page.getByRole('dialog', { name: 'Judge a match' }).locator('video'),
  name: (page: Page) => page.getByLabel('Your name'),
  list: (page: Page) => page.getByText('pick the match'),
  match: (page: Page) => page.getByRole('group', { name: 'Ana' }),
  question: (page: Page) => page.getByRole('dialog', { name: 'Leave judging?' }),
  join: (page: Page) => page.getByLabel('Enter code'),
};

test.each(['a browser', 'the Android app'])(
  'in %s a player judges a match and comes home, with Back and a reload at every step',
  async (where) => {
    const inApp = where === 'the Android app';
    const code = inApp ? 'BBBBBB' : 'AAAAAA';
    const desk = await openScriptedDesk(korvanta.address, code, KEY);
    desk.pair('m1', 'Ana', 'Ben');
    desk.pair('m2', 'Cem', 'Dia');
    const phone = await browser.newContext({ ...PHONE, ...(inApp && { userAgent: 'Android KorvantaApp' }) });
    if (inApp) await phone.addInitScript(installFakeBridge, { 'App.getInfo': { build: '4' } });
    let seen = '';
    await phone.exposeFunction('cameraSees', () => seen);
    await phone.addInitScript(installCamera);
    const player = await signUpPlayer(korvanta.address, inApp ? 'kim' : 'lee');
    const page = await openPlayerApp(browser, korvanta.address, player.account, phone);

    const at = (screen: keyof typeof SCREENS) => SCREENS[screen](page).waitFor();
    const press = (name: string | RegExp) => page.getByRole('button', { name }).first().tap();
    const reload = (screen: keyof typeof SCREENS) => page.reload().then(() => at(screen));
    const back = async (screen: keyof typeof SCREENS) => {
      if (!inApp) await page.goBack();
      else
        await page.evaluate(() => {
          const { fakeBridge } = window as unknown as { fakeBridge: FakeBridge };
          fakeBridge.fire('App.backButton', { canGoBack: window.navigation.canGoBack });
        });
      await at(screen);
    };

    const score = async (player: string) => {
      await press(new RegExp(player));
      await press('✓ Confirm — start judging');
      const side = page.getByRole('group', { name: player });
      for (const finish of [/^Xtreme/, /^Spin/]) await side.getByRole('button', { name: finish }).tap();
      await press(/^Confirm winner/);
      await page.getByText('✓ Result recorded by the organizer').waitFor();
    };

    await press('Host event');
    await press('Player app');
    await at('home');
    await press('Host event');
    await reload('host');
    await press('Judge a match');
    await at('join');
    await back('host');
    await back('home');

    await press('Judge a match');
    await at('scanner');
    await reload('scanner');
    await back('home');
    await press('Judge a match');
    seen = await toDataURL(`${korvanta.address}/?judge=${code}&k=${KEY}`, { width: 400 });
    await at('name');
    expect(page.url()).toBe(`${korvanta.address}/?judge=${code}`);
    await reload('name');
    await back('home');

    await press('Judge a match');
    await press('Connect →');
    await at('list');
    await reload('list');
    await back('question');
    await press('Stay');
    await press(/Ana/);
    await press('✓ Confirm — start judging');
    await at('match');
    await reload('match');
    await back('list');
    await score('Ana');
    expect(desk.finals.get('m1')).toBe('4–0');
    await back('question');
    await reload('list');
    await back('question');

    const isKept = () => page.evaluate(async () => Boolean(await caches.match('/__kvt_shell__/state')));
    if (inApp) await expect.poll(isKept).toBe(true);
    await phone.setOffline(true);
    // Whoever presses twice doesn't leave the app, too.
    await page.getByRole('button', { name: 'Leave', exact: true }).dblclick();
    await at('home');
    await press(/Resume judging/);
    const waiting = page.getByText('Waiting for the organizer…');
    await waiting.waitFor();
    // A browser can't load its page now.
    if (inApp) await page.reload();
    await waiting.waitFor();
    await back('question');
    await press(/^Leave$/);
    await at('home');
    await phone.setOffline(false);

    await press(/Resume judging/);
    await score('Cem');
    await press('Leave · judge another event');
    await at('join');
    await reload('join');
    await back('home');
    await phone.close();
    await desk.close();
  },
);
