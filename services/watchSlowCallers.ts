import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { callerAddress } from './backend/http/nodeBridge';

const MAX_BYTES = 500_000_000;
/** A hall may be one address, and its small calls are in nobody's way. */
const WORTH_ENDING_BYTES = 100_000;
const LOOK_EVERY_MS = 250;
/** A web server in front keeps connections for up to two minutes: what it sends on one that closes just then is lost. */
const KEEP_MS = 180_000;
/** A full hall has a thousand. Were thousands more kept as long, nobody else could connect. */
const MANY_CONNECTIONS = 5000;
const KEEP_OF_MANY_MS = 5000;
/** Some browsers send a few requests before they have the first answer. Each takes memory, however short it is. */
const MAX_UNANSWERED = 20;
/** Of a body. Each becomes an object, and millions of a letter each would fill the memory before anybody reads them. */
const MANY_PIECES = 1000;
const TINY_BYTES = 100;
/** Thousands may have come in at once. Only a listener that throws keeps Node from reading them all. */
const ENOUGH = new Error('Too much at once on one connection.');

type Connection = { address: string; bytesBefore: number; unanswered: Set<ServerResponse> };

/**
 * What is sent or taken in slowly lies in memory meanwhile. Beyond the limit, the address with most of it loses what it
 * began first.
 */
export function watchSlowCallers(server: Server, maxBytes = MAX_BYTES) {
  const busy = new Map<Socket, Connection>();
  process.on('uncaughtException', (error) => {
    if (error !== ENOUGH) throw error;
  });
  server.on('connection', (socket: Socket) => {
    // Only the first of several answers is told by itself that nobody waits for it any more.
    socket.once('close', () => busy.get(socket)?.unanswered.forEach((response) => response.emit('close')));
  });
  server.on('request', (request: IncomingMessage, response: ServerResponse) => {
    const { socket } = request;
    endTinyPieces(request);
    const { unanswered } = busy.get(socket) ?? begin(socket, callerAddress(request));
    unanswered.add(response);
    response.once('close', () => {
      unanswered.delete(response);
      if (unanswered.size === 0) busy.delete(socket);
    });
    if (unanswered.size <= MAX_UNANSWERED) return;
    socket.destroy();
    throw ENOUGH;
  });

  function begin(socket: Socket, address: string): Connection {
    const connection = { address, bytesBefore: socket.bytesRead, unanswered: new Set<ServerResponse>() };
    busy.set(socket, connection);
    return connection;
  }

  function bytesOf(socket: Socket, { bytesBefore, unanswered }: Connection): number {
    return [...unanswered].reduce((sum, { writableLength }) => sum + writableLength, socket.bytesRead - bytesBefore);
  }

  const looking = setInterval(() => {
    server.getConnections((_error, count) => {
      server.keepAliveTimeout = count > MANY_CONNECTIONS ? KEEP_OF_MANY_MS : KEEP_MS;
    });
    const byAddress = new Map<string, number>();
    for (const [socket, connection] of busy) {
      const { address } = connection;
      byAddress.set(address, (byAddress.get(address) ?? 0) + bytesOf(socket, connection));
    }
    let total = [...byAddress.values()].reduce((sum, bytes) => sum + bytes, 0);
    for (const [address] of [...byAddress].sort(([, a], [, b]) => b - a)) {
      for (const [socket, connection] of busy) {
        if (total <= maxBytes) return;
        const bytes = bytesOf(socket, connection);
        if (connection.address !== address || bytes < WORTH_ENDING_BYTES) continue;
        total -= bytes;
        socket.destroy();
      }
    }
  }, LOOK_EVERY_MS);
  server.on('close', () => clearInterval(looking));
}

/** Listening for "data" instead would start the reading before anybody wants the body. */
function endTinyPieces(request: IncomingMessage) {
  // Node takes in what is still sent after the answer, for as long as it comes, but without "push": nobody would count.
  Object.assign(request, { _dump: () => request.removeAllListeners('data').resume() });
  const push = request.push.bind(request);
  let pieces = 0;
  let bytes = 0;
  request.push = (piece: Buffer | null) => {
    if (!piece) return push(null);
    pieces++;
    bytes += piece.length;
    if (pieces < MANY_PIECES || bytes >= pieces * TINY_BYTES) return push(piece);
    request.socket.destroy();
    throw ENOUGH;
  };
}
