import { randomUUID } from 'node:crypto';
import { setImmediate } from 'node:timers/promises';
import { createTurns } from '../../traffic/turns';
import { ApiError } from './ApiError';
import { CALLER_ADDRESS } from './nodeBridge';

// A desk sends at most 500 ops at once, and a large event's live snapshot stays under 2 MB.
const MAX_BODY_BYTES = 16_000_000;
/** Hundreds of long bodies at once would hold up every tap, so they are read piece by piece, in turns. */
const FIRST_PIECE_BYTES = 100_000;
const PIECE_BYTES = 500_000;
const takeTurn = createTurns({ atOnce: 4 });

export async function readBody(request: Request, maxBytes = MAX_BODY_BYTES): Promise<Buffer<ArrayBuffer>> {
  const tooLarge = () => new ApiError(413, 'body_too_large', `The request is larger than ${maxBytes} bytes.`);
  if (Number(request.headers.get('content-length')) > maxBytes) throw tooLarge();
  const chunks: Uint8Array[] = [];
  const visitor = { address: request.headers.get(CALLER_ADDRESS) ?? '', person: randomUUID() };
  let size = 0;
  let pieceEnd = FIRST_PIECE_BYTES;
  try {
    for await (const chunk of request.body ?? []) {
      size += chunk.length;
      if (size > maxBytes) break;
      chunks.push(chunk);
      if (size < pieceEnd) continue;
      pieceEnd = size + PIECE_BYTES;
      await takeTurn(visitor, setImmediate);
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
