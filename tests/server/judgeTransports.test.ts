/*
 * Puts a judge's desk and phone on the same channel over a loopback HTTP server and checks that
 * they see, hear and lose each other for several pairs of transports. The one server carries both
 * ways: the LAN hub takes the requests and is offered upgrades first, and the backend gets the
 * upgrades it declines. Factories wrap the transports so that the server's address is read when a
 * transport is made, and `enter` brings an end up. The tests then wait for events rather than for
 * fixed delays.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createClient } from '@supabase/supabase-js';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import ws from 'ws';
import { testBackend, type TestBackend } from '../../services/backend/test/testBackend';
import { createLanHub } from '../../services/lanHub/lanHub';
import { cloudChannelFactory } from '../../src/judge/channel/cloudChannel';
import { dualPathFactory } from '../../src/judge/channel/dualPathChannel';
import { lanPollFactory, liveLanBase } from '../../src/judge/channel/lanPollChannel';
import { lanSocketFactory } from '../../src/judge/channel/lanSocketChannel';
import type { JudgeTransport, JudgeTransportFactory } from '../../src/judge/channel/transport';
import type { SendNativeHttp } from '../../src/platform/nativeHttp';

let backend: TestBackend;
let address = '';
let stop = () => {};

beforeAll(async () => {
  backend = await testBackend();
  const hub = createLanHub({ port: 7890, addresses: () => ['192.168.0.7'] });
  const server = createServer((request, response) => void hub.handle(request, response));
  server.on('upgrade', (request, socket, head) => {
    // A falsy answer leaves the socket unclaimed, so the realtime client can reach the backend on
    // the same port as the hub.
    if (!hub.upgrade(request, socket, head)) backend.front.upgrade(request, socket, head);
  });
  // Port 0 lets the system choose a free port, which can be read only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  address = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  stop = () => {
    hub.close();
    // `close` alone would wait for requests still in progress, such as a held poll.
    server.closeAllConnections();
    server.close();
  };
});
afterAll(async () => {
  // The server goes first, because its upgrade handler still passes sockets to the backend.
  stop();
  await backend.close();
});

const request: SendNativeHttp = async ({ url, method, body }) => {
  const reply = await fetch(url, { method, ...(body != null && { body: JSON.stringify(body) }) });
  return { status: reply.status, data: await reply.text() };
};

/**
 * The wrapper delays reading `address`, which is still empty while the module loads.
 */
const socket: JudgeTransportFactory = (...given) =>
  lanSocketFactory(`ws://${address}`, { openSocket: (url) => new ws(url) as unknown as WebSocket })(...given);
/**
 * Nothing here listens at the first base and the second ends in a slash, so the poll must get past
 * the one and cope with the other.
 */
const poll: JudgeTransportFactory = (...given) =>
  lanPollFactory({ bases: ['http://127.0.0.1:9', `http://${address}/`], request })(...given);
/** Each end is a page with a client of its own. */
const cloud: JudgeTransportFactory = (...given) =>
  cloudChannelFactory(async () =>
    createClient(`http://${address}`, backend.anonKey, { realtime: { transport: ws as never } }),
  )(...given);
const both = dualPathFactory([
  { kind: 'lan', make: socket },
  { kind: 'cloud', make: cloud },
]);

/** Connects, and tells the others about itself whenever a way comes up. */
function enter(transport: JudgeTransport, meta: object): Promise<void> {
  // Never rejects: a transport that does not come up shows as a test timeout. Later calls of
  // `resolve` do nothing, while `track` runs again at each `SUBSCRIBED`.
  return new Promise((resolve) => {
    transport.onStatus((now) => {
      if (now !== 'SUBSCRIBED') return;
      transport.track(meta);
      resolve();
    });
    transport.connect();
  });
}

