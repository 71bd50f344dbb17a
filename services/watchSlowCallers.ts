import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { callerAddress } from './backend/http/nodeBridge';

const MAX_BYTES = 500_000_000;
const LOOK_EVERY_MS = 250;

type Call = { address: string; bytes: () => number; end: () => void };

/**
 * What is sent or taken in slowly lies in memory meanwhile. Beyond the limit, the address with most of it loses what it
 * began first.
 */
export function watchSlowCallers(server: Server, maxBytes = MAX_BYTES) {
  const calls = new Set<Call>();
  server.on('request', (request: IncomingMessage, response: ServerResponse) => {
    const { socket } = request;
    const before = socket.bytesRead;
    const call: Call = {
      address: callerAddress(request),
      bytes: () => socket.bytesRead - before + response.writableLength,
      end: () => socket.destroy(),
    };
    calls.add(call);
    response.once('close', () => calls.delete(call));
  });

  const looking = setInterval(() => {
    const byAddress = new Map<string, number>();
    for (const { address, bytes } of calls) byAddress.set(address, (byAddress.get(address) ?? 0) + bytes());
    let total = [...byAddress.values()].reduce((sum, bytes) => sum + bytes, 0);
    for (const [address] of [...byAddress].sort(([, a], [, b]) => b - a)) {
      for (const call of calls) {
        if (total <= maxBytes) return;
        if (call.address !== address) continue;
        total -= call.bytes();
        call.end();
      }
    }
  }, LOOK_EVERY_MS);
  server.on('close', () => clearInterval(looking));
}
