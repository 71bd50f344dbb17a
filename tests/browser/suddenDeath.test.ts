/*
 * Checks that a score is still there after the browser was killed. A small Vite server delivers a
 * page with nothing but the store, and the test presses the store's actions from outside. Both
 * browsers open the same profile folder one after the other, so whatever the second one shows must
 * have come from the disk.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createServer, type ViteDevServer } from 'vite';
import type { TournamentSession } from '../../src/desk/store/deskStore';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { killBrowser, openBrowserProfile, storedOps } from './kit';

/**
 * Exists only in the page. The test may use it inside functions that are evaluated there, not in
 * its own code.
 */
declare const desk: { getState: () => TournamentSession };

let server: ViteDevServer;
const profile = mkdtempSync(join(tmpdir(), 'korvanta-profile-'));

beforeAll(async () => {
  // Port 0 takes any free port, so the address has to be read from the server afterwards. The
  // project's own Vite configuration is left out.
  server = await createServer({ root: join(import.meta.dirname, 'storePage'), configFile: false, server: { port: 0 } });
  await server.listen();
});
afterAll(async () => {
  await server.close();
  rmSync(profile, { recursive: true, force: true });
});

async function openStore(): Promise<{ context: BrowserContext; page: Page }> {
  const context = await openBrowserProfile(profile);
  const page = await context.newPage();
  await page.goto(server.resolvedUrls!.local[0]!);
  // typeof doesn't throw while the page's script has not yet set the global. After that the store
  // still has to finish loading.
  await page.waitForFunction(() => typeof desk === 'object' && desk.getState().loaded);
  return { context, page };
}

test('a tap whose journal was written survives the sudden death of the browser', async () => {
  const { context, page } = await openStore();
  await page.evaluate((config) => desk.getState().create('Friday Cup', config), defaultTournamentConfig());
  await page.evaluate(async () => {
    await desk.getState().registerPlayers([{ displayName: 'Ana' }, { displayName: 'Ben' }]);
    await desk.getState().pairRound();
  });
  await page.evaluate(() => {
    const match = desk.getState().tournament!.rounds[0]!.matches[0]!;
    desk.getState().deskDelta(match.id, { side: 'a', finish: 'xtreme' });
  });
  // The evaluation above doesn't wait for the tap to be stored. Killing before the op shows up
  // here would test a tap that nobody promised to keep.
  await expect.poll(() => storedOps(page)).toContain('xtreme');
  await killBrowser(context);

  const again = await openStore();
  const points = await again.page.evaluate(() => desk.getState().tournament!.rounds[0]!.matches[0]!.pointsA);
  // An Xtreme finish counts 3 points.
  expect(points).toBe(3);
  await again.context.close();
});
