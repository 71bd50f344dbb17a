import { BUILD_ID } from '../config';
import { createListeners } from '../shared/createListeners';

const CHECK_GAP_MS = 60_000;
const ACTIVITY = ['focus', 'online', 'pointerdown', 'keydown'] as const;
const HAND = ['pointerdown', 'pointerup', 'keydown'] as const;
/** After this the hand is at rest. */
const REST_MS = 2000;

let newBuildId: string | null = null;
let isTold = false;
let rest: ReturnType<typeof setTimeout>;
let lastCheckAt = 0;
let installed = false;
let checking = false;
const { notify, subscribe } = createListeners();

/** The id of the build that the site serves now, when it isn't this page's own. */
export async function fetchNewBuildId(): Promise<string | null> {
  const reply = await fetch('/version.json', { cache: 'no-store' });
  if (!reply.ok) return null;
  const { id } = (await reply.json()) as { id?: unknown };
  return typeof id === 'string' && id && id !== BUILD_ID ? id : null;
}

/** The same address again, past every cache. */
export function reloadAs(buildId: string): void {
  const address = new URL(location.href);
  address.searchParams.set('v', buildId);
  location.replace(address);
}

export const isNewBuildAvailable = () => isTold;
export const reloadForNewBuild = () => reloadAs(newBuildId ?? String(Date.now()));

/** Watches for a new build from the first call on: at most one request a minute, only while somebody is at the page. */
export function subscribeNewBuild(listener: () => void): () => void {
  if (!installed) {
    installed = true;
    lastCheckAt = Date.now();
    document.addEventListener('visibilitychange', onActivity);
    for (const event of ACTIVITY) window.addEventListener(event, onActivity, { capture: true, passive: true });
  }
  return subscribe(listener);
}

function onActivity(): void {
  if (checking || document.hidden || Date.now() - lastCheckAt < CHECK_GAP_MS) return;
  lastCheckAt = Date.now();
  checking = true;
  fetchNewBuildId()
    .then((id) => id && stopAsking(id))
    // The next activity after a minute asks again.
    .catch(() => {})
    .finally(() => (checking = false));
}

function stopAsking(id: string): void {
  newBuildId = id;
  document.removeEventListener('visibilitychange', onActivity);
  for (const event of ACTIVITY) window.removeEventListener(event, onActivity, { capture: true });
  for (const event of HAND) window.addEventListener(event, tellAtRest, { capture: true, passive: true });
  tellAtRest();
}

/** The news moves the page down: between two taps, the second would land beside what it was meant for. */
function tellAtRest(): void {
  clearTimeout(rest);
  rest = setTimeout(() => {
    for (const event of HAND) window.removeEventListener(event, tellAtRest, { capture: true });
    isTold = true;
    notify();
  }, REST_MS);
}
