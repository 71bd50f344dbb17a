/*
 * Signs in to the app on one page and measures it there with the processor slowed: the first tap,
 * going back to a long list, scrolling it and typing in a picker. The first tap is set against a
 * bare React page that a small server here hands out. The other figures come from the signed-in
 * page itself, with made-up lists put in place of the backend's answers. One DevTools session on
 * that page supplies the script times, so it has to be opened and enabled before any of them is
 * read.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { CDPSession, Page } from 'playwright-core';
import { openBrowser, startKorvanta, type Korvanta } from '../tests/browser/kit';
import type { BenchRow } from './benchRow';
import { buildPage } from './page';

const SLOWED = 4;
const POSTS = 500;
const PARTS = 1000;
/**
 * Repeating is there to shed noise: the first tap, the way back and each key keep their best of
 * these rounds.
 */
const ROUNDS = 7;

/** A page whose one button answers a tap. */
const EMPTY_PAGE = `
import { createElement, useState } from 'react';
import { createRoot } from 'react-dom/client';
function Page() {
  const [title, setTitle] = useState('');
  return createElement('nav', null, createElement('h1', null, title), createElement('button', { onClick: () => setTitle('Events') }, 'Events'));
}
createRoot(document.getElementById('root')).render(createElement(Page));`;

/** Taps "Events" as soon as it is there, and notes when the title has followed. */
function tapFirst() {
  // Playwright sends this function to the page as text, so it can use nothing from this module.
  // The observer may fire many times before the title changes, and the flag keeps it to one tap.
  let isTapped = false;
  new MutationObserver((_changes, observer) => {
    const tab = [...document.querySelectorAll<HTMLElement>('nav button')].find(
      ({ textContent }) => textContent === 'Events',
    );
    if (!isTapped && tab) {
      isTapped = true;
      // Observers run at the end of the task that changed the page. The timeout moves the click
      // into a later task of its own.
      setTimeout(() => tab.click());
    }
    if (document.querySelector('h1')?.textContent !== 'Events') return;
    observer.disconnect();
    // The page's clock starts with its navigation, so this figure holds loading, rendering and the
    // answer to the tap.
    Object.assign(window, { answeredAt: performance.now() });
  }).observe(document, { childList: true, subtree: true, characterData: true });
}

/**
 * Each post follows from its number alone: 499 gets an id ending in 499, a date in month 08 (499 %
 * 12 is 7, plus 1) and a going count of 19.
 */
const post = (at: number) => ({
  id: `00000000-0000-4000-8000-${String(at).padStart(12, '0')}`,
  title: `Saturday Cup ${at}`,
  org_name: 'Harbour Bladers',
  blurb: 'Swiss rounds and a top cut of eight. Bring one deck of three beys.',
  location: 'Pier 7',
  event_date: `2030-${String(1 + (at % 12)).padStart(2, '0')}-11`,
  status: 'upcoming',
  prereg_open: true,
  going_count: at % 40,
});

/** The players' app on a slow phone: its first tap, and a board with hundreds of events. */
export async function run(): Promise<BenchRow[]> {
  const korvanta = await startKorvanta({ demo: true });
  const browser = await openBrowser();
  try {
    const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage();
    await signInToApp(page, korvanta);
    const phone = await page.context().newCDPSession(page);
    await phone.send('Performance.enable');
    await phone.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });

    const [firstTap, emptyTap] = await msToFirstTap(page, korvanta.address);

    const posts = Array.from({ length: POSTS }, (_, at) => post(at));
    // These answers apply to this page only and have to be in place before the next `goto`, which
    // loads the app anew and makes it ask for its lists again.
    await page.route(/\/events$/, (route) => route.fulfill({ json: posts }));
    await page.route(/player_event_feed/, (route) => route.fulfill({ json: posts }));
    await page.goto(`${korvanta.address}/?shell=1`);
    // Clicks from inside the page, then waits for a frame and 700 ms more. Script that runs in
    // that time is part of what the caller measures.
    const openTab = (name: string) =>
      page.evaluate(async (label) => {
        const tabs = [...document.querySelectorAll<HTMLElement>('nav button')];
        tabs.find(({ textContent }) => textContent === label)!.click();
        // By then the tab has read its list again, too.
        await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 700)));
      }, name);
    await page.getByRole('navigation', { name: 'Main' }).waitFor();
    await openTab('Events');
    // The last of the 500 posts, so the whole list is in the document. It may lie far below the
    // screen, hence `attached` and not visible. The number has to follow POSTS.
    await page.getByText('Saturday Cup 499').waitFor({ state: 'attached' });

    const back: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      await openTab('Ranks');
      // Lets the work of opening Ranks run out first, or it would be counted as part of going
      // back.
      await page.waitForTimeout(500);
      const before = await scriptMs(phone);
      await openTab('Events');
      back.push((await scriptMs(phone)) - before);
    }
    // The rows are worked out from top to bottom, and that order matters: `frameMs` scrolls the
    // Events tab that the last round left open, and `msPerKey` then loads the page anew.
    return [
      {
        name: 'Players’ app: first tap answered',
        value: firstTap / emptyTap,
        unit: '×',
        aim: 'at most 1.5 times an empty React page',
      },
      {
        name: `Players’ app: script for going back to ${POSTS} events`,
        value: Math.min(...back),
        unit: 'ms',
        aim: `at most 50 ms on a CPU slowed ${SLOWED} times`,
      },
      {
        name: `Players’ app: a frame while scrolling ${POSTS} events`,
        value: await frameMs(page),
        unit: 'ms',
        aim: 'about 16 ms',
      },
      {
        name: `Players’ app: script for a key in the part picker with ${PARTS} parts`,
        value: await msPerKey(page, phone, korvanta.address),
        unit: 'ms',
        aim: `at most 16 ms on a CPU slowed ${SLOWED} times`,
      },
    ];
  } finally {
    await browser.close();
    await korvanta.end();
  }
}

