/*
 * Runs the service worker of appSw without a browser: fetch, caches and self are stubs, and the
 * module is imported afresh before each test, so that it registers its listeners on them. A test
 * puts a site in place with deploy, fires the worker's message listener through report or its
 * fetch listener through open, and then looks at the answer, the stores or the paths that were
 * asked for. The clock is faked, so the worker's waits and gaps pass only when a test advances it.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const ORIGIN = 'https://console.example';
const MINUTE = 60_000;

type File = { body: string; type: string; status?: number };
type Shell = {
  chunkRefs: (script: string) => Set<string>;
  assetsOf: (page: string) => Set<string>;
  typeOk: (path: string, reply: Response) => boolean;
  readState: () => Promise<{ cur: { build: string } } | null>;
};

/** What the site serves; a path without a file gets the page, as on the real host. */
let site: Map<string, File>;
let network: 'up' | 'down' | { slowMs: number };
let asked: string[];
let stores: Map<string, Map<string, Response>>;
let listeners: Record<string, (event: object) => void>;
let shell: Shell;

/**
 * The worker fetches bare paths such as "/version.json", which parse only against an origin.
 * Lookups go by pathname, so "/?v=2" finds the file "/".
 */
const pathOf = (request: RequestInfo | URL) => new URL(request instanceof Request ? request.url : request, ORIGIN);
const script = (body: string): File => ({ body, type: 'text/javascript' });

/**
 * Replaces the whole site. The entry script quotes its build id, without which adoptLive would
 * refuse the build, and names a second script that the page itself doesn't mention.
 */
function deploy(build: string, files: Record<string, File> = {}): void {
  const entry = `/assets/index-${build}.js`;
  site = new Map(
    Object.entries({
      '/version.json': { body: JSON.stringify({ id: build }), type: 'application/json' },
      '/': { body: `<html><head><script src="${entry}"></script></head>`, type: 'text/html; charset=utf-8' },
      [entry]: script(`const id="${build}";import("./face-${build}.js")`),
      [`/assets/face-${build}.js`]: script('face'),
      '/korvanta-mark.png': { body: 'mark', type: 'image/png' },
      ...files,
    }),
  );
}

async function report(build: string, from: 'net' | 'cache' = 'net'): Promise<void> {
  let work: Promise<unknown> = Promise.resolve();
  // The listener calls waitUntil before it returns, so the promise caught here covers all the
  // copying; an ignored message leaves the resolved one.
  listeners.message!({ data: { t: 'shell', build, from }, waitUntil: (task: Promise<unknown>) => (work = task) });
  await work;
}

/** The answer to a request of the page; undefined when the worker leaves it to the browser. */
function open(path: string, mode = 'navigate'): Promise<string> | undefined {
  // The Request constructor throws for the mode "navigate", so the mode is laid over a finished
  // request.
  const request = Object.defineProperty(new Request(ORIGIN + path), 'mode', { value: mode });
  let answer: Promise<Response> | undefined;
  listeners.fetch!({ request, respondWith: (reply: Promise<Response>) => (answer = reply) });
  return answer?.then((reply) => reply.text());
}

beforeEach(async () => {
  // The worker remembers its last refreshes in module variables. As the clock starts at the same
  // moment each time, an old entry for "net:1" would make the next test's first report do nothing.
  vi.resetModules();
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 1) });
  [network, asked, stores, listeners] = ['up', [], new Map(), {}];
  vi.stubGlobal('fetch', async (request: RequestInfo | URL) => {
    const { pathname } = pathOf(request);
    asked.push(pathname);
    if (network === 'down') throw new TypeError('Failed to fetch');
    if (network !== 'up') await new Promise((resolve) => setTimeout(resolve, (network as { slowMs: number }).slowMs));
    const { body, type, status } = site.get(pathname) ?? site.get('/')!;
    return new Response(body, { status, headers: { 'content-type': type } });
  });
  vi.stubGlobal('caches', {
    keys: async () => [...stores.keys()],
    open: async (name: string) => {
      const store = stores.get(name) ?? new Map<string, Response>();
      stores.set(name, store);
      return {
        // A body can be read only once; the clone leaves the stored reply readable for the next
        // match.
        match: async (path: string) => store.get(path)?.clone(),
        put: async (path: string, reply: Response) => void store.set(path, reply),
        keys: async () => [...store.keys()].map((path) => new Request(ORIGIN + path)),
        delete: async (request: Request) => store.delete(pathOf(request).pathname),
      };
    },
  });
  vi.stubGlobal('self', {
    location: new URL(ORIGIN),
    addEventListener: (name: string, listener: (event: object) => void) => (listeners[name] = listener),
  });
  await import('./appSw');
  shell = (self as unknown as { __kvtShell: Shell }).__kvtShell;
});

test('a build is kept whole and opens without network', async () => {
  deploy('1');
  expect(await open('/?judge=')).toContain('index-1.js');
  await report('1');
  network = 'down';
  expect(await open('/?organize=1')).toContain(
    '<head><meta name="kvt-shell" content="cache"><script src="/assets/index-1.js">',
  );
  expect(await open('/assets/face-1.js', 'no-cors')).toBe('face');
  expect(await open('/korvanta-mark.png', 'no-cors')).toBe('mark');
  expect(open('/version.json', 'cors')).toBeUndefined();
});

