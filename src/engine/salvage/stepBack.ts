/*
 * Decides whether the newest Swiss round can be taken back, and later tells what became of one
 * that was. For the first, byes and ghost pairings are set aside, then any trace of a score blocks
 * the step, while matches that are only claimed are handed to the caller as a list. For the
 * second, the recorded mark of a round is compared with the newest round that the event holds now.
 * Nothing here changes the event.
 */
import type { BroadcastStage, StepBackMark } from '../fold/replayOpLog';
import { GHOST_ID, type EventState, type Match, type Round } from '../model/event';
import { hasKnockout, latestSwissRound } from '../model/findInEvent';

export type StepBackEligibility =
  | { ok: true; round: Round; claimed: Match[] }
  | {
      ok: false;
      reason: 'none' | 'completed' | 'knockout' | 'announced' | 'round1' | 'cap' | 'scored';
      round?: Round;
      scored?: Match[];
    };

type Sides = Pick<Match, 'isBye' | 'playerAId' | 'playerBId'>;

export function isByeLike({ isBye, playerAId, playerBId }: Sides): boolean {
  return isBye || playerAId === GHOST_ID || playerBId === GHOST_ID;
}

/**
 * Taps or games count even while the points stand at 0, and a final status counts without either,
 * so a match that ended 0:0 is scored.
 */
export function hasAnyScore({ taps = [], games, pointsA = 0, pointsB = 0, status }: Match): boolean {
  return taps.length > 0 || games.length > 0 || pointsA > 0 || pointsB > 0 || status === 'final';
}

export function isClaimedUnscored(match: Match): boolean {
  return !hasAnyScore(match) && (match.status === 'live' || match.claimedBy !== undefined);
}

/** Whether the newest Swiss round may be taken back. `completed` is anything that is set once there is a champion. */
export function stepBackEligibility(
  event: EventState,
  completed: unknown,
  broadcast: BroadcastStage | null,
): StepBackEligibility {
  const round = latestSwissRound(event);
  // The first check that fails names the reason: an event with a champion and a knockout reports
  // 'completed', not 'knockout'.
  if (!round) return { ok: false, reason: 'none' };
  if (completed) return { ok: false, reason: 'completed', round };
  if (hasKnockout(event)) return { ok: false, reason: 'knockout', round };
  if (broadcast !== null) return { ok: false, reason: 'announced', round };
  // Round 1 is shuffled again instead.
  if (round.roundNumber < 2) return { ok: false, reason: 'round1', round };
  if (round.roundNumber > event.config.swissRounds) return { ok: false, reason: 'cap', round };
  const played = round.matches.filter((match) => !isByeLike(match));
  const scored = played.filter(hasAnyScore);
  if (scored.length > 0) return { ok: false, reason: 'scored', round, scored };
  return { ok: true, round, claimed: played.filter(isClaimedUnscored) };
}

/** What became of a round that was stepped back; null when it never was. */
export function salvageRoundState(
  event: EventState,
  completed: unknown,
  stepBacks: readonly StepBackMark[] | undefined,
  roundId: string,
): 'moved-on' | 'repaired' | 'pending' | null {
  // A round can be stepped back more than once, so the last mark counts.
  const mark = stepBacks?.findLast((stepBack) => stepBack.roundId === roundId);
  if (!mark) return null;
  if (completed || hasKnockout(event)) return 'moved-on';
  const newest = latestSwissRound(event)?.roundNumber ?? 0;
  if (newest === mark.roundNumber) return 'repaired';
  // For a mark on round 4: newest round 4 is 'repaired', newest 3 is 'pending' while at least 4
  // rounds are configured, and anything else has moved on.
  return newest === mark.roundNumber - 1 && mark.roundNumber <= event.config.swissRounds ? 'pending' : 'moved-on';
}
