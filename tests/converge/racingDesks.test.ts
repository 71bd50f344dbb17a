/*
 * Plays races between two laptops that share one in-memory cloud: one acts, and the other acts
 * before it has heard of it, or while it is offline. Each test lets simulated time pass with
 * hall.pass, so the length of a pass decides what a laptop knows when it acts. The answers show
 * which call was refused, and the two events are then compared or searched for conflicts. Later
 * tests push ops straight into the cloud, as a third device would, to check desks that meet an
 * unknown op or a later clock.
 */
import { expect, test } from 'vitest';
import { CHANGED_TEXT } from '../../src/desk/store/actions/guardAction';
import { STALE_ANSWERS, type GatedAction } from '../../src/desk/store/actions/staleAnswers';
import { soloTabs } from '../../src/desk/console/frame/workspaceTabs';
import { crossedMatches } from '../../src/engine/bracket/crossedMatches';
import { overtakenCrownText } from '../../src/engine/bracket/crossedTexts';
import type { EventConfig } from '../../src/engine/model/event';
import { isTeamEvent } from '../../src/engine/model/findInEvent';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { teamKnockoutSeeds } from '../../src/engine/team/teamKnockoutSeeds';
import { registrationNumbers } from '../../src/engine/roster/registrationNumbers';
import { createHall, type Desk } from '../kit/deskWorld';
import { createMemoryCloud } from '../kit/memoryCloud';

/**
 * Ids in the order the event holds its players. Team tests hand the same list to the team knockout
 * calls, where the entries are teams.
 */
const idsOf = ({ session }: Desk) => session.tournament!.players.map((player) => player.id);

/** Two laptops that know the same; what one does next, the other learns only by its own sync. */
async function twoDesks({
  config = {},
  teams = false,
  koOnly = false,
}: { config?: Partial<EventConfig>; teams?: boolean; koOnly?: boolean } = {}) {
  const { cloud } = createMemoryCloud(() => 1);
  const hall = createHall({ cloud });
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  await north.start();
  await south.start();
  const id = north.session.create('Friday Cup', defaultTournamentConfig(config));
  if (teams) await north.session.team.convertToTeams({ size: 3, koOnly });
  const names = ['Ana', 'Ben', 'Cem', 'Dia'];
  // Four entrants make two first-round matches, which is why later tests can speak of a first and
  // a second match, or of two semifinals.
  if (teams) north.session.team.addTeams(names.map((name) => ({ name, members: [] })));
  else await north.session.registerPlayers(names.map((displayName) => ({ displayName })));
  // The event has to reach the cloud before south can open it by its id, so north gets time first.
  // Without the settle after it, the laptops might not start from the same state.
  await hall.pass(5000);
  await south.session.openCloud(id);
  await hall.settle();

  /** An op as a laptop of another build, or with another clock, sends it. */
  const fromElsewhere = (type: string, payload: Record<string, unknown>, wallClock: string) =>
    cloud.pushOpsToCloud([
      { opId: `far ${type}`, tournamentId: id, deviceId: 'far', lamport: 100, type, payload, wallClock },
    ]);
  // The op id is built from the type, so a second op of the same type would carry the same id.
  // Lamport 100 lies far above what the setup writes, and the test of gated calls counts on that
  // number.
  return { hall, north, south, fromElsewhere };
}

const straight = { bracketOnly: true, topCut: 0 };

// In each row, there runs on south and is synced first; here then runs on north, which has not
// heard of it. The answer is what north's call must return.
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
    // Eva makes five players in the cloud, while north still passes the four ids it knows. A
    // bracket drawn from that list would leave her out, so the start has to be refused.
    there: ({ session }) => session.registerPlayer('Eva'),
    here: (desk) => desk.session.bracket.start(idsOf(desk)),
    answer: 'The roster changed on another desk — check the bracket preview again, then start.',
  },
])('the slower laptop changes nothing: $answer', async ({ config, there, here, answer }) => {
  const { hall, north, south } = await twoDesks({ config });
  await there(south);
  await south.session.sync();
  expect(await here(north)).toBe(answer);
  // After both laptops have caught up, the events must match to the letter, and north's empty
  // audit shows that the refused call left no conflict behind.
  await hall.pass(20_000);
  expect(JSON.stringify(north.session.tournament)).toBe(JSON.stringify(south.session.tournament));
  expect(north.session.audit).toEqual([]);
});

