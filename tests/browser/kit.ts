import { execFile, spawn, type ChildProcess } from 'node:child_process';
import { accessSync, constants, mkdtempSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { promisify } from 'node:util';
import { createClient } from '@supabase/supabase-js';
import { chromium, type Browser, type BrowserContext, type Page } from 'playwright-core';
import ws from 'ws';
import { HANDLE_LOGIN_DOMAIN } from '../../src/config';

export type Account = { username: string; password: string };
export type Korvanta = {
  address: string;
  /** The account that the first start printed. */
  administrator: Account;
  /** Ends the process as Ctrl-C does, or as a power cut does. */
  stop: (signal?: 'SIGINT' | 'SIGKILL') => Promise<void>;
  /** The same port and data again. */
  start: () => Promise<void>;
  /** For good, with its data. */
  end: () => Promise<void>;
  /** What it takes now, in megabytes. */
  memory: () => Promise<number>;
};

/** The real process of `npm start`, with a port and a data folder of its own. */
export async function startKorvanta({ demo = false } = {}): Promise<Korvanta> {
  const port = await freePort();
  const dataFolder = mkdtempSync(join(tmpdir(), 'korvanta-'));
  let server: ChildProcess;
  let output = '';

  const start = async () => {
    ({ server, output } = await run(port, dataFolder, demo));
  };
  const stop = (signal: 'SIGINT' | 'SIGKILL' = 'SIGINT') =>
    new Promise<void>((resolve) => {
      server.once('exit', () => resolve());
      server.kill(signal);
    });

  const end = async () => {
    await stop();
    rmSync(dataFolder, { recursive: true, force: true });
  };

  const memory = async () => {
    const { stdout } = await promisify(execFile)('ps', ['-o', 'rss=', '-p', String(server.pid)]);
    return Number(stdout) / 1000;
  };

  await start();
  const [, username, password] = /Sign in as "(.+?)" with the password "(.+?)"/.exec(output) ?? [];
  if (!username || !password) throw new Error(`No account was printed:\n${output}`);
  return { address: `http://localhost:${port}`, administrator: { username, password }, start, stop, end, memory };
}

function run(port: number, dataFolder: string, demo: boolean): Promise<{ server: ChildProcess; output: string }> {
  const server = spawn('node', ['scripts/start.mjs', ...(demo ? ['--demo'] : [])], {
    env: { ...process.env, PORT: String(port), DATA_DIR: dataFolder },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  return new Promise((resolve, reject) => {
    let output = '';
    const read = (text: Buffer) => {
      output += text.toString();
      if (output.includes('Ctrl-C ends it')) resolve({ server, output });
    };
    server.stdout.on('data', read);
    server.stderr.on('data', read);
    server.once('exit', (code) => reject(new Error(`Korvanta ended with code ${code}:\n${output}`)));
  });
}

const FIRST_PORT = 20_000;

/**
 * A port that stays free while Korvanta is away. It lies below those that the system hands out by itself, and its
 * neighbour is held as long as this process lives: that keeps the other tests away.
 */
export async function freePort(): Promise<number> {
  let port = FIRST_PORT;
  while (!(await hold(port + 1)) || !(await isFree(port))) port += 2;
  return port;
}

const hold = (port: number): Promise<Server | null> =>
  new Promise((resolve) => {
    const server = createServer().unref();
    server.once('error', () => resolve(null)).listen(port, () => resolve(server));
  });

async function isFree(port: number): Promise<boolean> {
  const server = await hold(port);
  server?.close();
  return server !== null;
}

/** Laptops and phones look for news every 15 or 20 s, and on a busy machine each step takes its time. */
const PATIENCE_MS = 60_000;

/**
 * Behind the address bar of every window Chromium loads two pages of its own, which keep a processor busier than the
 * page under test. This list replaces the one that Playwright gives, so what matters here of that one stands in it too.
 */
const SWITCHED_OFF = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'HttpsUpgrades',
  'PaintHolding',
  'AimEnabled',
  'PreconnectToSearch',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
];
const launchOptions = () => ({
  executablePath: findChromium(),
  args: [`--disable-features=${SWITCHED_OFF.join()}`],
});

/** Chromium as this machine has it; nothing is downloaded. */
export async function openBrowser(): Promise<Browser> {
  const browser = await chromium.launch(launchOptions());
  return browser.on('context', (context) => context.setDefaultTimeout(PATIENCE_MS));
}

/** What Safari 15 and Chrome 109 have and what they lack differs: here all of it is missing. */
export const makeOld = (browser: BrowserContext) =>
  browser.addInitScript(() => {
    const missing: [object, string[]][] = [
      [Array.prototype, ['toSorted', 'toReversed', 'findLast', 'findLastIndex', 'at']],
      [String.prototype, ['at']],
      [Array, ['fromAsync']],
      [Object, ['hasOwn']],
      [AbortSignal, ['timeout']],
      [Response, ['json']],
      [window, ['structuredClone']],
    ];
    for (const [owner, names] of missing) for (const name of names) Reflect.deleteProperty(owner, name);
  });

/** A browser that keeps its storage in a folder, as a person's does. */
export async function openBrowserProfile(folder: string): Promise<BrowserContext> {
  const profile = await chromium.launchPersistentContext(folder, launchOptions());
  profile.setDefaultTimeout(PATIENCE_MS);
  return profile;
}

/** Without a goodbye, as when the battery is empty. */
export async function killBrowser(profile: BrowserContext): Promise<void> {
  const closed = new Promise((resolve) => profile.once('close', resolve));
  const devtools = await profile.browser()!.newBrowserCDPSession();
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo');
  process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL');
  await closed;
}

/** Every op that this device has stored, in records and journals. */
export const storedOps = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<string>((resolve) => {
        const open = indexedDB.open('keyval-store');
        open.onsuccess = () => {
          const all = open.result.transaction('keyval').objectStore('keyval').getAll();
          all.onsuccess = () => resolve(JSON.stringify(all.result));
        };
      }),
  );

export function findChromium(): string {
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const places = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => names.map((name) => join(folder, name)));
  const found = places.find((path) => {
    try {
      accessSync(path, constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
  if (!found) throw new Error('The browser tests need Chromium on the PATH.');
  return found;
}

export async function signIn(page: Page, { username, password }: Account): Promise<void> {
  await page.getByLabel('Email or username').fill(username);
  await page.getByLabel('Password').fill(password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await page.getByRole('button', { name: 'Sign out' }).waitFor();
}

/** The players' app, on a phone of the player's own. */
export async function openPlayerApp(
  browser: Browser,
  address: string,
  { username, password }: Account,
  phone?: BrowserContext,
): Promise<Page> {
  phone ??= await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const page = await phone.newPage();
  await page.goto(`${address}/?shell=1`);
  await page.getByLabel('Email or username').fill(username);
  await page.getByLabel('Password').fill(password);
  await page.getByRole('button', { name: 'Sign in', exact: true }).click();
  await page.getByRole('heading', { name: /^Hi, / }).waitFor();
  return page;
}

export const openAppTab = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Main' }).getByRole('button', { name }).click();

async function connect(address: string) {
  const key = /"korvanta-backend" content="(.+?)"/.exec(await (await fetch(address)).text())![1]!;
  return createClient(address, key, { realtime: { transport: ws as never } });
}

/** A new player with this handle, as their own program would be signed in. */
export async function signUpPlayer(address: string, handle: string, name = handle) {
  const client = await connect(address);
  const account: Account = { username: `${handle}@players.test`, password: `${handle} plays here` };
  const { error } = await client.auth.signUp({ email: account.username, password: account.password });
  if (error) throw error;
  const none = { p_tagline: '', p_avatar_url: '', p_banner_url: '', p_aura_color: '', p_signature_combo: '' };
  const profile = { p_handle: handle, p_display_name: name, ...none, p_signature_bey: null };
  const made = await client.rpc('upsert_my_player_account', profile);
  if (made.error) throw made.error;
  return Object.assign(client, { account });
}

/** The backend as the account's own program would read it, without any page. */
export async function openBackend(address: string, { username, password }: Account) {
  const client = await connect(address);
  const email = `${username}@${HANDLE_LOGIN_DOMAIN}`;
  const { data, error } = await client.auth.signInWithPassword({ email, password });
  if (error) throw error;
  return Object.assign(client, { userId: data.user.id, token: data.session.access_token });
}

/** When it is done, this laptop and the backend know the same. */
export async function sync(desk: Page): Promise<void> {
  await press(desk, 'Sync');
  await desk.getByText('Saved ✓').waitFor();
}

export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();
