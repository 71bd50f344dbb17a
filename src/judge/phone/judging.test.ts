/*
 * Plays a judge's phone against a scripted desk and checks what the judging state says after each
 * message. openHall joins both ends through one in-memory room and a test clock, so time moves
 * only where a test passes it. The tests mostly vary the order in which taps, results, answers and
 * lists arrive, since that order decides whether a score is kept, counted twice or dropped. Lists
 * are numbered from 1 in each test, and the sq in an answer is chosen against that count. A second
 * open() on the same stored texts stands for a reload of the page.
 */
import { expect, test } from 'vitest';
import { createJudgeRoom } from '../../../tests/kit/judgeRoom';
import { memoryTexts } from '../../../tests/kit/memoryTexts';
import { createTestClock } from '../../../tests/kit/testClock';
import type { TapKind } from '../../engine/ops/liveTaps';
import { hubHash } from '../channel/judgeLink';
import { isPairLost, scoreOnRecord, startJudging } from './judging';
import { pointsOf } from './pad/padState';
import { padOfTaps } from './solo/soloPad';

/**
 * Both the judge's token and the hk of every desk message come from this one string, so the phone
 * and the desk belong together.
 */
const KEY = 'the key of the laptop';
/**
 * The same table goes out with each list and into the helpers below, so the phone and the expected
 * scores count alike. A penalty has no entry in it.
 */
const FINISH_POINTS = { spin: 1, over: 2, burst: 2, xtreme: 3 };

/**
 * Only the id is required; list() fills in an unfinished match at 0–0 for the rest.
 */
type ListedMatch = { id: string; aScore?: number; bScore?: number; recentTaps?: string[]; judgedById?: string };

/** One judge's phone, and a desk that says only what the test says. */
async function openHall() {
  const room = createJudgeRoom();
  const clock = createTestClock(() => room.settle());
  const texts = memoryTexts();
  // Every call starts a new phone on the same room, clock and texts. What a stopped phone had
  // stored is therefore there for the next one, while its state in memory is gone.
  const open = () =>
    startJudging(
      'D4FT8B',
      { id: 'j1', name: 'Tobin', token: KEY },
      { ...clock.time, transport: room.transport, texts, mirror: null },
    );
  const desk = room.transport('kvt-judge:D4FT8B', { presenceKey: 'organizer' });
  // The payload is spread last, so a test could replace hk. Nothing waits for the sending here:
  // list and answer pass the clock by 0 for that.
  const say = (event: string, payload: object) => void desk.send(event, { hk: hubHash(KEY), ...payload });
  // Registered before connect, so that the desk reports its presence from the first status on.
  desk.onStatus(() => desk.track({ judgeId: 'organizer', hk: hubHash(KEY), at: clock.time.now() }));
  desk.connect();
  // sv tells one laptop from another and sq numbers its lists. An answer with sv 'x' and sq 2
  // means that list 2 may still lack the write, and list 3 is the first that surely knows it.
  let [sv, sq] = ['x', 0];

  const list = async (...matches: ListedMatch[]) => {
    const rest = { aName: 'Ana', bName: 'Ben', aScore: 0, bScore: 0, firstTo: 4, stage: 'swiss', done: false };
    const listed = matches.map((match) => ({ ...rest, ...match }));
    // With v: 2 the phone takes the desk for one that speaks taps. Without it, confirmed would
    // stay null in the state and startMatch would send a whole score instead of a claim.
    say('matches', { tournamentName: 'Cup', finishPoints: FINISH_POINTS, matches: listed, v: 2, sv, sq: ++sq });
    await clock.pass(0);
  };
  const answer = async (event: string, payload: object) => {
    say(event, payload);
    await clock.pass(0);
  };
  const judging = open();
  await clock.pass(0);
  // changeLaptop swaps only sv; sq counts on, so a higher number alone must not make a list count
  // as newer.
  return { judging, open, clock, list, answer, changeLaptop: () => void (sv = 'y') };
}

