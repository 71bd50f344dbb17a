/*
 * Checks how a desk's hub deals with phones and with other desks, by running them against each
 * other on one channel under a stepped clock. `createHall` gives each test its own room and clock,
 * which the desks and phones opened from it share. A test opens desks and phones, steps time so
 * that they connect and greet, acts, steps time again, and then reads what the handlers recorded.
 * Where single messages matter, a test joins the room's transport directly instead of starting a
 * phone.
 */
import { expect, test, vi } from 'vitest';
import { createJudgeRoom } from '../../../tests/kit/judgeRoom';
import { memoryTexts } from '../../../tests/kit/memoryTexts';
import { createTestClock } from '../../../tests/kit/testClock';
import { hubHash } from '../channel/judgeLink';
import type { JudgeTransportFactory } from '../channel/transport';
import { startJudgeLink, type JudgeLinkHandlers } from '../phone/link/startJudgeLink';
import { startJudgeHub, type JudgeHubHandlers } from './startJudgeHub';

const CODE = 'D4FT8B';
const NORTH = 'the key of the north laptop';
const SOUTH = 'the key of the south laptop';
const tap = { matchId: 'm1', side: 'a', pts: 3 } as const;

/** Real hubs and real phones, on a channel that the test moves. */
function createHall() {
  const room = createJudgeRoom();
  const clock = createTestClock(() => room.settle());

  function openDesk(
    key: string,
    given: Partial<JudgeHubHandlers> = {},
    transport: JudgeTransportFactory = room.transport,
  ) {
    const taps: string[] = [];
    const adopted: string[][] = [];
    const orphans: string[] = [];
    const handlers: JudgeHubHandlers = {
      getState: () => ({
        tournamentName: 'Open',
        finishPoints: { spin: 1, over: 2, burst: 2, xtreme: 3 },
        matches: [],
      }),
      onJudges: () => {},
      onScore: () => true,
      // `push` returns the new length, so this is true for each tap: the hub takes it as stored
      // and answers the phone.
      onTap: ({ tapId }) => taps.push(tapId!) > 0,
      onFinal2: (_write, { ack }) => ack(),
      onDeckCheck: () => true,
      onTeamNote: () => true,
      onClaim: () => {},
      onLive: () => {},
      onOrphan: (_name, hash) => void orphans.push(hash),
      onAdopted: (hashes) => void adopted.push(hashes),
      ...given,
    };
    // Each desk gets its own texts, so one opened again under the same key starts without any
    // phones it had taken over.
    const hub = startJudgeHub(CODE, key, handlers, { ...clock.time, transport, texts: memoryTexts() });
    return { hub, taps, adopted, orphans };
  }

  function openPhone(token: string, handlers: JudgeLinkHandlers = {}) {
    const world = { ...clock.time, transport: room.transport, texts: memoryTexts(), mirror: null };
    return startJudgeLink(CODE, { id: `judge of ${token}`, name: 'Tobin', token }, handlers, world);
  }
  return { room, clock, openDesk, openPhone };
}

test('a tap is answered once the desk has stored it, and sent again until then', async () => {
  const { clock, openDesk, openPhone } = createHall();
  const stored: ((isStored: boolean) => void)[] = [];
  // The promise stays open until the test settles it, and the hub sends no `ack` before then. Each
  // delivery of the tap adds another resolver.
  openDesk(NORTH, { onTap: () => new Promise((resolve) => stored.push(resolve)) });
  const phone = openPhone(NORTH);
  await clock.pass(1000);
  phone.sendTap(tap);
  await clock.pass(100);
  expect(phone.waitingWrites()).toHaveLength(1);
  // False means taken but not stored: the hub stays silent, so the phone must keep the write and
  // send it again.
  stored[0]!(false);
  await clock.pass(5000);
  expect(phone.waitingWrites()).toHaveLength(1);
  // The first promise is already settled, so only the resolver of the newest delivery can still
  // lead to an `ack`.
  stored.at(-1)!(true);
  await clock.pass(100);
  expect(phone.waitingWrites()).toEqual([]);
});

