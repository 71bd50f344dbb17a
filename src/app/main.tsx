import '../kit/style/page.css';
import { StrictMode, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { saveJudgeKey } from '../judge/channel/judgeCode';
import { isInApp } from '../platform/isInApp';
import { bridgeReady, isAndroidApp } from '../platform/nativeBridge';
import { installNativeHttp } from '../platform/nativeHttp';
import { deviceTexts } from '../platform/pageStorage';
import { ConsoleErrorBoundary } from './ConsoleErrorBoundary';
import { loadFace, MissingFace } from './loadFace';
import { reloadStaleBundle } from './reloadStaleBundle';

/*
 * Runs once, when the page loads: what has to happen before there is a screen, in this order. Whatever fails here is
 * passed over, because a page without its extras is worth more than none; only a missing root element ends it.
 */

const root = document.getElementById('root');
if (!root) throw new Error('Missing #root element');

// An early version kept teams there; nothing reads them any more.
deviceTexts.set('kvt_teams', null);
takeJudgeKey();
void startPage(root);

/** The key of a judge link goes into storage and out of the address, which people show around. A reload needs one of them. */
function takeJudgeKey(): void {
  const address = new URL(location.href);
  const [code, key] = [address.searchParams.get('judge'), address.searchParams.get('k')];
  if (code === null || key === null) return;
  if (code && !saveJudgeKey(code, key)) return;
  address.searchParams.delete('k');
  history.replaceState(history.state, '', address);
}

async function startPage(element: HTMLElement): Promise<void> {
  if (isInApp) await import('./startInApp').then(({ startInApp }) => startInApp()).catch(() => {});
  // A judge's phone goes on with the build that it has.
  if (!new URLSearchParams(location.search).has('judge')) void reloadStaleBundle();
  const screens = await loadScreens().catch((error: unknown) => <MissingFace error={error} />);
  createRoot(element).render(
    <StrictMode>
      <ConsoleErrorBoundary>{screens}</ConsoleErrorBoundary>
    </StrictMode>,
  );
  if (isAndroidApp()) {
    void import('../platform/nativeShell').then(({ initNativeShell }) => initNativeShell());
    void import('../backend/players/nativePush').then(({ initPushListeners }) => initPushListeners());
  }
  // It brings the backend's library with it, and the first screen goes first.
  setTimeout(() => void loadRoleTags(), 1000);
}

/** With the face, what only the Android app has: a browser downloads nothing of that. */
async function loadScreens(): Promise<ReactNode> {
  if (!('fromAsync' in Array)) await import('./helpOldBrowser');
  if (!isAndroidApp()) return loadFace();
  const [face, { AppUpdateGate }, { PushToast }] = await Promise.all([
    loadFace(),
    import('./AppUpdateGate'),
    import('./PushToast'),
    bridgeReady,
  ]);
  installNativeHttp();
  return (
    <>
      {face}
      <AppUpdateGate />
      <PushToast />
    </>
  );
}

async function loadRoleTags(): Promise<void> {
  try {
    const [{ listTagDefs }, { setCustomRoleTags }] = await Promise.all([
      import('../backend/communities/listTagDefs'),
      import('../kit/people/roleTagInfo'),
    ]);
    setCustomRoleTags(await listTagDefs());
  } catch {
    // The built-in tags stay.
  }
}
