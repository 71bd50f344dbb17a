/*
 * Plays whole conversations between a judge's phone and its desks over a simulated room and a test
 * clock, so that hours of retries pass at once. A test opens links and desks, lets a desk answer
 * through say, passes the clock, if only by 0, and then checks what the desk heard, what the
 * handlers were told and which writes still wait. Storage, mirror records and room belong to the
 * hall and outlive a single link.
 */
import { expect, test } from 'vitest';
import { createJudgeRoom } from '../../../../tests/kit/judgeRoom';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import { createTestClock } from '../../../../tests/kit/testClock';
import { hubHash } from '../../channel/judgeLink';
import type { JudgeMirror, MirrorRecord } from './judgeMirror';
import { startJudgeLink, type JudgeLinkHandlers } from './startJudgeLink';

const KEY = 'the key of the north laptop';
const NORTH = hubHash(KEY)!;
const SOUTH = hubHash('the key of the south laptop')!;
const MINUTE = 60_000;

/** A phone, and a desk that says only what the test says. */
function createHall({ token = KEY } = {}) {
  const room = createJudgeRoom();
  const clock = createTestClock(() => room.settle());
  // Shared by all links opened in one hall: two open at once are two tabs of a phone, and one
  // opened after leave() is the phone started again with what it had stored.
  const texts = memoryTexts();
  const records = new Map<string, MirrorRecord>();
  const mirror: JudgeMirror = {
    put: (k, c, v) => void records.set(k, { k, c, v, at: clock.time.now() }),
    get: async (key) => records.get(key) ?? null,
    withPrefix: async () => null,
    remove: async () => {},
  };
  const wakers = new Set<() => void>();
  const wake = () => wakers.forEach((listener) => listener());
  const told: unknown[][] = [];
  const hear =
    (name: string) =>
    (...given: unknown[]) =>
      void told.push([name, ...given]);
  const handlers: JudgeLinkHandlers = {
    onAck: hear('ack'),
    onScoreIs: hear('scoreIs'),
    onDenied: hear('denied'),
    onHubKey: (ok, trouble) => void told.push(['hub', ok ? 'ok' : trouble!.why]),
    onState: (list) => void told.push(['list', list.matches.map(({ id }) => id).join()]),
  };
  const open = () =>
    startJudgeLink('D4FT8B', { id: 'j1', name: 'Tobin', token }, handlers, {
      ...clock.time,
      transport: room.transport,
      texts,
      mirror,
      onWake(listener) {
        wakers.add(listener);
        return () => void wakers.delete(listener);
      },
    });

  function openDesk(hk: string, hks?: string[]) {
    const heard: { event: string; id: unknown; payload: Record<string, unknown> }[] = [];
    const desk = room.transport('kvt-judge:D4FT8B', { presenceKey: 'organizer' });
    for (const event of ['score', 'tap', 'final2', 'teamNote', 'claim', 'hello']) {
      desk.on(event, (payload) => {
        const write = payload as Record<string, unknown>;
        heard.push({ event, id: write.tapId ?? write.cid, payload: write });
      });
    }
    desk.onStatus(() => desk.track({ judgeId: 'organizer', hk, hks, at: clock.time.now() }));
    desk.connect();
    return {
      heard,
      // Repeated sends stay in this list, so its length counts sends, while a Set of it gives the
      // distinct writes.
      writes: () => heard.filter(({ id }) => id).map(({ id }) => id),
      say: (event: string, payload: object) => void desk.send(event, { hk, hks, ...payload }),
      close: () => desk.close(),
    };
  }
  return { room, clock, texts, records, told, open, openDesk, wake };
}

const tap = { matchId: 'm1', side: 'a', pts: 3 } as const;

test('a tap is sent until the desk answers: at first soon, then each minute, for as long as it takes', async () => {
  const { room, clock, open, openDesk, told } = createHall();
  const desk = openDesk(NORTH);
  const link = open();
  await clock.pass(0);
  const id = link.sendTap(tap);
  await clock.pass(2 * MINUTE);
  // One first send and eight quick tries, after waits of 1.5, 3, 6, 12 and four times 24 seconds:
  // the last comes at 118.5 seconds, just inside the two minutes.
  expect(desk.writes().length).toBe(9);
  await clock.pass(60 * MINUTE);
  expect(desk.writes().length).toBeGreaterThan(50);
  expect(new Set(desk.writes())).toEqual(new Set([id]));

  room.disconnect('j1');
  await clock.pass(60 * MINUTE);
  room.reconnect('j1');
  desk.heard.length = 0;
  await clock.pass(11_000);
  expect(desk.writes()).toContain(id);
  desk.say('ack', { cid: id });
  // Only the first answer finds the write waiting; the second settles nothing and must not reach
  // the handlers.
  desk.say('ack', { cid: id });
  desk.heard.length = 0;
  await clock.pass(10 * MINUTE);
  expect(desk.writes()).toEqual([]);
  expect(told.filter(([name]) => name === 'ack')).toEqual([['ack', id, false, false, undefined]]);
  expect(link.unackedWires()).toEqual([]);
});

