import { expect, test } from 'vitest';
import { findMatch, isTeamEvent, latestSwissRound } from '../../src/engine/model/findInEvent';
import type { TapKind } from '../../src/engine/ops/liveTaps';
import { standingTaps, tapsOf } from '../../src/judge/phone/pad/madeTaps';
import { pointsOf, type FinishPoints } from '../../src/judge/phone/pad/padState';
import { padOfTaps } from '../../src/judge/phone/solo/soloPad';
import type { JudgeMatch } from '../../src/judge/channel/judgeSnapshot';
import { teamActions } from '../../src/judge/phone/team/teamActions';
import type { Desk } from '../kit/deskWorld';
import { openJudgedDay, type JudgedDay } from '../kit/judgedDay';
import { pick } from '../kit/world';

/** Seeds that failed once stay here, with what went wrong. SEEDS=5000 looks for new ones. */
const ONCE_FAILED = [
  // A board was taken back twice, and the first undo came last: the judge's last word on it was dropped, or waited for ever.
  'seed 2165',
  'seed 4170',
];
const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 100) }, (_, index) => `seed ${1000 + index}`);

const NAMES = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal'];
/** Of a few seconds each. Most days are short. */
const MOST_STEPS = 50;
const PATIENCE_MS = 4 * 60_000;
const KINDS: TapKind[] = ['spin', 'over', 'burst', 'xtreme', 'penalty'];

// A spy would remember what it was told, and with it whole laptops: thousands of seeds would fill the memory.
console.warn = () => {};

test.each([...ONCE_FAILED, ...SEEDS])('whatever a judge did counts once, or the judge is told, %s', async (seed) => {
  const day = await openJudgedDay(seed, seed.endsWith('0') || seed.endsWith('5') ? startTeams : startSolo);
  const { random, phones, laptops, made, answers, story, waiting } = day;
  const steps = 5 + MOST_STEPS * random() ** 3;
  for (let step = 0; step < steps; step++) {
    for (const phone of phones) {
      const luck = random();
      if (luck < 0.01) phone.dieWhile(() => judge(phone, random));
      else if (luck < 0.1) phone.setAway(luck < 0.03);
      else if (luck < 0.9) judge(phone, random);
    }
    await organize(day);
    await day.pass(500 + Math.round(random() * 3000));
  }
  await day.endTrouble();
  const deliver = async () => {
    for (let waited = 0; waited < PATIENCE_MS && waiting().length > 0; waited += 5000) await day.pass(5000);
  };
  await deliver();
  // Two laptops that were apart may have counted more boards than there are: the organizer is told, and decides.
  for (const { matchId } of waiting().map(({ write }) => write)) {
    expect(
      laptops.some(({ panel }) => panel.getView().oldPage),
      story(),
    ).toBe(true);
    void laptops[0]!.desk.session.team.setResult(matchId as string, 2, 1);
  }
  await deliver();
  for (const { desk } of [...laptops, laptops[0]!]) await desk.session.syncNow();

  expect(waiting(), story()).toEqual([]);
  const [north, south] = laptops.map(({ desk }) => desk.session);
  const event = north!.tournament!;
  expect(JSON.stringify(south!.tournament), story()).toBe(JSON.stringify(event));
  const hasLostLaptop = laptops.some(({ hasDied }) => hasDied);
  for (const [id, { event: kind, payload }] of made) {
    const taps = findMatch(event, payload.matchId as string)?.taps;
    if (kind === 'tap' && taps) {
      const times = taps.filter((tap) => tap.id === id).length;
      // Of two judges who decide the same board one counts, also when they are one judge who had lost sight of it.
      const mayDrop = payload.bn && (hasLostLaptop || judgesOf(day, payload.matchId).size > 1);
      expect(mayDrop ? Math.max(1, times) : times, `${id}\n${story()}`).toBe(1);
    }
    // The undo of a result that did not count ends with it.
    const told = answers.get(id) ?? answers.get(payload.uf as string);
    expect(told, `${id}\n${story()}`).toBeDefined();
    const isVoid = told?.every((answer) => answer.kind === 'void');
    if (isVoid) expect(findMatch(event, payload.matchId as string), `${id}\n${story()}`).toBeUndefined();
  }
  // Where a laptop was lost, or two paired against each other, both may have acted on one match at the same moment.
  const isDisputed = north!.audit.some(({ action }) => action === 'structural_conflict');
  if (!hasLostLaptop && !isDisputed) checkLastWords(day);
});

async function startSolo({ session }: Desk) {
  await session.registerPlayers(NAMES.map((displayName) => ({ displayName })));
  await session.pairRound();
}

async function startTeams({ session }: Desk) {
  const { team } = session;
  await team.convertToTeams({ size: 3 });
  team.addTeams(NAMES.map((name) => ({ name, members: [1, 2, 3].map((n) => ({ name: `${name} ${n}` })) })));
  team.draw(1);
  await team.startRoundRobin();
}

