/*
 * Pairs the rounds that a 1v1 event plays before its knockout, from Swiss standings or within
 * round robin groups. pairRound makes its first checks, takes the lock and syncs; buildSoloRound
 * then checks again, because the sync may have brought in ops of other desks. The round number is
 * chosen before the sync and carried through, so a round that appeared in between gives
 * 'superseded' and not a second pairing. The build functions append their ops without an await
 * between them. shuffle and unpairRound1 write to the log directly, without the lock.
 */
import { GHOST_ID, type EventState } from '../../../../engine/model/event';
import { shuffleFiveTimes } from '../../../../engine/bracket/shuffleFiveTimes';
import { hasKnockout, swissStageMatches } from '../../../../engine/model/findInEvent';
import { eventGroups, plannedGroupRounds } from '../../../../engine/pairing/drawGroups';
import { eventShape, swissStageRounds } from '../../../../engine/pairing/eventShape';
import { groupRoundPairings } from '../../../../engine/pairing/groupRoundPairings';
import { maxRoundRobinRounds } from '../../../../engine/pairing/roundRobinSchedule';
import { swissRoundPairings } from '../../../../engine/pairing/swissRoundPairings';
import { isRoundRobinGroups, roundRobinGroups } from '../../../../engine/standings/roundRobinGroups';
import { shuffle } from '../../../../shared/shuffle';
import type { ActionLock } from '../actionLock';
import { freshEvent } from '../guardAction';
import { unlessStale } from '../staleAnswers';
import type { EventActor } from '../../log/eventActor';
import { isSoloDesk, pendingStepBackOf } from '../../log/eventFacts';

export type PairRoundResult = undefined | 'superseded' | 'stale-bundle' | 'busy' | 'sync-failed';

type PairingOptions = { actor: EventActor; lock: ActionLock; lockPreregistration: () => void };

/**
 * Builds on the highest number, not on the count: rounds 1 and 3 give 4. The 0 covers an event
 * without rounds, where Math.max would otherwise give -Infinity and not lead to round 1.
 */
const nextRoundNumber = (event: EventState) =>
  1 + Math.max(0, ...swissStageRounds(event).map((round) => round.roundNumber));

