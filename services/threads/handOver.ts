import type { MessagePort } from 'node:worker_threads';
import { ApiError } from '../backend/http/ApiError';
import { noRoom } from '../fullDisk';

type Asked = { id: number; method: string; url: string; headers: [string, string][]; body: ArrayBuffer | null };
type Answered = { id: number; status: number; headers: [string, string][]; body: ArrayBuffer };
type Handle = (request: Request) => Promise<Response>;

const PATIENCE_MS = 60_000;

/** Requests that one thread takes and another answers. */
export function createRemoteHandle(isDiskFull: () => boolean) {
  let port: MessagePort | null = null;
  let lastId = 0;
  const waiting = new Map<number, { resolve: (response: Response) => void; reject: (error: Error) => void }>();
  const away = () =>
    isDiskFull() ? noRoom() : new ApiError(503, 'starting', 'Korvanta is starting: try again in a moment.');

  return {
    /** What the thread before this one had not answered, it never will. */
    connect(next: MessagePort) {
      for (const { reject } of waiting.values()) reject(away());
      waiting.clear();
      port?.close();
      port = next;
      port.on('message', ({ id, status, headers, body }: Answered) => {
        const hasBody = status !== 204 && status !== 304;
        waiting.get(id)?.resolve(new Response(hasBody ? body : null, { status, headers }));
        waiting.delete(id);
      });
    },

    async handle(request: Request): Promise<Response> {
      const body = request.body ? await request.arrayBuffer() : null;
      if (!port) throw away();
      const id = ++lastId;
      const asked: Asked = { id, method: request.method, url: request.url, headers: [...request.headers], body };
      const timer = setTimeout(() => waiting.get(id)?.reject(away()), PATIENCE_MS);
      try {
        return await new Promise<Response>((resolve, reject) => {
          waiting.set(id, { resolve, reject });
          port!.postMessage(asked, body ? [body] : []);
        });
      } finally {
        clearTimeout(timer);
        waiting.delete(id);
      }
    },
  };
}

/** The other end. */
export function answerOn(port: MessagePort, handle: Handle) {
  port.on('message', async ({ id, method, url, headers, body }: Asked) => {
    // A port hands over a thousand messages in a row, and the database answers before the next one. Timers have to get
    // their turn: one of them tells that this thread is alive.
    await new Promise((next) => void setImmediate(next));
    const response = await handle(new Request(url, { method, headers, body }));
    const sent = await response.arrayBuffer();
    const answer: Answered = { id, status: response.status, headers: [...response.headers], body: sent };
    port.postMessage(answer, [sent]);
  });
}