type FirstRound = { config?: Partial<EventConfig>; start: (desk: Desk) => unknown };
const BRACKET: FirstRound = { config: straight, start: (desk) => desk.session.bracket.start(idsOf(desk)) };
/**
 * One round and a cut of two: with four players, the two winners go through, so turning one result
 * around changes who makes the cut.
 */
const SWISS: FirstRound = { config: { swissRounds: 1, topCut: 2 }, start: ({ session }) => session.pairRound() };

test.each<FirstRound & { press: (desk: Desk) => Promise<string | null>; because: string }>([
  { ...BRACKET, press: ({ session }) => session.advanceKnockout(), because: 'another one plays the final' },
  { ...SWISS, press: ({ session }) => session.startTopCut(), because: 'another one makes the cut' },
  {
    config: { ...straight, topCut: 0 },
    // Dropping two of four players leaves a bracket of one match, which is the final. The next
    // step is then a crown instead of a new round.
    start: async (desk) => {
      for (const id of idsOf(desk).slice(2)) desk.session.dropPlayer(id);
      await desk.session.bracket.start(idsOf(desk).slice(0, 2));
    },
    // The champion is read at each press, so the second press names the player who leads after the
    // correction, not the one north first had in mind.
    press: ({ session }) => session.crownChampion(session.knockoutChampion!),
    because: 'another one won',
  },
])('a result corrected on one laptop a second before the other goes on: $because', async ({ config, start, press }) => {
  const { hall, north, south } = await twoDesks({ config });
  await start(north);
  const matches = north.session.tournament!.rounds[0]!.matches;
  // Side A wins each match 4-0 and both laptops learn it. South then turns the first match into
  // 0-4, and the short pass afterwards is too brief for north to have taken it in.
  for (const match of matches) void north.session.enterResult(match.id, 4, 0);
  await hall.pass(16_000);
  void south.session.enterResult(matches[0]!.id, 0, 4);
  await hall.pass(200);

  const { tip } = north.session;
  expect(await press(north)).toMatch(/^The event changed while syncing/);
  // The tip has grown by one, which is south's correction alone: the refused press fetched it and
  // wrote nothing itself. The second press then goes through, because north now decides on what it
  // has seen.
  expect(north.session.tip).toBe(tip + 1);
  expect(await press(north)).toBeNull();
  // The bronze round is skipped because the loser of a semifinal plays there, and would be found
  // among those who go on. With a two-player bracket there is no next round, so the champion
  // stands in for it.
  const next = north.session.tournament!.rounds.slice(1).find(({ bracket }) => bracket !== 'bronze');
  const goesOn = next?.matches.flatMap((match) => [match.playerAId, match.playerBId]) ?? [north.session.championId];
  expect(goesOn).toContain(matches[0]!.playerBId);
  expect(goesOn).not.toContain(matches[0]!.playerAId);
});

/** Two semifinals are played, and both laptops know their results. */
async function afterSemifinals(teams: boolean) {
  const desks = await twoDesks({ config: straight, teams, koOnly: teams });
  const { hall, north } = desks;
  if (teams) await north.session.team.startStraightKnockout(idsOf(north));
  else await north.session.bracket.start(idsOf(north));
  // The ids are taken before any result is entered. Side A wins both semifinals, 2-0 for teams and
  // 4-0 for single players, so the changes below that favour side B turn the winner around.
  const matches = north.session.tournament!.rounds[0]!.matches.map(({ id }) => id);
  for (const id of matches)
    await (teams ? north.session.team.setResult(id, 2, 0) : north.session.enterResult(id, 4, 0));
  await hall.pass(16_000);
  return { ...desks, semifinal: matches[0]! };
}

