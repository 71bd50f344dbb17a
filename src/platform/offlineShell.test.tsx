/*
 * Checks which mode a device gets for its offline shell, and what applying a mode leaves behind.
 * Workers, caches and registrations are plain variables behind faked browser objects, so each test
 * applies a mode, lets the promises run and compares what is left.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { applyShellMode, shellMode, shellServedFrom } from './offlineShell';

const ORIGIN = 'https://console.example';

let workers: string[];
let cacheNames: string[];
let registrations: number;
let posted: unknown[];

beforeEach(() => {
  workers = ['/app-sw.js', '/sw.js'];
  cacheNames = ['kvt-shell-assets', 'workbox-precache'];
  [registrations, posted] = [0, []];
  const container = Object.assign(new EventTarget(), {
    controller: { postMessage: (report: unknown) => posted.push(report) },
    getRegistrations: async () =>
      workers.map((path) => ({
        active: { scriptURL: ORIGIN + path },
        unregister: async () => (workers = workers.filter((other) => other !== path)),
      })),
    register: async () => registrations++,
  });
  // Defined anew before each test; without `configurable` the second definition would throw.
  Object.defineProperty(navigator, 'serviceWorker', { value: container, configurable: true });
  vi.stubGlobal('caches', {
    keys: async () => cacheNames,
    delete: async (gone: string) => (cacheNames = cacheNames.filter((name) => name !== gone)),
  });
});

/**
 * The fakes answer without timers, so one turn of the timer queue lets their promise chains run
 * out first.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

// The judge's device matters only in the app with worker support: there it decides between `shell`
// and `purge`, while lacking either gives `none`.
test.each([
  { inApp: false, swSupported: true, judgeDevice: true, mode: 'none' },
  { inApp: true, swSupported: false, judgeDevice: true, mode: 'none' },
  { inApp: true, swSupported: true, judgeDevice: true, mode: 'shell' },
  { inApp: true, swSupported: true, judgeDevice: false, mode: 'purge' },
])('$mode: in the app $inApp, judges $judgeDevice', ({ mode, ...device }) => {
  expect(shellMode({ enabled: true, ...device })).toBe(mode);
});

test('a device that never judged keeps no worker and no cache', async () => {
  applyShellMode('purge');
  await settled();
  expect([workers, cacheNames, registrations]).toEqual([[], [], 0]);
});

test('a judge’s device keeps the shell alone, registers it once and reports the page to it', async () => {
  document.head.innerHTML = '<meta name="kvt-shell" content="cache-slow">';
  expect(shellServedFrom()).toBe('slow');
  applyShellMode('shell');
  // Applied twice on purpose: the count of registrations must still be 1.
  applyShellMode('shell');
  await settled();
  expect([workers, cacheNames, registrations]).toEqual([['/app-sw.js'], ['kvt-shell-assets'], 1]);
  navigator.serviceWorker.dispatchEvent(new Event('controllerchange'));
  // Two reports in all once the controller has changed; only the first one's content is pinned
  // down.
  expect(posted).toEqual([expect.objectContaining({ t: 'shell', from: 'cache' }), expect.anything()]);
});
