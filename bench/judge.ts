import type { Page } from 'playwright-core';
import { openBrowser, startKorvanta } from '../tests/browser/kit';
import { openScriptedDesk } from '../tests/kit/scriptedDesk';
import type { BenchRow } from './benchRow';
import { median } from './timing';

const KEY = 'a1b2c3d4'.repeat(4);
/** How much slower a cheap phone is. */
const SLOWDOWN = 6;
const TAPS = 300;
const LISTS_PER_TAP = 12;
/** A twentieth of the hour: the first minutes, when everything has been used once. */
const FIRST_TAPS = 15;

/** An hour at the table, played faster: what a judge feels of each press, and whether the phone fills up. */
export async function run(): Promise<BenchRow[]> {
  // Benches run in development mode, and so would the page be built: React is several times slower in it.
  process.env.NODE_ENV = 'production';
  const [korvanta, browser] = await Promise.all([startKorvanta(), openBrowser()]);
  const desk = await openScriptedDesk(korvanta.address, 'BENCHA', KEY);
  try {
    // Longer than any real match, so that every press counts.
    desk.pair('m0', 'Ana', 'Ben', { firstTo: 900 });
    for (let pair = 1; pair < 32; pair++) desk.pair(`m${pair}`, `Player ${2 * pair}`, `Player ${2 * pair + 1}`);
    const page = await browser.newPage({ viewport: { width: 360, height: 640 } });
    await page.goto(`${korvanta.address}/?judge=BENCHA&k=${KEY}`);
    await page.getByLabel('Your name').fill('Tobin');
    await page.getByRole('button', { name: 'Connect →' }).click();
    await page.getByRole('button', { name: /Ana/ }).click();
    await page.getByRole('button', { name: '✓ Confirm — start judging' }).click();
    await page.locator('.kvt-pad__finish').first().waitFor();

    const heap = await createHeapMeter(page);
    const times: number[] = [];
    let early = 0;
    for (let tap = 1; tap <= TAPS; tap++) {
      times.push(await page.locator('.kvt-pad__finish').first().evaluate(pressAndSee, String(tap)));
      for (let list = 0; list < LISTS_PER_TAP; list++) desk.pair('m1', 'Player 2', `Player ${tap}`);
      // They are an hour's lists, not this press's.
      await page.waitForTimeout(40);
      if (tap === FIRST_TAPS) early = await heap();
    }
    const late = await heap();
    return [
      {
        name: 'Judge’s phone: press on a finish to the changed score',
        value: median(times) * SLOWDOWN,
        unit: `ms of script, ${SLOWDOWN} times slowed down`,
        aim: 'at most 16',
      },
      {
        name: `Judge’s phone: memory after an hour (${TAPS} taps, ${TAPS * LISTS_PER_TAP} lists)`,
        value: late / early,
        unit: '× that of the first minutes',
        aim: 'at most 1.3',
      },
    ];
  } finally {
    await desk.close();
    await browser.close();
    await korvanta.end();
  }
}

/** Runs in the page: the ms of work until the score has changed, without what the answers of the desk bring later. */
async function pressAndSee(button: Element, score: string): Promise<number> {
  const start = performance.now();
  (button as HTMLElement).click();
  while (document.querySelector('.kvt-pad__points')?.textContent !== score) await Promise.resolve();
  return performance.now() - start;
}

/** What is left on the page's heap after a clean-up. */
async function createHeapMeter(page: Page) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  return async () => {
    await session.send('HeapProfiler.collectGarbage');
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value;
  };
}
