/*
 * Lets north take round 1 back while south, offline, plays on from it, so that their logs meet
 * with a round 2 that lacks its round 1. The first test runs this course for three formats, each
 * described by start, goOn, takeBack and next, and expects both laptops to end up with what south
 * had before. The second test has north replace round 1, and checks that hasTwoDraws tells another
 * draw from the same one.
 */
import { expect, test } from 'vitest';
import { createHall, type Desk } from '../../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../../tests/kit/memoryCloud';
import type { EventState } from '../../../../engine/model/event';
import { roundsInOrder } from '../../../../engine/model/findInEvent';
import { hasTwoDraws } from '../../../../engine/salvage/lostRoundOne';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';

const NAMES = ['Red', 'Blue', 'Green', 'Gold'];
const eventOf = ({ session }: Desk) => session.tournament!;
const idsOf = (desk: Desk) => eventOf(desk).players.map(({ id }) => id);

/** What people see of the rounds, whenever they were paired. */
const playedIn = (event: EventState) =>
  roundsInOrder(event).map(({ id, matches }) => [
    id,
    matches.map(({ id: matchId, status, winnerId, pointsA = 0, pointsB = 0, wo, taps = [] }) => {
      // The defaults make a missing field equal to 0 or to an empty list, so only a difference
      // that people could see fails the comparison.
      return { matchId, status, winnerId, pointsA, pointsB, wo, taps, note: event.teamNotes?.[matchId] };
    }),
  ]);

async function hallWithTeams() {
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Team Cup', defaultTournamentConfig());
  north.session.team.makeTeamEvent();
  north.session.team.addTeams(NAMES.map((name) => ({ name, members: [{ name }] })));
  // The event has to reach the cloud before south can open it by its id.
  await hall.pass(5000);
  await south.session.openCloud(id);
  return { hall, north, south };
}