test('a desk lists its matches only to phones of its own, and at most once a second', async () => {
  const { room, clock, openDesk, openPhone } = createHall();
  const { hub } = openDesk(NORTH);
  const watch = room.transport(`kvt-judge:${CODE}`, { presenceKey: 'watch' });
  const lists = vi.fn();
  watch.on('matches', lists);
  watch.connect();
  await clock.pass(2000);
  // No phone with this desk's key has been seen and none is adopted, so the hub isn't serving and
  // `changed` sends nothing.
  hub.changed();
  await clock.pass(2000);
  expect(lists).not.toHaveBeenCalled();
  openPhone(NORTH);
  await clock.pass(5000);
  lists.mockClear();
  // The first call sends at once, as the last list is over a second old. The second sets an alarm
  // for 1000 ms later, and the other eight return because it is set. So there is one list after
  // 900 ms and a second by 1100 ms.
  for (let n = 0; n < 10; n++) hub.changed();
  await clock.pass(900);
  expect(lists).toHaveBeenCalledTimes(1);
  await clock.pass(200);
  expect(lists).toHaveBeenCalledTimes(2);
});

test('a phone that greets just after a list gets one of its own, though another phone greeted before', async () => {
  const { room, clock, openDesk } = createHall();
  const { hub } = openDesk(NORTH);
  const join = async (judgeId: string) => {
    const phone = room.transport(`kvt-judge:${CODE}`, { presenceKey: judgeId });
    const lists = vi.fn();
    phone.on('matches', lists);
    phone.connect();
    await clock.pass(0);
    void phone.send('hello', { judgeId, hk: hubHash(NORTH) });
    return lists;
  };
  await join('first');
  await clock.pass(5000);
  await join('early');
  // This list goes out a second before `late` greets. The hub compares the time of its last list
  // with the newest greeting, so having answered `early` doesn't count for `late`.
  hub.changed();
  await clock.pass(1000);
  const lists = await join('late');
  await clock.pass(2000);
  expect(lists).toHaveBeenCalledOnce();
});

