import { shuffle } from '../../shared/shuffle';
import type { TeamEvent } from '../model/event';
import { seededRandom } from '../model/seededRandom';
import { byeHolders, playedPairs } from '../pairing/pairKey';
import { pairSwissOrder, type Pairing } from '../pairing/swissRoundPairings';
import { spreadCommunities } from './spreadCommunities';
import { activeTeamIds } from './teamGroups';
import { teamMatchId } from './teamIds';
import { teamStandings } from './teamStandings';

export const MAX_SWISS_ROUNDS = 15;

export type TeamSwissOptions = {
  /** The community of each team that has one. */
  communityOf?: ReadonlyMap<string, string> | null;
};

/** The same draw seed and the same results give the same round on every desk. */
export function teamSwissRoundPairings(
  event: TeamEvent,
  roundNumber: number,
  drawSeed: string,
  { communityOf }: TeamSwissOptions = {},
): Pairing {
  const active = activeTeamIds(event);
  const isFirst = roundNumber <= 1;
  const order = isFirst ? shuffle([...active].sort(), seededRandom(`swiss|${drawSeed}`)) : inTableOrder(event, active);
  const played = playedPairs(event);
  const pairings = pairSwissOrder(order, played, byeHolders(event));
  const spread = isFirst && communityOf && communityOf.size > 0 && played.size === 0;
  return spread ? spreadCommunities(order, pairings, communityOf) : pairings;
}

function inTableOrder(event: TeamEvent, active: string[]): string[] {
  const unplaced = new Set(active);
  const rows = teamStandings(event).flatMap((group) => group.rows);
  return [...rows.map((row) => row.teamId).filter((id) => unplaced.delete(id)), ...unplaced];
}

/** The round as it is written into the log: ids by name, tables counted over the matches that are played. */
export function teamSwissPairingPayload(
  event: TeamEvent,
  drawId: string,
  roundNumber: number,
  options: TeamSwissOptions = {},
) {
  let tables = 0;
  const pairings = teamSwissRoundPairings(event, roundNumber, drawId, options).map((pairing) => ({
    matchId: teamMatchId(event.id, drawId, 'swiss', 'sw', roundNumber, pairing.playerAId, pairing.playerBId),
    ...pairing,
    tableNo: pairing.isBye ? null : ++tables,
  }));
  return { pairings };
}

/** Enough rounds for one team to be left unbeaten. */
export function defaultTeamSwissRounds(teamCount: number): number {
  return teamCount <= 2 ? 1 : Math.ceil(Math.log2(teamCount));
}

/** A number of rounds chosen earlier holds only for as many teams as there were then. */
export function teamSwissRounds(teamCount: number, saved?: { teams: number; rounds: number } | null): number {
  const rounds = saved?.teams === teamCount ? saved.rounds : defaultTeamSwissRounds(teamCount);
  return Math.min(Math.max(1, Math.floor(rounds) || 1), MAX_SWISS_ROUNDS);
}