type Judging = Awaited<ReturnType<typeof openHall>>['judging'];

const tap = (judging: Judging, side: 'a' | 'b', kind: TapKind) => {
  judging.tap('m1', side, kind, pointsOf(kind, FINISH_POINTS));
  // The tap is added to the state before judging.tap returns, so the last entry is the one just
  // made.
  return judging.getState().taps.at(-1)!.id;
};
const score = (judging: Judging) => {
  const { list, taps } = judging.getState();
  // Reads the first match of the list, so a test that asks for the score has to list m1 first. It
  // adds the taps still held here to the listed score, as the pad does.
  const { sides } = padOfTaps(list!.matches[0]!, FINISH_POINTS, taps);
  return `${sides.a.points}–${sides.b.points}`;
};
const confirm = (judging: Judging, matchId = 'm1') => {
  // The result is 4–1 whatever was tapped before; the tests that answer with 4–2 rely on that
  // difference.
  judging.sendFinal({ matchId, expectA: 4, expectB: 1 });
  return judging.link.unackedWires().at(-1)!.id;
};

test('the score stands still while a tap, its answer and the lists cross each other', async () => {
  const { judging, list, answer, clock } = await openHall();
  await list({ id: 'm1' });
  const first = tap(judging, 'a', 'xtreme');
  expect(score(judging)).toBe('3–0');
  // This answer carries no sv or sq, so the time since it came decides whether a list is newer.
  // The next list comes at the same moment, within the 1500 ms of CROSSED_MS, and the tap is kept.
  await answer('ack', { cid: first });
  await list({ id: 'm1' }); // on its way before the tap came to the desk
  expect(score(judging)).toBe('3–0');
  // The list counts the 3 points and names the tap, so the tap must not be added again: 3–0, not
  // 6–0.
  await list({ id: 'm1', aScore: 3, recentTaps: [first] });
  expect(score(judging)).toBe('3–0');

  // A tap that the desk left out is gone with the first list that is surely newer.
  await answer('ack', { cid: tap(judging, 'b', 'penalty') });
  expect(score(judging)).toBe('3–1');
  // More than the 1500 ms of CROSSED_MS, so a list without the tap now counts as the desk's last
  // word on it.
  await clock.pass(2000);
  await list({ id: 'm1', aScore: 3, recentTaps: [first] });
  expect(score(judging)).toBe('3–0');
});

test('on a slow way the score stands still too: an older list takes no finish away, a late one brings none back', async () => {
  const { judging, list, answer, clock } = await openHall();
  await list({ id: 'm1' });
  const first = tap(judging, 'a', 'xtreme');
  // The next list is number 2, the same as in this answer, so it may be older than the tap. The
  // 5000 ms that pass would be enough to drop the tap if time alone decided.
  await answer('ack', { cid: first, sv: 'x', sq: 2 });
  await clock.pass(5000);
  await list({ id: 'm1' });
  expect(score(judging)).toBe('3–0');
  await list({ id: 'm1', aScore: 3, recentTaps: [first] });

  tap(judging, 'b', 'over');
  judging.undoTap(judging.getState().taps.at(-1)!);
  const undo = judging.getState().taps.at(-1)!.id;
  // The list names the undo but not the tap it takes back. The 2 points of that tap must neither
  // be added while it is missing nor be subtracted from a score that never had them.
  await list({ id: 'm1', aScore: 3, recentTaps: [first, undo] }); // the undone tap is still on its way
  expect(score(judging)).toBe('3–0');
});

