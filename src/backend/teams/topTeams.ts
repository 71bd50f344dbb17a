/*
 * Calls the procedures behind the team ranking and turns their replies into typed teams, links and
 * answers. callTopTeamsRpc wraps each call in a result whose kind says how it went, so callers
 * branch on kind instead of catching. The parse functions take the data of an "ok" result, accept
 * any shape and fill gaps with null, false or empty text. searchSavedTeams joins both halves and
 * is the one function here that throws on a failed call. Roles and communities are read by the
 * parsers of teamRegistrations, so both sides agree on them.
 */
import { getBackend } from '../client/backendClient';
import { errorMessage, isRefusedError, isRpcMissing } from '../client/backendErrors';
import { isRow, numberOf, rowsOf, textOf, type Row } from '../client/request';
import { parsePlaysFor, roleOf, type PlaysFor, type TeamRole } from './teamRegistrations';

/**
 * "unavailable" covers both having no backend and a server that lacks the procedure, which is what
 * lets a caller try an older one. "refused" is the server's no, and "error" is everything else,
 * thrown errors included.
 */
export type TopTeamsRpcResult =
  | { kind: 'ok'; data: unknown }
  | { kind: 'unavailable' }
  | { kind: 'refused'; message: string }
  | { kind: 'error'; message: string };

/** Calls a procedure of the Vud Odiro ranking. Never throws. */
export async function callTopTeamsRpc(name: string, args: Row): Promise<TopTeamsRpcResult> {
  try {
    const backend = await getBackend();
    if (!backend) return { kind: 'unavailable' };
    // The await must stay inside the try: returning the bare promise would let a rejection escape
    // to the caller. An error that the server reports arrives as a value and is sorted below,
    // while a thrown one goes to the catch.
    const { data, error } = await backend.rpc(name, args);
    if (!error) return { kind: 'ok', data };
    // Checked before refusals, so that a missing procedure is reported as unavailable and can lead
    // to a fallback.
    if (isRpcMissing(error)) return { kind: 'unavailable' };
    if (isRefusedError(error)) return { kind: 'refused', message: errorMessage(error) || 'refused' };
    return { kind: 'error', message: errorMessage(error) || 'error' };
  } catch (error) {
    return { kind: 'error', message: errorMessage(error) || 'offline' };
  }
}

/** A team as the server keeps it: "active" is official, "unofficial" a player's own, "retired" disbanded. */
export type ServerTeam = {
  id: string;
  slug: string;
  name: string;
  status: string;
  logoUrl: string | null;
  homeOrg: string | null;
  registeredOrg: string | null;
  members: { name: string; displayName: string | null; handle: string | null; role: TeamRole }[];
  playsFor: PlaysFor | null;
  lastEvent: { name: string; date: string | null; placement: number | null; teams: number | null } | null;
};

export type TopTeamsStatus = {
  /**
   * Links without an entry id or without a team row are dropped while parsing, so each one here
   * has both.
   */
  links: { entryId: string; team: ServerTeam }[];
  canEdit: boolean;
  verified: boolean;
  locked: boolean;
  isAdmin: boolean;
  /** A practice event is saved and never counts. */
  ranked: boolean;
  /**
   * Null when the server sends no such row, which is different from a row whose settling is false.
   */
  recorded: { settling: boolean; lockedFrom: string | null } | null;
};

/** What the server changed in a roster, or left out. */
export type TeamWarning = {
  code: string;
  name: string | null;
  handle: string | null;
  team: string | null;
  event: string | null;
  status: string | null;
};

export type CreatedTeam = {
  entryId: string;
  status: string;
  name: string;
  reason: string | null;
  team: ServerTeam | null;
  warnings: TeamWarning[];
  /** The accounts that the server found. */
  members: ServerTeam['members'];
};

export type LinkAnswer = { entryId: string; status: string; otherEntryId: string | null };
export type UpdateAnswer = { status: string; reason: string | null; warnings: TeamWarning[] };

/**
 * Has neither position nor deck, unlike the members of a registration. A member without a name is
 * kept with an empty one.
 */
function parseMembers(value: unknown): ServerTeam['members'] {
  return rowsOf(value).map((member) => ({
    name: textOf(member.name) ?? '',
    displayName: textOf(member.display_name),
    handle: textOf(member.handle),
    role: roleOf(member.role),
  }));
}

/**
 * An organisation may arrive as a row with a name or as plain text; both give the name.
 */
