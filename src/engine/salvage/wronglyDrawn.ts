import { rememberWith } from '../../shared/rememberWith';
import { knockoutEntrants, projectedCut } from '../bracket/knockoutEntrants';
import { GHOST_ID, type EventState, type TeamEvent } from '../model/event';
import { firstSwissRound, isOutOfEvent, isTeamEvent, swissStageMatches } from '../model/findInEvent';
import { hasMatchStarted } from '../team/boardRules';
import { qualifiersPerGroup } from '../team/teamGroups';
import { teamKnockoutSeeds } from '../team/teamKnockoutSeeds';
import { teamStandings } from '../team/teamStandings';
import { isOpenTieAt } from '../team/tieClasses';

export type WronglyDrawn = {
  drawnIds: string[];
  /** Who qualified in their place, by the standings of now. */
  qualifiedIds: string[];
  /** Teams are tied for the last place: the organizer has to say who qualified. */
  isTied: boolean;
};

/**
 * Entries that don't belong in the drawn knockout: a result of the rounds before it was corrected since, mostly by a laptop
 * that had not heard of the start. Null when all do, and once a match has begun.
 */
export const wronglyDrawn = rememberWith((event: EventState): WronglyDrawn | null => {
  const before = event.rounds.filter(({ stage }) => stage === 'swiss');
  const knockout = event.rounds.filter(({ stage }) => stage === 'knockout').flatMap(({ matches }) => matches);
  const hasBegun = knockout.some((match) => !match.isBye && hasMatchStarted(event, match));
  const isSettled = swissStageMatches(event).every(({ status }) => status === 'final');
  if (knockout.length === 0 || hasBegun || !isSettled || !firstSwissRound(event)) return null;

  const drawn = knockoutEntrants(event, GHOST_ID);
  // The settings may name another size by now.
  const config = { ...event.config, topCut: drawn.size };
  const { seeds: qualified, isTied } = isTeamEvent(event)
    ? qualifiedTeams(event, drawn.size)
    : { seeds: projectedCut({ ...event, rounds: before, config }, GHOST_ID), isTied: false };
  // Who has left since was drawn rightly.
  const drawnIds = [...drawn].filter((id) => !qualified.includes(id) && !isOutOfEvent(event, id));
  const qualifiedIds = qualified.filter((id) => !drawn.has(id)).slice(0, drawnIds.length);
  return qualifiedIds.length > 0 ? { drawnIds, qualifiedIds, isTied } : null;
});

function qualifiedTeams(event: TeamEvent, koSize: number) {
  const format = { ...event.format, koSize };
  const standings = teamStandings(event, format);
  const { seeds, cutTie } = teamKnockoutSeeds(event, format, standings);
  const line = qualifiersPerGroup(event, format);
  return { seeds, isTied: cutTie?.decided === false || standings.some((group) => isOpenTieAt(group, line)) };
}