test('a list that was not accepted is sent again, until a newer one is on its way', async () => {
  const { room, clock, openDesk, openPhone } = createHall();
  const sent: number[] = [];
  let isRefused = false;
  const { hub } = openDesk(NORTH, {}, (channel, options) => {
    const transport = room.transport(channel, options);
    return {
      ...transport,
      async send(event, payload) {
        if (event !== 'matches') return transport.send(event, payload);
        sent.push((payload as { sq: number }).sq);
        // A refused list isn't passed on, and the result comes back at once, so the retries are
        // spaced by the hub's delays alone.
        return isRefused ? 'timed out' : transport.send(event, payload);
      },
    };
  });
  openPhone(NORTH);
  await clock.pass(5000);
  sent.length = 0;
  isRefused = true;
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  hub.changed();
  await clock.pass(10_000);
  // One send and three retries, after 1, 2 and 4 seconds, fall at 0, 1, 3 and 7 seconds. Each try
  // takes a new `sq`, hence four different numbers. The fourth failure finds no delay left and
  // warns once.
  expect(sent).toHaveLength(4);
  expect(new Set(sent).size).toBe(4);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

test('phones of a dead laptop are taken over, and given back when it returns', async () => {
  const { clock, openDesk, openPhone } = createHall();
  const north = openDesk(NORTH);
  const south = openDesk(SOUTH);
  const phone = openPhone(NORTH);
  await clock.pass(25_000);
  phone.sendTap(tap);
  await clock.pass(1000);
  expect([north.taps.length, south.taps.length, south.orphans.length]).toEqual([1, 0, 0]);

  north.hub.leave();
  await clock.pass(1000);
  const waiting = phone.sendTap(tap);
  await clock.pass(10_000);
  expect(south.orphans).toEqual([]);
  // A desk can adopt only a hash whose key it learned from an orphaned write. The north desk
  // hasn't been silent long enough for that yet, so no key is held.
  expect(south.hub.adopt(hubHash(NORTH)!)).toBe(false);
  await clock.pass(80_000);
  expect(south.orphans).toContain(hubHash(NORTH));
  expect(south.hub.census()!.silentHubs).toHaveLength(1);

  // Adopting also sends a `resync`, which asks the phones for what they hold; that brings the
  // waiting tap here.
  expect(south.hub.adopt(hubHash(NORTH)!)).toBe(true);
  await clock.pass(1000);
  expect(south.taps).toEqual([waiting]);
  expect(phone.waitingWrites()).toEqual([]);

  const back = openDesk(NORTH);
  await clock.pass(5000);
  // The first entry is the takeover. The returning desk announces its own hash, which makes the
  // south desk drop it and report an empty list.
  expect(south.adopted).toEqual([[hubHash(NORTH)], []]);
  phone.sendTap(tap);
  await clock.pass(1000);
  expect([back.taps.length, south.taps.length]).toEqual([1, 1]);
  // Writes under an adopted key are let through without marking the desk's own key as seen, so the
  // south desk never counted as having phones of its own.
  expect(
    [back, south].map(({ hub }) => hub.isOwnKeySeen()),
    'the other one is the spare again',
  ).toEqual([true, false]);
});

test('while an older desk may serve a dead laptop’s phones, only what that one doesn’t take tells of them', async () => {
  const { room, clock, openDesk } = createHall();
  const { orphans } = openDesk(SOUTH);
  const join = async (presenceKey: string) => {
    const member = room.transport(`kvt-judge:${CODE}`, { presenceKey });
    member.connect();
    await clock.pass(0);
    return member;
  };
  const phone = await join('phone');
  const answered: string[] = [];
  phone.on('nohub', (payload) => answered.push((payload as { cid: string }).cid));
  const toldBy = async () => {
    const telling: string[] = [];
    answered.length = 0;
    for (const event of ['score', 'tap', 'final2', 'claim', 'deckCheck', 'teamNote', 'live']) {
      orphans.length = 0;
      // The event's name serves as both ids, so a `nohub` reply shows which event it answers.
      void phone.send(event, { tok: NORTH, matchId: 'm1', cid: event, tapId: event });
      await clock.pass(10);
      if (orphans.length > 0) telling.push(event);
    }
    return { telling, answered: [...answered] };
  };
  await clock.pass(25_000);
  // `live` is checked against the keys directly and never reports an orphan. `score` and `claim`
  // do report one but get no `nohub`: the hub leaves out `score`, and `claim` passes no id.
  expect(await toldBy()).toEqual({
    telling: ['score', 'tap', 'final2', 'claim', 'deckCheck', 'teamNote'],
    answered: ['tap', 'final2', 'deckCheck', 'teamNote'],
  });
  // This presence carries no hash, which marks a desk of an older version. It may be taking
  // `score`, `deckCheck` and `teamNote`, so the hub no longer reports those as orphaned.
  (await join('organizer')).track({ judgeId: 'organizer', judgeName: 'Organizer' });
  await clock.pass(10);
  expect(await toldBy()).toEqual({ telling: ['tap', 'final2', 'claim'], answered: ['tap', 'final2'] });
});

test('a phone without the key is refused; who only watches is told nothing', async () => {
  const { clock, openDesk, openPhone } = createHall();
  const onDenied = vi.fn();
  const desk = openDesk(NORTH, { onDenied });
  const denied = vi.fn();
  const phone = openPhone('', { onDenied: denied });
  await clock.pass(1000);
  phone.sendTap(tap);
  await clock.pass(6000);
  // `mayWrite` answers `denied`, tells the desk and returns false, so `onTap` is never reached.
  expect(desk.taps).toEqual([]);
  expect(onDenied).toHaveBeenCalledWith('Tobin', 'token');
  expect(denied).toHaveBeenCalledOnce();
});

test('a desk hears from another that its log goes further, and which round is gone', async () => {
  const { clock, openDesk } = createHall();
  const onBehind = vi.fn();
  const onGone = vi.fn();
  openDesk(NORTH, { tip: () => 4, onBehind, onGone });
  const match = {
    id: 'm7',
    aName: 'Ana',
    bName: 'Hal',
    aScore: 0,
    bScore: 0,
    firstTo: 4,
    stage: 'swiss',
    done: false,
  } as const;
  const finishPoints = { spin: 1, over: 2, burst: 2, xtreme: 3 };
  const { hub } = openDesk(SOUTH, {
    tip: () => 9,
    getState: () => ({ tournamentName: 'Open', finishPoints, matches: [match] }),
  });
  await clock.pass(1000);
  // The south desk serves no phone, so instead of a list it sends a tick with its tip and match
  // ids. As 9 is above the north desk's 4, that one is told it is behind.
  hub.roundChanged();
  hub.gone('r3');
  await clock.pass(10);
  expect(onBehind).toHaveBeenCalledWith(9, ['m7']);
  expect(onGone).toHaveBeenCalledWith('r3');
});
