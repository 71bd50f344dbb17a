import { MessageChannel } from 'node:worker_threads';
import type { DemoAccount } from './backend/demo/signIns';
import type { DatabaseThreadData } from './databaseThread';
import { openDataFolder } from './dataFolder';
import type { PageThreadData } from './pageThread';
import { watchThread } from './threads/watchThread';
import { wifiAddresses } from './wifiAddresses';

/** For the page, which is built before the server starts. */
export { needRoom } from './fullDisk';

export type ServerOptions = {
  port: number;
  dataFolder: string;
  /** The folder of the built page; null serves its source with hot reload. */
  page: string | null;
  /** Adds a community with players and events to look around in. */
  demo?: boolean;
  /** Somebody at this laptop has lost theirs. */
  newPasswordFor?: string | null;
};

type DatabaseReady = { account: { username: string; password: string } | null; demoAccounts: DemoAccount[] };

/**
 * The whole product on one port, in two threads: one speaks to the hall, one to the database. This one only watches
 * them, so that whatever stops either of them does not end the day.
 */
export async function startServer({ port, dataFolder, page, demo = false, newPasswordFor = null }: ServerOptions) {
  const data = openDataFolder(dataFolder);
  const pageData: PageThreadData = { port, page, keys: data.keys, data: data.path('.') };
  const databaseData: DatabaseThreadData = {
    folder: data.path('postgres'),
    uploads: data.path('uploads'),
    secret: data.keys.secret,
    demo,
    newPasswordFor,
  };
  let database: ReturnType<typeof watchThread<DatabaseReady>> | null = null;

  /** A thread that started anew needs a new way to the other one. */
  function connect() {
    if (!database) return;
    const { port1, port2 } = new MessageChannel();
    hall.post({ kind: 'connect', port: port1 }, [port1]);
    database.post({ kind: 'connect', port: port2 }, [port2]);
  }
  const connectLater = () => void Promise.resolve().then(connect);

  const hall = watchThread<null>({
    name: 'page and hub',
    file: './services/pageThread.ts',
    memoryMb: 1024,
    data: pageData,
    onStart: connectLater,
  });

  async function close() {
    await hall.close();
    await database?.close();
    data.release();
  }

  try {
    // The port is taken first, so that a taken one is found out at once.
    await hall.ready;
    database = watchThread<DatabaseReady>({
      name: 'database',
      file: './services/databaseThread.ts',
      memoryMb: 2048,
      data: databaseData,
      onStart: connectLater,
    });
    const { account, demoAccounts } = await database.ready;
    const addresses = ['localhost', ...wifiAddresses()].map((host) => `http://${host}:${port}`);
    /** A new password counts only from here on: a start that fails before it was shown does not use it up. */
    const keepPassword = () => database!.post({ kind: 'keep password' });
    return { account, demoAccounts, keepPassword, addresses, close };
  } catch (error) {
    await close();
    throw error;
  }
}
