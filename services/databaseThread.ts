/*
 * Runs the database and the backend in a worker thread. At start it checks the disk, opens the
 * database, builds the backend and sets timers for its chores, then sees to the accounts and, if
 * asked, the demonstration data. What it returns lets the starting side show the passwords,
 * connect ports to the backend and close everything.
 */
import { dirname } from 'node:path';
import { workerData } from 'node:worker_threads';
import { COMMUNITY_HUB_URL, GOOGLE_WEB_CLIENT_ID, HANDLE_LOGIN_DOMAIN, LIVE_SITE_URL } from '../src/config';
import { createGoogleTokenReader } from './backend/auth/googleToken';
import { createBackend } from './backend/createBackend';
import { firstAdministrator, newPasswordFor } from './backend/firstAdministrator';
import { openDatabase } from './backend/openDatabase';
import { seedDemo } from './backend/demo/seedDemo';
import { newDemoPasswords, type DemoAccount } from './backend/demo/signIns';
import { tidyUpWhenDue } from './backend/tidyUp';
import { freeBytes, isDiskFull, needRoom, writeOnlyWithRoom } from './fullDisk';
import { answerOn } from './threads/handOver';
import { runAsThread } from './threads/runAsThread';

export type DatabaseThreadData = {
  /**
   * The database's own folder. Its parent is taken as the data folder, whose disk is watched for
   * room.
   */
  folder: string;
  uploads: string;
  secret: string;
  demo: boolean;
  /**
   * The name of an account that gets a new password at this start, or null on an ordinary one.
   */
  newPasswordFor: string | null;
};

const LOOK_FOR_ROOM_EVERY_MS = 1000;
/**
 * Only how often it is asked whether tidying is due; the work itself is much rarer.
 */
const TIDY_EVERY_MS = 5000;
const PURGE_EVERY_MS = 12 * 3_600_000;

/** The database and all that is asked of it: a long answer holds up neither the page nor the judges. */
await runAsThread(async () => {
  const { folder, uploads, secret, demo, newPasswordFor: username } = workerData as DatabaseThreadData;
  const data = dirname(folder);
  // Comes before the database is opened, so that a full disk refuses the start and doesn't stop a
  // write halfway.
  needRoom(data);
  const database = await openDatabase({ folder });
  // Without a client id the secret is ignored. With an id alone, Google's tokens can still be
  // read, but there is no client.
  const googleSecret = GOOGLE_WEB_CLIENT_ID && process.env.GOOGLE_CLIENT_SECRET;
  const backend = createBackend({
    database,
    secret,
    loginDomain: HANDLE_LOGIN_DOMAIN,
    readGoogleToken: GOOGLE_WEB_CLIENT_ID ? createGoogleTokenReader(GOOGLE_WEB_CLIENT_ID) : null,
    googleClient: googleSecret ? { id: GOOGLE_WEB_CLIENT_ID, secret: googleSecret } : null,
    uploads,
    freeBytes: () => freeBytes(data),
    sites: { live: LIVE_SITE_URL, community: COMMUNITY_HUB_URL },
  });
  // The chores catch their own errors, since an unhandled rejection in a timer would end the
  // thread.
  const purge = () => void backend.purgeReceipts().catch((error: unknown) => console.error('Old receipts:', error));
  const tidy = () => void tidyUpWhenDue(database).catch((error: unknown) => console.error('Tidying up:', error));
  // Sets the mode anew each time, so writing is possible again soon after room was made.
  const lookForRoom = () =>
    void writeOnlyWithRoom(database, isDiskFull(data)).catch((error: unknown) => console.error('Room:', error));
  const chores = [
    setInterval(purge, PURGE_EVERY_MS),
    setInterval(tidy, TIDY_EVERY_MS),
    setInterval(lookForRoom, LOOK_FOR_ROOM_EVERY_MS),
  ];

  const made = username
    ? await newPasswordFor(database, username, HANDLE_LOGIN_DOMAIN)
    : await firstAdministrator(database, HANDLE_LOGIN_DOMAIN);
  let demoAccounts: DemoAccount[] = [];
  if (demo) {
    // What it adds belongs to the first account, which must exist by then. A password that nobody saw can be made anew.
    if (!username) await made?.keep();
    // A failure is logged and the start goes on without the demonstration data.
    await seedDemo(database, { loginDomain: HANDLE_LOGIN_DOMAIN, images: `${uploads}/images` }).catch(
      (error: unknown) => console.error('No demonstration data was added:', error),
    );
    demoAccounts = await newDemoPasswords(database, HANDLE_LOGIN_DOMAIN, username ?? undefined);
  }
  // The timer fires for the first time after twelve hours, so a laptop that is switched off daily
  // would never purge without this call.
  purge();
  return {
    ready: { account: made && { username: made.username, password: made.password }, demoAccounts },
    // On a demo start the password may have been kept already, so this can be the second call.
    keepPassword: () => made?.keep(),
    connect: (port) => answerOn(port, backend.handle),
    async close() {
      // Timers stop first, so that none starts a chore on a closed database.
      for (const chore of chores) clearInterval(chore);
      await database.close();
    },
  };
});