describe.each([
  { name: 'the hall’s socket', desk: socket, phone: socket },
  { name: 'the app’s long poll, to a desk on the socket', desk: socket, phone: poll },
  { name: 'a desk in the app', desk: poll, phone: socket },
  { name: 'the realtime channel', desk: cloud, phone: cloud },
  { name: 'both ways at once', desk: both, phone: both },
  { name: 'both ways, of which the phone has one', desk: both, phone: cloud },
])('$name', ({ name, desk: makeDesk, phone: makePhone }) => {
  test('desk and phone see and hear each other, until one leaves', async () => {
    // Names of equal length share a channel: "the hall’s socket" and "a desk in the app" both give
    // `kvt-judge:17`. Rows therefore depend on the earlier ones having closed both ends.
    const channel = `kvt-judge:${name.length}`;
    const desk = makeDesk(channel, { presenceKey: 'organizer', ack: true });
    const phone = makePhone(channel, { presenceKey: 'j1' });
    // Sending before `connect` must settle with an outcome, not throw or hang.
    expect(['ok', 'timed out', 'error']).toContain(await phone.send('tap', {}));

    const heard = new Set<string>();
    let wake = () => {};
    // Looks in the set before it sleeps, so an event that came early still counts. Any event wakes
    // it and it looks again; `wake` holds one waiter, so calls must not overlap.
    const hears = async (text: string) => {
      while (!heard.has(text)) await new Promise<void>((resolve) => (wake = resolve));
    };
    const hear = (who: string) => (payload: unknown) => {
      heard.add(`${who} ${JSON.stringify(payload)}`);
      wake();
    };
    const present = (who: string, transport: JudgeTransport) => () => {
      // Sorting makes the text independent of who came first.
      heard.add(`${who} sees ${Object.keys(transport.presenceState()).sort().join()}`);
      wake();
    };
    desk.on('tap', hear('desk'));
    phone.on('tap', hear('phone'));
    phone.on('ack', hear('phone'));
    desk.onPresence(present('desk', desk));
    phone.onPresence(present('phone', phone));

    await enter(desk, { judgeId: 'organizer', hk: '1a2b', at: 1 });
    await enter(phone, { judgeId: 'j1', at: 1 });
    await hears('desk sees j1,organizer');
    await hears('phone sees j1,organizer');

    expect(await phone.send('tap', { pts: 3, text: 'Über 🌀' })).toBe('ok');
    await hears('desk {"pts":3,"text":"Über 🌀"}');
    expect(await desk.send('ack', { cid: 't1' }, { timeout: 5000 })).toBe('ok');
    await hears('phone {"cid":"t1"}');
    // Checked after the ack's round trip, which gives an echo to the sender time to show up.
    expect(heard).not.toContain('phone {"pts":3,"text":"Über 🌀"}');

    // The desk may have seen itself alone before the phone came; that old entry would satisfy the
    // wait below at once.
    heard.clear();
    await phone.close();
    await hears('desk sees organizer');
    expect(await phone.send('tap', {})).toBe('error');
    await desk.close();
  });
});

test('a phone that polls is up only while a desk is there', async () => {
  const desk = socket('kvt-judge:GATE', { presenceKey: 'organizer' });
  const phone = poll('kvt-judge:GATE', { presenceKey: 'j1' });
  // Not awaited yet: the phone cannot come up before the desk, so waiting here would block the
  // test.
  const up = enter(phone, { judgeId: 'j1' });
  await enter(desk, { judgeId: 'organizer' });
  await up;
  expect(Object.keys(phone.presenceState())).toContain('organizer');
  // Takes the first status reported from here on, so it must be registered before the desk closes.
  const down = new Promise((resolve) => phone.onStatus(resolve));
  await desk.close();
  expect(await down).toBe('CLOSED');
  await phone.close();
});

test('the app posts by itself only to the laptop of the open event', async () => {
  const desk = socket('kvt-judge:POST', { presenceKey: 'organizer' });
  await enter(desk, { judgeId: 'organizer' });
  const base = `http://${address}`;
  // The phone set aside goes first, while no other phone of this test can have made the base live.
  for (const isAside of [true, false]) {
    const phone = lanPollFactory({ bases: [base], request, isAside })('kvt-judge:POST', { presenceKey: 'j1' });
    await enter(phone, { judgeId: 'j1' });
    await phone.send('tap', {});
    await expect.poll(liveLanBase).toBe(isAside ? null : base);
    await phone.close();
  }
  await desk.close();
});