const orgName = (value: unknown) => (isRow(value) ? textOf(value.name) : textOf(value));

export function parseServerTeam(row: Row): ServerTeam {
  const last = isRow(row.last_event) ? row.last_event : null;
  return {
    id: textOf(row.id) ?? '',
    slug: textOf(row.slug) ?? '',
    name: textOf(row.name) ?? '',
    status: textOf(row.status) ?? 'unofficial',
    logoUrl: textOf(row.logo_url),
    homeOrg: orgName(row.home_org),
    registeredOrg: orgName(row.registered_org),
    members: parseMembers(row.members),
    playsFor: parsePlaysFor(row.plays_for),
    lastEvent: last && {
      name: textOf(last.name) ?? '',
      date: textOf(last.date),
      placement: numberOf(last.placement),
      teams: numberOf(last.teams),
    },
  };
}

/**
 * Data that is no row gives no links and every flag false, so an unreadable status never grants
 * the right to edit.
 */
export function parseTopTeamsStatus(data: unknown): TopTeamsStatus {
  const row = isRow(data) ? data : {};
  const recorded = isRow(row.recorded) ? row.recorded : null;
  return {
    links: rowsOf(row.links).flatMap(({ entryId, team }) =>
      textOf(entryId) && isRow(team) ? [{ entryId: String(entryId), team: parseServerTeam(team) }] : [],
    ),
    canEdit: Boolean(row.can_edit),
    verified: Boolean(row.verified),
    locked: Boolean(row.locked),
    isAdmin: Boolean(row.is_admin),
    ranked: Boolean(row.ranked),
    recorded: recorded && { settling: Boolean(recorded.settling), lockedFrom: textOf(recorded.locked_from) },
  };
}

/**
 * The three answer parsers below expect their rows under "results", while a search gets its rows
 * directly as the data.
 */
const resultsOf = (data: unknown) => rowsOf(isRow(data) ? data.results : null);

function parseWarnings(value: unknown): TeamWarning[] {
  return rowsOf(value).map((warning) => ({
    code: textOf(warning.code) ?? '',
    name: textOf(warning.name),
    handle: textOf(warning.handle),
    team: textOf(warning.team),
    event: textOf(warning.event),
    status: textOf(warning.status),
  }));
}

/**
 * Rows are not filtered by status: one without a team still appears, with team null, so the caller
 * can show its reason and warnings.
 */
export function parseCreatedTeams(data: unknown): CreatedTeam[] {
  return resultsOf(data).map((row) => ({
    entryId: textOf(row.entryId) ?? '',
    status: textOf(row.status) ?? '',
    name: textOf(row.name) ?? '',
    reason: textOf(row.reason),
    team: isRow(row.team) ? parseServerTeam(row.team) : null,
    warnings: parseWarnings(row.warnings),
    members: parseMembers(row.members),
  }));
}

export function parseLinkAnswers(data: unknown): LinkAnswer[] {
  return resultsOf(data).map((row) => ({
    entryId: textOf(row.entryId) ?? '',
    status: textOf(row.status) ?? '',
    otherEntryId: textOf(row.otherEntryId),
  }));
}

/**
 * These answers carry no entry id, unlike those for created teams and links.
 */
export function parseUpdateAnswers(data: unknown): UpdateAnswer[] {
  return resultsOf(data).map((row) => ({
    status: textOf(row.status) ?? '',
    reason: textOf(row.reason),
    warnings: parseWarnings(row.warnings),
  }));
}

/** Teams that players made and official ones, by name; an older server knows the official ones only. */
export async function searchSavedTeams(query: string, unavailable: string): Promise<ServerTeam[]> {
  let answer = await callTopTeamsRpc('search_saved_teams', { p_query: query });
  // Only an unavailable first call leads here; a refusal or error is kept, as the older procedure
  // would hide it. With no backend the second call is unavailable too, and the caller's own text
  // is thrown.
  if (answer.kind === 'unavailable') answer = await callTopTeamsRpc('search_official_teams', { p_query: query });
  if (answer.kind === 'ok') return rowsOf(answer.data).map(parseServerTeam);
  throw new Error(answer.kind === 'unavailable' ? unavailable : `Search failed: ${answer.message}`);
}

/** Null for the community: the server decides it again. */
export const setTeamPlaysFor = (teamId: string, communitySlug: string | null) =>
  callTopTeamsRpc('set_team_plays_for', { p_team: teamId, p_org: communitySlug });
