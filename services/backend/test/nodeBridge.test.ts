/*
 * Runs real HTTP servers on free ports to check two rules about request bodies: an unread one must
 * not block its connection, and unfinished ones must not pile up without limit.
 */
import { once } from 'node:events';
import { Agent, createServer, request, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test, vi } from 'vitest';
import { watchSlowCallers } from '../../watchSlowCallers';
import { answerRequest } from '../http/nodeBridge';

test('after a refusal that did not read the body the connection takes the next request', async () => {
  const refuse = async () => new Response(null, { status: 401 });
  const server = createServer((asked, response) => void answerRequest(refuse, asked, response));
  await once(server.listen(0), 'listening');
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });
  const post = async () => {
    const asked = request({ port: (server.address() as AddressInfo).port, method: 'POST', agent });
    asked.end(Buffer.alloc(400_000));
    const [reply] = (await once(asked, 'response')) as [IncomingMessage];
    // The reply has to be read to its end, or the agent would not hand its single socket to the
    // next post and reusedSocket could not turn true.
    await once(reply.resume(), 'end');
    return [reply.statusCode, asked.reusedSocket];
  };
  expect(await post()).toEqual([401, false]);
  expect(await post()).toEqual([401, true]);
  agent.destroy();
  server.close();
});

test('when bodies that never end fill the memory, the address with most of them loses its oldest', async () => {
  vi.stubEnv('TRUSTED_PROXY', '127.0.0.1');
  const server = createServer((asked) => void asked.resume());
  watchSlowCallers(server, 1_000_000);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const ended: string[] = [];
  const begin = async (name: string, address: string) => {
    // Only 400,000 of the announced 1,000,000 bytes are sent, so the server goes on waiting.
    const headers = { 'x-forwarded-for': address, 'content-length': 1_000_000 };
    const asked = request({ port: (server.address() as AddressInfo).port, method: 'POST', headers });
    asked.on('error', () => ended.push(name));
    await new Promise((sent) => void asked.write(Buffer.alloc(400_000), sent));
  };
  await begin('a laptop’s ops', '10.0.0.7');
  await begin('a phone’s first', '10.0.0.8');
  // The third body brings the total to 1,200,000 against a limit of 1,000,000. The laptop's is the
  // oldest of all, but the phone's address holds two, so its first one goes.
  await begin('a phone’s second', '10.0.0.8');
  await expect.poll(() => ended).toEqual(['a phone’s first']);
  server.closeAllConnections();
  server.close();
  vi.unstubAllEnvs();
});
