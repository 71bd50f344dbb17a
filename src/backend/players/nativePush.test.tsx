/*
 * Runs push registration with the real auth and backend clients against a fake native bridge and a
 * fake fetch that records each request. The modules load once, so session and storage carry over:
 * the second test relies on the first having left 'ben' signed in.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeBridge } from '../../../tests/kit/fakeBridge';

const HOUR = 3_600_000;
const SESSION = 'sb-localhost-auth-token';
/**
 * The expiry is in seconds and falls in the year 2096, far beyond the fake clock's 2027, so no
 * session runs out during a test.
 */
const signedInAs = (id: string) =>
  JSON.stringify({ access_token: `${id}-token`, refresh_token: 'r', expires_at: 4_000_000_000, user: { id } });

// The page learns of its backend, its user and the app around it when its modules load.
document.head.innerHTML = '<meta name="korvanta-backend" content="anon-key">';
localStorage.setItem(SESSION, signedInAs('ana'));
const app = installFakeBridge({
  'App.getInfo': { build: '7' },
  'KvtPush.status': { configured: true },
  'PushNotifications.checkPermissions': { receive: 'granted' },
});
/**
 * Imported dynamically because static imports would run before the page, the session and the
 * bridge above are set up.
 */
const { bridgeReady } = await import('../../platform/nativeBridge');
await bridgeReady;
const { authClient } = await import('../signIn/authClient');
const { getBackend } = await import('../client/backendClient');
const { ensurePushRegistered } = await import('./nativePush');
await getBackend();

let sent: [call: string, body: unknown, authorization: string | null][];
let answer: () => Promise<Response>;

const reportToken = async (value: string) => {
  app.fire('PushNotifications.registration', { value });
  // Moving the fake clock also lets pending promises run, so the request has gone out before a
  // test looks at it.
  await vi.advanceTimersByTimeAsync(100);
};

beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2027, 0, 1) });
  sent = [];
  answer = async () => Response.json('ok');
  vi.stubGlobal('fetch', async (input: string, init: RequestInit) => {
    const body: unknown = typeof init.body === 'string' ? JSON.parse(init.body) : undefined;
    // Keeps the last part of the path with its query, which is why the logout appears as
    // 'logout?scope=local'.
    sent.push([String(input).split('/').at(-1)!, body, new Headers(init.headers).get('authorization')]);
    return answer();
  });
});
afterEach(() => vi.useRealTimers());

test('a token goes to the server once a day for each user, and again when the server didn’t take it', async () => {
  await Promise.all([ensurePushRegistered(), ensurePushRegistered()]);
  expect(app.calls.filter(([name]) => name === 'PushNotifications.register')).toHaveLength(1);

  answer = async () => Response.json('later');
  await reportToken('phone-1');
  answer = async () => Response.json('ok');
  await reportToken('phone-1');
  await reportToken('phone-1');
  const registration = ['register_push_device', { p_token: 'phone-1', p_build: 7 }, 'Bearer ana-token'];
  // Three reports make two requests: the answer 'later' did not count as taken, so the second
  // report was sent as well, and its 'ok' silenced the third.
  expect(sent).toEqual([registration, registration]);

  vi.advanceTimersByTime(24 * HOUR);
  await reportToken('phone-1');
  expect(sent).toHaveLength(3);

  localStorage.setItem(SESSION, signedInAs('ben'));
  // Browsers fire this event only in other tabs, so the test has to send it for the page to notice
  // the new session.
  window.dispatchEvent(new StorageEvent('storage', { key: SESSION }));
  await reportToken('phone-1');
  expect(sent.at(-1)).toEqual([...registration.slice(0, 2), 'Bearer ben-token']);
});

test('a sign-out takes the phone off the list first, and waits for a slow server 2.5 s at most', async () => {
  await reportToken('phone-1');
  sent = [];
  // An answer that never comes stands for the slow server, so only the time limit can let the
  // sign-out go on.
  answer = () => new Promise(() => {});
  void authClient!.signOut();
  await vi.advanceTimersByTimeAsync(2400);
  // After 2400 ms the phone's own record is already gone, but the session is still there. The next
  // 100 ms reach the limit of 2500, and the logout goes out although the first request is still
  // unanswered.
  expect(sent.map(([call]) => call)).toEqual(['unregister_push_device']);
  expect([localStorage.getItem('kvt_push_reg'), authClient!.getSession()?.user.id]).toEqual([null, 'ben']);
  await vi.advanceTimersByTimeAsync(100);
  expect([sent.at(-1)![0], authClient!.getSession()]).toEqual(['logout?scope=local', null]);
});
