/*
 * Reads and edits an organization, looks up its entrants, and totals and awards its season points.
 * Most reads and writes go straight to the tables; awards go through the statistics procedure,
 * which picks the form that the server has. Without a backend the table reads here give null or an
 * empty list instead of failing. Two kinds of identity meet in this code: entrants are rows with
 * an id, while points belong to account handles.
 */
import { API_BASE_URL } from '../../config';
import type { PointsAward } from '../../engine/stats/pointsAwards';
import { newUuid } from '../../platform/newUuid';
import { canonHandle } from '../../shared/canonHandle';
import { getBackend } from '../client/backendClient';
import { errorCode } from '../client/backendErrors';
import { fetchPublicJson } from '../client/publicJson';
import { columnsOf, dataOf, isRow, numberOf, readRpc, rowsOf, textOf, updateRow, type Row } from '../client/request';
import { callStatsRpc } from '../client/statsRpc';
import { authClient } from '../signIn/authClient';
import { isHexColor } from '../../kit/style/accentContrast';

/**
 * Stands in when the stored color is missing or not a hex color, so accentColor can be used in
 * styles without a check.
 */
const DEFAULT_ACCENT = '#F5B524';

export type Organization = {
  name: string;
  slug: string;
  logoUrl: string | null;
  accentColor: string;
  verified: boolean;
  verificationRequestedAt: string | null;
  sponsorName: string | null;
  sponsorLogoUrl: string | null;
  sponsorUrl: string | null;
};

export type OrgPatch = {
  name?: string;
  logoUrl?: string;
  accentColor?: string;
  sponsorName?: string;
  sponsorLogoUrl?: string;
  sponsorUrl?: string;
};

/**
 * Keyed by the fields of OrgPatch, as PATCH_COLUMNS is: a new field there does not compile until
 * it has a label here and a column below.
 */
export const ORG_LABELS: Record<keyof OrgPatch, string> = {
  name: 'Organization name',
  logoUrl: 'Logo',
  accentColor: 'Accent color',
  sponsorName: 'Sponsor name',
  sponsorLogoUrl: 'Sponsor logo',
  sponsorUrl: 'Sponsor link',
};

const OLD_COLUMNS = 'name,slug,logo_url,accent_color';
/**
 * Extends the older list, so the second attempt in fetchOrganization asks for a true subset of the
 * first.
 */
const COLUMNS = `${OLD_COLUMNS},verified,verification_requested_at,sponsor_name,sponsor_logo_url,sponsor_url`;

export async function fetchOrganization(orgId: string): Promise<Organization | null> {
  const backend = await getBackend();
  if (!backend) return null;
  const read = (columns: string) => dataOf(backend.from('organizations').select(columns).eq('id', orgId).maybeSingle());
  const row = await read(COLUMNS).catch((error: unknown) => {
    // 42703 is PostgreSQL's code for an undefined column: this database lacks the newer ones. The
    // organization then loads as unverified and without a sponsor. Other errors go on to the
    // caller, since a smaller read would not cure them.
    if (errorCode(error) === '42703') return read(OLD_COLUMNS);
    throw error;
  });
  if (!isRow(row)) return null;
  return {
    name: textOf(row.name) ?? '',
    slug: textOf(row.slug) ?? '',
    logoUrl: textOf(row.logo_url),
    accentColor: isHexColor(row.accent_color) ? row.accent_color : DEFAULT_ACCENT,
    verified: Boolean(row.verified),
    verificationRequestedAt: textOf(row.verification_requested_at),
    sponsorName: textOf(row.sponsor_name),
    sponsorLogoUrl: textOf(row.sponsor_logo_url),
    sponsorUrl: textOf(row.sponsor_url),
  };
}

/**
 * The shared way to write one organization, so an edit and a request for verification are refused
 * with the same sentence.
 */
const updateOne = (orgId: string, change: Row) =>
  updateRow('organizations', orgId, change, 'The organization could not be saved — this account may not edit it.');

const PATCH_COLUMNS: Record<keyof OrgPatch, string> = {
  name: 'name',
  logoUrl: 'logo_url',
  accentColor: 'accent_color',
  sponsorName: 'sponsor_name',
  sponsorLogoUrl: 'sponsor_logo_url',
  sponsorUrl: 'sponsor_url',
};

