/*
 * Lets two laptops start a knockout from the same first round while one of them is offline, then
 * brings them together and plays on to the end. Each may correct a result, choose another cut,
 * play a few rounds and even crown somebody before they meet. Afterwards both must hold the same
 * event, with defeats that fit one knockout and every overruled champion named. The same steps run
 * for players and for teams, through the functions in KINDS.
 */
import { expect, test } from 'vitest';
import { knockoutMode } from '../../src/engine/bracket/eliminationMode';
import type { EventState, Match, TeamEvent } from '../../src/engine/model/event';
import { findEntry, hasKnockout } from '../../src/engine/model/findInEvent';
import { knockoutDraw } from '../../src/engine/ops/builtOnMarker';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { matchLoser } from '../../src/engine/standings/matchResult';
import { teamKnockoutSeeds } from '../../src/engine/team/teamKnockoutSeeds';
import { createHall, type Desk } from '../kit/deskWorld';
import { createMemoryCloud } from '../kit/memoryCloud';
import { createSoloEvent, endSoloEvent } from '../kit/soloOrganizer';
import { endTeamEvent } from '../kit/teamOrganizer';
import { pick } from '../kit/world';

type Random = () => number;
/** Whether the first one wins, or the second. */
type Result = [1, 0] | [0, 1];
/**
 * What the test needs to drive an event without knowing whether players or teams compete. The
 * promises of start, advance and end give null when all went well.
 */
type Kind = {
  /**
   * Gives the id under which the second laptop opens the event from the cloud.
   */
  create: (desk: Desk) => string;
  enter: (desk: Desk, match: Match, result: Result) => unknown;
  /** The only one before the knockout. */
  pairRound: (desk: Desk) => unknown;
  /** Chooses a cut and starts, without asking anybody. */
  start: (desk: Desk, random: Random) => Promise<string | null>;
  advance: (desk: Desk) => Promise<string | null>;
  end: (desk: Desk) => Promise<string | null>;
};

const GOES_ALONE = { force: true };

const KINDS: Record<string, Kind> = {
  players: {
    create: createSoloEvent({ swissRounds: 1 }),
    // The winner's 1 becomes the points and the loser's 0 stays: [1, 0] is entered as 4–0.
    enter: ({ session }, { id }, [a, b]) => session.enterResult(id, 4 * a, 4 * b),
    pairRound: ({ session }) => session.pairRound(),
    start({ session }, random) {
      const elimination = pick(random, ['single', 'double'] as const);
      const cut = { elimination, topCut: pick(random, [2, 4, 6, 8]), placements: pick(random, [3, 8]) };
      // Must come before the start, so that the cut just chosen is in the config by then. The two
      // laptops may well choose differently.
      session.updateConfig({ ...session.tournament.config, ...cut });
      return session.startTopCut(GOES_ALONE);
    },
    advance: ({ session }) => session.advanceKnockout(GOES_ALONE),
    end: endSoloEvent,
  },
  teams: {
    create(desk) {
      const id = desk.session.create('Team Cup', defaultTournamentConfig());
      desk.session.team.makeTeamEvent();
      desk.session.team.addTeams('ABCDEFGH'.split('').map((name) => ({ name, members: [{ name }] })));
      desk.session.team.draw(4);
      return id;
    },
    enter: ({ session }, { id }, [a, b]) => session.team.setResult(id, 2 * a, 2 * b),
    pairRound: ({ session }) => session.team.startRoundRobin(),
    start(desk, random) {
      desk.session.team.setFormat({ advance: pick(random, [1, 2]) });
      // Read after setFormat, so that the seeds are worked out from the event with the new number
      // of those who advance.
      const event = desk.session.tournament;
      return desk.session.team.startKnockout(teamKnockoutSeeds(event as TeamEvent).seeds, GOES_ALONE);
    },
    advance: ({ session }) => session.team.advanceKnockout(GOES_ALONE),
    end: endTeamEvent,
  },
};

/**
 * Twelve seeds unless the environment asks for another number, each run once for players and once
 * for teams. The seed stands in the test's name, so a failing run can be repeated.
 */
const SEEDS = Array.from({ length: Number(process.env.SEEDS ?? 12) }, (_, index) => `knockouts ${index + 1}`);
const RUNS = Object.keys(KINDS).flatMap((kind) => SEEDS.map((seed) => ({ kind, seed })));

console.warn = () => {};

const matchesOf = ({ session }: Desk) => session.tournament.rounds.flatMap(({ matches }) => matches);

