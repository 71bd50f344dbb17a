import type { TeamEvent } from '../../src/engine/model/event';
import { hasKnockout, isTeamEvent } from '../../src/engine/model/findInEvent';
import { activeEntryIds } from '../../src/engine/pairing/drawGroups';
import { eventShape, isFirstPhaseComplete, swissStageRounds } from '../../src/engine/pairing/eventShape';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { activeTeamIds } from '../../src/engine/team/teamGroups';
import { teamKnockoutSeeds } from '../../src/engine/team/teamKnockoutSeeds';
import { matchBoardRules } from '../../src/engine/team/teamScoreLegality';
import { teamStageSummary } from '../../src/engine/team/teamStageSummary';
import type { Desk } from './deskWorld';
import { actInSoloEvent, createSoloEvent, endSoloEvent } from './soloOrganizer';
import { pick } from './world';

const SWISS = { swissRounds: 2, topCut: 4 };
const STRAIGHT = { bracketOnly: true, topCut: 0 };
const SOLO_SHAPES = ['swiss', 'swiss_only', 'single', 'double'] as const;

type Random = () => number;
type EventKind = {
  create: (desk: Desk, random: Random) => string;
  act: (desk: Desk, random: Random) => void;
  /** One organizer alone ends the event; the answer says what stood in the way. */
  end?: (desk: Desk) => Promise<string | null>;
};

/** How organizers make an event, and what they may then do to it at any moment. */
export const ORGANIZERS: Record<string, EventKind> = {
  '1v1': { create: createSoloEvent(SWISS), act: actInSoloEvent, end: endSoloEvent },
  'single elimination': {
    create: createSoloEvent({ ...STRAIGHT, placements: 8 }),
    act: actInSoloEvent,
    end: endSoloEvent,
  },
  'double elimination': {
    create: createSoloEvent({ ...STRAIGHT, elimination: 'double' }),
    act: actInSoloEvent,
    end: endSoloEvent,
  },
  '1v1, format undecided': { create: createSoloEvent(SWISS), act: changeFormatOrPlay, end: endSoloEvent },
  teams: { create: createTeamEvent, act: actInTeamEvent },
};

function changeFormatOrPlay(desk: Desk, random: Random) {
  const { session } = desk;
  const event = session.tournament!;
  if (random() < (event.rounds.length > 1 ? 0.95 : 0.4)) return actInSoloEvent(desk, random);
  const force = random() < 0.3;
  const changes: (() => unknown)[] = [
    () => session.bracket.setShape(pick(random, SOLO_SHAPES), { force }),
    () => session.soloPhases.setRoundRobin(random() < 0.7, { force }),
    () => session.bracket.start(activeEntryIds(event), { force }),
    () => session.bracket.undoStart(),
    () => session.unpairRound1(),
    () => session.shuffle(),
  ];
  pick(random, changes)();
}

const TEAMS = ['Red', 'Blue', 'Green', 'Gold', 'Grey'].map((name) => ({ name, members: [{ name }], captain: 0 }));

function createTeamEvent(desk: Desk, random: Random): string {
  const id = desk.session.create('Storm', defaultTournamentConfig());
  const { team } = desk.session;
  const kind = Math.floor(random() * 4);
  team.makeTeamEvent(undefined, { size: 3, koOnly: kind === 0 });
  if (kind > 1) team.setPhases({ first: kind === 2 ? 'swiss' : 'rr', ko: random() < 0.5 });
  team.addTeams(TEAMS);
  return id;
}

/** What leads a team event on, whatever it plays. */
function goOn({ session }: Desk, event: TeamEvent, force: boolean) {
  const { team, knockoutChampion } = session;
  const { first } = eventShape(event);
  const round = 1 + swissStageRounds(event).length;
  const teams = activeTeamIds(event);
  if (hasKnockout(event))
    return knockoutChampion ? session.crownChampion(knockoutChampion, { force }) : team.advanceKnockout({ force });
  if (first === 'bracket') return team.startStraightKnockout(teams, { force });
  if (isFirstPhaseComplete(event)) {
    const { championId } = teamStageSummary(event, event.format);
    if (event.phases?.ko === false) return championId && team.crownFromStandings(championId, { force });
    return team.startKnockout(teamKnockoutSeeds(event, event.format).seeds, { force });
  }
  if (first === 'swiss') {
    return round > 1
      ? team.pairSwissRound({ round, force })
      : team.startSwiss({ teams: teams.length, rounds: 3, force });
  }
  if (round > 1) return team.pairNextRound({ round, force });
  return event.format.groups && !force ? team.startRoundRobin() : team.draw(2);
}

function actInTeamEvent(desk: Desk, random: Random) {
  const { session } = desk;
  const { team } = session;
  const event = session.tournament!;
  // A desk may hear of the teams before it hears that this is a team event.
  if (!isTeamEvent(event)) return;
  const matches = event.rounds.flatMap((round) => round.matches).filter((match) => !match.isBye);
  const teamId = pick(random, event.players).id;
  const force = random() < 0.4;
  const dice = random();
  if (dice < 0.4) return void goOn(desk, event, force);
  if (dice < 0.8) {
    for (const { id, playerAId, playerBId, status } of matches) {
      const { toWin } = matchBoardRules(event, id);
      if (status === 'final') continue;
      if (playerAId < playerBId!) void team.setResult(id, toWin, 0);
      else void team.setResult(id, 1, toWin);
    }
    return;
  }
  const anything: (() => unknown)[] = [
    () => team.addTeams([{ name: 'Late', members: [{ name: 'One' }] }]),
    () => team.withdraw(teamId, { reason: 'Left', annul: random() < 0.3, forfeitOpen: random() < 0.5 }),
    () => team.reinstate(teamId),
    () => team.undoRoundRobin(),
    () => team.undoKnockout(),
    () => team.setFinalBo(random() < 0.5 ? 3 : 5, { force }),
    () => team.setSwissRounds(2 + Math.floor(random() * 3), session.completed),
  ];
  const match = matches.length > 0 ? pick(random, matches) : null;
  if (match) {
    anything.push(
      () => team.reopen(match.id),
      () => team.forfeit(match.id, 'a', 'Late'),
      () => team.saveBoard(match.id, 1, { a: 'one', b: 'two', winner: 'a' }),
    );
  }
  pick(random, anything)();
}
