import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { build, type Rolldown } from 'vite';
import { findChromium } from '../tests/browser/kit';
import type { BenchRow } from './benchRow';

const ROUNDS = 9;
const AIM = 'at most 1.5 times an empty React page';
const JUDGE_AIM = 'at most 2.1 times an empty React page';

/** The least that any React page is: one word on the screen. */
const EMPTY_PAGE = `
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
createRoot(document.getElementById('root')).render(createElement('button', null, 'Sign in'));`;

/**
 * As `npm start` serves it: with a backend, so that somebody can sign in. The page itself tells the server when that can
 * be done, and is sent on to the next.
 */
const HEAD = `<meta name="korvanta-backend" content="key" /><script>
new MutationObserver((_changes, observer) => {
  if (![...document.querySelectorAll('button')].some((button) => button.textContent === 'Sign in')) return;
  observer.disconnect();
  const { responseStart } = performance.getEntriesByType('navigation')[0];
  location.replace('/usable?' + (performance.now() - responseStart));
}).observe(document, { childList: true, subtree: true });
</script>`;

type Page = {
  /** What loads before a face of the page can be used. */
  bytes: (face?: string) => number;
  files: Map<string, { type: string; packed: Buffer }>;
};

/** Our page and an empty one, built and served alike: what each loads before "Sign in" can be pressed, and how long it takes. */
export async function run(): Promise<BenchRow[]> {
  const [ours, empty] = [await buildPage(), await buildPage(EMPTY_PAGE)];
  const times = await msToUsable([ours, empty]);
  // The best load of each: what other programs took from the rest is no part of a page.
  const [our, other] = times.map((loads) => Math.min(...loads));
  return [
    {
      name: 'Sign-in screen: bytes before it can be used',
      value: ours.bytes('AppRoot') / empty.bytes(),
      unit: '×',
      aim: AIM,
    },
    { name: 'Sign-in screen: time until it can be used', value: our! / other!, unit: '×', aim: AIM },
    {
      name: 'Judge’s phone: bytes before the first pair shows',
      value: ours.bytes('JudgeRoute') / empty.bytes(),
      unit: '×',
      aim: JUDGE_AIM,
    },
  ];
}

export async function buildPage(source?: string): Promise<Page> {
  const entry = 'virtual:empty-page';
  const alone = source && {
    configFile: false as const,
    plugins: [
      {
        name: 'empty-page',
        resolveId: (id: string) => (id === entry ? id : null),
        load: (id: string) => (id === entry ? source : null),
      },
    ],
  };
  const input = source ? { index: entry } : undefined;
  const rolldownOptions = input && { input };
  const built = await build({
    ...alone,
    logLevel: 'error',
    build: { write: false, target: 'es2022', rolldownOptions },
  });
  const { output } = built as Rolldown.RolldownOutput;

  const files: Page['files'] = new Map();
  let html = '';
  for (const file of output) {
    const type = { js: 'text/javascript', css: 'text/css', html: 'text/html' }[file.fileName.split('.').at(-1)!];
    const content = file.type === 'chunk' ? file.code : file.source;
    if (file.fileName === 'index.html') html = String(content);
    files.set(`/${file.fileName}`, { type: type ?? 'application/octet-stream', packed: gzipSync(content) });
  }
  const chunks = new Map(output.flatMap((file) => (file.type === 'chunk' ? [[file.fileName, file] as const] : [])));
  const first = [...chunks.values()].find((chunk) => chunk.isEntry && chunk.name === 'index')!;
  if (source) {
    html = `<!doctype html><head></head><div id="root"></div><script type="module" src="/${first.fileName}"></script>`;
  }

  const styles = [...files.keys()].filter((name) => name.endsWith('.css'));
  const bytes = (face?: string) => {
    const faceChunk = [...chunks.values()].find((chunk) => chunk.name === face);
    if (face && !faceChunk) throw new Error(`The page has no ${face} of its own.`);
    // The set grows while it is walked: a script brings what it imports.
    const early = new Set([first.fileName, ...(faceChunk ? [faceChunk.fileName] : [])]);
    for (const name of early) for (const imported of chunks.get(name)!.imports) early.add(imported);
    return [...[...early].map((name) => `/${name}`), ...styles].reduce(
      (sum, name) => sum + files.get(name)!.packed.length,
      gzipSync(html).length,
    );
  };
  files.set('/index.html', { type: 'text/html', packed: gzipSync(html.replace('<head>', `<head>${HEAD}`)) });
  return { bytes, files };
}

/**
 * Each page in turn, in a browser that no tool looks into: watching costs a large script more than a small one. Every
 * load has an address of its own, so that nothing is cached.
 */
async function msToUsable(pages: Page[]): Promise<number[][]> {
  const times: number[][] = pages.map(() => []);
  const profile = mkdtempSync(join(tmpdir(), 'korvanta-bench-'));
  let done = () => {};
  const server = createServer((request, response) => {
    const load = Number(/^load(\d+)/.exec(request.headers.host ?? '')?.[1]);
    const { pathname, search } = new URL(request.url!, 'http://x');
    if (pathname === '/usable') {
      times[load % pages.length]!.push(Number(search.slice(1)));
      if (load + 1 === ROUNDS * pages.length) done();
      return void response.writeHead(302, { location: addressOf(load + 1) }).end();
    }
    const { files } = pages[load % pages.length]!;
    const { type, packed } = files.get(pathname) ?? files.get('/index.html')!;
    response.writeHead(200, { 'content-type': type, 'content-encoding': 'gzip' }).end(packed);
  });
  const addressOf = (load: number) => `http://load${load}.localhost:${(server.address() as AddressInfo).port}/`;
  await new Promise<void>((resolve) => server.listen(0, resolve));
  const options = ['--headless', '--no-sandbox', '--no-first-run', `--user-data-dir=${profile}`];
  const browser = spawn(findChromium(), [...options, addressOf(0)], { stdio: 'ignore' });
  await new Promise<void>((resolve, reject) => {
    done = resolve;
    browser.once('exit', () => reject(new Error('Chromium ended before the pages were measured.')));
  });
  const ended = new Promise((resolve) => browser.once('exit', resolve));
  browser.kill('SIGKILL');
  await ended;
  server.closeAllConnections();
  server.close();
  // Its helpers write for a moment longer.
  await rm(profile, { recursive: true, force: true, maxRetries: 20 });
  return times;
}
