import { API_BASE_URL } from '../../config';
import { REQUEST_TIMEOUT_MS } from './backendClient';
import { REMEMBER_MS } from './rememberedRead';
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

const kept = new Map<string, { at: number; body: unknown }>();
const running = new Map<string, Promise<unknown>>();

/** The same, at most once a minute for each address. Only answers are kept: after a failure the next call asks again. */
export function fetchJsonCached(path: string): Promise<unknown> {
  const known = kept.get(path);
  if (known && Date.now() - known.at < REMEMBER_MS) return Promise.resolve(known.body);
  const asked =
    running.get(path) ??
    fetchPublicJson(path)
      .then((body) => {
        kept.set(path, { at: Date.now(), body });
        return body;
      })
      .finally(() => running.delete(path));
  running.set(path, asked);
  return asked;
}

/** The last answer in this page, however old. */
export const peekJson = (path: string): unknown => kept.get(path)?.body;

/** The public boards answer with their rows in order. */
export const boardRowsOf = <T>(body: unknown): T[] => (isRow(body) ? listOf<T>(body.rows) : []);
