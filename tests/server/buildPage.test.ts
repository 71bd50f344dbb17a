/*
 * Runs a real Vite build into a temporary directory and checks that version.json is written after
 * the page itself.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { build } from 'vite';

const outDir = mkdtempSync(join(tmpdir(), 'korvanta-page-'));
afterAll(() => rmSync(outDir, { recursive: true }));

test('a page counts as built once all its files are there, so Ctrl-C in between is no harm', async () => {
  let written: string[] = [];
  const look = () => void (written = readdirSync(outDir));
  // 'pre' puts this look at the directory ahead of the other writeBundle hooks, when the bundle is
  // already on disk.
  const watcher = { name: 'watcher', writeBundle: { order: 'pre' as const, handler: look } };
  await build({ logLevel: 'error', build: { outDir }, plugins: [watcher] });
  expect(written).toContain('index.html');
  expect(written).not.toContain('version.json');
  expect(readdirSync(outDir)).toContain('version.json');
});
