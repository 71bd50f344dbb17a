import '../kit/style/page.css';
import { StrictMode, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { saveJudgeKey } from '../judge/channel/judgeCode';
import { hasJudgeSession, isJudgeDevice, markJudgeDevice, shouldResumeJudging } from '../judge/channel/judgeSession';
import { probeLocalHub } from '../judge/channel/lanAddress';
import { isInApp } from '../platform/isInApp';
import { bridgeReady, isAndroidApp } from '../platform/nativeBridge';
import { installNativeHttp } from '../platform/nativeHttp';
import { applyAppSafeArea, initNativeShell } from '../platform/nativeShell';
import { applyShellMode, isFirstBootOfTab, SHELL_ENABLED, shellMode, shellServedFrom } from '../platform/offlineShell';
import { deviceTexts } from '../platform/pageStorage';
import { keepSiteLinksInApp } from '../platform/siteLinks';
import { ConsoleErrorBoundary } from './ConsoleErrorBoundary';
import { loadFace, MissingFace } from './loadFace';
import { reloadStaleBundle } from './reloadStaleBundle';

/*
 * Runs once, when the page loads: what has to happen before there is a screen, in this order. Whatever fails here is
 * passed over, because a page without its extras is worth more than none; only a missing root element ends it.
 */

const root = document.getElementById('root');
if (!root) throw new Error('Missing #root element');

const query = new URLSearchParams(location.search);
const judgeLink = query.has('judge');

keepSiteLinksInApp();
applyAppSafeArea();

if (isInApp) {
  if (judgeLink) markJudgeDevice();
  const swSupported = 'serviceWorker' in navigator;
  applyShellMode(shellMode({ inApp: true, swSupported, enabled: SHELL_ENABLED, judgeDevice: isJudgeDevice() }));
}

// An early version kept teams there; nothing reads them any more.
deviceTexts.set('kvt_teams', null);

const judgeColdStart = shouldResumeJudging({
  inApp: isInApp,
  coldStart: isInApp && isFirstBootOfTab() && location.pathname === '/' && location.search === '',
  served: shellServedFrom(),
  offline: !navigator.onLine,
  judgeResume: hasJudgeSession(),
  judgeLink,
});
/** Judging opens without waiting for anything outside the phone. */
const judging = judgeLink || judgeColdStart;

if (!judging) void reloadStaleBundle();
takeJudgeKey();
void startApp(root);

/** The key of a judge link goes into storage and out of the address, which people show around. A reload needs one of them. */
function takeJudgeKey(): void {
  const key = query.get('k');
  if (!judgeLink || key === null) return;
  const code = query.get('judge');
  if (code && !saveJudgeKey(code, key)) return;
  const address = new URL(location.href);
  address.searchParams.delete('k');
  history.replaceState(history.state, '', address);
}

async function startApp(element: HTMLElement): Promise<void> {
  const [screens] = await Promise.all([
    loadScreens().catch((error: unknown) => <MissingFace error={error} />),
    judging || probeLocalHub(),
  ]);
  createRoot(element).render(
    <StrictMode>
      <ConsoleErrorBoundary>{screens}</ConsoleErrorBoundary>
    </StrictMode>,
  );
  void initNativeShell();
  if (isAndroidApp()) void import('../backend/players/nativePush').then(({ initPushListeners }) => initPushListeners());
  // It brings the backend's library with it, and the first screen goes first.
  setTimeout(() => void loadRoleTags(), 1000);
}

/** With the face, what only the Android app has: a browser downloads nothing of that. */
async function loadScreens(): Promise<ReactNode> {
  if (!isAndroidApp()) return loadFace(judgeColdStart);
  const [face, { AppUpdateGate }, { PushToast }] = await Promise.all([
    loadFace(judgeColdStart),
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
