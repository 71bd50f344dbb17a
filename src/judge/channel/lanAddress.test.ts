/*
 * Checks which addresses a page accepts for the hub and what it remembers of them. Host names are
 * tested first by themselves, then through the page address that leads to a socket, and last
 * through the probe that stores a hub for the tab. Location, tab storage and fetch are stubbed for
 * the tests that need them and restored after each.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isLocalhostName, isPrivateHost, lanSocketUrl } from './lanAddress';
import { probeLocalHub } from './probeLocalHub';

/**
 * A `URL` can stand in for `location` because the code reads just its parts, such as `search` and
 * `host`. The returned map shows what the tab has kept.
 */
function openPage(address: string): Map<string, string> {
  const tab = new Map<string, string>();
  vi.stubGlobal('location', new URL(address));
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => tab.get(key) ?? null,
    setItem: (key: string, value: string) => tab.set(key, value),
    removeItem: (key: string) => tab.delete(key),
  });
  return tab;
}

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['localhost', true],
  ['[::1]', true],
  ['fd12:3456::1', true],
  ['10.0.0.7', true],
  ['172.31.255.255', true],
  ['172.32.0.1', false],
  ['192.169.0.1', false],
  ['10.0.0.7.evil.example', false],
])('the private host %s: %s', (host, expected) => expect(isPrivateHost(host)).toBe(expected));

// An address with a slash or hash is no plain host and gives null. Judged by its ending alone,
// "evil.example/.localhost" would pass, though a socket would go to evil.example.
test.each([
  ['localhost:7890', true],
  ['app.localhost', true],
  ['[::1]:7890', true],
  ['127.0.0.2:80', true],
  ['192.168.1.20:7890', false],
  ['evil.example/.localhost', false],
  ['evil.example#.localhost', false],
])('this machine itself, %s: %s', (address, expected) => expect(isLocalhostName(address)).toBe(expected));

test.each([
  { page: 'http://192.168.1.20:7890/', socket: 'ws://192.168.1.20:7890', because: 'the hub serves the page' },
  { page: 'http://desk.example/?lan=192.168.1.20:7890', socket: 'ws://192.168.1.20:7890', because: 'http may' },
  { page: 'https://desk.example/?lan=192.168.1.20:7890', socket: null, because: 'https may not' },
  { page: 'https://desk.example/?lan=localhost:7890', socket: 'ws://localhost:7890', because: 'its own machine' },
  { page: 'http://desk.example/?lan=evil.example:7890', socket: null, because: 'a stranger would get the keys' },
])('$page has the socket $socket: $because', ({ page, socket }) => {
  openPage(page);
  expect(lanSocketUrl()).toBe(socket);
});

// Fetch fails in every row, so a hub can come only from the parameter. A refused address writes
// nothing to the tab.
test.each([
  { hub: '?hub=1', kept: 'localhost:7890' },
  { hub: '?hub=192.168.1.20:7890', kept: '192.168.1.20:7890' },
  { hub: '?hub=evil.example:7890', kept: undefined },
  { hub: '', kept: undefined },
])('the hub of "$hub" is $kept', async ({ hub, kept }) => {
  const tab = openPage(`https://desk.example/${hub}`);
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  expect(await probeLocalHub()).toBe(kept !== undefined);
  expect(tab.get('kvt_hub')).toBe(kept);
});

test('a hub on this machine is found and remembered; another program on its port is none', async () => {
  const tab = openPage('https://desk.example/');
  vi.stubGlobal('fetch', async () => Response.json({ hello: 'world' }));
  expect(await probeLocalHub()).toBe(false);
  vi.stubGlobal('fetch', async () => Response.json({ ips: ['192.168.1.20'], port: 7890, lp: 1 }));
  expect(await probeLocalHub()).toBe(true);
  expect(tab.get('kvt_hub')).toBe('localhost:7890');
});
