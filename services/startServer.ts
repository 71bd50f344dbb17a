import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { networkInterfaces } from 'node:os';
import { COMMUNITY_HUB_URL, GOOGLE_WEB_CLIENT_ID, HANDLE_LOGIN_DOMAIN, LIVE_SITE_URL } from '../src/config';
import { createGoogleTokenReader } from './backend/auth/googleToken';
import { createBackend } from './backend/createBackend';
import { firstAdministrator } from './backend/firstAdministrator';
import { answerRequest } from './backend/http/nodeBridge';
import { openDatabase } from './backend/openDatabase';
import { seedDemo } from './backend/seedDemo';
import { openDataFolder } from './dataFolder';
import { createLanHub } from './lanHub/lanHub';
import { servePage } from './page/servePage';
import { serveWithHotReload } from './page/serveWithHotReload';
import { StartRefusal } from './StartRefusal';

export type ServerOptions = {
  port: number;
  dataFolder: string;
  /** The folder of the built page; null serves its source with hot reload. */
  page: string | null;
  /** Adds a community with players and events to look around in. */
  demo?: boolean;
};

const PURGE_EVERY_MS = 12 * 3_600_000;

/** The whole product on one port: page, backend and the hall's hub. */
export async function startServer({ port, dataFolder, page, demo = false }: ServerOptions) {
  const data = openDataFolder(dataFolder);
  // The port is taken first, so that a taken one is found out at once; until all is ready callers are asked to wait.
  const server = createServer(askToWait);
  try {
    await listen(server, port);
  } catch (error) {
    data.release();
    throw error;
  }
  const database = await openDatabase({ folder: data.path('postgres') });
  const googleSecret = GOOGLE_WEB_CLIENT_ID && process.env.GOOGLE_CLIENT_SECRET;
  const backend = createBackend({
    database,
    secret: data.keys.secret,
    loginDomain: HANDLE_LOGIN_DOMAIN,
    readGoogleToken: GOOGLE_WEB_CLIENT_ID ? createGoogleTokenReader(GOOGLE_WEB_CLIENT_ID) : null,
    googleClient: googleSecret ? { id: GOOGLE_WEB_CLIENT_ID, secret: googleSecret } : null,
    uploads: data.path('uploads'),
    sites: { live: LIVE_SITE_URL, community: COMMUNITY_HUB_URL },
  });
  const hub = createLanHub({ port, addresses: wifiAddresses });
  const vite = page === null ? await serveWithHotReload(server, data.keys.anonKey) : null;
  const serve = page === null ? vite!.middlewares : servePage(page, data.keys.anonKey);

  server.off('request', askToWait).on('request', (request, response) => {
    response.setHeader('x-content-type-options', 'nosniff');
    if (!hasAddress(request)) return void response.writeHead(400).end();
    if (hub.handle(request, response)) return;
    if (backend.takes((request.url ?? '/').split('?')[0]!)) void answerRequest(backend.handle, request, response);
    else serve(request, response);
  });
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    if (!hasAddress(request)) return void socket.destroy();
    const taken = hub.upgrade(request, socket, head) || backend.upgrade(request, socket, head);
    // What is left may be hot reload's, which listens by itself.
    if (!taken && !vite) socket.destroy();
  });

  const purge = () => void backend.purgeReceipts().catch((error: unknown) => console.error('Old receipts:', error));
  const purging = setInterval(purge, PURGE_EVERY_MS);

  async function close() {
    clearInterval(purging);
    hub.close();
    backend.close();
    await vite?.close();
    server.close();
    server.closeAllConnections();
    await database.close();
    data.release();
  }

  // Last of all: a start that fails must not use up the password that is shown only once.
  const administrator = await firstAdministrator(database, HANDLE_LOGIN_DOMAIN);
  if (demo) {
    await seedDemo(database).catch((error: unknown) => console.error('No demonstration data was added:', error));
  }
  purge();
  return {
    administrator,
    addresses: ['localhost', ...wifiAddresses()].map((host) => `http://${host}:${port}`),
    close,
  };
}

function askToWait(_request: IncomingMessage, response: ServerResponse) {
  response.writeHead(503, { 'retry-after': '1' }).end('Korvanta is starting: try again in a moment.');
}

function listen(server: ReturnType<typeof createServer>, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      const reason = error.code === 'EADDRINUSE' ? 'is used by another program' : `cannot be opened (${error.message})`;
      reject(new StartRefusal(`Port ${port} ${reason}: end that program, or choose another port with PORT.`));
    });
    server.listen(port, resolve);
  });
}

/** Addresses such as "//" cannot be read, and what throws here would end the server. */
const hasAddress = ({ url }: IncomingMessage) => URL.canParse(url ?? '/', 'http://here');

/** Where phones and other laptops of the hall find this one. */
function wifiAddresses(): string[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);
}
