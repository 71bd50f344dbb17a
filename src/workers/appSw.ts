import type { WorkerScope } from './workerScope';

/*
 * The offline shell of judges' phones in the Android app. It keeps a copy of the live build, checked file by file, and
 * answers the app's page loads from it when the network fails, or when a judge would have to wait for it. A copy becomes
 * current only when it is whole, so a half-deployed site never leaves a white page behind.
 *
 * This file must never leave the site: an installed worker that can't be updated serves its old copy for ever. To retire
 * the shell, set SHELL_ON to false here and SHELL_ENABLED in platform/offlineShell.ts.
 */

const SHELL_ON = true as boolean;
const NAV_TIMEOUT_MS = 5000;
const REFRESH_GAP_MS = 60_000;
const MAX_FILES = 300;
const FETCH_TIMEOUT_MS = 12_000;

const META = 'kvt-shell-meta';
const ASSETS = 'kvt-shell-assets';
const STATE_KEY = '/__kvt_shell__/state';
const DOC_PREFIX = '/__kvt_shell__/doc/';
/** The images beside "/assets/" that the judge's screen shows. */
const SMALL = ['/korvanta-mark.png', '/pwa-192.png'];

/** Tells a page that it came from the copy: the network failed, or it was too slow. */
const MARKER = '<meta name="kvt-shell" content="cache">';
const MARKER_SLOW = '<meta name="kvt-shell" content="cache-slow">';

type StoredBuild = { build: string; files: string[]; at: number };
type ShellState = { cur: StoredBuild; prev: StoredBuild | null };

const worker = self as unknown as WorkerScope;
const docKey = (build: string) => DOC_PREFIX + encodeURIComponent(build);
const isScript = (path: string) => /\.m?js$/.test(path);

let refreshing: Promise<void> | null = null;
const lastRefreshAt = new Map<string, number>();

worker.addEventListener('install', () => void worker.skipWaiting());
worker.addEventListener('activate', (event) => event.waitUntil(SHELL_ON ? takeOver() : retire()));
worker.addEventListener('message', (event) => {
  const report = event.data as { t?: unknown; build?: unknown; from?: unknown } | null;
  if (!SHELL_ON || report?.t !== 'shell' || typeof report.build !== 'string') return;
  event.waitUntil(onShell(report.build, report.from === 'cache').catch(() => {}));
});
worker.addEventListener('fetch', (event) => {
  const reply = route(event.request);
  if (reply) event.respondWith(reply);
});

async function deleteCaches(unwanted: (name: string) => boolean): Promise<void> {
  const names = (await caches.keys()).filter((name) => name.startsWith('kvt-shell-') && unwanted(name));
  await Promise.all(names.map((name) => caches.delete(name)));
}

/** Without any network work: until this ends, the browser holds back every request of the pages it claims. */
async function takeOver(): Promise<void> {
  await deleteCaches((name) => name !== META && name !== ASSETS);
  await worker.clients.claim();
}

async function retire(): Promise<void> {
  await deleteCaches(() => true);
  await worker.registration.unregister();
}

/* ---- Answering the page ---- */

/** Null leaves the request to the browser. */
function route(request: Request): Promise<Response> | null {
  if (!SHELL_ON || request.method !== 'GET') return null;
  const url = new URL(request.url);
  if (url.origin !== worker.location.origin) return null;
  if (request.mode === 'navigate') return navigate(request, url);
  if (url.pathname.startsWith('/assets/')) return asset(request, url);
  return SMALL.includes(url.pathname) ? small(request, url) : null;
}