test.each(RUNS)('$kind: of two knockouts that two laptops started, one is played to its end, $seed', async (run) => {
  const { create, enter, pairRound, start, advance, end } = KINDS[run.kind]!;
  const hall = createHall({ seed: run.seed, cloud: createMemoryCloud(() => 1).cloud });
  // The hall draws its ids from this same generator, so one more call anywhere shifts all that
  // follows in the run.
  const { random } = hall;
  const [north, south] = [hall.createDesk('north'), hall.createDesk('south')];
  for (const desk of [north, south]) await desk.start();
  const id = create(north);
  const play = (desk: Desk, match: Match) => enter(desk, match, random() < 0.5 ? [1, 0] : [0, 1]);
  const finish = async (desk: Desk) => {
    for (const match of matchesOf(desk)) if (match.status !== 'final') await play(desk, match);
  };
  // The first round is finished and has time to reach the cloud before the other laptop opens it
  // and goes offline; both knockouts thus grow from a common start.
  await pairRound(north);
  await finish(north);
  await hall.pass(5000);
  await south.session.openCloud(id);
  await south.setOnline(false);

  const draws = new Set<unknown>();
  for (const desk of [south, north]) {
    // A correction of which the other one hasn't heard.
    await play(desk, pick(random, matchesOf(desk)));
    expect(await start(desk, random)).toBeNull();
    draws.add(knockoutDraw(desk.session.tournament));
    // From 0 to 7 steps; with 0 the knockout is drawn but none of it is played.
    for (let steps = Math.floor(random() * 8); steps > 0; steps--) {
      await finish(desk);
      const { knockoutChampion, crownChampion } = desk.session;
      // A step ends with a crown if the knockout has a winner by now, otherwise with the next
      // round.
      expect(await (knockoutChampion ? crownChampion(knockoutChampion, GOES_ALONE) : advance(desk))).toBeNull();
      if (knockoutChampion) break;
    }
  }
  // Noted before they meet, because afterwards only one champion can stand. Null turns into an
  // empty list, which flatMap drops.
  const crownedIds = [north, south].flatMap(({ session }) => session.championId ?? []);
  await south.setOnline(true);
  await hall.pass(40_000);

  const { championId, knockoutChampion } = north.session;
  // Taken after the two have met but before the rest is played: somebody wears the crown though
  // the knockout has no winner yet.
  const isCrownedTooEarly = championId !== null && knockoutChampion === null;
  expect(await end(north)).toBeNull();
  await hall.pass(20_000);
  expect(south.session.tournament).toEqual(north.session.tournament);
  expect(hasKnockout(north.session.tournament)).toBe(true);
  // Two that drew the same may have gone on from different results.
  if (draws.size < 2) return;
  expect(isCrownedTooEarly).toBe(false);
  // Whoever was crowned on one of them, and is not the champion now, is named, and once.
  const { championId: standingId, rivalChampionId, conflicts } = north.session;
  const named = [rivalChampionId, ...conflicts.map(({ crownedId }) => crownedId)].filter((name) => name !== null);
  // Order counts: the crowned are listed north first, and the rival comes before the conflicts. If
  // north crowned X and south Y, and X stands, only Y may be named; if both crowned X, nobody.
  expect(named).toEqual(crownedIds.filter((crownedId) => crownedId !== standingId));
  expect(wrongDefeats(north.session.tournament, north.session.championId)).toEqual([]);
});

/** Who is out before the knockout allows it, or plays on after that. */
function wrongDefeats(event: EventState, championId: string | null): string[] {
  // Matches for third place and other placements are left out, as those who play them have lost
  // already and would seem to have one defeat too many.
  const rounds = event.rounds.filter(
    ({ stage, bracket = '' }) => stage === 'knockout' && !['bronze', 'placement'].includes(bracket),
  );
  const allowed = knockoutMode(event) === 'double' ? 2 : 1;
  const matches = rounds.flatMap((round) => round.matches);
  const losers = matches.map((match) => matchLoser(event, match));
  const ids = new Set(matches.flatMap(({ playerAId, playerBId }) => [playerAId, ...(playerBId ? [playerBId] : [])]));
  return [...ids].flatMap((id) => {
    const defeats = losers.filter((loserId) => loserId === id).length;
    // The champion may have lost once in a double elimination and not at all in a single one;
    // everybody else must have exactly the allowed number. Too few means dropped out early, too
    // many means played on after being out.
    const isRight = id === championId ? defeats < allowed : defeats === allowed;
    return isRight ? [] : [`${findEntry(event, id)?.displayName} lost ${defeats} of ${allowed}`];
  });
}
