import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer, type WebSocket } from 'ws';
import { isRecord } from '../../src/shared/isRecord';
import { endWhenGone } from '../endWhenGone';
import { parseMessage } from '../parseMessage';
import { createPollSessions } from './pollSessions';
import { createRooms, type Member } from './rooms';

const MAX_BODY_BYTES = 1_000_000;
const MAX_FRAMES_PER_BATCH = 100;
/** Who doesn't read is dropped: what waits for them would fill the memory. */
const MAX_WAITING_BYTES = 8_000_000;
const MAX_POLL_WAIT_MS = 30_000;

// The console may be open on an https address and still look for the hub on its own laptop.
const CROSS_ORIGIN = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, OPTIONS',
  'access-control-allow-headers': '*',
  'access-control-allow-private-network': 'true',
};

export type LanHubOptions = { port: number; addresses: () => string[]; silenceMs?: number };

/** Carries judge traffic between the desk and the phones of one hall, without internet. */
export function createLanHub({ port, addresses, silenceMs }: LanHubOptions) {
  const rooms = createRooms();
  const sessions = createPollSessions(rooms, silenceMs);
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
  const paths = new Set(Object.keys(routes).map((route) => route.split(' ')[1]));

  function openSession(url: URL, _request: IncomingMessage, response: ServerResponse) {
    const room = url.searchParams.get('room');
    if (!room) return reply(response, 400, { error: 'The address names no room.' });
    reply(response, 200, { sid: sessions.open(room, url.searchParams.get('key') ?? '').id });
  }

  async function pollSession(url: URL, _request: IncomingMessage, response: ServerResponse) {
    const session = sessions.find(url.searchParams.get('sid') ?? '');
    if (!session) return replyGone(response);
    const callerGone = new AbortController();
    response.on('close', () => callerGone.abort());
    const wait = Math.min(wholeNumber(url.searchParams.get('wait')), MAX_POLL_WAIT_MS);
    const msgs = await session.poll(wholeNumber(url.searchParams.get('after')), wait, callerGone.signal);
    reply(response, 200, { msgs });
  }

  async function sendToRoom(url: URL, request: IncomingMessage, response: ServerResponse) {
    const session = sessions.find(url.searchParams.get('sid') ?? '');
    if (!session) return replyGone(response);
    const body = await readJson(request);
    const frames = isRecord(body) ? body.msgs : null;
    const batch = wholeNumber(url.searchParams.get('n'));
    if (!Array.isArray(frames) || frames.length > MAX_FRAMES_PER_BATCH || batch < 1 || !session.send(batch, frames)) {
      return reply(response, 400, { error: 'The body is no list of broadcast and track messages.' });
    }
    reply(response, 200, { ok: true });
  }

  function closeSession(url: URL, _request: IncomingMessage, response: ServerResponse) {
    sessions.find(url.searchParams.get('sid') ?? '')?.close();
    reply(response, 200, { ok: true });
  }

  async function broadcastFromOutside(_url: URL, request: IncomingMessage, response: ServerResponse) {
    const body = await readJson(request);
    for (const message of isRecord(body) && Array.isArray(body.messages) ? body.messages : []) {
      if (!isRecord(message) || typeof message.topic !== 'string' || typeof message.event !== 'string') continue;
      const payload = isRecord(message.payload) ? message.payload : {};
      rooms.broadcast(message.topic, { kind: 'broadcast', event: message.event, payload });
    }
    response.writeHead(202, CROSS_ORIGIN).end();
  }

  function welcome(socket: WebSocket, url: URL) {
    const room = url.searchParams.get('room') ?? '';
    const member: Member = {
      key: url.searchParams.get('key') ?? '',
      meta: null,
      deliver: (frame) => {
        if (socket.bufferedAmount > MAX_WAITING_BYTES) socket.terminate();
        else socket.send(JSON.stringify(frame));
      },
    };
    endWhenGone(socket);
    socket.on('close', () => rooms.leave(room, member));
    socket.on('message', (data) => {
      const frame = parseMessage((data as Buffer).toString('utf8'));
      if (isRecord(frame) && frame.kind === 'ping') socket.send('{"kind":"pong"}');
      else rooms.receive(room, member, frame);
    });
    rooms.join(room, member);
  }

  return {
    /** True when the request was the hub's. */
    handle(request: IncomingMessage, response: ServerResponse): boolean {
      const url = addressOf(request);
      if (!paths.has(url.pathname)) return false;
      const route = routes[`${request.method} ${url.pathname}`];
      if (request.method === 'OPTIONS') response.writeHead(204, CROSS_ORIGIN).end();
      else if (!route) reply(response, 405, { error: `${url.pathname} does not take ${request.method}.` });
      else {
        Promise.resolve(route(url, request, response)).catch(() => {
          if (!response.headersSent) reply(response, 400, { error: 'The request could not be read.' });
        });
      }
      return true;
    },

    /** True when the socket was the hub's. */
    upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): boolean {
      const url = addressOf(request);
      if (url.pathname !== '/rt') return false;
      sockets.handleUpgrade(request, socket, head, (opened) => welcome(opened, url));
      return true;
    },

    close() {
      sessions.closeAll();
      for (const socket of sockets.clients) socket.terminate();
      sockets.close();
    },
  };
}

/** Read as the server checked it: another way to read it may throw. */
const addressOf = (request: IncomingMessage) => new URL(request.url ?? '/', 'http://hub');

function reply(response: ServerResponse, status: number, body: unknown) {
  response
    .writeHead(status, { 'content-type': 'application/json', 'cache-control': 'no-store', ...CROSS_ORIGIN })
    .end(JSON.stringify(body));
}

function replyGone(response: ServerResponse) {
  reply(response, 410, { error: 'This session has ended. Open a new one.' });
}

function wholeNumber(text: string | null): number {
  const value = Number(text);
  return Number.isSafeInteger(value) && value > 0 ? value : 0;
}

async function readJson(request: IncomingMessage): Promise<unknown> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    if (size > MAX_BODY_BYTES) throw new Error('body too large');
    chunks.push(chunk);
  }
  const body = parseMessage(Buffer.concat(chunks).toString('utf8'));
  // Some native bridges wrap the text they are given into a JSON string once more.
  return typeof body === 'string' ? parseMessage(body) : body;
}
