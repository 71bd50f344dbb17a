/*
 * Plays a team event through the desk's session, at random or until a champion is crowned.
 * actInTeamEvent fires one action without waiting for it, including ones that don't suit the
 * moment. endTeamEvent repairs whatever state that leaves: it brings teams back where too few are
 * left, then corrects results, then settles ties, and only then presses the button that nextStep
 * names. That order matters, because seeds and champions are worked out from the results and the
 * tie order. After each change it starts over with a freshly read session.
 */
import type { TournamentSession } from '../../src/desk/store/deskStore';
import { firstPhaseProgress } from '../../src/desk/teams/phases/firstPhaseProgress';
import { cutTieOrderPatch, groupTieOrderPatch, overallTieOrderPatch } from '../../src/desk/teams/standings/tieOrder';
import { crossedMatches } from '../../src/engine/bracket/crossedMatches';
import { finalToPassOn } from '../../src/engine/bracket/finalToPassOn';
import { resultLockOf } from '../../src/engine/bracket/resultLock';
import type { Match, TeamEvent } from '../../src/engine/model/event';
import { hasKnockout, isOutOfEvent, isTeamEvent } from '../../src/engine/model/findInEvent';
import { eventShape } from '../../src/engine/pairing/eventShape';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { roundOfMatch } from '../../src/engine/team/boardRules';
import { activeTeamIds, qualifiersPerGroup } from '../../src/engine/team/teamGroups';
import { teamKnockoutSeeds } from '../../src/engine/team/teamKnockoutSeeds';
import { matchBoardRules, teamResultLegality } from '../../src/engine/team/teamScoreLegality';
import { teamStageSummary } from '../../src/engine/team/teamStageSummary';
import { teamStandings } from '../../src/engine/team/teamStandings';
import { tieAcross } from '../../src/engine/team/tieClasses';
import type { Desk } from './deskWorld';
import { pick } from './world';

type Random = () => number;
type Press = (options: { force: boolean }) => unknown;

const TEAMS = ['Red', 'Blue', 'Green', 'Gold', 'Grey'].map((name) => ({ name, members: [{ name }], captain: 0 }));

export function createTeamEvent(desk: Desk, random: Random): string {
  const id = desk.session.create('Storm', defaultTournamentConfig());
  const { team } = desk.session;
  const kind = Math.floor(random() * 4);
  team.makeTeamEvent(undefined, { size: 3, koOnly: kind === 0 });
  // Kind 0 is a pure knockout, and kind 1 keeps the phases that makeTeamEvent gave it. Kinds 2 and
  // 3 set a Swiss or a round robin, each with a knockout after it half of the time.
  if (kind > 1) team.setPhases({ first: kind === 2 ? 'swiss' : 'rr', ko: random() < 0.5 });
  team.addTeams(TEAMS);
  return id;
}

/** The button that leads a team event on, whatever it plays. */
function nextStep(session: TournamentSession, event: TeamEvent): Press {
  const { team, championId, knockoutChampion } = session;
  // A lost first round has to come back before anything is judged by the rounds the event still
  // has.
  if (session.isRoundOneLost) return team.bringBackRoundOne;
  if (hasKnockout(event)) {
    const isDecided = knockoutChampion && knockoutChampion !== championId;
    return isDecided ? (options) => session.crownChampion(knockoutChampion, options) : team.advanceKnockout;
  }
  const { first } = eventShape(event);
  const teams = activeTeamIds(event);
  if (first === 'bracket') return (options) => team.startStraightKnockout(teams, options);
  const { latest, isComplete } = firstPhaseProgress(event);
  const round = latest + 1;
  if (isComplete) {
    const leaderId = teamStageSummary(event).championId;
    // Without a knockout the leader of the standings is crowned. If there is no leader, the press
    // does nothing and returns that empty value.
    if (event.phases?.ko === false) return (options) => leaderId && team.crownFromStandings(leaderId, options);
    return (options) => team.startKnockout(teamKnockoutSeeds(event).seeds, options);
  }
  if (first === 'swiss') {
    // The Swiss is started once, with three rounds; after that each press pairs the round after
    // the latest, so latest 2 pairs round 3.
    return latest > 0
      ? (options) => team.pairSwissRound({ round, ...options })
      : (options) => team.startSwiss({ teams: teams.length, rounds: 3, ...options });
  }
  if (latest > 0) return (options) => team.pairNextRound({ round, ...options });
  const drawn = (event.format.groups ?? []).map((ids) => ids.filter((id) => teams.includes(id)));
  // The groups count as drawn only if they hold every active team and none has fewer than two.
  // Take groups of three and two: if one of the pair withdraws, a team is left alone and the four
  // are drawn again.
  const isDrawn = drawn.flat().length === teams.length && drawn.every((ids) => ids.length > 1);
  // Drawing doesn't start the round robin; the next press finds the groups complete and does that.
  // Four teams or more make two groups, fewer make one.
  return isDrawn ? team.startRoundRobin : () => team.draw(teams.length > 3 ? 2 : 1);
}

