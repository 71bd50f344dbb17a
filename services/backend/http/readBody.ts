import { ApiError } from './ApiError';

// A desk sends at most 500 ops at once, and a large event's live snapshot stays under 2 MB.
const MAX_BODY_BYTES = 16_000_000;

export async function readBody(request: Request, maxBytes = MAX_BODY_BYTES): Promise<Buffer<ArrayBuffer>> {
  const tooLarge = () => new ApiError(413, 'body_too_large', `The request is larger than ${maxBytes} bytes.`);
  if (Number(request.headers.get('content-length')) > maxBytes) throw tooLarge();
  const chunks: Uint8Array[] = [];
  let size = 0;
  try {
    for await (const chunk of request.body ?? []) {
      size += chunk.length;
      if (size > maxBytes) break;
      chunks.push(chunk);
    }
  } catch {
    throw new ApiError(400, 'broken_off', 'The request ended before it was complete.');
  }
  if (size > maxBytes) throw tooLarge();
  return Buffer.concat(chunks);
}

export async function readJson(request: Request): Promise<Record<string, unknown>> {
  const text = (await readBody(request)).toString('utf8');
  let value: unknown;
  try {
    value = JSON.parse(text || '{}');
  } catch {
    throw new ApiError(400, 'bad_json', 'The body is not valid JSON.');
  }
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw new ApiError(400, 'bad_json', 'The body must be a JSON object.');
  }
  return value as Record<string, unknown>;
}
