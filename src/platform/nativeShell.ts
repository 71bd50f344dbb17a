import type { Style } from '@capacitor/status-bar';
import { backHandlers } from './backHandlers';
import { bridge, isAndroidApp } from './nativeBridge';

/** The status bar lies over the page in the app; the page begins below it. */
export function applyAppSafeArea(): void {
  const style = document.createElement('style');
  style.textContent = `
:root {
  --status-bar: max(env(safe-area-inset-top), 22px);
  --screen-height: calc(100dvh - var(--status-bar) - var(--home-bar));
}
body { background: var(--surface-page, #0b0e13); padding: var(--status-bar) 0 var(--home-bar); }
/* Nothing lies over what stands in there. */
#root { --status-bar: 0px; --home-bar: 0px; }`;
  document.head.append(style);
}

const ignoreFailure = () => {};

/** Makes the page behave as an app. The splash screen goes last, when there is something to see and Back works. */
export async function initNativeShell(): Promise<void> {
  if (!isAndroidApp()) return;
  await bridge.statusBar.setStyle({ style: 'DARK' as Style }).catch(ignoreFailure);
  await bridge.statusBar.setOverlaysWebView({ overlay: true }).catch(ignoreFailure);
  await bridge.app.addListener('backButton', ({ canGoBack }) => pressBack(canGoBack)).catch(ignoreFailure);
  await bridge.splashScreen.hide().catch(ignoreFailure);
}

function pressBack(canGoBack: boolean): void {
  const newest = backHandlers.at(-1);
  if (newest) newest();
  else if (canGoBack) history.back();
  else exitApp();
}

export function exitApp(): void {
  bridge.app.exitApp().catch(ignoreFailure);
}
