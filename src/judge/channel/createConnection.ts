import { resolveTimers, type Timers } from '../../shared/timers';
import { createAlarms } from './alarms';
import { closeTransport, reconnectBackoffMs, type JudgeTransport } from './transport';

const RECONNECT_GAP_MS = 2500;
const PROBE_MS = 3000;

/** What arrives on a channel, as long as it is the newest. */
export type Ear = Pick<JudgeTransport, 'on' | 'onPresence'>;

type Options = Partial<Timers> & {
  random: () => number;
  /** Null: there is no way to anybody. */
  make: () => JudgeTransport | null;
  /** Called before each new channel opens. */
  listen: (ear: Ear) => void;
  onUp: () => void;
  onDown: () => void;
};

/** A channel that is opened again whenever it falls, and when it died without a word while the device slept. */
export function createConnection({ random, make, listen, onUp, onDown, ...given }: Options) {
  const timers = resolveTimers(given);
  const { now } = timers;
  const alarms = createAlarms<'reconnect' | 'probe'>(timers);
  let transport: JudgeTransport | null = null;
  let count = 0;
  let isUp = false;
  let hasLeft = false;
  let attempts = 0;
  let reconnectedAt = -Infinity;
  let heardAt = -Infinity;

  function connect() {
    if (hasLeft) return;
    const mine = ++count;
    const ifCurrent =
      <Given extends unknown[]>(handler: (...given: Given) => void) =>
      (...given: Given) => {
        if (!hasLeft && mine === count) handler(...given);
      };
    const heard = <Given extends unknown[]>(handler: (...given: Given) => void) =>
      ifCurrent((...given: Given) => {
        heardAt = now();
        handler(...given);
      });
    const opened = make();
    if (!opened) return;
    transport = opened;
    listen({
      on: (event, handler) => opened.on(event, heard(handler)),
      onPresence: (handler) => opened.onPresence(heard(handler)),
    });
    opened.onStatus(ifCurrent((status) => (status === 'SUBSCRIBED' ? rise() : fall())));
    opened.connect();
  }

  function rise() {
    attempts = 0;
    alarms.cancel('reconnect');
    isUp = true;
    heardAt = now();
    onUp();
  }

  function fall() {
    isUp = false;
    alarms.set('reconnect', reconnectBackoffMs(attempts, random), () => void connectAgain());
    attempts++;
    onDown();
  }

  async function connectAgain() {
    reconnectedAt = now();
    isUp = false;
    alarms.cancelAll();
    const old = transport;
    const mine = ++count;
    transport = null;
    await closeTransport(old, timers);
    if (mine === count) connect();
  }

  function reconnect(force = false) {
    if (hasLeft || (!force && now() - reconnectedAt < RECONNECT_GAP_MS)) return;
    attempts = 0;
    void connectAgain();
    onDown();
  }

  return {
    connect,
    reconnect,
    isUp: () => isUp,
    /** Null between two channels, and after the last. */
    transport: () => transport,
    heardWithin: (ms: number) => now() - heardAt < ms,
    /** Connects again unless something is heard soon: the caller has just asked for a sign of life. */
    probe() {
      const askedAt = now();
      alarms.set('probe', PROBE_MS, () => {
        if (heardAt < askedAt) reconnect(true);
      });
    },
    leave() {
      hasLeft = true;
      isUp = false;
      alarms.cancelAll();
      void transport?.close();
      transport = null;
    },
  };
}
