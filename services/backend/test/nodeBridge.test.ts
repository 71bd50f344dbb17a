import { once } from 'node:events';
import { Agent, createServer, request, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test } from 'vitest';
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
    await once(reply.resume(), 'end');
    return [reply.statusCode, asked.reusedSocket];
  };
  expect(await post()).toEqual([401, false]);
  expect(await post()).toEqual([401, true]);
  agent.destroy();
  server.close();
});
