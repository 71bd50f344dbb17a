import { noRoom } from '../../fullDisk';
import { ApiError } from '../http/ApiError';
import type { Caller } from './runAs';

type PostgresError = Error & { code: string; detail?: string; hint?: string };

/** What Postgres refused, as the client reads it. Anything unforeseen stays inside and is logged by the caller. */
export function refusalOf(error: unknown, caller: Caller): ApiError | null {
  if (error instanceof ApiError) return error;
  if (error instanceof URIError) return new ApiError(400, 'bad_address', 'The address is not encoded as it should be.');
  if (!(error instanceof Error) || !/^[0-9A-Z]{5}$/.test((error as PostgresError).code ?? '')) return null;
  const { code, message, detail, hint } = error as PostgresError;
  // Postgres found no room, or may no longer write because there is hardly any.
  if (code === '53100' || code === '25006') return noRoom();
  const status = statusOf(code, caller);
  if (status === null) return null;
  // The page compares these as whole messages; Postgres has its own words for each way to refuse a table.
  if (code === '42501') return new ApiError(status, code, caller.role === 'anon' ? 'not signed in' : 'not authorized');
  // What the database itself refuses would name the rows that are in the way, and with them other people.
  const isOwnWord = /^P(0|T)/.test(code);
  return new ApiError(status, code, message, isOwnWord ? (detail ?? null) : null, hint ?? null);
}

function statusOf(code: string, caller: Caller): number | null {
  if (code === '42501') return caller.role === 'anon' ? 401 : 403;
  if (code === '23505' || code === '23503') return 409;
  if (code === '42883') return 404;
  // A procedure may name the status itself.
  if (/^PT[45]\d\d$/.test(code)) return Number(code.slice(2));
  // Bad values, broken conditions, refusals of procedures, and SQL that does not fit the tables.
  return /^(22|23|P0|42|21|54)/.test(code) ? 400 : null;
}
