import type { Database } from './openDatabase';

const DUE = `select checkpoint_time < now() - interval '10 minutes'
    or pg_current_wal_insert_lsn() - redo_lsn > 200e6 as is_due
  from pg_control_checkpoint()`;

/** All but the op log, which is by far the largest and only grows. */
const CHANGING_TABLES = `select string_agg(format('%I.%I', schemaname, tablename), ', ') as tables
  from pg_tables where schemaname in ('public', 'auth') and tablename <> 'op_log'`;

/**
 * To be called every few seconds: it does something every ten minutes, or after 200 MB. The embedded Postgres never
 * tidies up by itself, and its log and the room of what was replaced, live documents above all, would grow by a gigabyte
 * a day.
 */
export async function tidyUpWhenDue(database: Database): Promise<void> {
  const { rows } = await database.query<{ is_due: boolean }>(DUE);
  if (rows[0]!.is_due) await tidyUp(database);
}

export async function tidyUp(database: Database): Promise<void> {
  const { rows } = await database.query<{ tables: string }>(CHANGING_TABLES);
  await database.exec(`vacuum ${rows[0]!.tables}`);
  await database.exec('checkpoint');
}
