import { rememberWith } from '../../shared/rememberWith';
import { knockoutEntrants, projectedCut } from '../bracket/knockoutEntrants';
import type { EventState, TeamEvent } from '../model/event';
import {
  findTeam,
  firstSwissRound,
  isOutOfEvent,
  isTeamEvent,
  latestSwissRound,
  swissStageMatches,
} from '../model/findInEvent';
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
  const knockout = event.rounds.filter(({ stage }) => stage === 'knockout').flatMap(({ matches }) => matches);
  const hasBegun = knockout.some((match) => !match.isBye && hasMatchStarted(event, match));
  const isSettled = swissStageMatches(event).every(({ status }) => status === 'final');
  if (knockout.length === 0 || hasBegun || !isSettled || !firstSwissRound(event)) return null;

  const drawn = knockoutEntrants(event);
  const { seeds: qualified, isTied } = qualifiers(event, drawn.size);
  // Who has left since was drawn rightly.
  const drawnIds = [...drawn].filter((id) => !qualified.includes(id) && !isOutOfEvent(event, id));
  const qualifiedIds = qualified.filter((id) => !drawn.has(id)).slice(0, drawnIds.length);
  return qualifiedIds.length > 0 && !wasRight(event, drawn) ? { drawnIds, qualifiedIds, isTied } : null;
});

/** Whether all belonged in the knockout before others went home: ties are settled anew among those who stay. */
function wasRight(event: EventState, drawn: ReadonlySet<string>): boolean {
  const lastRound = latestSwissRound(event)!.roundNumber;
  const left = new Set(event.players.flatMap(({ id, droppedRound }) => (droppedRound === lastRound ? [id] : [])));
  for (;;) {
    const { seeds } = qualifiers(withBack(event, left), drawn.size);
    const missing = seeds.filter((id) => !drawn.has(id));
    // Whoever would have qualified had left before the draw.
    const leftBefore = missing.filter((id) => left.has(id));
    if (leftBefore.length === 0) return missing.length === 0;
    for (const id of leftBefore) left.delete(id);
  }
}

function withBack(event: EventState, ids: ReadonlySet<string>): EventState {
  const players = event.players.map((entry) => (ids.has(entry.id) ? { ...entry, droppedRound: null } : entry));
  const teams = { ...event.teams };
  for (const id of ids) {
    const team = findTeam(event, id);
    if (team) teams[id] = { ...team, withdrawal: undefined };
  }
  return { ...event, players, teams };
}

/** By the standings, for a knockout of this size: the settings may name another one by now. */
function qualifiers(event: EventState, size: number): { seeds: readonly string[]; isTied: boolean } {
  if (isTeamEvent(event)) return qualifiedTeams({ ...event, format: { ...event.format, koSize: size } });
  const rounds = event.rounds.filter(({ stage }) => stage === 'swiss');
  const config = { ...event.config, topCut: size };
  return { seeds: projectedCut({ ...event, rounds, config }), isTied: false };
}

function qualifiedTeams(event: TeamEvent) {
  const { seeds, cutTie } = teamKnockoutSeeds(event);
  const line = qualifiersPerGroup(event);
  return { seeds, isTied: cutTie?.decided === false || teamStandings(event).some((group) => isOpenTieAt(group, line)) };
}
