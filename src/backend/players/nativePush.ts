import { appBuild, bridge, hasPlugin, isAndroidApp } from '../../platform/nativeBridge';
import { deviceTexts, tabTexts } from '../../platform/pageStorage';
import { currentUserId, getBackend } from '../client/backendClient';
import { authClient } from '../signIn/authClient';

/*
 * Push notices, which exist only in the Android app. Everywhere else each call answers at once that there are none, so
 * callers never ask where they run; no call here ever throws.
 */

export type PushPermission = 'granted' | 'denied' | 'prompt' | 'unavailable';
/** A notice that was tapped. */
export type PushOpenRequest = { type: string; link: string | null; id: string | null };
/** A notice that came while the app was open: the detail of the window event "kvt:push". */
export type PushNotice = PushOpenRequest & { kind: 'received'; title?: string; body?: string };
type PushRegistration = { token: string; uid: string; at: number };

export const PUSH_CHANNEL = 'korvanta_notifications';
const PUSH_REREGISTER_MS = 24 * 60 * 60 * 1000;
const SIGN_OUT_WAIT_MS = 2500;
const REGISTRATION = 'kvt_push_reg';
const PARKED = 'kvt_push_open';

let available: Promise<boolean> | null = null;
let listening = false;
let registering: Promise<void> | null = null;
let lastPushToken: string | null = null;
let openHandler: ((request: PushOpenRequest) => void) | null = null;

export async function pushAvailable(): Promise<boolean> {
  if (!isAndroidApp()) return false;
  available ??= (async () => {
    if (!hasPlugin('PushNotifications') || !hasPlugin('KvtPush')) return false;
    return (await bridge.kvtPush.status()).configured === true;
  })().catch(() => false);
  return available;
}

const permissionOf = (word: string): PushPermission => (word === 'granted' || word === 'denied' ? word : 'prompt');

export async function pushPermission(): Promise<PushPermission> {
  if (!(await pushAvailable())) return 'unavailable';
  try {
    return permissionOf((await bridge.pushNotifications.checkPermissions()).receive);
  } catch {
    return 'unavailable';
  }
}

/** Lets the phone ask its user; a yes registers the device. */
export async function askPushPermission(): Promise<PushPermission> {
  if (!(await pushAvailable())) return 'unavailable';
  try {
    const answer = permissionOf((await bridge.pushNotifications.requestPermissions()).receive);
    if (answer === 'granted') {
      registering = null;
      await ensurePushRegistered();
    }
    return answer;
  } catch {
    return 'unavailable';
  }
}

/** Asks for this device's token, once a page; the token itself arrives at a listener. */
export function ensurePushRegistered(): Promise<void> {
  const attempt = (registering ??= (async () => {
    if ((await pushPermission()) !== 'granted') throw new Error('not granted');
    await initPushListeners();
    await bridge.pushNotifications.register();
  })().catch(() => {
    if (registering === attempt) registering = null;
  }));
  return attempt;
}

export async function initPushListeners(): Promise<void> {
  if (listening || !(await pushAvailable()) || listening) return;
  listening = true;
  const { pushNotifications } = bridge;
  try {
    await pushNotifications.addListener('registration', ({ value }) => void registerPushToken(value).catch(() => {}));
    await pushNotifications.addListener('registrationError', () => {});
    await pushNotifications.addListener('pushNotificationReceived', ({ title, body, data }) => {
      const detail: PushNotice = { kind: 'received', ...openRequestOf(data), title, body };
      window.dispatchEvent(new CustomEvent('kvt:push', { detail }));
    });
    await pushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
      openPush(openRequestOf(notification.data)),
    );
  } catch {
    listening = false;
  }
}

function openRequestOf(data: unknown): PushOpenRequest {
  const { type, link, id } = (data ?? {}) as Record<string, unknown>;
  return {
    type: typeof type === 'string' ? type : '',
    link: typeof link === 'string' && link ? link : null,
    id: typeof id === 'string' ? id : null,
  };
}

async function registerPushToken(token: string): Promise<void> {
  lastPushToken = token;
  const uid = currentUserId();
  const backend = await getBackend();
  if (!backend || !token || !uid) return;
  const known = readRegistration();
  if (known?.token === token && known.uid === uid && Date.now() - known.at < PUSH_REREGISTER_MS) return;
  const { data, error } = await backend.rpc('register_push_device', { p_token: token, p_build: await appBuild() });
  if (error || data !== 'ok') return;
  const registration: PushRegistration = { token, uid, at: Date.now() };
  deviceTexts.set(REGISTRATION, JSON.stringify(registration));
}

function readRegistration(): PushRegistration | null {
  try {
    const stored = JSON.parse(deviceTexts.get(REGISTRATION) ?? 'null') as PushRegistration | null;
    const whole = typeof stored?.token === 'string' && typeof stored.uid === 'string' && typeof stored.at === 'number';
    return whole ? stored : null;
  } catch {
    return null;
  }
}

/** Hands a tapped notice to whoever shows notices; it waits for them when the tap has only just started the app. */
export function openPush(request: PushOpenRequest): void {
  if (openHandler) return openHandler(request);
  // Nothing leads a judge away, and what waited until they leave would surprise them.
  if (new URLSearchParams(location.search).has('judge')) return;
  tabTexts.set(PARKED, JSON.stringify(request));
}

export function setPushOpenHandler(handler: (request: PushOpenRequest) => void): () => void {
  openHandler = handler;
  const parked = takeParkedRequest();
  if (parked) setTimeout(() => openHandler?.(parked), 0);
  return () => {
    if (openHandler === handler) openHandler = null;
  };
}

function takeParkedRequest(): PushOpenRequest | null {
  const text = tabTexts.get(PARKED);
  tabTexts.set(PARKED, null);
  try {
    const request = JSON.parse(text ?? 'null') as PushOpenRequest | null;
    return typeof request?.type === 'string' ? request : null;
  } catch {
    return null;
  }
}

/** The player app is open and shows notices itself. */
export const shellActive = () => openHandler !== null;

/** Forgets this device's registration everywhere. A slow network doesn't hold a sign-out longer than 2.5 s. */
export async function unregisterPushOnSignOut(): Promise<void> {
  if (!isAndroidApp()) return;
  const patience = new Promise<void>((resolve) => setTimeout(resolve, SIGN_OUT_WAIT_MS));
  await Promise.race([unregister().catch(() => {}), patience]);
}

async function unregister(): Promise<void> {
  const token = readRegistration()?.token ?? lastPushToken;
  deviceTexts.set(REGISTRATION, null);
  registering = null;
  const backend = token ? await getBackend().catch(() => null) : null;
  if (backend) await backend.rpc('unregister_push_device', { p_token: token });
  if (await pushAvailable()) await bridge.pushNotifications.unregister().catch(() => {});
  lastPushToken = null;
}

authClient?.beforeSignOut(unregisterPushOnSignOut);
