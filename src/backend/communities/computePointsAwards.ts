import { DEFAULT_CHAMPIONSHIP_POINTS } from '../../engine/bracket/championshipPointsByEntry';
import { GHOST_ID, type EventState } from '../../engine/model/event';
import { applyHandleRenames } from '../../engine/roster/entryIdentity';
import { pointsAwards, type PointsAward } from '../../engine/stats/pointsAwards';
import { fetchTournamentSeasonId } from '../events/tournaments';
import { resolveHandles } from '../players/playerAccounts';
import { fetchPointsScheme } from './seasonPoints';

export type ComputedAwards = { eventOrg: string; seasonId: string | null; awards: PointsAward[] };

/**
 * What the event's results give now, under today's scheme and handles. Any read that fails fails the whole: the usual
 * table in place of an unread scheme would be locked in for good.
 */
export async function computePointsAwards(event: EventState, fallbackOrgId: string): Promise<ComputedAwards> {
  const handles = event.players.flatMap(({ id, accountHandle }) =>
    id !== GHOST_ID && accountHandle ? [accountHandle] : [],
  );
  const [current, seasonId, scheme] = await Promise.all([
    resolveHandles(handles, { missingOk: true }),
    fetchTournamentSeasonId(event.id),
    fetchPointsScheme(),
  ]);
  if (!current) {
    throw new Error("Couldn't reach the server to check the players' handles — check the connection and try again.");
  }
  return {
    eventOrg: event.orgId === 'local' ? fallbackOrgId : event.orgId,
    seasonId,
    awards: pointsAwards(applyHandleRenames(event, current), scheme ?? DEFAULT_CHAMPIONSHIP_POINTS),
  };
}
