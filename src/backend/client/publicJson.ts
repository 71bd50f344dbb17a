import { API_BASE_URL } from '../../config';
import { REQUEST_TIMEOUT_MS } from './backendClient';
import { rememberedRead } from './rememberedRead';
import { isRow, listOf, OFFLINE } from './request';

/** The product's public pages as data, read without sign-in. An answer that says "there is none" is null. */
export async function fetchPublicJson(path: string): Promise<unknown> {
  const signal = AbortSignal.timeout(REQUEST_TIMEOUT_MS);
  const response = await fetch(`${API_BASE_URL}${path}`, { cache: 'no-store', signal }).catch(() => null);
  if (response?.status === 404) return null;
  if (!response?.ok) throw new Error(OFFLINE);
  return response.json().catch(() => {
    throw new Error(OFFLINE);
  });
}

const reads = new Map<string, ReturnType<typeof rememberedRead<unknown>>>();

function readOf(path: string) {
  const read = reads.get(path) ?? rememberedRead(() => fetchPublicJson(path));
  reads.set(path, read);
  return read;
}

/** The same, at most once a minute for each address. Only answers are kept: after a failure the next call asks again. */
export const fetchJsonCached = (path: string) => readOf(path).read();

/** The last answer in this page, however old. */
export const peekJson = (path: string): unknown => readOf(path).peek()?.value;

/** The public boards answer with their rows in order. */
export const boardRowsOf = <T>(body: unknown): T[] => (isRow(body) ? listOf<T>(body.rows) : []);