/** Pairs the Swiss rounds and round robins of 1v1 events. */
export function createSoloPairing({ actor, lock, lockPreregistration }: PairingOptions) {
  const { context, log } = actor;
  const { newId, random } = context;

  /** Rounds are paired before a knockout only: once that is drawn, they are over. */
  function playsRounds(event: EventState): boolean {
    const { who, first } = eventShape(event);
    return who === 'solo' && first !== 'bracket' && !hasKnockout(event);
  }

  async function pairRound({ force = false } = {}): Promise<PairRoundResult> {
    const event = actor.getEvent();
    if (!playsRounds(event)) return 'superseded';
    // A second call while the first one still syncs is answered at once.
    if (lock.isHeld()) return 'busy';
    const planned = isRoundRobinGroups(event) ? plannedGroupRounds(event) : event.config.swissRounds;
    // With every planned round there, the answer is the same undefined as after a success, but
    // nothing is appended.
    if (swissStageRounds(event).length >= planned) return undefined;

    const roundNumber = nextRoundNumber(event);
    // Numbers are compared, not ids: with a step back of round 2 pending and round 1 the only one
    // left, the next number is 2, so this is a repeated pairing and force counts only for a solo
    // desk.
    const isAgain = pendingStepBackOf(log.getFold(), context.deviceId)?.roundNumber === roundNumber;
    // Another laptop may have corrected the round before: its results must be here before the round is paired again.
    const isForced = force && (!isAgain || isSoloDesk(log.getRecord().ops, context.deviceId));
    return lock.hold(async () => {
      const hasOthers = actor.isCloudActive();
      // Called before the sync is awaited, so for round 1 it has already run when the answer turns
      // out to be 'sync-failed'.
      if (hasOthers && roundNumber === 1) lockPreregistration();
      if (!(await freshEvent(actor, isForced))) return 'sync-failed';
      // Only a forced first round with an active cloud is blind; the flag goes into the ops of
      // that round.
      const isBlind = hasOthers && isForced && roundNumber === 1;
      return unlessStale(actor, 'pairRound', () => buildSoloRound(roundNumber, isBlind));
    });
  }

  function buildSoloRound(roundNumber: number, blind: boolean): PairRoundResult {
    const event = actor.getEvent();
    // If another desk has paired round 3 during the sync, the next number is now 4 and no longer
    // the 3 that was asked for, so nothing is appended.
    if (!playsRounds(event) || nextRoundNumber(event) !== roundNumber) return 'superseded';
    return isRoundRobinGroups(event)
      ? buildGroupRound(event, roundNumber, blind)
      : buildSwissRound(event, roundNumber, blind);
  }

  function buildSwissRound(event: EventState, roundNumber: number, blind: boolean): PairRoundResult {
    const entrants = event.players.filter((player) => player.id !== GHOST_ID);
    // The loose comparison takes null and undefined as still playing. A plain truth test would be
    // wrong, since a drop in round 0 is a drop too.
    const active = entrants.filter((player) => player.droppedRound == null);
    if (swissStageRounds(event).length >= event.config.swissRounds || active.length < 2) return 'superseded';
    // The pairs come from the standings: each result counts, also one that another laptop has just reopened.
    if (swissStageMatches(event).some((match) => match.status !== 'final')) return 'superseded';

    const marker = actor.marker(event);
    // The id is made this early because a blind RESEED names the round that it belongs to.
    const roundId = newId();
    let seeded = event;
    if (roundNumber === 1) {
      const order = shuffleFiveTimes(
        entrants.map((player) => player.id),
        random,
      );
      actor.append('RESEED', { order, ...(blind && { round: roundId }) });
      const seeds = new Map(order.map((id, index) => [id, index + 1]));
      // The event was read before the RESEED, so the new seeds are put into a copy for the pairing
      // below. An order of c, a, b gives them the seeds 1, 2 and 3; whoever is not in the order,
      // such as the ghost, keeps the old seed.
      seeded = {
        ...event,
        players: event.players.map((player) => ({ ...player, seed: seeds.get(player.id) ?? player.seed })),
      };
    }

    const { ghostPlayer, scoring } = event.config;
    const ghostMatches: string[] = [];
    const pairings = swissRoundPairings(seeded, roundNumber).map((pairing) => {
      const matchId = newId();
      // With the ghost player switched on, a bye becomes an ordinary match against GHOST_ID, and
      // its id is kept for the result that is entered below.
      if (!pairing.isBye || !ghostPlayer) return { matchId, ...pairing };
      ghostMatches.push(matchId);
      return { matchId, playerAId: pairing.playerAId, playerBId: GHOST_ID, isBye: false };
    });
    // The ghost joins with the first bye that needs it, ahead of the round that names it. Later
    // rounds find it among the players and skip this.
    if (ghostMatches.length > 0 && !event.players.some((player) => player.id === GHOST_ID)) {
      actor.append('REGISTER_PLAYER', { playerId: GHOST_ID, displayName: 'Ghost', seed: 9999 });
      actor.append('DROP_PLAYER', { playerId: GHOST_ID, droppedRound: 0 });
    }
    const isFirst = roundNumber === 1;
    actor.append('PAIR_ROUND', {
      roundId,
      roundNumber,
      stage: 'swiss',
      pairings,
      ...marker,
      ...(isFirst && { blind }),
    });
    // Results follow the PAIR_ROUND op, because the matches have to exist first. With firstTo 4
    // the ghost loses 4 to 2; with firstTo 1 its points stop at 0 and don't become -1.
    for (const matchId of ghostMatches) {
      const lost = Math.max(0, scoring.firstTo - 2);
      actor.append('SET_RESULT', { matchId, aPoints: scoring.firstTo, bPoints: lost });
    }
    return undefined;
  }

  function buildGroupRound(event: EventState, roundNumber: number, blind: boolean): PairRoundResult {
    const isFirst = roundNumber === 1;
    // Round 1 takes its groups from eventGroups and records them in its op below; later rounds ask
    // roundRobinGroups. A missing or empty list ends the call.
    const groups = isFirst ? eventGroups(event) : roundRobinGroups(event);
    if (!groups?.length) return 'superseded';
    const roundCount = maxRoundRobinRounds(groups);
    const { pairings } = groupRoundPairings(event, groups, roundNumber);
    // A round without pairs is refused only as round 1; a later one within the count is still
    // appended.
    if (roundNumber > roundCount || (isFirst && pairings.length === 0)) return 'superseded';

    const marker = actor.marker(event);
    // Brings the configured number of rounds in line with the schedule before round 1 is written:
    // 5 configured rounds become 3 when the groups need 3. If both agree, no op is spent on it.
    if (isFirst && event.config.swissRounds !== roundCount) {
      actor.append('UPDATE_CONFIG', { config: { ...event.config, swissRounds: roundCount }, ph: 'rr' });
    }
    const drawId = event.phases?.drawId ?? event.id;
    actor.append('PAIR_ROUND', {
      roundId: newId(),
      roundNumber,
      stage: 'swiss',
      pairings: pairings.map(({ playerAId, playerBId, g }) => ({
        matchId: newId(),
        playerAId,
        playerBId,
        isBye: false,
        g,
      })),
      ...marker,
      ...(isFirst && { blind, groups, drawId }),
    });
    return undefined;
  }

  return {
    pairRound: async (options?: { force?: boolean }): Promise<PairRoundResult> =>
      unlessStale(actor, 'pairRound', () => pairRound(options)),

    /** A new random seed order. */
    shuffle() {
      const ids = actor.getEvent().players.map((player) => player.id);
      const entrants = ids.filter((id) => id !== GHOST_ID);
      actor.append('RESEED', { order: shuffle(entrants, random) });
    },

    /** Takes back a lone first Swiss round. Whoever asks for it has seen the newest results. */
    unpairRound1: (): string | null =>
      unlessStale(actor, 'unpairRound1', () => {
        const { tournament: event, championId, steppedBack } = log.getFold();
        const [round] = event.rounds;
        // The round has to be the only one of the whole event, so a second Swiss round or a
        // knockout round rules it out. The length is compared first, which keeps an empty list
        // from reaching the fields of round.
        const isLone = event.rounds.length === 1 && round!.stage === 'swiss' && round!.roundNumber === 1;
        if (championId || steppedBack || !isLone)
          return 'Another desk has moved the event on — look at the rounds again.';
        actor.append('UNPAIR_ROUND', { roundId: round!.id, ...(event.phases && { ph: event.phases.first }) });
        return null;
      }),
  };
}
