/*
 * Wraps the server procedures behind the administrators' screens: accounts, organizations, player
 * accounts, tags, counts and event posts. Lists are read through a procedure, or for organizations
 * straight from the table, and their snake_case rows become typed objects with fallbacks for
 * missing text. Most changes go through one small helper that drops the server's answer. Making an
 * organizer account is the exception that calls a server function, and it has its own way of
 * finding out why it was refused.
 */
import type { RoleTagRow } from '../../kit/people/roleTagInfo';
import { getBackend } from '../client/backendClient';
import { errorMessage } from '../client/backendErrors';
import { callRpc, dataOf, isRow, makeSure, readRpc, requireBackend, rowsOf, textOf, type Row } from '../client/request';
import { accountFromRow, type PlayerAccount } from '../players/playerAccounts';

/* What only the platform's administrators ask. The server decides who is one. */

const set = (procedure: string, args: Row) => makeSure(() => readRpc(procedure, args));

/**
 * Nullable fields keep "not there" apart from an empty text, so a screen can tell an account
 * without an organization from one whose organization has no name.
 */
export type AdminAccountRow = {
  userId: string;
  email: string;
  role: string;
  orgId: string | null;
  orgName: string | null;
  verified: boolean;
  /** Only of accounts that sign in with username and password. */
  username: string | null;
  /** When the organization asked to be verified. */
  requestedAt: string | null;
};

/** Organizers and administrators. */
export async function adminListAccounts(): Promise<AdminAccountRow[]> {
  // A missing email becomes an empty text and a missing role "organizer", while the organization,
  // username and request time stay null.
  return rowsOf(await readRpc('admin_list_accounts')).map((row) => ({
    userId: String(row.user_id),
    email: textOf(row.email) ?? '',
    role: textOf(row.role) ?? 'organizer',
    orgId: textOf(row.org_id),
    orgName: textOf(row.org_name),
    verified: Boolean(row.verified),
    username: textOf(row.username),
    requestedAt: textOf(row.verification_requested_at),
  }));
}

const CREATE_FAILED_TEXT = 'Could not create the account';

/** Makes an account that signs in by username, with its organization, verified at once. */
export async function adminCreateOrganizer(username: string, password: string, orgName: string) {
  // Asked for before the call, because this one needs the client object itself and not a procedure
  // by name.
  const backend = await requireBackend();
  const { data, error } = await backend.functions.invoke<Row>('admin-create-org', {
    body: { username, password, orgName },
  });
  // The reason is looked for in three places, in this order: the reply's body, the error's own
  // message, then the fixed text. The inner "||" also skips an empty message, which "??" would let
  // through as a blank sentence.
  if (error) throw new Error((await refusalIn(error)) ?? (errorMessage(error) || CREATE_FAILED_TEXT));
  // A call can also succeed and still carry a refusal in its body, so a reply without a transport
  // error is not yet a yes.
  if (textOf(data?.error)) throw new Error(String(data!.error));
  // The server's spelling of the names wins, so the administrator passes on what was really
  // stored; what was typed stands in where the reply is silent.
  return { username: textOf(data?.username) ?? username, orgName: textOf(data?.orgName) ?? orgName };
}

/** What the server said, when the failure carries its reply. */
async function refusalIn(error: unknown): Promise<string | null> {
  // A failure that never got a reply has no Response in its context, and then there is no body to
  // read.
  const reply = isRow(error) && error.context instanceof Response ? error.context : null;
  // A body that isn't JSON counts as none, so the caller falls back to the error's message instead
  // of failing on the parse.
  const body: unknown = await reply?.json().catch(() => null);
  return isRow(body) ? (textOf(body.error) ?? textOf(body.message)) : null;
}

/**
 * Hands back the server's answer as it came and, unlike the setters below, does not go through
 * makeSure.
 */
export const adminProvisionOrg = (email: string, orgName: string) =>
  callRpc('admin_provision_org', { p_email: email, p_org_name: orgName });

/**
 * Awaits without returning, as the setters after it do: a caller learns of a failure by the
 * rejection and gets no value on success.
 */
export async function adminSetRole(userId: string, role: string): Promise<void> {
  await set('admin_set_role', { p_user_id: userId, p_role: role });
}

export type OrgListItem = { id: string; name: string; slug: string; verified: boolean };

export async function adminListOrgs(): Promise<OrgListItem[]> {
  // Without a backend the list is empty, which a caller can't tell from a site that has no
  // organizations.
  const backend = await getBackend();
  if (!backend) return [];
  // The database sorts by name, and the mapping keeps that order.
  const rows = rowsOf(await dataOf(backend.from('organizations').select('id,name,slug,verified').order('name')));
  return rows.map((row) => ({
    id: String(row.id),
    name: textOf(row.name) ?? '',
    slug: textOf(row.slug) ?? '',
    verified: Boolean(row.verified),
  }));
}

export async function adminSetOrgVerified(orgId: string, verified: boolean): Promise<void> {
  await set('admin_set_org_verified', { p_org: orgId, p_verified: verified });
}

