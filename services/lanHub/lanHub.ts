/*
 * Joins two kinds of guests in the same rooms: browsers on a WebSocket, and phones that poll over
 * plain HTTP. Requests are matched by method and path and lead to the poll sessions or straight to
 * a room, while upgraded sockets become members directly. Both kinds share one set of rooms, which
 * is why they hear each other, and one traffic control, which gives speakers their turns. The hub
 * opens no port itself: the server offers it requests and upgrades and learns from the answer
 * whether they were the hub's.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import { isRecord } from '../../src/shared/isRecord';
import { ApiError } from '../backend/http/ApiError';
import { callerAddress } from '../backend/http/nodeBridge';
import { endWhenGone } from '../endWhenGone';
import { listenTo, sendThrough } from '../traffic/connectSocket';
import { createTraffic, type Traffic } from '../traffic/createTraffic';
import type { Speaker } from '../traffic/createSpeaking';
import { Outgoing } from '../traffic/Outgoing';
import { isTooLong } from '../isTooLong';
import { parseMessage } from '../parseMessage';
import { createPollSessions } from './pollSessions';
import { CROSS_ORIGIN, reply, replyGone } from './reply';
import { createRooms, type Member } from './rooms';

/**
 * Holds for a request's body and for a single WebSocket message alike.
 */
const MAX_BODY_BYTES = 1_000_000;
const MAX_FRAMES_PER_BATCH = 100;
const MAX_POLL_WAIT_MS = 30_000;

/**
 * Stands in for errors that aren't an ApiError, so that their own text doesn't reach the caller.
 */
const UNREADABLE = { status: 400, message: 'The request could not be read.' };

export type LanHubOptions = {
  port: number;
  /**
   * Asked anew for each request, since a laptop's addresses change with its network. It may throw;
   * that request then gets a 400.
   */
  addresses: () => string[];
  traffic?: Traffic;
  silenceMs?: number;
  maxSessions?: number;
  maxOfAddress?: number;
};

