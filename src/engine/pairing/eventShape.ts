import type { EventState, Match, Round } from '../model/event';
import { firstSwissRound, hasKnockout, isTeamEvent } from '../model/findInEvent';
import { maxRoundRobinRounds } from './roundRobinSchedule';

type EventShape = {
  who: 'solo' | 'team';
  first: 'swiss' | 'rr' | 'bracket';
  /** A knockout follows, or is the whole event. */
  ko: boolean;
  phased: boolean;
};

/**
 * What kind of event this is, for every screen and action. A knockout that is drawn belongs to it, whatever its
 * settings were changed to since.
 */
export function eventShape(event: EventState): EventShape {
  const { phases, format, config } = event;
  const who = isTeamEvent(event) ? 'team' : 'solo';
  const isDrawn = hasKnockout(event);
  if (phases) return { who, first: phases.first, ko: phases.ko || isDrawn, phased: true };
  if (who === 'team') return { who, first: format?.koOnly ? 'bracket' : 'rr', ko: true, phased: false };
  if (config.bracketOnly || isBracketOnly(event)) return { who, first: 'bracket', ko: true, phased: false };
  return { who, first: 'swiss', ko: config.topCut > 0 || isDrawn, phased: false };
}

/** A knockout is being played and no round came before it. */
export function isBracketOnly(event: EventState): boolean {
  return event.rounds.length > 0 && event.rounds.every((round) => round.stage === 'knockout');
}

export function swissStageRounds(event: EventState): Round[] {
  return event.rounds.filter((round) => round.stage === 'swiss').sort((a, b) => a.roundNumber - b.roundNumber);
}

/** Open matches of earlier rounds: a laptop without network may reopen one while another pairs on. */
export function matchesLeftOpen(event: EventState): { roundNumber: number; match: Match }[] {
  return swissStageRounds(event)
    .slice(0, -1)
    .flatMap(({ roundNumber, matches }) =>
      matches.filter(({ status }) => status !== 'final').map((match) => ({ roundNumber, match })),
    );
}

/** 0 for a straight bracket; null for a round robin whose groups are not drawn yet. */
export function firstPhaseRoundCount(event: EventState): number | null {
  const { first } = eventShape(event);
  if (first === 'bracket') return 0;
  if (first === 'swiss') return event.config.swissRounds;
  const groups = firstSwissRound(event)?.groups;
  return groups ? maxRoundRobinRounds(groups) : null;
}

export function isFirstPhaseComplete(event: EventState): boolean {
  const planned = firstPhaseRoundCount(event);
  return planned !== null && planned > 0 && arePlayed(swissStageRounds(event), planned);
}

/** The standings alone decide the champion. */
export function isDecidedWithoutKnockout(event: EventState): boolean {
  return !eventShape(event).ko && isSwissDone(event);
}

/** The rounds before the knockout are over; once it is drawn they are, whatever was planned. */
export function isSwissDone(event: EventState): boolean {
  if (hasKnockout(event) && firstSwissRound(event)) return true;
  if (event.phases) return isFirstPhaseComplete(event);
  return arePlayed(swissStageRounds(event), Math.max(1, event.config.swissRounds));
}

function arePlayed(rounds: Round[], atLeast: number): boolean {
  return rounds.length >= atLeast && rounds.every((round) => round.matches.every((match) => match.status === 'final'));
}
