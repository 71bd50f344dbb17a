import type { Transaction } from '@electric-sql/pglite';
import { ApiError } from '../http/ApiError';
import type { Database } from '../openDatabase';
import { quoteText } from './sqlText';

/** Who asks: what the access token says, or nobody. Row security and procedures read the same claims. */
export type Caller = { role: 'anon' | 'authenticated'; sub?: string; email?: string; session_id?: string };

export type Answer = Record<string, unknown>;

/**
 * Runs one statement with the caller's rights and gives its first row and the number of rows it touched. When `check`
 * throws, nothing was written.
 */
export async function runAs(
  database: Database,
  caller: Caller,
  sql: string,
  check?: (row: Answer) => void,
): Promise<{ row: Answer; touched: number }> {
  // Several statements sent as one text are one transaction, and both settings end with it.
  const text = `select set_config('role', ${quoteText(caller.role)}, true),
    set_config('request.jwt.claims', ${quoteText(JSON.stringify(caller))}, true);
${sql}`;
  const run = async (connection: Database | Transaction) => {
    const [, result] = await connection.exec(text);
    // What overflows the embedded database's stack ends without an error and without a result.
    if (!result) throw new ApiError(400, '54001', 'The request is too complex.');
    const row = (result.rows[0] ?? {}) as Answer;
    check?.(row);
    return { row, touched: result.affectedRows ?? 0 };
  };
  return check ? database.transaction(run) : run(database);
}
