/*
 * Covers what a player does with communities: reading their own, joining and leaving, following,
 * and looking at members and seasons. Questions about the signed-in person are answered locally
 * for a guest, without a request. Seasons are read straight from their table; the rest goes
 * through server procedures, which are given no user id and so have to work out from the session
 * who asks.
 */
import { currentUserId, getBackend } from '../client/backendClient';
import { callRpc, dataOf, firstRow, readRpc, rowsOf, textOf } from '../client/request';
import { summaryFromRow, type AccountSummary } from '../players/playerAccounts';

export type MyCommunity = {
  orgId: string;
  name: string;
  slug: string;
  logoUrl: string | null;
  /** "approved" for a member; anything else is an application that waits. */
  status: string;
  tag: string | null;
  accent: string | null;
};

export type CommunityMember = AccountSummary & { status: string; joinedAt: string | null };

export async function fetchMyCommunity(): Promise<MyCommunity | null> {
  // A guest has no community, so the server isn't asked.
  const row = currentUserId() ? firstRow(await readRpc('my_community')) : null;
  const orgId = row && textOf(row.org_id);
  // A row without an organization id counts as no community, so whoever gets an object can rely on
  // orgId.
  if (!row || !orgId) return null;
  return {
    orgId,
    name: textOf(row.name) ?? '',
    slug: textOf(row.slug) ?? '',
    logoUrl: textOf(row.logo_url),
    status: textOf(row.status) ?? '',
    tag: textOf(row.tag),
    accent: textOf(row.accent),
  };
}

export async function listCommunityMembers(orgId: string): Promise<CommunityMember[]> {
  return rowsOf(await readRpc('list_community_members', { p_org: orgId })).map((row) => {
    // The handle stands in for a missing name. "||" rather than "??" makes an empty name fall back
    // too.
    const person = summaryFromRow(row);
    return {
      ...person,
      displayName: person.displayName || person.handle,
      status: textOf(row.status) ?? '',
      joinedAt: textOf(row.joined_at),
    };
  });
}

export const setCommunityMember = (orgId: string, handle: string, action: 'approve' | 'remove') =>
  readRpc('set_community_member', { p_org: orgId, p_handle: handle, p_action: action });

/** Answers "approved" for who joined at once; anything else is an application. */
export const joinCommunity = async (orgId: string, leaveOther = false) =>
  textOf(await callRpc('join_community', { p_org: orgId, p_switch: leaveOther }));

export const leaveCommunity = (orgId: string) => readRpc('leave_community', { p_org: orgId });

/** A player by handle, a community by the slug of its page. */
export type FollowType = 'player' | 'community';

/**
 * False for a guest without a request, and false too when the server answers with nothing.
 */
export const isFollowingRef = async (type: FollowType, ref: string) =>
  currentUserId() !== null && Boolean(await readRpc('am_following_ref', { p_type: type, p_ref: ref }));
export const followRef = (type: FollowType, ref: string) => callRpc('follow_by_ref', { p_type: type, p_ref: ref });
export const unfollowRef = (type: FollowType, ref: string) => callRpc('unfollow_by_ref', { p_type: type, p_ref: ref });

export type Season = { id: string; name: string; startsOn: string | null; endsOn: string | null; active: boolean };

/** Active ones first, then the latest. */
export async function listSeasons(orgId: string): Promise<Season[]> {
  const backend = await getBackend();
  if (!backend) return [];
  const all = backend.from('seasons').select('id,name,starts_on,ends_on,active').eq('org_id', orgId);
  // Descending order puts true before false, so active seasons lead. PostgreSQL sorts nulls first
  // when descending; nullsFirst turns that round, or a season without a start date would stand
  // above the latest one.
  const sorted = all.order('active', { ascending: false }).order('starts_on', { ascending: false, nullsFirst: false });
  return rowsOf(await dataOf(sorted)).map((row) => ({
    id: String(row.id),
    name: textOf(row.name) ?? '',
    startsOn: textOf(row.starts_on),
    endsOn: textOf(row.ends_on),
    active: Boolean(row.active),
  }));
}
