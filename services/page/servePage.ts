/*
 * Reads a built page's folder into memory once, when `servePage` is called, and answers requests
 * from that map alone. Headers, etag and gzipped copy are made beforehand, so a request costs one
 * lookup and one write. An address that is not in the map gets index.html with status 200. A file
 * changed on disk later is not seen until `servePage` runs again.
 */
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { StartRefusal } from '../StartRefusal';
import { acceptsGzip } from '../backend/http/nodeBridge';

export type ServePage = (request: IncomingMessage, response: ServerResponse) => void;

/**
 * `packed` is null for types that are not text, JSON or SVG; those go out as they are.
 */
type File = { headers: Record<string, string>; body: Buffer; packed: Buffer | null };

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.txt': 'text/plain; charset=utf-8',
};

/** The key names the installation to the page, so one build serves every data folder. */
const backendMark = (anonKey: string) => `<meta name="korvanta-backend" content="${anonKey}" />`;

/** Serves a built page from memory: what is not in its folder cannot be asked for. Every other address is the page. */
export function servePage(folder: string, anonKey: string): ServePage {
  const files = new Map<string, File>();
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const path = join(entry.parentPath, entry.name);
    // With the folder "dist", the path "dist/assets/a.js" loses five characters and becomes
    // "/assets/a.js". Backslashes of Windows paths turn into slashes, as requests have them.
    const address = `/${path.slice(join(folder, '/').length).replaceAll('\\', '/')}`;
    files.set(address, fileFrom(address, readFileSync(path), anonKey));
  }
  const page = files.get('/index.html');
  if (!page) throw new StartRefusal('The page is not wholly built yet. Start again when nothing else is building it.');

  return (request, response) => {
    if (request.method !== 'GET' && request.method !== 'HEAD') return void response.writeHead(405).end();
    const { headers, body, packed } = files.get((request.url ?? '/').split('?')[0]!) ?? page;
    if (request.headers['if-none-match'] === headers.etag) return void response.writeHead(304, headers).end();
    const sent = packed && acceptsGzip(request) ? packed : body;
    // When `packed` is null, `sent` is the body, so this is false, and spreading false adds no
    // header.
    const encoding = sent === packed && { 'content-encoding': 'gzip' };
    // The length is that of the form chosen. HEAD gets the same headers as GET, only without the
    // body.
    response.writeHead(200, { ...headers, ...encoding, 'content-length': sent.length });
    response.end(request.method === 'HEAD' ? undefined : sent);
  };
}

function fileFrom(address: string, content: Buffer, anonKey: string): File {
  const type = TYPES[extname(address)] ?? 'application/octet-stream';
  const isDocument = address === '/index.html';
  // The mark goes in before the etag is hashed, so another key gives another etag and browsers
  // fetch the document anew.
  const body = isDocument ? Buffer.from(String(content).replace('<head>', `<head>${backendMark(anonKey)}`)) : content;
  return {
    headers: {
      'content-type': type,
      'cache-control': cacheRule(address),
      etag: `"${createHash('sha256').update(body).digest('base64url').slice(0, 22)}"`,
      vary: 'accept-encoding',
    },
    body,
    packed: /text|json|svg/.test(type) ? gzipSync(body) : null,
  };
}

/**
 * The order counts: a PNG under /assets/ keeps its year, any other PNG a day. With "no-cache" a
 * browser may store the file but must ask each time, which the etag can answer with a 304.
 */
function cacheRule(address: string): string {
  // Their names change with their content.
  if (address.startsWith('/assets/')) return 'public, max-age=31536000, immutable';
  if (address === '/version.json') return 'no-store';
  // A page that goes on without a network draws its mark again.
  return address.endsWith('.png') ? 'public, max-age=86400' : 'no-cache';
}
