import type { ServerResponse } from 'node:http';

// The console may be open on an https address and still look for the hub on its own laptop.
export const CROSS_ORIGIN = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, OPTIONS',
  'access-control-allow-headers': '*',
  'access-control-allow-private-network': 'true',
};

const LONG_BYTES = 10_000;

export function reply(response: ServerResponse, status: number, body: unknown) {
  replyInParts(response, status, [JSON.stringify(body)]);
}

export function replyGone(response: ServerResponse) {
  reply(response, 410, { error: 'This session has ended. Open a new one.' });
}

/** Long parts, which many are sent, are not copied for each. */
export function replyInParts(response: ServerResponse, status: number, parts: (string | Buffer)[]) {
  const joined = joinShort(parts);
  response.writeHead(status, {
    'content-type': 'application/json',
    'cache-control': 'no-store',
    'content-length': joined.reduce((sum, { length }) => sum + length, 0),
    ...CROSS_ORIGIN,
  });
  response.cork();
  for (const part of joined) response.write(part);
  response.end();
  response.uncork();
}

/** The system takes a thousand parts at a time: an answer of ten thousand short ones would wait for seconds. */
function joinShort(parts: (string | Buffer)[]): Buffer[] {
  const groups: Buffer[][] = [[]];
  for (const part of parts) {
    const bytes = typeof part === 'string' ? Buffer.from(part) : part;
    if (bytes.length < LONG_BYTES) groups.at(-1)!.push(bytes);
    else groups.push([bytes], []);
  }
  return groups.map((group) => (group.length === 1 ? group[0]! : Buffer.concat(group)));
}