async function signInToApp(page: Page, { address, administrator }: Korvanta) {
  await page.goto(`${address}/?shell=1`);
  await page.getByLabel('Email or username').fill(administrator.username);
  await page.getByLabel('Password').fill(administrator.password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await page.getByRole('navigation', { name: 'Main' }).waitFor();
}

/** Our app and an empty page, in turn, each time in a browser that has no files yet. */
async function msToFirstTap(phone: Page, address: string): Promise<[ours: number, empty: number]> {
  const { files } = await buildPage(EMPTY_PAGE);
  const server = createServer((request, response) => {
    const { type, packed } = files.get(request.url!) ?? files.get('/index.html')!;
    response.writeHead(200, { 'content-type': type, 'content-encoding': 'gzip' }).end(packed);
  });
  await new Promise<void>((resolve) => server.listen(0, resolve));
  const emptyAddress = `http://localhost:${(server.address() as AddressInfo).port}`;
  // Carries the sign-in over to each new context, so that the app opens on its tabs and not on the
  // sign-in screen. It needs `signInToApp` to have run.
  const storageState = await phone.context().storageState();
  const best = [Infinity, Infinity] as [number, number];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Taking turns within a round lets a busy spell of the machine fall on both pages instead of
    // on one.
    for (const [at, target] of [`${address}/?shell=1`, emptyAddress].entries()) {
      const context = await phone.context().browser()!.newContext({ viewport: phone.viewportSize(), storageState });
      const page = await context.newPage();
      // Has to be added before `goto`, so that the observer is there before the first element is.
      await page.addInitScript(tapFirst);
      await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
      await page.goto(target);
      const answered = await page.waitForFunction(() => (window as { answeredAt?: number }).answeredAt);
      best[at] = Math.min(best[at]!, (await answered.jsonValue())!);
      await context.close();
    }
  }
  server.close();
  return best;
}

/** The slowest key of a word that most parts hold. */
async function msPerKey(page: Page, phone: CDPSession, address: string): Promise<number> {
  const parts = Array.from({ length: PARTS }, (_, at) => ({
    part_type: 'blade',
    name: `Sword ${at}`,
    notes: `Alias ${at}·Other ${at}`,
    attribute: 'attack',
  }));
  await page.route(/get_part_catalog/, (route) => route.fulfill({ json: parts }));
  await page.goto(`${address}/?shell=1`);
  await page.getByRole('navigation', { name: 'Main' }).getByRole('button', { name: 'Home' }).click();
  await page.getByRole('button', { name: 'Manage builds →' }).click();
  await page.getByRole('button', { name: '+ New deck' }).click();
  await page.getByRole('combobox', { name: 'Blade — Bey 1' }).click();
  await page.getByRole('option', { name: 'Sword 0' }).waitFor();
  // Three letters and three times Backspace: the field goes through s, sw, swo, sw, s and empty,
  // so each round starts from the same state.
  const keys = ['s', 'w', 'o', 'Backspace', 'Backspace', 'Backspace'];
  const best = keys.map(() => Infinity);
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const [at, key] of keys.entries()) {
      const before = await scriptMs(phone);
      await page.keyboard.press(key);
      await page.waitForTimeout(100);
      best[at] = Math.min(best[at]!, (await scriptMs(phone)) - before);
    }
  }
  // Two different choices: the minimum over the rounds drops noise from each key, the maximum over
  // the keys then picks the worst one. Best times of 4, 6, 9, 5, 5 and 7 ms give 9.
  return Math.max(...best);
}

/**
 * The browser reports a running total in seconds, so only the difference between two calls means
 * anything.
 */
async function scriptMs(phone: CDPSession): Promise<number> {
  const { metrics } = await phone.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'ScriptDuration')!.value * 1000;
}

/** The middle one of the frames while a thumb scrolls on. */
const frameMs = (page: Page) =>
  page.evaluate(async () => {
    const board = document.querySelector('[data-tab=events]')!;
    const frames: number[] = [];
    let last = performance.now();
    for (let frame = 0; frame < 120; frame += 1) {
      // 60 pixels a frame, so up to 7,200 over the 120 frames. Past the end of the list the
      // position no longer changes.
      board.scrollTop += 60;
      await new Promise(requestAnimationFrame);
      const now = performance.now();
      frames.push(now - last);
      last = now;
    }
    // Index 60 of 120 sorted times, the upper of the two middle ones, so a few long frames do not
    // move the result.
    return frames.sort((a, b) => a - b)[60]!;
  });
