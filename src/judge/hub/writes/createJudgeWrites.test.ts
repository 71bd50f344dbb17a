/*
 * Plays judges' phones against a scoring desk in a simulated hall and checks what ends up in the
 * event. `openEvent` starts an event, serves the desk and opens one phone. A test then sends
 * writes, moves time on with `pass`, and disturbs the traffic with `lose`, a disconnect or a
 * storage fault. The usual check sets the match as the desk has it beside `waitingWrites`, which
 * are the writes that the phone keeps until they are answered. A write that counts and still waits
 * is thus one whose answer is outstanding.
 */
import { expect, test, vi } from 'vitest';
import type { Desk } from '../../../../tests/kit/deskWorld';
import { createJudgedHall } from '../../../../tests/kit/judgedHall';
import { findEntry, findMatch, findTeam, findTeamNote } from '../../../engine/model/findInEvent';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { FinishType, Side } from '../../../engine/model/event';
import { judgeChannelName, judgeCodeForEvent, normalizeJudgeCode } from '../../channel/judgeLink';

const MINUTE = 60_000;
/**
 * The scores expected below are sums of these: an xtreme and a spin make 4, two xtremes 6.
 */
const POINTS = { spin: 1, over: 2, burst: 2, xtreme: 3 };

/**
 * Four players give round 1 two matches. The tests score the first; the second gets a result where
 * a test goes on to pair round 2.
 */
async function startSolo(desk: Desk) {
  await desk.session.registerPlayers(['Ana', 'Ben', 'Cem', 'Dia'].map((displayName) => ({ displayName })));
  const decks = [{ name: 'First deck', combos: [{ blade: 'One' }] }];
  for (const { id } of desk.session.tournament!.players) desk.session.setPlayerDecks(id, decks);
  await desk.session.pairRound();
}

/** Two teams play one match: the best-of-5 final of a knockout, or a round robin of three boards. */
const startTeams =
  ({ isFinal = false } = {}) =>
  async (desk: Desk) => {
    const { team } = desk.session;
    await team.convertToTeams({ size: 3, koOnly: isFinal });
    const membersOf = (name: string) => ['One', 'Two', 'Three', 'Four'].map((which) => ({ name: `${name} ${which}` }));
    team.addTeams(['Red', 'Blue'].map((name) => ({ name, members: membersOf(name), reserve: 3 })));
    if (!isFinal) {
      team.draw(1);
      await team.startRoundRobin();
      return;
    }
    await team.setFinalBo(5);
    await team.startStraightKnockout(desk.session.tournament!.players.map(({ id }) => id));
  };

/** Round 1 is paired, the desk serves, and a judge's phone is on the channel. */
async function openEvent(start: (desk: Desk) => Promise<void> = startSolo) {
  const hall = createJudgedHall();
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 3 }));
  await start(desk);
  const panel = hall.serve(desk);
  const answers: unknown[] = [];
  const phone = hall.openPhone(desk, panel.judgeKey, 'Tobin', {
    // Logged as they come, so that a test can tell a plain ack from a void with its refusal flag
    // and reason.
    onAck: (_id, isVoid, isRefused, why) => void answers.push(isVoid ? ['void', isRefused, why] : 'ack'),
    onScoreIs: (_id, a, b) => void answers.push(`score is ${a}–${b}`),
  });
  await hall.pass(5000);
  // Taken from the first pairing and kept, so it still names that match after a test has paired
  // round 1 again.
  const matchId = desk.session.tournament!.rounds[0]!.matches[0]!.id;
  return {
    ...hall,
    panel,
    desk,
    answers,
    phone,
    matchId,
    // Looked up at each call, so that a check reads the event as it is then.
    match: () => findMatch(desk.session.tournament!, matchId)!,
    // Hands back the id of the tap, which an undo names in `undoOf`.
    finish: (side: Side, finish: FinishType = 'xtreme') =>
      phone.sendTap({ matchId, side, finish, pts: POINTS[finish] }),
    // Hands back the id of the confirmation, which an undo names in `uf`.
    confirm: (expectA: number, expectB: number) => phone.sendFinal2({ matchId, expectA, expectB }),
  };
}

