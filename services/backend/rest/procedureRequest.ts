/*
 * Turns the JSON body of a procedure call into one SQL statement. `readArguments` parses the body,
 * `findProcedure` picks the overload by argument names, and `procedureStatement` writes the call.
 * The values travel as a single quoted JSON text that Postgres converts to the declared types, and
 * names in the SQL come from the catalog. What the procedure returns decides the statement's form.
 */
import { ApiError } from '../http/ApiError';
import type { Argument, Procedure } from './catalog';
import { readQuery } from './readQuery';
import { quoteName, quoteText } from './sqlText';
import { asJson } from './tableRequest';

type Values = Record<string, unknown>;

/** The procedure of that name that takes these arguments. */
export function findProcedure(procedures: Procedure[], name: string, values: Values): Procedure {
  const given = Object.keys(values);
  // Names alone decide, not types, and the first match wins. For f(a, b default 0), {a} and {a, b}
  // fit, but {b} lacks a and {a, c} has a name too many.
  const found = procedures.find(
    (procedure) =>
      given.every((key) => procedure.arguments.some((argument) => argument.name === key)) &&
      procedure.arguments.every((argument) => argument.optional || Object.hasOwn(values, argument.name)),
  );
  if (found) return found;
  const list = given.length ? `(${given.toSorted().join(', ')})` : ' without parameters';
  throw new ApiError(404, 'PGRST202', `Could not find the function public.${name}${list} in the schema cache`);
}

/**
 * An empty body means no arguments. Lists, null and plain values are refused, as they carry no
 * names.
 */
export function readArguments(body: string): Values {
  let values: unknown;
  try {
    values = JSON.parse(body || '{}');
  } catch {
    throw new ApiError(400, 'PGRST102', 'The body is not valid JSON.');
  }
  if (typeof values === 'object' && values !== null && !Array.isArray(values)) return values as Values;
  throw new ApiError(400, 'PGRST102', 'The body must be an object with the arguments.');
}

/** What a person types into a search, and whom a page asks about, or gives points to, at once. */
function checkSize({ name, type }: Argument, value: unknown) {
  const isSearch = /^p_(q|query|search)$/.test(name);
  const isList = type.endsWith('[]') || name === 'p_awards';
  if (isSearch && asText(value).length > 200)
    throw new ApiError(400, 'too_long', 'A search has at most 200 characters.');
  if (isList && asList(value).length > 2000) throw new ApiError(400, 'too_many', 'A call names at most 2,000 people.');
}

/** Postgres takes a list for a text, a text for a list, and lists within a list for one. */
const asText = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value));
/**
 * The text '{a,b,c}' counts as 3 by its commas, and [[1, 2], [3]] counts as 3 once flattened.
 */
const asList = (value: unknown) => (typeof value === 'string' ? value.split(',') : [value].flat(Infinity));

export function procedureStatement(procedure: Procedure, values: Values, params: URLSearchParams): string {
  const name = quoteName(procedure.name);
  // Arguments left out are not mentioned in the call, so Postgres applies their defaults. An
  // explicit null is passed on as null.
  const given = procedure.arguments.filter((argument) => Object.hasOwn(values, argument.name));
  for (const argument of given) checkSize(argument, values[argument.name]);
  const call = `${name}(${given.map((argument) => `${quoteName(argument.name)} => _given.${quoteName(argument.name)}`).join(', ')})`;
  const fields = given.map((argument) => `${quoteName(argument.name)} ${argument.type}`).join(', ');
  // `json_to_record` needs at least one field, so a call without arguments selects from a single
  // dummy row.
  const from = given.length
    ? `from json_to_record(${quoteText(JSON.stringify(values))}::json) as _given (${fields})`
    : 'from (values (1)) _given';
  // Without the `coalesce`, an SQL null would leave no body at all instead of the JSON word null.
  if (procedure.returns !== 'set') {
    return `select coalesce(to_json(${call})::text, 'null') as body, 1 as rows, null as total ${from}`;
  }
  // In the select list a set yields one row per value; an empty set becomes `[]`.
  if (!procedure.columns) {
    return `select coalesce(json_agg(_value), '[]')::text as body, count(*)::int as rows, null as total
from (select ${call} as _value ${from}) _list`;
  }
  // Only rows with columns can be filtered and sorted. The call gets the procedure's name as alias
  // because `readQuery` puts that name before each column, and `lateral` lets it read `_given`.
  const query = readQuery({ name: procedure.name, columns: procedure.columns }, params);
  return asJson(`select ${query.select} ${from} cross join lateral ${call} as ${name} ${query.where} ${query.page}`);
}
