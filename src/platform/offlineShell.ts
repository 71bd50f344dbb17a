import { BUILD_ID } from '../config';
import { tabTexts } from './pageStorage';

/*
 * The page's side of the offline shell (src/workers/appSw.ts): a judge's phone in the app keeps a verified copy of the
 * page, so that judging starts without internet. On every other device of the app no worker may stay behind, and a
 * browser is left alone.
 */

export const SHELL_ENABLED = true;

const WORKER = '/app-sw.js';

export type ShellMode = 'none' | 'shell' | 'purge';

export function shellMode(device: {
  inApp: boolean;
  swSupported: boolean;
  enabled: boolean;
  judgeDevice: boolean;
}): ShellMode {
  if (!device.inApp || !device.swSupported) return 'none';
  return device.enabled && device.judgeDevice ? 'shell' : 'purge';
}

let registered = false;
/** Two applications of one page must not overlap: one could remove the worker that the other registers. */
let chain: Promise<void> = Promise.resolve();

export function applyShellMode(mode: ShellMode): void {
  if (mode === 'none' || !('serviceWorker' in navigator)) return;
  chain = chain.then(() => apply(mode)).catch(() => {});
}

async function apply(mode: ShellMode): Promise<void> {
  const keep = mode === 'shell';
  const workers = await navigator.serviceWorker.getRegistrations().catch(() => []);
  const strangers = workers.filter(({ active, waiting, installing }) => {
    const script = (active ?? waiting ?? installing)?.scriptURL ?? '';
    return !(keep && script.endsWith(WORKER));
  });
  await Promise.allSettled(strangers.map((worker) => worker.unregister()));

  if ('caches' in window) {
    const names = await caches.keys().catch(() => []);
    const stale = names.filter((name) => !(keep && name.startsWith('kvt-shell-')));
    await Promise.allSettled(stale.map((name) => caches.delete(name)));
  }

  if (!keep || registered) return;
  registered = true;
  try {
    await navigator.serviceWorker.register(WORKER, { scope: '/', updateViaCache: 'none' });
    announceShellBuild();
  } catch {
    registered = false;
  }
}

/** Tells the worker which build this page is, now and whenever there may be news for it. */
export function announceShellBuild(): void {
  const post = () => {
    const report = { t: 'shell', build: BUILD_ID, from: shellServedFrom() ? 'cache' : 'net' };
    navigator.serviceWorker.controller?.postMessage(report);
  };
  post();
  navigator.serviceWorker.addEventListener('controllerchange', post);
  window.addEventListener('online', post);
  document.addEventListener('visibilitychange', () => document.visibilityState === 'visible' && post());
}

/** Why this document came from the device's copy: the network failed, or it was slow. Null: it came from the site. */
export function shellServedFrom(): 'fail' | 'slow' | null {
  const mark = document.querySelector('meta[name="kvt-shell"]')?.getAttribute('content');
  return mark === 'cache' ? 'fail' : mark === 'cache-slow' ? 'slow' : null;
}

/** Answers once a tab: a reload is no fresh start. */
export function isFirstBootOfTab(): boolean {
  const first = tabTexts.get('kvt_booted') !== '1';
  return tabTexts.set('kvt_booted', '1') && first;
}