test('a match from claim to result counts each finish once, though every answer was lost at first', async () => {
  const { lose, pass, phone, match, matchId, finish, confirm, desk } = await openEvent();
  phone.setMatch(matchId);
  phone.sendClaim(matchId);
  await pass(100);
  expect(match()).toMatchObject({ status: 'live', claimedBy: { name: 'Tobin' } });

  // Only the answers are lost: the desk takes everything, while the phone has to go on sending it.
  lose(({ event }) => event === 'ack');
  const playerId = match().playerAId;
  phone.sendDeckCheck({ matchId, playerId, swapped: false });
  finish('a');
  phone.sendUndoTap({ matchId, undoOf: finish('b') });
  finish('a', 'spin');
  confirm(4, 0);
  await pass(10_000);
  // The deck check, three finishes, the undo and the confirmation. The claim was answered before
  // the loss began.
  expect(phone.waitingWrites()).toHaveLength(6);
  const { tip } = desk.session;
  lose(null);
  await pass(30_000);
  expect(phone.waitingWrites()).toEqual([]);
  // The same `tip` shows that the repeats added nothing. The score is 3 for the xtreme and 1 for
  // the spin; side b's xtreme was taken back.
  expect(desk.session.tip).toBe(tip);
  expect(match()).toMatchObject({ status: 'final', pointsA: 4, pointsB: 0, finishesA: { xtreme: 1, spin: 1 } });
  expect(findEntry(desk.session.tournament!, playerId)?.decksConfirmed).toBe(true);
});

test('a phone that was offline for an hour delivers all of it within seconds, untouched', async () => {
  const { room, pass, match, finish, confirm, phone } = await openEvent();
  room.disconnect('j-Tobin');
  // Four spins of 1 point make the 4–0 that is confirmed next, so five writes wait in all.
  for (let n = 0; n < 4; n++) finish('a', 'spin');
  confirm(4, 0);
  await pass(60 * MINUTE);
  expect([match().status, phone.waitingWrites().length]).toEqual(['upcoming', 5]);
  room.reconnect('j-Tobin');
  await pass(15_000);
  expect(phone.waitingWrites()).toEqual([]);
  expect(match()).toMatchObject({ status: 'final', pointsA: 4 });
});

test('a finish that comes once the event was left waits on the phone until it is open again', async () => {
  const { desk, pass, phone, match, finish } = await openEvent();
  const { id } = desk.session.tournament;
  finish('a');
  // The event is left before the finish is delivered. An ack now would make the phone forget a
  // finish that no event holds.
  desk.session.newEvent();
  await pass(5000);
  expect(phone.waitingWrites()).toHaveLength(1);
  await desk.session.openLocal(id);
  // Opening the event brings no points by itself; they come when the phone sends the tap again.
  expect(match().pointsA).toBeUndefined();
  await pass(30_000);
  expect([phone.waitingWrites(), match().pointsA]).toEqual([[], 3]);
});

test('a result waits two minutes for its finishes, and no longer', async () => {
  const { lose, pass, match, finish, confirm, answers, phone } = await openEvent();
  const late = finish('a');
  // Every attempt to send this one tap is lost, so the 3–0 arrives without the finish that it
  // rests on.
  lose(({ payload }) => payload.tapId === late);
  confirm(3, 0);
  await pass(MINUTE);
  expect([match().status, answers]).toEqual(['upcoming', []]);
  lose(null);
  await pass(MINUTE);
  expect(match()).toMatchObject({ status: 'final', pointsA: 3 });

  phone.sendUndo({ matchId: match().id, a: 3, b: 0 });
  await pass(100);
  const gone = finish('a');
  lose(({ payload }) => payload.tapId === gone);
  // Clears the answers of the first half, so that the check below sees just what the second
  // confirmation brings.
  answers.length = 0;
  // The undo leaves 3 points standing and the lost xtreme would add 3, hence 6–0. When the two
  // minutes are over, the desk decides with what it has: it answers 3–0 and the match stays live.
  confirm(6, 0);
  await pass(2 * MINUTE);
  expect(answers).toEqual(['score is 3–0']);
  expect(match().status).toBe('live');
});

