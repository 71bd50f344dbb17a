/*
 * Runs whole desks, panels and phones in one hall on a shared clock. The tests cover a match
 * handed from one judge to another, the word to the phones that an event is over, and a laptop
 * that leaves its judges and returns. Waits between the steps let messages arrive and timers run
 * out before the outcome is read.
 */
import { expect, test } from 'vitest';
import { createJudgedHall } from '../../../../tests/kit/judgedHall';
import { memoryTexts } from '../../../../tests/kit/memoryTexts';
import type { EventConfig } from '../../../engine/model/event';
import { defaultTournamentConfig } from '../../../engine/presets/soloDefaults';

test('a judge who goes back and forth keeps the match that was handed over', async () => {
  const { createDesk, serve, openPhone, pass } = createJudgedHall();
  const desk = createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 3 }));
  await desk.session.registerPlayers(['Ana', 'Ben'].map((displayName) => ({ displayName })));
  await desk.session.pairRound();
  const panel = serve(desk);
  const matchId = desk.session.tournament!.rounds[0]!.matches[0]!.id;
  const [tobin, rosa] = ['Tobin', 'Rosa'].map((name) => openPhone(desk, panel.judgeKey, name));
  await pass(3000);
  // Read from the desk's registry, where the panel publishes, not from the panel's own view.
  const holder = () => desk.session.judges.getMatchJudges().get(matchId)?.name;

  const open = async (judge: typeof tobin) => {
    judge!.setMatch(matchId);
    judge!.sendClaim(matchId);
    await pass(3000);
  };
  await open(tobin);
  await open(rosa);
  // Her phone says no more than four times in half a minute where she is.
  for (let times = 0; times < 2; times++) {
    rosa!.setMatch(null);
    await pass(100);
  }
  // What her phone last said of its place may still be "no match". Her new claim has to count for
  // more until the phone speaks again.
  await open(rosa);
  expect(holder()).toBe('Rosa');
  rosa!.setMatch(null);
  // Long enough for her phone to be allowed to say that she left. That report is newer than her
  // claim, so the claim passes to Tobin, who still says he is on the match.
  await pass(40_000);
  expect(holder(), 'she has left').toBe('Tobin');

  for (const phone of [tobin, rosa]) phone!.leave();
  await pass(60_000);
  expect(panel.getView(), 'phones that sleep make no spare of their laptop').toMatchObject({
    judges: [],
    isOwnHub: true,
  });
});

test('after the crown, or once the standings decide, the phones are told that the event is over', async () => {
  const { createDesk, serve, openPhone, pass } = createJudgedHall();
  const desk = createDesk('north');
  await desk.start();
  desk.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 1 }));
  const { session } = desk;
  await session.registerPlayers(['Ana', 'Ben'].map((displayName) => ({ displayName })));
  await session.pairRound();
  const panel = serve(desk);
  const told: unknown[] = [];
  openPhone(desk, panel.judgeKey, 'Tobin', { onState: ({ over }) => told.push(over) });
  await pass(3000);
  const { id, playerAId } = desk.session.tournament.rounds[0]!.matches[0]!;
  await session.enterResult(id, 4, 0, true);
  await pass(3000);
  // The one Swiss round is played, but the event is not over while a top cut may follow.
  expect(told.at(-1)).toBeUndefined();
  const decide = async (config: Partial<EventConfig>) => {
    // Each step builds on the config before it: with `swissRounds: 2` the top cut is still 0, so
    // the missing round alone reopens the event.
    session.updateConfig({ ...session.tournament.config, ...config });
    await pass(3000);
    return told.at(-1);
  };
  expect(await decide({ topCut: 0 }), 'the standings decide').toBe(1);
  expect(await decide({ swissRounds: 2 }), 'one more round').toBeUndefined();
  // The second round is still unplayed, so now it is the crown that ends the event.
  expect(await session.crownChampion(playerAId!)).toBeNull();
  await pass(3000);
  expect(told.at(-1)).toBe(1);
});

test('a laptop that comes back to its judges is no longer said to have left them', async () => {
  const { createDesk, serve, openPhone, pass } = createJudgedHall();
  const [north, south] = [createDesk('north'), createDesk('south')];
  for (const desk of [north, south]) await desk.start();
  north.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 1 }));
  await north.session.registerPlayers(['Ana', 'Ben'].map((displayName) => ({ displayName })));
  await north.session.pairRound();
  // Gives the event time to reach the cloud, from where the other desk opens it.
  await pass(20_000);
  await south.session.openCloud(north.session.tournament!.id);
  // Both panels of the north desk get the same storage, so the second comes back as the laptop
  // that Tobin's phone knows.
  const storage = memoryTexts();
  const left = serve(north, storage);
  const spare = serve(south);
  const tobin = openPhone(north, left.judgeKey);
  await pass(3000);
  left.close();
  await pass(60_000);
  // The tap is meant for a laptop that has gone. That is how the spare one learns of a judge left
  // alone.
  tobin.sendTap({ matchId: north.session.tournament!.rounds[0]!.matches[0]!.id, side: 'a', pts: 1 });
  await pass(60_000);
  expect(spare.getView().orphan).toMatchObject({ name: 'Tobin' });
  serve(north, storage);
  // At most 70 seconds have passed since the tap and the notice is fresh for 120, so it can't have
  // run out: the laptop's return hides it.
  await pass(10_000);
  expect(spare.getView().orphan).toBeNull();
});
