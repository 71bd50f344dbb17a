/*
 * Checks, with limits small enough to add up by hand, who is cut off and who goes next when memory
 * or time runs short. The first tests fill up what waits to be read or to be said and look at who
 * is dropped or refused. The later ones look at turns: the order in which visitors are served, and
 * how long work is split so that others get in between.
 */
import { expect, test, vi } from 'vitest';
import { createReaders } from './createReaders';
import { createSpeaking } from './createSpeaking';
import { handOut } from './handOut';
import { Outgoing } from './Outgoing';
import { createTurns } from './turns';

// The phone waits with 916 bytes (900 and 16 for the place), longest of all but under the 1000
// that count as much. A round adds 370: 50 shared bytes and 20 places of 16. The limit is passed
// in round 25, when a session has at least 24 × 66 = 1584 waiting, so sessions are dropped first.
test('sessions that nobody reads go before a phone that is slow', () => {
  const readers = createReaders(10_000, 1000);
  const dropped: string[] = [];
  const phone = readers.addReader(() => dropped.push('phone'));
  phone.add(new Outgoing('x'.repeat(900)));
  const sessions = Array.from({ length: 20 }, () => readers.addReader(() => dropped.push('session')));
  for (let nr = 0; nr < 100; nr++) {
    const message = new Outgoing('x'.repeat(50));
    for (const session of sessions) session.add(message);
  }
  expect(new Set(dropped)).toEqual(new Set(['session']));
});

// 9016 + 18 + 1016 = 10,050 bytes pass the limit. By writing time alone the phone would go first,
// as its message is the oldest. Counted from joining, the session is first, and 1034 bytes are
// left.
test('who has just joined is not taken for slow: what they are told may be old', () => {
  const readers = createReaders(10_000);
  const dropped: string[] = [];
  const whoIsThere = new Outgoing('{}');
  const join = (name: string, message: Outgoing) => readers.addReader(() => dropped.push(name)).add(message);
  join('session', new Outgoing('x'.repeat(9000)));
  join('phone', whoIsThere);
  join('another session', new Outgoing('x'.repeat(1000)));
  expect(dropped).toEqual(['session']);
});

test('what an address sends has a limit, also what it never ends; a tap always passes', () => {
  const speaking = createSpeaking(100_000);
  const connect = (address: string) => speaking.addSpeaker({ address, person: crypto.randomUUID() });
  const sockets = Array.from({ length: 3 }, () => connect('script'));
  // Each hold replaces the socket's last one: three times 30,000 makes 90,000, not 120,000.
  for (const bytes of [10_000, 30_000]) for (const socket of sockets) socket.hold(bytes);
  // 90,000 − 30,000 + 50,000 = 110,000 is too much. The refused bytes still count until the socket
  // holds less.
  expect(() => sockets[0]!.hold(50_000)).toThrow('Too much');
  connect('script').hold(200);
  connect('hall').hold(50_000);
  for (const socket of sockets) socket.hold(0);
  connect('script').hold(50_000);
});

// 50,000 bytes rest for 25 ms after the answer. Meanwhile the second script waits, and the hall
// takes the other of two turns.
test('the pause after a long message holds up its own address only', async () => {
  vi.useFakeTimers();
  const { addSpeaker } = createSpeaking();
  const heard: string[] = [];
  const say = (address: string, person: string) =>
    addSpeaker({ address, person }).say(50_000, () => heard.push(address));
  await say('script', '1');
  void say('script', '2');
  await say('hall', '1');
  expect(heard).toEqual(['script', 'hall']);
  vi.useRealTimers();
});

// The first look takes 200 ms, so taps may go on for 100 ms after it. The other 29 need 87. With 2
// ms alone, each tap of 3 ms would need its own look.
test('taps don’t wait for a look each when everything else takes long', async () => {
  let now = 0;
  let looks = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const look = () => {
    looks++;
    now += 200;
    next = setImmediate(look);
  };
  let next = setImmediate(look);
  const { addSpeaker } = createSpeaking();
  const tap = (_: unknown, nr: number) => addSpeaker({ address: 'hall', person: `${nr}` }).say(80, () => (now += 3));
  await Promise.all(Array.from({ length: 30 }, tap));
  clearImmediate(next);
  vi.restoreAllMocks();
  expect(looks).toBeLessThan(5);
});

test('a long message for many leaves the others their turns, and everybody gets it', async () => {
  let heard = 0;
  const deliver = () => {
    heard++;
    for (const end = performance.now() + 1; performance.now() < end;);
  };
  // 500,000 × 50 = 25 million bytes count as much, so a slice ends after 5 ms, about five
  // deliveries of 1 ms.
  handOut(new Outgoing('x'.repeat(500_000)), Array(50).fill({ deliver }));
  expect(heard).toBeLessThan(10);
  await expect.poll(() => heard).toBe(50);
});

test('whoever asks for much waits for themselves only, with however many accounts', async () => {
  const takeTurn = createTurns({ atOnce: 1 });
  const served: string[] = [];
  const callers = ['script 1', 'script 1', 'script 1', 'script 2', 'script 2', 'hall 1', 'hall 1', 'hall 2'];
  await Promise.all(
    callers.map((caller) => {
      const [address = '', person = ''] = caller.split(' ');
      return takeTurn({ address, person }, async () => served.push(caller));
    }),
  );
  // The first call starts before anybody else is in line, so script 1 is served twice before the
  // turns alternate.
  expect(served).toEqual(['script 1', 'script 1', 'hall 1', 'script 2', 'hall 2', 'script 1', 'hall 1', 'script 2']);
});

test('whoever reloads the page while they wait makes room for the next', async () => {
  const takeTurn = createTurns({ atOnce: 1, waitingEach: 1 });
  const signUp = (gone?: AbortSignal) => takeTurn({ address: 'hall', person: '' }, async () => 'served', gone);
  const page = new AbortController();
  const answers = [signUp(), signUp(page.signal)];
  // Takes the second call out of the line at once and lets it run, so its promise settles too.
  // Otherwise the third would be refused.
  page.abort();
  answers.push(signUp());
  expect((await Promise.all(answers)).at(-1)).toBe('served');
});
