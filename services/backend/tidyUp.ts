import type { Database } from './openDatabase';

/**
 * To be called now and then. The embedded Postgres never does this by itself: its log, and the room of live documents
 * that others have replaced, would grow by a gigabyte a day.
 */
export async function tidyUp(database: Database): Promise<void> {
  await database.exec('vacuum tournaments');
  await database.exec('checkpoint');
}
