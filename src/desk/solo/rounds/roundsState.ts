/*
 * Derives from the session, without storing anything, how far the rounds are and which actions are
 * open now. The tab, its header and the lock hint read the same result, so they agree within one
 * render.
 */
import { resultLockOf } from '../../../engine/bracket/resultLock';
import type { Match, Round } from '../../../engine/model/event';
import { hasKnockout } from '../../../engine/model/findInEvent';
import { activeEntryIds, plannedGroupRounds } from '../../../engine/pairing/drawGroups';
import { eventShape, matchesLeftOpen, swissStageRounds } from '../../../engine/pairing/eventShape';
import { inRoundOne } from '../../../engine/roster/roundOneDeckCheckInfo';
import { stepBackEligibility } from '../../../engine/salvage/stepBack';
import { isRoundRobinGroups } from '../../../engine/standings/roundRobinGroups';
import type { TournamentSession } from '../../store/deskStore';

/**
 * Taken from the return value, so a field added there is in the type at once.
 */
export type RoundsState = ReturnType<typeof roundsStateOf>;

/** How far the rounds before the knockout are, and what may be done with them now. */
export function roundsStateOf(session: TournamentSession) {
  const event = session.tournament;
  const { deletedInCloud } = session;
  // An event deleted in the cloud counts as over, though it was never completed.
  const isOver = session.completed || deletedInCloud !== null;
  const isRoundRobin = isRoundRobinGroups(event);
  const rounds = swissStageRounds(event);
  const current: Round | undefined = rounds.at(-1);
  const activeCount = activeEntryIds(event).length;
  const isKnockoutStarted = hasKnockout(event);
  // Round robin takes its number of rounds from the groups, Swiss from the config.
  const planned = isRoundRobin ? plannedGroupRounds(event) : event.config.swissRounds;
  // Once the knockout runs, the rounds played are the total: 4 played of 5 planned then count as 4
  // of 4.
  const total = isKnockoutStarted ? rounds.length : planned;
  // True without any round, which is what lets canPair allow Round 1.
  const isRoundOver = current?.matches.every((match) => match.status === 'final') ?? true;
  // Only the first open match is kept; one is enough to hold up the next round.
  const [leftOpen] = matchesLeftOpen(event);
  const isComplete = isRoundOver && !leftOpen;
  const isAllPaired = isKnockoutStarted || rounds.length >= total;
  const eligibility = stepBackEligibility(event, isOver, session.broadcast);
  return {
    event,
    isRoundRobin,
    /** What the texts call these rounds. */
    phase: isRoundRobin ? 'Round robin' : 'Swiss',
    rounds,
    current,
    earlier: rounds.slice(0, -1),
    activeCount,
    /** What the button for round 1 says. */
    startLabel: isRoundRobin ? 'Start round robin' : 'Start Swiss match',
    total,
    isRoundOver,
    leftOpen,
    isComplete,
    /** Nothing can be changed any more. */
    isOver,
    isAllPaired,
    isKnockoutStarted,
    leadsToKnockout: eventShape(event).ko,
    canPair: activeCount >= 2 && isComplete && !isAllPaired && !isOver,
    mayReshuffle: !isOver && !session.steppedBack && inRoundOne(event),
    eligibility,
    mayStepBack: eligibility.ok && !isOver && rounds.length >= 2 && !session.staleBundle && !isRoundRobin,
    // A null lock means the result may still be changed.
    isEditable: (match: Match) => !deletedInCloud && resultLockOf(event, match, session.championId) === null,
  };
}
