import { compareTexts } from '../../shared/compareTexts';
import type { Bracket, EventState, EventTeam, Match, PlayerEntry, Round, TeamEvent, TeamNote } from './event';

export function isTeamEvent(event: EventState): event is TeamEvent {
  return event.format?.mode === 'team';
}

export function findEntry(event: EventState, id: string): PlayerEntry | undefined {
  return event.players.find((player) => player.id === id);
}

export function findMatch(event: EventState, matchId: string): Match | undefined {
  for (const round of event.rounds) {
    const match = round.matches.find((candidate) => candidate.id === matchId);
    if (match) return match;
  }
  return undefined;
}

/** Entry, match and team ids come from the log: an id such as "constructor" must find nothing that nobody stored. */
export function findTeam(event: EventState, entryId: string): EventTeam | undefined {
  return event.teams && Object.hasOwn(event.teams, entryId) ? event.teams[entryId] : undefined;
}

export function findTeamNote(event: EventState, matchId: string): TeamNote | undefined {
  return event.teamNotes && Object.hasOwn(event.teamNotes, matchId) ? event.teamNotes[matchId] : undefined;
}

/** Dropped from the roster, or a team that withdrew. */
export function isOutOfEvent(event: EventState, id: string): boolean {
  return findEntry(event, id)?.droppedRound != null || findTeam(event, id)?.withdrawal !== undefined;
}

export function areResultsAnnulled(event: EventState, teamId: string): boolean {
  return findTeam(event, teamId)?.withdrawal?.annul === true;
}

export function walkoverIds(event: EventState): string[] {
  const ids = event.players.filter((player) => player.walkover).map((player) => player.id);
  return ids.sort(compareTexts);
}

export function hasKnockout(event: EventState): boolean {
  return event.rounds.some((round) => round.stage === 'knockout');
}

/** All matches before the knockout, group matches included. */
export function swissStageMatches(event: EventState): Match[] {
  return event.rounds.flatMap((round) => (round.stage === 'swiss' ? round.matches : []));
}

export function firstSwissRound(event: EventState): Round | undefined {
  return event.rounds.find((round) => round.stage === 'swiss' && round.roundNumber === 1);
}

export function latestSwissRound(event: EventState): Round | null {
  let latest: Round | null = null;
  for (const round of event.rounds) {
    if (round.stage === 'swiss' && (!latest || round.roundNumber > latest.roundNumber)) latest = round;
  }
  return latest;
}

export function latestSwissRoundId(event: EventState): string | null {
  return latestSwissRound(event)?.id ?? null;
}

export function isWinnersRoundOne({
  stage,
  bracket = 'winners',
  roundNumber,
}: Pick<Round, 'stage' | 'bracket' | 'roundNumber'>): boolean {
  return stage === 'knockout' && bracket === 'winners' && roundNumber === 1;
}

/** In the order of play: rounds that were brought back stand behind those that follow from them. */
export function roundsInOrder({ rounds }: EventState): Round[] {
  return rounds.toSorted((a, b) => turnOf(a) - turnOf(b));
}

/** Whoever plays two rounds plays the one with the lower turn first. */
function turnOf({ stage, bracket = 'winners', roundNumber, matches }: Round): number {
  if (stage === 'swiss') return roundNumber - 1000;
  const turns: Record<Bracket, number> = {
    winners: roundNumber,
    losers: roundNumber + 1,
    grand_final: roundNumber + 1000,
    bronze: roundNumber,
    // Their numbers say for which places they are.
    placement: 1000 - matches.length,
  };
  return turns[bracket];
}

/** The round that structural ops of a 1v1 event are built on: Swiss round 1, else the first of the bracket. */
export function roundOneId(event: EventState): string | null {
  return (firstSwissRound(event) ?? event.rounds.find(isWinnersRoundOne))?.id ?? null;
}

/** Groups as the log stores them, with entries of the roster only and each of them once. */
export function groupsOfEntries(event: EventState, stored: readonly string[][]): string[][] {
  const unplaced = new Set(event.players.map((player) => player.id));
  return stored.map((group) => group.filter((id) => unplaced.delete(id)));
}
