import { expect, test } from 'vitest';
import type { EventConfig } from '../../src/engine/model/event';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { registrationNumbers } from '../../src/engine/roster/registrationNumbers';
import { createHall, type Desk } from '../kit/deskWorld';
import { createMemoryCloud } from '../kit/memoryCloud';

const idsOf = ({ session }: Desk) => session.tournament!.players.map((player) => player.id);

/** Two laptops that know the same; what one does next, the other learns only by its own sync. */
async function twoDesks({ config = {}, teams = false }: { config?: Partial<EventConfig>; teams?: boolean } = {}) {
  const { cloud } = createMemoryCloud(() => 1);
  const hall = createHall({ cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig(config));
  if (teams) await north.session.team.convertToTeams({ size: 3 });
  const names = ['Ana', 'Ben', 'Cem', 'Dia'];
  if (teams) north.session.team.addTeams(names.map((name) => ({ name, members: [] })));
  else await north.session.registerPlayers(names.map((displayName) => ({ displayName })));
  await hall.pass(5000);
  await south.session.openCloud(id);
  await hall.settle();

  /** An op as a laptop of another build, or with another clock, sends it. */
  const fromElsewhere = (type: string, payload: Record<string, unknown>, wallClock: string) =>
    cloud.pushOpsToCloud([
      { opId: `far ${type}`, tournamentId: id, deviceId: 'far', lamport: 100, type, payload, wallClock },
    ]);
  return { hall, north, south, fromElsewhere };
}

const straight = { bracketOnly: true, topCut: 0 };

test.each<{
  config?: Partial<EventConfig>;
  there: (desk: Desk) => unknown;
  here: (desk: Desk) => unknown;
  answer: string;
}>([
  {
    there: ({ session }) => session.pairRound(),
    here: ({ session }) => session.pairRound(),
    answer: 'superseded',
  },
  {
    there: ({ session }) => session.bracket.setShape('single'),
    here: ({ session }) => session.pairRound(),
    answer: 'superseded',
  },
  {
    config: straight,
    there: ({ session }) => session.soloPhases.setRoundRobin(true),
    here: (desk) => desk.session.bracket.start(idsOf(desk)),
    answer: 'The format changed on another desk — check it again, then start.',
  },
  {
    config: straight,
    there: ({ session }) => session.registerPlayer('Eva'),
    here: (desk) => desk.session.bracket.start(idsOf(desk)),
    answer: 'The roster changed on another desk — check the bracket preview again, then start.',
  },
])('the slower laptop changes nothing: $answer', async ({ config, there, here, answer }) => {
  const { hall, north, south } = await twoDesks({ config });
  await there(south);
  await south.session.sync();
  expect(await here(north)).toBe(answer);
  await hall.pass(20_000);
  expect(JSON.stringify(north.session.tournament)).toBe(JSON.stringify(south.session.tournament));
  expect(north.session.audit).toEqual([]);
});

const STALE = 'This console is out of date — reload it first.';
const STALE_TEAMS = 'This laptop is out of date — reload first.';

test.each<{ teams?: boolean; act: (desk: Desk) => unknown; answer: string }>([
  { act: ({ session }) => session.pairRound(), answer: 'stale-bundle' },
  { act: ({ session }) => session.bracket.setShape('single'), answer: STALE },
  { act: ({ session }) => session.soloPhases.setRoundRobin(true), answer: STALE },
  { act: ({ session }) => session.team.convertToTeams({ size: 3 }), answer: STALE_TEAMS },
  { teams: true, act: ({ session }) => session.team.startRoundRobin(), answer: STALE_TEAMS },
])('what the sync brings may be newer than this console: $answer', async ({ teams, act, answer }) => {
  const { north, fromElsewhere } = await twoDesks({ teams });
  await fromElsewhere('OP_OF_TOMORROW', {}, '2026-03-07T09:00:00.000Z');
  expect(north.session.staleBundle).toBe(false);
  expect(await act(north), 'learnt during the action').toBe(answer);
  expect(await act(north), 'known before it').toBe(answer);
  expect(north.session.tip).toBe(100);
});

test.each([false, true])('a laptop whose clock is behind renumbers nobody (teams: %s)', async (teams) => {
  const { hall, north, fromElsewhere } = await twoDesks({ teams });
  await fromElsewhere('REGISTER_PLAYER', { playerId: 'eva', displayName: 'Eva' }, '2026-03-07T10:00:00.000Z');
  await hall.pass(5000);
  if (teams) north.session.team.addTeams(['Fay', 'Gil'].map((name) => ({ name, members: [] })));
  else await north.session.registerPlayers([{ displayName: 'Fay' }, { displayName: 'Gil' }]);
  const { players } = north.session.tournament!;
  expect(players.map(({ displayName }) => displayName)).toEqual(['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil']);
  expect([...registrationNumbers(players).keys()]).toEqual(idsOf(north));
});
