import { bridge } from './nativeBridge';

/*
 * The small scorer that the app floats over the phone's camera. The page says what it shows and what a press does; a
 * failure of the app never reaches whoever scores.
 */

export type OverlayStatus = {
  supported: boolean;
  /** The phone lets the app draw over others. */
  granted: boolean;
  running: boolean;
  maker: string;
  /** The Android version level. */
  sdk: number;
  /** Why it isn't supported. */
  reason: string;
};
const NO_OVERLAY: OverlayStatus = {
  supported: false,
  granted: false,
  running: false,
  maker: '',
  sdk: 0,
  reason: 'no-plugin',
};

/** Where the app itself posts what a judge does, and with which key. */
export type PostTarget = { url: string; key?: string };
type Post = { id: string; ev: string; body: string };
export type BubbleAnswer = {
  /** Of the press. */
  seq: unknown;
  ok: boolean;
  msg: string;
  send?: { to: PostTarget[]; msgs: Post[] };
  live?: { to: PostTarget[]; msg: Post };
};
export type ClaimBeat = { to: PostTarget[]; msg: Post };

const ignore = () => {};

function listen(event: 'press' | 'wake', heard: (detail: unknown) => void): () => void {
  let isHeard = true;
  const added = bridge.kvtBubble.addListener(event, (detail) => {
    if (isHeard) heard(detail);
  });
  added.catch(ignore);
  return () => {
    // At once: the app takes a moment to let go, and a press must not count twice.
    isHeard = false;
    added.then((listener) => listener.remove()).catch(ignore);
  };
}

export const floatingScorerApi = {
  async status(): Promise<OverlayStatus> {
    try {
      return { ...NO_OVERLAY, ...(await bridge.kvtBubble.overlayStatus()) };
    } catch {
      return NO_OVERLAY;
    }
  },
  async openSettings(which: 'overlay' | 'popups' | 'app'): Promise<boolean> {
    try {
      return (await bridge.kvtBubble.openSettings({ which })).opened === true;
    } catch {
      return false;
    }
  },
  /** `direct`: the app posts what a press sends by itself too. */
  async start(): Promise<{ started: boolean; direct: boolean }> {
    try {
      const { started, direct } = await bridge.kvtBubble.start();
      return { started: started === true, direct: started === true && direct === true };
    } catch {
      return { started: false, direct: false };
    }
  },
  stop: () => void bridge.kvtBubble.stop().catch(ignore),
  push: (view: object) => void bridge.kvtBubble.setState({ s: view }).catch(ignore),
  answer: (answer: BubbleAnswer) => void bridge.kvtBubble.answer(answer).catch(ignore),
  /** What the app repeats while the page sleeps; null: nothing. */
  beat: (beat: ClaimBeat | null) => void bridge.kvtBubble.setBeat({ beat }).catch(ignore),
  onPress: (heard: (press: unknown) => void) => listen('press', heard),
  onWake: (heard: () => void) => listen('wake', heard),
};