export const updateOrganization = (orgId: string, patch: OrgPatch) =>
  updateOne(orgId, columnsOf(PATCH_COLUMNS, patch, ['name', 'accentColor']));

export function requestOrgVerification(orgId: string): Promise<void> {
  // The time is the device's own clock, written in UTC.
  return updateOne(orgId, { verification_requested_at: new Date().toISOString() });
}

/** The signed-in user's organization, if there is one. */
export const fetchMyOrg = async () => textOf(await readRpc('get_my_org'));

/** The same, made by the server when there is none yet. */
export const ensureMyWorkspace = async () => textOf(await readRpc('ensure_my_workspace'));

export async function fetchMyRole(): Promise<string | null> {
  const backend = await getBackend();
  if (!backend) return null;
  const userId = authClient?.getSession()?.user.id;
  // Throws rather than answering null, because null means a signed-in user without a role. The
  // name is the one Supabase gives its own missing-session error, so code that checks for it sees
  // both alike.
  if (!userId) throw Object.assign(new Error('No local session'), { name: 'AuthSessionMissingError' });
  const row = await dataOf(backend.from('profiles').select('role').eq('user_id', userId).maybeSingle());
  return isRow(row) ? textOf(row.role) : null;
}

export type RankedName = { id: string; name: string; points: number };

const byPoints = (a: RankedName, b: RankedName) => b.points - a.points;

/** The organization's entrants whose name contains the text; "Mia" and "Mia (2)" are one person. */
export async function searchOrgPlayers(orgId: string, query: string): Promise<RankedName[]> {
  const text = query.trim();
  // A blank search skips the backend and ends in the same empty answer as having none.
  const backend = text ? await getBackend() : null;
  if (!backend) return [];
  // A pattern is short and cannot carry a plain "*": only the text's beginning travels, with "any character" for each
  // "*", and the rows are checked again here.
  const pattern = text
    .slice(0, 49)
    .replace(/[%_\\]/g, '\\$&')
    .replaceAll('*', '_');
  // "50%*" gives the pattern "50\%_". The steps above depend on their order: cutting after the
  // escaping could part a backslash from its character, and replacing "*" before it would escape
  // the "_" that has to match any character.
  const found = backend.from('players').select('id,display_name,points_total').eq('org_id', orgId);
  // Up to 16 rows for 8 results, since the check and the merging below can both drop some.
  const rows = rowsOf(await dataOf(found.ilike('display_name', `%${pattern}%`).limit(16)));

  const best = new Map<string, RankedName>();
  for (const row of rows) {
    const full = textOf(row.display_name) ?? '';
    // The pattern is looser than the text: a search for "a*" also brings "abc", which goes here.
    // So does a row that matches just the first 49 characters.
    if (!full.toLowerCase().includes(text.toLowerCase())) continue;
    // Cuts a number in brackets off the end: "Mia (2)" becomes "Mia", while "Mia (2) B" stays.
    const name = full.replace(/\s*\(\d+\)$/, '').trim();
    const player = { id: String(row.id), name, points: numberOf(row.points_total) ?? 0 };
    const known = best.get(name.toLowerCase());
    // The row with more points stands for the person, with its own id; points are not added up.
    // "Mia" with 25 and "mia (2)" with 40 give one entry, "mia" with 40.
    if (!known || player.points > known.points) best.set(name.toLowerCase(), player);
  }
  return [...best.values()].sort(byPoints).slice(0, 8);
}

/**
 * The id is made on this side, so the caller gets one even without a backend, when nothing is
 * stored. A caller that already has an id for the entrant passes it in.
 */
export async function createOrgPlayer(orgId: string, displayName: string, id = newUuid()): Promise<string> {
  const backend = await getBackend();
  if (backend) await dataOf(backend.from('players').insert({ id, org_id: orgId, display_name: displayName }));
  return id;
}

/** May touch no row: not every entry is in the organization's list. */
export async function renameOrgPlayer(orgId: string, playerId: string, name: string): Promise<void> {
  const backend = await getBackend();
  if (!backend) return;
  // Both conditions are needed: the organization's id keeps a rename from reaching another
  // organization's row.
  await dataOf(backend.from('players').update({ display_name: name }).eq('org_id', orgId).eq('id', playerId));
}