test('an undo that overtakes its result waits for it', async () => {
  const { lose, pass, match, matchId, finish, confirm, phone } = await openEvent();
  finish('a');
  await pass(100);
  lose(({ event }) => event === 'final2');
  const uf = confirm(3, 0);
  // The queue puts a confirmation ahead of the waiting undo that names it, so the late result is
  // recorded first and then taken back. The finish itself stays, with its 3 points.
  phone.sendUndo({ matchId, a: 3, b: 0, uf });
  await pass(1000);
  expect(phone.waitingWrites()).toHaveLength(2);
  lose(null);
  await pass(MINUTE);
  expect(phone.waitingWrites()).toEqual([]);
  expect(match()).toMatchObject({ status: 'live', pointsA: 3 });
});

test.each(['north', 'south'])('an undo that comes after %s paired on is answered and changes nothing', async (name) => {
  const { createDesk, pass, match, matchId, finish, confirm, phone, desk } = await openEvent();
  finish('a');
  const uf = confirm(3, 0);
  await pass(100);
  void desk.session.enterResult(desk.session.tournament!.rounds[0]!.matches[1]!.id, 4, 0);
  await pass(5000);
  // In the `south` case another desk pairs round 2, and the desk that serves the phone has to
  // learn of it from there.
  const pairing = name === 'north' ? desk : createDesk(name);
  if (pairing !== desk) {
    await pairing.start();
    await pairing.session.openCloud(desk.session.tournament!.id);
  }
  await pairing.session.pairRound();
  phone.sendUndo({ matchId, a: 3, b: 0, uf });
  await pass(1000);
  expect(desk.session.tournament!.rounds).toHaveLength(2);
  // The undo is answered although it changes nothing; otherwise the phone would keep sending it.
  expect(phone.waitingWrites()).toEqual([]);
  expect(match().status).toBe('final');
});

test('what was scored in a first round that was shuffled again is kept, and its judge is told', async () => {
  const { pass, finish, confirm, desk, answers } = await openEvent();
  desk.session.unpairRound1();
  await desk.session.pairRound();
  finish('a');
  confirm(3, 0);
  await pass(1000);
  expect(new Set(answers)).toEqual(new Set(['ack', ['void', false, undefined]]));
  // The finish and its confirmation end up as one entry, not two.
  expect(desk.session.notCounted).toMatchObject([{ a: 3, b: 0, final: true }]);
});

test('no answer before the finish is stored: on the laptop, or on a full disk in the cloud', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { pass, finish, phone, desk, match } = await openEvent();
  // The finish shows in the event at once, but its answer waits for storage: if the laptop stopped
  // before that, the phone would have dropped a finish that is stored nowhere.
  const release = desk.holdStorage();
  finish('a');
  await pass(1000);
  expect([match().pointsA, phone.waitingWrites().length]).toEqual([3, 1]);
  release();
  await pass(100);
  expect(phone.waitingWrites()).toEqual([]);

  desk.faults.full = true;
  // With a full disk and no cloud the finish is not stored at all. `full` stays set afterwards, so
  // it is being online again that lets the answer go.
  await desk.setOnline(false);
  finish('a', 'spin');
  await pass(MINUTE);
  expect([match().pointsA, phone.waitingWrites().length]).toEqual([4, 1]);
  await desk.setOnline(true);
  await pass(MINUTE);
  expect(phone.waitingWrites()).toEqual([]);
});

test('a finish that waits to be counted with the next ones is not answered before', async () => {
  const { pass, finish, phone, match } = await openEvent();
  finish('a');
  finish('a', 'spin');
  await pass(100);
  // The first tap counts at once; the second falls within the 150 ms gap and waits. After 100 ms
  // the score is 3 with one write open, after 300 ms it is 4 with none.
  expect([match().pointsA, phone.waitingWrites().length]).toEqual([3, 1]);
  await pass(200);
  expect([match().pointsA, phone.waitingWrites().length]).toEqual([4, 0]);
});

