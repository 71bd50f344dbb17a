/*
 * Gathers what an event meant for its players from two independent sources, in the same shape, so
 * that a caller can compare them. One side fetches the log from the backend, folds it and computes
 * the statistics here; the other reads the players' pages, the ranking and the stored snapshot.
 * 1v1 events give careers, points and places, 3v3 events give places and awards. Both sides write
 * places as "place name" and sort awards, so that differences in order alone don't count.
 */
import { listOrgPointsTotals } from '../../src/backend/communities/organizations';
import { fetchCloudTournament } from '../../src/backend/events/tournaments';
import { resolveHandles } from '../../src/backend/players/playerAccounts';
import type { PublicProfile } from '../../src/backend/players/publicProfile';
import { DEFAULT_CHAMPIONSHIP_POINTS } from '../../src/engine/bracket/championshipPointsByEntry';
import { finalPlaces } from '../../src/engine/bracket/finalPlaces';
import type { LiveSnapshot } from '../../src/engine/feed/liveSnapshot';
import { replayOpLog } from '../../src/engine/fold/replayOpLog';
import type { TeamEvent } from '../../src/engine/model/event';
import { findEntry } from '../../src/engine/model/findInEvent';
import { applyHandleRenames } from '../../src/engine/roster/entryIdentity';
import { awardsByHandle } from '../../src/engine/stats/awardsByHandle';
import { careerRows } from '../../src/engine/stats/careerRecords';
import { eventStats } from '../../src/engine/stats/eventStats';
import { pointsAwards } from '../../src/engine/stats/pointsAwards';
import { teamPlacements } from '../../src/engine/stats/teamPlacements';
import { signedIn } from '../kit/signedInAs';

/** What a 1v1 event meant for each player, and who came in which place. */
type Records = { careers: Record<string, string>; points: Record<string, number>; places: string[] };

/**
 * With placement 2, three wins, one loss and the awards b and a this gives "2. place, 3–1, a, b".
 * Both sources go through here, so their texts can be compared as they are.
 */
const careerText = (placement: number | null, wins: number, losses: number, awards: string[]) =>
  [`${placement}. place, ${wins}–${losses}`, ...awards.toSorted()].join(', ');

/** The backend's log, folded without any desk. Of the accounts that it names, those count that these handles belong to. */
export async function recordsInLog(eventId: string, handles: string[]): Promise<Records> {
  const { base, ops } = (await fetchCloudTournament(eventId))!;
  const { tournament, championId } = replayOpLog(base, ops);
  // An account may have another handle by now than the log names. The renames go in before
  // anything is computed, because the awards, careers and points below are all matched by handle.
  // Every player of the event needs an account handle here.
  const current = await resolveHandles(tournament.players.map(({ accountHandle }) => accountHandle!));
  const event = applyHandleRenames(tournament, current!);
  // Narrows careers and points to the given handles; the places below list everybody.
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
  // A handle whose page has no row for this event gets no key at all, not an empty text. That
  // matches the log's side, where a player without a career row is missing too.
  for (const handle of handles) {
    const page = await readPlayerPage(address, handle);
    const result = page.results?.find((row) => row.tournament_id === eventId);
    if (!result) continue;
    const { placement, wins, losses, awards } = result;
    // Number() lets the counts arrive as numbers or as text; both give the same career text.
    careers[handle] = careerText(
      placement,
      Number(wins),
      Number(losses),
      awards.map(({ k }) => k),
    );
  }
  // The ranking is asked for the whole organization, and neither the event nor the handles narrow
  // it. Whoever compares it with the points of one event must set up the organization to suit.
  const totals = await listOrgPointsTotals(orgId);
  return {
    careers,
    points: Object.fromEntries(totals.map(({ id, points }) => [id, points])),
    places: await readPlaces(eventId),
  };
}

/** What a 3v3 event meant: its places, and the awards of its players. */
type TeamRecords = { places: string[]; awards: Record<string, string[]> };

export async function teamRecordsInLog(eventId: string): Promise<TeamRecords> {
  const { base, ops } = (await fetchCloudTournament(eventId))!;
  const { tournament: event, championId } = replayOpLog(base, ops);
  const awards: TeamRecords['awards'] = {};
  for (const { handle, award } of awardsByHandle(eventStats(event, { championId }))) {
    // An award can follow others of the same handle, so the list grows by one and is sorted anew
    // each time.
    awards[handle] = [...(awards[handle] ?? []), award].toSorted();
  }
  const places = [...teamPlacements(event as TeamEvent)].map(
    ([id, place]) => `${place} ${findEntry(event, id)!.displayName}`,
  );
  // The places are sorted as text, so "10 Ridge" comes before "2 Tidal". This does no harm as long
  // as the public side sorts the same way.
  return { places: places.toSorted(), awards };
}

/**
 * Only handles with an award from this event get a key. The log's side isn't narrowed by handles,
 * so the two agree only if the list names everybody who won something.
 */
export async function teamRecordsInPublic(address: string, eventId: string, handles: string[]): Promise<TeamRecords> {
  const awards: TeamRecords['awards'] = {};
  for (const handle of handles) {
    const { other_awards: won = [] } = await readPlayerPage(address, handle);
    // A page lists awards of several events; `t` tells which event one belongs to.
    const here = won.filter(({ t }) => t === eventId).map(({ k }) => k);
    if (here.length > 0) awards[handle] = here.toSorted();
  }
  return { places: (await readPlaces(eventId)).toSorted(), awards };
}

const readPlayerPage = async (address: string, handle: string) =>
  (await (await fetch(`${address}/p/${handle}`)).json()) as PublicProfile;

/** As the hall's screen and everybody's phone show them. */
async function readPlaces(eventId: string): Promise<string[]> {
  // Needs a client that has been signed in before. If there is no row, no snapshot or no recap in
  // it, the list of places is empty.
  const { data } = await signedIn.client!.from('tournaments').select('snapshot').eq('id', eventId).maybeSingle();
  const { recap = [] } = (data?.snapshot ?? {}) as Partial<LiveSnapshot>;
  return recap.map(({ place, name }) => `${place} ${name}`);
}
