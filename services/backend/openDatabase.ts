import { PGlite } from '@electric-sql/pglite';
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto';
import { StartRefusal } from '../StartRefusal';
import { DURABLE_PARAMS, DurableFolder } from './durableFolder';
import { NEWER_DATA, schemaScript } from './sql/schemaScript';

export type Database = PGlite;

type Source = { folder?: string; copyOf?: Blob };

const SETTINGS = [
  // The usual 128 MB of buffers take half a second to make; one hall's data fits into far less.
  'shared_buffers=16MB',
  // Nobody reads that log, and writing a refused statement of 8 MB into it holds everybody up for seconds.
  'log_min_messages=panic',
  // The log of changes keeps that much when it is tidied up.
  'max_wal_size=128MB',
  // This laptop's day is the hall's.
  `app.time_zone=${Intl.DateTimeFormat().resolvedOptions().timeZone}`,
];
const START_PARAMS = [...PGlite.defaultStartParams, ...SETTINGS.flatMap((setting) => ['-c', setting])];

/** The embedded Postgres with today's schema: in a folder, else in memory. Whoever opens it closes it. */
export async function openDatabase({ folder, copyOf }: Source = {}): Promise<Database> {
  const database = await PGlite.create({
    fs: folder === undefined ? undefined : new DurableFolder(folder),
    loadDataDir: copyOf,
    extensions: { pgcrypto },
    startParams: folder === undefined ? START_PARAMS : [...START_PARAMS, ...DURABLE_PARAMS],
  });
  // A copy comes with the schema it was made of.
  if (!copyOf) {
    await database.exec(schemaScript()).catch((error: Error) => {
      throw error.message === NEWER_DATA ? new StartRefusal(NEWER_DATA) : error;
    });
  }
  return database;
}
