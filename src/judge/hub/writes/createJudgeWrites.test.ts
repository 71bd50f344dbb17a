import { expect, test, vi } from 'vitest';
import { createJudgedHall } from '../../../../tests/kit/judgedHall';
import { findMatch } from '../../../engine/model/findInEvent';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import type { FinishType, Side } from '../../../engine/model/event';
import { readPhoneMessage } from '../../channel/messages';

const MINUTE = 60_000;
const POINTS = { spin: 1, over: 2, burst: 2, xtreme: 3 };

/** Round 1 is paired, the desk serves, and a judge's phone is on the channel. */
async function openEvent() {
  const hall = createJudgedHall();
  const desk = hall.createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 3 }));
  await desk.session.registerPlayers(['Ana', 'Ben', 'Cem', 'Dia'].map((displayName) => ({ displayName })));
  await desk.session.pairRound();
  const served = hall.serve(desk);
  const answers: unknown[] = [];
  const phone = hall.openPhone(desk, served.key, 'Tobin', {
    onAck: (_id, isVoid, isRefused, why) => void answers.push(isVoid ? ['void', isRefused, why] : 'ack'),
    onScoreIs: (_id, a, b) => void answers.push(`score is ${a}–${b}`),
  });
  await hall.pass(5000);
  const matchId = desk.session.tournament!.rounds[0]!.matches[0]!.id;
  return {
    ...hall,
    ...served,
    desk,
    answers,
    phone,
    matchId,
    match: () => findMatch(desk.session.tournament!, matchId)!,
    finish: (side: Side, finish: FinishType = 'xtreme') =>
      phone.sendTap({ matchId, side, finish, pts: POINTS[finish] }),
    confirm: (expectA: number, expectB: number) => phone.sendFinal2({ matchId, expectA, expectB }),
  };
}

test('a match from claim to result counts each finish once, though every answer was lost at first', async () => {
  const { lose, pass, phone, match, matchId, finish, confirm, desk } = await openEvent();
  phone.setMatch(matchId);
  phone.sendClaim(matchId);
  await pass(100);
  expect(match()).toMatchObject({ status: 'live', claimedBy: { name: 'Tobin' } });

  lose(({ event }) => event === 'ack');
  finish('a');
  phone.sendUndoTap({ matchId, undoOf: finish('b') });
  finish('a', 'spin');
  confirm(4, 0);
  await pass(10_000);
  expect(phone.waitingWrites()).toHaveLength(5);
  const { tip } = desk.session;
  lose(null);
  await pass(30_000);
  expect(phone.waitingWrites()).toEqual([]);
  expect(desk.session.tip).toBe(tip);
  expect(match()).toMatchObject({ status: 'final', pointsA: 4, pointsB: 0, finishesA: { xtreme: 1, spin: 1 } });
});

test('a result waits two minutes for its finishes, and no longer', async () => {
  const { lose, pass, match, finish, confirm, answers, phone } = await openEvent();
  const late = finish('a');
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
  answers.length = 0;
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
  phone.sendUndo({ matchId, a: 3, b: 0, uf });
  await pass(1000);
  expect(phone.waitingWrites()).toHaveLength(2);
  lose(null);
  await pass(MINUTE);
  expect(phone.waitingWrites()).toEqual([]);
  expect(match()).toMatchObject({ status: 'live', pointsA: 3 });
});

test('an undo that comes when others play on from the result is answered and changes nothing', async () => {
  const { pass, match, matchId, finish, confirm, phone, desk } = await openEvent();
  finish('a');
  const uf = confirm(3, 0);
  await pass(100);
  desk.session.enterResult(desk.session.tournament!.rounds[0]!.matches[1]!.id, 4, 0);
  await desk.session.pairRound();
  expect(desk.session.tournament!.rounds).toHaveLength(2);
  phone.sendUndo({ matchId, a: 3, b: 0, uf });
  await pass(1000);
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
  expect(answers).toEqual(['ack', ['void', false, undefined]]);
  expect(desk.session.notCounted).toMatchObject([{ a: 3, b: 0, final: true }]);
});

test('no answer before the finish is stored: on the laptop, or on a full disk in the cloud', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { pass, finish, phone, desk, match } = await openEvent();
  const release = desk.holdStorage();
  finish('a');
  await pass(1000);
  expect([match().pointsA, phone.waitingWrites().length]).toEqual([3, 1]);
  release();
  await pass(100);
  expect(phone.waitingWrites()).toEqual([]);

  desk.faults.full = true;
  await desk.setOnline(false);
  finish('a', 'spin');
  await pass(MINUTE);
  expect([match().pointsA, phone.waitingWrites().length]).toEqual([4, 1]);
  await desk.setOnline(true);
  await pass(MINUTE);
  expect(phone.waitingWrites()).toEqual([]);
});

test('a tap for a match that only another laptop knows counts as soon as this one has heard of it', async () => {
  const { createDesk, pass, desk, phone } = await openEvent();
  const south = createDesk('south');
  await south.start();
  await south.session.openCloud(desk.session.tournament!.id);
  await desk.setOnline(false);
  for (const { id } of south.session.tournament!.rounds[0]!.matches) south.session.enterResult(id, 4, 0);
  await south.session.pairRound();
  const [match] = south.session.tournament!.rounds[1]!.matches;
  phone.sendTap({ matchId: match!.id, side: 'a', pts: 3 });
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
  const { writes, matchId, desk } = await openEvent();
  const { tip } = desk.session;
  expect(await writes.onTap(readPhoneMessage('tap', { matchId, ...tap })!)).toBe(true);
  expect(desk.session.tip).toBe(tip);
});
