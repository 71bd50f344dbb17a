/*
 * Plays each event of a table from registration to champion on one desk with an in-memory cloud,
 * then compares how it ended with the table. In Swiss and round robin whoever registered earlier
 * wins; the elimination formats skip that phase and start their bracket straight from the
 * registration order. The knockout goes by seed, except in rounds listed as upsets. The comparison
 * at the end turns ids into seed numbers, so the seeds are fixed before the first knockout match
 * is played.
 */
import { expect, test } from 'vitest';
import { fixedPlacings } from '../../src/engine/bracket/fixedPlacings';
import { finalPlaces } from '../../src/engine/bracket/finalPlaces';
import { projectedCut } from '../../src/engine/bracket/knockoutEntrants';
import { birdKingId, kingSlayerId, swissKingId } from '../../src/engine/bracket/swissKingId';
import type { EventConfig, Round, Side } from '../../src/engine/model/event';
import { findMatch } from '../../src/engine/model/findInEvent';
import { isSwissDone } from '../../src/engine/pairing/eventShape';
import { planEventFormat, type FormatPlanInput } from '../../src/engine/presets/planEventFormat';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { wronglyDrawn } from '../../src/engine/salvage/wronglyDrawn';
import { eventStats } from '../../src/engine/stats/eventStats';
import { createHall, type Desk } from '../kit/deskWorld';
import { createMemoryCloud } from '../kit/memoryCloud';

/** A whole event, and how it must end. */
type Road = {
  format: string;
  players: number;
  plan: Pick<FormatPlanInput, 'first' | 'ko'> & Partial<FormatPlanInput>;
  config?: Partial<EventConfig>;
  /** Knockout rounds in which the worse seed wins: "winners 2". */
  upsets?: string[];
  /** From here on players are told by their seed in the knockout; after the cut come the others as they stood. */
  places: string;
  /**
   * How many places fixedPlacings settles: with eight players 4 after a top 4, but 8 when
   * placements is 8.
   */
  decided: number;
  /**
   * Seed numbers. A road that leaves this out doesn't compare it, because toMatchObject looks only
   * at the keys it is given.
   */
  titles?: { king: number; slayer: number | null; bird: number };
  /**
   * In seed order, not in order of places: in the first road the 7 belongs to seed 1 and the 6 to
   * seed 2, who won the final.
   */
  points: string;
  /** Byes bring no points, so a champion may well have fewer than who came from further down. */
  awards: { league_mvp: string; finals_mvp?: string };
  /**
   * Byes don't count. Eight in a double elimination need 7 winners, 6 losers and 1 grand final
   * match, and the reset makes 15; eight with every place played out need three rounds of 4, so
   * 12.
   */
  knockoutMatches: number;
};

