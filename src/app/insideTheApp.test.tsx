/*
 * Tests what the page does inside the phone's app, against a fake bridge: Back, the update gate,
 * links and push notices. The bridge, the user agent and the modules are set up once at the top,
 * in that order, and the tests share them. `app.fire` plays an event from the phone, and `called`
 * tells what the page has asked of it since the last look, emptying the log as it does.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeBridge } from '../../tests/kit/fakeBridge';

// The page looks for the app once, when its modules load.
const answers: Record<string, unknown> = { 'KvtPush.status': { configured: true }, 'StatusBar.setStyle': 'fails' };
const app = installFakeBridge(answers);
Object.defineProperty(navigator, 'userAgent', { value: 'Android KorvantaApp', configurable: true });
/**
 * Imported here and not above, because static imports run before any statement of this file: these
 * modules would look for the app before the fake is there.
 */
const { bridgeReady } = await import('../platform/nativeBridge');
await bridgeReady;
const { AppUpdateGate } = await import('./AppUpdateGate');
const { PushToast } = await import('./PushToast');
const { initPushListeners, setPushOpenHandler } = await import('../backend/players/nativePush');
const { pushBackHandler } = await import('../platform/backHandlers');
const { initNativeShell } = await import('../platform/nativeShell');
const { keepSiteLinksInApp } = await import('../platform/siteLinks');

await initNativeShell();
const setUp = called();

function called(): string[] {
  return app.calls.splice(0).map(([name]) => name);
}
const pressBack = (canGoBack: boolean) => act(async () => app.fire('App.backButton', { canGoBack }));

let historyBack: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  historyBack = vi.spyOn(history, 'back').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('the splash screen goes last, also when the status bar fails', () => {
  // `StatusBar.setStyle` is answered with a failure, yet the two calls after it are still made.
  expect(setUp).toEqual(['StatusBar.setStyle', 'StatusBar.setOverlaysWebView', 'SplashScreen.hide']);
});

test('Back runs the newest handler only; then it goes back; on the first page it leaves the app', async () => {
  const handled: string[] = [];
  const closePage = pushBackHandler(() => handled.push('page'));
  const closeDialog = pushBackHandler(() => handled.push('dialog'));
  await pressBack(true);
  closeDialog();
  await pressBack(true);
  closePage();
  // The first press reaches the dialog alone, the second, with the dialog closed, the page;
  // neither moves the history.
  expect([handled, historyBack.mock.calls.length]).toEqual([['dialog', 'page'], 0]);
  await pressBack(true);
  expect([historyBack.mock.calls.length, called()]).toEqual([1, []]);
  await pressBack(false);
  expect(called()).toEqual(['App.exitApp']);
});

// 3 is held and 4 is let through. 10 is there because, compared as text, it would sort before 4. A
// build that is no number or can't be read counts as too old.
test.each([
  { info: { build: '3' }, held: true },
  { info: { build: '4' }, held: false },
  { info: { build: '10' }, held: false },
  { info: { build: 'unknown' }, held: true },
  { info: 'fails', held: true },
])('an app that answers $info is held back: $held', async ({ info, held }) => {
  answers['App.getInfo'] = info;
  await act(async () => void render(<AppUpdateGate />));
  expect(screen.queryByRole('alertdialog', { name: 'Update Korvanta' }) !== null).toBe(held);
  expect(document.activeElement?.textContent === 'Download the update').toBe(held);
  // Drops what was asked while the gate rendered, so that only the answer to Back remains.
  called();
  await pressBack(true);
  expect(called()).toEqual(held ? ['App.exitApp'] : []);
});

test('links to the product’s own pages open in place once there is a network, others as ever', async () => {
  const assign = vi.spyOn(location, 'assign').mockImplementation(() => {});
  const alert = vi.fn();
  // The first request fails and the later ones are answered, so the same link can be tried without
  // and with a network.
  const ask = vi.fn(async () => new Response()).mockRejectedValueOnce(new Error('offline'));
  vi.stubGlobal('alert', alert);
  vi.stubGlobal('fetch', ask);
  keepSiteLinksInApp();
  // The test's own page must stay.
  document.body.addEventListener('click', (event) => event.preventDefault());
  render(
    <nav>
      <a href="/@ana">
        <b>Ana</b>
      </a>
      <a href="https://other.example/">Other</a>
    </nav>,
  );
  // Neither a click with Ctrl nor a link to another site may ask for the network. The name sits in
  // an element inside the link, so the link has to be found from there.
  fireEvent.click(screen.getByText('Ana'), { ctrlKey: true });
  fireEvent.click(screen.getByText('Other'));
  expect(ask).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('Ana'));
  await expect.poll(() => alert).toHaveBeenCalledOnce();
  expect(assign).not.toHaveBeenCalled();
  fireEvent.click(screen.getByText('Ana'));
  await expect.poll(() => assign.mock.calls).toEqual([[`${location.origin}/@ana`]]);
});

test('a push notice shows for 6 s, counted from the newest; a tap opens it, also before anybody can show it', async () => {
  await initPushListeners();
  render(<PushToast />);
  vi.useFakeTimers();
  const receive = (title: string) =>
    act(async () =>
      app.fire('PushNotifications.pushNotificationReceived', { title, data: { type: 'round', link: '/e/1' } }),
    );
  await receive('Round 1');
  await act(() => vi.advanceTimersByTimeAsync(2000));
  await receive('Round 2');
  // This is 2000 + 5999 = 7999 ms after the first notice, whose own 6 s would have ended at 6000;
  // the second has 1 ms left.
  await act(() => vi.advanceTimersByTimeAsync(5999));
  expect(screen.queryByText('Round 1')).toBeNull();
  fireEvent.click(screen.getByText('Round 2'));
  await act(() => vi.advanceTimersByTimeAsync(0));
  const open = vi.fn();
  // Nobody could open the notice when it was tapped, so the tap must have been kept until now.
  setPushOpenHandler(open);
  await vi.advanceTimersByTimeAsync(0);
  expect(open.mock.calls).toEqual([[{ type: 'round', link: '/e/1', id: null }]]);
});

test('a push notice that is tapped while judging doesn’t open afterwards', async () => {
  vi.useFakeTimers();
  const open = vi.fn();
  const tap = () =>
    app.fire('PushNotifications.pushNotificationActionPerformed', { notification: { data: { type: 'round' } } });
  const comeToApp = async () => {
    const leaveApp = setPushOpenHandler(open);
    await vi.advanceTimersByTimeAsync(0);
    leaveApp();
  };
  await comeToApp();
  history.replaceState(null, '', '/?judge=D4FT8B');
  tap();
  // The address is plain again before the handler comes, so whether somebody was judging has to be
  // settled at the tap.
  history.replaceState(null, '', '/');
  await comeToApp();
  expect(open).not.toHaveBeenCalled();
  tap();
  await comeToApp();
  expect(open).toHaveBeenCalledOnce();
});
