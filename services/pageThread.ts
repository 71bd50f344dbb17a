import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { workerData } from 'node:worker_threads';
import { answerRequest } from './backend/http/nodeBridge';
import { createTraffic } from './traffic/createTraffic';
import { createFront } from './backend/createFront';
import type { Keys } from './dataFolder';
import { isDiskFull } from './fullDisk';
import { createLanHub } from './lanHub/lanHub';
import { servePage } from './page/servePage';
import { serveWithHotReload } from './page/serveWithHotReload';
import { StartRefusal } from './StartRefusal';
import { createRemoteHandle } from './threads/handOver';
import { runAsThread } from './threads/runAsThread';
import { watchSlowCallers } from './watchSlowCallers';
import { wifiAddresses } from './wifiAddresses';

export type PageThreadData = { port: number; page: string | null; keys: Keys; data: string };

/** So many connections may wait to be taken: of the usual five hundred a script leaves none to the phones. */
const MAX_WAITING = 4096;

/** Everything that speaks to the hall: the page, the hub of the judges, channels, and the way to the database. */
await runAsThread(async () => {
  const { port, page, keys, data } = workerData as PageThreadData;
  const { secret, anonKey } = keys;
  const server = createServer();
  await listen(server, port);
  watchSlowCallers(server);
  const database = createRemoteHandle(() => isDiskFull(data));
  const traffic = createTraffic();
  const front = createFront(database.handle, secret, traffic);
  const hub = createLanHub({ port, addresses: wifiAddresses, traffic });
  const vite = page === null ? await serveWithHotReload(server, anonKey) : null;
  const serve = page === null ? vite!.middlewares : servePage(page, anonKey);

  server.on('request', (request: IncomingMessage, response: ServerResponse) => {
    response.setHeader('x-content-type-options', 'nosniff');
    if (!hasAddress(request)) return void response.writeHead(400).end();
    if (hub.handle(request, response)) return;
    if (front.takes((request.url ?? '/').split('?')[0]!)) void answerRequest(front.handle, request, response);
    else serve(request, response);
  });
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    if (!hasAddress(request)) return void socket.destroy();
    const taken = hub.upgrade(request, socket, head) || front.upgrade(request, socket, head);
    // What is left may be hot reload's, which listens by itself.
    if (!taken && !vite) socket.destroy();
  });

  return {
    ready: null,
    connect: database.connect,
    async close() {
      hub.close();
      front.close();
      await vite?.close();
      server.close();
      server.closeAllConnections();
    },
  };
});

function listen(server: ReturnType<typeof createServer>, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      const reason = error.code === 'EADDRINUSE' ? 'is used by another program' : `cannot be opened (${error.message})`;
      reject(new StartRefusal(`Port ${port} ${reason}: end that program, or choose another port with PORT.`));
    });
    server.listen({ port, backlog: MAX_WAITING }, resolve);
  });
}

/** Addresses such as "//" cannot be read, and what throws here would end the server. */
function hasAddress({ url }: IncomingMessage): boolean {
  return URL.canParse(url ?? '/', 'http://here');
}