const ROADS: Road[] = [
  {
    format: 'Swiss, top 4 and a match for third place; the king falls in the final',
    players: 8,
    plan: { first: 'swiss', ko: true, koSize: 4, swissRounds: 3 },
    upsets: ['winners 2'],
    places: '2 1 3 4 5 6 7 8',
    decided: 4,
    titles: { king: 1, slayer: 2, bird: 8 },
    points: '7 6 3 2 1 1 1 1',
    awards: { league_mvp: '1 2', finals_mvp: '2' },
    knockoutMatches: 4,
  },
  {
    format: 'Swiss with byes and top 4',
    players: 9,
    plan: { first: 'swiss', ko: true, koSize: 4, swissRounds: 4 },
    places: '1 2 3 4 5 6 7 8 9',
    decided: 4,
    titles: { king: 1, slayer: null, bird: 9 },
    points: '9 4 3 2 1 1 1 1 1',
    awards: { league_mvp: '1', finals_mvp: '1' },
    knockoutMatches: 4,
  },
  {
    format: 'round robin in two groups with top 4',
    players: 8,
    plan: { first: 'rr', ko: true, koSize: 4, brackets: 2 },
    places: '1 2 3 4 5 6 7 8',
    decided: 4,
    titles: { king: 1, slayer: null, bird: 8 },
    points: '9 4 3 2 1 1 1 1',
    awards: { league_mvp: '1', finals_mvp: '1' },
    knockoutMatches: 4,
  },
  {
    format: 'single elimination with byes',
    players: 6,
    plan: { first: 'single', ko: true },
    places: '1 2 3 4 5 6',
    decided: 4,
    points: '5 3 2 1 1 1',
    awards: { league_mvp: '3' },
    knockoutMatches: 6,
  },
  {
    format: 'double elimination with a bracket reset',
    players: 8,
    plan: { first: 'double', ko: true },
    upsets: ['grand_final 1'],
    places: '1 2 3 4 5 6 7 8',
    decided: 4,
    points: '5 3 2 1 1 1 1 1',
    awards: { league_mvp: '2' },
    knockoutMatches: 15,
  },
  {
    format: 'single elimination with every place played out',
    players: 8,
    plan: { first: 'single', ko: true },
    config: { placements: 8 },
    places: '1 2 3 4 5 6 7 8',
    decided: 8,
    points: '5 3 2 1 1 1 1 1',
    awards: { league_mvp: '1' },
    knockoutMatches: 12,
  },
];

/**
 * A road with more than nine players needs more names here, since slice would quietly register
 * fewer.
 */
const NAMES = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal', 'Ida'];

type Winner = (a: string, b: string, round: Round) => Side;

/** Plays every open match to 4–1, tap by tap. */
function finishMatches(desk: Desk, winnerOf: Winner) {
  for (const round of desk.session.tournament!.rounds) {
    for (const { id, playerAId, playerBId, status } of round.matches) {
      if (status === 'final' || playerBId === null) continue;
      // Taken before the taps, so that the check below compares the knockout with its state from
      // before this match had any points.
      const { knockoutChampion, knockoutAdvanceable, deskDelta, enterResult } = desk.session;
      const winner = winnerOf(playerAId, playerBId, round);
      // The loser scores first, so the score runs 0–1, 1–1, 4–1: a spin brings 1 point and an
      // xtreme 3.
      deskDelta(id, { side: winner === 'a' ? 'b' : 'a', finish: 'spin' });
      deskDelta(id, { side: winner, finish: 'spin' });
      deskDelta(id, { side: winner, finish: 'xtreme' });
      // A lead is no win, even one of 4–1.
      expect(desk.session).toMatchObject({ knockoutChampion, knockoutAdvanceable });
      // Read anew from the session, as the values the loop took out date from before the taps.
      const { pointsA, pointsB, finishesA, finishesB } = findMatch(desk.session.tournament!, id)!;
      void enterResult(id, pointsA!, pointsB!, true, finishesA!, finishesB!);
    }
  }
}