export async function adminRenameOrg(orgId: string, name: string): Promise<void> {
  await set('admin_rename_org', { p_org: orgId, p_name: name });
}

/** Answers with the name that the account signs in with. */
export async function adminResetOrgPassword(userId: string, password: string): Promise<string> {
  const args = { p_user_id: userId, p_password: password };
  // Does not use the short helper above, because the answer is needed here: it holds the sign-in
  // name. An empty text means that the server named none.
  return textOf(await makeSure(() => callRpc('admin_reset_org_password', args))) ?? '';
}

export type AdminPlayerAccount = PlayerAccount & { userId: string; email: string; suspended: boolean };

export async function adminSearchPlayerAccounts(query: string): Promise<AdminPlayerAccount[]> {
  const text = query.trim();
  // A blank search sends no request, so clearing the field gives an empty list and not a list of
  // everyone. "  mia " is sent as "mia".
  if (!text) return [];
  // The spread comes first, so the three fields after it win over fields of the same name from
  // accountFromRow.
  return rowsOf(await readRpc('admin_search_player_accounts', { p_query: text })).map((row) => ({
    ...accountFromRow(row),
    userId: String(row.user_id),
    email: textOf(row.email) ?? '',
    suspended: Boolean(row.suspended),
  }));
}

export async function adminSetPlayerVerified(userId: string, verified: boolean): Promise<void> {
  await set('admin_set_player_verified', { p_user_id: userId, p_verified: verified });
}

export async function adminSetPlayerSuspended(userId: string, suspended: boolean): Promise<void> {
  await set('admin_set_player_suspended', { p_user_id: userId, p_suspended: suspended });
}

/** The whole new list. */
export async function adminSetPlayerTags(userId: string, tags: string[]): Promise<void> {
  // The list replaces the old one: to add "c" to a player with "a" and "b", send all three.
  await set('admin_set_player_tags', { p_user_id: userId, p_tags: tags });
}

/** Removes the profile and what it played; the sign-in stays. */
export async function adminDeletePlayerAccount(userId: string): Promise<void> {
  await set('admin_delete_player_account', { p_user_id: userId });
}

/** Makes the tag, or replaces the one with its slug. */
export async function adminUpsertTagDef({ slug, label, emoji, hue }: RoleTagRow): Promise<void> {
  await set('admin_upsert_tag_def', { p_slug: slug, p_label: label, p_emoji: emoji, p_hue: hue });
}

export async function adminDeleteTagDef(slug: string): Promise<void> {
  await set('admin_delete_tag_def', { p_slug: slug });
}

/**
 * Partial because the reply is handed on without a check of its fields: a screen has to cope with
 * a count that is not there.
 */
export type AdminStats = Partial<
  Record<'orgs' | 'verifiedOrgs' | 'pendingOrgs' | 'players' | 'events' | 'tournaments' | 'results', number>
>;

export async function adminStats(): Promise<AdminStats | null> {
  const reply = await readRpc('admin_stats');
  // The keys pass through unchanged, so the names in AdminStats have to match those in the
  // server's reply. Null means that no such object came back.
  return isRow(reply) ? reply : null;
}

export type AdminActivityItem = { type: string; label: string; sub: string | null; at: string };

export async function adminRecentActivity(): Promise<AdminActivityItem[]> {
  // Just sub may be null; the other fields become an empty text, so a screen can print them
  // without a check.
  return rowsOf(await readRpc('admin_recent_activity')).map((row) => ({
    type: textOf(row.type) ?? '',
    label: textOf(row.label) ?? '',
    sub: textOf(row.sub),
    at: textOf(row.at) ?? '',
  }));
}

export type AdminEventRow = {
  id: string;
  orgName: string | null;
  title: string;
  blurb: string | null;
  eventDate: string | null;
  location: string | null;
  status: string;
  published: boolean;
  tournamentId: string | null;
  posterUrl: string | null;
  createdAt: string;
};

/** The posts of all organizations. */
export async function adminListEvents(): Promise<AdminEventRow[]> {
  // Title, status and creation time fall back to an empty text. The optional details stay null, so
  // a post without a date or poster can be told apart.
  return rowsOf(await readRpc('admin_list_events')).map((row) => ({
    id: String(row.id),
    orgName: textOf(row.org_name),
    title: textOf(row.title) ?? '',
    blurb: textOf(row.blurb),
    eventDate: textOf(row.event_date),
    location: textOf(row.location),
    status: textOf(row.status) ?? '',
    published: Boolean(row.published),
    tournamentId: textOf(row.tournament_id),
    posterUrl: textOf(row.poster_url),
    createdAt: textOf(row.created_at) ?? '',
  }));
}

export async function adminSetEventPublished(postId: string, published: boolean): Promise<void> {
  await set('admin_set_event_published', { p_id: postId, p_published: published });
}

export async function adminDeleteEvent(postId: string): Promise<void> {
  await set('admin_delete_event', { p_id: postId });
}
