import type { ServerResponse } from 'node:http';

// The console may be open on an https address and still look for the hub on its own laptop.
export const CROSS_ORIGIN = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST, OPTIONS',
  'access-control-allow-headers': '*',
  'access-control-allow-private-network': 'true',
};

export function reply(response: ServerResponse, status: number, body: unknown) {
  replyInParts(response, status, [JSON.stringify(body)]);
}

export function replyGone(response: ServerResponse) {
  reply(response, 410, { error: 'This session has ended. Open a new one.' });
}

/** Parts that many are sent are not copied for each. */
export function replyInParts(response: ServerResponse, status: number, parts: (string | Buffer)[]) {
  response.writeHead(status, {
    'content-type': 'application/json',
    'cache-control': 'no-store',
    'content-length': parts.reduce((sum, part) => sum + Buffer.byteLength(part), 0),
    ...CROSS_ORIGIN,
  });
  response.cork();
  for (const part of parts) response.write(part);
  response.end();
  response.uncork();
}
