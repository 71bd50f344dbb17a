import { expect, test, vi } from 'vitest';
import { findMatch, latestSwissRound } from '../../src/engine/model/findInEvent';
import type { TapKind } from '../../src/engine/ops/liveTaps';
import { standingTaps, tapsOf } from '../../src/judge/phone/pad/madeTaps';
import { pointsOf } from '../../src/judge/phone/pad/padState';
import { padOfTaps } from '../../src/judge/phone/solo/soloPad';
import { openJudgedDay, type JudgedDay } from '../kit/judgedDay';
import { pick } from '../kit/world';

/** Seeds that failed once stay here, with what went wrong. SEEDS=5000 looks for new ones. */
const ONCE_FAILED: string[] = [];
const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 100) }, (_, index) => `seed ${1000 + index}`);

const PLAYERS = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal'];
const STEPS = 20;
const PATIENCE_MS = 4 * 60_000;
const KINDS: TapKind[] = ['spin', 'over', 'burst', 'xtreme', 'penalty'];

vi.spyOn(console, 'warn').mockImplementation(() => {});

test.each([...ONCE_FAILED, ...SEEDS])('whatever a judge did counts once, or the judge is told, %s', async (seed) => {
  const day = await openJudgedDay(seed, PLAYERS, { swissRounds: 3 });
  const { random, phones, laptops, made, answers, story, waiting } = day;
  for (let step = 0; step < STEPS; step++) {
    for (const phone of phones) {
      const luck = random();
      if (luck < 0.01) phone.dieWhile(() => judge(phone, random));
      else if (luck < 0.1) phone.setAway(luck < 0.03);
      else if (luck < 0.9) judge(phone, random);
    }
    await organize(day);
    await day.pass(500 + random() * 3000);
  }
  await day.endTrouble();
  for (let waited = 0; waited < PATIENCE_MS && waiting().length > 0; waited += 5000) await day.pass(5000);
  for (const { desk } of [...laptops, laptops[0]!]) await desk.session.syncNow();

  expect(waiting(), story()).toEqual([]);
  const [north, south] = laptops.map(({ desk }) => desk.session);
  const event = north!.tournament!;
  expect(JSON.stringify(south!.tournament), story()).toBe(JSON.stringify(event));
  for (const [id, { event: kind, payload }] of made) {
    const taps = findMatch(event, payload.matchId as string)?.taps;
    if (kind === 'tap' && taps) expect(taps.filter((tap) => tap.id === id).length, `${id}\n${story()}`).toBe(1);
    // The undo of a result that did not count ends with it.
    expect(answers.get(id) ?? answers.get(payload.uf as string), `${id}\n${story()}`).toBeDefined();
  }
  // Where laptops paired against each other, an undo may have come while another round stood.
  if (!north!.audit.some(({ action }) => action === 'structural_conflict')) checkLastWords(day);
});

/** A match with one judge ended as that judge said. */
function checkLastWords({ laptops, made, answers, story }: JudgedDay) {
  const event = laptops[0]!.desk.session.tournament!;
  const latest = latestSwissRound(event);
  for (const match of event.rounds.flatMap((round) => round.matches)) {
    const writes = [...made.values()].filter(({ payload }) => payload.matchId === match.id);
    const last = writes.findLast((write) => write.event !== 'tap');
    if (!last || new Set(writes.map(({ payload }) => payload.judgeId)).size > 1) continue;
    const { expectA, expectB } = last.payload;
    const { status, pointsA, pointsB } = match;
    const isCounted = answers.get(last.id)?.some(({ kind }) => kind === 'counted');
    const about = `${last.id}\n${story()}`;
    if (last.event === 'final2' && isCounted) {
      expect({ status, pointsA, pointsB }, about).toEqual({ status: 'final', pointsA: expectA, pointsB: expectB });
    } else if (match.roundId === latest?.id) expect(status, about).not.toBe('final');
  }
}

/** What a judge does next, going by what the phone shows. */
function judge({ judging }: JudgedDay['phones'][0], random: () => number) {
  const { list, openId, confirmed, taps, delivery } = judging.getState();
  if (!list) return;
  if (delivery.undoChip && random() < 0.05) return judging.undoResult(delivery.undoChip);
  const match = list.matches.find(({ id }) => id === openId);
  if (!match) {
    const free = list.matches.filter(({ judgedById }) => !judgedById);
    if (free.length > 0) judging.startMatch(pick(random, free).id);
    return;
  }
  if (confirmed) return;
  const { sides, winner } = padOfTaps(match, list.finishPoints, taps);
  if (winner) return judging.sendFinal({ matchId: match.id, expectA: sides.a.points, expectB: sides.b.points });
  const last = standingTaps(tapsOf(taps, match.id)).at(-1);
  if (last && random() < 0.15) return judging.undoTap(last);
  const kind = pick(random, KINDS);
  judging.tap(match.id, random() < 0.5 ? 'a' : 'b', kind, pointsOf(kind, list.finishPoints));
}

/** What happens at the desks: rounds are paired and taken back, and laptops come and go. */
async function organize({ laptops, random, tell }: JudgedDay) {
  const up = laptops.filter(({ isUp }) => isUp);
  const laptop = pick(random, up);
  const { name, desk, panel } = laptop;
  const { session } = desk;
  const { orphan } = panel.getView();
  if (orphan && panel.takeOver(orphan.hash)) tell(`${name} takes over`);
  const round = latestSwissRound(session.tournament!);
  const luck = random();
  if (!round || round.matches.every(({ status }) => status === 'final')) {
    tell(`${name} pairs`);
    void session.pairRound();
  } else if (round.matches.every(({ status }) => status === 'upcoming') && luck < 0.15) {
    tell(`${name} takes round ${round.roundNumber} back`);
    if (round.roundNumber === 1) session.unpairRound1();
    else void session.stepBackRound({ roundId: round.id, ackOffline: round.matches.map(({ id }) => id) });
  } else if (up.length === 2 && luck < 0.03) {
    laptop.die();
  } else if (up.length === 1 && luck < 0.08) {
    const dead = laptops.find(({ isUp }) => !isUp)!;
    await dead.start();
    dead.serve();
  } else if (luck < 0.12) await desk.setOnline(random() < 0.5);
}
