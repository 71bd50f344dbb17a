import { expect, test } from 'vitest';
import { createHall, type Desk } from '../../../../../tests/kit/deskWorld';
import { createMemoryCloud } from '../../../../../tests/kit/memoryCloud';
import type { EventState } from '../../../../engine/model/event';
import { roundsInOrder } from '../../../../engine/model/findInEvent';
import { defaultTournamentConfig } from '../../../../engine/presets/soloDefaults';

const NAMES = ['Red', 'Blue', 'Green', 'Gold'];
const eventOf = ({ session }: Desk) => session.tournament!;
const idsOf = (desk: Desk) => eventOf(desk).players.map(({ id }) => id);

/** What people see of the rounds, whenever they were paired. */
const playedIn = (event: EventState) =>
  roundsInOrder(event).map(({ id, matches }) => [
    id,
    matches.map(({ id: matchId, status, winnerId, pointsA = 0, pointsB = 0, wo, taps = [] }) => {
      return { matchId, status, winnerId, pointsA, pointsB, wo, taps, note: event.teamNotes?.[matchId] };
    }),
  ]);

test.each([
  {
    kind: 'a round robin that a team left',
    start: async ({ session }: Desk) => {
      session.team.draw(1);
      expect(await session.team.startRoundRobin()).toBeNull();
    },
    goOn: async (desk: Desk) => {
      const { team } = desk.session;
      expect(await team.pairNextRound({ round: 2, force: true })).toBeNull();
      team.withdraw(idsOf(desk)[0]!, { reason: 'Left', annul: false });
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
    next: ({ session }: Desk) =>
      session.knockoutChampion ? session.crownChampion(session.knockoutChampion) : session.team.advanceKnockout(),
  },
])('$kind: round 1, taken back while another laptop played on, comes back as it was', async (played) => {
  const { start, goOn, takeBack, next } = played;
  const hall = createHall({ cloud: createMemoryCloud(() => 1).cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Team Cup', defaultTournamentConfig());
  north.session.team.makeTeamEvent();
  north.session.team.addTeams(NAMES.map((name) => ({ name, members: [{ name }] })));
  await start(north);
  await hall.pass(5000);
  await south.session.openCloud(id);
  await south.setOnline(false);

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
  const before = playedIn(eventOf(south));
  expect(takeBack(north)).toBeNull();
  await south.setOnline(true);
  await hall.pass(20_000);

  expect(north.session.isRoundOneLost).toBe(true);
  expect(await next(north)).toMatch(/^Round 1 is missing/);
  expect(await north.session.team.bringBackRoundOne()).toBeNull();
  await hall.pass(20_000);
  for (const desk of [north, south]) {
    expect(playedIn(eventOf(desk))).toEqual(before);
    expect([desk.session.isRoundOneLost, desk.session.notCounted]).toEqual([false, []]);
  }
  finish();
  expect(await next(south)).toBeNull();
});