test('after more taps than a list has room to name the score stands still, unless another laptop lacks the last ones', async () => {
  const { judging, list, answer, changeLaptop } = await openHall();
  await list({ id: 'm1' });
  const taps = Array.from({ length: 14 }, () => tap(judging, 'a', 'spin'));
  // The answers name list 1, so list 2 surely has all 14 taps. It names only the last 12; the
  // first two must still count as included in the 14, or the score would read 16–0.
  for (const cid of taps) await answer('ack', { cid, sv: 'x', sq: 1 });
  await list({ id: 'm1', aScore: 14, recentTaps: taps.slice(-12) });
  expect(score(judging)).toBe('14–0');
  // The next list is number 3 and would settle this tap if it came from 'x'. From 'y' the number
  // proves nothing, so the tap stays on top: 14–1.
  await answer('ack', { cid: tap(judging, 'b', 'spin'), sv: 'x', sq: 2 });
  changeLaptop();
  await list({ id: 'm1', aScore: 14, recentTaps: taps.slice(-12) });
  expect(score(judging)).toBe('14–1');
});

test('a phone that was killed shows what it had scored, undone taps included', async () => {
  const { judging, open, list, answer, clock } = await openHall();
  await list({ id: 'm1' });
  tap(judging, 'a', 'xtreme');
  tap(judging, 'b', 'over');
  judging.undoTap(judging.getState().taps.at(-1)!);
  tap(judging, 'a', 'spin');
  // Nothing was answered, so all four writes are still waiting: 3 for a, 2 for b, the undo of
  // those 2, and 1 for a make 4–0 over a list that says 0–0.
  judging.stop();
  const again = open();
  await clock.pass(0);
  await list({ id: 'm1' });
  expect(score(again)).toBe('4–0');
  confirm(again);
  again.stop();
  const third = open();
  // No time has passed and no list has come since the start, so the result can only be there
  // because startJudging takes over the waiting writes before it returns.
  third.open('m1');
  expect(third.getState().confirmed).toMatchObject({ a: 4, b: 1 });

  await clock.pass(0);
  // An empty list gives no names, so the label of the note has to come from the pair that was
  // stored with the result.
  await list();
  await answer('scoreIs', { cid: third.link.unackedWires().at(-1)!.id, a: 4, b: 2 });
  expect(third.getState().delivery.notes, 'of a match that this page never saw').toMatchObject([
    { label: 'Ana vs Ben' },
  ]);
});

test('a confirmed result is followed until it is recorded, and the list comes back by itself', async () => {
  const { judging, list, answer, clock } = await openHall();
  await list({ id: 'm1' }, { id: 'm2' });
  judging.startMatch('m1');
  const cid = confirm(judging);
  expect(judging.getState().delivery.state).toBe('sending');
  // Exactly UNHEARD_MS: the silence of the desk is reported once that time is full.
  await clock.pass(6000);
  expect(judging.getState()).toMatchObject({ isUnheard: true, delivery: { state: 'stalled' } });
  await answer('ack', { cid });
  expect(judging.getState().isUnheard).toBe(false);
  // An answer alone leaves the pad open. Only a list without the match closes it, since that shows
  // the result as recorded.
  expect(judging.getState()).toMatchObject({ openId: 'm1', delivery: { state: 'delivered' }, confirmed: { cid } });
  await list({ id: 'm2' });
  expect(judging.getState().openId).toBeNull();
  await clock.pass(2600);
  expect(judging.getState().delivery.state).toBe('idle');
});

test('a result that was opened again before this phone heard of it can be scored at once', async () => {
  const { judging, list, answer } = await openHall();
  await list({ id: 'm1' });
  judging.startMatch('m1');
  const cid = confirm(judging);
  // List 2 still shows the match because it may have left before the result arrived. List 3 shows
  // it although it knows the result, which means that the desk has opened it again.
  await answer('ack', { cid, sv: 'x', sq: 2 });
  await list({ id: 'm1' });
  expect(judging.getState().confirmed, 'that list was on its way').toMatchObject({ cid });
  await list({ id: 'm1' });
  expect(judging.getState().confirmed).toBeNull();
});

