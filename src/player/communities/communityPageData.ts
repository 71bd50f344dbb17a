/*
 * Describes the public page of a community and fetches it by slug. The types follow the names in
 * the JSON, so the components read its fields without a mapping step.
 */
import { fetchPublicJson } from '../../backend/client/publicJson';
import { isRow } from '../../backend/client/request';

/**
 * The part that the three lists of people share. The handle is the one field that has to be there,
 * and it stands in where a name is missing.
 */
type Person = { handle: string; avatar_url?: string | null; aura_color?: string | null };

/** A community's public page as data. */
export type CommunityPageData = {
  org: {
    id: string;
    slug: string;
    name: string;
    tag?: string | null;
    accent_color?: string | null;
    banner_url?: string | null;
    logo_url?: string | null;
    verified: boolean;
    member_count: number;
    location?: string | null;
    bio?: string | null;
    facebook_url?: string | null;
    discord_url?: string | null;
    sponsor?: { name?: string; logo?: string | null } | null;
    /**
     * JoinCommunityButton compares this with "open"; any other value makes its button read "Apply
     * to join".
     */
    join_policy: string;
  };
  events: {
    title: string;
    event_date?: string | null;
    location?: string | null;
    team_size?: number | null;
    status: string;
    tournament_id?: string | null;
    poster_url?: string | null;
  }[];
  followers?: number;
  season: { name: string; leaderboard: (Person & { name?: string; points: number })[] } | null;
  leaderboard: (Person & {
    name?: string;
    points: number;
    championships: number;
    wins: number;
    losses: number;
    events: number;
  })[];
  members: (Person & { display_name?: string; events: number; wins: number; losses: number; points: number })[];
  rivalries?: {
    a_handle: string;
    a_name?: string;
    b_handle: string;
    b_name?: string;
    a_wins: number;
    b_wins: number;
    draws: number;
  }[];
};

/** Null: there is no such page; a community has one once it is verified. */
export async function fetchCommunityPage(slug: string): Promise<CommunityPageData | null> {
  // Encoding keeps the slug a single part of the path: "a/b" is sent as "a%2Fb".
  const body = await fetchPublicJson(`/c/${encodeURIComponent(slug)}`);
  // The check covers the body and its `org`. The cast takes the shape of the lists from the
  // server's word.
  return isRow(body) && isRow(body.org) ? (body as CommunityPageData) : null;
}
