/*
 * Runs the realtime service end to end: clients join rooms over real WebSockets through a local
 * HTTP server, and what the others receive is compared with what was sent. One backend and one
 * server serve the whole run, so room names are what keeps the tests apart. enter() gives a
 * subscribed supabase-js client with a growing record of what it heard; where odd frames or timing
 * are needed, a bare socket writes them itself. Delivery is asynchronous, so results are polled.
 * The last test calls the channel registry directly, without a socket.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createClient, type RealtimeChannel, type SupabaseClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, expect, test } from 'vitest';
import ws from 'ws';
import { createChannels } from '../realtime/channels';
import { testBackend, type TestBackend } from './testBackend';

let backend: TestBackend;
let server: Server;
let address: string;
/**
 * enter() adds its clients here so that afterAll can take their channels down before the server
 * and the backend go.
 */
const clients: SupabaseClient[] = [];

beforeAll(async () => {
  backend = await testBackend();
  server = createServer();
  // The server handles upgrades alone; plain HTTP requests are given to backend.fetch and do not
  // pass through this port.
  server.on('upgrade', (request, socket, head) => backend.front.upgrade(request, socket, head));
  // Port 0 lets the system pick a free port, so the address can be read only after listening has
  // begun.
  await new Promise<void>((resolve) => server.listen(0, resolve));
  address = `http://localhost:${(server.address() as AddressInfo).port}`;
});
afterAll(async () => {
  await Promise.all(clients.map((client) => client.removeAllChannels()));
  server.close();
  await backend.close();
});

type Person = { channel: RealtimeChannel; heard: unknown[]; present: () => Record<string, unknown[]> };

/** Somebody on a device of their own, subscribed to the room. */
async function enter(room: string, key: string, config = {}): Promise<Person> {
  const client = createClient(address, backend.anonKey, {
    global: { fetch: backend.fetch },
    realtime: { transport: ws as never },
  });
  clients.push(client);
  const heard: unknown[] = [];
  // With ack, send() waits for the server's answer and resolves to 'ok'. The caller's config is
  // spread last, so it can add to these settings or override them, as { self: true } does.
  const channel = client.channel(room, { config: { presence: { key }, broadcast: { ack: true, ...config } } });
  channel.on('broadcast', { event: '*' }, ({ event, payload }) => heard.push([event, payload]));
  channel.on('presence', { event: 'sync' }, () => {});
  // A promise settles once, so a status that arrives later, such as the one on leaving, changes
  // nothing here.
  await new Promise<void>((resolve, reject) =>
    channel.subscribe((status, error) => (status === 'SUBSCRIBED' ? resolve() : reject(error ?? new Error(status)))),
  );
  // Reads the state anew at each call, as polling needs. The presence_ref is not predictable; set
  // to undefined, it is ignored by toEqual.
  const present = () =>
    Object.fromEntries(
      Object.entries(channel.presenceState()).map(([who, metas]) => [
        who,
        metas.map((meta) => ({ ...meta, presence_ref: undefined })),
      ]),
    );
  return { channel, heard, present };
}

test('what one says, the others of the room hear once: objects with accents, and plain bytes', async () => {
  // The stranger has the same key as the phone but is in another room, so a mix-up of rooms would
  // show in what it heard.
  const [desk, phone, stranger] = [await enter('a', 'desk'), await enter('a', 'phone'), await enter('b', 'phone')];
  const echo = await enter('a', 'echo', { self: true });
  const say = (event: string, payload: object) => echo.channel.send({ type: 'broadcast', event, payload });
  expect(await say('Größe 👍', { text: 'Zoë' })).toBe('ok');
  expect(await say('bytes', new Uint8Array([0, 255]).buffer)).toBe('ok');
  await expect.poll(() => desk.heard).toHaveLength(2);
  expect(desk.heard[0]).toEqual(['Größe 👍', { text: 'Zoë' }]);
  expect([...new Uint8Array((desk.heard[1] as [string, ArrayBuffer])[1])]).toEqual([0, 255]);
  await expect.poll(() => [phone.heard.length, echo.heard.length, stranger.heard.length]).toEqual([2, 2, 0]);
});

test('everybody sees who is there, what they say about themselves now, and that they left', async () => {
  const desk = await enter('hall', 'organizer');
  await desk.channel.track({ match: null });
  const [phone, second] = [await enter('hall', 'j1'), await enter('hall', 'j1')];
  await expect.poll(() => phone.present()).toEqual({ organizer: [{ match: null }] });
  await phone.channel.track({ match: 1 });
  await second.channel.track({ match: 5 });
  await phone.channel.track({ match: 2 });
  // Two devices share the key j1, so both entries stand under it. The phone's second track
  // replaces its entry for match 1 and puts the new one at the end, after the other device's match
  // 5.
  await expect.poll(() => desk.present().j1).toEqual([{ match: 5 }, { match: 2 }]);
  await phone.channel.untrack();
  await expect.poll(() => desk.present().j1).toEqual([{ match: 5 }]);
  // A phone that just goes away has left too.
  await second.channel.socket.disconnect();
  await expect.poll(() => desk.present()).toEqual({ organizer: [{ match: null }] });
});