test('a result that does not count is told until the judge has read it, and its pad says why until it is confirmed again', async () => {
  const { judging, open, clock, list, answer } = await openHall();
  await list({ id: 'm1' });
  judging.startMatch('m1');
  const cid = confirm(judging);
  judging.open(null);
  await answer('scoreIs', { cid, a: 4, b: 2 });
  // Two minutes and a reload must not clear the note; only the judge's reading does.
  await clock.pass(120_000);
  judging.stop();
  const again = open();
  await clock.pass(0);
  await list({ id: 'm1', aScore: 4, bScore: 2 });
  const note = { label: 'Ana vs Ben', onRecord: { a: 4, b: 2 } };
  expect(again.getState().delivery).toMatchObject({ state: 'idle', notes: [note] });
  // Reading stops the telling but keeps the note, as scoreOnRecord still needs it for the pad. Its
  // score then follows the list from 4–2 to 4–1, and the next confirmation removes it.
  again.notesRead();
  again.startMatch('m1');
  await list({ id: 'm1', aScore: 4, bScore: 1 });
  expect(scoreOnRecord(again.getState(), 'm1'), 'the desk has corrected it').toEqual({ a: 4, b: 1 });
  confirm(again);
  expect(again.getState().delivery.notes).toEqual([]);
});

test('another score on record: one word when the match is gone, whichever comes first', async () => {
  const { judging, list, answer } = await openHall();
  await list({ id: 'm1' });
  judging.startMatch('m1');
  await answer('scoreIs', { cid: confirm(judging), a: 4, b: 2 });
  await list();
  expect(isPairLost(judging.getState()), 'its note says more').toBe(false);
  // The unread note was what kept the pair from counting as lost. Once it is read, nothing is left
  // to say about a match that is gone, so the pad closes by itself.
  judging.notesRead();
  expect(judging.getState().openId).toBeNull();
  await list({ id: 'm1' });
  judging.startMatch('m1');
  await list();
  // The note about m1 has been read and no result is out for it, so this time nothing else
  // explains why the match is gone.
  expect(isPairLost(judging.getState()), 'the desk confirmed it while the judge looked again').toBe(true);

  await list({ id: 'm1' });
  const cid = confirm(judging);
  // A list without the match counts as delivery even before the answer. The later scoreIs has to
  // overturn that and turn the delivered result into a note.
  await list();
  expect(judging.getState().delivery.state).toBe('delivered');
  await answer('scoreIs', { cid, a: 4, b: 2 });
  expect(judging.getState().delivery).toMatchObject({ state: 'idle', notes: [{ cid }] });
});

/**
 * The two answers by which a desk says that a result does not count: the score it has instead, or
 * an ack with sb. Each is spread into the message beside the cid.
 */
const NOT_COUNTED = [
  { event: 'scoreIs', why: { a: 4, b: 2 } },
  { event: 'ack', why: { sb: 1 } },
];

test.each(NOT_COUNTED)(
  'that a result does not count ($event) which the judge took back is no news, also after a reload',
  async (given) => {
    const { judging, open, clock, list, answer } = await openHall();
    await list({ id: 'm1' });
    judging.startMatch('m1');
    const cid = confirm(judging);
    // The undo names the first result by its cid. After the reload that link is what keeps the
    // first result from being taken over as one on its way, so only the corrected one is followed.
    judging.undoResult({ matchId: 'm1', a: 4, b: 1, cid });
    const corrected = confirm(judging);
    judging.stop();
    const again = open();
    await clock.pass(0);
    await answer(given.event, { cid, ...given.why });
    await answer('ack', { cid: corrected });
    expect(again.getState().delivery).toMatchObject({ state: 'delivered', notes: [] });
  },
);

test.each(NOT_COUNTED)(
  'a result taken back that did not count ($event) is not said to stand',
  async ({ event, why }) => {
    const { judging, list, answer } = await openHall();
    await list({ id: 'm1' });
    judging.startMatch('m1');
    const cid = confirm(judging);
    judging.undoResult({ matchId: 'm1', a: 4, b: 1, cid });
    // A result that never counted leaves nothing to undo, so the pending undo is forgotten with
    // it. Otherwise the next list without m1 would report an undo that came too late.
    await answer(event, { cid, ...why });
    await list();
    expect(judging.getState().isUndoLate).toBe(false);
    expect(isPairLost(judging.getState())).toBe(true);
  },
);

