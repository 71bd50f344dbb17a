import { randomUUID } from 'node:crypto';
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createDailyShare, type FreeBytes } from '../dailyShare';
import { ApiError } from '../http/ApiError';
import { readBody } from '../http/readBody';
import type { Database } from '../openDatabase';
import { runAs, type Caller } from '../rest/runAs';
import { quoteText } from '../rest/sqlText';
import { CONTENT_TYPES, imageType } from './imageType';

const MAX_BYTES = 1_500_000;
const RECEIPTS_A_DAY = 20;

/** Payment screenshots: seen by who uploaded them and by the event's staff. */
export function createReceipts(database: Database, folder: string, freeBytes: FreeBytes) {
  const takeShare = createDailyShare(RECEIPTS_A_DAY, freeBytes);
  return {
    async add(request: Request, url: URL, caller: Caller): Promise<Response> {
      if (!caller.sub) throw new ApiError(401, 'not_signed_in', 'not signed in');
      const bytes = await readBody(request, MAX_BYTES);
      const type = imageType(bytes);
      if (!type) throw new ApiError(415, 'not_an_image', 'That file is not a picture.');
      await takeShare(caller.sub, 1);
      const key = randomUUID();
      await database.query('insert into receipts (key, event_id, user_id, type) values ($1, $2, $3, $4)', [
        key,
        url.searchParams.get('event'),
        caller.sub,
        CONTENT_TYPES[type],
      ]);
      await mkdir(folder, { recursive: true });
      await writeFile(join(folder, key), bytes);
      return Response.json({ key });
    },

    async show(event: string, key: string, caller: Caller): Promise<Response> {
      const asked = `select app.receipt_type(${quoteText(event)}, ${quoteText(key)}) as type`;
      const { row } = await runAs(database, caller, asked);
      // Only keys that the table knows get this far, so the name is one that was made here.
      const bytes = typeof row.type === 'string' ? await readFile(join(folder, key)).catch(() => null) : null;
      if (!bytes) throw new ApiError(404, 'not_found', 'There is no such receipt.');
      return new Response(bytes, {
        headers: { 'content-type': String(row.type), 'cache-control': 'private, no-store' },
      });
    },

    /** Removes what is too old, and pictures whose event is gone. */
    async purge(): Promise<void> {
      // Listed first: a picture that comes in meanwhile is not in the list, and stays.
      const stored = await readdir(folder).catch(() => []);
      const { rows } = await database.query<{ key: string }>('select app.purge_receipts() as key');
      const kept = new Set(rows.map(({ key }) => key));
      for (const key of stored) if (!kept.has(key)) await rm(join(folder, key), { force: true });
    },
  };
}
