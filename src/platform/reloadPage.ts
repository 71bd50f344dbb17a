import { isInApp } from './isInApp';

const PATIENCE_MS = 5000;
let isAsking = false;

/**
 * Loads the page again once its site answers. Without a network the browser's error page would take the place of a page
 * that still works.
 */
export async function reloadPage(reload = () => location.reload()): Promise<void> {
  if (isAsking) return;
  isAsking = true;
  const answers = await siteAnswers();
  isAsking = false;
  if (answers) reload();
  else window.alert("Korvanta can't be reached right now, so this page stays as it is. Try again in a moment.");
}

/** Another page in this one's place, under the same condition. */
export function openPage(address: string, how: 'assign' | 'replace' = 'assign'): void {
  const open = () => location[how](address);
  // A judge's phone in the Android app has a copy of the page, for days without a network.
  if (isInApp && navigator.serviceWorker?.controller) open();
  else void reloadPage(open);
}

async function siteAnswers(): Promise<boolean> {
  try {
    return (await fetch('/version.json', { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE_MS) })).ok;
  } catch {
    return false;
  }
}