test('a result that does not count is a note while another match is scored', async () => {
  const { judging, list, answer } = await openHall();
  await list({ id: 'm1' }, { id: 'm2' });
  judging.startMatch('m1');
  const cid = confirm(judging);
  // This closes m1, whose result went out from here, and leaves the phone free for m2 before the
  // refusal arrives.
  await list({ id: 'm2' });
  judging.startMatch('m2');
  await answer('ack', { cid, sb: 1, rp: 1 });
  expect(judging.getState().delivery).toMatchObject({ state: 'idle', undoChip: null, notes: [{ cid, refused: true }] });
});

test('an undone result opens the match again, and stays closed to taps until the desk has it', async () => {
  const { judging, list, answer } = await openHall();
  await list({ id: 'm1' });
  judging.startMatch('m1');
  const cid = confirm(judging);
  await answer('ack', { cid });
  await list();
  // The match is not in the list at this point. It is opened all the same and not called lost,
  // because no list has shown it since and the undo is still unanswered.
  judging.undoResult(judging.getState().delivery.undoChip!);
  expect(isPairLost(judging.getState())).toBe(false);
  expect(judging.getState().delivery.state).toBe('idle');
  await list({ id: 'm1', aScore: 4, bScore: 1 });
  expect(judging.getState()).toMatchObject({ openId: 'm1', confirmed: 'reopening' });
  // Searched by reopen, since undoResult also sends a claim and the undo is not the last wire.
  const undo = judging.link.unackedWires().find(({ payload }) => payload.reopen)!;
  expect(undo.payload.uf).toBe(cid);
  await answer('ack', { cid: undo.id });
  expect(judging.getState().confirmed).toBeNull();
  // The match was listed after it was opened and the undo has been answered, so its absence now
  // means that the pair is lost.
  await list();
  expect(isPairLost(judging.getState())).toBe(true);
});

test('an undo that came too late for the desk ends in a sentence', async () => {
  const { judging, list, answer } = await openHall();
  await list({ id: 'm1', aScore: 4, bScore: 1 });
  judging.open('m1');
  confirm(judging);
  await list();
  judging.undoResult(judging.getState().delivery.undoChip!);
  // The undo is still waiting, so a list without m1 proves nothing yet and must not be taken as a
  // refusal.
  await list({ id: 'next round' });
  const isTold = () => judging.getState().isUndoLate || isPairLost(judging.getState());
  expect(isTold(), 'the desk has not answered yet').toBe(false);
  judging.open(null);
  const undo = judging.link.unackedWires().find(({ payload }) => payload.reopen)!;
  await answer('ack', { cid: undo.id });
  await list({ id: 'next round' });
  // Closing the pad keeps the sentence; only opening a match clears it.
  judging.open(null);
  expect(judging.getState().isUndoLate).toBe(true);
});

test('an undo was in time when its match is confirmed anew before the next list', async () => {
  const { judging, list, answer } = await openHall();
  await list({ id: 'm1', aScore: 4, bScore: 1 });
  judging.open('m1');
  await answer('ack', { cid: confirm(judging) });
  await list();
  judging.undoResult(judging.getState().delivery.undoChip!);
  await list({ id: 'm1', aScore: 4, bScore: 1 });
  // The desk's answer doesn't tell whether that list knew of the undo.
  await answer('ack', { cid: judging.link.unackedWires()[0]!.id, sv: 'x', sq: 3 });
  // Confirming m1 again shows that it did open, and this ends the watch on the undo. Without that,
  // the next list, where m1 is gone because of the new result, would look like an undo that came
  // too late.
  await answer('ack', { cid: confirm(judging) });
  await list();
  expect(judging.getState().isUndoLate).toBe(false);
});