/** Carries judge traffic between the desk and the phones of one hall, without internet. */
export function createLanHub({ port, addresses, traffic = createTraffic(), ...limits }: LanHubOptions) {
  const rooms = createRooms();
  const sessions = createPollSessions(rooms, traffic, limits);
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_BODY_BYTES });

  type Route = (url: URL, request: IncomingMessage, response: ServerResponse) => void | Promise<void>;
  const routes: Record<string, Route> = {
    'GET /lan-info': (_url, _request, response) => reply(response, 200, { ips: addresses(), port, lp: 1 }),
    'POST /lp/open': openSession,
    'GET /lp/poll': pollSession,
    'POST /lp/send': sendToRoom,
    'POST /lp/close': closeSession,
    'POST /broadcast': broadcastFromOutside,
  };
  // Kept apart from the methods, so that a known path with the wrong method gets a 405 and isn't
  // handed back as somebody else's.
  const paths = new Set(Object.keys(routes).map((route) => route.split(' ')[1]));

  // The content length is what the caller announces, and may be absent; the bytes that really come
  // are counted while reading.
  const hear = (request: IncomingMessage, person: string, work: (speaker: Speaker) => Promise<void>) =>
    traffic.hear({ address: callerAddress(request), person }, request.headers['content-length'], work);

  function openSession(url: URL, request: IncomingMessage, response: ServerResponse) {
    const { room, key } = namesIn(url);
    if (!room) return reply(response, 400, { error: 'The address names no room.' });
    if (isTooLong(room, key)) return reply(response, 400, { error: 'No room or person has such a long name.' });
    reply(response, 200, { sid: sessions.open(room, key, callerAddress(request)).id });
  }

  function pollSession(url: URL, _request: IncomingMessage, response: ServerResponse) {
    const session = sessions.find(url.searchParams.get('sid') ?? '');
    if (!session) return replyGone(response);
    // A missing or unreadable wait becomes 0, and 99999999 becomes 30,000 ms.
    const wait = Math.min(wholeNumber(url.searchParams.get('wait')), MAX_POLL_WAIT_MS);
    session.poll(wholeNumber(url.searchParams.get('after')), wait, response);
  }

  async function sendToRoom(url: URL, request: IncomingMessage, response: ServerResponse) {
    const session = sessions.find(url.searchParams.get('sid') ?? '');
    // Answered before the body is read: a session that is gone can't use it.
    if (!session) return replyGone(response);
    const batch = wholeNumber(url.searchParams.get('n'));
    await hear(request, session.id, async (speaker) => {
      const bytes = await readBytes(request);
      // The body is parsed within the speaker's turn, as reading a large one also takes time from
      // the others.
      await speaker.say(bytes.length, () => {
        const body = parseBody(bytes);
        const frames = isRecord(body) ? body.msgs : null;
        // The order matters: send() acts on the frames, so it comes after the list, its length and
        // the number were checked. A missing number reads as 0 and is refused. A batch that is
        // repeated under its old number is still answered with ok.
        if (
          Array.isArray(frames) &&
          frames.length <= MAX_FRAMES_PER_BATCH &&
          batch >= 1 &&
          session.send(batch, frames)
        ) {
          return reply(response, 200, { ok: true });
        }
        reply(response, 400, { error: 'The body is no list of broadcast and track messages.' });
      });
    });
  }

  function closeSession(url: URL, _request: IncomingMessage, response: ServerResponse) {
    // An unknown session is fine too, so a phone may close twice.
    sessions.find(url.searchParams.get('sid') ?? '')?.close();
    reply(response, 200, { ok: true });
  }

  /** Each message in a turn of its own: thousands of them fit into one request. */
  async function broadcastFromOutside(_url: URL, request: IncomingMessage, response: ServerResponse) {
    // Outside callers have no session, so they are told apart by their address alone.
    await hear(request, '', async (speaker) => {
      const body = parseBody(await readBytes(request));
      // A body without a list counts as an empty one and still gets the 202.
      for (const message of isRecord(body) && Array.isArray(body.messages) ? body.messages : []) {
        // A broken message is passed over; those after it are still sent.
        if (!isRecord(message)) continue;
        const { topic, event, payload } = message;
        if (typeof topic !== 'string' || typeof event !== 'string') continue;
        // Built anew, so other fields of the message, such as private, go no further. A payload
        // that is no object becomes an empty one.
        const frame = { kind: 'broadcast', event, payload: isRecord(payload) ? payload : {} } as const;
        await speaker.say(JSON.stringify(frame).length, () => rooms.broadcast(topic, frame));
      }
    });
    response.writeHead(202, CROSS_ORIGIN).end();
  }

  function welcome(socket: WebSocket, url: URL, request: IncomingMessage) {
    const { room, key } = namesIn(url);
    const send = sendThrough(traffic, socket);
    // Has no meta until a track message arrives, so a socket that only listens isn't shown as
    // present.
    const member: Member = { key, address: callerAddress(request), meta: null, metaBytes: 0, deliver: send };
    endWhenGone(socket);
    const take = (data: Buffer) => {
      const frame = parseMessage(data.toString('utf8'));
      // Pings are answered here and don't reach the room, so nobody else hears them.
      if (isRecord(frame) && frame.kind === 'ping') send(new Outgoing('{"kind":"pong"}'));
      else rooms.receive(room, member, frame);
    };
    listenTo(traffic, socket, request, take, () => rooms.leave(room, member));
    rooms.join(room, member);
  }

  return {
    /** True when the request was the hub's. */
    handle(request: IncomingMessage, response: ServerResponse): boolean {
      const url = addressOf(request);
      // Nothing has been written yet, so the caller can still answer the request itself.
      if (!paths.has(url.pathname)) return false;
      const route = routes[`${request.method} ${url.pathname}`];
      // Browsers ask this before some requests from another origin. It is settled before the
      // missing route below would make it a 405.
      if (request.method === 'OPTIONS') response.writeHead(204, CROSS_ORIGIN).end();
      else if (!route) reply(response, 405, { error: `${url.pathname} does not take ${request.method}.` });
      else {
        // Within the promise, so that what a route throws at once is caught as well.
        new Promise<void>((resolve) => resolve(route(url, request, response))).catch((error: unknown) => {
          const { status, message } = error instanceof ApiError ? error : UNREADABLE;
          // A route may fail after it has answered, and sending headers twice would throw.
          if (!response.headersSent) reply(response, status, { error: message });
        });
      }
      return true;
    },

    /** True when the socket was the hub's. */
    upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): boolean {
      const url = addressOf(request);
      if (url.pathname !== '/rt') return false;
      const { room, key } = namesIn(url);
      // destroy() returns the socket, so this is true: the request was the hub's, though it was
      // refused.
      if (isTooLong(room, key)) return !!socket.destroy();
      sockets.handleUpgrade(request, socket, head, (opened) => welcome(opened, url, request));
      return true;
    },

    close() {
      sessions.closeAll();
      // Closing the WebSocket server doesn't end connections that are already open, so they are
      // cut one by one.
      for (const socket of sockets.clients) socket.terminate();
      sockets.close();
    },
  };
}

const namesIn = ({ searchParams }: URL) => ({
  room: searchParams.get('room') ?? '',
  key: searchParams.get('key') ?? '',
});

/** Read as the server checked it: another way to read it may throw. */
const addressOf = (request: IncomingMessage) => new URL(request.url ?? '/', 'http://hub');

/**
 * Anything but a positive whole number gives 0: null, 'abc', '-3' and '1.5' do, while '15' gives
 * 15.
 */
function wholeNumber(text: string | null): number {
  const value = Number(text);
  return Number.isSafeInteger(value) && value > 0 ? value : 0;
}

async function readBytes(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    // Counted as the chunks arrive, so that an endless body isn't gathered in memory first.
    // Exactly 1,000,000 bytes still pass.
    if (size > MAX_BODY_BYTES) throw new Error('body too large');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/**
 * Unwraps one extra layer at most: the text "{\"msgs\":[]}", quotes included, first gives a string
 * and then the object in it.
 */
function parseBody(bytes: Buffer): unknown {
  const body = parseMessage(bytes.toString('utf8'));
  // Some native bridges wrap the text they are given into a JSON string once more.
  return typeof body === 'string' ? parseMessage(body) : body;
}
