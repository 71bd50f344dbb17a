import { errorMessageText } from '../../shared/errorMessage';
import { getBackend } from './backendClient';

export type Row = Record<string, unknown>;

/** What an error says when there is no backend, or none that answers. */
export const OFFLINE = 'offline';

type Answer = { data?: unknown; count?: number | null; error: unknown; status?: number };

/** An answer without error; an error is thrown as the backend gave it. */
export async function answerOf(asked: PromiseLike<Answer>): Promise<Answer> {
  const answer = await asked;
  // Nobody answered: each browser has words of its own for it, and none is for a person to read.
  if (answer.status === 0) throw new Error(OFFLINE);
  if (answer.error) throw answer.error;
  return answer;
}

export const dataOf = async (asked: PromiseLike<Answer>) => (await answerOf(asked)).data;

/** Reads through a procedure; null in a page without a backend. */
export async function readRpc(name: string, args: Row = {}): Promise<unknown> {
  const backend = await getBackend();
  return backend ? dataOf(backend.rpc(name, args)) : null;
}

export async function requireBackend() {
  const backend = await getBackend();
  if (!backend) throw new Error(OFFLINE);
  return backend;
}

/** Writes through a procedure whose outcome the caller needs: without a backend it throws "offline". */
export async function callRpc(name: string, args: Row = {}): Promise<unknown> {
  return dataOf((await requireBackend()).rpc(name, args));
}

/**
 * For a change that is the same when it is made twice. Without an answer it may have been made or not: the second answer
 * tells.
 */
export async function makeSure<T>(change: () => Promise<T>): Promise<T> {
  try {
    return await change();
  } catch (error) {
    if (errorMessageText(error) !== OFFLINE) throw error;
    return change();
  }
}

/** An update that touched no row was refused by the server's rules, or the row is gone: then it throws the refusal. */
export async function updateRow(table: string, id: string, change: Row, refusal: string): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  const rows = rowsOf(await dataOf(backend.from(table).update(change).eq('id', id).select('id')));
  if (rows.length === 0) throw new Error(refusal);
}

/** A patch as columns. An emptied text is stored as none, except in a required field. */
export function columnsOf<Field extends string>(
  columns: Record<Field, string>,
  patch: Partial<Record<Field, unknown>>,
  required: readonly Field[] = [],
): Row {
  const row: Row = {};
  for (const field of Object.keys(columns) as Field[]) {
    const value = patch[field];
    if (value !== undefined) row[columns[field]] = value === '' && !required.includes(field) ? null : value;
  }
  return row;
}

export function isRow(value: unknown): value is Row {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function rowsOf(data: unknown): Row[] {
  return Array.isArray(data) ? data.filter(isRow) : [];
}

/** Some procedures answer with the record itself, some with a list that begins with it. */
export function firstRow(data: unknown): Row | null {
  const row: unknown = Array.isArray(data) ? data[0] : data;
  return isRow(row) ? row : null;
}

export const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null);
export const listOf = <T>(value: unknown): T[] => (Array.isArray(value) ? (value as T[]) : []);

/** A number, or text that is one (large integers travel as text). */
export function numberOf(value: unknown): number | null {
  const number = typeof value === 'string' && value !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}