test('a phone that goes while its words wait for their turn is not shown for good', async () => {
  const desk = await enter('door', 'organizer');
  const say = (letters: number) =>
    desk.channel.send({ type: 'broadcast', event: 'list', payload: { text: 'x'.repeat(letters) } });
  const socket = new ws(`${address.replace('http', 'ws')}/realtime/v1/websocket?vsn=2.0.0`);
  await new Promise((resolve) => socket.once('open', resolve));
  // Other long messages wait after such a one.
  await say(400_000);
  // The padding makes the join itself a long message, while the track after it is short. The
  // socket closes right behind both, so the join may get its turn when its sender is already gone.
  socket.send(JSON.stringify(['1', '1', 'realtime:door', 'phx_join', { text: 'x'.repeat(20_000) }]));
  socket.send('["1","2","realtime:door","presence",{"event":"track","payload":{}}]');
  socket.close();
  await new Promise((resolve) => socket.once('close', resolve));
  await say(20_000);
  // The desk shows itself so that there is something to wait for: an empty list would match at
  // once and prove nothing. Anybody left over from the closed socket would appear as a second key.
  await desk.channel.track({});
  await expect.poll(() => Object.keys(desk.present())).toEqual(['organizer']);
});

test('who is in no channel speaks over HTTP', async () => {
  const desk = await enter('kvt-judge:D4FT8B', 'organizer');
  const post = (path: string, body: unknown) =>
    backend.fetch(`${address}/realtime/v1/api/broadcast${path}`, { method: 'POST', body: JSON.stringify(body) });
  const message = { topic: 'kvt-judge:D4FT8B', event: 'tap', payload: { pts: 3 } };
  expect((await post('', { messages: [{ ...message, private: false }] })).status).toBe(202);
  // This client never subscribes, so its message has to go by httpSend and there is no channel to
  // remove at the end.
  const outsider = createClient(address, backend.anonKey, {
    global: { fetch: backend.fetch },
    realtime: { transport: ws as never },
  });
  await outsider.channel('kvt-judge:D4FT8B').httpSend('tap', { pts: 1 });
  await expect
    .poll(() => desk.heard)
    .toEqual([
      ['tap', { pts: 3 }],
      ['tap', { pts: 1 }],
    ]);
  expect((await post('', { messages: [{ ...message, private: true }] })).status).toBe(422);
  expect((await post('/nowhere', {})).status).toBe(404);
});

test('broken frames reach nobody and end nothing', async () => {
  const desk = await enter('broken', 'desk');
  const socket = new ws(`${address.replace('http', 'ws')}/realtime/v1/websocket?vsn=2.0.0`);
  await new Promise((resolve) => socket.once('open', resolve));
  socket.send(JSON.stringify(['1', '1', 'realtime:broken', 'phx_join', null]));
  // Builds a binary frame: a header, then the texts without separators. The 15 in the header
  // equals the length of 'realtime:broken', so another room name needs another number here.
  const push = (data: string) =>
    Buffer.concat([Buffer.from([3, 1, 1, 15, 1, 0, 1]), Buffer.from(`11realtime:brokenx${data}`)]);
  const say = (event: string, payload: string) =>
    `["1","1","realtime:broken","broadcast",{"event":"${event}","payload":${payload}}]`;
  // Valid JSON, but nested 100,000 deep, which can exhaust the stack of code that walks it
  // recursively.
  const endless = '['.repeat(100_000) + ']'.repeat(100_000);
  for (const text of [say('x', `{"a":${endless}}`), say('x'.repeat(256), '{}')]) socket.send(text);
  // 'constructor' is a name plain objects inherit, so a handler looked up by event name could be
  // found where none was defined.
  const frames = ['', '[]', '{"a":1}', '[null,null,"t","constructor",{}]', Buffer.from([3]), push('{'), push('null')];
  for (const frame of [...frames, push('{"fine":true}')]) socket.send(frame);
  // The one good frame was sent last on the same socket. Its arrival shows that the connection
  // outlived the broken ones, and the exact list shows that none of them got through.
  await expect.poll(() => desk.heard).toEqual([['x', { fine: true }]]);
  socket.terminate();
});

test('names have an end, and so do the channels of one socket', async () => {
  const socket = new ws(`${address.replace('http', 'ws')}/realtime/v1/websocket?vsn=2.0.0`);
  const answers: [string, string, string, string, { status: string }][] = [];
  socket.on('message', (text: Buffer) => answers.push(JSON.parse(text.toString()) as (typeof answers)[0]));
  await new Promise((resolve) => socket.once('open', resolve));
  // The ref is sent along with each join and comes back first in its answer, which is how the
  // refused joins are told apart below.
  const join = (ref: string, topic: string, key = '') =>
    socket.send(JSON.stringify([ref, ref, `realtime:${topic}`, 'phx_join', { config: { presence: { key } } }]));
  join('a long topic', 'x'.repeat(201));
  join('a long key', 'hall', 'x'.repeat(201));
  for (let nr = 1; nr <= 101; nr++) join(`${nr}`, `hall ${nr}`);
  // Each join is answered, refused or not: 2 with names of 201 letters and 101 ordinary ones make
  // 103. The two refused first take no place, so the 101st ordinary join is the first beyond the
  // limit of 100.
  await expect.poll(() => answers).toHaveLength(103);
  const refused = answers.filter(([, , , , { status }]) => status === 'error').map(([ref]) => ref);
  expect(refused).toEqual(['a long topic', 'a long key', '101']);
  socket.terminate();
});

test('a presence key may be any word', () => {
  const channels = createChannels();
  const rights = { watches: false, hearsItself: false, wantsAnswers: false };
  const about = { address: '', meta: null, metaBytes: 0 };
  // 'constructor' exists on plain objects by inheritance, so a registry that looks keys up
  // carelessly would take it for somebody already present.
  const odd = { joinRef: null, presenceKey: 'constructor', ...rights, ...about, deliver: () => {} };
  channels.join('hall', odd);
  channels.track('hall', odd, { match: 1 });
  expect(JSON.parse(JSON.stringify(channels.presenceState('hall')))).toMatchObject({
    constructor: { metas: [{ match: 1 }] },
  });
});
