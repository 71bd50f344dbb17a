import { listOrgPointsTotals } from '../../src/backend/organizations';
import { resolveHandles } from '../../src/backend/playerAccounts';
import type { PublicProfile } from '../../src/backend/publicProfile';
import { fetchCloudTournament } from '../../src/backend/tournaments';
import { finalPlaces } from '../../src/engine/bracket/finalPlaces';
import { DEFAULT_CHAMPIONSHIP_POINTS } from '../../src/engine/bracket/championshipPointsByEntry';
import type { LiveSnapshot } from '../../src/engine/feed/liveSnapshot';
import { replayOpLog } from '../../src/engine/fold/replayOpLog';
import { findEntry } from '../../src/engine/model/findInEvent';
import { applyHandleRenames } from '../../src/engine/roster/entryIdentity';
import { awardsByHandle } from '../../src/engine/stats/awardsByHandle';
import { careerRows } from '../../src/engine/stats/careerRecords';
import { eventStats } from '../../src/engine/stats/eventStats';
import { pointsAwards } from '../../src/engine/stats/pointsAwards';
import { signedIn } from '../kit/signedInAs';

/** What a 1v1 event meant for each player, and who came in which place. */
type Records = { careers: Record<string, string>; points: Record<string, number>; places: string[] };

const careerText = (placement: number | null, wins: number, losses: number, awards: string[]) =>
  [`${placement}. place, ${wins}–${losses}`, ...awards.toSorted()].join(', ');

/** The backend's log, folded without any desk. Of the accounts that it names, those count that these handles belong to. */
export async function recordsInLog(eventId: string, handles: string[]): Promise<Records> {
  const { base, ops } = (await fetchCloudTournament(eventId))!;
  const { tournament, championId } = replayOpLog(base, ops);
  const current = await resolveHandles(tournament.players.map(({ accountHandle }) => accountHandle!));
  const event = applyHandleRenames(tournament, current!);
  const isThere = ({ handle }: { handle: string }) => handles.includes(handle);
  const awards = awardsByHandle(eventStats(event, { championId }));
  return {
    careers: Object.fromEntries(
      careerRows(event)
        .filter(isThere)
        .map(({ handle, placement, wins, losses }) => {
          const won = awards.filter((award) => award.handle === handle).map(({ award }) => award);
          return [handle, careerText(placement, wins, losses, won)];
        }),
    ),
    points: Object.fromEntries(
      pointsAwards(event, DEFAULT_CHAMPIONSHIP_POINTS)
        .filter(isThere)
        .map(({ handle, points }) => [handle, points]),
    ),
    places: finalPlaces(event).map(({ place, playerId }) => `${place} ${findEntry(event, playerId)!.displayName}`),
  };
}

/** The same, as the players' pages, the community's ranking and the live document tell it. */
export async function recordsInPublic(
  address: string,
  orgId: string,
  eventId: string,
  handles: string[],
): Promise<Records> {
  const careers: Records['careers'] = {};
  for (const handle of handles) {
    const page = (await (await fetch(`${address}/p/${handle}`)).json()) as PublicProfile;
    const result = page.results?.find((row) => row.tournament_id === eventId);
    if (!result) continue;
    const { placement, wins, losses, awards } = result;
    careers[handle] = careerText(
      placement,
      Number(wins),
      Number(losses),
      awards.map(({ k }) => k),
    );
  }
  const totals = await listOrgPointsTotals(orgId);
  const { data } = await signedIn.client!.from('tournaments').select('snapshot').eq('id', eventId).single();
  const { recap = [] } = data!.snapshot as LiveSnapshot;
  return {
    careers,
    points: Object.fromEntries(totals.map(({ id, points }) => [id, points])),
    places: recap.map(({ place, name }) => `${place} ${name}`),
  };
}
