export type FakeBridge = {
  /** Every call into the app: its name ("App.exitApp") and what it was given. */
  calls: [name: string, options: unknown][];
  /** Lets the app report something: fire('App.backButton', { canGoBack: true }). */
  fire: (event: string, detail?: unknown) => void;
};

/**
 * Puts the Android app around the page: call it before the page's modules load, in a component test or, through
 * `page.addInitScript(installFakeBridge, answers)`, in a browser. Answers go by the call's name; a call without one gets
 * an empty object, one whose answer is the text "fails" rejects.
 */
export function installFakeBridge(answers: Record<string, unknown> = {}): FakeBridge {
  // Playwright sends this function as text: everything it needs stands inside.
  const plugins = {
    App: ['getInfo', 'exitApp'],
    StatusBar: ['setStyle', 'setOverlaysWebView'],
    SplashScreen: ['hide'],
    PushNotifications: ['checkPermissions', 'requestPermissions', 'register', 'unregister'],
    SocialLogin: ['initialize', 'login'],
    CapacitorHttp: ['request'],
    KvtPush: ['status'],
    KvtScore: ['start', 'stop', 'keepAwake'],
    KvtBubble: ['overlayStatus', 'openSettings', 'start', 'stop', 'setState', 'answer', 'setBeat'],
  };
  const listeners: { event: string; callback: (detail: unknown) => void }[] = [];
  const bridge: FakeBridge = {
    calls: [],
    fire: (event, detail) => {
      for (const listener of listeners) if (listener.event === event) listener.callback(detail);
    },
  };
  const answer = async (plugin: string, method: string, options: unknown) => {
    const name = `${plugin}.${method}`;
    bridge.calls.push([name, options]);
    if (answers[name] === 'fails') throw new Error(`${name} failed`);
    return answers[name] ?? {};
  };
  const native = {
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: [...methods.map((method) => ({ name: method, rtype: 'promise' })), { name: 'addListener' }],
    })),
    nativePromise: answer,
    nativeCallback: (
      plugin: string,
      _method: string,
      { eventName }: { eventName: string },
      callback: (detail: unknown) => void,
    ) => {
      listeners.push({ event: `${plugin}.${eventName}`, callback });
      return String(listeners.length);
    },
  };
  // The bridge's library stays loaded between component tests and keeps the object that it found first.
  const page = globalThis as { Capacitor?: object };
  page.Capacitor = Object.assign(page.Capacitor ?? {}, native);
  Object.assign(page, { androidBridge: {}, fakeBridge: bridge });
  return bridge;
}
