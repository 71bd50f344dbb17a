/*
 * Translates query parameters into the pieces of an SQL select: list, conditions, and order with
 * limits. Column names go through `readPath`, which accepts only columns of the source, while
 * values and JSON keys are quoted and operators and casts come from fixed lists. Groups of
 * conditions are read recursively, and their limits count over the whole request. A filter, cast
 * or row count that cannot be read ends the request with a 400.
 */
import { ApiError } from '../http/ApiError';
import type { Columns } from './catalog';
import { quoteName, quoteText } from './sqlText';
import { splitList, unquote } from './splitList';

/** What a request's address asks of a table or of a procedure's rows, as SQL. */
export type Query = {
  /** The select list. */
  select: string;
  /** The columns it reads. */
  reads: Set<string>;
  /**
   * Includes the word `where`, or is empty when there are no filters.
   */
  where: string;
  /** Order, limit and offset. */
  page: string;
  offset: number;
};

/**
 * `name` must be the name or alias of the rows in the from clause, since columns are written with
 * it in front.
 */
type Source = { name: string; columns: Columns };

/** Whole events, of up to 8 MB each. Searched or sorted by, a few dozen of them end the embedded database. */
const DOCUMENTS = new Set(['snapshot', 'payload']);
/** What is looked through for a pattern. It takes time for each letter of each row, so only the beginning counts. */
const NAMES = new Set(['name', 'display_name']);
const NAME_LETTERS = 200;
const PATTERN_LETTERS = 100;
/** In one request. */
const MOST = { conditions: 20, groups: 20, patterns: 1, 'columns to sort by': 20 };

/**
 * Every other parameter is taken for a filter, so a name missing here is looked up as a column.
 */
const NOT_FILTERS = new Set(['select', 'order', 'limit', 'offset', 'on_conflict', 'columns', 'apikey']);

const COMPARISONS: Record<string, string> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
};

const IS: Record<string, string> = { null: 'null', true: 'true', false: 'false', unknown: 'unknown' };

/**
 * These go into the SQL unquoted, so nothing outside the list may pass.
 */
const CASTS = new Set([
  'text',
  'int',
  'int4',
  'int8',
  'integer',
  'bigint',
  'numeric',
  'boolean',
  'date',
  'json',
  'jsonb',
]);

export function readQuery(source: Source, params: URLSearchParams): Query {
  const limit = params.get('limit');
  const offset = params.get('offset');
  const order = readOrder(source, params.get('order'));
  return {
    ...readSelect(source, params.get('select')),
    where: readWhere(source, params),
    page: [
      order && `order by ${order}`,
      limit !== null && `limit ${wholeNumber(limit)}`,
      offset !== null && `offset ${wholeNumber(offset)}`,
    ]
      .filter(Boolean)
      .join(' '),
    offset: offset === null ? 0 : wholeNumber(offset),
  };
}

function readSelect(source: Source, text: string | null): Pick<Query, 'select' | 'reads'> {
  const reads = new Set<string>();
  // Places inside one JSON column count as that column: `data->a,data->b` is refused, as is `*`
  // beside a named column.
  const read = (column: string) => {
    if (reads.has(column)) throw malformed(`${column} is asked for twice`);
    reads.add(column);
  };
  const select = splitList(text || '*').map((item) => {
    if (item === '*') {
      [...source.columns.keys()].forEach(read);
      return `${quoteName(source.name)}.*`;
    }
    // `big:data->cut->>size::int` gives alias `big`, path `data->cut->>size` and cast `int`. The
    // `(?!:)` keeps `name::text` from being read as an alias called name.
    const [, alias, path = '', cast] = /^(?:([^:]+):(?!:))?([^:]+)(?:::(\w+))?$/.exec(item) ?? [];
    if (cast && !CASTS.has(cast)) throw malformed(`"${cast}" is not a type that a column can be read as`);
    const { sql, column, key } = readPath(source, path);
    read(column);
    return `${sql}${cast ? `::${cast}` : ''} as ${quoteName(alias ?? key)}`;
  });
  return { select: select.join(', '), reads };
}

/** A column, or a place inside a JSON column: payload->cut->>size. */
function readPath(source: Source, text: string): { sql: string; column: string; key: string } {
  // The capturing group keeps the arrows: `data->cut->>size` leaves the steps `->`, `cut`, `->>`,
  // `size`, hence the stride of two below.
  const [first = '', ...steps] = text.split(/(->>?)/);
  const column = unquote(first);
  if (!source.columns.has(column)) {
    throw new ApiError(400, '42703', `column ${source.name}.${column} does not exist`);
  }
  let sql = `${quoteName(source.name)}.${quoteName(column)}`;
  let key = column;
  for (let at = 0; at < steps.length; at += 2) {
    key = steps[at + 1] ?? '';
    // A bare number picks an element of a list, a quoted text picks a key of an object. Nine
    // digits still fit Postgres's integer.
    sql += ` ${steps[at]} ${/^\d{1,9}$/.test(key) ? key : quoteText(key)}`;
  }
  // `::` binds tighter than `->`, so without parentheses a cast would hit the last key instead of
  // the value found.
  return { sql: steps.length ? `(${sql})` : sql, column, key };
}