test.each([
  {
    kind: 'a round robin that two teams left',
    start: async ({ session }: Desk) => {
      session.team.draw(1);
      expect(await session.team.startRoundRobin()).toBeNull();
    },
    goOn: async (desk: Desk) => {
      const { team } = desk.session;
      // South is offline at this point, hence the force; the same holds for the other two formats.
      expect(await team.pairNextRound({ round: 2, force: true })).toBeNull();
      const { playerAId, playerBId } = eventOf(desk).rounds[1]!.matches[0]!;
      // Not in the order of their ids: the later one has won.
      for (const id of [playerAId, playerBId!].sort().reverse()) team.withdraw(id, { reason: 'Left', annul: false });
    },
    takeBack: ({ session }: Desk) => session.team.undoRoundRobin(),
    next: ({ session }: Desk) => session.team.pairNextRound({ round: 3 }),
  },
  {
    kind: 'a Swiss',
    start: async ({ session }: Desk) => {
      session.team.setPhases({ first: 'swiss', ko: true });
      expect(await session.team.startSwiss({ teams: 4, rounds: 3 })).toBeNull();
    },
    goOn: async ({ session }: Desk) => expect(await session.team.pairSwissRound({ round: 2, force: true })).toBeNull(),
    takeBack: ({ session }: Desk) => session.team.undoRoundRobin(),
    next: ({ session }: Desk) => session.team.pairSwissRound({ round: 3 }),
  },
  {
    kind: 'a knockout',
    start: async (desk: Desk) => {
      desk.session.team.setFormat({ koOnly: true });
      expect(await desk.session.team.startStraightKnockout(idsOf(desk))).toBeNull();
    },
    goOn: async ({ session }: Desk) => expect(await session.team.advanceKnockout({ force: true })).toBeNull(),
    takeBack: ({ session }: Desk) => session.team.undoKnockout(),
    // Four teams need two knockout rounds, so after the final the next step is to crown the
    // champion. As long as none is known, the next step is to advance.
    next: ({ session }: Desk) =>
      session.knockoutChampion ? session.crownChampion(session.knockoutChampion) : session.team.advanceKnockout(),
  },
])('$kind: round 1, taken back while another laptop played on, comes back as it was', async (played) => {
  const { start, goOn, takeBack, next } = played;
  const { hall, north, south } = await hallWithTeams();
  await start(north);
  // South must have received round 1 before it loses the network.
  await hall.pass(20_000);
  await south.setOnline(false);

  // Gives each open match of south a tap, a saved board and a 1 to 2 result, so the comparison
  // covers all three. Final matches are skipped, so the second call near the end leaves the
  // restored results alone.
  const finish = () => {
    const { team, scoreDeltas } = south.session;
    for (const { id: matchId, status } of eventOf(south).rounds.flatMap(({ matches }) => matches)) {
      if (status === 'final') continue;
      scoreDeltas([{ matchId, tapId: `tap ${matchId}`.slice(0, 64), side: 'b', pts: 1, judgeId: 'tobin' }]);
      team.saveBoard(matchId, 1, { a: 'x', b: 'y', pa: 1, pb: 4, winner: 'b' });
      void team.setResult(matchId, 1, 2);
    }
  };
  finish();
  await goOn(south);
  // Taken while south is still offline, so this is the view with round 1 in place that has to come
  // back.
  const before = playedIn(eventOf(south));
  // North has not heard of round 2 yet, so nothing stops it from taking round 1 back. The conflict
  // shows only when south returns.
  expect(takeBack(north)).toBeNull();
  await south.setOnline(true);
  await hall.pass(20_000);

  expect(north.session.isRoundOneLost).toBe(true);
  // Going on is refused while round 1 is missing, whichever format is played.
  expect(await next(north)).toMatch(/^Round 1 is missing/);
  expect(await north.session.team.bringBackRoundOne()).toBeNull();
  await hall.pass(20_000);
  // Only north asked for the round, but south has to see the same after the sync, with nothing
  // left uncounted.
  for (const desk of [north, south]) {
    expect(playedIn(eventOf(desk))).toEqual(before);
    const { isRoundOneLost, notCounted } = desk.session;
    expect([isRoundOneLost, notCounted, hasTwoDraws(eventOf(desk))]).toEqual([false, [], false]);
  }
  // The restored event must also be playable: the open matches get their results, and south can
  // take the next step.
  finish();
  expect(await next(south)).toBeNull();
});

test.each([
  { draw: 'another draw', isDrawnAnew: true },
  { draw: 'the same draw', isDrawnAnew: false },
])(
  'rounds that follow from a round 1 replaced elsewhere fit $draw: two draws $isDrawnAnew',
  async ({ isDrawnAnew }) => {
    const { hall, north, south } = await hallWithTeams();
    const { team } = north.session;
    team.draw(1);
    expect(await team.startRoundRobin()).toBeNull();
    await hall.pass(20_000);
    await south.setOnline(false);
    // Round 1 is played to its end on south alone, so that round 2 can follow from it there.
    for (const { id } of eventOf(south).rounds[0]!.matches) void south.session.team.setResult(id, 2, 0);
    expect(await south.session.team.pairNextRound({ round: 2, force: true })).toBeNull();
    expect(team.undoRoundRobin()).toBeNull();
    // Drawing again gives another draw even with the same argument. Without it, the second start
    // uses the draw that south's round 2 came from.
    if (isDrawnAnew) team.draw(1);
    expect(await team.startRoundRobin()).toBeNull();
    await south.setOnline(true);
    await hall.pass(20_000);
    // North's new round 1 and south's round 2 make two; the old round 1 does not stand beside the
    // new one.
    expect(eventOf(north).rounds).toHaveLength(2);
    // Both laptops have to reach the same verdict, since they now hold the same rounds.
    expect([north, south].map((desk) => hasTwoDraws(eventOf(desk)))).toEqual([isDrawnAnew, isDrawnAnew]);
  },
);