/**
 * Goes by the event itself: one that has a format is advanced as a team event, so callers need not
 * pass the kind along.
 */
const advance = ({ session }: Desk) =>
  session.tournament!.format ? session.team.advanceKnockout() : session.advanceKnockout();

type Change = { how: string; teams?: boolean; change: (desk: Desk, matchId: string) => Promise<string | null> };
const CHANGES: Change[] = [
  { how: 'corrected', change: ({ session }, id) => session.enterResult(id, 0, 4) },
  {
    how: 'taken back by its judge',
    // The score stays 4-0 and only the reopen option differs, so this row checks that a match can
    // lose its final status without any change in points.
    change: ({ session }, id) => session.enterResult(id, 4, 0, false, undefined, undefined, { reopen: true }),
  },
  { how: 'corrected', teams: true, change: ({ session }, id) => session.team.setResult(id, 0, 2) },
  { how: 'reopened', teams: true, change: ({ session }, id) => session.team.reopen(id) },
  { how: 'given away', teams: true, change: ({ session }, id) => session.team.forfeit(id, 'b', 'Late') },
];

test.each(CHANGES)('a result is not $how after another laptop went on from it (teams: $teams)', async (row) => {
  const { hall, north, south, semifinal } = await afterSemifinals(row.teams === true);
  // South goes on first and the change comes 200 ms later, so north still shows the semifinal as
  // free to change. Its call has to find out about the new round before it writes.
  expect(await advance(south)).toBeNull();
  await hall.pass(200);
  expect(await row.change(north, semifinal)).toBe(CHANGED_TEXT);
  await hall.pass(20_000);
  // Equal tips and no crossed match together show that the refused change was not written and sent
  // later on.
  expect(south.session.tip).toBe(north.session.tip);
  expect(crossedMatches(south.session.tournament!)).toEqual([]);
});

test.each(CHANGES)(
  '$how without network, a result holds up both laptops until it fits (teams: $teams)',
  async (row) => {
    const { hall, north, south, semifinal } = await afterSemifinals(row.teams === true);
    // Offline, north cannot learn that south goes on, so its change is accepted here, unlike in
    // the test above. The order matters: with north still connected, the same call could be
    // refused.
    await north.setOnline(false);
    expect(await row.change(north, semifinal)).toBeNull();
    expect(await advance(south)).toBeNull();
    // Advancing from two semifinals adds the final and then the bronze round, so the final is the
    // last round but one.
    const final = south.session.tournament!.rounds.at(-2)!.matches[0]!;
    const end = ({ session }: Desk, id: string) =>
      row.teams ? session.team.setResult(id, 2, 0) : session.enterResult(id, 4, 0);
    await end(south, final.id);
    await north.setOnline(true);
    await hall.pass(20_000);

    // Both laptops must name the changed semifinal as the one that no longer fits the round after
    // it, and neither may crown the winner of the final while that lasts.
    for (const desk of [north, south]) {
      expect(crossedMatches(desk.session.tournament!)).toMatchObject([{ match: { id: semifinal } }]);
      expect(await desk.session.crownChampion(final.playerAId)).toContain('#1');
    }
    // Saving the semifinal as a win for side A again restores the result the final was drawn from.
    // Nothing is crossed any more, and the same crown that was refused now goes through.
    expect(await end(south, semifinal)).toBeNull();
    expect(await south.session.crownChampion(final.playerAId)).toBeNull();
  },
);