function readOrder(source: Source, text: string | null): string {
  const items = splitList(text ?? '');
  checkCount('columns to sort by', items.length);
  return items
    .map((item) => {
      const [path = '', ...words] = item.split('.');
      const direction = words.includes('desc') ? ' desc' : ' asc';
      // When neither is asked for, Postgres puts nulls last going up and first going down.
      const nulls = words.includes('nullsfirst') ? ' nulls first' : words.includes('nullslast') ? ' nulls last' : '';
      const { sql, column } = readPath(source, path);
      if (DOCUMENTS.has(column)) throw malformed(`Rows are not sorted by their ${column}`);
      return sql + direction + nulls;
    })
    .join(', ');
}

function readWhere(source: Source, params: URLSearchParams): string {
  const count = { conditions: 0, groups: 0, patterns: 0 };
  // Spreading keeps repeated names, so `points=gte.5&points=lt.9` becomes two conditions. A
  // group's name and value are joined again to read `or(…)`, as nested groups are written.
  const conditions = [...params]
    .filter(([name]) => !NOT_FILTERS.has(name))
    .map(([name, value]) => (/^(not\.)?(and|or)$/.test(name) ? readCondition(name + value) : readFilter(name, value)));
  return conditions.length ? `where ${conditions.join(' and ')}` : '';

  function countOne(kind: keyof typeof count) {
    checkCount(kind, ++count[kind]);
  }

  /** Inside or=(…): another group, or column.operator.value. */
  function readCondition(text: string): string {
    // `not.or(a.eq.1,b.gt.2)` becomes `not ((a = '1') or (b > '2'))`, with the columns quoted and
    // qualified.
    const [, not, joint, inner] = /^(not\.)?(and|or)\((.*)\)$/s.exec(text) ?? [];
    if (joint) {
      // Counted before going deeper, so nesting stops at the limit too.
      countOne('groups');
      const parts = splitList(inner ?? '').map(readCondition);
      if (!parts.length) throw malformed(`"${text}" holds no condition`);
      return `${not ? 'not ' : ''}(${parts.join(` ${joint} `)})`;
    }
    const dot = text.indexOf('.');
    if (dot < 0) throw malformed(`"${text}" is no condition`);
    // Only the first dot parts the column, so `a.eq.1.5` keeps its value 1.5. Inside a group,
    // values may be quoted to hold commas; at the top level, quotes belong to the value.
    return readFilter(text.slice(0, dot), text.slice(dot + 1), unquote);
  }

  function readFilter(path: string, text: string, plain = (value: string) => value): string {
    countOne('conditions');
    const { sql, column } = readPath(source, path);
    const [, not, operator = '', value = ''] = /^(not\.)?([a-z]+)\.(.*)$/s.exec(text) ?? [];
    // Documents allow only `is` on the whole column: `payload=is.null` passes,
    // `payload->a=is.null` does not.
    if (DOCUMENTS.has(column) && (operator !== 'is' || path !== column)) {
      throw malformed(`Rows are not found by what their ${column} holds`);
    }
    if (/^i?like$/.test(operator)) {
      countOne('patterns');
      if (!NAMES.has(column)) throw malformed(`Rows are not searched by their ${column}`);
      if (value.length > PATTERN_LETTERS) throw malformed(`A pattern has at most ${PATTERN_LETTERS} letters`);
      return `${not ? 'not ' : ''}(left(${sql}, ${NAME_LETTERS}) ${operator} ${quoteText(plain(value))})`;
    }
    return `${not ? 'not ' : ''}(${compare(sql, operator, value, plain)})`;
  }
}

function compare(sql: string, operator: string, value: string, plain: (value: string) => string): string {
  const comparison = Object.hasOwn(COMPARISONS, operator) && COMPARISONS[operator];
  // A quoted literal takes the type of the column beside it, so '5' also compares as a number.
  if (comparison) return `${sql} ${comparison} ${quoteText(plain(value))}`;
  if (operator === 'is' && Object.hasOwn(IS, value)) return `${sql} is ${IS[value]}`;
  if (operator === 'in' && /^\(.*\)$/s.test(value)) {
    const values = splitList(value.slice(1, -1)).map((item) => quoteText(unquote(item)));
    // `in ()` is not valid SQL. An empty list matches nothing, and under `not` everything.
    return values.length ? `${sql} in (${values.join(', ')})` : 'false';
  }
  throw malformed(`"${operator}.${value}" is not a filter`);
}

/**
 * Signs, fractions and empty text are refused; fifteen digits are still exact in a JavaScript
 * number.
 */
function wholeNumber(text: string): number {
  if (!/^\d{1,15}$/.test(text)) throw malformed(`"${text}" is no number of rows`);
  return Number(text);
}

function checkCount(kind: keyof typeof MOST, count: number) {
  if (count > MOST[kind]) throw malformed(`Too many ${kind} in one request: at most ${MOST[kind]}`);
}

const malformed = (message: string) => new ApiError(400, 'PGRST100', message);
