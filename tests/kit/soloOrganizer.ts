/*
 * Drives a 1v1 event through the desk's session the way people at the screens would, either at
 * random or towards its end. actInSoloEvent does one random thing and leaves most of its async
 * work running, so several desks can act across each other. endSoloEvent then clears up step by
 * step: lost rounds first, then results that are crossed or missing, then the next button. Both
 * rely on nextStep to tell which button that is. Each step has to read the session again, because
 * the one before may have changed the event.
 */
import type { TournamentSession } from '../../src/desk/store/deskStore';
import { formatToChoose } from '../../src/desk/store/actions/solo/bringRoundsBack';
import { roundsStateOf } from '../../src/desk/solo/rounds/roundsState';
import { crossedMatches } from '../../src/engine/bracket/crossedMatches';
import { previewBracket } from '../../src/engine/bracket/previewBracket';
import { resultLockOf } from '../../src/engine/bracket/resultLock';
import type { EventConfig, EventState, Match } from '../../src/engine/model/event';
import { hasKnockout } from '../../src/engine/model/findInEvent';
import { activeEntryIds } from '../../src/engine/pairing/drawGroups';
import { eventShape, isDecidedWithoutKnockout, isSwissDone } from '../../src/engine/pairing/eventShape';
import { defaultTournamentConfig } from '../../src/engine/presets/soloDefaults';
import { inRoundOne } from '../../src/engine/roster/roundOneDeckCheckInfo';
import type { Desk } from './deskWorld';
import { pick } from './world';

type Random = () => number;
type Press = (options: { force: boolean }) => Promise<unknown>;

const NAMES = ['Ana', 'Ben', 'Cem', 'Dia', 'Eva', 'Fay', 'Gil', 'Hal'];

export const createSoloEvent =
  (config: Partial<EventConfig>) =>
  (desk: Desk): string => {
    const id = desk.session.create('Storm', defaultTournamentConfig(config));
    for (const name of NAMES) desk.session.registerPlayer(name);
    return id;
  };

/** The button that leads a 1v1 event on, if a screen shows one. */
function nextStep(session: TournamentSession): Press | null {
  const { tournament: event, knockoutChampion, lostRounds } = session;
  // Lost rounds come before everything else, since the later checks would judge an event that
  // lacks them. If a format has to be chosen first, this button is skipped.
  if (lostRounds && !formatToChoose(event, lostRounds)) return session.bringRoundsBack;
  if (session.knockoutAdvanceable) return session.advanceKnockout;
  // A knockout winner who isn't the crowned champion yet, also when a corrected final has changed
  // the winner after the crowning.
  if (knockoutChampion && knockoutChampion !== session.championId) {
    return (options) => session.crownChampion(knockoutChampion, options);
  }
  const { first, ko } = eventShape(event);
  // From here on the steps lead up to a knockout. One that is under way and can't be advanced is
  // waiting for results, not for a button.
  if (hasKnockout(event)) return null;
  if (first === 'bracket') {
    // The review offers it where the field is too large or too small for a losers bracket.
    if (previewBracket(event).problem) return (options) => session.bracket.setShape('single', options);
    return (options) => session.bracket.start(activeEntryIds(event), options);
  }
  if (isSwissDone(event)) {
    // Without a knockout to follow there is nothing left to press; endSoloEvent sees the event as
    // decided by itself.
    if (!ko) return null;
    // Another laptop may have left the round robin the cut of a Swiss without one.
    if (event.config.topCut > 0) return session.startTopCut;
    // Only the setting changes here. The next call finds a cut above 0 and offers startTopCut.
    return async () => session.updateConfig({ ...event.config, topCut: 4 });
  }
  return roundsStateOf(session).canPair ? session.pairRound : null;
}

const matchesOf = (event: EventState): Match[] => event.rounds.flatMap((round) => round.matches);

/** Matches whose score panel can be used. */
const editableMatches = ({ tournament: event, championId }: TournamentSession): Match[] =>
  matchesOf(event).filter((match) => !match.isBye && !match.wo && resultLockOf(event, match, championId) === null);