const writesFor = ({ made }: JudgedDay, matchId: unknown) =>
  [...made.values()].filter(({ payload }) => payload.matchId === matchId);
const judgesOf = (day: JudgedDay, matchId: unknown) =>
  new Set(writesFor(day, matchId).map(({ payload }) => payload.judgeId));

/** A match with one judge ended as that judge said. */
function checkLastWords(day: JudgedDay) {
  const { laptops, answers, story } = day;
  const event = laptops[0]!.desk.session.tournament!;
  const latest = latestSwissRound(event);
  for (const match of event.rounds.flatMap((round) => round.matches)) {
    const last = writesFor(day, match.id).findLast(({ event: kind }) => kind === 'final2' || kind === 'score');
    if (!last || judgesOf(day, match.id).size > 1) continue;
    const { expectA, expectB } = last.payload;
    const { status, pointsA, pointsB } = match;
    const isCounted = answers.get(last.id)?.some(({ kind }) => kind === 'counted');
    const about = `${last.id}\n${story()}`;
    if (last.event === 'final2' && isCounted) {
      expect({ status, pointsA, pointsB }, about).toEqual({ status: 'final', pointsA: expectA, pointsB: expectB });
    } else if (match.roundId === latest?.id) expect(status, about).not.toBe('final');
  }
}

type Phone = JudgedDay['phones'][0];

/** What a judge does next, going by what the phone shows. */
function judge(phone: Phone, random: () => number) {
  const { judging } = phone;
  const { list, openId, confirmed, delivery } = judging.getState();
  if (!list) return;
  if (delivery.undoChip && random() < 0.05) return judging.undoResult(delivery.undoChip);
  const match = list.matches.find(({ id }) => id === openId);
  if (!match) {
    const free = list.matches.filter(({ judgedById }) => !judgedById);
    const next = random() < 0.1 ? pick(random, free) : list.matches[phone.table % list.matches.length];
    if (next && free.includes(next)) judging.startMatch(next.id);
  } else if (match.judgedById && match.judgedById !== judging.judge.id) {
    if (random() < 0.2) judging.link.sendClaim(match.id);
    else judging.open(null);
  } else if (!confirmed) {
    if (match.tb) playBoard(phone, match, random);
    else playBattle(phone, match, list.finishPoints, random);
  }
}

function playBattle({ judging }: Phone, match: JudgeMatch, finishPoints: FinishPoints, random: () => number) {
  const { taps } = judging.getState();
  const { sides, winner } = padOfTaps(match, finishPoints, taps);
  if (winner) return judging.sendFinal({ matchId: match.id, expectA: sides.a.points, expectB: sides.b.points });
  const last = standingTaps(tapsOf(taps, match.id)).at(-1);
  if (last && random() < 0.15) return judging.undoTap(last);
  const kind = pick(random, KINDS);
  judging.tap(match.id, random() < 0.5 ? 'a' : 'b', kind, pointsOf(kind, finishPoints));
}

function playBoard({ judging, records }: Phone, match: JudgeMatch, random: () => number) {
  records.open(match.id);
  const actions = teamActions(judging, records, match);
  const { isDecided, isStarted, played, boardNo } = actions.playNow();
  if (!isStarted) actions.start();
  if (random() < 0.15 && actions.undoBoard(played)) return;
  if (isDecided) actions.confirmResult();
  else actions.confirmBoard(boardNo, random() < 0.5 ? 'a' : 'b', true);
}

/** What happens at the desks: rounds are paired and taken back, and laptops come and go. */
async function organize({ laptops, random, tell }: JudgedDay) {
  const up = laptops.filter(({ isUp }) => isUp);
  const laptop = pick(random, up);
  const { name, desk, panel } = laptop;
  const { orphan } = panel.getView();
  if (orphan && panel.takeOver(orphan.hash)) tell(`${name} takes over`);
  const luck = random();
  if (up.length === 2 && luck < 0.03) laptop.die();
  else if (up.length === 1 && luck < 0.08) {
    const dead = laptops.find(({ isUp }) => !isUp)!;
    await dead.start();
    dead.serve();
  } else if (luck < 0.12) await desk.setOnline(random() < 0.5);
  else goOn(laptop, random, tell);
}

function goOn(
  { name, desk: { session } }: JudgedDay['laptops'][0],
  random: () => number,
  tell: (line: string) => void,
) {
  const round = latestSwissRound(session.tournament!);
  const isTeam = isTeamEvent(session.tournament!);
  if (!round || round.matches.every(({ status }) => status === 'final')) {
    tell(`${name} pairs`);
    void (isTeam ? session.team.pairNextRound({ round: (round?.roundNumber ?? 0) + 1 }) : session.pairRound());
  } else if (!isTeam && round.matches.every(({ status }) => status === 'upcoming') && random() < 0.15) {
    tell(`${name} takes round ${round.roundNumber} back`);
    if (round.roundNumber === 1) session.unpairRound1();
    else void session.stepBackRound({ roundId: round.id, ackOffline: round.matches.map(({ id }) => id) });
  }
}
