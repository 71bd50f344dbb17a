/*
 * Measures the desk's pages in a real browser. For each scene run opens a page whose hash picks
 * the event and the view, and one function drives it and reads the browser's own duration counters
 * before and after the action. Presses are made and awaited inside the page, where waiting for a
 * frame adds almost nothing to the script time. The scenes are measured one after another, since
 * each entry of the list is awaited before the next. timeOfTap also serves the judge hub's bench,
 * on a desk that is busy with phones.
 */
import type { Locator, Page } from 'playwright-core';
import type { BenchRow } from './benchRow';
import { createMeter, openDeskPages } from './openDeskPages';
import { median } from './timing';

/**
 * Only tells TypeScript of a global that the desk page puts on its window; the callback that calls
 * it runs in the page, not here.
 */
declare const measureOpening: () => Promise<number>;

const TAPS = 15;
const FRAMES = 120;

/** What an organizer feels at the desk of a big event: 128 players, 7 rounds, 5,000 ops. */
export async function run(): Promise<BenchRow[]> {
  const { open, close } = await openDeskPages();
  try {
    return [
      {
        name: 'press on a finish button to the changed score',
        value: await timeOfTap(await open('')),
        unit: 'ms of script',
        aim: 'at most 50',
      },
      {
        name: 'press on "Pair Round 7" to its pairs',
        value: await timeOfPairing(await open('#pair')),
        unit: 'ms of work',
        aim: 'at most 500',
      },
      {
        name: 'scrolling the standings of 128',
        value: await timeOfFrame(await open('#standings')),
        unit: 'ms of script, style and layout a frame',
        aim: 'at most 16',
      },
      {
        name: "a key in a team's form, of 32 teams",
        value: await timeOfKey(await open('#teams')),
        unit: 'ms of script, style and layout',
        aim: 'at most 16',
      },
      ...(await timesOfTeamSwiss(await open('#team-swiss'))),
      {
        name: 'opening it from the device',
        value: await timeOfOpening(await open('#all')),
        unit: '× (3 × JSON.parse + a first fold)',
        aim: 'at most 1',
      },
    ];
  } finally {
    await close();
  }
}

async function timeOfOpening(page: Page): Promise<number> {
  // The page sets this global after its event has been opened, so its presence also means that
  // there is an event to close and open again.
  await page.waitForFunction(() => 'measureOpening' in window);
  return page.evaluate(() => measureOpening());
}

/** A finish button of the desk, from its press to the changed score. */
export async function timeOfTap(page: Page, from = 0): Promise<number> {
  const spent = await createMeter(page);
  const times: number[] = [];
  const rows = page.locator('button.bx-mrow');
  for (let tap = 0; tap < TAPS; tap++) {
    // A fresh pair each time: its first tap turns it live.
    await rows.nth(from + tap).click();
    const spin = await page.waitForSelector('.bx-score__tap');
    // Lets the work of opening the pair settle, so that it does not fall between the two readings.
    await page.waitForTimeout(100);
    const before = await spent('ScriptDuration');
    // Inside the page, so that looking for the button is not measured too.
    await spin.evaluate(async (button: HTMLElement) => {
      button.click();
      // Looks once a frame and ends only when the score reads 1, so the pair has to start from 0
      // and the first button has to be worth one point.
      while (document.querySelector('.bx-score__points')?.textContent !== '1') {
        await new Promise((resolve) => void requestAnimationFrame(resolve));
      }
    });
    times.push((await spent('ScriptDuration')) - before);
  }
  return median(times);
}

async function timeOfPairing(page: Page): Promise<number> {
  const button = page.getByRole('button', { name: 'Pair Round 7' });
  await button.waitFor();
  const spent = await createMeter(page);
  // Task time covers all work of the main thread, not just script. It is a single reading, not a
  // median, because Round 7 can be paired only once on this page.
  const before = await spent('TaskDuration');
  await button.evaluate(async (element: HTMLElement) => {
    element.click();
    while (!document.body.textContent.includes('Round 7 · to play')) {
      await new Promise((resolve) => void requestAnimationFrame(resolve));
    }
  });
  return (await spent('TaskDuration')) - before;
}

async function timeOfKey(page: Page): Promise<number> {
  await page.getByRole('button', { name: 'Edit' }).first().click();
  await page.getByLabel('Player 2 name').focus();
  const spent = await createMeter(page);
  const costs = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'];
  const before = await spent(...costs);
  for (let key = 0; key < TAPS; key++) await page.keyboard.press('x');
  // A mean over all presses, not a median: 120 ms for 15 keys counts as 8 ms each.
  return ((await spent(...costs)) - before) / TAPS;
}

/** With 32 teams and 5,000 ops. */
async function timesOfTeamSwiss(page: Page): Promise<BenchRow[]> {
  const spent = await createMeter(page);
  const dialog = page.getByRole('dialog');
  const times = { open: [] as number[], save: [] as number[], move: [] as number[] };
  async function press(button: Locator, into: number[]) {
    await button.waitFor();
    await page.waitForTimeout(100);
    const before = await spent('ScriptDuration');
    await button.evaluate(async (element: HTMLElement) => {
      element.click();
      // The first callback runs before the frame with the change is drawn, the second one after
      // it, so the reading includes the work of that frame.
      for (let frame = 0; frame < 2; frame++) await new Promise((resolve) => void requestAnimationFrame(resolve));
    });
    into.push((await spent('ScriptDuration')) - before);
  }
  // Each turn takes another match; the 16 pairings of this event are enough for 15 turns. Only
  // opening and saving are timed. The dialog has to be closed at the end, as the next turn presses
  // a row of the page behind it.
  for (let turn = 0; turn < TAPS; turn++) {
    await press(page.locator('button.bx-tmrow').nth(turn), times.open);
    await dialog.getByRole('button', { name: 'Edit board 1' }).click();
    await dialog.getByRole('button', { name: 'One Spin more' }).first().click();
    await press(dialog.getByRole('button', { name: 'Save board' }), times.save);
    await dialog.getByRole('button', { name: 'Close' }).click();
  }
  for (let turn = 0; turn < TAPS; turn++) {
    await press(page.getByRole('button', { name: /^Move Team .* down$/ }).nth(turn), times.move);
  }
  const row = (name: string, values: number[]) => {
    return { name: `${name}, of 32 teams`, value: median(values), unit: 'ms of script', aim: 'at most 50' };
  };
  return [row('opening a team match', times.open), row('saving a board', times.save), row('▼ in a tie', times.move)];
}

async function timeOfFrame(page: Page): Promise<number> {
  await page.getByText('Buch.').waitFor();
  const spent = await createMeter(page);
  const costs = ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'];
  const before = await spent(...costs);
  await page.evaluate(async (frames) => {
    for (let frame = 0; frame < frames; frame++) {
      // 120 steps of 40 px ask for 4,800 px in all; one step per frame makes the sum divided by
      // FRAMES a cost per frame.
      window.scrollBy(0, 40);
      await new Promise((resolve) => void requestAnimationFrame(resolve));
    }
  }, FRAMES);
  return ((await spent(...costs)) - before) / FRAMES;
}
