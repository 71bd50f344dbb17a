import type { EventActor } from '../log/eventActor';

const RELOAD = 'This console is out of date — reload it first.';
const RELOAD_LAPTOP = 'This laptop is out of date — reload first.';

/**
 * What a console answers that cannot read every op of the event: it would act on a view that the others don't share.
 * Every action that is named here refuses there; all others go on, so that nobody stops scoring.
 */
export const STALE_ANSWERS = {
  pairRound: 'stale-bundle',
  stepBackRound: 'stale-bundle',
  unpairRound1: RELOAD,
  bringRoundsBack: RELOAD,
  startTopCut: RELOAD,
  advanceKnockout: RELOAD,
  setBroadcast: RELOAD,
  crownChampion: RELOAD,
  'bracket.start': 'This console is out of date — reload it before starting the bracket.',
  'bracket.undoStart': RELOAD,
  'bracket.setShape': RELOAD,
  'soloPhases.setRoundRobin': RELOAD,
  'team.convertToTeams': RELOAD_LAPTOP,
  'team.startRoundRobin': RELOAD_LAPTOP,
  'team.undoRoundRobin': RELOAD_LAPTOP,
  'team.bringBackRoundOne': RELOAD_LAPTOP,
  'team.pairNextRound': RELOAD_LAPTOP,
  'team.startSwiss': RELOAD_LAPTOP,
  'team.pairSwissRound': RELOAD_LAPTOP,
  'team.startKnockout': RELOAD_LAPTOP,
  'team.startStraightKnockout': RELOAD_LAPTOP,
  'team.undoKnockout': RELOAD_LAPTOP,
  'team.advanceKnockout': RELOAD_LAPTOP,
  'team.setFinalBo': RELOAD_LAPTOP,
  'team.crownFromStandings': RELOAD_LAPTOP,
  'team.setResult': RELOAD_LAPTOP,
  'team.forfeit': RELOAD_LAPTOP,
} as const;

export type GatedAction = keyof typeof STALE_ANSWERS;

/** Asked before an action runs, and again after each sync that it waited for. */
export function unlessStale<Name extends GatedAction, Answer>(
  actor: Pick<EventActor, 'isStale'>,
  name: Name,
  run: () => Answer,
): Answer | (typeof STALE_ANSWERS)[Name] {
  return actor.isStale() ? STALE_ANSWERS[name] : run();
}
