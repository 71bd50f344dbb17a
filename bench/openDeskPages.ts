import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { build, preview } from 'vite';
import { openBrowser } from '../tests/browser/kit';

/** Serves bench/deskPage as it would be shipped. `open` takes the end of its address. */
export async function openDeskPages() {
  const root = join(import.meta.dirname, 'deskPage');
  const outDir = mkdtempSync(join(tmpdir(), 'korvanta-bench-'));
  const options = { root, configFile: false, logLevel: 'error' } as const;
  // Benches run in development mode, in which React is several times slower than at a real desk.
  process.env.NODE_ENV = 'production';
  await build({ ...options, build: { outDir, target: 'es2022' } });
  const server = await preview({ ...options, build: { outDir }, preview: { port: 0 } });
  const browser = await openBrowser();
  return {
    async open(end: string) {
      const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
      await page.goto(`${server.resolvedUrls!.local[0]}${end}`);
      return page;
    },
    async close() {
      await browser.close();
      await server.close();
      rmSync(outDir, { recursive: true });
    },
  };
}

/** The browser's own count of the processor time it has spent so far, in ms: what else the machine does stays out. */
export async function createMeter(page: Page) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async (...names: string[]) => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.filter(({ name }) => names.includes(name)).reduce((sum, { value }) => sum + 1000 * value, 0);
  };
}
