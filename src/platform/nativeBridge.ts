import { Capacitor, CapacitorHttp, registerPlugin } from '@capacitor/core';
import type { AppPlugin } from '@capacitor/app';
import type { PushNotificationsPlugin } from '@capacitor/push-notifications';
import type { SplashScreenPlugin } from '@capacitor/splash-screen';
import type { StatusBarPlugin } from '@capacitor/status-bar';

/*
 * The Android app around the page. Whatever is native passes through here, so that one fake bridge
 * (tests/kit/fakeBridge.ts) stands for the app in every test. Naming a plugin calls nothing; a call in a browser, or in
 * an app without that plugin, rejects.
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

export const bridge = {
  app: registerPlugin<AppPlugin>('App'),
  statusBar: registerPlugin<StatusBarPlugin>('StatusBar'),
  splashScreen: registerPlugin<SplashScreenPlugin>('SplashScreen'),
  pushNotifications: registerPlugin<PushNotificationsPlugin>('PushNotifications'),
  socialLogin: registerPlugin<SocialLoginPlugin>('SocialLogin'),
  http: CapacitorHttp,
  /** The product's own plugins: is push set up in this app; scoring from the notification shade and over the camera. */
  kvtPush: registerPlugin<KvtPushPlugin>('KvtPush'),
  kvtScore: registerPlugin<KvtScorePlugin>('KvtScore'),
  kvtBubble: registerPlugin<KvtBubblePlugin>('KvtBubble'),
};

function orFalse(ask: () => boolean): boolean {
  try {
    return ask();
  } catch {
    return false;
  }
}

export const isNative = () => orFalse(() => Capacitor.isNativePlatform());
export const isAndroidApp = () => orFalse(() => Capacitor.isNativePlatform() && Capacitor.getPlatform() === 'android');
export const hasPlugin = (name: string) => orFalse(() => Capacitor.isPluginAvailable(name));

/** The installed app's build number; null when it can't be read. */
export async function appBuild(): Promise<number | null> {
  try {
    return Number((await bridge.app.getInfo()).build) || null;
  } catch {
    return null;
  }
}
