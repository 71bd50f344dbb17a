/*
 * Plays two desks and one phone against a simulated network and clock, to check that results
 * scored for one event still arrive while the phone is open at another. Each judge() call is like
 * scanning a code: it starts judging there and, beside it, the sender for other events. What links
 * the two scans is the shared text storage, where the first leaves its unanswered results and the
 * second finds them.
 */
import { expect, test } from 'vitest';
import type { Desk } from '../../../../tests/kit/deskWorld';
import { createJudgedHall } from '../../../../tests/kit/judgedHall';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';
import { judgeCodeForEvent, normalizeJudgeCode } from '../../channel/judgeLink';
import { startJudging, type Judging } from '../judging';
import { sendForOtherEvents } from './otherEvents';

/** Two laptops with an event each, and one phone that has scanned both codes. */
async function openTwoEvents() {
  const hall = createJudgedHall();
  const keys = new Map<string, string>();
  const open = async (name: string, players: string[]) => {
    const desk = hall.createDesk(name);
    await desk.start();
    desk.session.create(name, defaultTournamentConfig({ swissRounds: 3 }));
    await desk.session.registerPlayers(players.map((displayName) => ({ displayName })));
    await desk.session.pairRound();
    const code = normalizeJudgeCode(judgeCodeForEvent(desk.session.tournament.id));
    const panel = hall.serve(desk);
    keys.set(code, panel.judgeKey);
    return { desk, code, panel };
  };
  const [friday, sunday] = [await open('Friday Cup', ['Ana', 'Ben']), await open('Sunday Cup', ['Cem', 'Dia'])];

  // Shared by both judge() calls; with a map for each, the second scan would find nothing to send.
  const stored = new Map<string, string>();
  // Without a mirror there is no second copy to wait for, so a link with nothing left to send is
  // closed at once.
  const world = { ...hall.time, texts: memoryTexts(stored), mirror: null, random: hall.random };
  function judge(code: string) {
    const { transport } = hall.room;
    const judging = startJudging(code, { id: 'j1', name: 'Tobin', token: keys.get(code)! }, { ...world, transport });
    const stopOthers = sendForOtherEvents(judging, {
      ...world,
      storedKeys: () => [...stored.keys()],
      judgeKeyOf: (other) => keys.get(other) ?? '',
      transportOf: () => transport,
    });
    const stop = () => {
      stopOthers();
      judging.stop();
    };
    return { judging, stop };
  }
  return { ...hall, friday, sunday, judge };
}

const matchOf = ({ session }: Desk) => session.tournament.rounds[0]!.matches[0]!;

/**
 * Scores 3 and then 1 for side a, which makes the 4–0 that the final expects.
 */
function score(judging: Judging, matchId: string) {
  judging.startMatch(matchId);
  judging.tap(matchId, 'a', 'xtreme', 3);
  judging.tap(matchId, 'a', 'spin', 1);
  judging.sendFinal({ matchId, expectA: 4, expectB: 0 });
}

test('two events, one phone, the network cut before the second scan: both desks get their results', async () => {
  const { friday, sunday, judge, room, pass, lose } = await openTwoEvents();
  const first = judge(friday.code);
  await pass(3000);
  // Cut before scoring, so the result stays unanswered in storage when the first judging stops.
  room.disconnect('j1');
  score(first.judging, matchOf(friday.desk).id);
  await pass(60_000);
  first.stop();

  const { judging } = judge(sunday.code);
  await pass(1000);
  expect(judging.getState().others).toEqual([friday.code]);
  expect(judging.isWaiting(), 'leaving now would leave it here').toBe(true);
  room.reconnect('j1');
  // The result can now reach Friday's desk but its answer cannot come back. The phone must keep
  // that link open, which is the moment to check that it does not appear there as a judge.
  lose(({ event }) => event === 'ack');
  await pass(15_000);
  expect(friday.panel.getView().judges, 'nobody is at hand there').toEqual([]);
  // With answers let through again, the waiting result can be acknowledged and its link closed.
  lose(null);
  score(judging, matchOf(sunday.desk).id);
  await pass(15_000);
  for (const { desk } of [friday, sunday]) {
    expect(matchOf(desk)).toMatchObject({ status: 'final', pointsA: 4, pointsB: 0 });
  }
  expect(judging.isWaiting()).toBe(false);
});

test('a result that does not count at the other event is told with its code', async () => {
  const { friday, sunday, judge, room, pass } = await openTwoEvents();
  const first = judge(friday.code);
  await pass(3000);
  room.disconnect('j1');
  score(first.judging, matchOf(friday.desk).id);
  first.stop();
  // The round is taken back while the result is still on the phone, so the desk voids it on
  // arrival.
  friday.desk.session.unpairRound1();
  room.reconnect('j1');
  const { judging } = judge(sunday.code);
  await pass(15_000);
  // The label comes from the pair stored with the result, as Sunday's list does not contain this
  // match.
  expect(judging.getState().delivery.notes).toMatchObject([{ code: friday.code, label: '#1 Ana vs #2 Ben' }]);
});
