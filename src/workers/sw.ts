import type { WorkerScope } from './workerScope';

/*
 * Old installs of the web page registered a worker under this name. They get this one with their next update check; it
 * removes itself and whatever was cached. The file must stay on the site for as long as such installs may exist.
 */

const worker = self as unknown as WorkerScope;

worker.addEventListener('install', () => void worker.skipWaiting());
worker.addEventListener('activate', (event) => event.waitUntil(removeEverything()));

async function removeEverything(): Promise<void> {
  await worker.registration.unregister().catch(() => false);
  const names = await caches.keys().catch(() => []);
  await Promise.allSettled(names.map((name) => caches.delete(name)));
}