test.each([{ teams: false }, { teams: true }])(
  'where two laptops crowned two players both say so, until the final is saved again (teams: $teams)',
  async ({ teams }) => {
    const { hall, north, south } = await afterSemifinals(teams);
    expect(await advance(south)).toBeNull();
    const [final, thirdPlace] = south.session.tournament!.rounds.slice(-2).map(({ matches }) => matches[0]!);
    const { playerAId, playerBId } = final!;
    // Scores are given in solo points and halved for teams, so 4-0 becomes 2-0. Without a fourth
    // argument the final is meant; the bronze match is passed in explicitly further down.
    const end = ({ session }: Desk, a: number, b: number, { id } = final!) =>
      teams ? session.team.setResult(id, a / 2, b / 2) : session.enterResult(id, a, b);
    expect(await end(south, 4, 0)).toBeNull();
    await hall.pass(20_000);
    // Both laptops know the final as 4-0 before they part. North then turns it to 0-4 and crowns
    // side B, while south, which hears nothing of that, crowns side A.
    await north.setOnline(false);
    expect(await end(north, 0, 4)).toBeNull();
    expect(await north.session.crownChampion(playerBId!, { force: true })).toBeNull();
    expect(await south.session.crownChampion(playerAId)).toBeNull();
    await north.setOnline(true);
    await hall.pass(20_000);

    for (const { session } of [north, south]) {
      const { tournament: event, settledChampionId, championId } = session;
      // Both laptops agree on who is shown as champion, side B, but the settled champion stays
      // null as long as two crowns stand against each other.
      expect([championId, settledChampionId]).toEqual([playerBId, null]);
      expect(overtakenCrownText(event, session)).toMatch(/^#\d \S+ was crowned, too/);
    }

    // The wait comes first, so that whatever was saved on one laptop has reached the other before
    // both are asked for their text.
    const warnings = async () => {
      await hall.pass(20_000);
      return [north, south].map(({ session }) => overtakenCrownText(session.tournament!, session));
    };
    // Saving the bronze match must not silence the warning. It takes a new save of the final
    // itself, here 0-4, to clear it on both laptops and settle side B as champion.
    await end(south, 4, 0, thirdPlace);
    expect(await warnings()).not.toContain(null);
    await end(south, 0, 4);
    expect(await warnings()).toEqual([null, null]);
    expect(south.session.settledChampionId).toBe(playerBId);
  },
);

test('a crown that a correction elsewhere has undone is told on both laptops, until the champion is crowned again', async () => {
  const { hall, north, south } = await afterSemifinals(true);
  // The longer final is set before the round is drawn, and its results are then entered as 3-0 and
  // 0-3 instead of the 2-0 used for the semifinals.
  expect(await north.session.team.setFinalBo(5)).toBeNull();
  expect(await advance(north)).toBeNull();
  const { id, playerAId, playerBId } = north.session.tournament!.rounds.at(-2)!.matches[0]!;
  expect(await north.session.team.setResult(id, 3, 0)).toBeNull();
  await hall.pass(20_000);
  // South corrects the final while it is cut off, and north crowns the old winner without knowing.
  // When they meet again, the crown belongs to a player who has lost the final.
  await south.setOnline(false);
  expect(await south.session.team.setResult(id, 0, 3)).toBeNull();
  north.session.team.setPresent(playerAId, true);
  expect(await north.session.crownChampion(playerAId)).toBeNull();
  await south.setOnline(true);
  await hall.pass(20_000);
  // Conflicts without a crownedId give an empty list, which flatMap drops, so other kinds of
  // conflict would not show up here.
  const undone = () =>
    [north, south].map(({ session }) => session.conflicts.flatMap(({ crownedId }) => crownedId ?? []));
  expect(undone()).toEqual([[playerAId], [playerAId]]);
  expect(await south.session.crownChampion(playerBId!)).toBeNull();
  await hall.pass(20_000);
  expect(undone()).toEqual([[], []]);
  // Nobody knows whether the laptop that crowned anew had heard of the first crown: the final can still be corrected.
  for (const { session } of [north, south]) {
    expect(overtakenCrownText(session.tournament!, session)).toMatch(/^#\d \S+ was crowned, too/);
    expect(session.settledChampionId).toBeNull();
  }
});

test('a Swiss round waits for a result that another laptop has just reopened, and is paired from the new one', async () => {
  const { hall, north, south } = await twoDesks();
  await north.session.pairRound();
  const [first, second] = north.session.tournament!.rounds[0]!.matches;
  for (const { id } of [first!, second!]) void north.session.enterResult(id, 4, 0);
  await hall.pass(16_000);
  await south.session.enterResult(first!.id, 4, 0, false, undefined, undefined, { reopen: true });
  await hall.pass(200);
  // South has reopened the first match but not yet given a new score. Pairing now would rest on
  // the old 4-0, so north's call is refused although its own view still shows both matches as
  // played.
  expect(await north.session.pairRound()).toBe('superseded');
  await south.session.enterResult(first!.id, 0, 4);
  await hall.pass(2000);
  expect(await north.session.pairRound()).toBeUndefined();
  // After the correction the winners are side B of the first match and side A of the second. With
  // one win each they should meet, and the filter accepts them on either side of the pairing.
  const winners = [first!.playerBId, second!.playerAId];
  const pairs = north.session.tournament!.rounds[1]!.matches.map((match) => [match.playerAId, match.playerBId]);
  expect(pairs.filter((pair) => winners.every((id) => pair.includes(id)))).toHaveLength(1);
});

test('one player alone plays no knockout', async () => {
  const { hall, north } = await twoDesks({ config: { swissRounds: 1, topCut: 4 } });
  await north.session.pairRound();
  for (const { id } of north.session.tournament!.rounds[0]!.matches) void north.session.enterResult(id, 4, 0);
  // The round is fully played, and then three of the four players drop out. The cut asks for four,
  // but one player is left, so it is refused with no new round and no broadcast begun.
  for (const id of idsOf(north).slice(1)) north.session.dropPlayer(id);
  await hall.pass(2000);
  expect(await north.session.startTopCut()).toMatch(/^Fewer than 2 players make the cut/);
  expect([north.session.tournament!.rounds.length, north.session.broadcast]).toEqual([1, null]);
});

test.each([false, true])('no cut is made while another laptop corrects the last round (teams: %s)', async (teams) => {
  const { hall, north, south } = await twoDesks({ config: { swissRounds: 1, topCut: 2 }, teams });
  const names = ['Eva', 'Fay'];
  if (teams) {
    north.session.team.addTeams(names.map((name) => ({ name, members: [] })));
    // Six entrants play three matches and two go through. For teams the same numbers are set by
    // hand, since the cut of the solo config is given through koSize here.
    north.session.team.setFormat({ koSize: 2 });
    north.session.team.setPhases({ first: 'swiss', ko: true });
    await north.session.team.startSwiss({ teams: 6, rounds: 1 });
  } else {
    await north.session.registerPlayers(names.map((displayName) => ({ displayName })));
    await north.session.pairRound();
  }
  const matches = north.session.tournament!.rounds[0]!.matches;
  // The last winner misses the cut, and would not if the score were higher.
  for (const [index, b] of [0, 0, 1].entries())
    void north.session.enterResult(matches[index]!.id, teams ? 3 - b : 4, b);
  await hall.pass(16_000);
  // The match being reopened is the one whose winner does not make the cut at present. It still
  // has to hold the cut up, because a higher score could bring that player in.
  void south.session.enterResult(matches[2]!.id, 0, 0, false, undefined, undefined, { reopen: true });
  await hall.pass(200);

  const event = north.session.tournament!;
  // The seeds come from north's view before it has heard of the reopened match, as they would be
  // if they had been on screen when the button was pressed.
  const seeds = isTeamEvent(event) ? teamKnockoutSeeds(event).seeds : [];
  const start = () => (teams ? north.session.team.startKnockout(seeds) : north.session.startTopCut());
  expect(await start()).toMatch(/^The event changed while syncing/);
  expect(north.session.tournament!.rounds).toHaveLength(1);
});

test('settings saved on an old view change neither the kind of a drawn knockout nor its rounds', async () => {
  const { hall, north, south } = await twoDesks({ config: { swissRounds: 1, topCut: 4 } });
  await north.session.pairRound();
  for (const match of north.session.tournament!.rounds[0]!.matches) void north.session.enterResult(match.id, 4, 0);
  await hall.pass(16_000);
  // South's settings are copied before the cut is made and saved in full afterwards, so the save
  // rests on a view that knows of no knockout.
  const before = south.session.tournament!.config;
  await north.session.startTopCut();
  south.session.updateConfig({ ...before, elimination: 'double', topCut: 0, swissRounds: 5 });
  await hall.pass(16_000);

  const event = north.session.tournament!;
  // The new settings are stored as they were saved, yet they do not reshape what is drawn. Five
  // Swiss rounds in the config do not reopen pairing, and a cut of zero does not hide the knockout
  // tab.
  expect(event.config).toMatchObject({ elimination: 'double', topCut: 0, swissRounds: 5 });
  expect(soloTabs(event).map((tab) => tab.id)).toContain('knockout');
  expect(await north.session.pairRound()).toBe('superseded');
  for (const match of event.rounds[1]!.matches) void north.session.enterResult(match.id, 4, 0);
  expect(await north.session.advanceKnockout()).toBeNull();
  // The knockout goes on as single elimination: two semifinals, then a final and a bronze match,
  // with no losers' round in spite of the saved double elimination.
  expect(north.session.tournament!.rounds.map((round) => round.bracket ?? round.stage)).toEqual([
    'swiss',
    'knockout',
    'knockout',
    'bronze',
  ]);
});

test('a result that two laptops entered differently is settled by whoever saves it again', async () => {
  const { hall, north, south } = await twoDesks();
  await north.session.pairRound();
  await hall.pass(5000);
  const { id } = north.session.tournament!.rounds[0]!.matches[0]!;
  void north.session.enterResult(id, 4, 0);
  void south.session.enterResult(id, 0, 4);
  await hall.pass(20_000);
  expect(north.session.conflicts).toMatchObject([{ matchId: id }]);
  // The score that won is read from north and saved unchanged on south. Saving the same numbers
  // again is enough to settle the conflict; the result need not differ.
  const { pointsA = 0, pointsB = 0 } = north.session.tournament!.rounds[0]!.matches[0]!;
  void south.session.enterResult(id, pointsA, pointsB);
  await hall.pass(20_000);
  expect(north.session.conflicts).toEqual([]);
});

/**
 * The Record type demands an entry for each GatedAction, so a newly gated action fails the type
 * check until it is added here. The keys also steer the test below, where a name that starts with
 * team. gets a team event.
 */
const CALLS: Record<GatedAction, (desk: Desk) => unknown> = {
  pairRound: ({ session }) => session.pairRound(),
  stepBackRound: ({ session }) => session.stepBackRound({ roundId: '', ackOffline: [] }),
  unpairRound1: ({ session }) => session.unpairRound1(),
  bringRoundsBack: ({ session }) => session.bringRoundsBack(),
  startTopCut: ({ session }) => session.startTopCut(),
  advanceKnockout: ({ session }) => session.advanceKnockout(),
  setBroadcast: ({ session }) => session.setBroadcast('cut'),
  crownChampion: (desk) => desk.session.crownChampion(idsOf(desk)[0]!),
  'bracket.start': (desk) => desk.session.bracket.start(idsOf(desk)),
  'bracket.undoStart': ({ session }) => session.bracket.undoStart(),
  'bracket.setShape': ({ session }) => session.bracket.setShape('single'),
  'soloPhases.setRoundRobin': ({ session }) => session.soloPhases.setRoundRobin(true),
  'team.convertToTeams': ({ session }) => session.team.convertToTeams({ size: 3 }),
  'team.startRoundRobin': ({ session }) => session.team.startRoundRobin(),
  'team.undoRoundRobin': ({ session }) => session.team.undoRoundRobin(),
  'team.bringBackRoundOne': ({ session }) => session.team.bringBackRoundOne(),
  'team.pairNextRound': ({ session }) => session.team.pairNextRound({ round: 2 }),
  'team.startSwiss': ({ session }) => session.team.startSwiss({ teams: 4, rounds: 3 }),
  'team.pairSwissRound': ({ session }) => session.team.pairSwissRound({ round: 2 }),
  'team.startKnockout': (desk) => desk.session.team.startKnockout(idsOf(desk)),
  'team.startStraightKnockout': (desk) => desk.session.team.startStraightKnockout(idsOf(desk)),
  'team.undoKnockout': ({ session }) => session.team.undoKnockout(),
  'team.advanceKnockout': ({ session }) => session.team.advanceKnockout(),
  'team.setFinalBo': ({ session }) => session.team.setFinalBo(5),
  'team.crownFromStandings': (desk) => desk.session.team.crownFromStandings(idsOf(desk)[0]!),
  'team.setResult': ({ session }) => session.team.setResult('', 2, 0),
  'team.forfeit': ({ session }) => session.team.forfeit('', 'a', 'Late'),
};

test('a console that cannot read every op refuses what others rest on, also when it learns that by the sync', async () => {
  // The first object collects answers given before north has synced the unknown op, the second
  // those given after it.
  const answers: Partial<Record<GatedAction, unknown>>[] = [{}, {}];
  for (const name of Object.keys(CALLS) as GatedAction[]) {
    // Each action gets a new pair of laptops, so no call can be refused because of what an earlier
    // one did.
    const { north, fromElsewhere } = await twoDesks({ teams: name.startsWith('team.') });
    await fromElsewhere('OP_OF_TOMORROW', {}, '2026-03-07T09:00:00.000Z');
    // Actions that do not sync first would go through at this point, so they are left out of the
    // first round. The helper is declared below the test, which works because the callback runs
    // after the module has loaded.
    if (!isCalledAtOnce(name)) answers[0]![name] = await CALLS[name](north);
    await north.session.syncNow({ deep: true });
    answers[1]![name] = await CALLS[name](north);
    // A tip of exactly 100 is that of the pushed op, so neither call has written anything after
    // it.
    expect(north.session.tip, name).toBe(100);
  }
  // The second set must match the table of answers in full. The first lacks the actions called at
  // once, so it is compared as a subset, with the table on the receiving side.
  expect(answers[1]).toEqual(STALE_ANSWERS);
  expect(STALE_ANSWERS).toMatchObject(answers[0]!);
});

/** Whoever presses these has seen what every desk knows, or writes nothing that others rest on. */
const isCalledAtOnce = (name: GatedAction) =>
  /^(unpairRound1|setBroadcast|bracket\.undoStart|team\.(undo\w+|setResult|forfeit))$/.test(name);

test.each([false, true])('a laptop whose clock is behind renumbers nobody (teams: %s)', async (teams) => {
  const { hall, north, fromElsewhere } = await twoDesks({ teams });
  // Eva's op carries a later wall clock than the laptop has when it adds Fay and Gil. Sorting by
  // wall clock would put those two before her and shift her number.
  await fromElsewhere('REGISTER_PLAYER', { playerId: 'eva', displayName: 'Eva' }, '2026-03-07T10:00:00.000Z');
  await hall.pass(5000);
  if (teams) north.session.team.addTeams(['Fay', 'Gil'].map((name) => ({ name, members: [] })));
  else await north.session.registerPlayers([{ displayName: 'Fay' }, { displayName: 'Gil' }]);
  const { players } = north.session.tournament!;
  expect(players.map(({ displayName }) => displayName)).toEqual(['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil']);
  // Numbers must follow the order of the list, so Eva keeps the fifth place and the newcomers take
  // the sixth and seventh.
  expect([...registrationNumbers(players).keys()]).toEqual(idsOf(north));
});
