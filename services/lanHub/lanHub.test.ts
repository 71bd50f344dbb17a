/*
 * Tests the hub from outside, over real HTTP and WebSocket connections to a server on a free local
 * port. A helper starts hub and server and hands back functions to ask, to send odd addresses and
 * to open sockets; what the hub says to a socket is queued until the test takes it. The function
 * that stops the server is shared by the file and run after each test, so a test should start one
 * hub only.
 */
import { once } from 'node:events';
import { createServer, get, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { createReaders } from '../traffic/createReaders';
import { createTraffic } from '../traffic/createTraffic';
import { createLanHub, type LanHubOptions } from './lanHub';

let stop = () => {};
afterEach(() => stop());

async function startHub(options: Partial<LanHubOptions> = {}) {
  // Port 7890 is merely what the hub reports about itself; the server below listens on whichever
  // port is free.
  const hub = createLanHub({ port: 7890, addresses: () => ['192.168.0.7'], ...options });
  const server = createServer((request, response) => {
    if (!hub.handle(request, response)) response.writeHead(404).end();
  });
  server.on('upgrade', (request, socket, head) => hub.upgrade(request, socket, head));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  // Connections are cut before the server closes, as a poll still held would otherwise keep it
  // open.
  stop = () => {
    hub.close();
    server.closeAllConnections();
    server.close();
  };

  const ask = async (path: string, body?: unknown) => {
    // Without a body this is a GET, so a POST that has nothing to say passes an empty object. A
    // string as body is encoded like the rest and arrives as JSON within JSON.
    const response = await fetch(`http://${host}${path}`, body ? { method: 'POST', body: JSON.stringify(body) } : {});
    // A 202 comes with an empty body, which json() would fail on.
    return { status: response.status, json: response.status === 202 ? null : await response.json() };
  };
  const openSocket = async (key: string) => {
    const socket = new WebSocket(`ws://${host}/rt?room=hall&key=${key}`);
    const heard: unknown[] = [];
    let wake = () => {};
    // Listens before the socket is open, or the presence message sent on joining could be missed.
    socket.on('message', (data) => {
      heard.push(JSON.parse((data as Buffer).toString('utf8')));
      wake();
    });
    await once(socket, 'open');
    return {
      send: (frame: unknown) => socket.send(JSON.stringify(frame)),
      sendText: (text: string) => socket.send(text),
      next: async () => {
        // There is room for one waiting call, so next() must not be called twice at once on the
        // same socket.
        while (heard.length === 0) await new Promise<void>((resolve) => (wake = resolve));
        return heard.shift();
      },
    };
  };
  /** Sends an address that fetch would not. */
  const askRaw = async (path: string) => {
    const [response] = (await once(get(`http://${host}`, { path }), 'response')) as [IncomingMessage];
    return response.resume().statusCode;
  };
  return { ask, askRaw, openSocket };
}

test('a socket and a polling phone hear each other and see each other', async () => {
  const { ask, openSocket } = await startHub();
  const desk = await openSocket('organizer');
  // The desk is in the room but has not tracked anything yet, so the state is empty.
  expect(await desk.next()).toEqual({ kind: 'presence', state: {} });
  desk.send({ kind: 'track', meta: { hk: '1a2b' } });
  const bothSeen = { kind: 'presence', state: { organizer: [{ hk: '1a2b' }], j1: [{ name: 'Tobin' }] } };
  expect(await desk.next()).toEqual({ kind: 'presence', state: { organizer: [{ hk: '1a2b' }] } });

  const { sid } = (await ask('/lp/open?room=hall&key=j1', {})).json;
  const tap = { kind: 'broadcast', event: 'tap', payload: { pts: 3 } };
  const batch = { msgs: [{ kind: 'track', meta: { name: 'Tobin' } }, tap] };
  expect((await ask(`/lp/send?sid=${sid}&n=1`, batch)).json).toEqual({ ok: true });
  // The answer was lost, so the phone sends the same batch again, wrapped once more as some bridges do.
  expect((await ask(`/lp/send?sid=${sid}&n=1`, JSON.stringify(batch))).json).toEqual({ ok: true });
  expect([await desk.next(), await desk.next()]).toEqual([tap, bothSeen]); // who is there is told a moment later

  const ack = { kind: 'broadcast', event: 'ack', payload: { cid: 't1' } };
  desk.send(ack);
  desk.send({ kind: 'ping' });
  expect(await desk.next()).toEqual({ kind: 'pong' }); // nothing was delivered twice before it
  // With after=0 the phone confirms nothing and gets all that was queued for it. Its own tap is
  // not among that: a sender doesn't hear itself.
  const first = (await ask(`/lp/poll?sid=${sid}&after=0&wait=15000`)).json.msgs;
  expect(first.map((item: { m: unknown }) => item.m)).toEqual([
    { kind: 'presence', state: { organizer: [{ hk: '1a2b' }] } },
    bothSeen,
    ack,
  ]);
  // Naming the last number confirms everything up to it, so this poll finds nothing and ends empty
  // after 10 ms.
  expect((await ask(`/lp/poll?sid=${sid}&after=${first.at(-1).s}&wait=10`)).json).toEqual({ msgs: [] });

  await ask(`/lp/close?sid=${sid}`, {});
  expect(await desk.next()).toEqual({ kind: 'presence', state: { organizer: [{ hk: '1a2b' }] } });
});

test('a held poll answers as soon as something is said, from outside too', async () => {
  const { ask } = await startHub();
  const { sid } = (await ask('/lp/open?room=hall&key=j1', {})).json;
  // Number 1 is the presence message from opening. Confirming it leaves nothing to tell, so the
  // poll is held until the broadcast, which becomes number 2.
  const poll = ask(`/lp/poll?sid=${sid}&after=1&wait=15000`);
  const message = { topic: 'hall', event: 'score', payload: { a: 1 }, private: false };
  expect((await ask('/broadcast', { messages: [message] })).status).toBe(202);
  expect((await poll).json.msgs).toEqual([{ s: 2, m: { kind: 'broadcast', event: 'score', payload: { a: 1 } } }]);
});

test('thousands of messages in one request leave the judges their turns', async () => {
  const { ask, openSocket } = await startHub();
  const [desk, phone] = [await openSocket('organizer'), await openSocket('j1')];
  const eventOf = async () => ((await desk.next()) as { event?: string }).event;
  await eventOf(); // who is there
  // One message takes 33 bytes with its comma, so the request has about 660,000 and stays below
  // the hub's limit of 1,000,000.
  const flood = ask('/broadcast', { messages: Array(20_000).fill({ topic: 'hall', event: 'noise' }) });
  let noise = 0;
  // The tap goes out at the first noise, and the loop ends at the first message that is something
  // else. Had the tap waited for the whole flood, 20,000 would be counted.
  while ((await eventOf()) === 'noise') if (++noise === 1) phone.send({ kind: 'broadcast', event: 'tap', payload: {} });
  expect(noise).toBeLessThan(20_000);
  // The flood must end before the hub is closed after the test.
  await flood;
});

test('who never says what they have got is dropped, and nobody else', async () => {
  // The readers get a small limit of 5000, so that a few messages are enough to reach it.
  const { ask, openSocket } = await startHub({ traffic: { ...createTraffic(), ...createReaders(5000) } });
  const [desk, phone] = [await openSocket('organizer'), await openSocket('j1')];
  const { sid } = (await ask('/lp/open?room=hall&key=j2', {})).json;
  await phone.next();
  for (let nr = 1; nr <= 10; nr++) {
    desk.send({ kind: 'broadcast', event: 'list', payload: { nr, text: 'x'.repeat(1000) } });
    expect(await phone.next()).toMatchObject({ payload: { nr } });
    // Each list is a little over 1000 characters and after=0 confirms none of them. Four still fit
    // into 5000, the fifth doesn't, so the session is gone from then on, while the phone on a
    // socket hears all ten.
    expect((await ask(`/lp/poll?sid=${sid}&after=0`)).status).toBe(nr < 5 ? 200 : 410);
  }
});

test.each([{ maxSessions: 3 }, { maxOfAddress: 3 }])('of more sessions than %o the quietest goes', async (limit) => {
  const { ask } = await startHub(limit);
  const open = async () => (await ask('/lp/open?room=hall&key=x', {})).json.sid as string;
  const poll = async (sid: string, wait = 0) => (await ask(`/lp/poll?sid=${sid}&after=1&wait=${wait}`)).status;
  // The first poll is deliberately left hanging: a session with a held poll must not count as
  // quiet.
  const [held, phone] = [poll(await open(), 15_000), await open()];
  const others: string[] = [];
  for (let nr = 0; nr < 3; nr++) {
    others.push(await open());
    expect(await poll(phone)).toBe(200);
  }
  // With room for three, the held session, the phone and the first newcomer fill it. The second
  // newcomer pushes out the first and the third the second, because the phone has polled in
  // between.
  expect(await Promise.all(others.map((sid) => poll(sid)))).toEqual([410, 410, 200]);
  await ask('/broadcast', { messages: [{ topic: 'hall', event: 'score' }] });
  expect(await held).toBe(200);
});

test('opening sessions without end drops no phone, however late it asks again', async () => {
  const { ask } = await startHub({ maxSessions: 3 });
  const open = async () => (await ask('/lp/open?room=hall&key=x', {})).json.sid as string;
  const phone = await open();
  const poll = async () => (await ask(`/lp/poll?sid=${phone}`)).status;
  expect(await poll()).toBe(200);
  // None of these five ever polls, so they give way to one another and not to the phone, which has
  // polled once.
  for (let nr = 0; nr < 5; nr++) await open();
  expect(await poll()).toBe(200);
});

test('a laptop that cannot name its addresses goes on', async () => {
  const addresses = () => {
    throw new Error('too many open files');
  };
  const { ask } = await startHub({ addresses });
  // The error stays within its own request and is answered with 400; the next route works as
  // before.
  expect((await ask('/lan-info')).status).toBe(400);
  expect((await ask('/lp/open?room=hall&key=j1', {})).status).toBe(200);
});

test('what the hub refuses', async () => {
  const { ask } = await startHub({ silenceMs: 1 });
  const { sid } = (await ask('/lp/open?room=hall&key=j1', {})).json;
  // A silence of 1 ms is over almost at once; the request is repeated until the session is found
  // gone.
  await expect.poll(async () => (await ask(`/lp/send?sid=${sid}&n=1`, { msgs: [] })).status).toBe(410); // fell silent
  expect((await ask('/lp/poll?sid=nobody')).status).toBe(410);
  // No room at all, then a room and a key of 201 characters, one more than is allowed.
  for (const names of ['key=j1', `room=${'x'.repeat(201)}`, `room=hall&key=${'x'.repeat(201)}`]) {
    expect((await ask(`/lp/open?${names}`, {})).status).toBe(400);
  }
  expect((await ask('/lan-info')).json).toEqual({ ips: ['192.168.0.7'], port: 7890, lp: 1 });
});

test('what cannot be read or passed on ends nothing', async () => {
  const { ask, askRaw, openSocket } = await startHub();
  expect(await askRaw('*:abc')).toBe(404);
  const [desk, phone] = [await openSocket('organizer'), await openSocket('j1')];
  // Only 200,000 characters, so the size limit lets it through; it is the depth that can exhaust
  // the stack of whoever walks it.
  const endless = '['.repeat(100_000) + ']'.repeat(100_000);
  phone.sendText(`{"kind":"broadcast","event":"tap","payload":{"a":${endless}}}`);
  phone.sendText(`{"kind":"track","meta":{"a":${endless}}}`);
  phone.send({ kind: 'broadcast', event: 'tap', payload: {} });
  // The plain tap comes right after the presence message, so neither of the nested frames reached
  // the desk and the phone's socket outlived both.
  expect([await desk.next(), await desk.next()]).toEqual([
    { kind: 'presence', state: {} },
    { kind: 'broadcast', event: 'tap', payload: {} },
  ]);
  expect((await ask('/lan-info')).status).toBe(200);
});

test('a hall behind one address stays connected when there is no room to show more of its phones', async () => {
  const { ask } = await startHub();
  // Nine such names make 63,000 characters from a single address. The sends must succeed even
  // where the name can't be shown.
  const track = { kind: 'track', meta: { name: 'x'.repeat(7000) } };
  for (let nr = 1; nr <= 9; nr++) {
    const { sid } = (await ask(`/lp/open?room=hall&key=j${nr}`, {})).json;
    expect((await ask(`/lp/send?sid=${sid}&n=1`, { msgs: [track] })).status).toBe(200);
  }
});

test('a malformed batch is refused', async () => {
  const { ask } = await startHub();
  const { sid } = (await ask('/lp/open?room=hall&key=j1', {})).json;
  // In turn: no list, a string in place of one, an unknown kind, and 101 messages where 100 are
  // allowed.
  for (const body of [{}, { msgs: 'tap' }, { msgs: [{ kind: 'shout' }] }, { msgs: Array(101).fill({}) }]) {
    expect((await ask(`/lp/send?sid=${sid}&n=1`, body)).status).toBe(400);
  }
});
