import { createDailyShare, type FreeBytes } from '../dailyShare';
import { ApiError } from '../http/ApiError';
import type { Database } from '../openDatabase';
import { runAs, type Answer, type Caller } from './runAs';
import { quoteText } from './sqlText';
import { readRows } from './tableRequest';

/** About ten events. */
const BYTES_A_DAY = 20_000_000;
const DOCUMENT_BYTES = 2_000_000;
/** Those of a thousand events. */
const ALL_DOCUMENTS_BYTES = 100_000_000;
/** The ids of an op and its event take a tenth of it. */
const IDS_BYTES = 1000;

type Write = { table: string; method: string; body: string };

/**
 * Anybody can make an account and fill the disk. So there is a limit for those whom neither the platform nor a verified
 * community knows. No code here may read as if an op's content were refused: desks send again what found no room.
 */
export function createStorageShare(database: Database, freeBytes: FreeBytes) {
  const takeShare = createDailyShare(BYTES_A_DAY, freeBytes);

  return async (caller: Caller, write: Write): Promise<void> => {
    const { sub } = caller;
    if (!sub || write.method === 'DELETE' || (await ask(caller, 'select app.is_trusted() as yes')).yes) return;
    if (write.table === 'tournaments') await needRoomForDocument(caller, write);
    const bytes = write.table === 'op_log' ? await bytesOfNewOps(caller, write.body) : write.body.length;
    // What is changed takes the place of what was there, and so do an event's points, recorded again and again.
    if (write.method !== 'POST' || write.table === 'points_ledger') return takeShare(sub, 0);
    if (bytes === 0) return;
    await takeShare(sub, bytes).catch(async (refusal) => {
      // Its desks must learn first that an event is deleted, and the database tells them.
      if (write.table !== 'tournaments' || !(await areDeleted(readRows(write.body)))) throw refusal;
    });
  };

  async function ask(caller: Caller, sql: string): Promise<Answer> {
    return (await runAs(database, caller, sql)).row;
  }

  async function needRoomForDocument(caller: Caller, { method, body }: Write) {
    if (body.length > DOCUMENT_BYTES) {
      throw new ApiError(413, 'body_too_large', `A live document has at most ${DOCUMENT_BYTES} bytes.`);
    }
    if (method === 'POST') return;
    const { bytes } = await ask(caller, 'select sum(pg_column_size(snapshot))::int as bytes from tournaments');
    if (Number(bytes) > ALL_DOCUMENTS_BYTES) {
      throw new ApiError(507, 'documents_full', 'This account has no room for more live documents.');
    }
  }

  /** A desk sends its whole log again and again. Where it has no right to write, nothing will be stored. */
  async function bytesOfNewOps(caller: Caller, body: string): Promise<number> {
    const ops = readRows(body);
    const named = JSON.stringify(ops.map(({ op_id, tournament_id }) => ({ op_id, tournament_id })));
    // The database would read megabytes only to say that they are no id.
    if (named.length > (ops.length + 1) * IDS_BYTES)
      throw new ApiError(400, '22P02', 'The ids of ops and events are short.');
    const { is_own, stored } = await ask(
      caller,
      `with op as (select * from json_to_recordset(${quoteText(named)}::json) as op (op_id text, tournament_id uuid))
       select exists (select from tournaments where id in (select tournament_id from op)) as is_own,
         (select coalesce(json_agg(op_id), '[]') from op_log where op_id in (select op_id from op)) as stored`,
    );
    const known = new Set(stored as string[]);
    return is_own ? JSON.stringify(ops.filter(({ op_id }) => !known.has(op_id as string))).length - 2 : 0;
  }

  async function areDeleted(events: Record<string, unknown>[]): Promise<boolean> {
    const ids = events.map(({ id }) => id);
    const { rows } = await database.query('select from deleted_tournaments where id::text = any ($1)', [ids]);
    return rows.length === ids.length;
  }
}