test.each([
  {
    fault: 'a file is missing, and the host sends its page instead',
    // The stub now answers this path with the page and status 200. typeOk refuses the HTML, and
    // adoptLive returns before it writes a new state.
    deployBadly: () => site.delete('/assets/face-2.js'),
  },
  {
    fault: 'a file answers 404',
    deployBadly: () => site.set('/assets/face-2.js', { ...script(''), status: 404 }),
  },
  {
    fault: 'the page is of another build than the site names',
    deployBadly: () => site.set('/assets/index-2.js', script('const id="3"')),
  },
  {
    fault: 'it names more files than any build has',
    deployBadly: () => {
      // With the entry and the face script these 299 make 301 files, one more than MAX_FILES lets
      // through.
      const names = Array.from({ length: 299 }, (_, i) => `./f${i}.js`);
      for (const name of names) site.set(name.replace('.', '/assets'), script(''));
      site.set('/assets/face-2.js', script(names.map((name) => `"${name}"`).join()));
    },
  },
])('the older build stays in force while $fault', async ({ deployBadly }) => {
  deploy('1');
  await report('1');
  deploy('2');
  deployBadly();
  await report('2');
  network = 'down';
  expect(await open('/')).toContain('index-1.js');
});

test('a page that is there before its script never opens white', async () => {
  deploy('1');
  await report('1');
  deploy('2');
  expect(await open('/?organize=1')).toContain('index-2.js');
  deploy('3');
  // The new page arrives, but its entry script comes back as HTML, so staysWhite turns the page
  // down. Build 2 was opened but never reported, hence the copy is still build 1.
  site.delete('/assets/index-3.js');
  expect(await open('/?organize=1')).toContain('index-1.js');
});

test('a build that was half deployed is kept a minute later', async () => {
  deploy('2');
  site.delete('/assets/face-2.js');
  await report('2');
  expect(await shell.readState()).toBeNull();
  deploy('2');
  // The failed attempt counts as well: a second report of build 2 within the 60 seconds would be
  // dropped. Exactly one minute is enough.
  vi.advanceTimersByTime(MINUTE);
  await report('2');
  expect((await shell.readState())?.cur.build).toBe('2');
});

test('two builds are kept, older files go', async () => {
  // The clock stands still here, yet no report is dropped, because the gap is counted for each
  // reported build separately.
  for (const build of ['1', '2', '3']) {
    deploy(build);
    await report(build);
  }
  const kept = [...stores.get('kvt-shell-assets')!.keys()].filter((path) => path.includes('index'));
  expect(kept).toEqual(['/assets/index-2.js', '/assets/index-3.js']);
});

test('pages from the copy start one look for news a minute; a page of the stored build none', async () => {
  deploy('1');
  await report('1');
  asked = [];
  // The stored build reported from the network ends in onShell without a request. Of the two
  // reports from the cache, the first asks for the version, finds nothing new and stops; the
  // second falls into the gap.
  await report('1');
  await report('1', 'cache');
  await report('1', 'cache');
  expect(asked).toEqual(['/version.json']);
  vi.advanceTimersByTime(MINUTE);
  await report('1', 'cache');
  expect(asked).toHaveLength(2);
});

test('a judge waits 5 s for a slow network, everybody else as long as it takes; a 503 is no page', async () => {
  deploy('1');
  await report('1');
  network = { slowMs: 6000 };
  // The judge's timer fires at 5000 ms, before the reply at 6000 ms. The organizer has no timer
  // and gets that reply; its script is already stored, so checking it costs no second slow
  // request.
  const [judge, organizer] = [open('/?judge=D4FT8B'), open('/?organize=1')];
  await vi.advanceTimersByTimeAsync(5000);
  expect(await judge).toContain('content="cache-slow"');
  await vi.advanceTimersByTimeAsync(1000);
  expect(await organizer).not.toContain('kvt-shell');

  network = 'up';
  site.set('/', { body: 'down for repairs', type: 'text/html', status: 503 });
  expect(await open('/')).toContain('index-1.js');
});

test('what counts as a file of the build', () => {
  // The image fails on its ending and "../e.js" on its prefix; the three accepted spellings all
  // come out below "/assets/".
  expect([...shell.chunkRefs('import"./a-1.js";x=["assets/b.css",`/assets/c.mjs`,"./d.png","../e.js"]')]).toEqual([
    '/assets/a-1.js',
    '/assets/b.css',
    '/assets/c.mjs',
  ]);
  expect([
    ...shell.assetsOf(`<script src="/assets/a.js"></script><link href='/assets/b.css'><img src="/assets/c.png?1">`),
  ]).toEqual(['/assets/a.js', '/assets/b.css']);
  const typed = (type: string) => new Response('', { headers: { 'content-type': type } });
  expect(shell.typeOk('/assets/a.js', typed('text/javascript'))).toBe(true);
  expect(shell.typeOk('/assets/a.js', typed('text/html'))).toBe(false);
  expect(shell.typeOk('/assets/a.woff2', typed('font/woff2'))).toBe(true);
  expect(shell.typeOk('/assets/a.txt', typed('text/plain'))).toBe(false);
});