test('what a dead phone held goes out first when it is opened again, in its order', async () => {
  const { clock, open, openDesk } = createHall();
  const dead = open();
  await clock.pass(1000);
  const undo = dead.sendUndo({ matchId: 'm0', a: 4, b: 2 });
  const first = dead.sendTap(tap);
  const second = dead.sendTap(tap);
  const final = dead.sendFinal2({ matchId: 'm1', expectA: 6, expectB: 0 });
  dead.leave();

  const desk = openDesk(NORTH);
  const link = open();
  // Made before the mirror was read, while the restored writes are still held back. It goes last
  // all the same, because resendOrder ranks ids with this page's own prefix behind those of
  // earlier pages.
  const later = link.sendTap(tap);
  await clock.pass(1000);
  const order = [...new Set(link.unackedWires().map((wire) => wire.id))];
  expect(order).toEqual([undo, first, second, final, later]);
  expect(new Set(desk.writes())).toEqual(new Set(order));
  // The confirmation names the taps on m1 that were made before it; the undo belongs to m0 and is
  // not listed.
  expect(desk.heard.find(({ event }) => event === 'final2')?.payload.pend).toEqual([first, second]);
  expect(Number(/\d+$/.exec(later)![0])).toBeGreaterThan(Number(/\d+$/.exec(final)![0]));
});

test('two tabs of one phone keep each other’s writes', async () => {
  const { clock, open, openDesk } = createHall();
  const [old, scannedAgain] = [open(), open()];
  await clock.pass(1000);
  const first = old.sendTap(tap);
  const second = scannedAgain.sendTap(tap);
  // The old tab does not hold the second tap itself, so this save has to read the stored record
  // and carry that tap along, or it would be overwritten.
  const third = old.sendTap(tap);
  const desk = openDesk(NORTH);
  await clock.pass(0);
  desk.say('ack', { cid: second });
  await clock.pass(0);
  old.leave();
  scannedAgain.leave();
  const waiting = open().unackedWires();
  expect(waiting.map((wire) => wire.id).sort()).toEqual([first, third].sort());
});

test('a tab that is looked at again sends what a closed one left', async () => {
  const { clock, open, openDesk, wake } = createHall();
  const [old, scannedAgain] = [open(), open()];
  await clock.pass(1000);
  const left = old.sendTap(tap);
  old.leave();
  const desk = openDesk(NORTH);
  await clock.pass(0);
  // The remaining tab was opened before this tap was made and holds nothing of it; waking makes it
  // look into the shared storage again.
  wake();
  await clock.pass(0);
  expect(desk.writes()).toContain(left);
  desk.say('ack', { cid: left });
  await clock.pass(0);
  wake();
  expect(scannedAgain.unackedWires()).toEqual([]);
});

test('of two copies the newer one counts, and what was answered does not come back', async () => {
  const { clock, texts, records, open, openDesk } = createHall();
  const link = open();
  await clock.pass(1000);
  const [answered, kept] = [link.sendTap(tap), link.sendTap(tap)];
  // Holds both taps with the stamp of the second save. The clock stands still until the answer, so
  // only the stamp, which rises with each save, shows that the mirror's copy is newer.
  const older = texts.get('kvt_judge_ob:D4FT8B:j1');
  const desk = openDesk(NORTH);
  await clock.pass(0);
  desk.say('ack', { cid: answered });
  await clock.pass(0);
  link.leave();
  texts.set('kvt_judge_ob:D4FT8B:j1', older);
  const again = open();
  // Until the mirror is read, the old text counts and both taps wait; then merge drops the one
  // that the newer copy lacks.
  await clock.pass(0);
  expect(again.unackedWires().map((wire) => wire.id)).toEqual([kept]);
  desk.say('ack', { cid: kept });
  await clock.pass(0);
  again.leave();
  // The emptied record stays, with its stamp, instead of being removed: that is how it beats the
  // old text put back next, which would otherwise return both taps.
  expect(records.get('kvt_judge_ob:D4FT8B:j1')?.v).toBeNull();

  texts.set('kvt_judge_ob:D4FT8B:j1', older);
  const last = open();
  await clock.pass(0);
  expect(last.unackedWires()).toEqual([]);
});