/** One thing that a screen of a 1v1 event lets somebody do now. */
export function actInSoloEvent({ session }: Desk, random: Random) {
  const event = session.tournament;
  // One throw picks the action by range: 0.05 to 0.08 drops a player, for example, and 0.14 to
  // 0.35 presses the next button. The remaining 65% goes to match results, where the same throw is
  // used again.
  const dice = random();
  if (dice < 0.05) {
    if (event.rounds.length === 0) session.registerPlayer(`Player ${Math.floor(random() * 1000)}`);
    return;
  }
  if (dice < 0.08) return void drop(session, pick(random, event.players).id);
  if (dice < 0.1) return changeSettings(session, random);
  if (dice < 0.12) return void session.stepBackRound({ roundId: event.rounds.at(-1)?.id ?? '', ackOffline: [] });
  if (dice < 0.14) return void takeBackStart(session);
  if (dice < 0.35) return void pressNext(session, random() < 0.5);

  const editable = editableMatches(session);
  const open = editable.filter(({ status }) => status !== 'final');
  // Open matches are preferred four times out of five; otherwise finished ones are in the draw
  // too, so that results also get corrected.
  const matches = open.length > 0 && random() < 0.8 ? open : editable;
  if (matches.length === 0) return;
  const match = pick(random, matches);
  const isFinal = match.status === 'final';
  const lost = Math.floor(random() * 4);
  // The throw is at least 0.35 here. An open match gets a single point below 0.5 and a full result
  // above it; a finished one is reopened below 0.45, gets a new result below 0.6 and is otherwise
  // left alone.
  if (!isFinal && dice < 0.5) session.deskDelta(match.id, { side: 'a', finish: 'over' });
  else if (isFinal && dice < 0.45) {
    // A judge takes back the result that was just confirmed.
    const { pointsA = 0, pointsB = 0 } = match;
    void session.enterResult(match.id, pointsA, pointsB, false, undefined, undefined, { reopen: true });
  } else if (!isFinal || dice < 0.6) {
    void (random() < 0.5 ? session.enterResult(match.id, 4, lost) : session.enterResult(match.id, lost, 4));
  }
}

/** After a failed sync the organizer may go on alone. */
async function pressNext(session: TournamentSession, goesAlone: boolean) {
  const press = nextStep(session);
  // The step is chosen once, before the wait, so the forced press repeats the very same action
  // even if the session has moved on meanwhile.
  if ((await press?.({ force: false })) === 'sync-failed' && goesAlone) await press?.({ force: true });
}

async function drop(session: TournamentSession, playerId: string) {
  const event = await session.newestEvent();
  // Checked against the event as it is after the wait, not as it was when the player was picked.
  // With more than five active entries required, at least five remain.
  if (!hasKnockout(event) && activeEntryIds(event).length > 5) session.dropPlayer(playerId);
}

async function takeBackStart(session: TournamentSession) {
  const event = await session.freshEvent();
  // Which start is taken back depends on the fresh event: a paired first round, or else a bracket
  // that was started straight away. If freshEvent gives nothing, nothing is undone.
  if (event && inRoundOne(event)) session.unpairRound1();
  else if (event && eventShape(event).first === 'bracket') session.bracket.undoStart();
}

/** What the settings tab saves, as it stood when its laptop last looked. */
function changeSettings(session: TournamentSession, random: Random) {
  const { config, phases } = session.tournament;
  const elimination = pick(random, ['single', 'double', 'auto'] as const);
  // An event with phases isn't given a cut of 0 here.
  const topCut = pick(random, phases ? [4, 8] : [0, 4, 8]);
  session.updateConfig({ ...config, elimination, topCut, swissRounds: pick(random, [2, 3]) });
}

/** One organizer does what the notices and buttons say, until the event is decided; what stood in the way, if anything. */
export async function endSoloEvent(desk: Desk): Promise<string | null> {
  // The limit turns a loop without progress into an answer instead of a hanging test.
  for (let step = 0; step < 200; step++) {
    const { session } = desk;
    const { tournament: event, championId, knockoutChampion, lostRounds } = session;
    if (lostRounds && !formatToChoose(event, lostRounds)) {
      const answer = await session.bringRoundsBack();
      // Read from desk.session again, because the lostRounds above were taken before the call. A
      // call that reports no problem but leaves them missing ends the run as well.
      if (answer || desk.session.lostRounds) return answer ?? 'the rounds are still missing';
      continue;
    }
    const crossed = crossedMatches(event);
    const editable = new Set(editableMatches(session).map(({ id }) => id));
    const open = matchesOf(event).filter((match) => match.status !== 'final');
    // Crossed results stand first and so are mended before open matches are filled in.
    const wrong = [...crossed, ...open.map((match) => ({ match, wentOnId: null }))];
    if (wrong.length > 0) {
      const { match, wentOnId } = wrong[0]!;
      if (!editable.has(match.id)) return `match ${match.id} is locked`;
      const answer = await session.enterResult(
        match.id,
        ...((wentOnId === match.playerBId ? [1, 4] : [4, 1]) as [number, number]),
      );
      if (answer) return answer;
      continue;
    }
    // Reached only once no result is crossed or open, so a champion alone doesn't end the run
    // early.
    if (isDecidedWithoutKnockout(event) || (championId && championId === knockoutChampion)) return null;
    // Without a button the answer is undefined, and the loop goes round again until the step
    // limit.
    const answer = await nextStep(session)?.({ force: false });
    if (answer) return JSON.stringify(answer);
  }
  return 'it never ends';
}
