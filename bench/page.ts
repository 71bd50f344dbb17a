import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import type { Browser } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import { openBrowser } from '../tests/browser/kit';
import type { BenchRow } from './benchRow';
import { median } from './timing';

const ROUNDS = 9;
const AIM = 'at most 1.5 times an empty React page';

/** The least that any React page is: one word on the screen. */
const EMPTY_PAGE = `
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
createRoot(document.getElementById('root')).render(createElement('button', null, 'Sign in'));`;

type Page = { bytes: number; files: Map<string, { type: string; packed: Buffer }> };

/** Our page and an empty one, built and served alike: what each loads before "Sign in" can be pressed, and how long it takes. */
export async function run(): Promise<BenchRow[]> {
  const [ours, empty] = [await buildPage(), await buildPage(EMPTY_PAGE)];
  const browser = await openBrowser();
  try {
    const times: [ours: number, empty: number][] = [];
    for (let i = 0; i < ROUNDS; i++) times.push([await msToUsable(browser, ours), await msToUsable(browser, empty)]);
    const ratio = median(times.map(([our, other]) => our / other));
    return [
      { name: 'Sign-in screen: bytes before it can be used', value: ours.bytes / empty.bytes, unit: '×', aim: AIM },
      { name: 'Sign-in screen: time until it can be used', value: ratio, unit: '×', aim: AIM },
    ];
  } finally {
    await browser.close();
  }
}

async function buildPage(source?: string): Promise<Page> {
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
  for (const file of output) {
    const type = { js: 'text/javascript', css: 'text/css', html: 'text/html' }[file.fileName.split('.').at(-1)!];
    const content = file.type === 'chunk' ? file.code : file.source;
    files.set(`/${file.fileName}`, { type: type ?? 'application/octet-stream', packed: gzipSync(content) });
  }
  const chunks = new Map(output.flatMap((file) => (file.type === 'chunk' ? [[file.fileName, file] as const] : [])));
  const first = [...chunks.values()].find((chunk) => chunk.isEntry && chunk.name === 'index')!;
  if (source) {
    const html = `<!doctype html><div id="root"></div><script type="module" src="/${first.fileName}"></script>`;
    files.set('/index.html', { type: 'text/html', packed: gzipSync(html) });
  }

  // The set grows while it is walked: a script brings what it imports.
  const early = new Set([first.fileName]);
  for (const name of early) for (const imported of chunks.get(name)!.imports) early.add(imported);
  const styles = [...files.keys()].filter((name) => name.endsWith('.css'));
  const bytes = [...[...early].map((name) => `/${name}`), ...styles, '/index.html'].reduce(
    (sum, name) => sum + files.get(name)!.packed.length,
    0,
  );
  return { bytes, files };
}

async function msToUsable(browser: Browser, { files }: Page): Promise<number> {
  const server = createServer((request, response) => {
    const { type, packed } = files.get(new URL(request.url!, 'http://x').pathname) ?? files.get('/index.html')!;
    response.writeHead(200, { 'content-type': type, 'content-encoding': 'gzip' }).end(packed);
  });
  await new Promise<void>((resolve) => server.listen(0, resolve));
  const context = await browser.newContext();
  try {
    const page = await context.newPage();
    // As `npm start` serves it: with a backend, so that somebody can sign in.
    await page.addInitScript(() => {
      new MutationObserver((_changes, observer) => {
        if (!document.head) return;
        observer.disconnect();
        const mark = Object.assign(document.createElement('meta'), { name: 'korvanta-backend', content: 'key' });
        document.head.append(mark);
      }).observe(document, { childList: true, subtree: true });
    });
    await page.goto(`http://localhost:${(server.address() as AddressInfo).port}`, { waitUntil: 'commit' });
    await page.getByRole('button', { name: 'Sign in', exact: true }).waitFor();
    return await page.evaluate(() => performance.now());
  } finally {
    await context.close();
    server.closeAllConnections();
    server.close();
  }
}