test('only this phone’s desk removes a write, or the one that took over while it is silent', async () => {
  const { clock, open, openDesk, told } = createHall();
  const north = openDesk(NORTH);
  const link = open();
  await clock.pass(0);
  const id = link.sendTap(tap);
  const south = openDesk(SOUTH);
  south.say('ack', { cid: id });
  const adopter = openDesk('cccccccc', [NORTH]);
  await clock.pass(0);
  // It names North's phones as taken over, but North is still present, so this answer counts no
  // more than South's.
  adopter.say('ack', { cid: id });
  await clock.pass(0);
  expect(link.unackedWires()).toHaveLength(1);
  await north.close();
  // One second more than the 20 for which North must have been silent before an adopter's answer
  // counts.
  await clock.pass(21_000);
  adopter.say('ack', { cid: id });
  await clock.pass(0);
  expect(link.unackedWires()).toEqual([]);
  expect(told.filter(([name]) => name === 'hub').every(([, state]) => state === 'ok')).toBe(true);
});

test('a phone whose desk never came, left, or was replaced says which', async () => {
  const { clock, open, openDesk, told } = createHall();
  const south = openDesk(SOUTH);
  const link = open();
  await clock.pass(1000);
  expect(told.at(-1)).toEqual(['hub', 'never']);
  const north = openDesk(NORTH);
  await clock.pass(1000);
  expect(told.at(-1)).toEqual(['hub', 'ok']);
  await north.close();
  await clock.pass(30_000);
  expect(told.at(-1)).toEqual(['hub', 'ok']);
  // Unlike an ack, this answer is heeded from a desk that is not the phone's own.
  south.say('nohub', { cid: link.sendTap(tap) });
  await clock.pass(0);
  expect(told.at(-1)).toEqual(['hub', 'nohub']);
  // Together with the 30 seconds before, this goes beyond the five minutes and 250 ms after which
  // the alarm tells that the desk is gone.
  await clock.pass(5 * MINUTE);
  expect(told.at(-1)).toEqual(['hub', 'gone']);
});

test('a confirmation is answered in its own ways', async () => {
  const { clock, open, openDesk, told } = createHall();
  const desk = openDesk(NORTH);
  const link = open();
  await clock.pass(0);
  const voided = link.sendFinal2({ matchId: 'm1', expectA: 4, expectB: 1 });
  // No answer below names this undo's own id, so the empty list at the end holds only if the undo
  // is settled along with the confirmation that its uf names.
  link.sendUndo({ matchId: 'm1', a: 4, b: 1, uf: voided });
  const other = link.sendFinal2({ matchId: 'm2', expectA: 4, expectB: 1 });
  desk.say('ack', { cid: voided, sb: 1, rp: 1, vr: 'round1' });
  desk.say('scoreIs', { cid: other, a: 4, b: 2 });
  await clock.pass(0);
  expect(told).toContainEqual(['ack', voided, true, true, 'round1']);
  expect(told).toContainEqual(['scoreIs', other, 4, 2]);
  expect(link.unackedWires()).toEqual([]);
});

test('without a key a phone sees the list, and says that its writes are refused', async () => {
  const { clock, open, openDesk, told } = createHall({ token: '' });
  const desk = openDesk(NORTH);
  const link = open();
  await clock.pass(0);
  const [refused, taken] = [link.sendTap(tap), link.sendTap(tap)];
  for (const cid of [refused, taken]) desk.say('denied', { cid, reason: 'token' });
  // A denial is not told at once: an ack that comes two seconds later still cancels it, while the
  // write without one is told as denied before five seconds are over.
  await clock.pass(2000);
  desk.say('ack', { cid: taken });
  await clock.pass(3000);
  expect(told.filter(([name]) => name === 'denied')).toEqual([['denied', refused, true]]);
});

test('an old list never replaces a newer one', async () => {
  const { clock, open, openDesk, told } = createHall();
  const desk = openDesk(NORTH);
  open();
  await clock.pass(0);
  const list = (id: string, envelope: object) => {
    const match = { id, aScore: 0, bScore: 0, firstTo: 4 };
    desk.say('matches', { tournamentName: 'Cup', matches: [match], v: 2, ...envelope });
  };
  list('m1', { sv: 'x', sq: 2 });
  // With the same sv, a lower sq means an older list, so m2 is dropped. After a numbered list, m3
  // without any number is dropped too, and m4 bears the hash of another desk.
  list('m2', { sv: 'x', sq: 1 });
  list('m3', {});
  list('m4', { sv: 'x', sq: 2, hk: SOUTH });
  // A new sv begins its own count, so sq 1 is accepted here although 2 was seen before.
  list('m5', { sv: 'y', sq: 1 });
  await clock.pass(0);
  expect(told.filter(([name]) => name === 'list').map(([, id]) => id)).toEqual(['m1', 'm5']);
});
