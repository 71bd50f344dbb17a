import type { AppPlugin } from '@capacitor/app';
import type { CapacitorGlobal, CapacitorHttp } from '@capacitor/core';
import type { PushNotificationsPlugin } from '@capacitor/push-notifications';
import type { SplashScreenPlugin } from '@capacitor/splash-screen';
import type { StatusBarPlugin } from '@capacitor/status-bar';

/*
 * The Android app around the page. Whatever is native passes through here, so that one fake bridge
 * (tests/kit/fakeBridge.ts) stands for the app in every test. Naming a plugin calls nothing; a call in an app without
 * that plugin rejects.
 */

type SocialLoginPlugin = {
  initialize: (options: { google: { webClientId: string } }) => Promise<void>;
  login: (options: { provider: 'google'; options: object }) => Promise<{ result?: { idToken?: string | null } }>;
};
type KvtPushPlugin = { status: () => Promise<{ configured?: unknown }> };
type KvtScorePlugin = {
  start: (options: object) => Promise<{ started?: unknown }>;
  stop: () => Promise<void>;
  keepAwake: (options: { on: boolean }) => Promise<void>;
};
type KvtBubblePlugin = {
  overlayStatus: () => Promise<object>;
  openSettings: (options: { which: string }) => Promise<{ opened?: unknown }>;
  start: () => Promise<{ started?: unknown; direct?: unknown }>;
  stop: () => Promise<void>;
  setState: (options: { s: object }) => Promise<void>;
  answer: (answer: object) => Promise<void>;
  setBeat: (options: { beat: object | null }) => Promise<void>;
  addListener: (event: string, heard: (detail: unknown) => void) => Promise<{ remove: () => Promise<void> }>;
};

type Bridge = {
  app: AppPlugin;
  statusBar: StatusBarPlugin;
  splashScreen: SplashScreenPlugin;
  pushNotifications: PushNotificationsPlugin;
  socialLogin: SocialLoginPlugin;
  http: typeof CapacitorHttp;
  /** The product's own plugins: is push set up in this app; scoring from the notification shade and over the camera. */
  kvtPush: KvtPushPlugin;
  kvtScore: KvtScorePlugin;
  kvtBubble: KvtBubblePlugin;
};

export const isAndroidApp = () => 'androidBridge' in globalThis;

/** Empty in a browser: ask first whether this is the app. */
export const bridge = {} as Bridge;
let capacitor: CapacitorGlobal | null = null;

/** The app's first picture waits for this. A browser does without the library. */
export const bridgeReady = isAndroidApp() ? openBridge() : Promise.resolve();

async function openBridge(): Promise<void> {
  const { Capacitor, CapacitorHttp, registerPlugin } = await import('@capacitor/core');
  capacitor = Capacitor;
  Object.assign(bridge, {
    app: registerPlugin('App'),
    statusBar: registerPlugin('StatusBar'),
    splashScreen: registerPlugin('SplashScreen'),
    pushNotifications: registerPlugin('PushNotifications'),
    socialLogin: registerPlugin('SocialLogin'),
    http: CapacitorHttp,
    kvtPush: registerPlugin('KvtPush'),
    kvtScore: registerPlugin('KvtScore'),
    kvtBubble: registerPlugin('KvtBubble'),
  } satisfies Record<keyof Bridge, unknown>);
}

export const hasPlugin = (name: string) => capacitor?.isPluginAvailable(name) ?? false;

/** The installed app's build number; null when it can't be read. */
export async function appBuild(): Promise<number | null> {
  try {
    return Number((await bridge.app.getInfo()).build) || null;
  } catch {
    return null;
  }
}