test('a tap for a match that only another laptop knows counts as soon as this one has heard of it', async () => {
  const { createDesk, pass, desk, phone } = await openEvent();
  const south = createDesk('south');
  await south.start();
  await south.session.openCloud(desk.session.tournament!.id);
  // Cut off before south pairs round 2, so the serving desk cannot know the match that the phone
  // will name.
  await desk.setOnline(false);
  for (const { id } of south.session.tournament!.rounds[0]!.matches) void south.session.enterResult(id, 4, 0);
  await south.session.pairRound();
  const [match] = south.session.tournament!.rounds[1]!.matches;
  phone.sendTap({ matchId: match!.id, side: 'a', pts: 3 });
  // Longer than the two minutes that a result waits: a tap for an unknown match is not given up
  // after them.
  await pass(4 * MINUTE);
  expect(phone.waitingWrites()).toHaveLength(1);
  await desk.setOnline(true);
  await pass(10_000);
  expect(phone.waitingWrites()).toEqual([]);
  expect(findMatch(desk.session.tournament!, match!.id)).toMatchObject({ pointsA: 3 });
});

test.each([
  { tap: { tapId: 'x'.repeat(65), side: 'a', pts: 3 }, because: 'its id is too long' },
  { tap: { tapId: 't1', side: 'a', pts: 11 }, because: 'no finish is worth that' },
  { tap: { tapId: 't1', pts: 3 }, because: 'it is nobody’s' },
  { tap: { tapId: 't1', side: 'a', pts: 2, penalty: true }, because: 'a penalty is one point' },
  { tap: { tapId: 't1', side: 'a', pts: 3, judgeId: 'desk:1' }, because: 'a phone is no desk' },
])('a tap is answered and not counted: $because', async ({ tap }) => {
  const { room, pass, matchId, desk, panel } = await openEvent();
  const { tip } = desk.session;
  const topic = judgeChannelName(normalizeJudgeCode(judgeCodeForEvent(desk.session.tournament!.id)));
  const answered: unknown[] = [];
  // These taps are broadcast raw and not through a phone, so a listener of its own has to collect
  // the answers.
  const listener = room.transport(topic, { presenceKey: 'listener' });
  listener.on('ack', (answer) => void answered.push((answer as { cid: string }).cid));
  listener.connect();
  await pass(100);
  // `tap` is spread last, so that the row with `desk:1` replaces the judge id given here.
  room.broadcast(topic, 'tap', { matchId, judgeId: 'j1', tok: panel.judgeKey, ...tap });
  await pass(100);
  expect([answered, desk.session.tip]).toEqual([[tap.tapId], tip]);
});

test('a board that two judges decide at the same time counts once, and once more when it is played again', async () => {
  const { pass, lose, phone, openPhone, desk, panel, matchId, match } = await openEvent(startTeams());
  const other = openPhone(desk, panel.judgeKey, 'Uma');
  await pass(1000);
  const first = phone.sendTap({ matchId, side: 'a', pts: 1, bn: 1 });
  other.sendTap({ matchId, side: 'a', pts: 1, bn: 1 });
  // Past the 5 seconds in which a second tap for a board is dropped outright. The next one is
  // dropped because the tap that decided board 1 is still live.
  await pass(6000);
  other.sendTap({ matchId, side: 'a', pts: 1, bn: 1 });
  await pass(1000);
  expect([match().pointsA, match().taps, other.waitingWrites()]).toMatchObject([1, [{ id: first }], []]);

  lose(({ payload }) => payload.undoOf === first);
  const ub = phone.sendUndoTap({ matchId, undoOf: first });
  // `ub` names the undo that cleared the board. Without it this tap would look like a second
  // decision of board 1 and be dropped; with it, the tap waits for the undo.
  const second = phone.sendTap({ matchId, side: 'b', pts: 1, bn: 1, ub });
  await pass(1000);
  expect(match().taps).toHaveLength(1);
  lose(null);
  await pass(10_000);
  expect(match()).toMatchObject({ pointsA: 0, pointsB: 1 });

  // Taken back twice, and the desk hears of the first time last.
  lose(({ payload }) => payload.undoOf === second);
  const clear = (undoOf: string) => phone.sendUndoTap({ matchId, undoOf });
  const third = phone.sendTap({ matchId, side: 'b', pts: 1, bn: 1, ub: clear(second) });
  // This tap rests on the undo of `third`, and `third` on the lost undo of `second`. Both are held
  // until that one comes; then `third` never counts and side a has the board.
  phone.sendTap({ matchId, side: 'a', pts: 1, bn: 1, ub: clear(third) });
  await pass(1000);
  lose(null);
  await pass(10_000);
  expect(match()).toMatchObject({ pointsA: 1, pointsB: 0 });
});

