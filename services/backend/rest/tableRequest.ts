/*
 * Turns one REST request on a table into the text of a single SQL statement, which it doesn't run.
 * tableStatement reads the query, refuses requests that would touch too much, and builds a select
 * or a write. Whatever returns rows goes through asJson, so the answer is one row with body, rows
 * and total. Column names from the body, `columns` and `on_conflict` are checked against the
 * catalogue before they are quoted into the text; values travel as one quoted JSON literal.
 */
import { ApiError } from '../http/ApiError';
import type { Table } from './catalog';
import { readQuery, type Query } from './readQuery';
import { quoteName, quoteText } from './sqlText';

/**
 * `rows` is true when the first row of the answer holds body, rows and total; a bare write leaves
 * just the number of touched rows.
 */
export type Statement = { sql: string; rows: boolean };

/** "Prefer: return=representation, resolution=merge-duplicates" and the like. */
export type Prefer = Set<string>;

/** An account can add thousands of rows there. One change of them all would write gigabytes. */
const IN_THOUSANDS = new Set(['tournaments', 'players']);

export function tableStatement(
  table: Table,
  method: string,
  params: URLSearchParams,
  prefer: Prefer,
  body: string,
): Statement {
  const query = readQuery(table, params);
  // HEAD doesn't count by itself, since readSql gives it an empty body whatever columns are read.
  const returnsRows = method === 'GET' || prefer.has('return=representation');
  if (returnsRows && query.reads.has('snapshot') && !namesOneRow(params)) {
    throw new ApiError(400, 'PGRST100', 'A snapshot is read by the id of its event: id=eq.…');
  }
  if (method === 'PATCH' && IN_THOUSANDS.has(table.name) && !namesOneRow(params)) {
    throw new ApiError(400, 'PGRST100', `Rows of ${table.name} are changed one by one: id=eq.…`);
  }
  if (method === 'GET' || method === 'HEAD') return { sql: readSql(table, query, method, prefer), rows: true };
  const write = writeSql(table, method, params, query, prefer, body);
  if (!prefer.has('return=representation')) return { sql: write, rows: false };
  const name = quoteName(table.name);
  // A PATCH joins `_given`, which has columns of the same names, so a bare name in `returning`
  // would be ambiguous.
  const columns = [...query.reads].map((column) => `${name}.${quoteName(column)}`).join(', ');
  // The written rows get the table's own name as alias, so that the select and page parts made for
  // the table fit them too.
  return {
    sql: `with _written as (${write} returning ${columns})
${asJson(`select ${query.select} from _written as ${name} ${query.page}`)}`,
    rows: true,
  };
}

/**
 * Looks at the raw parameters: `id=eq.5` passes, `id=in.(5)` doesn't.
 */
const namesOneRow = (params: URLSearchParams) => params.getAll('id').some((value) => value.startsWith('eq.'));

/** One row: the list as text, and how many are in it. */
export function asJson(select: string, total = 'null'): string {
  // json_agg over no rows is null, hence the coalesce. `total` is SQL text, not a value.
  return `select coalesce(json_agg(_row), '[]')::text as body, count(*)::int as rows, ${total} as total from (${select}) _row`;
}

function readSql(table: Table, query: Query, method: string, prefer: Prefer): string {
  const from = `from ${quoteName(table.name)} ${query.where}`;
  // Uses the same filter without query.page, so matches outside the returned page are counted too.
  const total = prefer.has('count=exact') ? `(select count(*)::int ${from})` : 'null';
  if (method === 'HEAD') return `select '' as body, 0 as rows, ${total} as total`;
  return asJson(`select ${query.select} ${from} ${query.page}`, total);
}

function writeSql(
  table: Table,
  method: string,
  params: URLSearchParams,
  query: Query,
  prefer: Prefer,
  body: string,
): string {
  const name = quoteName(table.name);
  // Comes before readRows, because an empty body would fail there as invalid JSON.
  if (method === 'DELETE') return `delete from ${name} ${query.where}`;
  const rows = readRows(body);
  const columns = namedColumns(table, rows, method === 'POST' ? params.get('columns') : null);
  const list = columns.map(quoteName).join(', ');
  // A key that a row lacks becomes null, not the column's default: `[{"a":1},{"b":2}]` gives the
  // rows (1, null) and (null, 2).
  const given = `(select ${list} from json_populate_recordset(null::${name}, ${quoteText(JSON.stringify(rows))}::json)) _given`;
  if (method === 'PATCH') {
    // Nothing to change: the rows stay, and none is answered.
    if (!columns.length) return `update ${name} set ${quoteName([...table.columns.keys()][0]!)} = null where false`;
    const changes = columns.map((column) => `${quoteName(column)} = _given.${quoteName(column)}`).join(', ');
    return `update ${name} set ${changes} from ${given} ${query.where}`;
  }
  if (!columns.length) return `insert into ${name} default values`;
  return `insert into ${name} (${list}) select * from ${given} ${onConflict(table, columns, params, prefer)}`;
}

function onConflict(table: Table, columns: string[], params: URLSearchParams, prefer: Prefer): string {
  const merge = prefer.has('resolution=merge-duplicates');
  if (!merge && !prefer.has('resolution=ignore-duplicates')) return '';
  // Without `on_conflict` the primary key decides what a duplicate is.
  const keys = params.get('on_conflict')?.split(',') ?? table.primaryKey;
  for (const key of keys) if (!table.columns.has(key)) throw unknownColumn(table, key);
  const target = `on conflict (${keys.map(quoteName).join(', ')}) do`;
  const changes = columns.map((column) => `${quoteName(column)} = excluded.${quoteName(column)}`).join(', ');
  return merge ? `${target} update set ${changes}` : `${target} nothing`;
}

/**
 * A single object becomes a list of one, and an empty list passes.
 */
export function readRows(body: string): Record<string, unknown>[] {
  let value: unknown;
  try {
    value = JSON.parse(body);
  } catch {
    throw new ApiError(400, 'PGRST102', 'The body is not valid JSON.');
  }
  const rows = Array.isArray(value) ? value : [value];
  if (rows.some((row) => typeof row !== 'object' || row === null || Array.isArray(row))) {
    throw new ApiError(400, 'PGRST102', 'The body must be a row or a list of rows.');
  }
  return rows as Record<string, unknown>[];
}

function namedColumns(table: Table, rows: Record<string, unknown>[], listed: string | null): string[] {
  const names = listed?.split(',').map((name) => name.replace(/^"(.*)"$/, '$1'));
  // Listed names replace the body's keys, so keys outside the list are dropped. The set keeps a
  // column from being named twice, which an insert refuses.
  const columns = [...new Set(names ?? rows.flatMap(Object.keys))];
  for (const column of columns) if (!table.columns.has(column)) throw unknownColumn(table, column);
  return columns;
}

function unknownColumn(table: Table, column: string): ApiError {
  return new ApiError(400, 'PGRST204', `Could not find the '${column}' column of '${table.name}' in the schema cache`);
}
