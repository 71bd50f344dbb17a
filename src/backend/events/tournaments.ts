/*
 * Writes the cloud row of an event and rebuilds the event from it. The row holds the name, the
 * status and the settings, while the moves of the event come from the op log; opening an event
 * joins both into a header, the ops and a cursor. Settings are spread over three columns, so the
 * function that writes them and the one that reads them back have to change together. Functions
 * that query the table themselves give an empty or null result when there is no backend.
 */
import type { EventConfig, EventHeader, ScoringRules, TiebreakKey } from '../../engine/model/event';
import { TIEBREAK_KEYS } from '../../engine/model/event';
import type { Op } from '../../engine/ops/op';
import { DEFAULT_SCORING } from '../../engine/standings/scoring';
import { getBackend } from '../client/backendClient';
import { dataOf, isRow, readRpc, rowsOf, textOf, updateRow, type Row } from '../client/request';
import { fetchAllOps } from './opLog';

/** The row of an event as other programs read it; the event itself is its op log. */
export async function upsertTournament(orgId: string, header: Omit<EventHeader, 'orgId'>): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  // Scoring and the tiebreaker chain are missing here because they have columns of their own. A
  // new setting reaches the format column only when it is named here and in the row below, and it
  // comes back only when configFromTournamentRow reads it.
  const { swissRounds, topCut, autoTopCut, elimination, championshipPoints, placements, ghostPlayer } = header.config;
  const row = {
    id: header.id,
    org_id: orgId,
    name: header.name,
    status: 'live',
    format: { swissRounds, topCut, autoTopCut, elimination, championshipPoints, placements, ghostPlayer },
    scoring_rules: header.config.scoring,
    tiebreaker_chain: header.config.tiebreakerChain,
  };
  // The conflict on id makes a repeated call update the same row instead of failing on a
  // duplicate. Columns that the row does not name, such as the snapshot, keep their values.
  await dataOf(backend.from('tournaments').upsert(row, { onConflict: 'id' }));
}

/**
 * Gives a usable config even for an empty row: 5 Swiss rounds, a topCut of 0, single elimination,
 * default scoring and 4 championship points. The three optional settings are left out altogether
 * when null, so their keys stay absent instead of holding undefined.
 */
export function configFromTournamentRow(row: Row): EventConfig {
  const format = isRow(row.format) ? row.format : {};
  // An empty object counts as no rules and leads to DEFAULT_SCORING. An object with even one key
  // is used whole and is not filled up from the defaults.
  const scoring = isRow(row.scoring_rules) && Object.keys(row.scoring_rules).length > 0 ? row.scoring_rules : null;
  // An empty chain is treated like an absent one. The fallback is a copy of TIEBREAK_KEYS, so
  // changing one event's chain can't alter the shared list.
  const chain = Array.isArray(row.tiebreaker_chain) && row.tiebreaker_chain.length > 0 ? row.tiebreaker_chain : null;
  // Only a cast, which checks no values. The ?? fallbacks below replace null and undefined alone,
  // so a stored 0 for swissRounds is kept and does not become 5.
  const stored = format as Partial<EventConfig>;
  return {
    swissRounds: stored.swissRounds ?? 5,
    topCut: stored.topCut ?? 0,
    ...(stored.autoTopCut != null && { autoTopCut: stored.autoTopCut }),
    elimination: stored.elimination ?? 'single',
    scoring: (scoring as ScoringRules | null) ?? DEFAULT_SCORING,
    tiebreakerChain: (chain as TiebreakKey[] | null) ?? [...TIEBREAK_KEYS],
    championshipPoints: stored.championshipPoints ?? 4,
    ...(stored.placements != null && { placements: stored.placements }),
    ...(stored.ghostPlayer != null && { ghostPlayer: stored.ghostPlayer }),
  };
}

const NOT_SAVED_TEXT =
  'The event could not be saved in the cloud — it may have been deleted, or this account may not edit it.';

export const saveEventSnapshot = (id: string, snapshot: object) =>
  updateRow('tournaments', id, { snapshot }, NOT_SAVED_TEXT);
/**
 * The public slug is the event's own id. listOrgTournaments calls an event published as soon as
 * its row has a slug.
 */
export const publishEventSlug = (id: string) => updateRow('tournaments', id, { public_slug: id }, NOT_SAVED_TEXT);

export async function fetchTournamentDeletedAt(id: string): Promise<string | null> {
  return textOf(await readRpc('tournament_deleted_at', { p_id: id }));
}

export async function undeleteTournament(id: string): Promise<'restored' | 'lifted' | 'none'> {
  const answer = await readRpc('undelete_tournament', { p_id: id });
  // Two kinds of reply are understood: a bare true means 'lifted', and the two known words pass
  // through. Everything else, false and null included, becomes 'none'.
  if (answer === true) return 'lifted';
  return answer === 'restored' || answer === 'lifted' ? answer : 'none';
}

export async function fetchTournamentSeasonId(id: string): Promise<string | null> {
  const backend = await getBackend();
  if (!backend) return null;
  // maybeSingle answers null for no row instead of failing, so an event that can't be found and
  // one without a season both give null.
  const row = await dataOf(backend.from('tournaments').select('season_id').eq('id', id).maybeSingle());
  return isRow(row) ? textOf(row.season_id) : null;
}

export type CloudEventRef = { id: string; name: string; createdAt: string | null };
export type TournamentListItem = CloudEventRef & { status: string; published: boolean };

const eventRefFromRow = (row: Row): CloudEventRef => ({
  id: String(row.id),
  name: textOf(row.name) ?? 'Event',
  createdAt: textOf(row.created_at),
});

export async function listOrgTournaments(orgId: string): Promise<TournamentListItem[]> {
  const backend = await getBackend();
  if (!backend) return [];
  const query = backend.from('tournaments').select('id,name,status,created_at,public_slug').eq('org_id', orgId);
  return rowsOf(await dataOf(query.order('created_at', { ascending: false }))).map((row) => ({
    ...eventRefFromRow(row),
    status: textOf(row.status) ?? '',
    published: Boolean(row.public_slug),
  }));
}

/** Removes the event with every point and result that it gave players. */
export async function deleteOrgTournament(id: string): Promise<void> {
  await readRpc('delete_org_tournament', { p_tid: id });
}

/** The organization's events, newest first; without one, every event this session may read. */
export async function listCloudTournaments(orgId: string | null): Promise<CloudEventRef[]> {
  const backend = await getBackend();
  if (!backend) return [];
  const all = backend.from('tournaments').select('id,name,created_at');
  // An empty orgId is treated like null and adds no filter.
  const query = orgId ? all.eq('org_id', orgId) : all;
  return rowsOf(await dataOf(query.order('created_at', { ascending: false }))).map(eventRefFromRow);
}

/**
 * The cursor is the maxSeq that came back with these ops, so the two belong to the same read and
 * should be kept together.
 */
export type CloudTournament = { base: EventHeader; ops: Op[]; cursor: number };

export async function fetchCloudTournament(id: string): Promise<CloudTournament | null> {
  const backend = await getBackend();
  if (!backend) return null;
  const row = await dataOf(backend.from('tournaments').select('*').eq('id', id).maybeSingle());
  // Checked before the log is read, so an event that is gone costs no fetch of its ops.
  if (!isRow(row)) return null;
  const { ops, maxSeq } = await fetchAllOps(id);
  const base = {
    id,
    orgId: String(row.org_id),
    name: textOf(row.name) ?? 'Event',
    config: configFromTournamentRow(row),
  };
  return { base, ops, cursor: maxSeq };
}