export function actInTeamEvent({ session }: Desk, random: Random) {
  const { team } = session;
  const event = session.tournament;
  // A desk may hear of the teams before it hears that this is a team event.
  if (!isTeamEvent(event)) return;
  const matches = event.rounds.flatMap((round) => round.matches).filter((match) => !match.isBye);
  const teamId = pick(random, event.players).id;
  const force = random() < 0.4;
  const dice = random();
  // Only a start is taken back, while there is a single round. With any other number of rounds the
  // same throw falls through to the next step below.
  if (dice < 0.25 && event.rounds.length === 1) {
    (hasKnockout(event) ? team.undoKnockout : team.undoRoundRobin)();
    return;
  }
  if (dice < 0.4) return void nextStep(session, event)({ force });
  if (dice < 0.8) {
    // Settles every open match in one go, in the order of the event as first read and without
    // waiting for the calls.
    for (const { id, playerAId, playerBId, status } of matches) {
      const { toWin } = matchBoardRules(event, id);
      if (status === 'final') continue;
      // Comparing the ids instead of throwing dice gives a pairing the same winner whichever desk
      // enters it. A win for A is entered as toWin–0, one for B as 1–toWin.
      if (playerAId < playerBId!) void team.setResult(id, toWin, 0);
      else void team.setResult(id, 1, toWin);
    }
    return;
  }
  // Wrapped in functions so that only the one picked at the end runs. Nothing checks whether it
  // suits the phase; undoing a knockout that hasn't begun is among the choices.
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

/** A result that is missing, illegal or doesn't fit, and who has to win there. */
function wrongResult(event: TeamEvent, crownedId: string | null): { match: Match; winnerId: string | null } | null {
  // The order counts: a crossed result comes with a winner who already went on, and it must be put
  // right before matches that are just missing or invalid.
  const [crossed] = crossedMatches(event);
  if (crossed) return { match: crossed.match, winnerId: crossed.wentOnId };
  const toPassOn = finalToPassOn(event);
  if (toPassOn) {
    const { playerAId, playerBId } = toPassOn;
    // The win goes to the finalist still in the event. endTeamEvent deals with a final that both
    // have left before it asks here.
    return { match: toPassOn, winnerId: isOutOfEvent(event, playerAId) ? playerBId : playerAId };
  }
  const match = event.rounds
    .flatMap((round) => round.matches)
    .find((one) => {
      const stage = roundOfMatch(event, one.id)!.stage;
      const isInvalid = teamResultLegality(matchBoardRules(event, one.id), stage, event, one) === 'invalid';
      // An invalid knockout result that is locked is passed over, because endTeamEvent would give
      // up on it. An open match is returned even if it is locked.
      return one.status !== 'final' || (isInvalid && !(stage === 'knockout' && resultLockOf(event, one, crownedId)));
    });
  return match ? { match, winnerId: null } : null;
}

/** Decides one tie that holds the knockout or the crown back, as it stands; false when there is none. */
function orderTie({ team }: TournamentSession, event: TeamEvent): boolean {
  const { format } = event;
  for (const group of teamStandings(event)) {
    // The tie is looked for at the place that matters: behind first place if the standings decide
    // the champion, otherwise behind the last team of the group to qualify.
    const tie = tieAcross(group, event.phases?.ko === false ? 1 : qualifiersPerGroup(event));
    if (tie?.open) {
      const ids = tie.rows.map((row) => row.teamId);
      // The teams keep the order in which the standings list them. Only one tie is settled per
      // call, since the new order can change the others.
      team.setTieOrder(groupTieOrderPatch(format, group, tie.key, ids));
      return true;
    }
  }
  const { cutTie } = teamKnockoutSeeds(event);
  const { topTie } = teamStageSummary(event);
  // Group ties come first, then the one at the cut, then the one at the top. Only a tie that is
  // explicitly undecided counts; without a tie the value is undefined and falls through.
  if (cutTie?.decided === false) team.setTieOrder(cutTieOrderPatch(format, cutTie.key, cutTie.ids));
  else if (topTie?.decided === false) team.setTieOrder(overallTieOrderPatch(format, topTie.key, topTie.ids));
  else return false;
  return true;
}

/** One organizer does what the notices and buttons say, until there is a champion; what stood in the way, if anything. */
export async function endTeamEvent(desk: Desk): Promise<string | null> {
  for (let step = 0; step < 200; step++) {
    const { session } = desk;
    const { tournament: event, championId, knockoutChampion, team } = session;
    if (!isTeamEvent(event)) return 'This is no team event.';
    const bringTeamsBack = () => event.players.forEach(({ id }) => isOutOfEvent(event, id) && team.reinstate(id));
    const final = finalToPassOn(event);
    const isFinalEmpty = final && [final.playerAId, final.playerBId!].every((id) => isOutOfEvent(event, id));
    // With both finalists out nobody could win the final, and with fewer than two active teams no
    // knockout could be started. Reinstating comes before any result is looked at.
    if (isFinalEmpty || (!hasKnockout(event) && activeTeamIds(event).length < 2)) {
      bringTeamsBack();
      continue;
    }
    const wrong = session.isRoundOneLost ? null : wrongResult(event, championId);
    if (wrong) {
      const { match, winnerId } = wrong;
      // Only knockout results are stopped by a lock here; in the first phase setResult is tried
      // and its answer decides.
      if (roundOfMatch(event, match.id)!.stage === 'knockout' && resultLockOf(event, match, championId)) {
        return `match ${match.id} is locked`;
      }
      const { toWin } = matchBoardRules(event, match.id);
      // With toWin 3, a match that B has to win is entered 0–3. In all other cases, also when no
      // winner is given, A wins 3–0.
      const [a, b] = winnerId === match.playerBId ? [0, toWin] : [toWin, 0];
      const answer = await team.setResult(match.id, a, b);
      if (answer) return answer;
      continue;
    }
    const leaderId = hasKnockout(event) ? knockoutChampion : teamStageSummary(event).championId;
    // The crown must match the current leader: if a corrected result has changed who leads, the
    // run goes on and crowns again.
    if (championId && championId === leaderId && !session.isRoundOneLost) return null;
    // Ties are settled before the button is pressed, as it would seed the knockout or crown a
    // leader from standings that are still open.
    if (!hasKnockout(event) && firstPhaseProgress(event).isComplete && orderTie(session, event)) continue;
    const answer = await nextStep(session, event)({ force: false });
    // This one refusal can be mended: the teams that left are reinstated and the step is tried
    // again. Any other answer ends the run and is handed to the test.
    if (answer === 'At least 2 teams must qualify.') bringTeamsBack();
    else if (answer) return JSON.stringify(answer);
  }
  return 'it never ends';
}