/**
 * Must not exceed the number of rows the server gives at once, because a shorter page is taken for
 * the last one.
 */
const LEDGER_PAGE = 1000;
const NAMES_CHUNK = 200;

/** The season points of every account, read in pages: one capped answer would cut the table silently. */
export async function listOrgPointsTotals(orgId: string): Promise<RankedName[]> {
  const backend = await getBackend();
  if (!backend) return [];
  const totals = new Map<string, number>();
  // 2500 rows take three requests, for 0–999, 1000–1999 and 2000–2999; the last brings 500 and
  // ends the loop. With exactly 2000 a third, empty page ends it.
  for (let from = 0, more = true; more; from += LEDGER_PAGE) {
    const ledger = backend.from('points_ledger').select('id,account_handle,points').eq('org_id', orgId);
    // Rows without an account are left out, as there is no handle to add them to. The order by id
    // is what makes pages fit together: without a fixed order a row could come twice or not at
    // all.
    const page = ledger
      .not('account_handle', 'is', null)
      .order('id')
      .range(from, from + LEDGER_PAGE - 1);
    const rows = rowsOf(await dataOf(page));
    for (const row of rows) {
      const handle = String(row.account_handle);
      // One handle has many rows, one for each award, so they are summed here; a row without a
      // readable number adds 0.
      totals.set(handle, (totals.get(handle) ?? 0) + (numberOf(row.points) ?? 0));
    }
    more = rows.length === LEDGER_PAGE;
  }
  if (totals.size === 0) return [];

  const names = new Map<string, string | null>();
  const handles = [...totals.keys()];
  // Asks for names in groups, because the handles travel in the request itself: 450 handles make
  // groups of 200, 200 and 50. One group that fails costs the names of that group, not the totals.
  for (let start = 0; start < handles.length; start += NAMES_CHUNK) {
    const chunk = handles.slice(start, start + NAMES_CHUNK);
    const accounts = backend.from('player_accounts').select('handle,display_name').in('handle', chunk);
    const rows = rowsOf(await dataOf(accounts).catch(() => [])); // Without names the handles stand for them.
    for (const row of rows) names.set(canonHandle(String(row.handle)), textOf(row.display_name));
  }
  // The id here is the account handle, not the id of a row in players as in searchOrgPlayers.
  // Names are stored and looked up through canonHandle, so both sides have to keep using it. An
  // empty name gives way to the handle too.
  return [...totals]
    .map(([handle, points]) => ({ id: handle, name: names.get(canonHandle(handle)) || handle, points }))
    .sort(byPoints);
}

/** Season points of an event, in a season or (null) without one. */
export async function awardSeasonPoints(
  orgId: string,
  tournamentId: string,
  seasonId: string | null,
  awards: PointsAward[],
): Promise<void> {
  // Copies just the three fields that the procedure is given, so anything else on an award stays
  // here. A null season is sent as such, not left out.
  const args = {
    p_org: orgId,
    p_tournament_id: tournamentId,
    p_awards: awards.map(({ playerId, handle, points }) => ({ playerId, handle, points })),
    p_season_id: seasonId,
  };
  // callStatsRpc returns a backend error inside its outcome, so the outcome goes through dataOf
  // like that of a query.
  await dataOf(callStatsRpc('award_org_points', args));
}

export const awardOrgPoints = (orgId: string, tournamentId: string, awards: PointsAward[]) =>
  awardSeasonPoints(orgId, tournamentId, null, awards);

export type FoundCommunity = { slug: string; name: string; logoUrl: string | null };

/** Communities by name, for whoever looks; none when they can't be asked. */
export async function findCommunities(query: string): Promise<FoundCommunity[]> {
  // This search uses the public API and not the backend client, so without an API address there is
  // nothing to ask.
  if (!API_BASE_URL) return [];
  const found = await fetchPublicJson(`/organizations?q=${encodeURIComponent(query)}`).catch(() => null);
  // An entry without a slug or a name is dropped: there would be no page to open or nothing to
  // show.
  return rowsOf(found).flatMap(({ slug, name, logo_url: logoUrl }) =>
    textOf(slug) && textOf(name) ? [{ slug: String(slug), name: String(name), logoUrl: textOf(logoUrl) }] : [],
  );
}
