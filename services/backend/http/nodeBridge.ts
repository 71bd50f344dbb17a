import type { IncomingMessage, ServerResponse } from 'node:http';
import { isIPv6 } from 'node:net';
import { Readable } from 'node:stream';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const gzipped = promisify(gzip);
const WORTH_PACKING_BYTES = 1400;

/** Set here, whatever the caller wrote there. */
export const CALLER_ADDRESS = 'x-caller-address';

/** Hands a request over and sends what comes back. */
export async function answerRequest(
  handle: (request: Request) => Promise<Response>,
  request: IncomingMessage,
  response: ServerResponse,
) {
  try {
    const gone = new AbortController();
    response.once('close', () => gone.abort());
    const asked = readRequest(request, gone.signal);
    await writeResponse(await handle(asked), request, response);
    // A refusal may come before the body was read. What is left of it would hold up the connection's next request.
    if (!asked.bodyUsed) await asked.body?.pipeTo(new WritableStream());
  } catch {
    // The caller went away, or sent what is no request.
    response.destroy();
  }
}

/** A web server on this laptop may come from either. */
const THIS_LAPTOP = ['127.0.0.1', '::1'];

/** Behind a web server of one's own all come from its address. Where TRUSTED_PROXY names that, it may name the caller. */
export function callerAddress(
  { socket, headers }: Pick<IncomingMessage, 'socket' | 'headers'>,
  proxies = process.env.TRUSTED_PROXY ?? '',
): string {
  const address = (socket.remoteAddress ?? '').replace('::ffff:', '');
  const trusted = proxies.split(/[\s,]+/);
  const names = THIS_LAPTOP.includes(address) ? THIS_LAPTOP : [address];
  if (!address || !names.some((name) => trusted.includes(name))) return networkOf(address);
  // The last one is the proxy's own word; what stands before it anybody can send.
  const named = String(headers['x-forwarded-for'] ?? '')
    .split(',')
    .at(-1)!
    .trim()
    // Some write the port as well: each connection would be another caller.
    .replace(/^\[(.+)\](:\d+)?$|^([\d.]+):\d+$/, '$1$3');
  return networkOf(named || address);
}

/** Who has one IPv6 address has as many as they like, all with the same first half. */
function networkOf(named: string): string {
  // Web servers, too, may write an IPv4 address this way: by their first half all of these would be one.
  const address = named.replace('::ffff:', '');
  if (!isIPv6(address)) return address;
  const [start = [], end = []] = address.split('::').map((part) => part.split(':'));
  const zeros = Array<string>(8 - start.length - end.length).fill('0');
  return [...start, ...zeros, ...end].slice(0, 4).join(':');
}

/** Throws for what is no proper request. */
function readRequest(request: IncomingMessage, signal: AbortSignal): Request {
  const headers = new Headers();
  for (const [name, value] of Object.entries(request.headers)) {
    if (value !== undefined) headers.set(name, Array.isArray(value) ? value.join(', ') : value);
  }
  headers.set(CALLER_ADDRESS, callerAddress(request));
  const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
  return new Request(`http://backend${request.url ?? '/'}`, {
    method: request.method,
    headers,
    signal,
    ...(hasBody && { body: Readable.toWeb(request) as ReadableStream<Uint8Array>, duplex: 'half' }),
  });
}

/**
 * Texts are packed: an event's log is many times smaller then, and the hall's Wi-Fi is slow. For a page on this laptop
 * packing would only take time.
 */
async function writeResponse(answer: Response, request: IncomingMessage, response: ServerResponse) {
  const body = Buffer.from(await answer.arrayBuffer());
  const headers = Object.fromEntries(answer.headers);
  const isText = /json|^text/.test(headers['content-type'] ?? '');
  const packs = isText && body.length > WORTH_PACKING_BYTES && acceptsGzip(request) && !isLocal(request);
  const sent = packs ? await gzipped(body, { level: 4 }) : body;
  if (packs) response.setHeader('content-encoding', 'gzip').setHeader('vary', 'accept-encoding');
  response.writeHead(answer.status, { ...headers, 'content-length': sent.length });
  response.end(request.method === 'HEAD' ? undefined : sent);
}

const isLocal = ({ socket }: IncomingMessage) => /^(::1|(::ffff:)?127\.)/.test(socket.remoteAddress ?? '');

export function acceptsGzip(request: IncomingMessage): boolean {
  return /\bgzip\b/.test(String(request.headers['accept-encoding'] ?? ''));
}
