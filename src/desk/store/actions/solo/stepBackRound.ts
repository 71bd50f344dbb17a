/*
 * Takes a Swiss round back with a single STEP_BACK_ROUND op. stepBack holds the lock, tries to
 * sync, lets check look for a reason to refuse, appends the op, waits for its push and then reads
 * the fold again to see whether the op took effect. earlierResult serves both ends: a round that
 * is no longer the newest, and an op that the fold does not list. The results that are objects
 * carry what the organizer has to see before asking again.
 */
import { latestSwissRoundId } from '../../../../engine/model/findInEvent';
import type { Match } from '../../../../engine/model/event';
import { salvageRoundState, stepBackEligibility } from '../../../../engine/salvage/stepBack';
import type { ActionLock } from '../actionLock';
import { unlessStale } from '../staleAnswers';
import type { EventActor } from '../../log/eventActor';
import { isSoloDesk } from '../../log/eventFacts';

/**
 * A look every 250 ms for 10,000 ms makes about 40 looks before the answer is 'unsent'.
 */
const LOOK_AGAIN_MS = 250;
const PUSH_WAIT_MS = 10_000;

export type StepBackRequest = {
  /** The round that the organizer sees as the newest. */
  roundId: string;
  /**
   * Gets past a failed sync, and only on a solo desk; the checks of the round, the judges and the
   * consoles still apply.
   */
  force?: boolean;
  /** Matches whose offline judge the organizer accepted. */
  ackOffline: string[];
  ackOldConsoles?: boolean;
};

export type StepBackResult =
  | 'superseded'
  | 'stale-bundle'
  | 'busy'
  | 'sync-failed'
  | 'already'
  | 'repaired'
  | 'refused'
  | 'sent'
  | 'unsent'
  | { scored: Match[]; pending: false }
  | { scored: Match[]; pending: true; judges: Record<string, string> }
  | { offline: { matchId: string; name: string }[] }
  | { notHub: true }
  | { oldConsoles: number };

/** Takes the newest Swiss round back, so that the one before it can be corrected and this one be paired again. */
export function createStepBack({ actor, lock }: { actor: EventActor; lock: ActionLock }) {
  const { log, sync, context } = actor;

  /** What became of a round that was taken back before; null when it never was. */
  function earlierResult(roundId: string): 'already' | 'repaired' | 'superseded' | null {
    const { tournament, championId, stepBacks = [] } = log.getFold();
    const state = salvageRoundState(tournament, championId, stepBacks, roundId);
    if (!state) return null;
    // Only these two states have an answer of their own; every other one is told as 'superseded'.
    return state === 'pending' ? 'already' : state === 'repaired' ? 'repaired' : 'superseded';
  }

  // Gives the first reason it finds: the round itself, then judges, then consoles. An organizer
  // who accepts one may therefore meet the next on the following try.
  function check({ roundId, ackOffline, ackOldConsoles }: StepBackRequest): StepBackResult | null {
    const { tournament, championId, broadcast } = log.getFold();
    // A repeated request for a round that is already gone ends here, from whichever laptop it
    // comes.
    if (latestSwissRoundId(tournament) !== roundId) return earlierResult(roundId) ?? 'superseded';
    const eligible = stepBackEligibility(tournament, championId, broadcast);
    if (!eligible.ok) {
      return eligible.reason === 'scored' ? { scored: eligible.scored ?? [], pending: false } : 'superseded';
    }

    const { matches } = eligible.round;
    const judges = context.judges.getMatchJudges();
    // Comes before the offline check and has no acknowledgement: a result on its way would
    // otherwise arrive for a round that is gone.
    const delivering = matches.filter((match) => judges.get(match.id)?.syncing);
    if (delivering.length > 0) {
      const names = Object.fromEntries(delivering.map(({ id }) => [id, judges.get(id)!.name]));
      return { scored: delivering, pending: true, judges: names };
    }
    const offline = matches.filter(({ id }) => judges.get(id)?.offline && !ackOffline.includes(id));
    if (offline.length > 0) return { offline: offline.map(({ id }) => ({ matchId: id, name: judges.get(id)!.name })) };

    const hub = context.judges.getHubStatus();
    // Without a hub status, both console checks are passed over.
    if (hub?.otherServing && !hub.meServing) return { notHub: true };
    if (hub && hub.oldConsoles > 0 && !ackOldConsoles) return { oldConsoles: hub.oldConsoles };
    return null;
  }

  async function isPushedInTime(opId: string): Promise<boolean> {
    const { time } = context;
    const deadline = time.now() + PUSH_WAIT_MS;
    // The push is looked up before the deadline, so an op that went out during the last pause
    // still counts.
    while (!sync.isPushed(opId)) {
      if (time.now() >= deadline) return false;
      await new Promise<void>((resolve) => void time.setTimer(resolve, LOOK_AGAIN_MS));
    }
    return true;
  }

  async function stepBack(request: StepBackRequest): Promise<StepBackResult> {
    const { tournament, championId } = log.getFold();
    if (championId || tournament.format) return 'superseded';
    if (lock.isHeld()) return 'busy';
    return lock.hold(async () => {
      const usesCloud = actor.isCloudActive();
      const isSynced = usesCloud && (await sync.syncNow({ deep: true }));
      const mayForce = request.force && isSoloDesk(log.getRecord().ops, context.deviceId);
      if (usesCloud && !isSynced && !mayForce) return 'sync-failed';

      const refusal = unlessStale(actor, 'stepBackRound', () => check(request));
      if (refusal) return refusal;
      // No await lies between check and this line, so the round that it found is still there.
      const round = log.getEvent().rounds.find(({ id }) => id === request.roundId)!;
      const opId = actor.append('STEP_BACK_ROUND', { roundId: round.id, roundNumber: round.roundNumber });
      const isSent = isSynced ? await isPushedInTime(opId) : true;
      // An appended op need not take effect, since other ops may have come in during the wait.
      // Only a mark with this very opId proves that it did.
      if (!log.getFold().stepBacks?.some((mark) => mark.opId === opId)) return earlierResult(round.id) ?? 'refused';
      // Needs a confirmed push, so a forced step back without a sync sends no signal although it
      // answers 'sent'.
      if (isSynced && isSent) context.judges.signalRoundGone(round.id);
      return isSent ? 'sent' : 'unsent';
    });
  }

  return async (request: StepBackRequest): Promise<StepBackResult> =>
    unlessStale(actor, 'stepBackRound', () => stepBack(request));
}