test.each(ROADS)('$format: from the first pairing to the crown', async (road) => {
  // Whatever isn't taken out here is compared with the outcome at the end, so a new input field of
  // Road has to be named in this line.
  const { format: _name, players, plan, config, upsets = [], ...expected } = road;
  const backend = createMemoryCloud(() => 1);
  let seasonPoints: { playerId: string; points: number }[] = [];
  // Has to be replaced before createDesk, which wraps the functions it finds in the cloud at that
  // moment. A later call overwrites what an earlier one brought.
  backend.cloud.awardSeasonPoints = async (_orgId, _eventId, _seasonId, awards) => void (seasonPoints = awards);
  const hall = createHall({ cloud: backend.cloud });
  const desk = hall.createDesk('north');
  await desk.start();

  const { config: planned, ops } = planEventFormat(
    { who: 'solo', base: defaultTournamentConfig(config), ...plan },
    () => 'draw',
  );
  desk.session.create('Friday Cup', planned, ops);
  await desk.session.registerPlayers(
    NAMES.slice(0, players).map((displayName) => ({ displayName, account: { handle: displayName.toLowerCase() } })),
  );
  await hall.pass(5000);

  // The first phase goes by names.
  const strength = desk.session.tournament!.players.map((player) => player.id);
  if (plan.first === 'single' || plan.first === 'double') {
    expect(await desk.session.bracket.start(strength)).toBeNull();
  } else {
    // Round robin goes through this loop as well. Each round is played out before the next one is
    // paired.
    while (!isSwissDone(desk.session.tournament!)) {
      expect(await desk.session.pairRound({ force: true })).toBeUndefined();
      finishMatches(desk, (a, b) => (strength.indexOf(a) < strength.indexOf(b) ? 'a' : 'b'));
    }
    expect(await desk.session.startTopCut()).toBeNull();
    expect(wronglyDrawn(desk.session.tournament!)).toBeNull();
  }

  // The knockout goes by seeds.
  const standings = desk.session.ranked.map((row) => row.playerId);
  // A Set keeps the first position of an id, so the cut comes first in its own order and the rest
  // follow as they stood: cut A C and standings A B C D give A C B D.
  const seeds = [...new Set([...projectedCut(desk.session.tournament!), ...standings])];
  // The condition is checked after advancing, when the next round is already there; the loop ends
  // once advancing leaves no open match.
  do {
    // Rounds of a single elimination carry no bracket name, so the default lets "winners 2" mean
    // them too.
    finishMatches(desk, (a, b, { bracket = 'winners', roundNumber }) => {
      const isUpset = upsets.includes(`${bracket} ${roundNumber}`);
      // An upset flips the comparison: if seed 1 is a and seed 2 is b, true !== true is false and
      // b wins.
      return seeds.indexOf(a) < seeds.indexOf(b) !== isUpset ? 'a' : 'b';
    });
    expect(await desk.session.advanceKnockout()).toBeNull();
  } while (desk.session.tournament!.rounds.some((round) => round.matches.some((match) => match.status !== 'final')));
  await desk.session.crownChampion(desk.session.knockoutChampion!);
  await hall.pass(20_000);

  const { tournament, championId, completed, ledger, audit } = desk.session;
  const event = tournament!;
  // Null stays null, for a title that nobody holds; an id that is not among the seeds would show
  // as 0.
  const seedOf = (id: string | null) => (id === null ? null : seeds.indexOf(id) + 1);
  // Walks through the seeds rather than the winners, so a shared award reads "1 2" in whatever
  // order its winners are listed.
  const awards = eventStats(event, { championId }).awards.map(({ key, winners }) => [
    key,
    seeds.flatMap((id, index) => (winners.includes(`e:${id}`) ? [index + 1] : [])).join(' '),
  ]);
  const king = swissKingId(event);
  expect({
    places: finalPlaces(event)
      .map(({ playerId }) => seedOf(playerId))
      .join(' '),
    decided: fixedPlacings(event).size,
    titles: king
      ? { king: seedOf(king), slayer: seedOf(kingSlayerId(event)), bird: seedOf(birdKingId(event)) }
      : undefined,
    points: seeds.map((id) => seasonPoints.find((row) => row.playerId === id)?.points ?? 0).join(' '),
    awards: Object.fromEntries(awards),
    knockoutMatches: event.rounds
      .filter((round) => round.stage === 'knockout')
      .flatMap((round) => round.matches)
      .filter((match) => !match.isBye).length,
  }).toMatchObject(expected);
  expect({ completed, audit }).toEqual({ completed: true, audit: [] });
  // An array has to match in length too, so a second entry in the ledger would fail here.
  expect(ledger).toMatchObject([{ playerId: championId, points: 4, reason: 'champion' }]);
  // Takes the first character of places, so the champion's seed must have a single digit.
  expect(seedOf(championId)).toBe(Number(road.places[0]));
});
