import { ApiError } from './ApiError';
import { readBody } from './readBody';

type Limit = { bytes: number; values: number };

/** A big event: 512 players and all that they played. */
const WHOLE_EVENT: Limit = { bytes: 8_000_000, values: 500_000 };
const SIGN_IN: Limit = { bytes: 16_000, values: 1000 };
const USUAL: Limit = { bytes: 1_000_000, values: 100_000 };
/** Pictures have limits of their own, and nothing in them is parsed. */
const PICTURE: Limit = { bytes: 5_000_000, values: Infinity };
const MAX_LEVELS = 50;
const LONG_TEXT_BYTES = 1000;

const LIMITS: [path: RegExp, limit: Limit][] = [
  [/^\/rest\/v1\/(op_log|tournaments|rpc\/record_[a-z_]+|rpc\/award_[a-z_]+)$/, WHOLE_EVENT],
  [/^\/auth\//, SIGN_IN],
  [/^\/(img|receipt)$/, PICTURE],
];

/** The same request with its body read, or a refusal before anything has parsed it: one look at the bytes is cheap. */
export async function withinLimits(request: Request, path: string): Promise<Request> {
  if (!request.body) return request;
  const { bytes, values } = LIMITS.find(([start]) => start.test(path))?.[1] ?? USUAL;
  const body = await readBody(request, bytes);
  if (values !== Infinity) checkJson(body, values);
  const asked = new Request(request.url, { method: request.method, headers: request.headers, body });
  // Not everybody says beforehand how much they send.
  asked.headers.set('content-length', String(body.length));
  return asked;
}

/** Counts levels and values as JSON would have them. In anything else the count means nothing, and is low. */
export function checkJson(bytes: Uint8Array, maxValues: number): void {
  let levels = 0;
  let values = 1;
  let inText = false;
  let longFrom = 0;
  for (let at = 0; at < bytes.length; at++) {
    const byte = bytes[at];
    if (inText) {
      if (byte === BACKSLASH) at++;
      else if (byte === QUOTE) inText = false;
      else if (at > longFrom) {
        // Megabytes of text, looked at one by one, would hold up every judge's tap.
        let end = bytes.indexOf(QUOTE, at);
        if (end < 0) break;
        longFrom = end + LONG_TEXT_BYTES;
        while (bytes[end - 1] === BACKSLASH) end--;
        at = end - 1;
      }
    } else if (byte === QUOTE) {
      inText = true;
      longFrom = at + LONG_TEXT_BYTES;
    } else if (byte === COMMA) values++;
    else if (byte === OPEN_OBJECT || byte === OPEN_LIST) {
      levels++;
      values++;
      if (levels > MAX_LEVELS) throw new ApiError(400, 'too_deep', `The body has more than ${MAX_LEVELS} levels.`);
    } else if (byte === CLOSE_OBJECT || byte === CLOSE_LIST) levels--;
  }
  if (values > maxValues) throw new ApiError(413, 'too_many_values', `The body has more than ${maxValues} values.`);
}

const [QUOTE, BACKSLASH, COMMA] = [0x22, 0x5c, 0x2c];
const [OPEN_OBJECT, CLOSE_OBJECT, OPEN_LIST, CLOSE_LIST] = [0x7b, 0x7d, 0x5b, 0x5d];
