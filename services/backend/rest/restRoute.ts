/*
 * Answers HTTP requests for tables and procedures. The handler loads the catalog, gathers the
 * request into an `Asked`, takes storage where data may be added, and then goes on to
 * `answerProcedure` for paths under `rpc/` or to `answerTable`. Both build one statement, give it
 * to `runAs` with the caller, and wrap the JSON text that the database made. Refusals are thrown
 * as `ApiError`, not returned.
 */
import { ApiError } from '../http/ApiError';
import { readBody } from '../http/readBody';
import type { FreeBytes } from '../dailyShare';
import type { Database } from '../openDatabase';
import { readCatalog, type Catalog } from './catalog';
import { findProcedure, procedureStatement, readArguments } from './procedureRequest';
import { runAs, type Answer, type Caller } from './runAs';
import { createStorageShare } from './storageShare';
import { tableStatement, type Prefer } from './tableRequest';

const ONE_ROW = 'application/vnd.pgrst.object+json';

/** Tables and procedures over HTTP, each request with its caller's rights. */
export function createRestRoute(database: Database, freeBytes: FreeBytes) {
  const takeStorage = createStorageShare(database, freeBytes);
  // The promise itself is kept, so requests arriving during the first reading share it. Tables
  // created later are not known to this route.
  let catalog: Promise<Catalog> | undefined;

  return async (request: Request, url: URL, path: string, caller: Caller): Promise<Response> => {
    const known = await (catalog ??= readCatalog(database));
    const asked: Asked = {
      url,
      method: request.method,
      prefer: new Set((request.headers.get('prefer') ?? '').split(',').map((value) => value.trim())),
      oneRow: (request.headers.get('accept') ?? '').includes(ONE_ROW),
      body: (await readBody(request)).toString('utf8'),
    };
    // `name` differs from `path` exactly when the prefix was there, which is how procedures are
    // told from tables below.
    const name = path.replace(/^rpc\//, '');
    // A procedure's name does not tell which table it fills, so the table is named here. Storage
    // is taken before the statement runs, so a refusal leaves nothing written.
    if (name.startsWith('award_')) await takeStorage(caller, { table: 'points_ledger', ...asked });
    if (name === 'register_push_device') await takeStorage(caller, { table: 'push_devices', ...asked });
    if (name !== path) return answerProcedure(database, known, name, asked, caller);
    // Requests without a body take no storage, and an unknown table goes straight on to its 404.
    if (known.tables.has(name) && asked.body) await takeStorage(caller, { table: name, ...asked });
    return answerTable(database, known, name, asked, caller);
  };
}

type Asked = { url: URL; method: string; prefer: Prefer; oneRow: boolean; body: string };

async function answerTable(database: Database, catalog: Catalog, name: string, asked: Asked, caller: Caller) {
  const { method, prefer, url } = asked;
  const table = catalog.tables.get(name);
  if (!table) {
    throw new ApiError(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`);
  }
  if (!['GET', 'HEAD', 'POST', 'PATCH', 'DELETE'].includes(method)) {
    throw new ApiError(405, 'PGRST117', `Tables do not take ${method}.`);
  }
  const { sql, rows } = tableStatement(table, method, url.searchParams, prefer, asked.body);
  // One row can be demanded only of a statement that returns rows; a write without them is not
  // checked.
  const { row, touched } = await runAs(database, caller, sql, asked.oneRow && rows ? needOneRow : undefined);
  const reading = method === 'GET' || method === 'HEAD';
  const count = rows ? Number(row.rows) : touched;
  // Reads report the total their statement found, null if it was not counted. Writes report one
  // only when the client asked for `count=exact`.
  const total = reading ? (row.total as number | null) : prefer.has('count=exact') ? count : null;
  const headers = { 'content-range': contentRange(Number(url.searchParams.get('offset') ?? 0), count, total) };
  if (!rows) return new Response(null, { status: method === 'POST' ? 201 : 204, headers });
  // 10 rows of a known total of 25 are answered with 206; without a total the status stays 200.
  const partial = reading && total !== null && count < total;
  return json(String(row.body), method === 'POST' ? 201 : partial ? 206 : 200, asked.oneRow, headers);
}

async function answerProcedure(database: Database, catalog: Catalog, name: string, asked: Asked, caller: Caller) {
  if (asked.method !== 'POST') throw new ApiError(405, 'PGRST117', 'Procedures are called with POST.');
  const values = readArguments(asked.body);
  const procedure = findProcedure(catalog.procedures.get(name) ?? [], name, values);
  // Single values come without a list around them, so there are no brackets to strip and no rows
  // to check.
  const isSet = procedure.returns === 'set';
  const sql = procedureStatement(procedure, values, asked.url.searchParams);
  const { row } = await runAs(database, caller, sql, asked.oneRow && isSet ? needOneRow : undefined);
  if (procedure.returns === 'nothing') return new Response(null, { status: 204 });
  return json(String(row.body), 200, asked.oneRow && isSet, {});
}

/**
 * No row is refused just like several.
 */
function needOneRow(row: Answer) {
  if (row.rows === 1) return;
  const details = `The result contains ${Number(row.rows)} rows`;
  throw new ApiError(406, 'PGRST116', 'Cannot coerce the result to a single JSON object', details);
}

function json(list: string, status: number, oneRow: boolean, headers: Record<string, string>): Response {
  // Cutting the brackets turns `[{"a":1}]` into `{"a":1}`. That is valid JSON only because
  // `needOneRow` has let exactly one row pass.
  const body = oneRow ? list.slice(1, -1) : list;
  return new Response(body || null, { status, headers: { 'content-type': 'application/json', ...headers } });
}

function contentRange(offset: number, count: number, total: number | null): string {
  return `${count ? `${offset}-${offset + count - 1}` : '*'}/${total ?? '*'}`;
}
