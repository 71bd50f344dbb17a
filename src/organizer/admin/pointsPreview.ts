import { listCommunityMembers, listSeasons, type Season } from '../../backend/communities/communities';
import { computePointsAwards } from '../../backend/communities/computePointsAwards';
import { listEventPointsLedger, type PointsLedgerRow } from '../../backend/communities/pointsLock';
import type { EventState } from '../../engine/model/event';
import { diffPointsAwards, type PointsAward, type PointsDiff } from '../../engine/stats/pointsAwards';
import { canonHandle } from '../../shared/canonHandle';
import { isSeasonOver, todayLocalDate } from '../../shared/dates';

export type PointsPreview = {
  /** What a recalculation would send. */
  awards: PointsAward[];
  diff: PointsDiff;
  /** The member list could not be read: everybody with an account counts. */
  membersUnknown: boolean;
  /** The names of the seasons; null for none. */
  seasonNow: string | null;
  seasonAfter: string | null;
  seasonMoves: boolean;
  /** Those of the seasons that are over. */
  ended: string[];
};

/** What a recalculation would make of the event's season points. */
export async function buildPointsPreview(event: EventState, sessionOrgId: string): Promise<PointsPreview> {
  const [{ eventOrg, seasonId, awards }, ledger] = await Promise.all([
    computePointsAwards(event, sessionOrgId),
    listEventPointsLedger(event.id),
  ]);
  const [members, seasons] = await Promise.all([
    listCommunityMembers(eventOrg).catch(() => null),
    listSeasons(eventOrg).catch(() => []),
  ]);
  const approved = members?.filter(({ status }) => status === 'approved');
  return {
    awards,
    diff: diffPointsAwards(
      ledger,
      awards,
      approved ? new Set(approved.map(({ handle }) => canonHandle(handle))) : null,
    ),
    membersUnknown: !members,
    ...compareSeasons(seasonId, ledger, seasons),
  };
}

type SeasonComparison = Pick<PointsPreview, 'seasonNow' | 'seasonAfter' | 'seasonMoves' | 'ended'>;

export function compareSeasons(
  ownSeason: string | null,
  ledger: Pick<PointsLedgerRow, 'seasonId'>[],
  seasons: Season[],
): SeasonComparison {
  const nameOf = (id: string) => seasons.find((season) => season.id === id)?.name ?? 'a season';
  const ledgerSeasons = [...new Set(ledger.map((row) => row.seasonId))];
  const target = pickRecalcSeason(ownSeason, ledger, seasons);
  const names = ledgerSeasons.flatMap((id) => (id ? [nameOf(id)] : []));
  const involved = new Set([ownSeason, ...ledgerSeasons]);
  return {
    seasonNow: names.join(', ') || null,
    seasonAfter: target && nameOf(target),
    seasonMoves: ledger.length > 0 && (ledgerSeasons.length > 1 || ledgerSeasons[0] !== target),
    ended: seasons.filter((season) => involved.has(season.id) && isSeasonOver(season)).map(({ name }) => name),
  };
}

/** The season that the server will put the points into: it goes by the same rules. */
export function pickRecalcSeason(
  ownSeason: string | null,
  ledger: Pick<PointsLedgerRow, 'seasonId'>[],
  seasons: Season[],
  today = todayLocalDate(),
): string | null {
  if (ownSeason) return ownSeason;
  if (ledger.length > 0) {
    const counts = new Map<string, number>();
    for (const { seasonId } of ledger) if (seasonId) counts.set(seasonId, (counts.get(seasonId) ?? 0) + 1);
    // Sorting keeps the order of equals: of a tie the first one in the ledger stays in front.
    return [...counts].sort(([, a], [, b]) => b - a)[0]?.[0] ?? null;
  }
  const running = seasons.filter(
    ({ active, startsOn, endsOn }) => active && (startsOn ?? '') <= today && (endsOn ?? today) >= today,
  );
  return running.sort((a, b) => ((a.startsOn ?? '') < (b.startsOn ?? '') ? 1 : -1))[0]?.id ?? null;
}

/** What a preview lists: who gets other points, and who gets none for not being a member. */
export function changesOf({ diff, seasonMoves }: PointsPreview) {
  const changed = diff.lines.filter((line) => line.before !== line.after || line.notMember);
  return {
    changed,
    keepCount: diff.lines.length - changed.length,
    isNothing: !seasonMoves && changed.every((line) => line.before === line.after),
  };
}
