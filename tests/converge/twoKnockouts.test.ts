import { expect, test } from 'vitest';
import { buildBracketModel } from '../../src/engine/bracket/buildBracketModel';
import { crossedMatches } from '../../src/engine/bracket/crossedMatches';
import { finalPlaces } from '../../src/engine/bracket/finalPlaces';
import { fixedPlacings } from '../../src/engine/bracket/fixedPlacings';
import { openPlaces } from '../../src/engine/bracket/openPlaces';
import type { EventConfig } from '../../src/engine/model/event';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { matchLoser } from '../../src/engine/standings/matchResult';
import { createHall, type Desk } from '../kit/deskWorld';
import { createMemoryCloud } from '../kit/memoryCloud';

const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 12) }, (_, index) => `knockouts ${index + 1}`);

console.warn = () => {};

const roundsOf = ({ session }: Desk) => session.tournament!.rounds;

function finishMatches(desk: Desk, random: () => number) {
  for (const { id, status } of roundsOf(desk).flatMap(({ matches }) => matches)) {
    const a = random() < 0.5 ? 4 : 0;
    if (status !== 'final') void desk.session.enterResult(id, a, 4 - a);
  }
}

/** Starts a knockout without asking anybody, and pairs so many rounds after the first. */
async function startAlone(desk: Desk, config: Partial<EventConfig>, more: number, random: () => number) {
  desk.session.updateConfig({ ...desk.session.tournament!.config, ...config });
  expect(await desk.session.startTopCut({ force: true })).toBeNull();
  for (let round = 0; round < more; round++) {
    finishMatches(desk, random);
    expect(await desk.session.advanceKnockout({ force: true })).toBeNull();
  }
}

test.each(SEEDS)('a double elimination of 8 ends well although a laptop offline started a top 4, %s', async (seed) => {
  const hall = createHall({ seed, cloud: createMemoryCloud(() => 1).cloud });
  const { random } = hall;
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  for (const desk of [north, south]) await desk.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig({ swissRounds: 1 }));
  await north.session.registerPlayers('ABCDEFGH'.split('').map((displayName) => ({ displayName })));
  await north.session.pairRound();
  finishMatches(north, random);
  await hall.pass(5000);
  await south.session.openCloud(id);
  await south.setOnline(false);
  await startAlone(south, { elimination: 'single', topCut: 4 }, 1, random);
  if (random() < 0.5) {
    finishMatches(south, random);
    await south.session.crownChampion(south.session.knockoutChampion!, { force: true });
  }
  await startAlone(north, { elimination: 'double', topCut: 8 }, Math.floor(random() * 3), random);
  await south.setOnline(true);
  await hall.pass(40_000);

  for (let isOver = false; !isOver;) {
    finishMatches(north, random);
    for (const { match, wentOnId } of crossedMatches(north.session.tournament!)) {
      const a = match.playerAId === wentOnId ? 4 : 0;
      expect(await north.session.enterResult(match.id, a, 4 - a)).toBeNull();
    }
    const before = roundsOf(north).length;
    expect(await north.session.advanceKnockout()).toBeNull();
    expect(buildBracketModel(north.session.tournament!)!.winners.filter(({ matches }) => !matches.length)).toEqual([]);
    isOver = roundsOf(north).length === before;
  }
  const champion = north.session.knockoutChampion!;
  expect(await north.session.crownChampion(champion)).toBeNull();

  const event = north.session.tournament!;
  const rounds = event.rounds.filter(({ stage, bracket }) => stage === 'knockout' && bracket !== 'bronze');
  const places = rounds.map(({ bracket = 'winners', roundNumber }) => `${bracket} ${roundNumber}`);
  expect(new Set(places).size).toBe(places.length);
  const matches = rounds.flatMap((round) => round.matches);
  expect(matches.filter(({ playerAId, playerBId }) => playerAId === playerBId)).toEqual([]);
  const losers = matches.map((match) => matchLoser(event, match));
  const defeats = event.players.map((player) => losers.filter((loser) => loser === player.id).length);
  expect(event.players.filter((player, index) => player.id !== champion && defeats[index]! < 2)).toEqual([]);

  const { winners, losers: below, grandFinal } = buildBracketModel(event)!;
  expect([...winners, ...below, ...grandFinal].flatMap((column) => column.matches)).toHaveLength(matches.length);
  expect(winners.filter(({ label }) => label === 'Winners Final')).toMatchObject([{ matches: [{ real: true }] }]);
  expect([fixedPlacings(event).size, openPlaces(event).size]).toEqual([4, 0]);
  expect(finalPlaces(event)[0]).toEqual({ playerId: champion, place: 1 });
});