async function navigate(request: Request, url: URL): Promise<Response> {
  // A judge must not wait, and the app always opens the bare "/". Everybody else would rather have the newest build.
  const fast = url.searchParams.has('judge') || (url.pathname === '/' && url.search === '');
  const network = fetch(request);
  // Whether it failed is asked only after the copy was read.
  network.catch(() => {});
  const page = await storedShell()
    .then((reply) => reply?.text())
    .catch(() => undefined);
  if (page === undefined) return network;

  return new Promise((answer) => {
    const slow = () => answer(htmlReply(page.replace(MARKER, MARKER_SLOW)));
    const timer = fast ? setTimeout(slow, NAV_TIMEOUT_MS) : undefined;
    void network
      .then(async (reply) => (reply.status >= 500 || (await staysWhite(reply)) ? htmlReply(page) : reply))
      .catch(() => htmlReply(page))
      .then((reply) => {
        clearTimeout(timer);
        answer(reply);
      });
  });
}

/** While a new build is copied to the site, its page may be there before the files that it starts with. */
async function staysWhite(reply: Response): Promise<boolean> {
  if (!reply.ok) return false;
  const assets = await caches.open(ASSETS);
  const files = [...assetsOf(await reply.clone().text())].map((path) => fetchFile(assets, path));
  // A slow network is no missing file.
  return (await Promise.allSettled(files)).some((file) => file.status === 'fulfilled' && file.value === null);
}

const htmlReply = (html: string) => new Response(html, { headers: { 'content-type': 'text/html; charset=utf-8' } });

/** A file under "/assets/" never changes under its name. */
async function asset(request: Request, { pathname }: URL): Promise<Response> {
  const known = await (await caches.open(ASSETS)).match(pathname).catch(() => undefined);
  return known ?? fetchAndKeep(request, pathname);
}

async function small(request: Request, { pathname }: URL): Promise<Response> {
  try {
    return await fetchAndKeep(request, pathname);
  } catch (error) {
    const known = await (await caches.open(ASSETS)).match(pathname);
    if (known) return known;
    throw error;
  }
}

async function fetchAndKeep(request: Request, path: string): Promise<Response> {
  const reply = await fetch(request);
  if (typeOk(path, reply)) {
    const copy = reply.clone();
    const cache = await caches.open(ASSETS).catch(() => null);
    await cache?.put(path, copy).catch(() => {});
  }
  return reply;
}

/** The site answers a missing file with its page and status 200: such a reply must never be kept as that file. */
function typeOk(path: string, reply: Response | undefined): boolean {
  if (!reply?.ok || (reply.type && reply.type !== 'basic' && reply.type !== 'default')) return false;
  const type = (reply.headers.get('content-type') ?? '').toLowerCase();
  if (type.includes('text/html')) return false;
  if (isScript(path)) return type.includes('javascript');
  if (path.endsWith('.css')) return type.includes('text/css');
  if (/\.(png|jpe?g|webp|gif|svg|ico)$/.test(path)) return type.startsWith('image/');
  return /\.(woff2?|ttf|otf)$/.test(path) && /font|octet-stream/.test(type);
}

/* ---- Keeping the copy ---- */

async function readState(): Promise<ShellState | null> {
  try {
    const stored = await (await caches.open(META)).match(STATE_KEY);
    const state = (await stored?.json()) as ShellState | undefined;
    return typeof state?.cur?.build === 'string' ? state : null;
  } catch {
    return null;
  }
}

async function storedShell(): Promise<Response | undefined> {
  const state = await readState();
  return state ? (await caches.open(META)).match(docKey(state.cur.build)) : undefined;
}

/** A page reported its build. One that the network served and that is stored already needs nothing. */
async function onShell(build: string, fromCache: boolean): Promise<void> {
  if (!fromCache && (await readState())?.cur.build === build) return;
  await refresh(false, fromCache ? 'cache' : `net:${build}`);
}

async function refresh(force: boolean, reason = 'activate'): Promise<void> {
  if (refreshing) return refreshing;
  if (!force && Date.now() - (lastRefreshAt.get(reason) ?? -Infinity) < REFRESH_GAP_MS) return;
  lastRefreshAt.set(reason, Date.now());
  refreshing = adoptLive().finally(() => (refreshing = null));
  return refreshing;
}

