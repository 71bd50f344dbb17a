/*
 * Runs a judge channel over plain HTTP requests. Opening tries the bases in order and keeps the
 * first that hands out a session. From then on a poll loop fetches numbered messages, while a pump
 * sends queued frames in numbered batches, one batch at a time. Both work on the state of one
 * channel: `up` means that frames are accepted, `over` is final and is checked again after
 * waiting. Failure and closing both go through finish, so that queued senders get their answer.
 * Status handlers belong in place before connect, since a status is reported once and not kept.
 */
import type { NativeHttpReply, SendNativeHttp } from '../../platform/nativeHttp';
import { isRecord } from '../../shared/isRecord';
import { resolveTimers, type Timers } from '../../shared/timers';
import { DESK_KEY, type PresenceState } from './messages';
import type { ChannelStatus, JudgeTransportFactory, SendResult } from './transport';

const CONNECT_MS = 3000;
const OPEN_READ_MS = 5000;
const HOLD_MS = 15_000;
/**
 * Longer than HOLD_MS, or a poll that the hub holds for the full wait would be cut off and count
 * as a failure.
 */
const POLL_READ_MS = 20_000;
const SEND_READ_MS = 8000;
const SILENCE_MS = 45_000;
const POLL_PAUSE_MS = 1000;
const SEND_PAUSES_MS = [300, 1000];
const BATCH_MAX = 100;
const SESSION_ID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

type Frame = { kind: 'broadcast'; event: string; payload: object } | { kind: 'track'; meta: object };
type Queued = { frame: Frame; answer: (result: SendResult) => void };
type Options = Partial<Timers> & {
  /** `http://host:port` of the hub; the first that answers is taken. */
  bases: string[];
  request: SendNativeHttp;
  onWin?: (base: string) => void;
  /** For another event than the open one: the app posts nothing there by itself. */
  isAside?: boolean;
};

/** Where the app around the page may post by itself: the hub whose session is up and has nothing left to send. */
let live: { base: string; of: object } | null = null;
export const liveLanBase = (): string | null => live?.base ?? null;

/**
 * The way over the hall's Wi-Fi for the app, whose secure page may open no socket there: its native requests ask the
 * hub again and again. A phone is up only while a desk is in the room.
 */
