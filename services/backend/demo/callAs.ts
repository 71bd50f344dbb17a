import { setImmediate } from 'node:timers/promises';
import type { Transaction } from '@electric-sql/pglite';

export type Call = (procedure: string, values: Record<string, unknown>) => Promise<unknown>;

/** Calls procedures as somebody who is signed in. */
export function as(tx: Transaction, sub: string): Call {
  return async (procedure, values) => {
    // The database answers at once, and the thread must show now and then that it is alive.
    await setImmediate();
    await tx.query(`select set_config('request.jwt.claims', $1, true)`, [JSON.stringify({ sub })]);
    const names = Object.keys(values).map((name, at) => `${name} => $${at + 1}`);
    const [row] = await rowsOf<{ reply: unknown }>(
      tx,
      `select ${procedure}(${names.join()}) as reply`,
      Object.entries(values).map(([name, value]) =>
        // A list is an array of Postgres only where ids are asked for.
        Array.isArray(value) && name !== 'p_deck_ids' ? JSON.stringify(value) : value,
      ),
    );
    return row?.reply;
  };
}

export async function insert(tx: Transaction, table: string, row: Record<string, unknown>) {
  const columns = Object.keys(row).join();
  const sql = `insert into ${table} (${columns}) select ${columns} from jsonb_populate_record(null::${table}, $1)`;
  await tx.query(sql, [JSON.stringify(row)]);
}

export async function rowsOf<Row>(tx: Transaction, sql: string, values: unknown[] = []): Promise<Row[]> {
  return (await tx.query<Row>(sql, values)).rows;
}