/** Copies the live build. It leaves early, with the older copy in force, as soon as something doesn't fit together. */
async function adoptLive(): Promise<void> {
  const id = await liveBuildId();
  const state = await readState();
  if (!id || state?.cur.build === id) return;

  const reply = await get(`/?v=${encodeURIComponent(id)}`, 'no-store');
  if (!reply.ok || !reply.headers.get('content-type')?.includes('text/html')) return;
  const page = await reply.text();
  const files = assetsOf(page);
  if (![...files].some(isScript)) return;

  const assets = await caches.open(ASSETS);
  let carriesId = false;
  // The set grows while it is walked: a script names further files.
  for (const path of files) {
    if (files.size > MAX_FILES) return;
    const file = await fetchFile(assets, path);
    if (!file) return;
    if (!isScript(path)) continue;
    const text = await file.text();
    carriesId ||= [`"${id}"`, `'${id}'`, `\`${id}\``].some((quoted) => text.includes(quoted));
    for (const found of chunkRefs(text)) files.add(found);
  }
  // The page is of another build than the id: the site changed between the two requests.
  if (!carriesId) return;
  for (const path of SMALL) await fetchFile(assets, path).catch(() => null);

  const meta = await caches.open(META);
  const prev = state?.cur ?? null;
  const next: ShellState = { cur: { build: id, files: [...files], at: Date.now() }, prev };
  await meta.put(docKey(id), htmlReply(markShell(page)));
  await meta.put(STATE_KEY, Response.json(next));

  const docs = [docKey(id), prev && docKey(prev.build)];
  await prune(meta, (path) => path.startsWith(DOC_PREFIX) && !docs.includes(path));
  const kept = new Set([...files, ...(Array.isArray(prev?.files) ? prev.files : []), ...SMALL]);
  await prune(assets, (path) => !kept.has(path));
}

async function liveBuildId(): Promise<string> {
  try {
    const reply = await get('/version.json', 'no-store');
    const { id } = reply.ok ? ((await reply.json()) as { id?: unknown }) : {};
    return typeof id === 'string' || typeof id === 'number' ? String(id) : '';
  } catch {
    return '';
  }
}

async function prune(cache: Cache, unwanted: (path: string) => boolean): Promise<void> {
  for (const request of await cache.keys()) {
    if (unwanted(new URL(request.url).pathname)) await cache.delete(request);
  }
}

/** A request that hangs on a lossy network ends, the reading of its body included. */
function deadline(): AbortSignal {
  const controller = new AbortController();
  setTimeout(() => controller.abort(), FETCH_TIMEOUT_MS);
  return controller.signal;
}

const get = (path: string, cache: RequestCache = 'default') =>
  fetch(path, { cache, credentials: 'same-origin', signal: deadline() });

async function fetchFile(cache: Cache, path: string): Promise<Response | null> {
  const known = await cache.match(path);
  if (known) return known;
  const reply = await get(path);
  if (!typeOk(path, reply)) return null;
  await cache.put(path, reply.clone());
  return reply;
}

/** The files that a built script names: "./other.js" beside it, "assets/other.css" in its preload lists. */
function chunkRefs(script: string): Set<string> {
  const names = script.matchAll(/["'`](?:\.\/|\/?assets\/)([\w.-]+\.(?:m?js|css))["'`]/g);
  return new Set(Array.from(names, ([, name]) => `/assets/${name}`));
}

function assetsOf(page: string): Set<string> {
  return new Set(Array.from(page.matchAll(/\b(?:src|href)=(["'])(\/assets\/[^"'?#]+)\1/g), ([, , path]) => path!));
}

function markShell(page: string): string {
  const marked = page.replace(/<head(\s[^>]*)?>/i, (head) => head + MARKER);
  return marked === page ? MARKER + page : marked;
}

/** For whoever looks into a phone's worker, and for its tests. */
Object.assign(self, {
  __kvtShell: { chunkRefs, assetsOf, typeOk, markShell, readState, refresh, FETCH_TIMEOUT_MS },
});