export function lanPollFactory({ bases, request, onWin, isAside = false, ...timers }: Options): JudgeTransportFactory {
  const { now, setTimer } = resolveTimers(timers);
  const pause = (ms: number) => new Promise<void>((resolve) => void setTimer(resolve, ms));

  return (channelName, { presenceKey }) => {
    const me = {};
    const handlers = new Map<string, (payload: unknown) => void>();
    const waitsForDesk = presenceKey !== DESK_KEY;
    let onPresence = () => {};
    let onStatus: (status: ChannelStatus) => void = () => {};
    let presence: PresenceState = {};
    let session: { base: string; sid: string } | null = null;
    let up = false;
    let over = false;
    let lastSuccess = 0;
    let queue: Queued[] = [];
    let inFlight = false;
    let batch = 0;
    let offered = false;

    function post(base: string, path: string, body: object, readTimeoutMs: number) {
      return request({ url: base + path, method: 'POST', body, connectTimeoutMs: CONNECT_MS, readTimeoutMs });
    }

    function finish(status: ChannelStatus | null) {
      if (over) return;
      over = true;
      // Another channel may have put its own hub here since, and that one must stay.
      if (live?.of === me) live = null;
      // Only frames still waiting are answered here. A batch already on its way has left the queue
      // and gets its answer from pump.
      for (const { answer } of queue.splice(0)) answer('error');
      if (status) onStatus(status);
    }
    const fail = () => finish(up ? 'CLOSED' : 'CHANNEL_ERROR');

    function leaveHub({ base, sid }: { base: string; sid: string }) {
      post(base, `/lp/close?sid=${sid}`, {}, SEND_READ_MS).catch(() => {});
    }

    async function open() {
      const query = new URLSearchParams({ room: channelName, key: presenceKey });
      for (const base of bases.map((one) => one.replace(/\/+$/, '')).filter(Boolean)) {
        if (over) return;
        const reply = await post(base, `/lp/open?${query}`, {}, OPEN_READ_MS).catch(() => null);
        const sid = bodyOf(reply)?.sid;
        if (reply?.status !== 200 || typeof sid !== 'string' || !SESSION_ID.test(sid)) continue;
        session = { base, sid };
        // Closed while the hub was answering: close() found no session to leave then, so it is
        // left here.
        if (over) return leaveHub(session);
        lastSuccess = now();
        onWin?.(base);
        // Polling starts before the channel is up, because a phone learns only from a polled
        // presence message that a desk is there. A desk goes up at once.
        void poll(session);
        if (!waitsForDesk) goUp();
        return;
      }
      fail();
    }

    function goUp() {
      up = true;
      onStatus('SUBSCRIBED');
      void pump();
    }

    async function poll({ base, sid }: { base: string; sid: string }) {
      let cursor = 0;
      let failures = 0;
      while (!over) {
        const reply = await request({
          url: `${base}/lp/poll?sid=${sid}&after=${cursor}&wait=${HOLD_MS}`,
          method: 'GET',
          connectTimeoutMs: CONNECT_MS,
          readTimeoutMs: POLL_READ_MS,
        }).catch(() => null);
        if (over) return;
        // The session is given up at once on this status; other failures get a second try.
        if (reply?.status === 410) return fail();
        const messages = bodyOf(reply)?.msgs;
        if (reply?.status === 200 && Array.isArray(messages)) {
          failures = 0;
          lastSuccess = now();
          for (const message of messages) {
            if (over) return;
            // Keeps the numbers rising: with the cursor at 7, an answer holding 7 and 8 delivers
            // only 8, so a repeated answer does no harm.
            if (!isRecord(message) || typeof message.s !== 'number' || message.s <= cursor) continue;
            cursor = message.s;
            deliver(decoded(message.m));
          }
          continue;
        }
        // One failed poll is forgiven unless the last success, which may also be a sent batch, is
        // over 45 seconds old. The second in a row ends the channel.
        if (++failures >= 2 || now() - lastSuccess > SILENCE_MS) return fail();
        await pause(POLL_PAUSE_MS);
      }
    }

    function deliver(frame: unknown) {
      // A handler that throws must not end the poll loop, which calls this for message after
      // message.
      try {
        if (!isRecord(frame)) return;
        if (frame.kind === 'broadcast' && typeof frame.event === 'string') handlers.get(frame.event)?.(frame.payload);
        if (frame.kind !== 'presence') return;
        const state = decoded(frame.state);
        presence = isRecord(state) ? (state as PresenceState) : {};
        if (waitsForDesk) {
          const hasDesk = (presence[DESK_KEY]?.length ?? 0) > 0;
          // When the last desk leaves, the phone's channel ends, and the presence handler is not
          // called for this change.
          if (up && !hasDesk) return fail();
          if (!up && hasDesk) goUp();
        }
        onPresence();
      } catch (error) {
        console.error('[kvt] lan poll handler', error);
      }
    }

    async function pump() {
      if (inFlight || over || !up || !session) return;
      if (queue.length === 0) {
        // Only the first time the queue runs dry is the hub offered. What the status handler
        // queued on SUBSCRIBED has been sent by then, and later empty queues can't take the place
        // back from a newer channel.
        if (!offered && !isAside) live = { base: session.base, of: me };
        offered = true;
        return;
      }
      inFlight = true;
      // With 250 frames waiting, batches of 100, 100 and 50 go out one after the other. Frames
      // queued meanwhile wait for their turn, which keeps the order.
      const sent = queue.splice(0, BATCH_MAX);
      const done = await sendBatch(session, { msgs: sent.map(({ frame }) => frame) }, ++batch);
      inFlight = false;
      // The whole batch shares one result. It has to be answered before fail, which reaches only
      // what is still in the queue.
      for (const { answer } of sent) answer(done ? 'ok' : 'error');
      if (!done) return fail();
      lastSuccess = now();
      void pump();
    }

    /** The hub knows a batch by its number: one whose answer was lost is not delivered again. */
    async function sendBatch({ base, sid }: { base: string; sid: string }, body: object, n: number): Promise<boolean> {
      for (let attempt = 0; ; attempt++) {
        const reply = await post(base, `/lp/send?sid=${sid}&n=${n}`, body, SEND_READ_MS).catch(() => null);
        if (reply?.status === 200 && bodyOf(reply)?.ok === true) return true;
        // Three attempts in all: after the first the wait is 300 ms, after the second 1000 ms, and
        // after the third there is none left, which ends it. All carry the same number. With 400
        // or 410 there is no further attempt.
        const wait = SEND_PAUSES_MS[attempt];
        if (over || wait === undefined || reply?.status === 400 || reply?.status === 410) return false;
        await pause(wait);
      }
    }

    function enqueue(frame: Frame): Promise<SendResult> {
      // Nothing is kept for later: before the channel is up, or after its end, the sender hears of
      // the error at once.
      if (!up || over) return Promise.resolve('error');
      return new Promise((answer) => {
        queue.push({ frame, answer });
        void pump();
      });
    }

    return {
      on: (event, handler) => void handlers.set(event, handler),
      onPresence: (handler) => void (onPresence = handler),
      onStatus: (handler) => void (onStatus = handler),
      send: (event, payload) => enqueue({ kind: 'broadcast', event, payload }),
      track: (meta) => void enqueue({ kind: 'track', meta }),
      presenceState: () => presence,
      connect: () => void open(),
      close() {
        // Read before finish sets it, so that the hub is told only by the call that really ends
        // the channel. Closing reports no status.
        const wasOver = over;
        finish(null);
        if (session && !wasOver) leaveHub(session);
      },
    };
  };
}

/** Some bridges hand over JSON as text. */
function decoded(value: unknown): unknown {
  try {
    return typeof value === 'string' ? JSON.parse(value) : value;
  } catch {
    return null;
  }
}

/**
 * Null for a failed request, for text that is no JSON and for a body that is no record, so callers
 * can read fields without further checks.
 */
function bodyOf(reply: NativeHttpReply | null): Record<string, unknown> | null {
  const body = decoded(reply?.data);
  return isRecord(body) ? body : null;
}