test('a score that only an old judge page can confirm is not recorded, and the desk hears of it', async () => {
  const { pass, phone, confirm, matchId, match, panel } = await openEvent(startTeams());
  // Two of three boards are won, so 2–0 is a lead and not yet a full result.
  for (const bn of [1, 2]) phone.sendTap({ matchId, side: 'a', pts: 1, bn });
  confirm(2, 0);
  await pass(100);
  expect(panel.getView().oldPage).toMatchObject({
    name: 'Tobin',
    why: 'confirmed 2–0 before every board was played (an out-of-date judge page?)',
  });
  expect([match().status, phone.waitingWrites().length]).toEqual(['live', 1]);
});

test('boards are written down by the judge who has the match, in the order in which they were sent', async () => {
  const { pass, lose, phone, openPhone, desk, panel, matchId, match } = await openEvent(startTeams({ isFinal: true }));
  const event = () => desk.session.tournament!;
  const [red, blue] = [match().playerAId, match().playerBId!].map((id) => findTeam(event(), id)!.members);
  // By default the members at index n - 1 meet on board n. Another `who` or `pa` marks a note, so
  // that the test can tell which version was kept.
  const board = (n: number, who = n - 1, pa = 4) => ({ n, a: red![who]!.mid, b: blue![who]!.mid, pa, pb: 1 });
  phone.setMatch(matchId);
  phone.sendClaim(matchId);
  const early = phone.sendTeamNote({ matchId, board: board(1, 0, 5) });
  // The note with 5 points was sent first but arrives after the one with 4, and must not overwrite
  // it.
  lose(({ payload }) => payload.cid === early);
  phone.sendTeamNote({ matchId, board: board(1), nx: board(2) });
  await pass(1000);
  expect(desk.session.liveNow.getLiveBoardClaim(event().id, matchId)).toMatchObject({ n: 2 });
  lose(null);
  const other = openPhone(desk, panel.judgeKey, 'Uma');
  await pass(10_000);
  // Uma has not claimed the match: her note with the third members is answered but not written
  // down.
  other.sendTeamNote({ matchId, board: board(1, 2) });
  await pass(1000);
  expect([...phone.waitingWrites(), ...other.waitingWrites()]).toEqual([]);
  expect(findTeamNote(event(), matchId)?.boards).toMatchObject({ 1: { a: red![0]!.mid, pa: 4 } });

  phone.sendTap({ matchId, side: 'a', pts: 1, bn: 1 });
  phone.sendTeamNote({ matchId, nx: board(2) });
  phone.sendLive({ matchId, ...board(2), pa: 3 });
  await pass(1000);
  expect(desk.session.liveNow.getLiveBoardPoints(event().id)).toMatchObject({ [matchId]: { n: 2, pa: 3, pb: 1 } });

  for (const n of [2, 3]) phone.sendTeamNote({ matchId, board: board(n) });
  // Picks the fourth member of each team, who was on none of boards 1–3. The board is recorded,
  // and the desk is asked to check it.
  phone.sendTeamNote({ matchId, board: board(4) });
  await pass(1000);
  expect(panel.getView().lineup?.text).toBe(
    'Tobin recorded board 4 of the best-of-5 final with Red Four (did not play boards 1–3) and Blue Four (did not play boards 1–3) — check it with the captains (Knockout tab → the final).',
  );
});
