import type { EventState, Match, PlayerEntry, Round } from './event';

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

/** The round that structural ops of a 1v1 event are built on: Swiss round 1, else the first of the bracket. */
export function roundOneId(event: EventState): string | null {
  const first = event.rounds.filter((round) => round.roundNumber === 1);
  const found =
    first.find((round) => round.stage === 'swiss') ??
    first.find((round) => round.stage === 'knockout' && (round.bracket ?? 'winners') === 'winners');
  return found?.id ?? null;
}

export function walkoverIds(event: EventState): string[] {
  const ids = event.players.filter((player) => player.walkover).map((player) => player.id);
  return ids.sort((a, b) => (a < b ? -1 : a > b ? 1 : 0));
}

/** Dropped from the roster, or a team that withdrew. */
export function isOutOfEvent(event: EventState, id: string): boolean {
  const entry = findEntry(event, id);
  if (entry && entry.droppedRound != null) return true;
  const teams = event.teams;
  return teams !== undefined && Object.hasOwn(teams, id) && teams[id]?.withdrawal !== undefined;
}
